#include "drawing/Letters.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangofc-font.h>
#include <pango/pangofc-fontmap.h>
#include <pango/pangoft2.h>

#include <algorithm>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <tuple>
#include <utility>

#include "base/HostError.h"
#include "base/Utf8.h"
#include "curves/CurveEdit.h"
#include "drawing/Glyphs.h"

namespace {

// Inkscape sets all texts in about this size, so fonts with optical sizes show their largest
// letters. In this one, the design grids of most fonts are whole numbers of Pango's units.
constexpr int kPixels = 500, kUnits = kPixels * PANGO_SCALE;

// Some systems replace a missing "Impact" by these dingbats. Whoever wants them names them.
void DropDingbats(FcPattern* font) {
  FcValue family;
  FcValueBinding binding = FcValueBindingWeak;
  for (int i = 0;
       FcPatternGetWithBinding(font, FC_FAMILY, i, &family, &binding) == FcResultMatch;) {
    const std::string_view name(reinterpret_cast<const char*>(family.u.s));
    if (binding == FcValueBindingWeak && name == "D050000L") {
      FcPatternRemove(font, FC_FAMILY, i);
    } else {
      ++i;
    }
  }
}

void Prepare(FcPattern* font, gpointer) {
  for (const char* const fitting : {FC_HINTING, FC_AUTOHINT}) {
    FcPatternDel(font, fitting);
    FcPatternAddBool(font, fitting, FcFalse);
  }
  // Systems ask for emoji in colours, which mostly have no outlines.
  if (FcPatternDel(font, FC_COLOR)) FcPatternAddBool(font, FC_COLOR, FcFalse);
  DropDingbats(font);
}

bool HasFonts() {
  const FcFontSet* const fonts = FcConfigGetFonts(nullptr, FcSetSystem);
  return fonts && fonts->nfont > 0;
}

PangoContext* Context() {
  thread_local const auto context = [] {
    if (!HasFonts()) throw HostError("Install a font: this computer has none.");
    const Owned<PangoFontMap, g_object_unref> map(pango_ft2_font_map_new());
    pango_ft2_font_map_set_resolution(PANGO_FT2_FONT_MAP(map.get()), 72, 72);
    pango_fc_font_map_set_default_substitute(PANGO_FC_FONT_MAP(map.get()), Prepare, nullptr,
                                             nullptr);
    Owned<PangoContext, g_object_unref> made(pango_font_map_create_context(map.get()));
    pango_context_set_round_glyph_positions(made.get(), FALSE);
    pango_context_set_base_dir(made.get(), PANGO_DIRECTION_LTR);
    return made;
  }();
  return context.get();
}

// Older files tell the maker of some fonts, as in "Nimbus Sans [urw]".
std::string WithoutMakers(std::string_view families) {
  std::string names;
  for (const std::string& family : SplitText(families, ',')) {
    const std::size_t end = family.ends_with(']') ? family.rfind(" [") : family.npos;
    names.append(names.empty() ? "" : ",").append(Trim(std::string_view(family).substr(0, end)));
  }
  return names;
}

using Description = Owned<PangoFontDescription, pango_font_description_free>;

Description DescriptionOf(const TextSource& text) {
  Description font(pango_font_description_new());
  const std::string families = WithoutMakers(text.font);
  pango_font_description_set_family(font.get(), families.empty() ? "sans-serif" : families.c_str());
  pango_font_description_set_weight(font.get(), static_cast<PangoWeight>(text.weight));
  pango_font_description_set_style(font.get(),
                                   text.italic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
  PangoStretch stretch = PANGO_STRETCH_NORMAL;
  pango_parse_stretch(text.stretch.c_str(), &stretch, FALSE);
  pango_font_description_set_stretch(font.get(), stretch);
  if (!text.axes.empty()) pango_font_description_set_variations(font.get(), text.axes.c_str());
  pango_font_description_set_absolute_size(font.get(), kUnits);
  return font;
}

// Fonts have several names, such as "Montserrat" and "Montserrat Thin". The usual one comes first.
std::vector<std::string> NamesOf(PangoFont* font) {
  std::vector<std::string> names;
  FcPattern* const pattern = pango_fc_font_get_pattern(PANGO_FC_FONT(font));
  FcChar8* name = nullptr;
  for (const char* const kind : {FC_FAMILY, FC_FULLNAME})
    for (int i = 0; FcPatternGetString(pattern, kind, i, &name) == FcResultMatch; ++i)
      names.emplace_back(reinterpret_cast<const char*>(name));
  return names;
}

Face FaceIn(PangoFont* font, const TextSource& text) {
  const std::vector<std::string> names = NamesOf(font);
  const std::string asked = SplitText(WithoutMakers(text.font), ',').front();
  const auto isAsked = [&](const std::string& name) { return SameName(name, asked); };
  return {names.front(), std::ranges::any_of(names, isAsked), FileOf(font).Ascent()};
}

struct LoadedFont {
  Owned<PangoFont, g_object_unref> font;
  Face face;
};

// A text asks again for each of its letters.
const LoadedFont& FontOf(const TextSource& text) {
  thread_local std::map<std::tuple<std::string, int, bool, std::string, std::string>, LoadedFont>
      known;
  const auto [loaded, isNew] =
      known.try_emplace({text.font, text.weight, text.italic, text.stretch, text.axes});
  if (isNew) {
    auto& [font, face] = loaded->second;
    font.reset(pango_context_load_font(Context(), DescriptionOf(text).get()));
    face = FaceIn(font.get(), text);
  }
  return loaded->second;
}

double AdvanceOf(PangoFont* font, gunichar letter) {  // of a box, where the font lacks it
  hb_font_t* const face = pango_font_get_hb_font(font);
  hb_codepoint_t glyph = 0;
  hb_font_get_nominal_glyph(face, letter, &glyph);
  return hb_font_get_glyph_h_advance(face, glyph);
}

bool IsAccent(const char* letter) { return g_unichar_ismark(g_utf8_get_char(letter)); }

double CountOf(std::string_view text, auto counts) {
  double count = 0;
  while (const std::optional<char32_t> letter = TakeCharacter(text)) count += counts(*letter) != 0;
  return count;
}

// Places the letters of a line, run by run. Those of a run have one font and one direction.
class Setter {
 public:
  Setter(const TextSource& font, const std::string& text, bool draws)
      : font_(font), text_(text), draws_(draws) {}

  SetLine Place(const PangoLayoutLine& line) && {
    for (const GSList* run = line.runs; run; run = run->next)
      keepsBlanks_ |= RunsLeft(*static_cast<const PangoGlyphItem*>(run->data)->item);
    for (const GSList* run = line.runs; run; run = run->next)
      Add(*static_cast<const PangoGlyphItem*>(run->data));
    EndLetter();
    line_.width = x_ / kUnits;
    return std::move(line_);
  }

 private:
  static constexpr PangoGlyph kBox = 0;

  static bool RunsLeft(const PangoItem& run) { return run.analysis.level % 2 == 1; }

  void Add(const PangoGlyphItem& run) {
    const PangoGlyphString& glyphs = *run.glyphs;
    const int* const places = glyphs.log_clusters;
    const bool runsLeft = RunsLeft(*run.item);
    run_ = run.item;
    file_ = &FileOf(run_->analysis.font);
    int before = run.item->length;
    for (int first = 0, next = 0; first < glyphs.num_glyphs; first = next) {
      while (next < glyphs.num_glyphs && places[next] == places[first]) ++next;
      const int behind = next < glyphs.num_glyphs ? places[next] : run_->length;
      const std::size_t start = run_->offset + places[first];
      const std::size_t end = run_->offset + (runsLeft ? before : behind);
      before = places[first];
      AddCluster(start, end, {glyphs.glyphs + first, glyphs.glyphs + next});
    }
  }

  // What no font has is shown as a box, but for the blanks that fonts of icons lack.
  static PangoGlyph ShownOf(const PangoGlyphInfo& glyph, gunichar letter) {
    if (!(glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG)) return glyph.glyph;
    return g_unichar_isspace(letter) ? PANGO_GLYPH_EMPTY : kBox;
  }

  // In a line with Hebrew or Arabic words, the blanks beside letters that another font has to show
  // stay those of their own.
  double WidthOf(const PangoGlyphInfo& glyph, gunichar letter) const {
    if (ShownOf(glyph, letter) == kBox) return AdvanceOf(run_->analysis.font, 0);
    if (letter != ' ' || !keepsBlanks_) return glyph.geometry.width;
    PangoFont* const own = FontOf(font_).font.get();
    return file_ == &FileOf(own) ? glyph.geometry.width : AdvanceOf(own, ' ');
  }

  void AddCluster(std::size_t start, std::size_t end, std::span<const PangoGlyphInfo> glyphs) {
    if (!BelongsToLetter(start, end)) {
      EndLetter();
      letter_ = {start, end, x_ / kUnits};
      letter_.runsLeft = RunsLeft(*run_);
    }
    letter_.first = std::min(letter_.first, start);
    letter_.end = std::max(letter_.end, end);
    const gunichar letter = g_utf8_get_char(text_.data() + start);
    for (const PangoGlyphInfo& glyph : glyphs) {
      const double x = (x_ + glyph.geometry.x_offset) / kUnits;
      const double y = -static_cast<double>(glyph.geometry.y_offset) / kUnits;
      const PangoGlyph shown = ShownOf(glyph, letter);
      if (draws_ && shown != PANGO_GLYPH_EMPTY)
        parts_.push_back(Mapped(file_->OutlineOf(shown), {1, 0, 0, 1, x, y}));
      x_ += WidthOf(glyph, letter);
    }
  }

  // An accent may come from another font than its letter. In a run to the left, it comes first.
  bool BelongsToLetter(std::size_t start, std::size_t end) const {
    return (letter_.end == start && start > 0 && IsAccent(text_.data() + start)) ||
           (letter_.first == end && IsAccent(text_.data() + end));
  }

  void EndLetter() {
    if (letter_.end == 0) return;  // before the first one
    letter_.firstPath = line_.letters.paths.size();
    for (CurvePath& path : JoinedLetters(std::exchange(parts_, {})).paths)
      AppendPath(line_.letters, std::move(path));
    letter_.endPath = line_.letters.paths.size();
    x_ += SpacingBehind(letter_);
    letter_.width = x_ / kUnits - letter_.start;
    line_.clusters.push_back(letter_);
  }

  double SpacingBehind(const SetCluster& cluster) const {
    const auto letters = std::string_view(text_).substr(cluster.first, cluster.end - cluster.first);
    const double blanks = CountOf(letters, g_unichar_isspace);
    return (font_.spacing * CountOfLetters(letters) + font_.wordSpacing * blanks) * kUnits;
  }

  const TextSource& font_;
  const std::string& text_;
  const bool draws_;
  bool keepsBlanks_ = false;
  const PangoItem* run_ = nullptr;
  FontFile* file_ = nullptr;
  SetLine line_;
  SetCluster letter_;  // the last one, to which accents may be added
  std::vector<CurveData> parts_;
  double x_ = 0;
};

// Pango ends a text at a zero. This, and bytes that are no UTF-8, become characters that no font
// has, so that the places of the others stay. Design programs end lines with separators, which
// nobody should see: these become blanks of the same size in bytes, but without a width.
std::string Readable(std::string text) {
  constexpr char kUnknown = '\x01';
  constexpr std::string_view kNoWidth = "\u200B";
  std::ranges::replace(text, '\t', ' ');
  std::ranges::replace(text, '\0', kUnknown);
  for (std::string_view rest = text; !rest.empty();) {
    const std::size_t start = text.size() - rest.size();
    const std::optional<char32_t> character = TakeCharacter(rest);
    if (character == U'\u2028' || character == U'\u2029') {
      text.replace(start, kNoWidth.size(), kNoWidth);
    } else if (!character) {
      text[start] = kUnknown;
      rest.remove_prefix(1);
    }
  }
  return text;
}

SetLine Set(const TextSource& font, std::string_view line, bool draws) {
  const std::string text = Readable(std::string(line));
  pango_context_set_base_dir(
      Context(), font.run == TextRun::kLeft ? PANGO_DIRECTION_RTL : PANGO_DIRECTION_LTR);
  const Owned<PangoLayout, g_object_unref> layout(pango_layout_new(Context()));
  pango_layout_set_single_paragraph_mode(layout.get(), TRUE);
  pango_layout_set_auto_dir(layout.get(), font.run == TextRun::kAsFirstWord);
  pango_layout_set_font_description(layout.get(), DescriptionOf(font).get());
  pango_layout_set_text(layout.get(), text.data(), static_cast<int>(text.size()));
  if (!font.features.empty()) {
    const Owned<PangoAttrList, pango_attr_list_unref> looks(pango_attr_list_new());
    pango_attr_list_insert(looks.get(), pango_attr_font_features_new(font.features.c_str()));
    pango_layout_set_attributes(layout.get(), looks.get());
  }
  return Setter(font, text, draws).Place(*pango_layout_get_line_readonly(layout.get(), 0));
}

// The direction given is that of a line without words.
bool FirstWordRunsLeft(std::string_view line, PangoDirection direction) {
  const std::string text = Readable(' ' + std::string(line));  // The blank runs as the line does.
  const Owned<guint8, g_free> levels(
      pango_log2vis_get_embedding_levels(text.data(), static_cast<int>(text.size()), &direction));
  return levels.get()[0] == 1;
}

}  // namespace

SetLine SetLetters(const TextSource& font, std::string_view line) { return Set(font, line, true); }

double WidthOfLetters(const TextSource& font, std::string_view line) {
  return Set(font, line, false).width;
}

bool BeginsToLeft(std::string_view line) {
  return HasLettersToLeft(line) && FirstWordRunsLeft(line, PANGO_DIRECTION_WEAK_LTR);
}

bool BeginsToRight(std::string_view line) {
  return !FirstWordRunsLeft(line, PANGO_DIRECTION_WEAK_RTL);
}

bool HasLettersToLeft(std::string_view text) {
  while (const std::optional<char32_t> letter = TakeCharacter(text)) {
    if ((*letter >= 0x590 && *letter < 0x900) || (*letter >= 0xFB1D && *letter < 0xFE00) ||
        (*letter >= 0xFE70 && *letter < 0xFF00))
      return true;
  }
  return false;
}

double CountOfLetters(std::string_view text) {
  return CountOf(text, [](char32_t letter) { return !g_unichar_ismark(letter); });
}

const Face& FaceOf(const TextSource& text) { return FontOf(text).face; }

bool HasLetters(const TextSource& font, std::string_view text) {
  PangoFont* const face = FontOf(font).font.get();
  while (!text.empty()) {
    const std::optional<char32_t> letter = TakeCharacter(text);
    if (!letter) return false;
    const bool isUnseen = *letter <= ' ' || g_unichar_isspace(*letter) ||
                          g_unichar_ismark(*letter) || g_unichar_type(*letter) == G_UNICODE_FORMAT;
    if (!isUnseen && !pango_font_has_char(face, *letter)) return false;
  }
  return true;
}
