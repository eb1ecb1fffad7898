// Picture files (PNG, JPEG, BMP) inside the drawing. They stay as they were read and are unpacked
// when they are painted.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class QImage;

inline constexpr std::int64_t kMostPixels = 64'000'000;  // what Qt unpacks: 256 MB

struct PictureSize {
  int width = 0, height = 0;  // in pixels
};
// None: no picture of a known kind, or one too large to be shown.
std::optional<PictureSize> SizeOfPicture(std::string_view bytes);

std::string_view MediaTypeOf(std::string_view picture);  // "image/png"; empty: of no known kind

// The last pictures are remembered, so painting in tiles unpacks each once. Null when damaged.
QImage UnpackedPicture(const std::shared_ptr<const std::string>& bytes);
