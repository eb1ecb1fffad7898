#include "effects/Shadows.h"

#include <cmath>

#include "base/Message.h"
#include "base/Texts.h"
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
  ShadowJob(const IVGShape& source, const ShadowEdge& edge)
      : source_(source),
        edge_(edge),
        clear_(edge.relief ? Grown(source, edge.reliefWidth) : source),
        front_(edge.band ? Grown(clear_, edge.bandWidth) : source) {}

  const IVGShape& Clear() const { return clear_; }  // the shapes with their gap
  const IVGShape& Front() const { return front_; }  // what casts the shadow

  // Makes the shadow of a new shape, which is used up, and deletes the contours.
  void Finish(IVGShape cast) const {
    if (edge_.band) cast = IVGShapeRange({front_, cast}).Weld(VGKeep::None);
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
  }

 private:
  EffectJob job_{VGReferencePoint::BottomLeft};
  IVGShape source_;
  ShadowEdge edge_;
  IVGShape clear_, front_;
};

}  // namespace

void CastShadow(const IVGShape& source, const WallShadow& wall) {
  const ShadowJob job(source, wall.edge);
  const IVGShape cast = CopyAsOneCurve(job.Front());
  cast.Move(wall.right, wall.up);
  job.Finish(cast);
}

void CastShadow(const IVGShape& source, const FloorShadow& floor) {
  const double angle = Radians(floor.angle);
  const ShadowJob job(source, floor.edge);
  const IVGShape cast = CopyAsOneCurve(job.Front());
  cast.Scale(1, floor.depth / 100);
  cast.Skew(Degrees(-std::sin(angle)));
  cast.Scale(1, std::cos(angle));
  job.Finish(cast);
}

void CastShadow(const IVGShape& source, const Extrusion& extrusion) {
  const ShadowEdge& edge = extrusion.edge;
  const ShadowJob job(source, edge);
  const TRectDbl box = source.Box();
  const IVGShape face = edge.band ? Grown(job.Clear(), kSolidInBand * edge.bandWidth) : source;
  const IVGShape solid = face.Extrude(extrusion.perspective, extrusion.centreX / 100 * box.Width(),
                                      extrusion.centreY / 100 * box.Height(), extrusion.depth);
  if (edge.band) face.Delete();
  job.Finish(solid);
}

}  // namespace effects
