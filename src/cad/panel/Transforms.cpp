// Turns the selection by a picked angle, mirrors it across a line, and makes it a face of an
// isometric drawing.
#include "base/Numbers.h"
#include "base/Rounding.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Pick.h"
#include "cad/Common.h"
#include "cad/panel/Commands.h"

namespace cad {

namespace {

constexpr JobOptions kAboutCentre{.referencePoint = VGReferencePoint::Centre};
constexpr double kIsometricAngle = 30;

// It must be one open path that starts straight. Its two ends define the line.
bool IsMirrorLine(const IVGShape& shape) {
  if (shape.Type() != VGShapeType::Curve) return false;
  const std::vector<CurvePath>& paths = shape.Curve().View().paths;
  const std::vector<CurveNode>& nodes = paths.front().nodes;
  return paths.size() == 1 && !paths.front().closed &&
         nodes.front().segment == VGSegmentType::Line &&
         nodes.front().position != nodes.back().position;
}

// Such a shape is its own mirror image, and would be cut twice.
bool LiesAlong(const IVGShape& shape, TNodeSimple first, TNodeSimple last) {
  if (shape.Type() != VGShapeType::Curve) return false;
  const auto isOnLine = [&](TNodeSimple point) {
    return std::abs(SignedDistanceToLine(first, last, point)) < kFitting;
  };
  for (const CurvePath& path : shape.Curve().View().paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const auto [start, control1, control2, end, line] = SegmentOf(path, i);
      if (!std::ranges::all_of(std::array{start, control1, control2, end}, isOnLine)) return false;
    }
  }
  return true;
}

// Flipping left and right, and then turning by twice the angle of the line's normal, reflects a
// shape in the parallel through its centre.
void AddMirrorImage(const IVGShapeRange& shapes, TNodeSimple first, TNodeSimple last) {
  const TNodeSimple centre = shapes.Box().Centre();
  const double normal = VectorAngle(first, last) + Radians(90);
  const TNodeSimple way = Towards(normal) * (2 * Dot(first - centre, Towards(normal)));
  const IVGShapeRange image = shapes.Duplicate(way.X, way.Y);
  image.Scale(-1, 1);
  image.Rotate(Degrees(2 * normal), centre + way);
}

void Project(double skew, double turn) {
  if (!RequireSelection()) return;
  constexpr double kForeshortening = 0.8165;  // of every axis: the root of 2/3
  const DocumentJob job(CadStepName(), kAboutCentre);
  const IVGShapeRange shapes = ActiveDocument().Selection();
  shapes.Scale(kForeshortening, std::cos(Radians(kIsometricAngle)) * kForeshortening);
  shapes.Skew(skew);
  shapes.Rotate(turn, shapes.RotationCentre());
}

}  // namespace

void CadRotateByPickedAngle() {
  const std::optional<double> angle = PickCurveAngle();
  if (!angle) return;
  const std::string question =
      TranslateText("Angle:") + " " + FixedText(*angle, 2) + "\r" + TranslateText("Rotate") + "?";
  if (ShowMessage(MessageKind::kInformation, question, Buttons::kYesNo) != Answer::kYes) return;
  const DocumentJob job(CadStepName());
  const IVGShapeRange shapes = ActiveDocument().Selection();
  shapes.Rotate(*angle, shapes.RotationCentre());
}

void CadMirror() {
  if (!RequireSelection()) return;
  const std::optional<TPickShape> pick = PickShape();
  if (!pick) return;
  if (!pick->Picked()) Refuse("Cannot find mirror line at point.");
  if (!IsMirrorLine(pick->S)) Refuse("Select simple path with two nodes.");
  DocumentJob job(CadStepName(), kAboutCentre);
  const IVGSubPath line = pick->S.Curve().SubPaths()(1);
  const TNodeSimple first = line.FirstNode().Position(), last = line.LastNode().Position();
  const IVGShapeRange selection = ActiveDocument().Selection();
  if (selection.Box().Centre() == first) return;
  IVGShapeRange shapes;
  for (const IVGShape& shape : selection) {
    if (!LiesAlong(shape, first, last)) shapes.Add(shape);
  }
  if (shapes.Count() == 0) return job.TakeBack();
  AddMirrorImage(shapes, first, last);
}

void IsometricLeft() { Project(kIsometricAngle, -kIsometricAngle); }
void IsometricTop() { Project(-kIsometricAngle, -kIsometricAngle); }
void IsometricRight() { Project(-kIsometricAngle, kIsometricAngle); }

}  // namespace cad
