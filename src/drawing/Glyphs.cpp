#include "drawing/Glyphs.h"

#include FT_MULTIPLE_MASTERS_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <map>
#include <numeric>
#include <optional>
#include <span>
#include <string>
#include <tuple>
#include <utility>

#include "base/Numbers.h"
#include "base/Utf8.h"
#include "curves/Areas.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Winding.h"
#include "model/BoxTree.h"

namespace {

// Curves are drawn and welded in this size, in which their tolerances are far below what a font
// tells apart.
constexpr double kSize = 1000;

CurveData Scaled(CurveData curve, double scale) {
  return Mapped(std::move(curve), {scale, 0, 0, scale, 0, 0});
}

// Takes an outline in units of the font's design grid.
class Pen {
 public:
  Pen(CurveData& curve, double grid) : curve_(curve), scale_(kSize / grid / (1 << kShift)) {}

  void Draw(FT_Outline& outline) {
    constexpr FT_Outline_Funcs kFunctions{MoveTo, LineTo, BendTo, CurveTo, kShift, 0};
    FT_Outline_Decompose(&outline, &kFunctions, this);
  }

 private:
  static constexpr int kShift = 6;  // The middle between two points may lie beside the grid.

  static int MoveTo(const FT_Vector* to, void* pen) {
    auto& [curve, scale, path] = *static_cast<Pen*>(pen);
    path = AddSubPath(curve, At(to, scale));
    return 0;
  }
  static int LineTo(const FT_Vector* to, void* pen) {
    auto& [curve, scale, path] = *static_cast<Pen*>(pen);
    AppendLine(curve, path, At(to, scale));
    return 0;
  }
  static int BendTo(const FT_Vector* control, const FT_Vector* to, void* pen) {
    auto& [curve, scale, path] = *static_cast<Pen*>(pen);
    const TNodeSimple start = curve.paths[path].nodes.back().position;
    const TNodeSimple corner = At(control, scale), end = At(to, scale);
    AppendCurve(curve, path, end, start + (corner - start) * (2.0 / 3),
                end + (corner - end) * (2.0 / 3));
    return 0;
  }
  static int CurveTo(const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to,
                     void* pen) {
    auto& [curve, scale, path] = *static_cast<Pen*>(pen);
    AppendCurve(curve, path, At(to, scale), At(control1, scale), At(control2, scale));
    return 0;
  }
  static TNodeSimple At(const FT_Vector* point, double scale) {
    return TNodeSimple{static_cast<double>(point->x), static_cast<double>(point->y)} * scale;
  }

  CurveData& curve_;
  double scale_;
  int path_ = -1;
};

// Letters for engraving are lines, which run there and back, often with a loop between.
bool HasLines(const CurveData& letter) {
  const auto runsBack = [](const CurvePath& path) {
    const std::vector<CurveNode>& nodes = path.nodes;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
      const CurveNode& before = nodes[(i + nodes.size() - 1) % nodes.size()];
      const CurveNode& after = nodes[(i + 1) % nodes.size()];
      if (before.position == after.position && before.out == after.in &&
          nodes[i].in == nodes[i].out)
        return true;
    }
    return false;
  };
  return std::ranges::any_of(letter.paths, runsBack);
}

// Fonts let the strokes of a letter overlap. The paths of one curve fill even-odd, so an overlap
// would become a hole, and a cutter would cut through the letter.
CurveData WithoutOverlaps(CurveData letter) {
  CurveData area = AreaByWinding(letter);
  return area.paths.empty() ? letter : area;
}

bool Meet(const CurveData& letter, const CurveData& other) {
  const auto lieIn = [](const CurveData& inner, const CurveData& outer) {
    return std::ranges::any_of(inner.paths, [&](const CurvePath& path) {
      return PlaceOf(outer, path.nodes[0].position, 0) == VGPlace::Inside;
    });
  };
  const auto cross = [](const CurvePath& a, const CurvePath& b) {
    return RectsOverlap(BoxOf(a), BoxOf(b)) && !CrossingsOf(a, b).empty();
  };
  for (const CurvePath& a : letter.paths)
    for (const CurvePath& b : other.paths)
      if (cross(a, b)) return true;
  return lieIn(letter, other) || lieIn(other, letter);
}

// Groups letters that meet, directly or through others. Each letter is given the first of its
// group.
std::vector<std::size_t> GroupsOf(const std::vector<CurveData>& letters) {
  std::vector<TRectDbl> boxes;
  for (const CurveData& letter : letters) boxes.push_back(BoxOf(letter));
  const ScatteredBoxes places(boxes);
  std::vector<std::size_t> first(letters.size());
  std::iota(first.begin(), first.end(), std::size_t{0});
  const auto rootOf = [&](std::size_t i) {
    while (first[i] != i) i = first[i] = first[first[i]];
    return i;
  };
  // Where a spacing lays all letters on one heap, welding them would take minutes.
  constexpr std::size_t kMostNeighbours = 200;
  const std::vector<std::size_t> alone = first;
  std::size_t neighbours = 0;
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (neighbours > kMostNeighbours * letters.size()) return alone;
    places.Visit(boxes[i], 0, [&](std::size_t other) {
      ++neighbours;
      const std::size_t root = rootOf(i), otherRoot = rootOf(other);
      if (other < i && root != otherRoot && Meet(letters[i], letters[other]))
        first[std::max(root, otherRoot)] = std::min(root, otherRoot);
    });
  }
  for (std::size_t i = 0; i < letters.size(); ++i) first[i] = rootOf(i);
  return first;
}

CurveData Weld(const std::vector<CurveData>& letters) {
  std::vector<CurveData> large;
  for (const CurveData& letter : letters) large.push_back(Scaled(letter, kSize));
  std::vector<const CurveData*> areas;
  for (const CurveData& letter : large) areas.push_back(&letter);
  return Scaled(Welded(areas), 1 / kSize);
}

std::optional<FT_Fixed> ValueOf(FT_ULong axis, std::string_view axes) {
  std::optional<FT_Fixed> value;
  for (const std::string& told : SplitText(axes, ',')) {
    if (told.size() < 5 || FT_MAKE_TAG(told[0], told[1], told[2], told[3]) != axis) continue;
    if (const auto number = ReadNumber(std::string_view(told).substr(5)))
      value = std::lround(std::clamp(*number, -32000.0, 32000.0) * 0x10000);
  }
  return value;
}

}  // namespace

FontFile::FontFile(FT_Library library, const char* path, int index, const FontAxes& axes) {
  FT_Face face = nullptr;
  if (FT_New_Face(library, path, index, &face) != 0) return;
  face_.reset(face);
  SetAxes(library, axes);
  isForEngraving_ = std::ranges::any_of(std::string_view("Il-"), [&](char letter) {
    return HasLines(Trace(FT_Get_Char_Index(face, static_cast<FT_ULong>(letter))));
  });
}

void FontFile::SetAxes(FT_Library library, const FontAxes& axes) {
  FT_MM_Var* known = nullptr;
  if (FT_Get_MM_Var(face_.get(), &known) != 0) return;
  std::vector<FT_Fixed> values(known->num_axis);
  FT_Get_Var_Design_Coordinates(face_.get(), known->num_axis, values.data());
  for (std::size_t i = 0; i < values.size(); ++i) {
    const FT_Var_Axis& axis = known->axis[i];
    // FreeType forgets the sign of a face's own values.
    const FT_Fixed own = axes.told.empty() ? static_cast<std::int32_t>(values[i]) : axis.def;
    values[i] = ValueOf(axis.tag, axes.told).value_or(axes.othersAreZero ? 0 : own);
  }
  FT_Set_Var_Design_Coordinates(face_.get(), known->num_axis, values.data());
  FT_Done_MM_Var(library, known);
}

double FontFile::Ascent() const {
  constexpr double kUsual = 0.73;  // of fonts that tell none
  const auto* const table =
      face_ ? static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face_.get(), FT_SFNT_OS2)) : nullptr;
  const double height = table ? table->sTypoAscender - table->sTypoDescender : 0;
  return height > 0 ? table->sTypoAscender / height : kUsual;
}

const CurveData& FontFile::OutlineOf(unsigned glyph) {
  constexpr std::size_t kMost = 10'000;  // to remember, which take some 30 MB
  if (known_.size() >= kMost) known_.clear();
  const auto [outline, isNew] = known_.try_emplace(glyph);
  if (isNew) outline->second = Draw(glyph);
  return outline->second;
}

CurveData FontFile::Draw(unsigned glyph) const {
  CurveData letter = Trace(glyph);
  // The lines of a letter would be lost beside its loops.
  return Scaled(isForEngraving_ ? letter : WithoutOverlaps(std::move(letter)), 1 / kSize);
}

CurveData FontFile::Trace(unsigned glyph) const {
  CurveData curve;
  if (!face_ || FT_Load_Glyph(face_.get(), glyph, FT_LOAD_NO_SCALE) != 0) return curve;
  Pen(curve, face_->units_per_EM).Draw(face_->glyph->outline);
  DropEmptyPaths(curve);
  for (std::size_t i = 0; i < curve.paths.size(); ++i) {
    SetClosed(curve, static_cast<int>(i), true);
    FindSmoothNodes(curve.paths[i]);
  }
  return curve;
}

FontFile& FileOf(PangoFont* font) {
  thread_local const auto library = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return Owned<FT_LibraryRec_, FT_Done_FreeType>(made);
  }();
  thread_local std::map<std::tuple<std::string, int, FontAxes>, FontFile> files;
  FcPattern* const pattern = pango_fc_font_get_pattern(PANGO_FC_FONT(font));
  FcChar8 *path = nullptr, *chosen = nullptr;
  int index = 0;
  FcPatternGetString(pattern, FC_FILE, 0, &path);
  FcPatternGetInteger(pattern, FC_INDEX, 0, &index);
  const Owned<PangoFontDescription, pango_font_description_free> shown(pango_font_describe(font));
  const char* const axes = pango_font_description_get_variations(shown.get());
  const bool areChosen =
      FcPatternGetString(pattern, FC_FONT_VARIATIONS, 0, &chosen) == FcResultMatch;
  const std::tuple key(std::string(reinterpret_cast<const char*>(path)), index,
                       FontAxes{axes ? axes : "", areChosen});
  const auto& [name, face, values] = key;
  return files.try_emplace(key, library.get(), name.c_str(), face, values).first->second;
}

CurveData JoinedLetters(std::vector<CurveData> letters) {
  std::erase_if(letters, [](const CurveData& letter) { return letter.paths.empty(); });
  if (letters.size() == 1) return std::move(letters[0]);
  const std::vector<std::size_t> groups = GroupsOf(letters);
  std::vector<std::vector<CurveData>> members(letters.size());
  for (std::size_t i = 0; i < letters.size(); ++i)
    members[groups[i]].push_back(std::move(letters[i]));
  CurveData joined;
  for (std::vector<CurveData>& group : members) {
    const bool mayJoin = group.size() > 1 && std::ranges::none_of(group, HasLines);
    CurveData area = mayJoin ? Weld(group) : CurveData();
    if (!area.paths.empty()) group = {std::move(area)};  // Lines have none.
    for (CurveData& letter : group)
      std::ranges::move(letter.paths, std::back_inserter(joined.paths));
  }
  return joined;
}
