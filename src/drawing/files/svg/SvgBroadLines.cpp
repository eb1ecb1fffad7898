// Broad lines that no outline of a shape can show, since a clip cuts them or a transform stretches
// them unevenly. They become the areas that they cover.
#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

#include "curves/Areas.h"
#include "curves/Contours.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Dashes.h"
#include "drawing/Outlines.h"
#include "drawing/Paint.h"
#include "drawing/files/FilledPaths.h"
#include "drawing/files/svg/SvgShapes.h"

namespace {

// Machines follow thinner lines, and people see broader ones as areas. CAD programs draw broader
// lines on larger sheets, of up to 2.11 mm. An icon is measured in pixels and shown at any size, so
// there the share of the drawing counts, too. But in a small part that has a size, a line of a
// pixel or a point may be one to cut.
double WidestThinLine(const SvgPage& page, const XmlNode& root) {
  constexpr double kPointWide = 0.36, kShare = 0.02;  // mm; of an icon
  const double size = std::max(page.width, page.height);
  const double widest = std::clamp(size / 200, 1.0, 3.0);
  const std::optional<SvgLength> width = ReadSvgLength(root.Get("width"));
  const bool hasSize = width && MillimetresOf(*width);
  if (hasSize && !width->unit.empty() && width->unit != "px") return widest;
  return std::clamp(kShare * size, hasSize ? kPointWide : 0, widest);
}

// Returns how lines are distorted, without their turn and size: 1 is the scale in the direction in
// which they become longest.
Affine StretchOf(const SvgScope& scope) {
  constexpr double kEven = 1.02;
  const Affine& map = scope.map;
  const double largest = LargestScaleOf(map);
  // What this program has stretched itself has an even outline.
  const bool isEven = scope.own || largest * largest < kEven * std::abs(Determinant(map)) ||
                      scope.style[SvgProperty::kVectorEffect] == "non-scaling-stroke";
  if (isEven || Determinant(map) == 0) return {};
  return {map.a / largest, map.b / largest, map.c / largest, map.d / largest};
}

// The lengths of dashes and gaps in turn, in user units. There are none where the line is whole.
std::vector<double> DashPatternOf(const SvgStyle& style, double whole) {
  std::vector<double> pattern;
  for (std::string_view rest = style[SvgProperty::kStrokeDasharray]; !rest.empty();) {
    const std::size_t end = std::min(rest.find_first_of(", \t\r\n"), rest.size());
    if (end > 0) {
      pattern.push_back(UserUnitsOf(rest.substr(0, end), whole, style.fontSize).value_or(-1));
    }
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }
  const bool isValid = std::ranges::all_of(pattern, [](double length) { return length >= 0; });
  if (!isValid || std::accumulate(pattern.begin(), pattern.end(), 0.0) <= 0) return {};
  if (pattern.size() % 2 == 1) {
    const std::vector<double> once = pattern;
    pattern.insert(pattern.end(), once.begin(), once.end());
  }
  return pattern;
}

// Cuts the line into the dashes that its style tells, if any. `unit` is the length of a user unit.
// Returns nothing where they are too many to draw them.
std::optional<CurveData> WithGaps(CurveData line, const SvgScope& scope, double unit) {
  std::vector<double> pattern = DashPatternOf(scope.style, scope.Diagonal());
  if (pattern.empty()) return line;
  for (double& length : pattern) length *= unit;
  constexpr double kMost = 10'000;
  const double period = std::accumulate(pattern.begin(), pattern.end(), 0.0);
  if (LengthOf(line) / period * static_cast<double>(pattern.size()) > kMost) return std::nullopt;
  const std::string_view offset = scope.style[SvgProperty::kStrokeDashoffset];
  return DashesOf(line, pattern, unit * UserUnitsOf(offset, scope.Diagonal()).value_or(0));
}

// Welds the areas, or takes the second off the first. Returns nothing when that takes too long.
std::optional<CurveData> Combined(const CurveData& area, const CurveData& other, bool isWelded,
                                  std::int64_t& work) {
  const std::array<const CurveData*, 2> both{&area, &other};
  if (!PayForClipping(both, work)) return std::nullopt;
  try {
    return isWelded ? Welded(both) : Trimmed(area, std::span(both).last(1));
  } catch (const HostError&) {  // the clipper gave up
    return std::nullopt;
  }
}

bool HideAllOf(const TRectDbl& box, const SvgClip* clip) {
  for (; clip; clip = clip->outer) {
    if (!clip->area->ShowsPage() && clip->area->PlaceOf(box) == VGPlace::Outside) return true;
  }
  return false;
}

}  // namespace

SvgStyle FilledLikeItsLine(SvgStyle style) {
  using enum SvgProperty;
  style.Set(kFill, style[kStroke]);
  style.Set(kFillOpacity, style[kStrokeOpacity]);
  style.Set(kFillRule, "evenodd");
  style.Set(kStroke, "none");
  return style;
}

// What bleeds over the edge of a page isn't cut.
bool SvgShapes::IsCut(const SvgClip* clip, const CurveData& area) {
  for (; clip; clip = clip->outer) {
    const bool isInside =
        clip->area->ShowsPage() || clip->area->PlaceOf(BoxOf(area)) == VGPlace::Inside;
    if (!isInside && clip->area->Cuts(area, /*isFilled=*/true, clipWork_)) return true;
  }
  return false;
}

OutlineStyle SvgShapes::LineOf(const Item& item) {
  const SvgScope& scope = item.scope;
  return paint_.OutlineOf(scope.style, item.Named(), ScaleOf(scope.map), scope.Diagonal());
}

bool SvgShapes::HasBroadLine(const Item& item) {
  const OutlineStyle line = LineOf(item);
  return line.type != VGOutlineType::None && !line.startArrow && !line.endArrow &&
         line.width > WidestThinLine(*item.scope.page, RootOf(item.element));
}

// Returns the area of a line that can't stay one, and nothing for any other. The area is empty
// where clips hide the whole shape.
std::optional<CurveData> SvgShapes::AreaOfBroadLine(const Item& item, const ObjectState& state) {
  const SvgScope& scope = item.scope;
  const Affine stretch = StretchOf(scope);
  const bool isCurve = state.type != VGShapeType::Text && state.type != VGShapeType::Bitmap;
  const bool staysLine = !scope.clip && stretch == Affine();
  if (!isCurve || staysLine || !IsSet(scope.style[SvgProperty::kStroke]) || !HasBroadLine(item))
    return std::nullopt;
  OutlineStyle outline = LineOf(item);
  outline.width /= ScaleOf(stretch);  // where the line becomes broadest
  constexpr double kSeen = 0.3;       // of the widest thin line
  const double difference = outline.width * (1 - std::abs(Determinant(stretch)));
  const bool isUneven = difference > kSeen * WidestThinLine(*scope.page, RootOf(item.element));
  const TRectDbl around = Widened(BoxOf(*state.curve), ReachOf(outline));
  if (HideAllOf(around, scope.clip)) return CurveData();
  if (!isUneven && !IsCut(scope.clip, RectangleOutline(around, 0))) return std::nullopt;
  std::optional<CurveData> area = AreaOfLine(item, state, outline, stretch);
  if (!area && isUneven) leftOut_.Add("unevenly stretched lines");
  if (!area || isUneven || IsCut(scope.clip, *area)) return area;
  const bool isFilled = paint_.FillOf(scope.style, item.element).type != VGFillType::None;
  return isFilled && IsCut(scope.clip, *state.curve) ? area : std::nullopt;
}

// Returns nothing when that takes too long.
std::optional<CurveData> SvgShapes::AreaOfLine(const Item& item, const ObjectState& state,
                                               const OutlineStyle& outline, const Affine& stretch) {
  if (clipWork_ <= 0) return std::nullopt;
  const SvgScope& scope = item.scope;
  CurveData drawn = *state.curve;
  if (state.type != VGShapeType::Curve) {  // Its dashes begin where the file begins to draw it.
    PathBuilder path(scope.map);
    AddOutline(item, path);
    drawn = path.Take();
  }
  const bool isFixed = scope.style[SvgProperty::kVectorEffect] == "non-scaling-stroke";
  const double unit = isFixed ? kSvgPixel : ScaleOf(scope.map) / ScaleOf(stretch);
  const auto line = WithGaps(Mapped(std::move(drawn), Inverse(stretch)), scope, unit);
  if (!line || line->paths.empty() ||
      !PayForClipping(std::array{&*line}, clipWork_, outline.width / 2)) {
    return std::nullopt;
  }
  constexpr std::int64_t kLine = 300, kCurve = 3000;  // what it costs to draw beside a segment
  for (const CurvePath& path : line->paths) {
    for (const CurveNode& node : path.nodes)
      clipWork_ -= node.segment == VGSegmentType::Line ? kLine : kCurve;
  }
  try {
    return Mapped(
        StrokeArea(*line, outline.width, outline.cap, outline.join, {outline.mitreLimit, stretch}),
        stretch);
  } catch (const HostError&) {  // the clipper gave up
    return std::nullopt;
  }
}

// Returns the shape without its line, and nothing where the line's area takes in the fill.
std::optional<ObjectState> SvgShapes::FillBeside(const Item& item, ObjectState state,
                                                 CurveData& line) {
  const SvgStyle& style = item.scope.style;
  if (paint_.FillOf(style, item.element).type == VGFillType::None) return std::nullopt;
  if (state.type == VGShapeType::Curve)  // Its outline may have kept it open.
    CloseFilledPaths(Writable(state.curve), /*outlined=*/false);
  const bool isOneColor = paint_.IsOutlinedInOwnColor(style);
  const bool shinesThrough = item.scope.opacity < 1 && !IsLineBehind(style);
  if (!isOneColor && !shinesThrough) return state;
  std::optional<CurveData> area = Combined(*state.curve, line, isOneColor, clipWork_);
  if (!area) return state;
  if (isOneColor) line = std::move(*area);
  if (isOneColor || area->paths.empty()) return std::nullopt;
  ObjectState rest;
  rest.curve = std::make_shared<CurveData>(std::move(*area));
  return rest;
}

// A filled shape becomes two, in the order in which they are painted.
ShapeId SvgShapes::AddWithLine(const Item& item, ObjectState state, CurveData line) {
  if (line.paths.empty()) return kNoShape;
  std::optional<ObjectState> face = FillBeside(item, std::move(state), line);
  const CurveRef covered = std::make_shared<CurveData>(std::move(line));
  std::vector<ObjectState> parts(1);
  parts[0].curve = covered;
  if (face) {
    const bool isBehind = IsLineBehind(item.scope.style);
    parts.insert(isBehind ? parts.end() : parts.begin(), std::move(*face));
  }
  return AddParts(item, parts, [&](Item part, ObjectState& one) {
    SvgStyle& look = part.scope.style;
    if (one.curve == covered) look = FilledLikeItsLine(look);
    look.Set(SvgProperty::kStroke, "none");
    return Add(part, std::move(one));
  });
}
