// Cutting, joining and surrounding shapes of the drawing.
#include <algorithm>
#include <span>

#include "curves/Areas.h"
#include "curves/Closing.h"
#include "curves/Contours.h"
#include "curves/CurveMeasure.h"
#include "curves/Extrude.h"
#include "curves/ModelData.h"
#include "drawing/PrintedLines.h"
#include "drawing/binding/NewShapes.h"
#include "host/IVGShape.h"
#include "model/Gaps.h"

namespace {

// A fill also covers what lies behind the gap of its outline.
CurveRef AsFilled(const CurveRef& curve) {
  if (std::ranges::all_of(curve->paths, &CurvePath::closed)) return curve;
  const TZelkOneCurve model = ModelOf(*curve);
  std::vector<const TZelkOnePath*> paths;
  for (const TZelkOnePath& path : model.Path) paths.push_back(&path);
  CurveData filled = *curve;
  for (const std::size_t path : FilledBehindGap(paths))
    CloseOutline(filled, static_cast<int>(path));
  return std::make_shared<CurveData>(std::move(filled));
}

// What belongs to the area of a shape: what its paths enclose, also what its fill covers behind a
// gap, or all that is printed.
enum class Extent { kPaths, kFill, kPrint };

// The area that several shapes cover together.
class CoveredArea {
 public:
  CoveredArea(const Drawing& drawing, const std::vector<ShapeId>& shapes,
              Extent extent = Extent::kPaths) {
    PrintedLines lines;
    for (const ShapeId shape : shapes) {
      for (const ShapeId id : drawing.WithMembers(shape)) {
        const ObjectState& state = drawing.State(id);
        if (!state.curve || state.curve->paths.empty()) continue;
        const bool isFilled = extent != Extent::kPaths && state.fill.type != VGFillType::None;
        const CurveRef curve = isFilled ? AsFilled(state.curve) : state.curve;
        Add(curve, state.source ? BoxOf(*curve) : drawing.BoxOf(id));
        if (extent == Extent::kPrint) lines.Add(*state.curve, state.outline, *curve);
      }
    }
    for (CurveData& area : lines.Areas()) {
      const TRectDbl box = BoxOf(area);
      Add(std::make_shared<CurveData>(std::move(area)), box);
    }
  }

  bool IsEmpty() const { return curves_.empty(); }
  std::vector<const CurveData*> Near(const TRectDbl& box) const {
    std::vector<const CurveData*> near;
    for (std::size_t i = 0; i < curves_.size(); ++i) {
      if (RectsOverlap(boxes_[i], box, kSameNode)) near.push_back(curves_[i].get());
    }
    return near;
  }
  CurveRef AsOne() const {
    if (curves_.size() == 1) return curves_[0];
    std::vector<const CurveData*> all;
    for (const CurveRef& curve : curves_) all.push_back(curve.get());
    return std::make_shared<CurveData>(Welded(all));
  }

 private:
  void Add(CurveRef curve, const TRectDbl& box) {
    curves_.push_back(std::move(curve));
    boxes_.push_back(box);
  }

  std::vector<CurveRef> curves_;
  std::vector<TRectDbl> boxes_;
};

ObjectState NewShape(const ObjectState& like, CurveData curve) {
  ObjectState state;
  state.name = like.name;
  state.fill = like.fill;
  state.outline = like.outline;
  state.transparency = like.transparency;
  state.curve = std::make_shared<CurveData>(std::move(curve));
  return state;
}

using AreaCut = CurveData (*)(const CurveData&, std::span<const CurveData* const>);

// Adds what is left of a shape directly behind `front`. A group stays one when more than one member
// is left. Returns kNoShape when nothing is.
ShapeId AddCut(Drawing& drawing, ShapeId shape, ShapeId front, const CoveredArea& area,
               AreaCut cut) {
  const ObjectState source = drawing.State(shape);
  // Only the empty frame of a picture would be left.
  if (source.type == VGShapeType::Bitmap) throw HostError("A picture can't be cut.");
  if (source.type != VGShapeType::Group) {
    CurveData rest = cut(*source.curve, area.Near(BoxOf(*source.curve)));
    if (rest.paths.empty()) return kNoShape;
    return drawing.AddBehind(NewShape(source, std::move(rest)), front);
  }
  std::vector<ShapeId> left;
  for (const ShapeId member : drawing.Children(shape)) {
    const ShapeId rest = AddCut(drawing, member, front, area, cut);
    if (rest != kNoShape) left.push_back(rest);
  }
  if (left.size() < 2) return left.empty() ? kNoShape : left[0];
  ObjectState group;
  group.type = VGShapeType::Group;
  group.name = source.name;
  const ShapeId whole = drawing.AddBehind(std::move(group), front);
  for (const ShapeId member : left) drawing.MoveInto(member, whole);
  return whole;
}

void RemoveAll(Drawing& drawing, const std::vector<ShapeId>& shapes) {
  for (const ShapeId shape : shapes) {
    if (drawing.Find(shape)) drawing.Remove(shape);  // it may have gone with its group
  }
}

std::optional<IVGShape> Cut(ShapeId subject, ShapeId other, VGKeep keep, AreaCut cut) {
  Drawing& drawing = OpenDrawing();
  const CoveredArea area(drawing, {other});
  const ShapeId rest = AddCut(drawing, subject, subject, area, cut);
  if (keep == VGKeep::None) RemoveAll(drawing, {subject, other});
  if (keep == VGKeep::Other) RemoveAll(drawing, {subject});
  if (rest == kNoShape) return std::nullopt;
  return IVGShape(rest);
}

std::optional<IVGShape> DrawContour(ShapeId source, Extent extent, VGSide side, double offset,
                                    VGCorner corner, int steps) {
  Drawing& drawing = OpenDrawing();
  const CoveredArea area(drawing, {source}, extent);
  if (area.IsEmpty()) return std::nullopt;
  std::vector<CurveData> contours =
      ContoursOf(*area.AsOne(), side, ToMillimetres(offset), corner, steps);
  if (contours.empty()) return std::nullopt;

  ShapeId holder = drawing.LayerOf(source);
  if (steps > 1) {
    ObjectState group;
    group.type = VGShapeType::Group;
    holder = drawing.Add(std::move(group), holder);
  }
  ShapeId shape = kNoShape;
  for (auto contour = contours.rbegin(); contour != contours.rend(); ++contour) {  // from the back
    shape = drawing.Add(NewShape({}, std::move(*contour)), holder);
  }
  return IVGShape(steps > 1 ? holder : shape);
}

}  // namespace

std::optional<IVGShape> IVGShape::Trim(const IVGShape& cutter, VGKeep keep) const {
  const Operation operation("Trim");
  return Cut(id_, cutter.id_, keep, Trimmed);
}

std::optional<IVGShape> IVGShape::Intersect(const IVGShape& area, VGKeep keep) const {
  const Operation operation("Intersect");
  return Cut(id_, area.id_, keep, Intersected);
}

IVGShape IVGShapeRange::Weld(VGKeep keep) const {
  const Operation operation("Weld");
  Drawing& drawing = OpenDrawing();
  const std::vector<ShapeId> parts = drawing.Outermost(Ids());
  const CoveredArea area(drawing, parts);
  if (area.IsEmpty()) throw HostError("There is nothing to weld.");
  // The result takes the style of the first shape, or of its frontmost member when that is a group.
  ShapeId first = parts[0];
  while (drawing.State(first).type == VGShapeType::Group) first = drawing.Links(first).front;
  ObjectState whole = NewShape(drawing.State(first), *area.AsOne());
  whole.name = drawing.State(parts[0]).name;
  const ShapeId shape = drawing.AddBehind(std::move(whole), parts[0]);
  if (keep == VGKeep::None) RemoveAll(drawing, parts);
  return IVGShape(shape);
}

std::optional<IVGShape> IVGShape::Contour(VGSide side, double offset, VGCorner corner,
                                          int steps) const {
  const Operation operation("Contour");
  return DrawContour(id_, Extent::kPaths, side, offset, corner, steps);
}

std::optional<IVGShape> IVGShape::AddContour(VGSide side, double offset, VGCorner corner, int steps,
                                             const IVGColor& outline, const IVGColor& fill) const {
  const Operation operation("AddContour");
  // People weld with a distance that is as good as none, and expect the paths of their shapes.
  constexpr double kWelding = 0.01;  // mm
  const Extent extent = ToMillimetres(offset) < kWelding ? Extent::kFill : Extent::kPrint;
  const std::optional<IVGShape> contour = DrawContour(id_, extent, side, offset, corner, steps);
  if (!contour) return std::nullopt;
  contour->Outline().SetColor(outline);
  contour->Fill().SetColor(fill);
  OpenDrawing().AttachEffect(contour->id_, id_);
  return contour;
}

IVGShape IVGShape::Extrude(bool perspective, double vx, double vy, double depth) const {
  const Operation operation("Extrude");
  Drawing& drawing = OpenDrawing();
  if (perspective && !(depth >= 0 && depth < 100)) {
    throw HostError("The depth of an extrusion must lie between 0 and 100 %.");
  }
  const CurveRef front = CoveredArea(drawing, {id_}).AsOne();
  const TNodeSimple way = ToMillimetres({vx, vy});
  ObjectState solid;
  solid.curve = FinishedCurve(std::make_shared<CurveData>(
      perspective ? ExtrudedInPerspective(*front, drawing.BoxOf(id_).Centre() + way, depth / 100)
                  : ExtrudedInParallel(*front, way)));
  return IVGShape(drawing.AddBehind(std::move(solid), id_));
}

void IVGShape::OutlineToShape() const {
  const Operation operation("OutlineToShape");
  Drawing& drawing = OpenDrawing();
  bool any = false;
  for (const ShapeId id : drawing.WithMembers(id_)) {
    const ObjectState& state = drawing.State(id);
    const OutlineStyle outline = state.outline;
    if (!state.curve || outline.type != VGOutlineType::Plain) continue;
    CurveData stroke = StrokeArea(*state.curve, outline.width, outline.cap, outline.join);
    if (stroke.paths.empty()) continue;
    any = true;
    const IVGShape shape(id);
    shape.SetCurve(IVGCurve::Create(std::move(stroke)));
    shape.Fill().SetColor(outline.color);
    shape.Outline().Remove();
  }
  if (!any) throw HostError("The shape has no outline.");
}
