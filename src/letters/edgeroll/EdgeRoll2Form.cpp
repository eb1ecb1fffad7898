// The panel of the older edge roll, which stays open beside the drawing.
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "letters/edgeroll/EdgeRoll2.h"
#include "letters/Strokes.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace letters::older {

void StartSmoothedEdgeRoll();  // EdgeRoll2018Form.cpp

namespace {

// A strip with its depth and overlap, its two places at the face, and a flange. The letters D, N, a
// and b are drawn as lines.
constexpr const char* kExplanation =
    "<path d='M34 14h170v40H34zM84 14v40M144 14v40'/><path class='new' d='M204 14h30v40h-30'/>"
    "<path stroke-width='1' d='M26 14v40M23 14h6M23 54h6M8 28v12h3a6 6 0 0 0 0-12z"
    "M215 40V28l8 12V28'/>"
    "<path d='M20 78h90v8H20zM148 78h74v8h-74z'/>"
    "<path class='new' d='M20 86v36h8V86M102 86v36h8V86M140 78v44h8V78zM222 78v44h8V78z'/>"
    "<path stroke-width='1' d='M69 102v10M69 107a4 4 0 1 0 0 .1M181 97v15M181 107a4 4 0 1 1 0 .1'/>"
    "<path d='M20 144h210v30H20zM90 144v30M160 144v30'/>"
    "<path class='new' d='M20 174l14 14h42l14-14 14 14h42l14-14 14 14h42l14-14'/>";

}  // namespace

class TEdgeRoll2Fm : public TForm {
 public:
  TEdgeRoll2Fm() : TForm("Edge roll", {.keepsPlace = true, .enterApplies = false}) {
    QTabWidget* pages = Pages("PageControl1");
    AddOptions(Page(pages, "Options"));
    AddTools(Page(pages, "Tools"));
    Action("Button4", "Apply", [this] { Apply(); });
    Buttons(Close);
  }

 private:
  void AddOptions(Rows page) {
    Rows main = page.Group("Main");
    const Controls sizes{
        main.Length("MainOverlap", "Overlap (N)", &roll_.Overlap, {0, 1000}),
        main.Number("MainTHAngle", "Min. angle to process", &roll_.THAngle, {5, 180}),
        main.Length("MainDepth", "Depth (D)", &roll_.Depth, {0.1, 1000})};
    auto* rectangles = main.Check("MainDrawRect", "Draw rectangles", &roll_.DrawRectangles);
    main.Choice("Features", {.title = "Features"},
                {"None", "Use material thickness", "Create flange", "Create smoothed edge (new)"},
                &roll_.Features);
    Rows material = page.Group("Material");
    material.Length("MaterialThickness", "Material thickness", &roll_.MaterialThickness,
                    {0.1, 300});
    material.Radio("MaterialMethod1", "Under face (a)", &roll_.MaterialMethod,
                   StripPlace::kUnderFace);
    material.Radio("MaterialMethod2", "Around face (b)", &roll_.MaterialMethod,
                   StripPlace::kAroundFace);
    Rows flange = page.Group("Flange");
    flange.Choice("FlangeDirection", "Direction", {"Bottom", "Top", "Both directions"},
                  &roll_.FlangeDirection);
    flange.Length("FlangeDepth", "Depth", &roll_.FlangeDepth, {0, 1000});
    flange.Whole("FlangeIncreaseAngle", "Increase angle", &roll_.FlangeIncreaseAngle, {0, 25});
    flange.Length("FlangeTolerance", "Tolerance", &roll_.FlangeTolerance, {0.5, 50});
    page.Choice("LegendCB", "Legend", {"Over right", "Over right and in edge"}, &roll_.Legend);

    EnableWhen(sizes, [this] { return roll_.Features != Feature::kSmoothedEdge; });
    EnableWhen(rectangles, [this] { return roll_.Features <= Feature::kMaterialThickness; });
    EnableWhen({material}, [this] { return roll_.UseMaterialThickness(); });
    EnableWhen({flange}, [this] { return roll_.CreateFlange(); });
  }

  void AddTools(Rows page) {
    const auto add = [&](const char* name, const char* caption, const char* sketch, auto action) {
      page.Button(name, caption, Sketch(sketch), [action] {
        if (RequireSelection()) action();
      });
    };
    add("Button2", "Set first point",
        "<path d='M7 7h19v19H7z'/><circle class='new' cx='7' cy='7' r='4'/>", SetFirstPoint);
    add("Button1", "Change curve direction",
        "<path d='M4 10h24m-6-5 6 5-6 5'/><path class='new' d='M28 22H4m6-5-6 5 6 5'/>",
        ChangeCurveDirection);
    add("Button3", "Show curve direction",
        "<path d='M5 9v18h20V15'/><path class='new' d='M5 9h22m-6-5 6 5-6 5'/>",
        ShowCurveDirection);
    ecUnits = page.Units("ecUnits", {"mm", "M", "inch"}, 1);
    page.Image("Image1", Sketch(kExplanation, {250, 200}), {250, 200});
  }

  void Apply() {
    if (roll_.Features == Feature::kSmoothedEdge) return StartSmoothedEdgeRoll();
    if (!RequireSelection()) return;
    roll_.Units = static_cast<flat::LegendUnit>(ecUnits->currentIndex());
    EdgeRoll2Report report;
    RunInWaitForm({.title = "Edge roll", .bar = true, .stop = "Stop."},
                  [&](Progress& progress) { report = ApplyEdgeRoll2(roll_, progress); });
    if (report.outlinesCross) ShowMessage(MessageKind::kWarning, TranslateText(kOutlinesCross));
    if (report.withoutStrip == 0) return;
    ShowMessage(MessageKind::kWarning,
                TranslateText("Outlines that are open or too narrow got no strip:") + " " +
                    std::to_string(report.withoutStrip));
  }

  TEdgeRoll2Parameters roll_;
  UnitList* ecUnits;
};

void StartEdgeRollPanel(int) { OpenSingle<TEdgeRoll2Fm>(); }

}  // namespace letters::older
