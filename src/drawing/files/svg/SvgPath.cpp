#include "drawing/files/svg/SvgPath.h"

#include <charconv>

namespace {

bool IsBlank(char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r' || c == '\f'; }
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

}  // namespace

void NumberScanner::SkipBlanks() {
  std::size_t i = 0;
  while (i < text_.size() && (IsBlank(text_[i]) || text_[i] == ',')) ++i;
  text_.remove_prefix(i);
}

std::optional<double> NumberScanner::Next() {
  SkipBlanks();
  std::string_view number = text_;
  if (number.starts_with('+')) number.remove_prefix(1);
  const std::size_t first = number.starts_with('-') && number.data() == text_.data() ? 1 : 0;
  if (number.size() <= first || !(IsDigit(number[first]) || number[first] == '.')) return {};
  double value = 0;
  const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
  if (error != std::errc()) return {};
  text_.remove_prefix(static_cast<std::size_t>(end - text_.data()));
  return value;
}

std::optional<double> NumberScanner::NextFrom(Decimal origin) {
  if (origin.IsZero()) return Next();
  SkipBlanks();
  if (const std::optional<Decimal> number = Decimal::Take(text_)) return (*number - origin).Value();
  const std::optional<double> number = Next();
  return number ? std::optional(*number - origin.Value()) : std::nullopt;
}

std::optional<double> NumberScanner::NextFlag() {
  SkipBlanks();
  if (text_.empty() || (text_[0] != '0' && text_[0] != '1')) return {};
  const double flag = text_[0] - '0';
  text_.remove_prefix(1);
  return flag;
}

char NumberScanner::NextLetter() {
  SkipBlanks();
  if (text_.empty() || !IsLetter(text_[0])) return 0;
  const char letter = text_[0];
  text_.remove_prefix(1);
  return letter;
}

bool NumberScanner::SkipMark(char mark) {
  SkipBlanks();
  if (!text_.starts_with(mark)) return false;
  text_.remove_prefix(1);
  return true;
}

namespace {

class PathReader {
 public:
  PathReader(std::string_view data, PathBuilder& path, const SvgCorner* corner)
      : scanner_(data), path_(path), corner_(corner) {}

  void Read() {
    char command = scanner_.NextLetter();
    if (command != 'M' && command != 'm') return;
    while (command != 0 && Step(command)) {
      const char next = scanner_.NextLetter();
      if (next != 0) {
        command = next;
      } else if (command == 'z' || command == 'Z') {
        return;
      } else if (command == 'M') {  // further points are lines
        command = 'L';
      } else if (command == 'm') {
        command = 'l';
      }
    }
  }

 private:
  // Reads one set of numbers for the command. Returns false when they are missing.
  bool Step(char command) {
    isRelative_ = command >= 'a' && family_ != 0;  // The first point always counts from the origin.
    origin_ = isRelative_ ? path_.Current() : TNodeSimple{};
    const char kind = command >= 'a' ? static_cast<char>(command - 'a' + 'A') : command;
    if (!Draw(kind)) return false;
    family_ = kind == 'S' ? 'C' : kind == 'T' ? 'Q' : kind;
    return true;
  }

  bool Draw(char kind) {
    switch (kind) {
      case 'M':
        if (!Points(1)) return false;
        path_.MoveTo(point_[0]);
        return true;
      case 'L':
        if (!Points(1)) return false;
        path_.LineTo(point_[0]);
        return true;
      case 'H':
        return LineAlong(&TNodeSimple::X, &SvgCorner::x);
      case 'V':
        return LineAlong(&TNodeSimple::Y, &SvgCorner::y);
      case 'C':
        return Points(3) && CurveTo(point_[0], point_[1], point_[2]);
      case 'S':
        return Points(2) && CurveTo(Reflected('C'), point_[0], point_[1]);
      case 'Q':
        return Points(2) && QuadraticTo(point_[0], point_[1]);
      case 'T':
        return Points(1) && QuadraticTo(Reflected('Q'), point_[0]);
      case 'A':
        return Arc();
      case 'Z':
        path_.Close();
        return true;
      default:
        return false;
    }
  }

  std::optional<double> Next(Decimal SvgCorner::*axis) {
    return corner_ && !isRelative_ ? scanner_.NextFrom(corner_->*axis) : scanner_.Next();
  }

  bool LineAlong(double TNodeSimple::*axis, Decimal SvgCorner::*side) {
    const std::optional<double> value = Next(side);
    if (!value) return false;
    TNodeSimple end = path_.Current();
    end.*axis = *value + origin_.*axis;
    path_.LineTo(end);
    return true;
  }

  // The last control point is kept for the smooth command that may follow.
  bool CurveTo(TNodeSimple control1, TNodeSimple control2, TNodeSimple end) {
    path_.CurveTo(control1, control2, end);
    control_ = control2;
    return true;
  }
  bool QuadraticTo(TNodeSimple control, TNodeSimple end) {
    path_.QuadraticTo(control, end);
    control_ = control;
    return true;
  }

  bool Points(int count) {
    for (int i = 0; i < count; ++i) {
      const std::optional<double> x = Next(&SvgCorner::x), y = Next(&SvgCorner::y);
      if (!x || !y) return false;
      point_[i] = origin_ + TNodeSimple{*x, *y};
    }
    return true;
  }

  // Returns the last control point mirrored at the current point, or the current point itself if
  // the previous command was of another kind.
  TNodeSimple Reflected(char family) const {
    const TNodeSimple current = path_.Current();
    return family_ == family ? current + (current - control_) : current;
  }

  bool Arc() {
    const std::optional<double> rx = scanner_.Next(), ry = scanner_.Next(), turn = scanner_.Next();
    const std::optional<double> large = scanner_.NextFlag(), sweep = scanner_.NextFlag();
    if (!rx || !ry || !turn || !large || !sweep || !Points(1)) return false;
    path_.ArcTo(*rx, *ry, *turn, *large != 0, *sweep != 0, point_[0]);
    return true;
  }

  NumberScanner scanner_;
  PathBuilder& path_;
  const SvgCorner* corner_;
  bool isRelative_ = false;
  TNodeSimple origin_;  // of relative points
  TNodeSimple point_[3];
  TNodeSimple control_;
  char family_ = 0;  // of the last command
};

}  // namespace

void ReadPathData(std::string_view data, PathBuilder& path, const SvgCorner* corner) {
  PathReader(data, path, corner).Read();
}

namespace {

// The effect of a group changes all shapes inside.
bool HasPathEffect(const XmlNode& element) {
  return !element.Get("inkscape:path-effect").empty() ||
         (element.parent && HasPathEffect(*element.parent));
}

}  // namespace

std::string_view PathDataOf(const XmlNode& element) {
  const std::string_view data = element.Get("d");
  return data.empty() || element.name == "path" || HasPathEffect(element) ? data
                                                                          : std::string_view();
}

void AppendNumber(std::string& text, double value) {
  char digits[32];
  text.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

void AppendPathData(std::string& text, const CurveData& curve, const SvgCorner* corner) {
  const bool isMoved = corner && !corner->x.IsZero();
  const auto appendPoint = [&](char before, TNodeSimple point) {
    text += before;
    isMoved ? (corner->x + Decimal(point.X)).AppendTo(text) : AppendNumber(text, point.X);
    text += ' ';
    corner ? (corner->y - Decimal(point.Y)).AppendTo(text) : AppendNumber(text, point.Y);
  };
  for (const CurvePath& path : curve.paths) {
    appendPoint('M', path.nodes.front().position);
    // "Z" implies the straight segment that closes a path.
    const bool endsStraight = path.closed && path.nodes.back().segment == VGSegmentType::Line;
    for (int i = 0; i < path.SegmentCount() - (endsStraight ? 1 : 0); ++i) {
      const Bezier segment = SegmentOf(path, i);
      if (segment.line) {
        appendPoint('L', segment.end);
      } else {
        appendPoint('C', segment.control1);
        appendPoint(' ', segment.control2);
        appendPoint(' ', segment.end);
      }
    }
    if (path.closed) text += 'Z';
  }
}
