/*
 * Draws the paths of a route as separate curves in cutting order, collects them in one group and
 * selects it. Each curve has the colour of its path and the name of its shape. The originals are
 * deleted only once all curves are made.
 */
#include "output/route/RouteDrawing.h"

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"

namespace output {

bool WriteRoute(const Route& route, bool leaveOriginal, Progress& progress) {
  constexpr double kWidthsAside = 1.2;
  DocumentJob job;
  const IVGShapeRange originals = ActiveDocument().Selection();
  IVGShapeRange written;
  double done = 0;
  for (const int index : route.RouteOrder) {
    if (!progress.Step(done++ / route.RouteShapes.ShapeCount())) {
      job.TakeBack();
      return false;
    }
    const TZelkOneShape& shape = route.RouteShapes.Shape[index];
    for (const TZelkOnePath& path : shape.Curve.Path) {
      TZelkOneShape single;
      single.Color = path.Color;
      single.AddPath(path);
      const auto curve = CreateShapeInDocument(single);
      if (!curve) continue;  // The path has no length.
      curve->SetName(shape.Name);
      written.Add(*curve);
    }
  }
  if (written.Count() == 0) Refuse(texts::kCannotProcess);
  const IVGShape group = written.Group();
  // A group 100 wide moves by 120 and so leaves a gap of 20 beside its old place.
  if (leaveOriginal)
    group.Move(kWidthsAside * group.Box().Width(), 0);
  else
    originals.Delete();
  IVGShapeRange({group}).Select();
  return true;
}

}  // namespace output
