#include "bridge/Cmx.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <stdexcept>
#include <vector>

#include "base/Rounding.h"
#include "model/Color.h"

namespace {

using U8 = std::uint8_t;
using U16 = std::uint16_t;
using I16 = std::int16_t;
using U32 = std::uint32_t;
using I32 = std::int32_t;

constexpr double kUnit = 0.0001;  // mm

struct Damage : std::runtime_error {
  Damage() : std::runtime_error("The CMX file is damaged") {}
};

// Reads little-endian numbers one after the other. Reading past the end throws Damage, so a wrong
// size in the file does no harm.
class Bytes {
 public:
  Bytes() = default;
  explicit Bytes(std::string_view bytes) : bytes_(bytes) {}
  std::size_t Left() const { return bytes_.size(); }

  std::string_view Take(std::size_t count) {
    if (count > bytes_.size()) throw Damage();
    const std::string_view taken = bytes_.substr(0, count);
    bytes_.remove_prefix(count);
    return taken;
  }
  template <class Number>
  Number Take() {
    Number number;
    std::memcpy(&number, Take(sizeof number).data(), sizeof number);
    return number;
  }

 private:
  std::string_view bytes_;
};

// Version 2 wraps what belongs together in numbered tags and ends a list of them with a mark. Where
// the mark is missing, the next list begins with another tag 1.
using Tags = std::array<Bytes, 4>;  // The index is the number of the tag.
constexpr std::size_t kSequel = 0;  // the place of our own tag among them

Tags TakeTags(Bytes& bytes) {
  constexpr U8 kEnd = 255;
  constexpr std::size_t kHeader = 3;
  Tags tags;
  for (bool first = true; bytes.Left() > 0; first = false) {
    Bytes tag = bytes;
    const U8 number = tag.Take<U8>();
    if (number == 1 && !first) break;
    if (number == kEnd) {
      bytes = tag;
      break;
    }
    const std::size_t size = tag.Take<U16>();
    if (size < kHeader) throw Damage();
    const Bytes body(tag.Take(size - kHeader));
    if (number == kCmxSequelTag) tags[kSequel] = body;
    if (number > 0 && number < tags.size()) tags[number] = body;
    bytes = tag;
  }
  return tags;
}

struct Outline {
  int color = 0;
  double width = 0;  // in file units
};

struct Style {
  int fill = -1;
  std::optional<Outline> outline;
};

// Of a matrix in the file only the scale and the shift are applied; turn and skew are ignored.
struct Transform {
  double a = 1, d = 1, e = 0, f = 0;
  TNodeSimple operator()(TNodeSimple p) const {
    return {static_cast<double>(Trunc(e) + Trunc(p.X * a)),
            static_cast<double>(Trunc(f) + Trunc(p.Y * d))};
  }
};

int ReadColor(U8 model, Bytes& data) {
  constexpr std::size_t kSizes[] = {0, 4, 4, 4, 4, 3, 4, 4, 1, 1, 4, 4};  // bytes, by colour model
  if (model >= std::size(kSizes)) return 0;
  const std::string_view parts = data.Take(kSizes[model]);
  const auto part = [&](std::size_t i) -> int { return static_cast<U8>(parts[i]); };
  const auto printed = [&](double full) {
    const auto left = [&](std::size_t ink) { return std::max(0.0, (full - part(ink)) / full); };
    const auto channel = [&](std::size_t i) { return static_cast<int>(left(i) * left(3) * 255); };
    return PackColor({channel(0), channel(1), channel(2)});
  };
  switch (model) {
    case 2:
      return printed(100);
    case 3:
      return printed(255);
    case 4:
      return PackColor({255 - part(0), 255 - part(1), 255 - part(2)});
    case 5:
      return PackColor({part(0), part(1), part(2)});
    case 9:
      return PackColor({part(0), part(0), part(0)});
    default:
      return 0;
  }
}

class CmxWalk {
 public:
  CmxWalk(std::string_view file, const CmxSink& sink) : file_(file), sink_(sink) {
    constexpr std::size_t kVersion = 74, kUnits = 82, kIndex = 104;
    if (file.size() <= kIndex || !file.starts_with("RIFF") || file.substr(8, 3) != "CMX") {
      throw std::runtime_error("This is no CMX file");
    }
    tagged_ = At(kVersion).Take<U32>() != '1';
    narrow_ = At(kUnits).Take<U16>() == 64;
    const U32 index = At(kIndex).Take<U32>();
    if (index == 0) throw std::runtime_error("The CMX file holds nothing");
    ReadIndex(At(index));
  }

  CmxReport Run() {
    colors_ = ReadTable<int>(kColors, [](Bytes& kind, Bytes& data) {
      const U8 model = kind.Take<U8>();
      kind.Take(1);  // the palette
      return ReadColor(model, data);
    });
    pens_ = ReadTable<double>(kPens, [&](Bytes& pen, Bytes&) { return ReadPen(pen); });
    outlines_ =
        ReadTable<Outline>(kOutlines, [&](Bytes& line, Bytes&) { return ReadOutline(line); });
    for (const U32 page : Pages()) {
      Guarded([&] { ReadPage(page); });
    }
    if (sequel_ != CmxSequel::kNone) report_.damaged = true;
    return report_;
  }

 private:
  enum Table { kPages = 2, kOutlines = 15, kPens = 19, kColors = 21, kTables = 129 };
  enum Command {
    kPolyCurve = 67,
    kRectangle = 68,
    kClip = 88,
    kEndClip = 89,
    kTransform = 94,
    kEndTransform = 95,
    kJump = 111
  };

  Bytes At(std::size_t offset) const { return Bytes(file_.substr(std::min(offset, file_.size()))); }

  // Damage ends this piece of work and is reported; the rest of the file is still read.
  template <class Work>
  void Guarded(Work&& work) {
    try {
      work();
    } catch (const Damage&) {
      report_.damaged = true;
    }
  }

  std::size_t ValueSize() const { return narrow_ ? sizeof(I16) : sizeof(I32); }
  double Value(Bytes& bytes) const {
    return narrow_ ? bytes.Take<I16>() * 254.0 : bytes.Take<I32>();
  }
  TNodeSimple Point(Bytes& bytes) const {
    const double x = Value(bytes);
    return {x, Value(bytes)};
  }

  void ReadIndex(Bytes index) {
    index.Take(12);
    for (int left = index.Take<U16>(); left > 0; --left) {
      const std::size_t table = index.Take<U16>();
      const U32 offset = index.Take<U32>();
      if (table < kTables) tables_[table] = offset;
    }
  }

  // Calls read(first, second) with the first two parts of each entry. Entries count from 1; one
  // that can't be read stays empty.
  template <class Entry, class Read>
  std::vector<Entry> ReadTable(Table table, Read&& read) {
    std::vector<Entry> entries(1);
    if (tables_[table] == 0) return entries;
    Guarded([&] {
      Bytes bytes = At(tables_[table]);
      bytes.Take(8);
      entries.resize(1u + bytes.Take<U16>());
      for (std::size_t i = 1; i < entries.size() && bytes.Left() > 0; ++i) {
        Guarded([&] {
          if (!tagged_) {
            entries[i] = read(bytes, bytes);
          } else {
            Tags parts = TakeTags(bytes);
            entries[i] = read(parts[1], parts[2]);
          }
        });
      }
    });
    return entries;
  }

  double ReadPen(Bytes& pen) const {
    const double width = Value(pen);
    pen.Take(6);  // aspect and angle
    if (pen.Take<U16>() == 1) return width;
    const double stretch = pen.Take<double>();
    pen.Take(5 * sizeof(double));
    return static_cast<double>(Trunc(width * stretch));
  }

  Outline ReadOutline(Bytes& outline) const {
    outline.Take(4);  // line style and screen
    const std::size_t color = outline.Take<U16>();
    outline.Take(2);  // arrow heads
    const std::size_t pen = outline.Take<U16>();
    outline.Take(2);  // dots and dashes
    return {color < colors_.size() ? colors_[color] : 0, pen < pens_.size() ? pens_[pen] : 0};
  }

  std::vector<U32> Pages() const {
    std::vector<U32> pages;
    if (tables_[kPages] == 0) return pages;
    Bytes bytes = At(tables_[kPages]);
    bytes.Take(8);
    for (int left = bytes.Take<U16>(); left > 0; --left) {
      if (tagged_) {
        const std::size_t size = bytes.Take<U16>();
        pages.push_back(Bytes(bytes.Take(size)).Take<U32>());
      } else {
        pages.push_back(bytes.Take<U32>());
        bytes.Take(12);
      }
    }
    return pages;
  }

  // Each command moves the place of reading forward, so a damaged page cannot loop for ever.
  void ReadPage(std::size_t page) {
    Bytes header = At(page + 4);
    const std::size_t first = page + 8, last = first + header.Take<U32>();
    if (last > file_.size()) report_.damaged = true;
    const std::size_t end = std::min(last, file_.size());
    transform_.reset();
    clipped_ = false;
    for (std::size_t at = first; at < end;) {
      Bytes command = At(at);
      const std::size_t whole = command.Left();
      std::int64_t length = command.Take<I16>();
      if (length < 0) length = command.Take<I32>();
      const int code = std::abs(command.Take<I16>());
      const auto head = static_cast<std::int64_t>(whole - command.Left());
      if (length < head) throw Damage();
      Bytes body(command.Take(static_cast<std::size_t>(length - head)));
      std::size_t next = at + static_cast<std::size_t>(length);
      if (code == kJump) {
        next = PartsOf(body)[1].Take<U32>();
        if (next <= at) throw Damage();
      } else {
        Guarded([&] { Obey(code, body); });
      }
      at = next;
    }
  }

  // A file without tags has all parts of a command in one run of bytes.
  Tags PartsOf(Bytes body) const { return tagged_ ? TakeTags(body) : Tags{body, body, body, body}; }

  void Obey(int code, Bytes body) {
    switch (code) {
      case kClip:
        clipped_ = true;
        ++report_.clipRegions;
        break;
      case kEndClip:
        clipped_ = false;
        break;
      case kTransform:
        transform_ = ReadTransform(PartsOf(body)[1]);
        break;
      case kEndTransform:
        transform_.reset();
        break;
      case kPolyCurve:
        if (!clipped_) ReadPolyCurve(body);
        break;
      case kRectangle:
        if (!clipped_) ReadRectangle(PartsOf(body));
        break;
    }
  }

  static std::optional<Transform> ReadTransform(Bytes matrix) {
    const U16 kind = matrix.Take<U16>();
    if (kind == 0) return std::nullopt;
    if (kind == 1) return Transform{};
    std::array<double, 6> parts;
    for (double& part : parts) part = matrix.Take<double>();
    return Transform{parts[0], parts[3], parts[4], parts[5]};
  }

  Style ReadStyle(Bytes& attributes) const {
    constexpr U8 kFilled = 1, kOutlined = 2;
    Style style;
    const U8 mask = attributes.Take<U8>();
    if (mask & kFilled) {
      style.fill = tagged_ ? ReadFill(TakeTags(attributes)[1]) : ReadOldFill(attributes);
    }
    if (mask & kOutlined) {
      const std::size_t outline =
          tagged_ ? TakeTags(attributes)[1].Take<U16>() : attributes.Take<U16>();
      if (outline > 0 && outline < outlines_.size()) style.outline = outlines_[outline];
    }
    return style;
  }

  static constexpr U16 kUniform = 1;
  int FillColor(std::size_t color) const {
    return color > 0 && color < colors_.size() ? colors_[color] : -1;
  }

  int ReadFill(Bytes fill) const {
    return fill.Take<U16>() == kUniform ? FillColor(TakeTags(fill)[1].Take<U16>()) : -1;
  }

  // In a file without tags, a fill that is not read must be skipped by its length.
  int ReadOldFill(Bytes& fill) const {
    const std::size_t value = ValueSize();
    int color = -1;
    switch (fill.Take<U16>()) {
      case kUniform:
        color = FillColor(fill.Take<U16>());
        fill.Take(2);  // the screen
        break;
      case 2:
        fill.Take(2 * value + 18);
        fill.Take(4 * (fill.Take<U16>() + std::size_t{1}));
        break;
      case 6:
        fill.Take(6);
        fill.Take(std::size_t{fill.Take<U16>()});
        break;
      case 7:
      case 8:
        fill.Take(2 * value + 16);
        break;
      case 9:
      case 10:
        fill.Take(6 * value + 10);
        break;
      case 11:
        fill.Take(6 * value + 26);
        fill.Take(std::size_t{2} * fill.Take<U16>());
        break;
    }
    return color;
  }

  void ReadPolyCurve(Bytes body) {
    if (tagged_) {
      Tags parts = TakeTags(body);
      const std::size_t count = parts[2].Take<U16>();
      const auto sequel =
          parts[kSequel].Left() > 0 ? parts[kSequel].Take<CmxSequel>() : CmxSequel::kNone;
      return Gather(ReadStyle(parts[1]), count, parts[2], sequel);
    }
    const Style style = ReadStyle(body);
    for (; body.Left() > 2; body.Take(1)) {
      Bytes points = body;
      const std::size_t count = points.Take<U16>();
      if (FillTheRest(points, count)) return Gather(style, count, points, CmxSequel::kNone);
    }
    throw Damage();
  }

  // More attributes of unknown length may stand before the points of an untagged curve. The points
  // are found by their count, which fits the rest of the command, and by the box behind them.
  bool FillTheRest(Bytes points, std::size_t count) const {
    const std::size_t size = count * (2 * ValueSize() + 1), whole = size + 4 * ValueSize();
    if (count == 0 || (points.Left() != whole && points.Left() != whole + 1)) return false;
    Bytes behind = points;
    behind.Take(size);
    const TNodeSimple corner = Point(behind);
    const TRectDbl box = MakeRect(corner, Point(behind));
    while (count-- > 0) {
      if (!PointInRect(Point(points), box)) return false;
    }
    return true;
  }

  // The sink gets a shape of several commands as one curve, when its last command has come.
  void Gather(const Style& style, std::size_t count, Bytes bytes, CmxSequel sequel) {
    if (count * (2 * ValueSize() + 1) > bytes.Left()) throw Damage();
    if (sequel_ == CmxSequel::kNone) {
      points_.clear();
      kinds_.clear();
    }
    Bytes places(bytes.Take(count * 2 * ValueSize()));
    for (std::size_t i = 0; i < count; ++i) {
      const TNodeSimple point = Placed(Point(places));
      const U8 kind = bytes.Take<U8>();
      if (i == 0 && sequel_ == CmxSequel::kSamePath) continue;
      points_.push_back(point);
      kinds_.push_back(kind);
    }
    sequel_ = sequel;
    if (sequel == CmxSequel::kNone) Emit(style, {points_, kinds_});
  }

  void ReadRectangle(Tags parts) const {
    const Style style = ReadStyle(parts[1]);
    Bytes corners = parts[2];  // its last four values
    const std::size_t size = 4 * ValueSize();
    if (corners.Left() > size) corners.Take(corners.Left() - size);
    const TNodeSimple a = Placed(Point(corners)), b = Placed(Point(corners));
    const TNodeSimple points[] = {{a.X, b.Y}, a, {b.X, a.Y}, b, {a.X, b.Y}};
    constexpr auto kLine = static_cast<U8>(CmxNode::kLine);
    constexpr U8 kKinds[] = {static_cast<U8>(CmxNode::kMove), kLine, kLine, kLine, kLine};
    Emit(style, {.points = points, .kinds = kKinds, .rectangle = true});
  }

  TNodeSimple Placed(TNodeSimple point) const { return transform_ ? (*transform_)(point) : point; }

  void Emit(const Style& style, CmxCurve curve) const {
    curve.fill = style.fill;
    if (style.outline) {
      curve.outline = style.outline->color;
      curve.width = style.outline->width * kUnit;
    }
    sink_(curve);
  }

  std::string_view file_;
  const CmxSink& sink_;
  bool tagged_ = true;
  bool narrow_ = false;  // Coordinates have 16 bits in place of 32.
  std::array<U32, kTables> tables_{};
  std::vector<int> colors_;
  std::vector<double> pens_;
  std::vector<Outline> outlines_;
  std::optional<Transform> transform_;
  bool clipped_ = false;
  std::vector<TNodeSimple> points_;  // of the curve being read
  std::vector<U8> kinds_;
  CmxSequel sequel_ = CmxSequel::kNone;  // of the last command
  CmxReport report_;
};

// A new path begins at every point that the file marks as a start.
void AddPaths(const CmxCurve& curve, TZelkOneCurve& paths) {
  TNodeSimpleArr nodes;
  const auto finish = [&] {
    paths.AddPathFromNodesArray(nodes, kUnit);
    nodes.clear();
  };
  for (std::size_t i = 0; i < curve.points.size(); ++i) {
    const TNodeSimple point = curve.points[i];
    switch (NodeOf(curve.kinds[i])) {
      case CmxNode::kMove:
        finish();
        nodes.push_back(point);
        break;
      case CmxNode::kLine:
        if (!nodes.empty()) nodes.insert(nodes.end(), {nodes.back(), point, point});
        break;
      case CmxNode::kCurve:
        if (nodes.empty() || i < 2) break;
        nodes.insert(nodes.end(), {curve.points[i - 2], curve.points[i - 1], point});
        break;
      case CmxNode::kHandle:
        break;
    }
  }
  finish();
}

}  // namespace

CmxReport WalkCmx(std::string_view file, const CmxSink& sink) { return CmxWalk(file, sink).Run(); }

CmxReport AddShapesFromCmx(std::string_view file, TZelkShapes& shapes) {
  return WalkCmx(file, [&](const CmxCurve& curve) {
    TZelkOneShape shape;
    AddPaths(curve, shape.Curve);
    if (!shape.Curve.HasPath()) return;
    shape.Color.Outline = curve.outline;
    if (curve.outline >= 0) shape.Color.Width = curve.width;
    if (curve.rectangle && curve.fill >= 0) shape.Color.Fill = std::max(curve.fill, 1);
    for (TZelkOnePath& path : shape.Curve.Path) path.Color = shape.Color;
    shape.ApproximateShape();
    shape.OriginalPointerPosition = shape.BoundBox().Centre();
    shapes.AddShape(std::move(shape));
  });
}
