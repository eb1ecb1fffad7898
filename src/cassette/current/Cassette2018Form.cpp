// The window of the cassette generator: the method and its preview, the sizes, and a page for each
// kind of option. Nothing reaches the drawing before OK.
#include <QPainter>
#include <array>

#include "base/IniFile.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "cassette/current/Cassette2018.h"
#include "cassette/window/CassetteForm.h"
#include "ui/PresetList.h"
#include "ui/Preview.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"
#include "ui/TypedChoice.h"

namespace cassette::current {
namespace {

using enum Method;

constexpr QSize kWindowSize{1290, 680};
constexpr int kMethodPicture = 64, kJointPicture = 64;  // pixels
constexpr int kMethodsInSight = 7;
// The handler set in the constructor turns this button into a flag that RunCassette returns, so
// the window itself opens nothing.
constexpr FormButton kOldVersion{"Button1", "Old version", QDialogButtonBox::ResetRole};

// The sample without its small parts.
TZelkOneCurve MethodSample(int item) {
  CassetteParameters p = CassetteSampleParameters(static_cast<Method>(item));
  p.DOE = Holes::kNo;
  p.WMethod = WallMounts::kNo;
  // No custom shape is passed, since the sample of a list item exists before the user has picked a
  // curve.
  const Pattern pattern = BuildCassette(p);
  TZelkOneCurve lines;
  for (const TZelkOneShape& shape : pattern.CassetteShapes.Shape) {
    // The paths of separate shapes are merged into one curve, because the list takes a single set
    // of lines per item.
    for (const TZelkOnePath& path : shape.Curve.Path) lines.AddPath(path);
  }
  return lines;
}

// The start of a flange with each joint: its cut, then its folds. The corner lies at (26, 56).
constexpr const char* kJointLines[][2] = {
    {"M26 56V34L48 12H62", "M26 56H62M26 34H62"},
    {"M26 56L46 34V12H62", "M26 56H62M46 34H62"},
    {"M26 56L4 34V12H12L26 34L40 12H62", "M26 56H62M4 34H62M26 56V34"}};

// The end of a flange is the mirror image of a start, with "next" and "previous" exchanged.
QIcon JointPicture(int joint, bool atEnd) {
  // Only joints 1 and 2 change places: the end picture of joint 1 is row 2 mirrored, while joint 0
  // keeps its own row.
  constexpr int kMirrored[] = {0, 2, 1};
  const auto [cut, folds] = kJointLines[atEnd ? kMirrored[joint] : joint];
  // The matrix maps x to 64 - x, so the corner at x = 26 lands at 38. Its 64 must stay equal to
  // kJointPicture. The folds go in first, so the cut is drawn over them where they meet.
  const QString lines = QString(
                            "<g transform='%1'><path stroke='#e00000' stroke-width='1' d='%2'/>"
                            "<path stroke='#1e6edc' d='%3'/></g>")
                            .arg(atEnd ? "matrix(-1 0 0 1 64 0)" : "scale(1)", folds, cut);
  return Sketch(lines.toStdString(), {kJointPicture, kJointPicture});
}

// Gives nothing unless exactly one shape is selected and it is a curve. The count is tested first,
// so Shape(1) is asked for only when there is such a shape. From may still turn the curve down,
// and the caller treats that like a wrong selection.
std::optional<CustomShape> SelectedCustomShape() {
  if (GetHostState().SelectionRangeCount != 1) return std::nullopt;
  if (ActiveDocument().Selection().Shape(1).Type() != VGShapeType::Curve) return std::nullopt;
  TZelkShapes selection;
  ReadSelection(selection);
  return CustomShape::From(selection);
}

// The object names matter: AddPageRules refers to the pages by the names given here, so a name
// must be changed in both places.
Rows WithName(const char* name, Rows rows) {
  static_cast<QWidget*>(rows)->setObjectName(name);
  return rows;
}

}  // namespace

// The fields write into typed_. A change of method, a newly picked curve or Apply turns that into
// parameters and passes them to Build, which keeps the resulting shapes in CassetteShapes and
// previews them. Confirm is the one place that writes those shapes to the document. The picked
// curve and its joints live in custom_, outside typed_, and the generator may alter them during a
// build.
class TCassette2018Fm : public CassetteForm {
 public:
  // The widgets come first and the rules last, because Hold and the rules refer to widgets that
  // the Add calls create.
  TCassette2018Fm()
      : CassetteForm(Generation::kCurrent, {.keepsPlace = true, .size = kWindowSize}) {
    Rows left = WithName("PanelMethod", Column());
    Rows options = WithName("PanelOptions", Column());
    Rows advanced = WithName("PanelAdvanced", Column());
    preset_CB = AddPresets(left);
    QWidget* method = AddMethod(left);
    AddPreview(left);
    AddOptions(options);
    AddPages(advanced);
    On(AddButton(kOldVersion), [this] {
      OldVersionRequested = true;
      reject();
    });
    Action("ButtonApply", "Apply", [this] { Apply(); });
    Buttons(OK, Cancel);
    preset_CB->Hold({method, options, advanced});
    AddPageRules();
    AddFieldRules();
  }

  // The order counts: MethodChange clears holesFree_, and D2LocksClick then sets it again from the
  // lock boxes. The other way round, ticked locks would have no effect on the hole fields until
  // the next click.
  void Loaded() override {
    MethodChange();
    D2LocksClick();
  }

  // The joints are those of one drawn shape, which no preset brings back.
  void ValuesChanged() override {
    // The chosen unit may be among the changed values. The pattern is not rebuilt here, so the
    // caption restates the last box in the new unit.
    DrawPatternSizeCaption();
    preset_CB->PassOver({CustomEdgeCB, CustomEdgeStart, CustomEdgeEnd});
  }

  // Builds once more from the fields, so edits made since the last Apply, or a sample still on
  // view, can't lead to the wrong shapes being written. With an empty pattern it returns false and
  // leaves the document alone.
  bool Confirm() override {
    Apply();
    if (CassetteShapes.Shape.empty()) return false;
    CreateShapeInDocument(CassetteShapes);
    return true;
  }

  void SaveAutoCreate() const { IniWriteInteger(ConfigFile(), "Main", "AutoCreate", autoCreate_); }

  bool OldVersionRequested = false;

 private:
  QWidget* AddMethod(Rows rows) {
    const ItemLook look{
        .title = "Method", .boldTitle = true, .picture = kMethodPicture, .sample = MethodSample};
    // The entries must stand in the order of the Method enum, because MethodSample casts the item
    // number straight to Method.
    ItemList* list = rows.Choice("Method", look, {std::begin(kMethodNames), std::end(kMethodNames)},
                                 &typed_.MethodIndex);
    list->setMaxVisibleItems(kMethodsInSight);
    On(list, [this] { MethodChange(); });
    return list;
  }

  void AddPreview(Rows rows) {
    PreviewImage = rows.Fill("PreviewImage", new TZelkPreviewImage);
    PreviewImage->OnClick = [this](const PreviewMouse& mouse) { PreviewImageClick(mouse.point); };
    PreviewImage->SetOverlay([this](QPainter& painter) { PaintChosenEdge(painter); });
    sizeCaption_ = CaptionOver(PreviewImage, "SizeCaption", Qt::AlignBottom);
    sampleCaption_ = rows.Status("SampleCaption");
    // The stored setting is read before the box is made, so the box is bound to a value that is
    // already right. Without an entry it is off.
    autoCreate_ = ReadSetting(ConfigFile(), "Main", "AutoCreate", 0) != 0;
    rows.Check("AutoCreateCheck", "Auto creation", &autoCreate_);
  }

  void AddOptions(Rows rows) {
    Rows size = rows.Group("Size", "GroupBox3");
    AddSize(size);
    size.Button("Button3", "Get from document", [this] { Button3Click(); });
    AddFirstPass(rows.Group("First pass", "GroupBox1"));
    AddSecondPass(rows.Group("Second pass", "GroupBox7"));
    Rows options = rows.Group("Options", "GroupBox2");
    options.Check("AddLegend", "Add legend", &typed_.AddLegend);
    // ChosenUnit casts the index of this list to Unit, so the order of the entries must follow
    // that enum. The choice is not bound to typed_, which is why Typed adds the unit separately.
    ecUnits = options.Units("ecUnits", {"mm", "M", "inch", "CM"}, 2);
    KeepUnit(ecUnits);
  }

  void AddPages(Rows rows) {
    PageControl1 = rows.Pages("PageControl1");
    QSizePolicy keepsRoom = PageControl1->sizePolicy();  // The triangle has no page at all.
    keepsRoom.setRetainSizeWhenHidden(true);
    PageControl1->setSizePolicy(keepsRoom);
    const auto page = [&](const char* name, std::string_view caption) {
      return WithName(name, rows.Page(PageControl1, caption));
    };
    Rows facade = page("AddKreplenieFasad", "Facade mount").Group("Advanced", "GroupBox5");
    AddMountType(facade);
    QTabWidget* inner = facade.Pages("PageControl2");
    AddFacadeMounts(WithName("TabSheet1", facade.Page(inner, "Main")));
    AddCustomMounts(WithName("TabSheet2", facade.Page(inner, "Custom")));
    AddEars(page("AddVRust", "Ears").Group("Advanced", "GB2"));
    AddWallMounts(page("AddKreplenieStena", "Mounts").Group("Mount to wall", "GB"));
    AddAdditionalFace(page("AddPW2", "Additional face"));
    AddLocks(page("AddLocksAndHoles", "Locks"));
    AddCustomEdges(page("CustomEdge", "Custom").Group("Options", "GroupBox4"));
  }

  void AddCustomMounts(Rows page) {
    // Makes a length field without a caption and hands it to the drawing, which shows what it
    // measures. The edit is returned so that the rules below can tie it to its tick box.
    const auto field = [](Rows rows, DimensionView* picture, const char* name, double* value,
                          Range range = kDistance) {
      TZelkSpinEdit* edit = rows.Length(name, {}, value, range);
      picture->Take(edit);
      return edit;
    };
    Rows holes = page.Group({}, "Panel70");
    Rows ticks = holes.Tiles(2);
    QCheckBox* corner = ticks.Check("NCCE", "Custom corner holes", &typed_.NCCE);
    QCheckBox* opening = ticks.Check("NCTE", "Custom height of openings", &typed_.NCTE);
    DimensionView* picture = AddPicture(holes, CornerHoleDrawing());
    EnableWhen({field(holes, picture, "NCCV1", &typed_.NCCV1),
                field(holes, picture, "NCCV2", &typed_.NCCV2),
                field(holes, picture, "NCCV3", &typed_.NCCV3),
                field(holes, picture, "NCCV4", &typed_.NCCV4)},
               corner);
    EnableWhen(field(holes, picture, "NCTV", &typed_.NCTV), opening);

    Rows notch = page.Group({}, "Panel71");
    QCheckBox* custom = notch.Column().Check("NSCE", "Custom size", &typed_.NSCE);
    picture = AddPicture(notch.Column(), NotchDrawing());
    EnableWhen({field(notch, picture, "NSCT", &typed_.NSCT, kOpening),
                field(notch, picture, "NSCB", &typed_.NSCB, kOpening)},
               custom);

    Rows ears = page.Group({}, "Panel74");
    ticks = ears.Tiles(2);
    ticks.Check("N2PE", "Add ears in first pass", &typed_.N2PE);
    ticks.Check("N2PEH", "Add holes in ears", &typed_.N2PEH);
    QCheckBox* inFirstPass = ticks.Check("N2PH", "Add holes in first pass", &typed_.N2PH);
    picture = AddPicture(ears, FirstPassHoleDrawing());
    ChooseWhenTyped({field(ears, picture, "N2PHX", &typed_.N2PHX),
                     field(ears, picture, "N2PHY1", &typed_.N2PHY1),
                     field(ears, picture, "N2PHY2", &typed_.N2PHY2)},
                    inFirstPass);
  }

  void AddAdditionalFace(Rows page) {
    Rows width = page.Group("Advanced", "PW2widthGB");
    QWidget* field = width.Length("PW2", "Width", &typed_.PW2, kFaceSide);
    width.Check("PW2MC", "Material compensation", &typed_.PW2MC);
    AddPicture(width, AdditionalFaceDrawing())->Link(field, "Width");
    page.Group("Face", "PW2StyleGB")
        .Choice("PW2Style", "Create", {"Full", "Left", "Right"}, &typed_.PW2Style);

    Rows corner = page.Group("Face", "PWTcornerGB");
    DimensionView* picture = AddPicture(corner, TCornerDrawing());
    // The same caption goes to the field and to the link, so the drawing and the field can't drift
    // apart in wording.
    const auto leaf = [&](const char* name, std::string_view caption, double* value) {
      picture->Link(corner.Length(name, caption, value, kDistance), caption);
    };
    leaf("PWTBL", "Bottom-left leaf", &typed_.PWTBL);
    leaf("PWTL", "Left leaf", &typed_.PWTL);
    leaf("PWTR", "Right leaf", &typed_.PWTR);
    leaf("PWTBR", "Bottom-right leaf", &typed_.PWTBR);
  }

  void AddLocks(Rows page) {
    AddHoles(page.Group("Advanced", "HolesGB"));
    Rows locks = page.Group("Locks", "LocksGB");
    locks.Check("D1Locks", "First pass locks", &typed_.D1Locks);
    locks.Check("D2Locks", "Second pass locks", &typed_.D2Locks);
    locks.Length("DLocksGap", "Lock gap", &typed_.DLocksGap, {0, 2, 0.1});

    constexpr Range kSideAngle{15, 165};
    Rows angles = page.Group("First pass angle", "PassAngleGB");
    angles.Note("Note: if you enable pass angle: holes, locks and mounts will be disabled.");
    Rows left = angles.Row();
    QCheckBox* leansLeft = left.Check("PassAngleLeftCB", "Left", &typed_.PassAngleLeftCB);
    // 90 degrees is an upright side and counts as no lean; 80 or 100 does. The range of 15 to 165
    // lies evenly about it.
    const auto leans = [](double degrees) { return degrees != 90; };
    new TypedChoice(left.Number("PassAngleLeft", "Angle", &typed_.PassAngleLeft, kSideAngle),
                    leansLeft, leans);
    Rows right = angles.Row();
    QCheckBox* leansRight = right.Check("PassAngleRightCB", "Right", &typed_.PassAngleRightCB);
    new TypedChoice(right.Number("PassAngleRight", "Angle", &typed_.PassAngleRight, kSideAngle),
                    leansRight, leans);
    QCheckBox* manyGrooves =
        angles.Check("PassAngleMPCB", "Enable multi pass", &typed_.PassAngleMPCB);
    ChooseWhenTyped(
        {angles.Whole("PassAngleMPAngle", "Tool angle", &typed_.PassAngleMPAngle, {90, 130}),
         angles.Length("PassAngleMPWidth", "Tool bottom size", &typed_.PassAngleMPWidth, {1, 5})},
        manyGrooves);
    // D2LocksClick computes holesFree_ from the two lock boxes alone, but it also applies the
    // rules again, which is what the angle boxes need it for.
    On(Named({"D1Locks", "D2Locks", "PassAngleLeftCB", "PassAngleRightCB", "PassAngleMPCB"}),
       [this] { D2LocksClick(); });
  }

  void AddCustomEdges(Rows group) {
    group.Length("CustomThirdPass", "Third pass", &typed_.CustomThirdPass, {0, 1000});
    Rows edge = group.Group("Edge option");
    // Item 0, "...", stands for no edge, so item n is edge n - 1. UseCustomShape refills the list
    // for each new shape.
    CustomEdgeCB = edge.Choice("CustomEdgeCB", "Edge index", {"..."});
    On(CustomEdgeCB, [this] { CustomEdgeCBChange(); });
    Rows styles = edge.Row("Edge style");
    // The items must keep the order of Joint and of kJointLines, because the index is used for
    // both. The two lists share one handler, which stores both ends at once.
    const auto joints = [&](const char* name, const char* title, bool atEnd) {
      ItemList* list = styles.Choice(name, ItemLook{.title = title, .picture = kJointPicture},
                                     {"Corner joint", "Next side joint", "Prev side joint"});
      for (int i = 0; i < list->count(); ++i) list->setItemIcon(i, JointPicture(i, atEnd));
      On(list, [this] { CustomEdgeStartChange(); });
      return list;
    };
    CustomEdgeStart = joints("CustomEdgeStart", "Start", false);
    CustomEdgeEnd = joints("CustomEdgeEnd", "End", true);
    edge.Note("Note: you can pick edge on preview to set its style");
  }

  void AddPageRules() {
    ShowFor({"AddKreplenieFasad"}, {kMounts, kMounts2, kOverlap2, kOverlapDouble, kOverlap3});
    ShowFor({"AddVRust"}, {kOverlapClassic});
    ShowFor({"AddKreplenieStena"},
            {kGrid, kClassic, kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2, kClassic3Tools});
    ShowFor({"AddPW2"}, {kOverlapDouble, kOverlap3, kTCorner});
    HideFor({"AddLocksAndHoles"},
            {kGrid, kMounts2, kTriangle, kOverlapDouble, kTCorner, kCustomShape});
    ShowFor({"CustomEdge"}, {kCustomShape});
    HideFor({"PageControl1"}, {kTriangle});
    ShowFor({"Panel70"}, {kMounts, kOverlap3});
    ShowFor({"Panel74"}, {kMounts2});
    ShowFor({"PW2widthGB"}, {kOverlapDouble, kOverlap3});
    ShowFor({"PW2StyleGB"}, {kOverlap3});
    ShowFor({"PWTcornerGB"}, {kTCorner});
    ShowFor({"PassAngleGB"}, {kClassic, kHoleOnEdge});
    ShowWhen(Named({"HolesGB"}), [this] { return ShowsHoles(); });
    ShowWhen(Named({"D1Locks"}), [this] { return LocksFirstPass(); });
    ShowWhen(Named({"D2Locks"}), [this] { return LocksSecondPass(); });
    // No method is in both lock lists, so the group shows one box at a time: the second pass box
    // for kClassic, the first pass box for kMounts. With neither, the whole group goes.
    ShowWhen(Named({"LocksGB"}), [this] { return LocksFirstPass() || LocksSecondPass(); });
  }

  void AddFieldRules() {
    AddCommonRules();
    HideFor({"ZSetButton"}, {kCustomShape});
    EnableFor({"NTY"}, {kMounts});
    EnableWhen(Named({"DLocksGap"}), [this] { return typed_.D1Locks || typed_.D2Locks; });
    // Once the lock boxes have had their say, their answer replaces that of the method. While
    // holesFree_ is empty, as after a change of method, the method decides.
    EnableWhen(Named({"DZA"}), [this] { return holesFree_.value_or(ShowsCornerAngle()); });
    EnableWhen(Named({"DOD", "DOE"}), [this] { return holesFree_.value_or(ShowsHoles()); });
  }

  bool LocksFirstPass() const {
    return Shows(std::array{kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2, kOverlapHoleOnEdge, kMounts,
                            kOverlap2});
  }
  bool LocksSecondPass() const { return Shows(std::array{kClassic, kClassic3Tools}); }

  // shown_ and holesFree_ are set before ApplyRules because the rules read them, and the tabs are
  // chosen after it because it settles which are visible. The picked curve is dropped on each
  // change of method, and UseCustomShape also does the rebuilding.
  void MethodChange() {
    shown_ = typed_.MethodIndex;
    holesFree_.reset();
    ApplyRules();
    // Running backwards leaves the first visible page in front. For kOverlapDouble pages 0 and 3
    // are visible: 3 is made current, then 0. If none is visible, nothing is set.
    for (int page = PageControl1->count() - 1; page >= 0; --page) {
      if (PageControl1->isTabVisible(page)) PageControl1->setCurrentIndex(page);
    }
    UseCustomShape({});
  }

  // Locks take the place of the rivet holes.
  void D2LocksClick() {
    // A tick counts only where the method uses it, so one left over from another method does no
    // harm: D2Locks ticked under kMounts still gives true. First pass locks take the holes only in
    // kOverlapHoleOnEdge.
    holesFree_ =
        !(typed_.D2Locks && LocksSecondPass()) && !(typed_.D1Locks && shown_ == kOverlapHoleOnEdge);
    ApplyRules();
  }

  void Button3Click() {
    if (typed_.MethodIndex != kCustomShape) return TakeSelectionSize();
    // A selection that won't do leaves the shape in use, and its joints, untouched.
    std::optional<CustomShape> shape = SelectedCustomShape();
    if (!shape) return Warn("Select one curve with line segments.");
    // This must come before the call below, which moves the shape away.
    Warn(shape->IsFace() ? "Shape is used as face." : "Shape is used as profile.");
    UseCustomShape(std::move(*shape));
  }

  // Without automatic creation a sample is shown until the user presses Apply.
  void UseCustomShape(CustomShape shape) {
    custom_ = std::move(shape);
    QStringList edges{"..."};
    for (int edge = 1; edge <= custom_.EdgeCount(); ++edge) edges << QString::number(edge);
    // After the refill "..." is current again, so no edge of the former shape stays chosen. The
    // lists need no update here, since Build calls CustomEdgeCBChange itself.
    Filling([&] {
      CustomEdgeCB->clear();
      CustomEdgeCB->addItems(edges);
    });
    // The sample takes the last built parameters as its base. The second argument marks it as a
    // sample, which also keeps its refusals quiet.
    Build(autoCreate_ ? Typed() : CassetteSampleParameters(typed_.MethodIndex, built_),
          !autoCreate_);
  }

  CassetteParameters Typed() const {
    CassetteParameters p = ReadCassetteParameters(typed_);
    p.ecUnits = ChosenUnit();
    return p;
  }

  Unit ChosenUnit() const { return static_cast<Unit>(ecUnits->currentIndex()); }

  void Apply() {
    SetTypedWidths();
    if (SecondPassIsTooWide(typed_)) {
      // The message does not stop anything: the build follows either way.
      ShowError(TranslateText("Second pass was fixed because of size of face."));
    }
    Build(Typed(), false);
  }

  // custom_ goes in by reference, and for the custom method the generator fits it to the face and
  // resets joints at concave corners. The joint lists are therefore read again after the build.
  void Build(const CassetteParameters& parameters, bool sample) {
    built_ = parameters;
    Pattern pattern = BuildCassette(parameters, custom_);
    CassetteShapes = std::move(pattern.CassetteShapes);
    // A refused pattern has no shapes and so no box to measure; the caption then keeps the last
    // size.
    if (!CassetteShapes.Shape.empty()) lastPatternBox_ = CassetteShapes.BoundBox();
    // Set before Show, so that the drawing leaves two lines of text free for the caption lying
    // over its lower edge.
    PreviewImage->RoomBelow = 2 * sizeCaption_->fontMetrics().height();
    PreviewImage->Show(CassetteShapes);
    DrawPatternSizeCaption();
    sampleCaption_->Show(sample ? TranslateText("A sample. Apply shows your sizes.") : "");
    CustomEdgeCBChange();
    // Refusals of a sample would concern sizes the user never typed.
    if (!sample) ShowRefusals(pattern.Refusals);
  }

  void DrawPatternSizeCaption() {
    sizeCaption_->Show(PatternSizeCaption(lastPatternBox_, ChosenUnit()));
  }

  // Converts the list item to an edge counted from 0: item 3 is edge 2. Item 0 and the -1 of an
  // empty list both mean none, as does a method other than the custom one.
  std::optional<int> ChosenEdge() const {
    if (typed_.MethodIndex != kCustomShape || CustomEdgeCB->currentIndex() < 1) return std::nullopt;
    return CustomEdgeCB->currentIndex() - 1;
  }

  void PreviewImageClick(TNodeSimple point) {
    if (typed_.MethodIndex != kCustomShape) return;
    CustomEdgeCB->setCurrentIndex(custom_.NearestEdge(point) + 1);
    // Called outright, because setting an index that the list already has signals no change.
    CustomEdgeCBChange();
  }

  void CustomEdgeCBChange() {
    // Comes before the early return, so the mark of the former edge vanishes when "..." is chosen.
    PreviewImage->update();
    const std::optional<int> edge = ChosenEdge();
    if (!edge) return;
    CustomEdgeStart->setCurrentIndex(static_cast<int>(custom_.StartJoint(*edge)));
    CustomEdgeEnd->setCurrentIndex(static_cast<int>(custom_.EndJoint(*edge)));
  }

  // Stores the joints without rebuilding, so the preview keeps its pattern until the next Apply or
  // OK. AddFlange reads the end of one edge and the start of the next from the same entry: a
  // corner has one joint.
  void CustomEdgeStartChange() {
    const std::optional<int> edge = ChosenEdge();
    if (!edge) return;
    custom_.StartJoint(*edge) = static_cast<Joint>(CustomEdgeStart->currentIndex());
    custom_.EndJoint(*edge) = static_cast<Joint>(CustomEdgeEnd->currentIndex());
  }

  // A dot marks the start of the edge. A profile gets no mark: its edges are not seen in its blank.
  void PaintChosenEdge(QPainter& painter) const {
    constexpr int kLine = 3, kDot = 9;  // pixels
    const std::optional<int> edge = ChosenEdge();
    if (!edge || !custom_.IsFace()) return;
    // The ends are in the coordinates of the pattern, where DrawFace puts the face folds on the
    // nodes themselves, so the line covers the fold of the chosen edge.
    const auto [start, end] = custom_.EndsOf(*edge);
    painter.setPen(QPen(kDimensionColor, kLine));
    painter.drawLine(PreviewImage->ToPixel(start), PreviewImage->ToPixel(end));
    PreviewImage->DrawMarker(painter, start, kDot, kDimensionColor);
  }

  // Replaced by each build, samples included. Confirm therefore builds anew before writing it.
  TZelkShapes CassetteShapes;
  CassetteParameters built_;  // what they were built from
  TRectDbl lastPatternBox_;   // It outlasts a refused pattern.
  CustomShape custom_;
  bool autoCreate_ = false;
  std::optional<bool> holesFree_;  // what the lock boxes say; none after the choice of a method

  // These have no value until the Add calls of the constructor set them, so code that runs earlier
  // must not use them.
  PresetList* preset_CB;
  TZelkPreviewImage* PreviewImage;
  TextLabel *sizeCaption_, *sampleCaption_;
  QTabWidget* PageControl1;
  QComboBox *ecUnits, *CustomEdgeCB, *CustomEdgeStart, *CustomEdgeEnd;
};

// Returns true when the user asked for the old version, which is left to the caller to open.
// Without a document it returns false before making the window. The automatic creation setting is
// saved however the window was closed, Cancel included.
bool RunCassette() {
  if (!RequireDocument()) return false;
  TCassette2018Fm form;
  form.Run();
  form.SaveAutoCreate();
  return form.OldVersionRequested;
}

}  // namespace cassette::current
