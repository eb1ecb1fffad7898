// Picture files (PNG, JPEG, BMP) inside the drawing. They stay as they were read and are unpacked
// when they are painted.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

class QImage;

struct PictureSize {
  int width = 0, height = 0;  // in pixels
};
// None: no picture of a known kind, or one too large to be shown.
std::optional<PictureSize> SizeOfPicture(std::string_view bytes);

std::string_view MediaTypeOf(std::string_view picture);  // "image/png"; empty: of no known kind

// The last pictures are remembered, so painting in tiles unpacks each once. Null when damaged.
QImage UnpackedPicture(const std::shared_ptr<const std::string>& bytes);
