// The shapes that a layer can make.
#include "drawing/binding/NewShapes.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "base/Units.h"
#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "curves/Spiral.h"
#include "drawing/Outlines.h"
#include "drawing/Paragraphs.h"
#include "host/IVGDocument.h"

CurveRef FinishedCurve(CurveRef curve) {
  const auto isEmpty = [](const CurvePath& path) { return path.nodes.size() < 2; };
  if (std::any_of(curve->paths.begin(), curve->paths.end(), isEmpty)) {
    CurveData kept = *curve;
    DropEmptyPaths(kept);
    curve = std::make_shared<CurveData>(std::move(kept));
  }
  if (curve->paths.empty()) throw HostError("There is nothing to draw.");
  RequireWithinReach(*curve);
  return curve;
}

ObjectState ShapeFrom(VGShapeType type, ShapeSource source, const Affine& place) {
  ObjectState state;
  state.type = type;
  state.place = place;
  state.curve = std::make_shared<CurveData>(Mapped(OutlineOf(source), place));
  RequireWithinReach(*state.curve);
  state.source = std::make_shared<const ShapeSource>(std::move(source));
  return state;
}

void SetTextSource(ObjectState& shape, TextSource text) {
  const ObjectState made = ShapeFrom(VGShapeType::Text, std::move(text), shape.place);
  shape.source = made.source;
  shape.curve = made.curve;
}

IVGShape AddToLayer(ObjectState shape, ShapeId layer) {
  Drawing& drawing = OpenDrawing();
  return IVGShape(drawing.Add(std::move(shape), drawing.LayerInReach(layer)));
}

namespace {

Affine ShiftTo(TNodeSimple origin) { return {1, 0, 0, 1, origin.X, origin.Y}; }

IVGShape AddCurve(ShapeId layer, CurveRef curve) {
  ObjectState state;
  state.curve = FinishedCurve(std::move(curve));
  return AddToLayer(std::move(state), layer);
}

IVGShape AddShape(ShapeId layer, VGShapeType type, ShapeSource source, TNodeSimple origin) {
  return AddToLayer(ShapeFrom(type, std::move(source), ShiftTo(origin)), layer);
}

IVGShape AddText(ShapeId layer, TextSource text, const Affine& place) {
  ObjectState state = ShapeFrom(VGShapeType::Text, std::move(text), place);
  state.rotation = Degrees(std::atan2(place.b, place.a));
  state.fill.type = VGFillType::Uniform;
  state.outline.type = VGOutlineType::None;
  return AddToLayer(std::move(state), layer);
}

// A text that is given no font names the one in which it is shown. Other programs and machines
// would else choose their own, and it would no longer fit its place.
TextSource TextOf(std::string_view text, std::string_view font, double points) {
  TextSource source;
  source.text = text;
  source.font = font;
  if (points > 0) source.points = points;
  if (const auto shown = font.empty() ? ShownFontOf(source) : std::nullopt)
    source.font = shown->family;
  return source;
}

void AddLine(CurveData& curve, TNodeSimple start, TNodeSimple end) {
  AppendLine(curve, AddSubPath(curve, start), end);
}

}  // namespace

IVGShape IVGLayer::CreateCurve(const IVGCurve& curve) const {
  const Operation operation("CreateCurve");
  return AddCurve(id_, curve.Data());
}

IVGShape IVGLayer::CreateLine(double x1, double y1, double x2, double y2) const {
  const Operation operation("CreateLine");
  CurveData line;
  AddLine(line, ToMillimetres({x1, y1}), ToMillimetres({x2, y2}));
  return AddCurve(id_, std::make_shared<CurveData>(std::move(line)));
}

IVGShape IVGLayer::CreateRectangle(double x1, double y1, double x2, double y2,
                                   int roundness) const {
  const Operation operation("CreateRectangle");
  const TRectDbl box = MakeRect(ToMillimetres({x1, y1}), ToMillimetres({x2, y2}));
  if (!(box.Width() + box.Height() > 0)) throw HostError("A rectangle needs a size.");
  const double radius =
      std::min(box.Width(), box.Height()) / 2 * std::clamp(roundness, 0, 100) / 100;
  ObjectState state;
  state.type = VGShapeType::Rectangle;
  state.source = std::make_shared<ShapeSource>(RectangleSource{box.Width(), box.Height(), radius});
  state.place = ShiftTo({box.Left, box.Bottom});
  // The outline is made on the page, since left + width may differ from right by a rounding error.
  state.curve = std::make_shared<CurveData>(RectangleOutline(box, radius));
  return AddToLayer(std::move(state), id_);
}

IVGShape IVGLayer::CreateEllipse(double x, double y, double rx, double ry) const {
  const Operation operation("CreateEllipse");
  const EllipseSource ellipse{ToMillimetres(rx), ToMillimetres(ry == 0 ? rx : ry)};
  if (!(ellipse.rx > 0 && ellipse.ry > 0)) throw HostError("An ellipse needs a radius above 0.");
  return AddShape(id_, VGShapeType::Ellipse, ellipse, ToMillimetres({x, y}));
}

IVGShape IVGLayer::CreatePie(double x, double y, double radius, double from, double to) const {
  const Operation operation("CreatePie");
  if (!(radius > 0 && std::isfinite(to - from) && from != to)) {
    throw HostError("A pie needs a radius and an angle above 0.");
  }
  const double sweep = std::fmod(to - from, 360);  // 0 for a whole turn, which gives a circle
  const EllipseSource pie{ToMillimetres(radius), ToMillimetres(radius), from,
                          sweep < 0 ? sweep + 360 : sweep};
  return AddShape(id_, VGShapeType::Ellipse, pie, ToMillimetres({x, y}));
}

IVGShape IVGLayer::CreateSpiral(double x, double y, double radius, int turns) const {
  const Operation operation("CreateSpiral");
  constexpr int kMostTurns = 100'000;
  if (!(radius > 0 && turns > 0)) throw HostError("A spiral needs a radius and at least one turn.");
  if (turns > kMostTurns) throw HostError("A spiral can't have so many turns.");
  const CurveData spiral = SpiralOutline(ToMillimetres(radius), turns);
  return AddCurve(id_, std::make_shared<CurveData>(Mapped(spiral, ShiftTo(ToMillimetres({x, y})))));
}

IVGShape IVGLayer::CreateText(double x, double y, std::string_view text, std::string_view font,
                              double points) const {
  const Operation operation("CreateText");
  return AddText(id_, TextOf(text, font, points), ShiftTo(ToMillimetres({x, y})));
}

IVGShape IVGLayer::CreateParagraphText(const TRectDbl& frame, std::string_view text,
                                       double points) const {
  const Operation operation("CreateParagraphText");
  const TRectDbl box =
      MakeRect(ToMillimetres({frame.Left, frame.Top}), ToMillimetres({frame.Right, frame.Bottom}));
  if (!(box.Width() > 0 && box.Height() > 0)) throw HostError("A text frame needs a size.");
  TextSource source = TextOf(text, {}, points);
  source.frameWidth = box.Width();
  source.frameHeight = box.Height();
  const TNodeSimple start{box.Left, box.Top - FrameOf(source).Top};
  return AddText(id_, std::move(source), ShiftTo(start));
}

namespace {

// The length to about a hundredth of a millimetre, without trailing zeros.
std::string DimensionText(double millimetres, VGUnit unit) {
  const char* name = unit == VGUnit::Inch         ? " in"
                     : unit == VGUnit::Centimetre ? " cm"
                     : unit == VGUnit::Metre      ? " m"
                                                  : " mm";
  const double steps = 100 * std::pow(10, std::round(std::log10(UnitLength(unit))));  // per unit
  return GeneralText(std::round(millimetres / UnitLength(unit) * steps) / steps) + name;
}

// The direction in which the text of a dimension runs. It is read from below or from the right.
TNodeSimple ReadingDirection(TNodeSimple first, TNodeSimple second) {
  if (first == second) return {1, 0};
  const TNodeSimple along = (second - first) * (1 / Distance(first, second));
  return along.X < 0 || (along.X == 0 && along.Y < 0) ? along * -1 : along;
}

IVGShape AddCaption(ShapeId layer, const TextSource& text, TNodeSimple centre, TNodeSimple along) {
  Affine place{along.X, along.Y, -along.Y, along.X, 0, 0};
  place = ShiftTo(centre - place(BoxOf(TextOutline(text)).Centre())) * place;
  return AddText(layer, text, place);
}

}  // namespace

IVGShape IVGLayer::CreateDimension(TNodeSimple first, TNodeSimple second, TNodeSimple textCentre,
                                   VGUnit unit, double points) const {
  const Operation operation("CreateDimension");
  // These are in sizes of the text.
  constexpr double kLineBelowText = 0.7, kOvershoot = 0.4, kLineWidth = 0.05;
  first = ToMillimetres(first);
  second = ToMillimetres(second);
  textCentre = ToMillimetres(textCentre);
  const TextSource text = TextOf(DimensionText(Distance(first, second), unit), {}, points);
  const double size = text.points * kPoint;
  const TNodeSimple along = ReadingDirection(first, second), up = LeftOf(along);
  const double height = Dot(textCentre - first, up) - kLineBelowText * size;  // of the line

  IVGShapeRange parts;
  const auto addLines = [&](CurveData lines) {
    parts.Add(AddCurve(id_, std::make_shared<CurveData>(std::move(lines))));
    IVGOutline outline = parts.Shape(parts.Count()).Outline();
    outline.SetWidth(FromMillimetres(kLineWidth * size));
    return outline;
  };
  CurveData extensions, line;
  for (const TNodeSimple point : {first, second}) {
    AddLine(extensions, point, point + up * (height + std::copysign(kOvershoot * size, height)));
  }
  addLines(std::move(extensions));
  if (Distance(first, second) >= kSameNode) {
    constexpr int kFilledArrow = 4;
    AddLine(line, first + up * height, second + up * height);
    addLines(std::move(line)).SetArrows(kFilledArrow, kFilledArrow);
  }
  parts.Add(AddCaption(id_, text, textCentre, along));
  return parts.Group();
}
