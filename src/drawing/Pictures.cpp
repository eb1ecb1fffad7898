#include "drawing/Pictures.h"

#include <QBuffer>
#include <QCache>
#include <QImageReader>
#include <mutex>

namespace {

struct PictureKind {
  std::string_view start;
  std::string_view mediaType;
  const char* format;
};
constexpr PictureKind kKinds[] = {
    {"\x89PNG\r\n", "image/png", "png"},
    {"\xFF\xD8\xFF", "image/jpeg", "jpeg"},
    {"BM", "image/bmp", "bmp"},
};

const PictureKind* KindOf(std::string_view bytes) {
  for (const PictureKind& kind : kKinds) {
    if (bytes.starts_with(kind.start)) return &kind;
  }
  return nullptr;
}

// Names the format, so that no other reader (SVG, which follows addresses) ever sees the bytes.
template <class Read>
auto WithReader(std::string_view bytes, Read read) {
  const PictureKind* kind = KindOf(bytes);
  QByteArray data = QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size()));
  QBuffer buffer(&data);
  QImageReader reader(&buffer, kind ? kind->format : "png");
  reader.setAutoDetectImageFormat(false);
  return read(reader);
}

struct Unpacked {
  std::weak_ptr<const std::string> bytes;  // an address can come back with another picture
  QImage image;
};

}  // namespace

std::string_view MediaTypeOf(std::string_view picture) {
  const PictureKind* kind = KindOf(picture);
  return kind ? kind->mediaType : std::string_view();
}

std::optional<PictureSize> SizeOfPicture(std::string_view bytes) {
  if (!KindOf(bytes)) return std::nullopt;
  const QSize size = WithReader(bytes, [](QImageReader& reader) { return reader.size(); });
  if (size.isEmpty() || std::int64_t{size.width()} * size.height() > kMostPixels) {
    return std::nullopt;
  }
  return PictureSize{size.width(), size.height()};
}

QImage UnpackedPicture(const std::shared_ptr<const std::string>& bytes) {
  constexpr qsizetype kMostKilobytes = 512 * 1024;
  static std::mutex mutex;
  static QCache<const std::string*, Unpacked> cache(kMostKilobytes);
  {
    const std::lock_guard lock(mutex);
    const Unpacked* found = cache.object(bytes.get());
    if (found && found->bytes.lock() == bytes) return found->image;
  }
  const QImage image = WithReader(*bytes, [](QImageReader& reader) { return reader.read(); });
  const std::lock_guard lock(mutex);
  cache.insert(bytes.get(), new Unpacked{bytes, image}, image.sizeInBytes() / 1024 + 1);
  return image;
}
