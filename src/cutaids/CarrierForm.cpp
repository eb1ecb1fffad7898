// The window of the carriers. Its open page decides which offsets count.
#include "bridge/HostState.h"
#include "cutaids/Carrier.h"
#include "host/IVGDocument.h"
#include "ui/Form.h"
#include "ui/Settings.h"
#include "ui/TypedChoice.h"

namespace cutaids {

class TBoundBoxFm : public TForm {
 public:
  TBoundBoxFm() : TForm("Create carrier") {
    auto* method =
        Choice("FMethod", {.title = "Method"}, {"Rectangle", "Corners", "Frame"}, &carrier_.method);
    PageControl1 = Pages("PageControl1");
    Rows even = Page(PageControl1, "Method 1");
    even.Length("FGapX", "Offset DX", &offset_.X, kSize);
    even.Length("FGapY", "Offset DY", &offset_.Y, kSize);
    Rows each = Page(PageControl1, "Method 2");
    each.Length("FGapBottom", "Bottom", &carrier_.offset.bottom, kSize);
    each.Length("FGapRight", "Right", &carrier_.offset.right, kSize);
    each.Length("FGapTop", "Top", &carrier_.offset.top, kSize);
    each.Length("FGapLeft", "Left", &carrier_.offset.left, kSize);

    Rows options = Group("Options");
    merge_ = options.Check("RemoveInters", "Remove intersections", &carrier_.merge);
    TypedChoice::KeepByHand(merge_);
    strokes_ = options.Check("Strokes", "Strokes", &carrier_.withStrokes);
    for (TZelkSpinEdit* length :
         {options.Length("StrokesLeft", "Left", &carrier_.strokes.left, kSize),
          options.Length("StrokesTop", "Top", &carrier_.strokes.top, kSize),
          options.Length("StrokesRight", "Right", &carrier_.strokes.right, kSize),
          options.Length("StrokesBottom", "Bottom", &carrier_.strokes.bottom, kSize)}) {
      // Carriers that may become one have no strokes. Several stay so, or they would overlap.
      new TypedChoice(length, merge_, [this](double) {
        const bool counts = isAlone_ && carrier_.method == CarrierMethod::kRectangle;
        return counts ? std::optional(false) : std::nullopt;
      });
      ChooseWhenTyped(length, strokes_);
    }
    auto* corner = options.Length("FSize", "Corner size", &carrier_.cornerSize, {1, 1000});
    auto* frame = options.Length("FFrameWidth", "Frame width", &carrier_.frameWidth, {0.001, 1000});
    options.Units("ecUnits", {"mm", "M", "inch", "cm"}, {2, 1, 0, 1});
    EnableWhen(strokes_, [this] { return carrier_.CanHaveStrokes(); });
    EnableWhen(corner, method, {static_cast<int>(CarrierMethod::kCorners)});
    EnableWhen(frame, method, {static_cast<int>(CarrierMethod::kFrame)});
    Buttons(OK.Named("Button1"));
  }

  // What strokes have unticked for one shape counts only for one, until a click says otherwise.
  void Loaded() override {
    if (isAlone_ || carrier_.merge == TickedByHand(merge_)) return;
    merge_->setChecked(true);
    SetStored(merge_, false);
    connect(merge_, &QCheckBox::toggled, this, [this] { SetStored(merge_, true); });
  }

  // Where only typing has made strokes possible, Tab still passes over their box, or the next
  // lengths would land one field too early.
  void ValuesChanged() override {
    strokes_->setFocusPolicy(TickedByHand(merge_) ? Qt::ClickFocus : Qt::StrongFocus);
  }

  bool Confirm() override {
    CarrierSettings carrier = carrier_;
    if (PageControl1->currentIndex() == 0)
      carrier.offset = {offset_.X, offset_.Y, offset_.X, offset_.Y};
    CreateCarriers(carrier);
    return true;
  }

 private:
  static constexpr Range kSize{0, 1000};
  CarrierSettings carrier_;
  TNodeSimple offset_;
  const bool isAlone_ = ActiveDocument().Selection().Count() == 1;
  QTabWidget* PageControl1;
  QCheckBox *merge_, *strokes_;
};

void StartCarrier(int) {
  if (RequireSelection({.kind = MessageKind::kWarning})) TBoundBoxFm().Run();
}

}  // namespace cutaids
