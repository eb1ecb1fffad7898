#include "effects/Shadows.h"

#include <cmath>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Watch.h"
#include "bridge/Stacking.h"
#include "effects/EffectJob.h"

namespace effects {

namespace {

// A solid grows from inside the band, so that the two overlap instead of sharing an edge.
constexpr double kSolidInBand = 0.9;

IVGShape Grown(const IVGShape& shape, double width) {
  const std::optional<IVGShape> contour = shape.Contour(VGSide::Outside, width, VGCorner::Square);
  if (!contour) Refuse(texts::kPathsMustBeClosed);
  return *contour;
}

IVGShape CopyAsOneCurve(const IVGShape& shape) {
  return IVGShapeRange({shape.Duplicate()}).Weld(VGKeep::None);
}

// The steps that all shadows share.
class ShadowJob {
 public:
  ShadowJob(const IVGShape& source, const ShadowEdge& edge, Progress& progress)
      : progress_(progress),
        source_(source),
        edge_(edge),
        clear_(edge.relief ? Grown(source, edge.reliefWidth) : source),
        front_(edge.band ? Grown(clear_, edge.bandWidth) : source) {
    Show(0.4);
  }

  const IVGShape& Clear() const { return clear_; }  // the shapes with their gap
  const IVGShape& Front() const { return front_; }  // what casts the shadow

  // Makes the shadow of a new shape, which is used up, and deletes the contours.
  IVGShape Finish(IVGShape cast) const {
    Show(0.6);
    if (edge_.band) cast = IVGShapeRange({front_, cast}).Weld(VGKeep::None);
    Show(0.8);
    if (edge_.band && !edge_.relief) {
      cast.PlaceBehind(source_);
    } else {
      const std::optional<IVGShape> rest = cast.Trim(clear_, VGKeep::Other);
      if (!rest) Refuse("The shapes and their relief hide the whole shadow.");
      cast = *rest;
    }
    if (edge_.relief) clear_.Delete();
    cast.Outline().Remove();
    cast.Fill().SetColor(IVGColor::Rgb(0, 0, 0));
    return cast;
  }

  // A flat shadow that lies in front does so directly, or it would hide what lies on the shapes.
  void FinishFlat(const IVGShape& cast) const {
    const IVGShape shadow = Finish(cast);
    if (shadow.IsInFrontOf(source_)) PlaceInFront(shadow, source_);
  }

 private:
  void Show(double part) const {
    if (!progress_.Step(part)) throw WorkStopped();
  }

  EffectJob job_{VGReferencePoint::BottomLeft};
  Progress& progress_;
  IVGShape source_;
  ShadowEdge edge_;
  IVGShape clear_, front_;
};

}  // namespace

void CastShadow(const IVGShape& source, const WallShadow& wall, Progress progress) {
  const ShadowJob job(source, wall.edge, progress);
  const IVGShape cast = CopyAsOneCurve(job.Front());
  cast.Move(wall.right, wall.up);
  job.FinishFlat(cast);
}

void CastShadow(const IVGShape& source, const FloorShadow& floor, Progress progress) {
  const double angle = Radians(floor.angle);
  const ShadowJob job(source, floor.edge, progress);
  const IVGShape cast = CopyAsOneCurve(job.Front());
  cast.Scale(1, floor.depth / 100);
  cast.Skew(Degrees(-std::sin(angle)));
  cast.Scale(1, std::cos(angle));
  job.FinishFlat(cast);
}

void CastShadow(const IVGShape& source, const Extrusion& extrusion, Progress progress) {
  const ShadowEdge& edge = extrusion.edge;
  const ShadowJob job(source, edge, progress);
  const TRectDbl box = source.Box();
  const IVGShape face = edge.band ? Grown(job.Clear(), kSolidInBand * edge.bandWidth) : source;
  const IVGShape solid = face.Extrude(extrusion.perspective, extrusion.centreX / 100 * box.Width(),
                                      extrusion.centreY / 100 * box.Height(), extrusion.depth);
  if (edge.band) face.Delete();
  job.Finish(solid);
}

}  // namespace effects
