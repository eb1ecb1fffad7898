// A drawing in which the tests of the CAD tools draw, work and measure.
#pragma once

#include <gtest/gtest.h>

#include <map>

#include "curves/CurveMeasure.h"
#include "curves/CurveText.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "drawing/binding/HostTest.h"

namespace cad {

using Texts = std::vector<std::string>;

inline const std::string kSquare = "M 0 0 L 100 0 L 100 100 L 0 100 Z";
inline const std::string kHole = " M 20 20 L 50 20 L 50 50 L 20 50 Z";
inline const std::string kLetterL = "M 0 0 L 100 0 L 100 40 L 40 40 L 40 100 L 0 100 Z";

inline void ExpectNear(TNodeSimple found, TNodeSimple wanted, double tolerance = 1e-6) {
  EXPECT_LE(Distance(found, wanted), tolerance) << found.X << " " << found.Y;
}

inline void ExpectNear(const TRectDbl& found, const TRectDbl& wanted, double tolerance = 1e-6) {
  ExpectNear(TNodeSimple{found.Left, found.Top}, {wanted.Left, wanted.Top}, tolerance);
  ExpectNear(TNodeSimple{found.Right, found.Bottom}, {wanted.Right, wanted.Bottom}, tolerance);
}

// The curve as text, to a thousandth of a millimetre.
inline std::string Rough(const CurveData& curve) {
  return TextOf(Mapped(curve, [](TNodeSimple point) {
    return TNodeSimple{std::round(point.X * 1000) / 1000, std::round(point.Y * 1000) / 1000};
  }));
}

class CadTest : public testing::Test {
 protected:
  // The new curve joins the selection.
  void Draw(const std::string& text, const std::string& name = "part") {
    run.Do([&] {
      CurveData curve = CurveOf(text);
      for (CurvePath& path : curve.paths) FindSmoothNodes(path);
      const IVGShape shape = ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(curve));
      shape.SetName(name);
      shape.AddToSelection();
    });
  }

  void Perform(const std::string& steps) { PerformSteps(run, steps); }

  // The outline of each shape on the active layer, front to back.
  std::vector<CurveData> Curves() {
    std::vector<CurveData> curves;
    run.Do([&] {
      for (const IVGShape& shape : ActiveDocument().ActiveLayer().Shapes())
        curves.push_back(*shape.DisplayCurve().Data());
    });
    return curves;
  }

  Texts Drawn() {
    Texts texts;
    for (const CurveData& curve : Curves()) texts.push_back(Rough(curve));
    return texts;
  }

  // The names of the shapes on the open page, front to back. Groups stand for their members.
  std::string Stack() {
    std::string names;
    run.Do([&] {
      for (const IVGLayer& layer : ActiveDocument().ActivePage().Layers()) {
        for (const IVGShape& shape : layer.Shapes().AllShapes())
          if (shape.Type() != VGShapeType::Group) names += shape.Name() + " ";
      }
    });
    return names;
  }

  // What the texts of the active page say and where they stand.
  std::multimap<std::string, TRectDbl> Captions() {
    std::multimap<std::string, TRectDbl> captions;
    run.Do([&] {
      for (const IVGLayer& layer : ActiveDocument().ActivePage().Layers()) {
        for (const IVGShape& shape : layer.Shapes().AllShapes()) {
          if (shape.Type() == VGShapeType::Text) captions.emplace(shape.Text(), shape.Box());
        }
      }
    });
    return captions;
  }

  TRectDbl BoxOfCaption(const std::string& text) {
    const auto captions = Captions();
    const auto found = captions.find(text);
    if (found != captions.end()) return found->second;
    ADD_FAILURE() << "There is no text " << text;
    return {};
  }

  ToolRun run;
};

}  // namespace cad
