// Reading and changing the characters of text shapes.
#include "base/Utf8.h"
#include "drawing/Letters.h"
#include "drawing/Outlines.h"
#include "drawing/Paragraphs.h"
#include "drawing/binding/NewShapes.h"
#include "host/IVGShape.h"

namespace {

const TextSource& TextOf(ShapeId shape) {
  const auto* text = std::get_if<TextSource>(OpenDrawing().State(shape).source.get());
  if (!text) throw HostError("This shape is no text.");
  return *text;
}

// The offset in bytes of a character, or the text's length when it has fewer characters.
std::size_t OffsetOf(std::string_view text, int character) {
  std::string_view rest = text;
  for (; character > 0 && !rest.empty(); --character) {
    if (rest.starts_with("\r\n")) rest.remove_prefix(1);
    if (!TakeCharacter(rest)) rest.remove_prefix(1);
  }
  return text.size() - rest.size();
}

}  // namespace

std::string IVGShape::Text() const { return TextOf(id_).text; }

void IVGShape::SetText(std::string_view text) const {
  const Operation operation("SetText");
  TextSource source = TextOf(id_);
  // The words of a file may run otherwise than typed ones.
  const bool runsAsTyped = source.run == TextRun::kAsFirstWord ||
                           (source.run == TextRun::kRight && !HasLettersToLeft(text));
  if (source.text == text && runsAsTyped) return;
  source.text = text;
  source.run = TextRun::kAsFirstWord;
  SetTextSource(OpenDrawing().Change(id_), std::move(source));
}

// What stays of the text goes on running as it did.
void IVGShape::ReplaceText(int start, int end, std::string_view text) const {
  const Operation operation("ReplaceText");
  if (start < 0 || end < start) throw HostError("The text has no such characters.");
  TextSource source = TextOf(id_);
  const bool ranLeft = BeginsToLeft(source.text);
  const std::size_t first = OffsetOf(source.text, start);
  source.text.replace(first, OffsetOf(source.text, end) - first, text);
  // Several lines run as the first word of each.
  const bool isLine = source.text.find('\r') == std::string::npos;
  if (isLine && source.run == TextRun::kAsFirstWord && BeginsToLeft(source.text) != ranLeft)
    source.run = ranLeft ? TextRun::kLeft : TextRun::kRight;
  if (source.text != Text()) SetTextSource(OpenDrawing().Change(id_), std::move(source));
}

std::optional<VGTextRange> IVGShape::TextSelection() const {
  const std::string& text = TextOf(id_).text;
  const Drawing::TextMark& mark = OpenDrawing().textMark;
  if (mark.shape != id_ || mark.text != text || mark.range.start >= mark.range.end) return {};
  return mark.range;
}

bool IVGShape::TextOverflows() const { return Overflows(TextOf(id_)); }

bool IVGShape::FontHas(std::string_view letters) const {
  TextSource source = TextOf(id_);
  source.text = letters;
  const std::optional<ShownFont> shown = ShownFontOf(source);
  return !shown || shown->hasAllLetters;
}
