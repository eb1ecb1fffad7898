// The panel that replaces shapes. It stays open beside the drawing.
#include <QTabWidget>

#include "bridge/HostState.h"
#include "bridge/OwnStep.h"
#include "cleanup/Replace.h"
#include "host/IVGDocument.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace cleanup {

namespace {

// The masters outlive the panel.
IVGShape ReplaceMaster;
IVGShapeRange ReplaceMasters;

}  // namespace

class TReplaceFm : public TForm {
 public:
  TReplaceFm() : TForm("Replace", {.saveOn = SaveOn::kNever, .keepsPlace = true}) {
    QTabWidget* pages = Pages("MethodPage");
    pages->setUsesScrollButtons(false);  // The window is then wide enough for both tabs.
    auto single = Page(pages, "Single shape");
    single.Button("SpeedButton2", "Set master-shape", [] {
      if (RequireSelection({.most = 1, .text = texts::kSelectOneShape}))
        ReplaceMaster = ActiveDocument().Selection().Shape(1);
    });
    single.Button("SpeedButton3", "Replace with master-shape", [this] {
      Replace([this](Progress& bar) { ReplaceBySingleMaster(ReplaceMaster, turnsOne_, bar); });
    });
    single.Check("PreserveAngle", "Preserve angle", &turnsOne_);

    auto multiple = Page(pages, "Multiple shapes");
    multiple.Button("SpeedButton4", "Set master-shape", [] {
      if (RequireSelection()) ReplaceMasters = ActiveDocument().Selection();
    });
    multiple.Button("SpeedButton1", "Replace with master-shape", [this] {
      Replace([this](Progress& bar) { ReplaceByMasterList(ReplaceMasters, turnsEach_, bar); });
    });
    multiple.Check("PreserveAngles", "Preserve angle", &turnsEach_);

    Action("UndoButton", "Undo", [this] { result_.TakeBack(); })->setIcon(Picture("Undo"));
    Buttons(Close.Named("ApplyButton"));
  }

 private:
  void Replace(const std::function<void(Progress&)>& work) {
    if (RunStoppable({}, work)) result_.Remember();
  }

  bool turnsOne_ = false, turnsEach_ = false;
  OwnStep result_;
};

void StartReplacePanel(int) { OpenSingle<TReplaceFm>(); }

}  // namespace cleanup
