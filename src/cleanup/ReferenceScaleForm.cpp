// Scales a drawing by one length in it that is known.
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/LineWidths.h"
#include "host/IVGDocument.h"
#include "ui/Form.h"

namespace cleanup {

class TRefScaleFm : public TForm {
 public:
  TRefScaleFm() : TForm("Reference scale", {.keepsPlace = true, .enterApplies = false}) {
    auto options = Group("Options");
    AddLength(options, "OVal", "Original size", &drawn_, "OUnits");
    AddLength(options, "NVal", "New size", &real_, "NUnits");
    RScale = options.Number("RScale", "Scale, %", 0);
    RScale->setEnabled(false);
    RScale->setButtonSymbols(QAbstractSpinBox::NoButtons);
    Action("Button1", "Apply", [this] { Apply(); });
  }

  void ValuesChanged() override { RScale->SetValue(100 * Factor()); }

 private:
  static void AddLength(Rows& rows, const char* name, const char* caption, double* length,
                        const char* units) {
    auto row = rows.Row();
    auto* edit = row.Length(name, caption, length, {0, 1000000});
    row.Add(units, {}, new UnitList({"mm", "inch", "cm"}, 2))->For(edit);
  }

  double Factor() const { return drawn_ == 0 ? 0 : real_ / drawn_; }

  void Apply() {
    if (Factor() == 0 || !RequireSelection() || Factor() == 1) return;
    const DocumentJob job(UndoName(48));
    const IVGShapeRange shapes = ActiveDocument().Selection();
    shapes.Scale(Factor(), Factor());
    if (HoldPicture(shapes)) ScaleOutlines(shapes, Factor());
  }

  double drawn_ = 0, real_ = 0;
  TZelkSpinEdit* RScale;
};

void StartReferenceScale(int) { OpenSingle<TRefScaleFm>(); }

}  // namespace cleanup
