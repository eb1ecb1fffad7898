// A drawing to light, and what stands in it.
#pragma once

#include <QAbstractButton>
#include <string>
#include <vector>

#include "curves/CurveText.h"
#include "desk/FrontWindow.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace lighting {

using Lines = std::vector<std::string>;

class Sign : public ToolRun {
 public:
  void Perform(const std::string& steps) { PerformSteps(*this, steps); }

  // Presses a button as a person does.
  void Click(const char* button) {
    Do([=] { FrontWindow()->findChild<QAbstractButton*>(button)->click(); });
  }

  void Draw(const std::string& name, const std::string& path) {
    Do([&] {
      ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(CurveOf(path))).SetName(name);
    });
  }

  // The outlines of the shapes of this name that lie directly on a layer, front to back.
  std::vector<CurveData> Named(const std::string& name) {
    std::vector<CurveData> outlines;
    Do([&] {
      for (const IVGShape& shape : ActiveDocument().SelectableShapes()) {
        if (shape.Name() == name) outlines.push_back(*shape.DisplayCurve().Data());
      }
    });
    return outlines;
  }

  int Selected() {
    int count = 0;
    Do([&] { count = ActiveDocument().Selection().Count(); });
    return count;
  }

  // The capitals are about 500 mm high.
  CurveData Word(const std::string& text) {
    CurveData word;
    Do([&] {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      word = *layer.CreateText(0, 0, text, "DejaVu Sans", 1950).DisplayCurve().Data();
    });
    return word;
  }
};

}  // namespace lighting
