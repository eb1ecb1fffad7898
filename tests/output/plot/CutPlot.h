// The cut/plot tool on a small drawing, with a spooler that keeps what it is sent.
#pragma once

#include <gtest/gtest.h>

#include <utility>

#include "ScratchFolder.h"
#include "base/System.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"
#include "output/plot/Parameters.h"

namespace output {

using Texts = std::vector<std::string>;

class CutPlot : public testing::Test {
 protected:
  CutPlot() {
    System().printerNames = [this] { return printers; };
    System().printRaw = [this](auto printer, auto job, std::string_view bytes) {
      if (!refusal.empty()) throw std::runtime_error(refusal);
      EXPECT_EQ(job, "ZelkJob ");
      queue = printer;
      sent.emplace_back(bytes);
    };
    System().startProgram = [this](const std::filesystem::path& program, const Texts& arguments) {
      started = arguments;
      started.insert(started.begin(), program.filename().string());
    };
  }
  ~CutPlot() override { System() = usual_; }

  void AddRectangle(const TRectDbl& box, const IVGColor& fill) {
    run.Do([&] {
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      layer.CreateRectangle(box.Left, box.Top, box.Right, box.Bottom).Fill().SetColor(fill);
    });
    run.Select("all");
  }

  // Together they are 100 mm wide and 50 mm high.
  void DrawRedAndBlue() {
    AddRectangle({20, 60, 50, 10}, IVGColor::Rgb(255, 0, 0));
    AddRectangle({100, 30, 120, 20}, IVGColor::Rgb(0, 0, 255));
  }

  void Do(const std::string& steps) { PerformSteps(run, steps); }

  static void Write(std::string_view file, std::string_view bytes) {
    ScratchFolder::Write(file, bytes);
  }
  static std::string Stored(std::string_view file, const char* section, const char* key) {
    return IniReadString(file, section, key, "none");
  }

  ToolRun run;
  Texts printers{"Cutter", "Other"};
  std::string refusal;
  std::string queue;
  Texts sent;
  Texts started;  // the program and its arguments

 private:
  const SystemServices usual_ = System();
};

}  // namespace output
