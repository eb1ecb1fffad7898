#include "bridge/HostState.h"
#include "cad/Launchers.h"
#include "cad/sheet/Draft.h"
#include "ui/Form.h"
#include "ui/Text.h"

namespace cad {

class TDraft2014Fm : public TForm {
 public:
  TDraft2014Fm() : TForm("Create draft") {
    auto page = Group("Page options");
    page.Choice("eBlOrient", "Page orientation", {"Portrait", "Landscape"}, &settings_.orientation);
    page.Choice("eBlCount", "Images count", {"One", "Two"}, &settings_.views);
    page.Whole("eBlDPI", "DPI", &settings_.dpi, {72, 1440});
    auto* images = Pages("PageControl1");
    AddBox(Page(images, "First image"), {"eBl1X", "eBl1Y", "ebl1w", "ebl1h"}, settings_.boxes[0]);
    AddBox(Page(images, "Second image"), {"ebl2x", "ebl2y", "ebl2w", "ebl2h"}, settings_.boxes[1]);

    auto options = Group("Options");
    options.Check("eBlSScale", "Use standard scales", &settings_.standardScales);
    options.Check("eBlRazm", "Paste sizes", &settings_.withSizes);
    options.Whole("eblDecimal", "Decimal", &settings_.format.decimals, {0, 3});
    auto blank = options.Row();
    blank.Check("eBlUseBlank", "Use blank", &settings_.useBlank);
    blank.Button("Button1", "Browse", [this] { Browse(); });
    eBlFileName = options.Text("eBlFileName", {}, &settings_.blankFile);
    ecUnits = options.Units("ecUnits", {"mm", "M", "inch"}, 0);
    Buttons(OK.Named("Button3"), Close.Named("Button2"));
  }

  bool Confirm() override {
    settings_.format.unit = ecUnits->Unit();
    CreateDraft(settings_);
    return true;
  }

 private:
  static void AddBox(Rows rows, const std::array<const char*, 4>& names, ViewBox& box) {
    rows.Length(names[0], "Left", &box.left, {0, 1000});
    rows.Length(names[1], "Bottom", &box.bottom, {0, 1000});
    rows.Length(names[2], "Width", &box.width, {0, 1000});
    rows.Length(names[3], "Height", &box.height, {0, 1000});
  }

  void Browse() {
    const std::vector<std::string> files = AskOpen("OpenDialog1", {});
    if (!files.empty()) eBlFileName->setText(FromUtf8(files.front()));
  }

  DraftSettings settings_;
  QLineEdit* eBlFileName;
  UnitList* ecUnits;
};

void StartCreateDraft() {
  if (RequireSelection()) TDraft2014Fm().Run();
}

}  // namespace cad
