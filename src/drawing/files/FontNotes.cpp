#include "drawing/files/FontNotes.h"

#include <algorithm>

#include "base/Utf8.h"
#include "drawing/Outlines.h"

namespace {

// Whoever names only a kind, or nothing, takes any font of that kind.
bool IsKindOfFont(std::string_view family) {
  constexpr std::string_view kKinds[] = {"",           "sans",    "sans-serif",
                                         "sans serif", "serif",   "monospace",
                                         "cursive",    "fantasy", "system-ui"};
  return std::ranges::any_of(kKinds, [&](std::string_view kind) { return SameName(family, kind); });
}

std::string Quoted(std::string_view name) { return '"' + std::string(name) + '"'; }

}  // namespace

bool FontNotes::Check(const TextSource& text, bool own) {
  if (Trim(text.text).empty()) return true;
  const std::optional<ShownFont> shown = ShownFontOf(text);
  if (!shown) return true;
  const std::string_view asked = Trim(std::string_view(text.font).substr(0, text.font.find(',')));
  const bool isIts = asked.empty() || shown->isAsked;
  const bool isOurLabel = own && asked == "Arial";  // for which the tools ask
  if (!isIts && !IsKindOfFont(asked) && !isOurLabel) {
    Add("the font " + Quoted(asked) + " (shown in " + Quoted(shown->family) + ")");
  } else if (!shown->hasAllLetters) {
    Add("letters that the font " + Quoted(shown->family) + " lacks");
  }
  return isIts;
}

// The sentence must stay short enough to be read.
void FontNotes::Add(const std::string& note) {
  constexpr std::size_t kMostNotes = 8;
  if (notes_.insert(note).second) leftOut_.Add(notes_.size() > kMostNotes ? "more fonts" : note);
}
