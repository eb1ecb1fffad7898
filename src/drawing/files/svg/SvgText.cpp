#include "drawing/files/svg/SvgText.h"

#include <cmath>

#include "base/Units.h"
#include "base/Utf8.h"
#include "drawing/Outlines.h"
#include "drawing/files/svg/SvgPath.h"

namespace {

class TextReader {
 public:
  explicit TextReader(const SvgStyleSheet& sheet) : sheet_(sheet) {}

  // `element` is the text itself or a part of it.
  void Read(const XmlNode& element, const SvgStyle& style, bool keepsBlanks) {
    const std::string_view space = element.Get("xml:space");
    if (!space.empty()) keepsBlanks = space == "preserve";
    Place(element, style);
    for (const XmlNode* child = element.firstChild; child; child = child->next) {
      if (child->name.empty()) {
        Append(child->text, style, keepsBlanks);
      } else if (child->name == "tspan" || child->name == "a") {
        const SvgStyle own = sheet_.StyleOf(*child, style);
        if (own[SvgProperty::kDisplay] == "none") continue;
        EndPiece();
        Read(*child, own, keepsBlanks);
        EndPiece();
      }
    }
  }

  std::vector<SvgTextPiece> Take() {
    EndChunk();
    return std::move(pieces_);
  }

 private:
  static std::optional<double> First(const XmlNode& element, std::string_view name,
                                     const SvgStyle& style) {
    const std::string_view list = element.Get(name);
    return UserUnitsOf(list.substr(0, list.find_first_of(" ,")), 0, style.fontSize);
  }

  void Place(const XmlNode& element, const SvgStyle& style) {
    const auto x = First(element, "x", style), y = First(element, "y", style);
    const auto dx = First(element, "dx", style), dy = First(element, "dy", style);
    if (x || y) EndChunk();
    if (dx || dy) EndPiece();
    if (x) cursor_.X = *x;
    if (y) cursor_.Y = *y;
    cursor_ = cursor_ + TNodeSimple{dx.value_or(0), dy.value_or(0)};
    if (x) chunkStart_ = cursor_.X;
    if (element.Get("sodipodi:role") == "line") StartPiece(style);  // also an empty line counts
  }

  void StartPiece(const SvgStyle& style) {
    pieces_.push_back({{}, cursor_, style});
    isOpen_ = true;
  }

  void Append(std::string_view text, const SvgStyle& style, bool keepsBlanks) {
    std::string clean;
    for (const char c : text) {
      const bool isBlank = c == ' ' || c == '\n' || c == '\t' || c == '\r';
      if (isBlank && afterBlank_ && !keepsBlanks) continue;
      clean += isBlank ? ' ' : c;
      afterBlank_ = isBlank;
    }
    dropsBlanks_ = !keepsBlanks;
    if (clean.empty()) return;
    if (!isOpen_) StartPiece(style);
    pieces_.back().text += clean;
  }

  void EndPiece() {
    if (!isOpen_) return;
    isOpen_ = false;
    // In points of the size of a user unit: the width comes out in those units too.
    cursor_.X += WidthOfText(TextSourceOf(pieces_.back(), 1));
  }

  // What was set from one given place on is moved as a whole to where its anchor wants it.
  void EndChunk() {
    if (afterBlank_ && dropsBlanks_ && !pieces_.empty() && pieces_.back().text.ends_with(' ')) {
      pieces_.back().text.pop_back();
    }
    EndPiece();
    if (chunk_ < pieces_.size()) {
      const std::string_view anchor = pieces_[chunk_].style[SvgProperty::kTextAnchor];
      const double share = anchor == "middle" ? 0.5 : anchor == "end" ? 1 : 0;
      const double shift = share * (cursor_.X - chunkStart_);
      for (std::size_t i = chunk_; i < pieces_.size(); ++i) pieces_[i].start.X -= shift;
    }
    chunk_ = pieces_.size();
    chunkStart_ = cursor_.X;
    afterBlank_ = true;
  }

  const SvgStyleSheet& sheet_;
  std::vector<SvgTextPiece> pieces_;
  TNodeSimple cursor_;
  bool isOpen_ = false;      // the last piece goes on
  bool afterBlank_ = true;   // further blanks don't count
  bool dropsBlanks_ = true;  // at the end of a chunk
  std::size_t chunk_ = 0;    // the first piece since the last given place
  double chunkStart_ = 0;
};

bool IsNextLine(const SvgTextPiece& first, int lines, const SvgTextPiece& piece) {
  const double size = first.style.fontSize;
  const auto near = [&](double a, double b) { return std::abs(a - b) < 1e-6 * size; };
  return near(piece.start.X, first.start.X) &&
         near(piece.start.Y, first.start.Y + lines * kLinePitch * size) &&
         piece.style == first.style;
}

}  // namespace

std::vector<SvgTextPiece> ReadSvgText(const XmlNode& text, const SvgStyle& style,
                                      const SvgStyleSheet& sheet) {
  TextReader reader(sheet);
  reader.Read(text, style, false);
  std::vector<SvgTextPiece> joined;
  int lines = 0;
  for (SvgTextPiece& piece : reader.Take()) {
    if (!joined.empty() && IsNextLine(joined.back(), lines, piece)) {
      joined.back().text += '\r' + piece.text;
      ++lines;
    } else {
      joined.push_back(std::move(piece));
      lines = 1;
    }
  }
  return joined;
}

TextSource TextSourceOf(const SvgTextPiece& piece, double millimetres) {
  // All the families: the first one that is installed serves.
  std::string font(piece.style[SvgProperty::kFontFamily]);
  std::erase_if(font, [](char c) { return c == '\'' || c == '"'; });
  const std::string_view weight = piece.style[SvgProperty::kFontWeight];
  const std::string_view slant = piece.style[SvgProperty::kFontStyle];
  return {piece.text, std::move(font), piece.style.fontSize * millimetres / kPoint,
          weight.starts_with("bold") || (weight.size() == 3 && weight >= "600"),
          slant == "italic" || slant == "oblique"};
}
