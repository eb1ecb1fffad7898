#include "drawing/files/CdrStream.h"

#include <zlib.h>

#include <QtEndian>
#include <algorithm>
#include <new>
#include <sstream>

#include "host/VGTypes.h"

namespace {

// A file is made of records: a name of four letters, the length of what follows, and that. The
// content of a list begins with the name of its kind; the rest are records again.
constexpr std::size_t kRecordHead = 8;

std::uint32_t LongAt(std::string_view bytes, std::size_t place) {
  return place + 4 <= bytes.size() ? qFromLittleEndian<quint32>(&bytes[place]) : 0;
}

std::string_view ViewOf(std::span<const char> bytes) { return {bytes.data(), bytes.size()}; }

bool IsList(std::string_view record) {
  return record.starts_with("RIFF") || record.starts_with("LIST");
}

// Styles are called a list, but hold no records.
bool IsListOfStyles(std::string_view record) {
  return record.starts_with("LIST") && record.substr(kRecordHead).starts_with("stlt");
}

// Cuts the first record off, without the zeros before it. In a packed list a length is the number
// of one in `lengths`.
std::string_view TakeRecord(std::string_view& records, std::span<const std::uint32_t> lengths) {
  records.remove_prefix(std::min(records.find_first_not_of('\0'), records.size()));
  std::size_t length = LongAt(records, 4);
  if (length < lengths.size()) length = lengths[length];
  const std::string_view record = records.substr(0, kRecordHead + length);
  records.remove_prefix(record.size());
  return record;
}

void AppendRecord(std::string& records, std::string_view name, std::string_view content) {
  const std::size_t start = records.size();
  records.append(name).resize(start + kRecordHead);
  qToLittleEndian(static_cast<quint32>(content.size()), &records[start + 4]);
  records += content;
}

[[noreturn]] void RefuseAsTooLarge() { throw HostError("The file is too large to be opened."); }

// Qt's function would go on beyond that size.
std::string Inflated(std::string_view packed, std::size_t size) {
  std::string bytes(size, '\0');
  uLongf length = size;
  const int state = uncompress(reinterpret_cast<Bytef*>(bytes.data()), &length,
                               reinterpret_cast<const Bytef*>(packed.data()), packed.size());
  if (state == Z_BUF_ERROR) RefuseAsTooLarge();
  bytes.resize(state == Z_OK ? length : 0);
  return bytes;
}

// Turns packed lists into plain ones, up to a size that a large file may need and a small one can't
// fill the memory with.
class Unpacker {
 public:
  Unpacker(std::size_t fileSize, bool marksFills)
      : room_(std::max<std::size_t>(300'000'000, 100 * fileSize)),
        roomForCopies_(std::max<std::size_t>(1'000'000'000, 100 * fileSize)),
        marksFills_(marksFills) {}

  std::string Unpack(std::string_view records) {
    Append(records);
    return std::move(plain_);
  }

 private:
  void Append(std::string_view records, std::span<const std::uint32_t> lengths = {}) {
    constexpr int kDeepest = 1000;
    if (depth_ == kDeepest) return;
    ++depth_;
    while (!records.empty()) {
      const std::string_view record = TakeRecord(records, lengths);
      if (record.size() < kRecordHead) break;
      const std::string_view name = record.substr(0, 4), content = record.substr(kRecordHead);
      if (IsList(record) && !IsListOfStyles(record)) {
        const std::size_t start = plain_.size();
        AppendRecord(plain_, name, {});
        AppendList(content, lengths);
        const std::size_t length = plain_.size() - start - kRecordHead;
        qToLittleEndian(static_cast<quint32>(length), &plain_[start + 4]);
      } else {
        AppendRecord(plain_, name, content);
      }
    }
    --depth_;
  }

  void AppendList(std::string_view content, std::span<const std::uint32_t> lengths) {
    // The library copies a list for each one around it.
    constexpr int kUsualDepth = 4;
    if (depth_ > kUsualDepth) Take(content.size(), roomForCopies_);
    const std::string_view kind = content.substr(0, 4);
    if (kind == "cmpr") return AppendPacked(content);
    plain_ += kind;
    const bool marks = marksFills_ && kind == "filt";
    if (marks) AppendRecord(plain_, "vrsn", {"\x14\x05", 2});  // X3
    Append(content.substr(kind.size()), lengths);
    if (marks) AppendRecord(plain_, "vrsn", {"\x78\x05", 2});  // X4
  }

  // The packed records are followed by their lengths, which are packed too.
  void AppendPacked(std::string_view content) {
    constexpr std::size_t kHead = 28;
    plain_ += "full";
    if (content.size() < kHead) return;
    const std::string_view packed = content.substr(kHead),
                           records = packed.substr(0, LongAt(content, 4));
    const std::size_t size = LongAt(content, 8), tableSize = LongAt(content, 16);
    Take(size + tableSize, room_);
    const std::string table = Inflated(packed.substr(records.size()), tableSize);
    std::vector<std::uint32_t> lengths(table.size() / 4);
    for (std::size_t i = 0; i < lengths.size(); ++i) lengths[i] = LongAt(table, 4 * i);
    Append(Inflated(records, size), lengths);
  }

  static void Take(std::size_t bytes, std::size_t& room) {
    if (bytes > room) RefuseAsTooLarge();
    room -= bytes;
  }

  std::string plain_;
  std::size_t room_, roomForCopies_;
  bool marksFills_;
  int depth_ = 0;
};

constexpr const char* kOlderRecords = "content/riffData.cdr";
constexpr unsigned kFirstWithLongNumbers = 600;
constexpr unsigned kFirstWithProperties = 1300;     // X3: a fill is a list of properties
constexpr unsigned kFirstWithCornerScales = 1500;   // X5: a rectangle tells how it was stretched
constexpr unsigned kFirstWithWrittenStyles = 1600;  // X6: the styles of a text are written out
constexpr unsigned kFirstWithIdentities = 2500;     // 2024: the fill itself isn't the first of them
constexpr unsigned kLastWithoutIdentities = 2400;
constexpr std::uint32_t kFillItself = 1300;
constexpr std::size_t kPropertyHead = 8;  // its kind and its length
constexpr std::uint32_t kFillOfObject = 0x14, kPlaceOfObject = 0x1E;

// Puts the fill itself before its other properties, where the library looks for it. Returns whether
// there is one.
bool BringFillForward(std::span<char> properties) {
  const std::string_view bytes = ViewOf(properties);
  std::size_t at = 0;
  while (at < bytes.size() && LongAt(bytes, at) != kFillItself) {
    at += kPropertyHead + LongAt(bytes, at + 4);
  }
  if (at >= bytes.size()) return false;
  std::rotate(properties.begin(), properties.begin() + static_cast<std::ptrdiff_t>(at),
              properties.end());
  return true;
}

// An object lists where its parts begin, and in the opposite order what they are. Returns 0 when it
// has no such part.
std::size_t PlaceOf(std::uint32_t part, std::string_view object) {
  const std::size_t count = std::min<std::size_t>(LongAt(object, 4), object.size() / 8),
                    places = LongAt(object, 8), kinds = LongAt(object, 12);
  for (std::size_t i = 0; i < count; ++i) {
    if (LongAt(object, kinds + 4 * (count - 1 - i)) == part) return LongAt(object, places + 4 * i);
  }
  return 0;
}

bool HasClosedPath(std::string_view curve) {
  constexpr std::size_t kPointSize = 8;
  constexpr char kCloses = 8;
  const std::size_t place = PlaceOf(kPlaceOfObject, curve), count = LongAt(curve, place) & 0xFFFF;
  const std::size_t kinds = std::min(place + 4 + count * kPointSize, curve.size());
  return std::ranges::any_of(curve.substr(kinds, count), [](char kind) { return kind & kCloses; });
}

// The library closes a path whose ends meet. Where CorelDRAW calls it open, it shows no fill.
void DropUnseenFill(std::span<char> curve) {
  const std::size_t place = PlaceOf(kFillOfObject, ViewOf(curve));
  if (place == 0 || place + 4 > curve.size() || HasClosedPath(ViewOf(curve))) return;
  qToLittleEndian<quint32>(0, &curve[place]);
}

// The library draws the round corners of a rectangle outwards where it was mirrored. With the signs
// of its sides, the scales turn them inwards.
void TurnCornersInwards(std::span<char> rectangle) {
  constexpr std::size_t kNumber = 8;  // width, height, and how much each was stretched
  const std::size_t place = PlaceOf(kPlaceOfObject, ViewOf(rectangle));
  if (place == 0 || place > rectangle.size() || rectangle.size() - place < 4 * kNumber) return;
  const auto sign = [&](std::size_t number) -> char& {
    return rectangle[place + number * kNumber + kNumber - 1];
  };
  const auto set = [](char& last, bool isNegative) {
    last = static_cast<char>((last & 0x7F) | (isNegative ? 0x80 : 0));
  };
  set(sign(2), sign(0) & 0x80);
  set(sign(3), !(sign(1) & 0x80));  // The height counts downwards.
}

// The library gives up on a text that follows a path. Without the path's place it reads the text.
// Returns whether there was one.
bool DropPathOfText(std::span<char> text) {
  constexpr std::size_t kFollows = 118, kPlace = 64, kStyle = kFollows + 1 + kPlace + 4;
  const bool isArtistic = LongAt(ViewOf(text), 0) != 0;
  if (!isArtistic || text.size() <= kStyle || text[kFollows] == 0 || text[kStyle] != '{') {
    return false;
  }
  text[kFollows] = 0;
  std::ranges::copy(text.subspan(kFollows + 1 + kPlace), text.begin() + kFollows + 1);
  return true;
}

// Behind the last style come the numbers of letters and the letters.
bool HasLetters(std::string_view text) {
  const std::size_t last = text.rfind('}');
  return last != text.npos && text.find_first_not_of('\0', last + 1) != text.npos;
}

// The pixels of a picture, or of the mask that tells how opaque each of them is.
struct Pixels {
  std::size_t width = 0, height = 0, bytes = 0, row = 0, start = 0;

  bool Fit(std::string_view record) const {
    return width * bytes <= row && row * height <= record.size() - std::min(start, record.size());
  }
};

Pixels PixelsAt(std::size_t place, std::string_view record) {
  constexpr std::size_t kHead = 78;
  return {LongAt(record, place + 22), LongAt(record, place + 26), LongAt(record, place + 34) / 8,
          LongAt(record, place + 38), place + kHead};
}

// The library passes over the mask of a picture and shows what lies below it, mostly black. Here it
// becomes white. Returns whether there is a mask.
bool ApplyMask(std::span<char> record) {
  constexpr std::size_t kPicture = 40;
  constexpr std::string_view kStart = "RI";
  const std::string_view bytes = ViewOf(record);
  const std::size_t mask = kPicture + LongAt(bytes, kPicture + kStart.size());
  if (mask >= bytes.size() || !bytes.substr(mask).starts_with(kStart)) return false;
  const Pixels picture = PixelsAt(kPicture, bytes), opacity = PixelsAt(mask, bytes);
  if (opacity.bytes != 1 || opacity.width != picture.width || opacity.height != picture.height ||
      !picture.Fit(bytes) || !opacity.Fit(bytes)) {
    return true;
  }
  constexpr std::uint32_t kGrey = 5;
  const bool isFromPalette = picture.bytes < 3 && LongAt(bytes, kPicture + 14) != kGrey;
  if (isFromPalette) return true;
  const int white = picture.bytes == 4 ? 0 : 255;  // four bytes are amounts of ink
  for (std::size_t y = 0; y < picture.height; ++y) {
    for (std::size_t x = 0; x < picture.width; ++x) {
      const int part = static_cast<unsigned char>(record[opacity.start + y * opacity.row + x]);
      char* pixel = &record[picture.start + y * picture.row + x * picture.bytes];
      for (std::size_t i = 0; i < picture.bytes; ++i) {
        const int color = static_cast<unsigned char>(pixel[i]);
        pixel[i] = static_cast<char>(white + (color - white) * part / 255);
      }
    }
  }
  return true;
}

}  // namespace

CdrStream::CdrStream(std::string_view file)
    : RVNGStringStream(reinterpret_cast<const unsigned char*>(file.data()),
                       static_cast<unsigned int>(file.size())),
      file_(file) {
  try {
    constexpr const char* kRecords = "content/root.dat";
    std::string records = ReadPart(kRecords);
    if (records.empty()) {
      records = Unpacker(file.size(), false).Unpack(RecordsOfOlderFile());
      Prepare(records);
      if (isStructured()) {
        parts_[kOlderRecords] = std::move(records);
      } else if (version_ >= kFirstWithLongNumbers) {
        bare_ = std::make_unique<RVNGStringStream>(
            reinterpret_cast<const unsigned char*>(records.data()),
            static_cast<unsigned int>(records.size()));
      }
      return;
    }
    std::istringstream names(ReadPart("content/dataFileList.dat"));
    for (std::string name; std::getline(names, name);) {
      dataParts_.push_back("content/data/" + name);
    }
    // CorelDRAW packs none of these, but the library would unpack them.
    if (records.find("cmpr") != records.npos) {
      records = Unpacker(file.size(), false).Unpack(records);
    }
    Prepare(records);
    parts_[kRecords] = std::move(records);
  } catch (const std::bad_alloc&) {  // The library gets the file as it is.
    parts_.clear();
  }
}

std::string CdrStream::WithFillsOfX3() {
  const std::string records = RecordsOfOlderFile();
  return records.substr(0, 12).ends_with("CDRE") ? Unpacker(file_.size(), true).Unpack(records)
                                                 : std::string();
}

const unsigned char* CdrStream::read(unsigned long count, unsigned long& done) {
  return bare_ ? bare_->read(count, done) : RVNGStringStream::read(count, done);
}
int CdrStream::seek(long offset, librevenge::RVNG_SEEK_TYPE from) {
  return bare_ ? bare_->seek(offset, from) : RVNGStringStream::seek(offset, from);
}
long CdrStream::tell() { return bare_ ? bare_->tell() : RVNGStringStream::tell(); }
bool CdrStream::isEnd() { return bare_ ? bare_->isEnd() : RVNGStringStream::isEnd(); }

librevenge::RVNGInputStream* CdrStream::getSubStreamByName(const char* name) {
  const auto part = parts_.find(name);
  if (part == parts_.end() || part->second.empty()) {
    return RVNGStringStream::getSubStreamByName(name);
  }
  return new RVNGStringStream(reinterpret_cast<const unsigned char*>(part->second.data()),
                              static_cast<unsigned int>(part->second.size()));
}

std::string CdrStream::ReadPart(const std::string& name) {
  const std::unique_ptr<librevenge::RVNGInputStream> part(
      RVNGStringStream::getSubStreamByName(name.c_str()));
  if (!part) return {};
  part->seek(0, librevenge::RVNG_SEEK_END);
  const long size = part->tell();
  part->seek(0, librevenge::RVNG_SEEK_SET);
  unsigned long count = 0;
  const unsigned char* bytes = part->read(static_cast<unsigned long>(size), count);
  return bytes ? std::string(reinterpret_cast<const char*>(bytes), count) : std::string();
}

// Up to version X5 all records are in one stream, since X4 in a ZIP file.
std::string CdrStream::RecordsOfOlderFile() {
  std::string records = ReadPart(kOlderRecords);
  const bool isBare = file_.starts_with("RIFF") && file_.substr(8).starts_with("CDR");
  return records.empty() && isBare ? std::string(file_) : records;
}

void CdrStream::Prepare(std::string& records) {
  std::size_t clippedUpTo = 0;
  for (std::size_t at = 0; at + kRecordHead <= records.size();) {
    const std::string_view rest = std::string_view(records).substr(at);
    if (rest[0] == '\0') {
      ++at;
    } else if (IsList(rest) && !IsListOfStyles(rest)) {
      const bool holdsClipped = rest.substr(kRecordHead).starts_with("clpt") && LongAt(rest, 4) > 4;
      if (holdsClipped) {
        passedOver_.insert("the contents of PowerClips");
        clippedUpTo = std::max(clippedUpTo, at + kRecordHead + LongAt(rest, 4));
      }
      at += kRecordHead + 4;  // Its records follow.
    } else {
      const std::size_t length = std::min<std::size_t>(LongAt(rest, 4), rest.size() - kRecordHead);
      const int texts = texts_;
      PrepareRecord(rest.substr(0, 4), std::span(records).subspan(at + kRecordHead, length));
      if (at < clippedUpTo) texts_ = texts;  // The library doesn't report these.
      at += kRecordHead + length;
    }
  }
}

void CdrStream::PrepareRecord(std::string_view name, std::span<char> record) {
  if (name == "vrsn") {
    const std::span<char> number = ContentOf(record);
    if (number.size() < 2) return;
    version_ = qFromLittleEndian<quint16>(number.data());
    // Otherwise a later library might look for the fills where they were.
    if (version_ >= kFirstWithIdentities) {
      qToLittleEndian<quint16>(kLastWithoutIdentities, number.data());
    }
  } else if (name == "fild") {
    std::span<char> fill = ContentOf(record);
    constexpr std::size_t kNumber = 4;
    if (fill.size() < kNumber) return;
    const std::uint32_t number = LongAt(ViewOf(fill), 0);
    fill = fill.subspan(kNumber);
    if (version_ >= kFirstWithProperties) {
      if (!BringFillForward(fill)) passedOver_.insert("patterns");
      fill = fill.subspan(std::min(kPropertyHead, fill.size()));
    }
    enum { kNone, kUniform, kGradient };
    const std::uint32_t kind = LongAt(ViewOf(fill), 0) & 0xFFFF;
    if (kind > kGradient) passedOver_.insert("patterns");
    if (kind == kGradient) gradients_.insert(number);
  } else if (name == "bmp ") {
    if (ApplyMask(ContentOf(record))) passedOver_.insert("transparency");
  } else if (name == "txsm" && version_ >= kFirstWithWrittenStyles) {
    const std::span<char> text = ContentOf(record);
    if (HasLetters(ViewOf(text))) ++texts_;
    if (DropPathOfText(text)) passedOver_.insert("the place, turn and width of texts");
  } else if (name == "loda" && version_ >= kFirstWithLongNumbers) {
    constexpr std::uint32_t kRectangle = 1, kCurve = 3, kText = 4, kParagraph = 6, kExtrusion = 8;
    const std::span<char> object = ContentOf(record);
    const std::uint32_t kind = LongAt(ViewOf(object), 16);
    if (kind == kRectangle && version_ >= kFirstWithCornerScales) TurnCornersInwards(object);
    if (kind == kCurve) DropUnseenFill(object);
    if (kind == kText || kind == kParagraph) {  // The library tells only the first colour.
      const std::size_t fill = PlaceOf(kFillOfObject, ViewOf(object));
      if (fill > 0 && gradients_.contains(LongAt(ViewOf(object), fill))) {
        passedOver_.insert("gradients");
      }
    }
    if (kind == kParagraph) hasParagraphs_ = true;
    if (kind == kExtrusion) passedOver_.insert("extrusions");
  }
}

// Since version X6 most records only tell in which part their content is: the part's number, the
// length and the place.
std::span<char> CdrStream::ContentOf(std::span<char> record) {
  constexpr std::size_t kReference = 16;
  constexpr std::uint32_t kHere = 0xFFFFFFFF;  // A short content follows the length.
  if (dataParts_.empty() || record.size() != kReference) return record;
  const std::string_view reference = ViewOf(record);
  const std::size_t number = LongAt(reference, 0), length = LongAt(reference, 4),
                    place = LongAt(reference, 8);
  if (number == kHere) return record.subspan(8, std::min<std::size_t>(length, 8));
  if (number >= dataParts_.size()) return {};
  const std::string& name = dataParts_[number];
  auto part = parts_.find(name);
  if (part == parts_.end()) part = parts_.emplace(name, ReadPart(name)).first;
  const std::span<char> whole(part->second);
  if (place > whole.size() || length > whole.size() - place) return {};
  return whole.subspan(place, length);
}
