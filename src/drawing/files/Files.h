// Drawings and pictures as files. Reading builds a new drawing and touches no other; what a file
// holds that can't be shown is named in one sentence. What can't be read throws std::runtime_error
// with a sentence for the user.
#pragma once

#include <filesystem>
#include <memory>
#include <span>
#include <string>

#include "drawing/Drawing.h"

struct ReadDrawing {
  std::unique_ptr<Drawing> drawing;
  std::string leftOut;  // empty when everything is shown
};
std::string ReadFileToOpen(const std::filesystem::path& file);  // refuses empty and huge ones
// The bytes tell the kind. Photos that they only name are read if the folder of the file is given.
ReadDrawing ReadDrawingBytes(std::string_view bytes, const std::filesystem::path& folder = {});
ReadDrawing ReadSvg(std::string_view bytes, const std::filesystem::path& folder = {});
ReadDrawing ReadCorelFile(std::string_view bytes);

std::string WriteSvg(const Drawing& drawing);
std::string WriteCmx(const Drawing& drawing, std::span<const ShapeId> shapes);  // back to front
std::string WritePng(const Drawing& drawing, ShapeId page, double pixelsPerMillimetre);
// Paints the shapes, back to front, on white. `width` x `height` pixels cover exactly the box,
// which must have an area. `format` is "png" or "bmp".
std::string WritePicture(const Drawing& drawing, std::span<const ShapeId> shapes,
                         const TRectDbl& box, double width, double height, const char* format);

// Whether WriteSvg made the file. Another program that saves it changes how it begins.
bool IsFromWriteSvg(std::string_view bytes);
bool IsSavedDrawing(const std::filesystem::path& file);  // looks at its first bytes only

// In bytes. A saved drawing must open again however large it is, if only the memory is there.
std::size_t MemoryOfMachine();
std::size_t LargestSavedDrawing();
