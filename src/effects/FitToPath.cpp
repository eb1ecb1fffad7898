#include "effects/FitToPath.h"

#include <algorithm>

#include "base/Random.h"
#include "bridge/Selection.h"
#include "effects/EffectJob.h"

namespace effects {

namespace {

constexpr int kGuideDepth = 10;  // of the flattening, whose pieces give the directions

// The lengths along the guide at which the shapes come to lie.
std::vector<double> OffsetsAlong(const TZelkOneCurve& guide, const std::vector<IVGShape>& shapes,
                                 const FitSettings& settings) {
  const bool closed = guide.Path.front().Closed();
  std::vector<double> widths;  // the room that each shape takes on the guide
  for (const IVGShape& shape : shapes) {
    widths.push_back(settings.distribution == Distribution::kGaps ? shape.Box().Width() : 0);
  }
  double free = closed ? 0 : (widths.front() + widths.back()) / 2;  // These overhang the ends.
  for (const TZelkOnePath& path : guide.Path) free += path.Length();
  for (const double width : widths) free -= width;
  const int gaps = std::max(static_cast<int>(shapes.size()) - (closed ? 0 : 1), 1);
  const double gap = settings.distance == FitDistance::kSet ? settings.distanceValue : free / gaps;
  std::vector<double> offsets{0};
  for (std::size_t k = 1; k < shapes.size(); ++k) {
    offsets.push_back(offsets.back() + widths[k - 1] / 2 + gap + widths[k] / 2);
  }
  return offsets;
}

// Lengths run on through the paths of the guide; beyond the last one they mean its end.
void PlaceAlongPath(const IVGShape& shape, const TZelkOneCurve& guide, double offset,
                    const FitSettings& settings) {
  const TZelkOnePath* path = &guide.Path.front();
  for (; path != &guide.Path.back() && offset >= path->Length(); ++path) offset -= path->Length();
  const TNodeSimple place = path->GetPointPositionAt_New(offset);
  const TNodeSimple anchor = settings.useRotationCentre ? shape.RotationCentre() : shape.Position();
  shape.Move(place.X - anchor.X, place.Y - anchor.Y);
  if (settings.rotation == FitRotation::kNone) return;
  if (!settings.useRotationCentre) shape.SetRotationCentre(place.X, place.Y);
  const bool along = settings.rotation == FitRotation::kAlongCurve;
  shape.SetRotation(along ? path->GetTangentAt_New(offset) : Random(360));
}

}  // namespace

void FitToPath(const FitSettings& settings, Progress& progress) {
  EffectJob job(VGReferencePoint::Centre);
  const IVGShapeRange selection = ActiveDocument().Selection();
  TZelkOneCurve guide = CreateCurveFromShape(selection.Shape(1));
  guide.ApproximateCurve(kGuideDepth);
  std::vector<IVGShape> shapes(selection.begin() + 1, selection.end());
  std::ranges::reverse(shapes);
  const std::vector<double> offsets = OffsetsAlong(guide, shapes, settings);
  for (std::size_t k = 0; k < shapes.size(); ++k) {
    if (!progress.Step(static_cast<double>(k) / shapes.size())) return job.TakeBack();
    PlaceAlongPath(shapes[k], guide, offsets[k], settings);
  }
}

}  // namespace effects
