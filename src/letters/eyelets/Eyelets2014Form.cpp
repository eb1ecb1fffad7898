// The older window of the eyelets. Distances and counts follow each other while the user types.
#include "base/Rounding.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "letters/eyelets/EyeletPicturesForm.h"
#include "letters/eyelets/Eyelets2014.h"
#include "ui/ApplyForm.h"

namespace letters::older {

using namespace pictures;

class TEyelets2014Fm : public ApplyForm {
 public:
  TEyelets2014Fm() : ApplyForm("Eyelets", {.saveOn = SaveOn::kOk}) {
    Rows left = Column();
    auto* method =
        With({kOutside, kRollOver}, left.Choice("Method", {.title = "Method:", .picture = 44},
                                                {"Classic", "Roll over"}, &p_.method));
    Rows band = left.Group("Band size");
    auto* side = With({kOutside, kInside},
                      band.Choice("DirCB", {.picture = kSide}, {"Outside", "Inside"}, &p_.inside));
    auto* width = band.Length("DirWidth", "Band width", &p_.band, kLength);
    With({kNone, kSingleLine, kDoubleLine},
         band.Choice("BandCB", {.picture = kSide}, {"No band", "Single line", "Double line"},
                     &p_.lines));
    AddObject(left.Group("Object"));

    Rows layout = Column().Group("Layout");
    layout.Image("Image3", LayoutPicture(), kLayoutSize);
    PlDX = AddDistance(layout, "PlDX", "DX");
    PlDY = AddDistance(layout, "PlDY", "DY");
    auto* gap = layout.Length("PlGap", "Gap from edge", &p_.gap, kLength);
    PlCC = layout.Whole("PlCC", "Horizontal count", &p_.columns, {2, 10000});
    PlRC = layout.Whole("PlRC", "Vertical count", &p_.rows, {2, 10000});
    PlTC = layout.Whole("PlTC", "Total count", 1, {0, 40000})->OnlyShows();
    layout.Units("ecUnits", {"mm", "M", "inch"}, 0);

    On({method, side, width, gap}, [this] { Loaded(); });
    On(PlDX, [this] { CountFor(PlDX, PlCC, Span().X); });
    On(PlDY, [this] { CountFor(PlDY, PlRC, Span().Y); });
    On(PlCC, [this] { DistanceFor(PlCC, PlDX, Span().X); });
    On(PlRC, [this] { DistanceFor(PlRC, PlDY, Span().Y); });
    AddApply("Button3");
    Buttons(OK.Named("Button2"));
    AddCancel("Button1", AfterCancel::kClose);
    OkAppliesAgain = true;
  }

  void Loaded() override {
    CountFor(PlDX, PlCC, Span().X);
    CountFor(PlDY, PlRC, Span().Y);
  }

  void Work(Progress&) override { GenerateEyelets2014(EyeletSelection2014, p_); }

 private:
  static constexpr Range kLength{1, 10000};
  static constexpr QSize kLayoutSize{170, 110};

  static QIcon LayoutPicture() {
    return Sketch(
        "<path d='M4 4H166V106H4z'/><path class='new' stroke-width='8' d='M18 18h.1M85 18h.1M152 "
        "18h.1"
        "M18 92h.1M85 92h.1M152 92h.1'/><path stroke-width='1' d='M26 18H77M152 26V84'/>"
        "<g stroke='none' fill='currentColor' font-family='sans-serif' font-size='13'>"
        "<text x='42' y='34'>DX</text><text x='128' y='60'>DY</text></g>",
        kLayoutSize);
  }

  static TZelkSpinEdit* AddDistance(Rows& rows, const char* name, const char* caption) {
    Rows row = rows.Row();
    auto* distance = row.Length(name, caption, 200, kLength);
    row.Note("~");
    return distance;
  }

  void AddObject(Rows rows) {
    With({kEyelet, kCross, kEyeletAndCross},
         rows.Choice("ObjCB", {.picture = kSide}, {"Eyelet", "Cross", "Eyelet+cross"}, &p_.object));
    EnableWhen(rows.Length("ObjLD", "Eyelet size", &p_.diameter, kLength),
               [this] { return p_.object != EyeletObject::kCross; });
    EnableWhen(rows.Length("ObjCW", "Cross size", &p_.crossSize, kLength),
               [this] { return p_.object != EyeletObject::kEyelet; });
    rows.ColorNumber("mColor", "Color", &p_.color);
  }

  TNodeSimple Span() const { return CountedSpan(box_, p_); }

  void CountFor(const TZelkSpinEdit* distance, TZelkSpinEdit* count, double span) {
    Show(count, static_cast<double>(Round(span / distance->Value()) + 1));
  }
  void DistanceFor(const TZelkSpinEdit* count, TZelkSpinEdit* distance, double span) {
    Show(distance, span / (count->ValueInteger() - 1));
  }
  void Show(TZelkSpinEdit* field, double value) {
    Filling([&] {
      field->SetValue(value);
      PlTC->SetValue(static_cast<double>(EyeletPlaces(box_, p_).size()));
    });
  }

  const IVGShapeRange EyeletSelection2014 = ActiveDocument().Selection();
  const SelectionExtent size_ = SelectionSize().value();
  const TRectDbl box_ = MakeRect({}, {size_.Width, size_.Height});  // Only its eyelets are counted.
  EyeletParameters2014 p_;
  TZelkSpinEdit *PlDX, *PlDY, *PlCC, *PlRC, *PlTC;
};

void StartEyelets(int) {
  if (RequireSelection()) TEyelets2014Fm().Run();
}

}  // namespace letters::older
