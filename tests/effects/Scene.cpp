/*
 * Puts the test drawing together and reads it back through the document, so that tests can name
 * shapes, run a line of steps and measure the result. Each access goes through Do, and results are
 * copied into locals there before they are returned. The two free functions measure and compare
 * what was read.
 */
#include "effects/Scene.h"

#include <gtest/gtest.h>

#include "curves/CurveText.h"
#include "desk/Steps.h"

namespace effects {

namespace {

IVGShapeRange Drawn() { return ActiveDocument().ActiveLayer().Shapes(); }

}  // namespace

void Scene::Draw(const std::string& name, const std::string& path) {
  Do([&] {
    ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(CurveOf(path))).SetName(name);
  });
}

void Scene::DrawBox(const std::string& name, double left, double bottom, double right, double top) {
  TZelkOneCurve box;
  box.AddPathRectangle({left, bottom}, {right, top});
  // The rectangle is turned into text and handed to Draw, so boxes and free paths are created in
  // one way.
  Draw(name, TextOf(DataOf(box)));
}

void Scene::Perform(const std::string& steps) { PerformSteps(*this, steps); }

int Scene::Count() { return static_cast<int>(Names().size()); }

Lines Scene::Names() {
  Lines names;
  Do([&] {
    for (const IVGShape& shape : Drawn()) names.push_back(shape.Name());
  });
  return names;
}

CurveData Scene::Curve(int index) {
  CurveData curve;
  Do([&] { curve = Drawn().Shape(index).DisplayCurve().View(); });
  return curve;
}

TRectDbl Scene::Box(int index) {
  TRectDbl box;
  Do([&] { box = Drawn().Shape(index).Box(); });
  return box;
}

double AreaOf(const CurveData& curve) {
  double area = 0;
  // The sign comes from Type_ and the size from the absolute area, so the direction in which a
  // path was drawn has no influence.
  for (const TZelkOnePath& path : ModelOf(curve).Path) area += path.Type_ * std::abs(path.Area());
  return area;
}

void ExpectBox(const TRectDbl& box, double left, double bottom, double right, double top) {
  EXPECT_NEAR(box.Left, left, 0.001);
  EXPECT_NEAR(box.Bottom, bottom, 0.001);
  EXPECT_NEAR(box.Right, right, 0.001);
  EXPECT_NEAR(box.Top, top, 0.001);
}

}  // namespace effects
