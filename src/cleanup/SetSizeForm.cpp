#include "cleanup/SetSize.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"

namespace cleanup {

class TSetSize2014Fm : public TForm {
 public:
  TSetSize2014Fm() : TForm("Set size", {.keepsPlace = true}) {
    auto shapes = Group("Search shapes");
    shapes.Choice("T_RefPoint", "Reference position", {"Center", "Left", "Top", "Right", "Bottom"},
                  &fixed_);
    shapes.Radio("T_PanelSetSizeMax", "Maximum size", &rule_.source, SizeSource::kLargest);
    shapes.Radio("T_PanelSetSizeMin", "Minimum size", &rule_.source, SizeSource::kSmallest);
    shapes.Check("T_PanelLockRatio", "Lock ratio", &rule_.lockRatio);
    auto given = shapes.Row();
    auto* specified =
        given.Radio("T_PanelSetSizeSpec", "Specify size", &rule_.source, SizeSource::kGiven);
    auto* width = given.Length("SpecWidth", "Width", &rule_.given.width, {0.0001, 10000});
    auto* height = given.Length("SpecHeight", "Height", &rule_.given.height, {0.0001, 10000});
    ChooseWhenTyped({width, height}, specified);
    auto growth = shapes.Row();
    auto* grown =
        growth.Radio("T_PanelSetSizeDelta", "Specify size", &rule_.source, SizeSource::kOwn);
    auto* wider = growth.Length("SpecDX", "DX", &rule_.growth.width, {-10000, 10000});
    auto* higher = growth.Length("SpecDY", "DY", &rule_.growth.height, {-10000, 10000});
    ChooseWhenTyped({wider, higher}, grown);
    shapes.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    AddUpdate(shapes, "Button1", "Update only width", Sides::kWidth);
    AddUpdate(shapes, "Button2", "Update only height", Sides::kHeight);
    AddUpdate(shapes, "Button3", "Update size", Sides::kBoth);
    Buttons(Close);
  }

 private:
  void AddUpdate(Rows& rows, const char* name, const char* caption, Sides sides) {
    constexpr VGReferencePoint kFixed[] = {VGReferencePoint::Centre, VGReferencePoint::Left,
                                           VGReferencePoint::Top, VGReferencePoint::Right,
                                           VGReferencePoint::Bottom};
    rows.Button(name, caption, ToolIcon(41, static_cast<int>(sides)),
                [=, this] { SetSelectionSize(rule_, sides, kFixed[fixed_]); });
  }

  SizeRule rule_;
  int fixed_ = 0;
};

void StartSetSizePanel(int) { OpenKept<TSetSize2014Fm>(); }

}  // namespace cleanup
