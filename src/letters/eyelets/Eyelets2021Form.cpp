// The window of the eyelets. Every Apply replaces the result of the one before it.

#include <atomic>

#include "base/Parallel.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "letters/eyelets/EyeletPicturesForm.h"
#include "letters/eyelets/Eyelets.h"
#include "ui/ApplyForm.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/TypedChoice.h"

namespace letters {

using namespace pictures;

class TEyelets2021Fm : public ApplyForm {
 public:
  TEyelets2021Fm() : ApplyForm("Eyelets", {.saveOn = SaveOn::kOk}) {
    Rows left = Column();
    const Rows eyelets = left.Group("Eyelets", "EyeletsGB");
    QTabWidget* pages = AddEyelets(eyelets);
    Rows middle = Column();
    const Rows bend = middle.Group("Bend", "BendGB"), shape = middle.Group("Shape", "ShapeGB");
    InStep(AddBand(bend), pages);
    AddShape(shape);

    Rows right = Column();
    auto* presets = right.Presets("preset_CB", {.file = "TEyelets/Profiles.ini",
                                                .sorted = true,
                                                .names = {"ButtonOptions", "N1", "ProfileAdd",
                                                          "ProfileDelete", "ProfileEdit"}});
    const Rows wind = right.Group("Wind holes", "WindHolesGB"),
               caption = right.Group("Caption", "CaptionGB");
    AddWindHoles(wind);
    AddCaption(caption);

    Rows options = left.Group("Options", "OptionsGB");
    ecUnits = options.Units("ecUnits", {"mm", "M", "inch", "CM"}, {2, 0, 1, 0})
                  ->StoredIn(SettingsFile("TEyelets/Config.ini"), "Main");
    options.Choice("ProcessEach", "Process each", {"Selection", "Shape"}, &p_.eachShape);
    presets->Hold({eyelets, bend, options, ecUnits, shape, wind, caption});

    AddApply("ButtonApply");
    Buttons(OK, Close.Named("ButtonCancel"));
    OkAppliesAgain = true;
  }

  // Thousands of shapes take their time, so they are counted only where the number is shown.
  void ValuesChanged() override {
    if (p_.method != EyeletMethod::kBoundBox) return;
    const std::vector<TRectDbl>& artworks = p_.eachShape ? BoxesOfShapes() : box_;
    std::atomic<std::size_t> count = 0;
    ForAll(static_cast<int>(artworks.size()),
           [&](int i) { count += CountRoundBox(artworks[i], p_); });
    BBCC->SetValue(static_cast<double>(count));
  }

  void Work(Progress& progress) override {
    p_.label.unit = static_cast<LabelUnit>(ecUnits->currentIndex());
    GenerateEyelets(EyeletSelection, p_, progress);
  }

 private:
  QTabWidget* AddEyelets(Rows rows) {
    With({kRegular, kCorners, kNone},
         rows.Choice("EyeletsCB", {.title = "Create eyelets", .picture = kSide},
                     {"Regular", "Corners only", "No"}, &p_.mode));
    rows.Length("GapFromEdge", "Gap from edge", &p_.gap, {0, 200});
    rows.Check("GapFromImage", "From image edge", &p_.gapFromImage);
    QTabWidget* pages = rows.Pages("MethodPage");

    Rows box = rows.Page(pages, "Bound box", "TabSheet1");
    auto* byDistance = box.Radio("BBUD", "Use eyelet distance", &p_.useDistance, true);
    auto* across = box.Length("BBDX", "Horizontal distance", &p_.distance.X, {1, 1000});
    Rows vertical = box.Row();
    auto* distance = vertical.Length("BBDY", "Vertical distance", &p_.distance.Y, {1, 1000});
    EnableWhen(distance,
               vertical.Toggle("LockVerticalDistance", "Lock", Picture("Lock"), &p_.sameDistance),
               false);
    auto* byCount = box.Radio("BBUC", "Use eyelet count", &p_.useDistance, false);
    auto* columns = box.Whole("BBCX", "Horizontal count", &p_.columns, {2, 10000});
    auto* eyeletRows = box.Whole("BBCY", "Vertical count", &p_.rows, {2, 10000});
    ChooseWhenTyped({across, distance}, byDistance);
    ChooseWhenTyped({columns, eyeletRows}, byCount);
    BBCC = box.Whole("BBCC", "Total count", 2, {0, 1000000})->OnlyShows();

    Rows curve = rows.Page(pages, "Complex shape", "TabSheet2");
    curve.Length("CSDistance", "Distance", &p_.curveDistance, {1, 10000});
    curve.Check("CSControlPoints", "Control points", &p_.splitAtCorners);
    curve.Choice("CSRotateAlong", "Rotate", {"no", "along curve"}, &p_.rotateAlong);
    return pages;
  }

  QComboBox* AddBand(Rows rows) {
    QComboBox* method =
        With({kOutside, kCurve}, rows.Choice("Method", {.title = "Method", .picture = kSide},
                                             {"Bound box", "Complex shape"}, &p_.method));
    With({kOutside, kInside, kRollOver},
         rows.Choice("DirCB", {.title = "Direction", .picture = kSide},
                     {"Outside", "Inside", "Outside roll over"}, &p_.direction));
    rows.Length("BandSize", "Band size", &p_.band, {0, 200});
    With({kDoubleLine, kSingleLine, kNone},
         rows.Choice("BandCB", {.title = "Band outline", .picture = kSide},
                     {"Double line", "Single line", "No band"}, &p_.bandLines));
    return method;
  }

  void AddShape(Rows rows) {
    EyeletMark& mark = p_.mark;
    auto* shape = With({kEyelet, kCross, kEyeletAndCross, kRectangle},
                       rows.Choice("ShapeType", {.picture = kSide},
                                   {"Eyelet", "Cross", "Eyelet+cross", "Rectangle"}, &mark.shape));
    rows.Length("ShapeCircleSize", "Eyelet size", &mark.size, {1, 200});
    rows.Length("ShapeCrossSize", "Cross size", &mark.crossSize, {1, 200});
    rows.Length("ShapeOutlineWidth", "Outline width", &p_.outlineWidth, {0.001, 200});
    rows.ColorNumber("ShapeColor", "Outline", &mark.outlineColor);
    rows.ColorNumber("ShapeFillColor", "Fill", &mark.fillColor);
    Rows height = rows.Row();
    auto* high = height.Length("ShapeCircleHeight", "Height", &mark.height, {1, 200});
    EnableWhen(high, shape, {static_cast<int>(EyeletShape::kRectangle)});
    auto* lock = height.Toggle("ShapeCircleSizeLock", "Lock", Picture("Lock"), &mark.square);
    new TypedChoice(high, lock, [](double) { return false; });
  }

  void AddWindHoles(Rows rows) {
    WindHoles& wind = p_.wind;
    auto* add = rows.Check("WindHolesAdd", "Add", &wind.add);
    rows.Choice("WindHolesType", "Type", {"Lines", "Circle"}, &wind.type);
    EnableWhen({rows.Length("WindHolesSize", "Size", &wind.size, {1, 1000}),
                rows.Length("WindHolesDX", "Horizontal distance", &wind.pitch.X, {1, 1000}),
                rows.Length("WindHolesDY", "Vertical distance", &wind.pitch.Y, {1, 1000}),
                rows.Check("WindHolesChess", "Chess order", &wind.chessOrder)},
               add);
    EnableWhen(add, [this] { return p_.bandLines != BandLines::kNone; });
  }

  void AddCaption(Rows rows) {
    rows.Whole("CaptionFontSize", "Font size", &p_.label.points, {8, 200});
    rows.Check("CaptionFileName", "File name", &p_.label.fileName);
    rows.Check("CaptionSizeArea", "Size", &p_.label.size);
    rows.Check("CaptionDate", "Date", &p_.label.date);
    rows.Check("CaptionTime", "Time", &p_.label.time);
    rows.Text("CaptionSuffix", "Custom suffix", &p_.label.suffix);
  }

  const std::vector<TRectDbl>& BoxesOfShapes() {
    if (!boxes_.empty()) return boxes_;
    const DocumentJob inMillimetres(UndoName(),
                                    {.redraw = false, .takeBack = !DocumentJob::IsOpen()});
    for (const IVGShape& shape : EyeletSelection) boxes_.push_back(shape.Box());
    return boxes_;
  }

  const IVGShapeRange EyeletSelection = ActiveDocument().Selection();
  const SelectionExtent size_ = SelectionSize().value();
  // Only their eyelets are counted: the box round all shapes, and those of each, once it is asked
  // for.
  const std::vector<TRectDbl> box_{MakeRect({}, {size_.Width, size_.Height})};
  std::vector<TRectDbl> boxes_;
  EyeletParameters p_;
  UnitList* ecUnits;
  TZelkSpinEdit* BBCC;
};

void StartEyelets2021(int) {
  if (RequireSelection()) TEyelets2021Fm().Run();
}

}  // namespace letters
