// A drawing in which the tests of the clean-up tools draw, work and measure.
#pragma once

#include <numeric>
#include <random>
#include <set>

#include "base/Progress.h"
#include "cad/CadTest.h"
#include "curves/Areas.h"
#include "curves/ModelData.h"
#include "curves/Winding.h"

namespace cleanup {

using cad::ExpectNear;
using cad::Rough;
using cad::Texts;

inline std::string BoxText(double left, double bottom, double right, double top) {
  return TextOf(DataOf(TZelkOnePath::CreatePathRectangle({left, top, right, bottom}))) + " ";
}

// What the curve fills, without its holes. Its paths must not cross.
inline double AreaOf(const CurveData& curve) {
  const TZelkOneCurve typed = ModelOf(curve);
  double sum = 0;
  for (std::size_t p = 0; p < curve.paths.size(); ++p) {
    double area = 0;
    for (int i = 0; i < curve.paths[p].SegmentCount(); ++i)
      area += AreaSweptBy(SegmentOf(curve.paths[p], i), {});
    sum += typed.Path[p].Type_ * std::abs(area);
  }
  return sum;
}

// Lines and cubics between the points of a small grid, so that many cross, touch and overlap.
inline CurveData Scribble(std::mt19937& random, int paths, int segments, int grid) {
  const auto point = [&] {
    return TNodeSimple{static_cast<double>(random() % grid), static_cast<double>(random() % grid)} *
           10;
  };
  CurveData curve;
  for (int path = 0; path < paths; ++path) {
    AddSubPath(curve, point());
    for (int i = 0; i < segments; ++i) {
      const TNodeSimple start = curve.paths.back().nodes.back().position, end = point();
      const TNodeSimple bulge{(end - start).Y * 0.2, (start - end).X * 0.2};
      if (random() % 4 == 0)
        AppendCurve(curve, path, end, Between(start, end, 0.3) + bulge,
                    Between(start, end, 0.7) + bulge);
      else
        AppendLine(curve, path, end);
    }
    SetClosed(curve, path, random() % 2 == 0);
  }
  DropEmptyPaths(curve);
  return curve;
}

class CleanupTest : public cad::CadTest {
 protected:
  void DrawRectangle(const std::string& name, double left, double bottom, double right,
                     double top) {
    run.Do([&] {
      const IVGShape shape =
          ActiveDocument().ActiveLayer().CreateRectangle(left, bottom, right, top);
      shape.SetName(name);
      shape.AddToSelection();
    });
  }

  // The work gets the shape of this name on the active layer.
  void With(const std::string& name, const std::function<void(IVGShape)>& work) {
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().ActiveLayer().Shapes().AllShapes()) {
        if (shape.Name() == name) return work(shape);
      }
      ADD_FAILURE() << "There is no shape " << name;
    });
  }

  TRectDbl Box(const std::string& name) {
    TRectDbl box;
    With(name, [&](IVGShape shape) { box = shape.Box(); });
    return box;
  }

  // The names in the order of the alphabet, without anything between them.
  std::string Selected() {
    std::multiset<std::string> names;
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().SelectionOnAllPages())
        names.insert(shape.Name());
    });
    return std::accumulate(names.begin(), names.end(), std::string());
  }

  // The outlines of real letters, with holes and curves.
  CurveData Letters() {
    CurveData letters;
    run.Do([&] {
      const IVGShape text =
          ActiveDocument().ActiveLayer().CreateText(0, 0, "BOg8%i", "DejaVu Sans", 300);
      letters = *text.DisplayCurve().Data();
      text.Delete();
    });
    return letters;
  }

  Progress unseen;
};

}  // namespace cleanup
