// Place, size, turn and outline of shapes.
#include <algorithm>
#include <cmath>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "drawing/Drawing.h"
#include "drawing/Paragraphs.h"
#include "drawing/binding/NewShapes.h"
#include "host/IVGDocument.h"

namespace {

// Boxes.

TRectDbl BoxOf(const Drawing& drawing, const std::vector<ShapeId>& shapes) {
  TRectDbl box = TRectDbl::Empty();
  for (const ShapeId shape : shapes) box.Grow(drawing.BoxOf(shape));
  return box;
}

TNodeSimple ReferencePointOf(const Drawing& drawing, const TRectDbl& box) {
  // In the order of VGReferencePoint; -1 is left or bottom, 1 right or top.
  constexpr int kAcross[] = {1, 0, -1, -1, -1, 0, 1, 1, 0};
  constexpr int kUp[] = {1, 1, 1, 0, -1, -1, -1, 0, 0};
  const auto along = [](int side, double low, double high) {
    return side < 0 ? low : side > 0 ? high : (low + high) / 2;
  };
  const int point = static_cast<int>(drawing.referencePoint) - 1;
  return {along(kAcross[point], box.Left, box.Right), along(kUp[point], box.Bottom, box.Top)};
}

// Moving, turning, stretching.

// An affine map, written so that `from` lands exactly on `to`, without a rounding error.
struct Motion {
  double a = 1, b = 0, c = 0, d = 1;  // as in Affine
  TNodeSimple from, to;

  TNodeSimple operator()(TNodeSimple p) const {
    const TNodeSimple way = p - from;
    return {a * way.X + c * way.Y + to.X, b * way.X + d * way.Y + to.Y};
  }
  Affine ToAffine() const {
    const TNodeSimple origin = (*this)({0, 0});
    return {a, b, c, d, origin.X, origin.Y};
  }
  bool Mirrors() const { return a * d - b * c < 0; }
  // Tells whether the centre of every shape's box is mapped to the centre of its new box.
  bool KeepsCentres() const { return (b == 0 && c == 0) || (a == 0 && d == 0); }
  bool MovesNothing() const { return a == 1 && b == 0 && c == 0 && d == 1 && from == to; }
};

Motion Shift(TNodeSimple from, TNodeSimple to) {
  // A coordinate that stays the same must not be touched by rounding.
  if (from.X == to.X) from.X = to.X = 0;
  if (from.Y == to.Y) from.Y = to.Y = 0;
  return {1, 0, 0, 1, from, to};
}

Motion Stretch(double fx, double fy, TNodeSimple centre) {
  if (fx == 1) centre.X = 0;
  if (fy == 1) centre.Y = 0;
  return {fx, 0, 0, fy, centre, centre};
}

Motion Turn(double degrees, TNodeSimple centre) {
  const double turn = std::remainder(degrees, 360);  // exact
  if (turn == 0) return {};
  double cosine = std::cos(Radians(turn));
  double sine = std::sin(Radians(turn));
  if (std::remainder(turn, 90) == 0) {
    cosine = std::round(cosine);
    sine = std::round(sine);
  }
  return {cosine, sine, -sine, cosine, centre, centre};
}

void Apply(Drawing& drawing, ShapeId shape, const Motion& motion, double turn) {
  const Affine affine = motion.ToAffine();
  // Groups come before their members, so a group's centre is still that of its old box.
  for (const ShapeId id : drawing.WithAttached(shape)) {
    const ObjectState& old = drawing.State(id);
    std::optional<TNodeSimple> centre = old.rotationCentre;
    if (!centre && !motion.KeepsCentres()) centre = drawing.BoxOf(id).Centre();
    const double rotation = (motion.Mirrors() ? -old.rotation : old.rotation) + turn;
    const bool isGroup = old.type == VGShapeType::Group;
    if (isGroup && !centre && rotation == old.rotation) continue;

    ObjectState& state = drawing.Change(id);
    state.rotation = rotation;
    if (centre) state.rotationCentre = motion(*centre);
    if (isGroup) continue;
    state.curve = std::make_shared<CurveData>(Mapped(*state.curve, motion));
    RequireWithinReach(*state.curve);
    if (state.source) state.place = affine * state.place;
  }
}

void Apply(Drawing& drawing, const std::vector<ShapeId>& shapes, const Motion& motion,
           double turn = 0) {
  const bool stays = motion.MovesNothing() && turn == 0;
  for (const ShapeId shape : shapes) {
    drawing.State(shape);  // refuses a deleted one, also when nothing moves
    if (!stays) Apply(drawing, shape, motion, turn);
  }
}

// A member that is in the range together with its group must not be moved twice.
std::vector<ShapeId> Outermost(const IVGShapeRange& range) {
  return OpenDrawing().Outermost(range.Ids());
}

TNodeSimple RotationCentreOf(const Drawing& drawing, ShapeId shape) {
  const ObjectState& state = drawing.State(shape);
  return state.rotationCentre ? *state.rotationCentre : drawing.BoxOf(shape).Centre();
}

// The operations that a shape and a range share. They take numbers in the document's unit.

void SetPositionOf(const std::vector<ShapeId>& shapes, double x, double y) {
  const Operation operation("SetPosition");
  Drawing& drawing = OpenDrawing();
  const TNodeSimple now = ReferencePointOf(drawing, BoxOf(drawing, shapes));
  Apply(drawing, shapes, Shift(now, ToMillimetres({x, y})));
}

double StretchOf(double side, double wanted) {
  constexpr double kFlat = 1e-9;  // mm; a thinner side is the rounding error of a straight line
  if (side < kFlat) return 1;
  if (!(wanted > kFlat)) throw HostError("Width and height must be above 0.");
  return wanted / side;
}

// The letters of a paragraph text keep their size: its frame is stretched instead, and the text
// wraps anew. Returns false for any other shape, and for a text that lies aslant.
bool StretchFrame(Drawing& drawing, ShapeId shape, const Motion& stretch) {
  const TextSource* paragraph = ParagraphOf(drawing.State(shape));
  const Affine place = drawing.State(shape).place;
  const bool level = place.b == 0 && place.c == 0, upright = place.a == 0 && place.d == 0;
  if (!paragraph || !(level || upright) || stretch.MovesNothing()) return false;
  TextSource text = *paragraph;
  text.frameWidth *= level ? stretch.a : stretch.d;
  text.frameHeight *= level ? stretch.d : stretch.a;
  const TNodeSimple corner = place({0, FrameOf(text).Top}), way = stretch(corner) - corner;
  ObjectState& state = drawing.Change(shape);
  state.place = Affine{1, 0, 0, 1, way.X, way.Y} * place;
  if (state.rotationCentre) state.rotationCentre = stretch(*state.rotationCentre);
  SetTextSource(state, std::move(text));
  return true;
}

void SetSizeOf(const std::vector<ShapeId>& shapes, double width, double height) {
  const Operation operation("SetSize");
  Drawing& drawing = OpenDrawing();
  const TRectDbl box = BoxOf(drawing, shapes);
  const double fx = StretchOf(box.Width(), ToMillimetres(width));
  const double fy = StretchOf(box.Height(), ToMillimetres(height));
  const Motion stretch = Stretch(fx, fy, ReferencePointOf(drawing, box));
  if (shapes.size() == 1 && StretchFrame(drawing, shapes[0], stretch)) return;
  Apply(drawing, shapes, stretch);
}

void MoveAll(const std::vector<ShapeId>& shapes, double dx, double dy) {
  const Operation operation("Move");
  Apply(OpenDrawing(), shapes, Shift({}, ToMillimetres({dx, dy})));
}

// `centre` is in millimetres.
void RotateAll(const std::vector<ShapeId>& shapes, double degrees, TNodeSimple centre) {
  const Operation operation("Rotate");
  Apply(OpenDrawing(), shapes, Turn(degrees, centre), degrees);
}

void ScaleAll(const std::vector<ShapeId>& shapes, double fx, double fy) {
  const Operation operation("Scale");
  Drawing& drawing = OpenDrawing();
  constexpr double kLeast = 1e-9;  // a smaller factor would collapse the shape to a point
  if (!(std::abs(fx) > kLeast && std::abs(fy) > kLeast)) {
    throw HostError("A shape can't be scaled to nothing.");
  }
  Apply(drawing, shapes, Stretch(fx, fy, ReferencePointOf(drawing, BoxOf(drawing, shapes))));
}

void SkewAll(const std::vector<ShapeId>& shapes, double degrees) {
  const Operation operation("Skew");
  Drawing& drawing = OpenDrawing();
  if (std::abs(std::remainder(degrees, 180)) > 89) {
    throw HostError("A shape can't be skewed by this angle.");
  }
  const double slant = std::tan(Radians(degrees));
  const TNodeSimple fixed = ReferencePointOf(drawing, BoxOf(drawing, shapes));
  Apply(drawing, shapes, {1, 0, -slant, 1, fixed, fixed});
}

// Outlines.

void BecomeCurve(ObjectState& state, CurveRef curve) {
  state.type = VGShapeType::Curve;
  state.source = nullptr;
  state.place = {};
  state.curve = std::move(curve);
}

// The result of breaking apart or combining counts as a new shape, which has not been turned yet.
void BecomeNewCurve(ObjectState& state, CurveRef curve) {
  BecomeCurve(state, std::move(curve));
  state.rotation = 0;
  state.rotationCentre.reset();
}

void RequireNoPicture(const Drawing& drawing, ShapeId shape) {
  if (drawing.State(shape).type == VGShapeType::Bitmap) {
    throw HostError("A picture can't be converted to curves.");
  }
}

// The frontmost shape of a group, with the group's name.
ObjectState FrontMember(const Drawing& drawing, ShapeId group) {
  ShapeId id = group;
  while (drawing.State(id).type == VGShapeType::Group) id = drawing.Links(id).front;
  ObjectState member = drawing.State(id);
  member.name = drawing.State(group).name;
  return member;
}

// Appends the outlines of a shape and of all its members, from front to back.
void AppendOutlines(const Drawing& drawing, ShapeId shape, CurveData& outlines) {
  for (const ShapeId id : drawing.WithMembers(shape)) {
    const CurveRef& curve = drawing.State(id).curve;
    if (!curve) continue;
    if (outlines.paths.empty()) {
      outlines = *curve;  // its nodes keep their ids
    } else {
      AppendCurveData(outlines, *curve);
    }
  }
}

}  // namespace

TRectDbl IVGShape::Box() const { return FromMillimetres(OpenDrawing().BoxOf(id_)); }

TNodeSimple IVGShape::Position() const {
  const Drawing& drawing = OpenDrawing();
  return FromMillimetres(ReferencePointOf(drawing, drawing.BoxOf(id_)));
}

void IVGShape::SetPosition(double x, double y) const { SetPositionOf({id_}, x, y); }
void IVGShape::SetSize(double width, double height) const { SetSizeOf({id_}, width, height); }
void IVGShape::Move(double dx, double dy) const { MoveAll({id_}, dx, dy); }
void IVGShape::Rotate(double degrees) const {
  RotateAll({id_}, degrees, RotationCentreOf(OpenDrawing(), id_));
}
void IVGShape::Rotate(double degrees, TNodeSimple centre) const {
  RotateAll({id_}, degrees, ToMillimetres(centre));
}
void IVGShape::Scale(double fx, double fy) const { ScaleAll({id_}, fx, fy); }
void IVGShape::Skew(double degrees) const { SkewAll({id_}, degrees); }

TNodeSimple IVGShape::RotationCentre() const {
  return FromMillimetres(RotationCentreOf(OpenDrawing(), id_));
}

void IVGShape::SetRotationCentre(double x, double y) const {
  const Operation operation("SetRotationCentre");
  const TNodeSimple centre = ToMillimetres({x, y});
  if (OpenDrawing().State(id_).rotationCentre != centre) {
    OpenDrawing().Change(id_).rotationCentre = centre;
  }
}

double IVGShape::Rotation() const { return OpenDrawing().State(id_).rotation; }

void IVGShape::SetRotation(double degrees) const {
  const Operation operation("SetRotation");
  Drawing& drawing = OpenDrawing();
  const double turn = degrees - drawing.State(id_).rotation;
  if (turn == 0) return;
  Apply(drawing, {id_}, Turn(turn, RotationCentreOf(drawing, id_)), turn);
  drawing.Change(id_).rotation = degrees;  // the sum of the turns may be off by a rounding error
}

IVGCurve IVGShape::Curve() const {
  if (Type() != VGShapeType::Curve) throw HostError("This shape is no curve.");
  return IVGCurve(id_);
}

void IVGShape::SetCurve(const IVGCurve& curve) const {
  const Operation operation("SetCurve");
  Drawing& drawing = OpenDrawing();
  if (drawing.State(id_).type == VGShapeType::Group) throw HostError("A group has no curve.");
  CurveRef finished = FinishedCurve(curve.Data());
  BecomeCurve(drawing.Change(id_), std::move(finished));
}

IVGCurve IVGShape::DisplayCurve() const {
  CurveData outlines;
  AppendOutlines(OpenDrawing(), id_, outlines);
  return IVGCurve::Create(std::move(outlines));
}

// In a group, pictures stay what they are, and so do texts without a visible letter.
void IVGShape::ConvertToCurves() const {
  const Operation operation("ConvertToCurves");
  Drawing& drawing = OpenDrawing();
  RequireNoPicture(drawing, id_);
  for (const ShapeId id : drawing.WithMembers(id_)) {
    const ObjectState& state = drawing.State(id);
    if (!state.source || state.type == VGShapeType::Bitmap || state.curve->paths.empty()) continue;
    CurveRef outline = state.curve;
    BecomeCurve(drawing.Change(id), std::move(outline));
  }
}

IVGShapeRange IVGShape::BreakApart() const {
  const Operation operation("BreakApart");
  Drawing& drawing = OpenDrawing();
  const CurveRef whole = drawing.State(id_).curve;
  if (!whole) throw HostError("A group can't be broken apart.");
  RequireNoPicture(drawing, id_);
  if (whole->paths.size() < 2) return IVGShapeRange({*this});

  std::vector<ShapeId> pieces;
  for (int i = 0; i < static_cast<int>(whole->paths.size()); ++i) {
    pieces.push_back(i == 0 ? id_ : drawing.AddBehind(drawing.State(id_), pieces.back()));
    BecomeNewCurve(drawing.Change(pieces.back()),
                   std::make_shared<CurveData>(CopyOfPath(*whole, i)));
  }
  drawing.ReplaceInSelection({id_}, pieces);
  return IVGShapeRange(pieces);
}

VGPlace IVGShape::LocatePoint(double x, double y, double tolerance) const {
  const Drawing& drawing = OpenDrawing();
  VGPlace place = VGPlace::Outside;
  for (const ShapeId id : drawing.WithMembers(id_)) {
    if (drawing.State(id).curve) {
      place = std::max(place, IVGCurve(id).LocatePoint(x, y, tolerance));
    }
  }
  return place;
}

TRectDbl IVGShapeRange::Box() const {
  return FromMillimetres(BoxOf(OpenDrawing(), Outermost(*this)));
}

TNodeSimple IVGShapeRange::Position() const {
  const Drawing& drawing = OpenDrawing();
  return FromMillimetres(ReferencePointOf(drawing, BoxOf(drawing, Outermost(*this))));
}

void IVGShapeRange::SetPosition(double x, double y) const { SetPositionOf(Outermost(*this), x, y); }
void IVGShapeRange::SetSize(double width, double height) const {
  SetSizeOf(Outermost(*this), width, height);
}
void IVGShapeRange::Move(double dx, double dy) const { MoveAll(Outermost(*this), dx, dy); }
void IVGShapeRange::Rotate(double degrees) const {
  const std::vector<ShapeId> shapes = Outermost(*this);
  RotateAll(shapes, degrees, BoxOf(OpenDrawing(), shapes).Centre());
}
void IVGShapeRange::Rotate(double degrees, TNodeSimple centre) const {
  RotateAll(Outermost(*this), degrees, ToMillimetres(centre));
}
void IVGShapeRange::Scale(double fx, double fy) const { ScaleAll(Outermost(*this), fx, fy); }
void IVGShapeRange::Skew(double degrees) const { SkewAll(Outermost(*this), degrees); }

TNodeSimple IVGShapeRange::RotationCentre() const {
  return Count() == 1 ? shapes_[0].RotationCentre() : Box().Centre();
}

// The first shape becomes the combined curve. A group can't, so a new curve takes its place.
IVGShape IVGShapeRange::Combine() const {
  const Operation operation("Combine");
  Drawing& drawing = OpenDrawing();
  const std::vector<ShapeId> parts = drawing.Outermost(Ids());
  if (parts.empty()) throw HostError("There is nothing to combine.");
  const VGShapeType firstType = drawing.State(parts[0]).type;
  if (parts.size() == 1 && firstType == VGShapeType::Curve) return IVGShape(parts[0]);

  CurveData outlines;
  for (const ShapeId part : parts) {
    for (const ShapeId id : drawing.WithMembers(part)) RequireNoPicture(drawing, id);
    AppendOutlines(drawing, part, outlines);
  }
  CurveRef curve = FinishedCurve(std::make_shared<CurveData>(std::move(outlines)));
  const ShapeId whole = firstType == VGShapeType::Group
                            ? drawing.AddBehind(FrontMember(drawing, parts[0]), parts[0])
                            : parts[0];
  BecomeNewCurve(drawing.Change(whole), std::move(curve));
  drawing.ReplaceInSelection(parts, {whole});
  for (const ShapeId part : parts) {
    if (part != whole) drawing.Remove(part);
  }
  return IVGShape(whole);
}
