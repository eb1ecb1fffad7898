// Writes CMX files, in which other programs and the tools' fast readers take over curves.
// Little-endian; lengths in 1/10000 mm; every size counts from the first byte of what it measures.
#include "drawing/files/CmxWrite.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <map>
#include <utility>

#include "curves/CurveMeasure.h"
#include "drawing/files/Files.h"

namespace {

template <class Number>
void Append(std::string& bytes, Number number) {
  static_assert(std::endian::native == std::endian::little);
  char raw[sizeof number];
  std::memcpy(raw, &number, sizeof number);
  bytes.append(raw, sizeof number);
}

// A number that the file is too short to hold reads as 0.
template <class Number>
Number NumberAt(std::string_view file, std::size_t place) {
  Number number = 0;
  if (place + sizeof number <= file.size()) std::memcpy(&number, &file[place], sizeof number);
  return number;
}

std::string Shorts(std::initializer_list<std::size_t> numbers) {
  std::string bytes;
  for (const std::size_t number : numbers) Append(bytes, static_cast<std::uint16_t>(number));
  return bytes;
}

std::string Longs(std::initializer_list<std::int64_t> numbers) {
  std::string bytes;
  for (const std::int64_t number : numbers) Append(bytes, static_cast<std::int32_t>(number));
  return bytes;
}

std::string Bytes(std::initializer_list<int> numbers) {
  std::string bytes;
  for (const int number : numbers) bytes += static_cast<char>(number);
  return bytes;
}

const std::string kEnd = "\xFF";  // ends a list of tags

constexpr std::size_t kTagHeader = 3;
std::string Tag(int number, const std::string& data) {
  return Bytes({number}) + Shorts({data.size() + kTagHeader}) + data;
}

std::string SequelTag(CmxSequel sequel) {
  return Tag(kCmxSequelTag, Bytes({static_cast<int>(sequel)}));
}

constexpr std::size_t kFileHeader = 200;
constexpr int kCurveCommand = 67;
constexpr std::size_t kLongSize = 0xFFFF;  // in place of a command's size: four more bytes hold it

std::string Command(int code, const std::string& data = {}) {
  constexpr std::size_t kLongestShort = 32767;
  const std::size_t size = data.size() + 4;
  const auto number = static_cast<std::size_t>(code);
  if (size <= kLongestShort) return Shorts({size, number}) + data;
  return Shorts({kLongSize}) + Longs({static_cast<std::int64_t>(size) + 4}) + Shorts({number}) +
         data;
}

std::int64_t Length(double millimetres) {
  const double length = std::nearbyint(millimetres * 10000);
  if (!(std::abs(length) < std::numeric_limits<std::int32_t>::max())) {
    throw HostError("A shape lies too far away for a CMX file.");
  }
  return static_cast<std::int64_t>(length);
}

// Entries count from 1; equal ones share their number.
class Table {
 public:
  std::size_t Number(const std::string& entry) {
    const auto [found, isNew] = numbers_.try_emplace(entry, numbers_.size() + 1);
    if (isNew) entries_ += entry;
    if (numbers_.size() > 0xFFFF) throw HostError("The shapes have too many colours for CMX.");
    return found->second;
  }
  std::string Bytes() const { return Shorts({numbers_.size()}) + entries_; }

 private:
  std::map<std::string, std::size_t> numbers_;
  std::string entries_;
};

// The points of one command.
struct Points {
  // The size of their tag is a 16-bit number; it holds their count and nine bytes for each.
  static constexpr std::size_t kMost = (0xFFFF - kTagHeader - 2) / 9;

  std::string places;
  std::string kinds;
  TRectDbl box = TRectDbl::Empty();

  std::size_t Count() const { return kinds.size(); }
  bool HasRoomFor(std::size_t more) const { return Count() + more <= kMost; }
  void Add(CmxNode kind, TNodeSimple point) {
    places += Longs({Length(point.X), Length(point.Y)});
    kinds += static_cast<char>(kind);
  }
  void Add(const Bezier& segment) {
    if (!segment.line) {
      Add(CmxNode::kHandle, segment.control1);
      Add(CmxNode::kHandle, segment.control2);
    }
    Add(segment.line ? CmxNode::kLine : CmxNode::kCurve, segment.end);
    box.Grow(BoxOf(segment));
  }
};

std::size_t PointCount(const CurveNode& segmentStart) {
  return segmentStart.segment == VGSegmentType::Line ? 1 : 3;
}

std::size_t PointCount(const CurvePath& path) {
  std::size_t count = 1;
  for (int i = 0; i < path.SegmentCount(); ++i) count += PointCount(path.SegmentStart(i));
  return count;
}

class CmxWriter {
 public:
  // A shape that is too large for one command goes on in the next (see CmxSequel). It is divided
  // between its paths where that is possible, which suits other programs best.
  void Add(const ObjectState& shape) {
    if (!shape.curve || shape.type == VGShapeType::Bitmap) return;
    const std::string style = StyleOf(shape);
    Points points;
    const auto goOn = [&](CmxSequel sequel) {
      AddCurve(style, std::exchange(points, {}), SequelTag(sequel));
    };
    for (const CurvePath& path : shape.curve->paths) {
      if (points.Count() > 0 && !points.HasRoomFor(PointCount(path))) goOn(CmxSequel::kNextPath);
      points.Add(CmxNode::kMove, path.nodes[0].position);
      for (int i = 0; i < path.SegmentCount(); ++i) {
        if (!points.HasRoomFor(PointCount(path.SegmentStart(i)))) {
          goOn(CmxSequel::kSamePath);
          points.Add(CmxNode::kMove, path.SegmentStart(i).position);
        }
        points.Add(SegmentOf(path, i));
      }
    }
    if (points.Count() > 0) AddCurve(style, points);
  }

  std::string Write(const TRectDbl& page) const {
    const std::string area = Corners(page);
    const std::string begin = Command(
        9, Tag(1, Shorts({1}) + Longs({0}) + area + Longs({0}) + Shorts({0}) + Longs({0})) + kEnd);
    std::string file = Header();
    std::map<int, std::size_t> places;
    const auto add = [&](int table, const char* name, const std::string& body) {
      places[table] = file.size();
      file += name + Longs({static_cast<std::int64_t>(body.size())}) + body;
    };
    const std::size_t start = file.size();
    add(0, "page", begin + curves_ + Command(10));
    places.clear();
    add(2, "ixpg", Shorts({1, 16}) + Longs({static_cast<std::int64_t>(start), -1, -1, -1}));
    add(21, "rclr", colors_.Bytes());
    add(19, "rpen", pens_.Bytes());
    add(16, "rott", lineStyles_.Bytes());
    add(15, "rotl", outlines_.Bytes());

    const std::size_t index = file.size();
    file += "ixmr" + Longs({static_cast<std::int64_t>(6 + 6 * places.size())}) +
            Shorts({1, 6, places.size()});
    for (const auto& [table, place] : places) {
      file += Shorts({static_cast<std::size_t>(table)}) + Longs({static_cast<std::int64_t>(place)});
    }
    if (file.size() > std::numeric_limits<std::int32_t>::max()) {
      throw HostError("The shapes are too many for a CMX file.");
    }
    file.replace(104, 4, Longs({static_cast<std::int64_t>(index)}));
    file.replace(4, 4, Longs({static_cast<std::int64_t>(file.size()) - 8}));
    return file;
  }

 private:
  static std::string Header() {
    std::string header(kFileHeader, '\0');
    const auto put = [&](std::size_t place, std::string_view bytes) {
      header.replace(place, bytes.size(), bytes);
    };
    put(0, "RIFF");
    put(8, "CMX1cont");
    put(16, Longs({180}));
    put(72, "4");  // the size of a coordinate, in bytes
    put(74, "2");  // the version
    put(82, Shorts({35}));
    std::string unit;
    ::Append(unit, 1e-7);  // in metres
    put(84, unit);
    put(112, Longs({-1}));  // there is no thumbnail
    return header;
  }

  static std::string Corners(const TRectDbl& box) {
    return Longs({Length(box.Left), Length(box.Top), Length(box.Right), Length(box.Bottom)});
  }

  std::size_t ColorNumber(const IVGColor& color) {
    constexpr int kRgb = 5;
    return colors_.Number(Tag(1, Bytes({kRgb, 0})) +
                          Tag(2, Bytes({color.Red(), color.Green(), color.Blue()})) + kEnd);
  }

  std::size_t OutlineNumber(const OutlineStyle& outline) {
    constexpr int kSolid = 2;
    // The file numbers caps and joins as we do, and keeps them in the halves of one byte.
    const int ends = static_cast<int>(outline.cap) + 16 * static_cast<int>(outline.join);
    const std::size_t line = lineStyles_.Number(Tag(1, Bytes({kSolid, ends})) + kEnd);
    const std::size_t pen = pens_.Number(
        Tag(1, Longs({Length(outline.width)}) + Shorts({100}) + Longs({0}) + Shorts({1})) + kEnd);
    return outlines_.Number(Tag(1, Shorts({line, 1, ColorNumber(outline.color), 0, pen, 0})) +
                            kEnd);
  }

  std::string StyleOf(const ObjectState& shape) {
    const bool filled = shape.fill.type != VGFillType::None;
    const bool outlined = shape.outline.type != VGOutlineType::None;
    std::string style = Bytes({(filled ? 1 : 0) + (outlined ? 2 : 0)});
    if (filled) {  // the second mark ends the list that holds the fill
      const std::string uniform = Tag(1, Shorts({ColorNumber(shape.fill.color), 0})) + kEnd;
      style += Tag(1, Shorts({1}) + uniform) + kEnd;
    }
    if (outlined) style += Tag(1, Shorts({OutlineNumber(shape.outline)})) + kEnd;
    return style;
  }

  void AddCurve(const std::string& style, const Points& points, const std::string& moreTags = {}) {
    curves_ +=
        Command(kCurveCommand, Tag(1, style) +
                                   Tag(2, Shorts({points.Count()}) + points.places + points.kinds) +
                                   Tag(3, Corners(points.box)) + moreTags + kEnd);
  }

  std::string curves_;
  Table colors_, pens_, lineStyles_, outlines_;
};

// The tags are walked, because the last bytes of a box could look like the tag of a sequel.
CmxSequel SequelAmong(std::string_view tags) {
  while (tags.size() > kTagHeader) {
    for (const CmxSequel sequel : {CmxSequel::kNextPath, CmxSequel::kSamePath}) {
      if (tags.starts_with(SequelTag(sequel))) return sequel;
    }
    const std::size_t size = NumberAt<std::uint16_t>(tags, 1);
    tags.remove_prefix(std::clamp(size, kTagHeader, tags.size()));
  }
  return CmxSequel::kNone;
}

}  // namespace

std::string WriteCmx(const Drawing& drawing, std::span<const ShapeId> shapes) {
  CmxWriter writer;
  TRectDbl page;
  for (const ShapeId shape : shapes) {
    page = drawing.State(drawing.PageOf(shape)).page;
    std::vector<ShapeId> members = drawing.WithMembers(shape);
    std::reverse(members.begin(), members.end());  // back to front: the order in which it is cut
    for (const ShapeId id : members) writer.Add(drawing.State(id));
  }
  return writer.Write(page);
}

std::vector<CmxSequel> SequelsIn(std::string_view file) {
  if (file.size() < kFileHeader + 8 || file.substr(kFileHeader, 4) != "page") return {};
  std::string_view page =
      file.substr(kFileHeader + 8, NumberAt<std::uint32_t>(file, kFileHeader + 4));
  std::vector<CmxSequel> sequels;
  while (!page.empty()) {
    const bool isLong = NumberAt<std::uint16_t>(page, 0) == kLongSize;
    const std::size_t size =
        isLong ? NumberAt<std::uint32_t>(page, 2) : NumberAt<std::uint16_t>(page, 0);
    const std::size_t header = isLong ? 8 : 4;  // It ends with the command's code.
    if (size < header || size > page.size()) return {};
    if (NumberAt<std::uint16_t>(page, header - 2) == kCurveCommand) {
      sequels.push_back(SequelAmong(page.substr(header, size - header)));
    }
    page.remove_prefix(size);
  }
  return sequels;
}
