// Picture files (PNG, JPEG, BMP) inside the drawing. They stay as they were read and are unpacked
// when they are painted.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

class QImage;
class QRect;

// Unpacked they take 256 MB. A larger picture is painted from a smaller copy, and saved as it is.
inline constexpr std::int64_t kMostPixels = 64'000'000;

struct PictureSize {
  int width = 0, height = 0;  // in pixels

  std::int64_t Pixels() const { return std::int64_t{width} * height; }
};
// Returns nothing for a picture of an unknown kind, and for one with an absurd size.
std::optional<PictureSize> SizeOfPicture(std::string_view bytes);
// Whether the memory holds all pixels at once or, if `halved`, what it takes to paint the picture.
// One that it can't hold stays in the drawing as it came.
bool FitsIntoMemory(std::string_view picture, bool halved);

// A picture this small is likely a code with one pixel a module, whose edges must not be blurred.
inline bool IsShownSharp(PictureSize size) { return size.Pixels() <= 256 * 256; }

struct PixelSize {
  double width = 0, height = 0;  // in mm
};
PixelSize PixelSizeOf(std::string_view picture);  // as the file tells it, or else that of 96 dpi

std::string_view MediaTypeOf(std::string_view picture);  // "image/png", or empty when unknown

// A BMP is many times as large as the same pixels in a PNG, which every program shows. Inkscape
// hands photos on to a PDF as they are: there, nobody reads how the camera was held, and CMYK comes
// out nearly black. Such a photo is packed upright and in RGB.
bool IsForAllPrograms(std::string_view picture);
std::string PackedForAllPrograms(const std::string& picture);
// The same for a part of a picture, whose place counts from the upper left, or for all if it is
// empty. A picture that can't be read comes back as it is.
std::string PackedPart(const std::string& picture, const QRect& pixels);

int LeastHalvings(std::string_view picture);  // before it is painted

// The last pictures are remembered, so painting in tiles unpacks each once. A damaged picture
// gives a null image, and so does one that doesn't fit into the memory.
QImage ReadPicture(std::string_view bytes, int halvings = 0);  // without remembering it
// Halved so many times for painting it small, or more often when it is large.
QImage UnpackedPicture(const std::shared_ptr<const std::string>& bytes, int halvings = 0);
