#include "drawing/Paragraphs.h"

#include "base/Units.h"
#include "drawing/Outlines.h"

namespace {

constexpr double kTolerance = 1e-6;  // mm; a text that fits exactly does fit

bool ContinuesCharacter(char byte) { return (byte & 0xC0) == 0x80; }  // in UTF-8

std::size_t EndOfCharacter(std::string_view text, std::size_t start) {
  std::size_t end = start + 1;
  while (end < text.size() && ContinuesCharacter(text[end])) ++end;
  return end;
}

std::size_t EndOfWord(std::string_view text, std::size_t start) {
  return std::min(text.find(' ', text.find_first_not_of(' ', start)), text.size());
}

// How many bytes of a text go into the next line of the frame: one character at least.
std::size_t LengthOfLine(std::string_view text, TextSource probe) {
  const auto longest = [&](auto endOfNext) {
    std::size_t length = 0;
    while (length < text.size()) {
      probe.text = text.substr(0, endOfNext(text, length));
      if (WidthOfText(probe) > probe.frameWidth + kTolerance) break;
      length = probe.text.size();
    }
    return length;
  };
  if (const std::size_t words = longest(EndOfWord); words > 0) return words;
  return std::max(longest(EndOfCharacter), std::min(EndOfCharacter(text, 0), text.size()));
}

}  // namespace

const TextSource* ParagraphOf(const ObjectState& shape) {
  const auto* text = std::get_if<TextSource>(shape.source.get());
  return text && text->frameWidth > 0 ? text : nullptr;
}

TRectDbl FrameOf(const TextSource& paragraph) {
  const double top = paragraph.points * kPoint;
  return {0, top, paragraph.frameWidth, top - paragraph.frameHeight};
}

TRectDbl FrameBox(const TextSource& paragraph, const Affine& place) {
  const TRectDbl frame = FrameOf(paragraph);
  TRectDbl box = TRectDbl::Empty();
  for (const double x : {frame.Left, frame.Right}) {
    for (const double y : {frame.Bottom, frame.Top}) box.Grow(place({x, y}));
  }
  return box;
}

bool Overflows(const TextSource& text) {
  if (text.frameWidth == 0) return false;
  const auto lines = static_cast<double>(ShownLines(text).size());
  return lines * kLinePitch * text.points * kPoint > text.frameHeight + kTolerance;
}

std::vector<std::string> ShownLines(const TextSource& text) {
  if (text.frameWidth == 0) return LinesOf(text.text);
  std::vector<std::string> lines;
  for (std::string_view rest : LinesOf(text.text)) {
    do {
      const std::size_t length = LengthOfLine(rest, text);
      lines.emplace_back(rest.substr(0, length));
      rest.remove_prefix(std::min(rest.find_first_not_of(' ', length), rest.size()));
    } while (!rest.empty());
  }
  return lines;
}
