// Reading the CMX files in which the drawing hands over its selection.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

#include "host/CmxNode.h"
#include "model/ShapesClass.h"

struct CmxCurve {
  std::span<const TNodeSimple> points;  // in 1/10000 mm
  std::span<const std::uint8_t> kinds;  // one for each point, with the bits of host/CmxNode.h
  int fill = -1;                        // Colours are packed; -1 means no colour.
  int outline = -1;
  double width = 0;  // of the outline, in mm
  bool rectangle = false;
};
using CmxSink = std::function<void(const CmxCurve&)>;

struct CmxReport {
  int clipRegions = 0;   // Clipped shapes are counted here and not read.
  bool damaged = false;  // A part of the file could not be read.
};

// Hands each curve of the file to the sink. Throws std::runtime_error when it is no CMX file.
CmxReport WalkCmx(std::string_view file, const CmxSink& sink);

// Adds a shape for every curve in the file, back to front, in millimetres and flattened.
CmxReport AddShapesFromCmx(std::string_view file, TZelkShapes& shapes);
