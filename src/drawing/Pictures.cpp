#include "drawing/Pictures.h"

#include <QBuffer>
#include <QCache>
#include <QColorSpace>
#include <QImageReader>
#include <QtEndian>
#include <mutex>

#include "base/Units.h"
#include "drawing/files/Files.h"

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

// The format is named, so that Qt never hands the bytes to its SVG reader, which opens other files.
template <class Read>
auto WithReader(std::string_view bytes, Read read) {
  const PictureKind* kind = KindOf(bytes);
  QByteArray data = QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size()));
  QBuffer buffer(&data);
  QImageReader reader(&buffer, kind ? kind->format : "png");
  reader.setAutoDetectImageFormat(false);
  reader.setAutoTransform(true);  // cameras only note that they were held upright
  return read(reader);
}

struct Unpacked {
  std::weak_ptr<const std::string> bytes;  // tells whether the key still means this picture
  QImage image;
};

// Each pixel is the mean of four. A thin line would fade away with the halvings, so each also moves
// on from the mean of its neighbours.
QImage HalfOf(QImage picture) {
  if (picture.isNull()) return picture;
  const bool clear = picture.hasAlphaChannel();
  const QSize size((picture.width() + 1) / 2, (picture.height() + 1) / 2);
  const QImage mean =
      std::move(picture)
          .convertToFormat(clear ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32)
          .scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  if (mean.width() < 2 || mean.height() < 2) return mean;
  QImage half(mean.size(), mean.format());
  const int end = 4 * mean.width(), lastRow = mean.height() - 1;
  for (int y = 0; y <= lastRow; ++y) {
    const uchar *row = mean.constScanLine(y), *above = mean.constScanLine(y > 0 ? y - 1 : 1),
                *below = mean.constScanLine(y < lastRow ? y + 1 : y - 1);
    uchar* line = half.scanLine(y);
    for (int i = 0; i < end; ++i) {
      const int left = row[i < 4 ? i + 4 : i - 4], right = row[i < end - 4 ? i + 4 : i - 4];
      const int away = 4 * row[i] - above[i] - below[i] - left - right;
      line[i] = static_cast<uchar>(std::clamp(row[i] + away / 5, 0, 255));
    }
    // No part of a premultiplied colour exceeds its opacity, the last of four bytes.
    for (int i = 0; clear && i < end; ++i) line[i] = std::min(line[i], line[i | 3]);
  }
  return half;
}

// Whether Qt takes the mean of the pixels while it reads them, and so makes no image of them all.
// Newer versions do that for JPEG only.
bool IsHalvedWhileRead(const QImageReader& reader, std::string_view bytes) {
  if (!reader.supportsOption(QImageIOHandler::ScaledSize)) return false;
  if (reader.format() == "jpeg") return true;
  constexpr std::size_t kInterlaced = 28;  // in the header
  return reader.format() == "png" && reader.imageFormat() == QImage::Format_RGB32 &&
         bytes[kInterlaced] == 0;
}

constexpr int kMostHalvingsWhileRead = 3;  // of a JPEG

// Lets Qt halve the picture so many times while it reads it, and returns the size of the result.
QSize HalveWhileRead(QImageReader& reader, int halvings) {
  QSize size = reader.size();
  for (int i = 0; i < halvings; ++i) size = {(size.width() + 1) / 2, (size.height() + 1) / 2};
  reader.setScaledSize(size);
  // Of a JPEG with an odd side Qt would read at least five eighths, and not the half, unless it is
  // asked for a part that can be halved.
  if (reader.supportsOption(QImageIOHandler::ClipRect)) {
    reader.setClipRect({QPoint(), size * (1 << halvings)});
  }
  return size;
}

// Turning a picture upright takes four bytes for a pixel, twice. Other things need memory, too.
std::int64_t MostPixelsInMemory() {
  return std::max(kMostPixels, static_cast<std::int64_t>(MemoryOfMachine() / 2 / (2 * 4)));
}

QSize UprightSize(QImageReader& reader) {
  const bool turned = reader.transformation().testFlag(QImageIOHandler::TransformationRotate90);
  return turned ? reader.size().transposed() : reader.size();
}

// Reads the pixels per metre from the file's header. Qt can't be asked: where a file tells nothing,
// it answers with the resolution of the screen.
QSizeF PixelsPerMetre(std::string_view file) {
  const auto has = [&](std::size_t at, std::size_t bytes) {
    return at < file.size() && bytes <= file.size() - at;
  };
  constexpr std::size_t kInBmp = 38, kInJpeg = 13;
  if (file.starts_with("BM") && has(kInBmp, 8)) {
    return QSize(qFromLittleEndian<qint32>(&file[kInBmp]),
                 qFromLittleEndian<qint32>(&file[kInBmp + 4]));
  }
  if (has(kInJpeg, 5) && file.substr(6, 4) == "JFIF") {
    const QSizeF density(qFromBigEndian<quint16>(&file[kInJpeg + 1]),
                         qFromBigEndian<quint16>(&file[kInJpeg + 3]));
    constexpr char kPerInch = 1, kPerCentimetre = 2;
    if (file[kInJpeg] == kPerInch) return density * (1000 / kInch);
    if (file[kInJpeg] == kPerCentimetre) return density * 100;
  }
  if (file.starts_with("\x89PNG")) {
    const std::size_t chunk = file.substr(0, file.find("IDAT")).find("pHYs");
    constexpr char kPerMetre = 1;
    if (has(chunk, 13) && file[chunk + 12] == kPerMetre) {
      return QSize(qFromBigEndian<qint32>(&file[chunk + 4]),
                   qFromBigEndian<qint32>(&file[chunk + 8]));
    }
  }
  return {};
}

struct JpegFrame {
  int channels = 0;
  bool isProgressive = false;
};

// Reads the part of the header that describes the frame. Each part is marked by 0xFF, any number of
// times, its kind and its length.
JpegFrame FrameOf(std::string_view jpeg) {
  const auto byte = [&](std::size_t at) { return static_cast<unsigned char>(jpeg[at]); };
  constexpr int kFirst = 0xC0, kProgressive = 0xC2;
  constexpr std::size_t kChannels = 8;  // after the kind
  std::size_t at = 2;
  while ((at = jpeg.find_first_not_of('\xFF', jpeg.find('\xFF', at))) < jpeg.size()) {
    if (at + kChannels >= jpeg.size()) break;
    const int kind = byte(at);
    if (kind >= kFirst && kind <= kProgressive) {
      return {byte(at + kChannels), kind == kProgressive};
    }
    at += 1 + 256 * byte(at + 1) + byte(at + 2);
  }
  return {};
}

bool IsCmyk(std::string_view jpeg) { return FrameOf(jpeg).channels == 4; }

// Qt forgets the colour profile of a picture that it turns.
QColorSpace ColorSpaceOf(std::string_view picture) {
  return WithReader(picture, [](QImageReader& reader) {
    reader.setAutoTransform(false);
    reader.setClipRect({0, 0, 1, 1});
    return reader.read().colorSpace();
  });
}

}  // namespace

PixelSize PixelSizeOf(std::string_view picture) {
  const QSizeF perMetre = PixelsPerMetre(picture);
  if (perMetre.isEmpty()) return {kInch / 96, kInch / 96};
  return {1000 / perMetre.width(), 1000 / perMetre.height()};
}

std::string_view MediaTypeOf(std::string_view picture) {
  const PictureKind* kind = KindOf(picture);
  return kind ? kind->mediaType : std::string_view();
}

std::optional<PictureSize> SizeOfPicture(std::string_view bytes) {
  if (!KindOf(bytes)) return std::nullopt;
  const QSize size = WithReader(bytes, UprightSize);
  constexpr int kLongestSide = 1'000'000;  // PNG readers take no longer ones
  if (size.isEmpty() || std::max(size.width(), size.height()) > kLongestSide) return std::nullopt;
  return PictureSize{size.width(), size.height()};
}

bool FitsIntoMemory(std::string_view picture, bool halved) {
  const std::int64_t pixels = SizeOfPicture(picture).value_or(PictureSize()).Pixels();
  if (pixels <= MostPixelsInMemory()) return true;
  if (!halved || pixels >> 2 * kMostHalvingsWhileRead > MostPixelsInMemory()) return false;
  // Qt holds all of a progressive JPEG, in up to eight bytes for a pixel.
  return WithReader(picture, [&](const QImageReader& reader) {
    return IsHalvedWhileRead(reader, picture) &&
           !(reader.format() == "jpeg" && FrameOf(picture).isProgressive);
  });
}

int LeastHalvings(std::string_view bytes) {
  const std::int64_t pixels = SizeOfPicture(bytes).value_or(PictureSize()).Pixels();
  int halvings = 0;
  while (pixels >> 2 * halvings > kMostPixels) ++halvings;
  return halvings;
}

QImage ReadPicture(std::string_view bytes, int halvings) {
  if (!FitsIntoMemory(bytes, halvings > 0)) return {};
  // Qt would leave what a damaged file lacks as the memory was, and some versions unpack only half
  // of `kMostPixels` into an image of their own.
  QImage image = WithReader(bytes, [&](QImageReader& reader) {
    QSize size = reader.size();
    if (halvings > 0 && IsHalvedWhileRead(reader, bytes)) {
      const int atOnce = std::min(halvings, kMostHalvingsWhileRead);
      size = HalveWhileRead(reader, atOnce);
      halvings -= atOnce;
    }
    QImage read(size, reader.imageFormat());
    read.fill(0);
    return reader.read(&read) ? read : QImage();
  });
  for (; halvings > 0; --halvings) image = HalfOf(std::move(image));
  return image;
}

bool IsForAllPrograms(std::string_view picture) {
  const std::string_view type = MediaTypeOf(picture);
  if (type != "image/jpeg") return type != "image/bmp";
  return !IsCmyk(picture) && WithReader(picture, [](const QImageReader& reader) {
    return reader.transformation() == QImageIOHandler::TransformationNone;
  });
}

std::string PackedForAllPrograms(const std::string& picture) { return PackedPart(picture, {}); }

std::string PackedPart(const std::string& picture, const QRect& pixels) {
  constexpr int kQuick = 85, kFine = 95;  // level 1 of 9; percent
  static std::mutex large;                // The memory may hold only one large picture.
  std::unique_lock alone(large, std::defer_lock);
  if (LeastHalvings(picture) > 0) alone.lock();
  QImage image = ReadPicture(picture);
  if (image.isNull()) return picture;
  const bool isPhoto = MediaTypeOf(picture) == "image/jpeg";
  if (isPhoto && IsCmyk(picture)) {
    // Newer versions of Qt keep the four channels.
    image = image.convertToFormat(QImage::Format_RGB32);
    image.setColorSpace({});
  } else if (isPhoto) {
    image.setColorSpace(ColorSpaceOf(picture));
  }
  if (!pixels.isEmpty()) image = image.copy(pixels);
  QByteArray packed;
  QBuffer buffer(&packed);
  const bool isPacked =
      isPhoto ? image.save(&buffer, "jpeg", kFine) : image.save(&buffer, "png", kQuick);
  return isPacked ? packed.toStdString() : picture;
}

QImage UnpackedPicture(const std::shared_ptr<const std::string>& bytes, int halvings) {
  constexpr qsizetype kMostKilobytes = 512 * 1024;
  static std::mutex mutex;
  static QCache<std::pair<const std::string*, int>, Unpacked> cache(kMostKilobytes);
  const std::pair key(bytes.get(), halvings);
  const auto remembered = [&]() -> std::optional<QImage> {
    const std::lock_guard lock(mutex);
    const Unpacked* found = cache.object(key);
    if (found && found->bytes.lock() == bytes) return found->image;
    return std::nullopt;
  };
  if (const auto image = remembered()) return *image;
  const int least = LeastHalvings(*bytes);
  if (halvings < least) return UnpackedPicture(bytes, least);
  static std::recursive_mutex halving;  // One thread does it, and the others wait for the result.
  std::unique_lock halves(halving, std::defer_lock);
  if (halvings > 0) {
    halves.lock();
    if (const auto image = remembered()) return *image;
  }
  const QImage image =
      halvings == least ? ReadPicture(*bytes, least) : HalfOf(UnpackedPicture(bytes, halvings - 1));
  const std::lock_guard lock(mutex);
  cache.insert(key, new Unpacked{bytes, image}, image.sizeInBytes() / 1024 + 1);
  return image;
}
