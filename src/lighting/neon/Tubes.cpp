#include "lighting/neon/Tubes.h"

#include "bridge/WriteShapes.h"
#include "curves/CurveMeasure.h"

namespace lighting {

namespace {

IVGShape DrawNeonDoublebackBar(TNodeSimple end, TNodeSimple inwards, const IVGShape& tube,
                               const TNeonParameters& neon) {
  TZelkOneShape bar;
  bar.AddPath(TZelkOnePath::CreatePathRectangle(
      {end.X, end.Y + neon.TubeD, end.X + neon.BackLen, end.Y - neon.TubeD}));
  bar.Rotate(end, DirectionAngle({}, inwards));
  bar.ColorSet(PackColor({}), -1, 0);
  const IVGShape drawn = CreateShapeInDocument(bar).value();
  drawn.PlaceBehind(tube);
  return drawn;
}

}  // namespace

bool IsTube(const IVGShape& shape) {
  return shape.Type() == VGShapeType::Curve && shape.Name().starts_with(kTubeMarker);
}

void StyleTube(const IVGShape& tube, const TNeonParameters& neon) {
  tube.Fill().Remove();
  IVGOutline outline = tube.Outline();
  outline.SetWidth(neon.TubeD);
  outline.SetCap(VGCap::Round);
  outline.SetJoin(VGJoin::Round);
  tube.SetName(kTubeMarker);
  if (!neon.HostColor)
    outline.SetColor(IVGColor::Rgb(neon.Color.red, neon.Color.green, neon.Color.blue));
}

IVGShapeRange DrawNeonDoublebacks(const IVGShape& tube, const TNeonParameters& neon) {
  IVGShapeRange bars;
  if (neon.BackLen <= 0) return bars;
  const CurveRef curve = tube.Curve().Data();
  for (const CurvePath& path : curve->paths) {
    if (path.closed) continue;
    const Bezier first = SegmentOf(path, 0), last = SegmentOf(path, path.SegmentCount() - 1);
    bars.Add(DrawNeonDoublebackBar(first.start, DirectionOf(first, 0), tube, neon));
    bars.Add(DrawNeonDoublebackBar(last.end, DirectionOf(last, 1) * -1, tube, neon));
  }
  return bars;
}

}  // namespace lighting
