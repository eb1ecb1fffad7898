// The window of the door panels: presets, a preview, and for each method its sizes beside a
// drawing.
#include "boxes/DoorPanel.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "ui/Form.h"
#include "ui/PresetList.h"
#include "ui/Preview.h"
#include "ui/Settings.h"
#include "ui/ToolIcon.h"

namespace boxes {

namespace {

constexpr Range kMargin{0, 10000};
constexpr QSize kSketchSize{240, 260};

// A dimension line with ticks at its ends, and its letter at `label`.
std::string Dimension(const char* letter, QPoint from, QPoint to, QPoint label) {
  return QString(
             "<path stroke-width='1' d='M%1 %2L%3 %4m-3 3l6 -6M%1 %2m-3 3l6 -6'/>"
             "<text x='%5' y='%6' font-size='15' font-family='sans-serif' text-anchor='middle' "
             "stroke='none' fill='currentColor'>%7</text>")
      .arg(from.x())
      .arg(from.y())
      .arg(to.x())
      .arg(to.y())
      .arg(label.x())
      .arg(label.y())
      .arg(letter)
      .toStdString();
}

// Every method has the margins a and b.
QIcon DoorSketch(const std::string& field, const std::string& moreDimensions = {}) {
  return Sketch("<path d='M10 10H230V250H10Z'/><path class='new' d='" + field + "'/>" +
                    Dimension("a", {10, 150}, {50, 150}, {30, 144}) +
                    Dimension("b", {120, 210}, {120, 250}, {131, 235}) + moreDimensions,
                kSketchSize);
}

TZelkOneCurve SampleOf(int method) {
  const DoorPanel door{.width = 260,
                       .height = 320,
                       .method = static_cast<DoorMethod>(method),
                       .arch = {40, 40, 35, 80, 25}};
  TZelkOneCurve sample;
  for (const TZelkOneShape& shape : BuildDoor(door).Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) sample.AddPath(path);
  }
  return sample;
}

}  // namespace

class TDoorPanels2020Fm : public TForm {
 public:
  TDoorPanels2020Fm() : TForm("Door panels") {
    Rows left = Column();
    preset_CB = left.Presets(
        "preset_CB", {.file = "TDoorPanels/Profiles.ini", .sorted = true, .names = {.save = "N1"}});
    auto* method = left.Choice(
        "Method", {.title = "Method", .boldTitle = true, .picture = 64, .sample = SampleOf},
        {"Method 1", "Method 2", "Method 3"}, &door_.method);
    Rows size = left.Group("Size");
    size.Length("DW", "Width", &door_.width, {1, 10000});
    size.Length("DH", "Height", &door_.height, {1, 10000});
    size.Button("Button3", "Get from document", [this] { TakeSizeOfSelection(); });
    PreviewImage = left.Fill("PreviewImage", new TZelkPreviewImage);
    left.Group("Options")
        .Units("ecUnits", {"mm", "M", "inch", "CM"}, 2)
        ->StoredIn(SettingsFile("TDoorPanels/Config.ini"), "Main");

    Rows right = Column();
    auto* pages = right.Pages("MethodPage");
    const Rows arch = AddArch(right.Page(pages, "Method 1"));
    const Rows inset = AddInset(right.Page(pages, "Method 2"));
    const Rows lines = AddLines(right.Page(pages, "Method 3"));
    InStep(method, pages);
    preset_CB->Hold({method, size, arch, inset, lines});
    Action("ButtonApply", "Apply", [this] {
      Loaded();
      preset_CB->Save();
    });
    Buttons(OK, Cancel);
  }

  void Loaded() override { PreviewImage->Show(BuildDoor(door_)); }

  bool Confirm() override {
    CreateShapeInDocument(BuildDoor(door_));
    return true;
  }

 private:
  Rows AddArch(Rows page) {
    page.Image("Image1",
               DoorSketch("M50 210V80H80C91 55 104 45 120 45C136 45 149 55 160 80H190V210Z",
                          Dimension("c", {120, 10}, {120, 45}, {131, 32}) +
                              Dimension("d", {178, 10}, {178, 80}, {189, 50}) +
                              Dimension("e", {50, 68}, {80, 68}, {65, 61})),
               kSketchSize);
    Rows rows = page.Group("Parameters");
    rows.Length("m1a", "a", &door_.arch.side, kMargin);
    rows.Length("m1b", "b", &door_.arch.bottom, kMargin);
    rows.Length("m1c", "c", &door_.arch.apex, kMargin);
    rows.Length("m1d", "d", &door_.arch.shoulder, kMargin);
    rows.Length("m1e", "e", &door_.arch.shoulderWidth, kMargin);
    return rows;
  }

  Rows AddInset(Rows page) {
    page.Image("Image2",
               DoorSketch("M50 180V80C67 80 80 67 80 50H160C160 67 173 80 190 80V180"
                          "C173 180 160 193 160 210H80C80 193 67 180 50 180Z",
                          Dimension("r", {50, 40}, {80, 40}, {65, 33})),
               kSketchSize);
    Rows rows = page.Group("Parameters");
    rows.Length("m2a", "a", &door_.inset.side, kMargin);
    rows.Length("m2b", "b", &door_.inset.end, kMargin);
    rows.Length("m2r", "r", &door_.inset.radius, kMargin);
    rows.Choice("m2corner", "Corner", {"inside", "outside", "line"}, &door_.inset.corner);
    return rows;
  }

  Rows AddLines(Rows page) {
    page.Image("Image3", DoorSketch("M10 50H230M10 210H230M50 10V250M190 10V250"), kSketchSize);
    Rows rows = page.Group("Parameters");
    rows.Length("m3a", "a", &door_.lines.side, kMargin);
    rows.Length("m3b", "b", &door_.lines.end, kMargin);
    return rows;
  }

  void TakeSizeOfSelection() {
    const auto size = SelectionSize();
    if (!size) return;
    door_.width = size->Width;
    door_.height = size->Height;
    ShowVariables();
  }

  DoorPanel door_;
  PresetList* preset_CB;
  TZelkPreviewImage* PreviewImage;
};

void StartDoorPanels(int) {
  if (RequireDocument()) TDoorPanels2020Fm().Run();
}

}  // namespace boxes
