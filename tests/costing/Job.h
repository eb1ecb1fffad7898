// A small job to quote for: a red plate of 200 x 100 mm, and a blue frame of 100 x 100 mm round a
// hole of 50 x 50 mm.
#pragma once

#include <string>
#include <vector>

#include "ScratchFolder.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace costing {

using Lines = std::vector<std::string>;

class Job : public ToolRun {
 public:
  Job() {
    Do([] {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      const IVGShape plate = layer.CreateRectangle(0, 0, 200, 100);
      plate.SetName("plate");
      plate.Fill().SetColor(IVGColor::Rgb(255, 0, 0).Named("Red"));
      const IVGShape frame = IVGShapeRange({layer.CreateRectangle(300, 0, 400, 100),
                                            layer.CreateRectangle(325, 25, 375, 75)})
                                 .Combine();
      frame.SetName("frame");
      frame.Fill().SetColor(IVGColor::Rgb(0, 0, 255).Named("Blue"));
    });
    Select("frame,plate");
  }

  void Perform(std::string_view steps) { PerformSteps(*this, steps); }
  double Number(std::string_view control) { return std::stod(Get(control)); }

  // Files below the settings folder.
  static std::filesystem::path Path(const std::string& file) { return ProductPath(kFolder + file); }
  static std::string Read(const std::string& file) { return ScratchFolder::Read(kFolder + file); }
  static void Write(const std::string& file, std::string_view bytes) {
    ScratchFolder::Write(kFolder + file, bytes);
  }

 private:
  static constexpr const char* kFolder = "C:/Zelk/Zelk/ini/";
};

}  // namespace costing
