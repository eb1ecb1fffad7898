// A drawing to try effects on, and measures of what they leave in it.
#pragma once

#include <string>
#include <vector>

#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace effects {

using Lines = std::vector<std::string>;

class Scene : public ToolRun {
 public:
  void Draw(const std::string& name, const std::string& path);  // "M 0 0 L 0 10 L 10 0 Z"
  void DrawBox(const std::string& name, double left, double bottom, double right, double top);
  void Perform(const std::string& steps);

  // The shapes that lie directly on the layer count from 1, front to back.
  int Count();
  Lines Names();
  CurveData Curve(int index);  // of a group: the paths of all its members
  TRectDbl Box(int index);
};

double AreaOf(const CurveData& curve);  // without its holes
void ExpectBox(const TRectDbl& box, double left, double bottom, double right, double top);

}  // namespace effects
