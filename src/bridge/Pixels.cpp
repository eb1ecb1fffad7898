// Only uncompressed BMP files are needed: 24 or 32 bits a pixel in the order blue, green, red, and
// rows that are filled up to whole words, usually the bottom one first.
#include "bridge/Pixels.h"

#include <cassert>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <stdexcept>

#include "base/ExchangeFile.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/Translate.h"
#include "host/IVGDocument.h"
#include "model/Color.h"

namespace {

constexpr std::int64_t kMostPixels = 100'000'000;
constexpr std::string_view kMark = "BM";
constexpr std::int32_t kDotsPerMetre = 3780;  // 96 dots an inch

// This follows the mark at the start of the file.
struct BmpHeader {
  std::uint32_t fileSize = 0;
  std::uint32_t reserved = 0;
  std::uint32_t pixelsAt = 0;
  std::uint32_t infoSize = 40;  // from here to the end of the header
  std::int32_t width = 0;
  std::int32_t height = 0;  // It is negative when the top row comes first.
  std::uint16_t planes = 1;
  std::uint16_t bits = 24;
  std::uint32_t compression = 0;
  std::uint32_t pixelBytes = 0;
  std::int32_t resolution[2] = {kDotsPerMetre, kDotsPerMetre};
  std::uint32_t palette[2] = {};

  std::size_t RowSize() const { return (static_cast<std::size_t>(width) * bits + 31) / 32 * 4; }
  std::size_t Rows() const { return static_cast<std::size_t>(std::llabs(height)); }
  std::size_t PlaceOf(int column, int row) const {
    const auto line = static_cast<std::size_t>(height < 0 ? row : height - 1 - row);
    return pixelsAt + line * RowSize() + static_cast<std::size_t>(column) * (bits / 8);
  }
};

std::string Encoded(const Pixels& pixels) {
  BmpHeader header{.width = pixels.Width(), .height = pixels.Height()};
  header.pixelsAt = kMark.size() + sizeof header;
  header.pixelBytes = static_cast<std::uint32_t>(header.RowSize() * header.Rows());
  header.fileSize = header.pixelsAt + header.pixelBytes;
  std::string file(kMark);
  file.resize(header.fileSize);
  std::memcpy(&file[kMark.size()], &header, sizeof header);
  for (int row = 0; row < pixels.Height(); ++row) {
    for (int column = 0; column < pixels.Width(); ++column) {
      const Rgb color = UnpackColor(pixels.At(column, row));
      std::size_t at = header.PlaceOf(column, row);
      for (const int part : {color.blue, color.green, color.red}) {
        file[at++] = static_cast<char>(part);
      }
    }
  }
  return file;
}

BmpHeader CheckedHeader(std::string_view file) {
  BmpHeader header;
  if (file.starts_with(kMark) && file.size() >= kMark.size() + sizeof header) {
    std::memcpy(&header, &file[kMark.size()], sizeof header);
  }
  const bool isPlain = (header.bits == 24 || header.bits == 32) && header.compression == 0;
  if (!isPlain || header.width <= 0 || header.pixelsAt > file.size() ||
      header.Rows() > (file.size() - header.pixelsAt) / header.RowSize()) {
    throw std::runtime_error(TranslateText("The picture of the selection can't be read."));
  }
  return header;
}

Pixels Decoded(std::string_view file) {
  const BmpHeader header = CheckedHeader(file);
  Pixels pixels(header.width, static_cast<int>(header.Rows()), 0);
  const auto part = [&](std::size_t at) -> int { return static_cast<std::uint8_t>(file[at]); };
  for (int row = 0; row < pixels.Height(); ++row) {
    for (int column = 0; column < pixels.Width(); ++column) {
      const std::size_t at = header.PlaceOf(column, row);
      pixels.Set(column, row, PackColor({part(at + 2), part(at + 1), part(at)}));
    }
  }
  return pixels;
}

std::filesystem::path PictureFile() { return ProductPath("C:\\Zelk\\temp\\temp.bmp"); }

}  // namespace

Pixels::Pixels(int width, int height, int color) : width_(width), height_(height) {
  if (width < 1 || height < 1 || std::int64_t{width} * height > kMostPixels) {
    throw std::runtime_error(TranslateText("A picture can't have this size."));
  }
  colors_.assign(static_cast<std::size_t>(width * height), color);
}

std::size_t Pixels::IndexOf(int column, int row) const {
  assert(column >= 0 && column < width_ && row >= 0 && row < height_);
  return static_cast<std::size_t>(row * width_ + column);
}

Pixels PixelsOfSelection(int width, int height) {
  const ExchangeFile file(PictureFile());
  ActiveDocument().ExportSelection(file.Path(), VGFilter::Bmp, width, height);
  return Decoded(ReadWholeFile(file.Path()));
}

IVGShape ImportPixels(const Pixels& pixels) {
  const ExchangeFile file(PictureFile());
  WriteFileSafely(file.Path(), Encoded(pixels), /*keep=*/false);
  return ActiveDocument().ActiveLayer().Import(file.Path());
}
