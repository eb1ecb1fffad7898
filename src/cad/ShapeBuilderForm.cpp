#include "bridge/HostState.h"
#include "cad/Common.h"
#include "cad/Launchers.h"
#include "cad/ShapeBuilder.h"
#include "ui/Form.h"
#include "ui/UnattendedStep.h"
#include "ui/WaitForm.h"

namespace cad {

class TCAD2022BuilderFm : public TForm {
 public:
  TCAD2022BuilderFm() : TForm("Create shapes", {.saveOn = SaveOn::kOk, .size = {440, 340}}) {
    PageControl1 = Pages("PageControl1");
    auto cone = Page(PageControl1, "Cone", "TabSheet1").Group("Options");
    cone.Length("ConeR1", "R1", &cone_.radius1, {0, 10000});
    cone.Length("ConeR2", "r2", &cone_.radius2, {0, 10000});
    cone.Length("ConeH", "H", &cone_.height, {0, 10000});

    auto rectangles = Page(PageControl1, "Rectangles", "TabSheet2");
    rectangles.Note("Width/Height/Count/Color/Caption");
    rectangles.Memo("RectMemo", {}, &rectangles_.text, {.code = true});
    rectangles.Check("RectGroup", "Group", &rectangles_.group);

    auto circles = Page(PageControl1, "Circle", "TabSheet3");
    circles.Note("Diameter/Count/Color/Caption");
    circles.Memo("CircleMemo", {}, &circles_.text, {.code = true});
    circles.Check("CircleGroup", "Group", &circles_.group);

    ecUnits = Units("ecUnits", {"mm", "M", "inch", "cm"}, 1);
    Buttons(OK.Named("Button2"), Cancel.Named("Button1"));
  }

  bool Confirm() override {
    const int page = PageControl1->currentIndex();
    if (page > 0) return Create(page == 1 ? rectangles_ : circles_);
    CreateConeDevelopment(cone_);
    return true;
  }

 private:
  struct List {
    ListedKind kind;
    std::string text;
    bool group = false;
  };

  bool Create(const List& list) {
    if (list.text.empty()) return true;
    // Steps without a person mean "1,200" as it is read.
    if (!UnattendedStep::PressesButton()) RequirePlainNumbers(list.text, list.kind);
    const auto lines = ReadShapeLines(list.text, list.kind, ecUnits->Unit().millimetres);
    if (!AgreesToCount(CountOf(lines))) return false;
    return RunStoppable("Create shapes", [&](Progress& progress) {
      CreateShapesFromLines(list.kind, lines, list.group, progress);
    });
  }

  Cone cone_;
  List rectangles_{ListedKind::kRectangles,
                   "100\t200\t1\t255\tCaption1\n200\t300\t2\t65025\tCaption2"};
  List circles_{ListedKind::kCircles, "200\t1\t255\tCaption1\n300\t2\t65025\tCaption2"};
  QTabWidget* PageControl1;
  UnitList* ecUnits;
};

void RunShapeBuilder() {
  if (RequireDocument()) TCAD2022BuilderFm().Run();
}

}  // namespace cad
