// Makes letters through the drawing, and simple figures by hand.
#include "Figures.h"

#include "bridge/Selection.h"
#include "desk/ToolRun.h"

namespace centerline {

std::vector<TZelkOneCurve> LettersOf(std::string_view font) {
  constexpr double kPoints = 400;
  std::vector<TZelkOneCurve> letters;
  ToolRun run;
  run.Do([&] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    // The letters come out in the order of kLetters, and the tests rely on that when they look up
    // a letter by its index there.
    for (const char letter : kLetters) {
      letters.push_back(
          CreateCurveFromShape(layer.CreateText(0, 0, std::string(1, letter), font, kPoints)));
      letters.back().ApproximateCurve();
    }
  });
  return letters;
}

TZelkOneCurve Polygon(TNodeSimpleArr corners) {
  // Repeating the first corner closes the polygon. At least one corner is needed, as front() of an
  // empty array is undefined.
  corners.push_back(corners.front());
  TZelkOneCurve polygon;
  polygon.AddPolyLineFromNodesArray(corners);
  polygon.ApproximateCurve();
  return polygon;
}

// The outer circle is always path 0 and the inner one path 1.
TZelkOneCurve Ring(TNodeSimple centre, double outer, double inner) {
  TZelkOneCurve ring;
  ring.AddPathCircle(centre, outer);
  ring.AddPathCircle(centre, inner);
  return ring;
}

}  // namespace centerline
