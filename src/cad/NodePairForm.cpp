#include <QTextEdit>

#include "base/Numbers.h"
#include "base/Translate.h"
#include "cad/Common.h"
#include "cad/Launchers.h"
#include "cad/NodePair.h"
#include "ui/Form.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace cad {

namespace {

constexpr QSize kDiagramSize{220, 120};
constexpr std::string_view kDiagram =
    "<path d='M30 95C35 35 90 12 170 20'/><path d='M26 91h8v8h-8zM166 16h8v8h-8z'/>"
    "<path class='new' stroke-width='1' d='M30 95 170 20V95zM75 95a45 45 0 0 0-5-21'/>"
    "<g stroke='none' fill='currentColor' font-family='sans-serif' font-size='13'>"
    "<text x='95' y='112'>dX</text><text x='177' y='62'>dY</text><text x='112' y='68'>C</text>"
    "<text x='52' y='32'>L</text><text x='80' y='88'>a°</text></g>";

std::string ReportText(double value) { return FixedText(value, 3); }

std::string PointText(TNodeSimple point) {
  return "( " + ReportText(point.X) + " , " + ReportText(point.Y) + " )";
}

}  // namespace

class TRER2014NodesFm : public TForm {
 public:
  TRER2014NodesFm() : TForm("CAD tools", {.saveOn = SaveOn::kNever, .enterApplies = false}) {
    Units = Status("Units");
    PageControl1 = Pages("PageControl1");
    auto information = Page(PageControl1, "Nodes info");
    information.Image("Image1", Sketch(kDiagram, kDiagramSize), kDiagramSize);
    report_ = information.Add("N_PanelNodeStatRichEdit", {}, new QTextEdit);
    report_->setReadOnly(true);
    report_->setFont(FixedWidthFont());
    information.Button("ButtonUpdateInfo", "Update", [this] { UpdateInfo(); });

    auto moving = Page(PageControl1, "Move nodes");
    moving.Number("N_PanelOffsetDX", "X offset", &numbers_.X, {}, 3);
    moving.Number("N_PanelOffsetDY", "Y offset", &numbers_.Y, {}, 3);
    moving.Radio("N_PanelOffsetOffset", "Reference position", &relative_, true);
    moving.Radio("N_PanelOffsetNewCoord", "New position", &relative_, false);
    moving.Button("Button2", "Apply", [this] { MoveSelectedNodes(numbers_, relative_); });
    Buttons(Close.Named("Button1"));
  }

  void Loaded() override { ShowUnits(); }

  void TurnTo(NodesPage page) {
    PageControl1->setCurrentIndex(static_cast<int>(page));
    if (page == NodesPage::kInformation) UpdateInfo();
  }

 private:
  void AddRichEditLine(std::string_view text, const QColor& color, QFont::Weight weight) {
    report_->moveCursor(QTextCursor::End);
    report_->setTextColor(color);
    report_->setFontWeight(weight);
    report_->insertPlainText((report_->document()->isEmpty() ? "" : "\n") + FromUtf8(text));
  }

  void UpdateInfo() {
    const QColor ink = palette().text().color();
    report_->clear();
    AddRichEditLine(TranslateText("Two nodes info") + "\n", ink, QFont::Bold);
    const std::optional<TwoNodesInfo> info = ComputeTwoNodesInfo();
    if (!info) {
      return AddRichEditLine(TranslateText("Select two neighboring nodes."), WarningColor(),
                             QFont::Normal);
    }
    for (const std::string& line :
         {"dX = " + ReportText(info->dX), "dY = " + ReportText(info->dY),
          "a  = " + ReportText(info->angle), "C  = " + ReportText(info->chord),
          "L  = " + ReportText(info->length), std::string(), "N1 " + PointText(info->first),
          "N2 " + PointText(info->second)}) {
      AddRichEditLine(line, ink, QFont::Normal);
    }
  }

  // The user may have opened another drawing before coming back to this window.
  void changeEvent(QEvent* event) override {
    TForm::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) ShowUnits();
  }

  void ShowUnits() {
    const std::string_view unit = RulerUnitName();
    Units->Show(unit.empty() ? "" : TranslateText("Units") + ": " + std::string(unit));
    Units->setHidden(unit.empty());
  }

  TNodeSimple numbers_;
  bool relative_ = true;
  TextLabel* Units;
  QTabWidget* PageControl1;
  QTextEdit* report_;
};

void ShowNodesTool(NodesPage page) { OpenKept<TRER2014NodesFm>().TurnTo(page); }

}  // namespace cad
