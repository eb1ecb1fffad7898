// The window of the route optimizer: its options, the picture of the route, and the strokes with
// which the user steers it.
#include "base/Numbers.h"
#include "base/Translate.h"
#include "bridge/HostState.h"
#include "output/route/ManualRoute.h"
#include "output/route/RouteDrawing.h"
#include "output/route/RouteView.h"
#include "ui/Form.h"
#include "ui/LoadSelection.h"
#include "ui/Text.h"

namespace output {

// Keeps the selection unchanged and works on one route_ made from it. Apply replaces that route,
// strokes by hand change its order after splitting it into paths where needed, and either way
// UpdateRoutePreview rebuilds the picture. applied_ tells whether the route still fits the
// options; whatever makes the route stale without changing an option has to reset applied_, or OK
// would write an old route.
class TRouteOptimizerFm : public TForm {
 public:
  explicit TRouteOptimizerFm(TZelkShapes selection)
      : TForm("Route optimizer", {.keepsPlace = true, .size = {990, 800}}),
        SelectionShapes(std::move(selection)) {
    AddPicture(Column());
    Rows right = Column();
    AddMain(right.Group("Main", "GroupBox3"));
    AddBlock(right.Group("Block", "GroupBox1"));
    Status("Memo2")->Show(TranslateText(
        "Note: route optimizer will change colors of all shapes to RGB model. Use RGB "
        "model in your artwork to have same color in resulting shapes."));
    Bar("ProgressBar1");
    ButtonApply = Action("ButtonApply", "Apply", [this] { ButtonApplyClick(); });
    Buttons(OK);
    ButtonCancel = AddButton(Cancel);
  }

  // The preview comes first because HideShapes skips the first layer and so needs one to be there.
  void Loaded() override {
    UpdateRoutePreview();
    if (hidesAtStart_) HideShapes(true);
  }

  // travel_ is kept in millimetres, so a way of 254 shows as 10 when the chosen unit has 25.4 of
  // them.
  void ValuesChanged() override {
    CarUpLabel->Show(TranslateText("Carriage up") + " " +
                     FixedText(travel_ / ecUnits->Unit().millimetres, 2) + " " +
                     ecUnits->currentText().toStdString());
  }

  // What is written is never older than the options.
  bool Confirm() override {
    // An empty applied_ is unequal to any options, so a route that was never applied, or was reset
    // since, is made here too.
    if (applied_ != options_) ButtonApplyClick();
    // Still unequal means that the search was stopped, and the old route must not be written.
    if (applied_ != options_) return false;
    // The directions go into a copy, so route_ and its picture keep theirs and a further OK starts
    // from unchanged paths.
    Route directed = route_;
    SetCurveDirections(directed.RouteShapes, options_.FChangeCurveDirection);
    bool written = false;
    RunBusy([&](Progress& progress) { written = WriteRoute(directed, leavesOriginal_, progress); },
            ButtonCancel);
    return written;
  }

 private:
  void AddPicture(Rows column) {
    PreviewImage = column.Fill("PreviewImage", new TZelkPreviewImage);
    PreviewImage->OnPress = [this](const PreviewMouse& mouse) { PreviewImageMouseDown(mouse); };
    PreviewImage->OnMove = [this](const PreviewMouse& mouse) { PreviewImageMouseMove(mouse); };
    PreviewImage->OnRelease = [this](const PreviewMouse& mouse) { PreviewImageMouseUp(mouse); };
    // Without the point, Strokes is false until the next press, so a drag that was broken off adds
    // no search line.
    PreviewImage->OnCancel = [this] { MouseDownPoint.reset(); };
    Rows row = column.Row();
    CarUpLabel = row.Add("CarUpLabel", {}, new TextLabel);
    const auto add = [&](const char* name, const char* caption, std::function<void()> press) {
      QPushButton* button = row.Button(name, caption, std::move(press));
      button->setSizePolicy({});
      return button;
    };
    ShowWhen({add("ButtonEraseManualSearchUndo", "<<", [this] { UndoStroke(); }),
              add("ButtonEraseManualSearch", "Erase manual search", [this] { ErasePicks(); })},
             [this] { return hasPicked_; });
    ShowWhen(add("ButtonEraseSearchPath", "Erase search path", [this] { EraseSearchPath(); }),
             [this] { return !SearchPathShapes.empty(); });
    ButtonHideShapes = add("ButtonHideShapes", "Hide shapes", [this] { HideShapes(!hidden_); });
  }

  void AddMain(Rows main) {
    main.Choice("FProcessUnit", {.title = "Process unit"}, {"Each path", "Selected groups"},
                &options_.FProcessUnit);
    main.Choice("FOrigin", {.title = "Origin"},
                {"Left-bottom", "Left-top", "Right-top", "Right-bottom"}, &options_.FOrigin);
    main.Choice("FBestDirection", {.title = "Best search direction"},
                {"Horizontal", "Vertical", "Nearest", "Nearest to search path", "Manual"},
                &options_.FBestDirection);
    main.Choice(
        "FSequenceCB", {.title = "Sequence"},
        {"No sorting", "Separate by color", "Inside - outside", "Parent - child", "Child-parent"},
        &options_.FSequenceCB);
    main.Choice("FChangeFirstPoint", {.title = "Change first node (slower)"},
                {"No", "Nearest", "Left-Bottom", "Left-Top", "Right-Top", "Right-Bottom"},
                &options_.FChangeFirstPoint);
    main.Choice("FChangeCurveDirection", {.title = "Change curve direction"},
                {"No", "CW + CCW", "CCW + CW", "CW + CW", "CCW + CCW"},
                &options_.FChangeCurveDirection);
    main.Check("FUseCenter", "Use the center instead of first point", &options_.FUseCenter);
    main.Check("FAllowReverse", "Allow reverse opened paths", &options_.FAllowReverse);
    main.Check("FFirstNodeSharp", "Process sharp nodes", &options_.FFirstNodeSharp);
    main.Separator();
    main.Check("FLeaveOriginal", "Leave original", &leavesOriginal_);
    main.Check("FReverse", "Reverse shape creation", &options_.FReverse);
    main.Check("HideShapesCheckBox", "Hide shapes", &hidesAtStart_);
  }

  void AddBlock(Rows block) {
    auto* enable = block.Check("FBlockEnable", "Use block output", &options_.FBlockEnable);
    block.Choice("FBlockOrientaionCB", "Orientation", {"Horizontal", "Vertical"},
                 &options_.FBlockOrientaionCB);
    auto* height = block.Length("FBlockHeight", "Block height", &options_.FBlockHeight, {1, 10000});
    ChooseWhenTyped(height, enable);
    ecUnits = block.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    block.Status("Memo1")->Show(
        TranslateText("Note: use this option carefully, because it can break original sequence."));
  }

  bool IsManual() const { return options_.FBestDirection == RouteSearch::kManual; }

  void ButtonApplyClick() {
    std::optional<Route> route;
    RunBusy(
        [&](Progress& progress) {
          route = OptimizeRoute(SelectionShapes, options_, SearchPathShapes, progress);
        },
        ButtonApply);
    if (!route) return;
    // The order made by hand survives Apply: only the shapes with their new first nodes come from
    // the search. The split must come before the order is copied, since it may replace route_ and
    // its indexes with those of single paths.
    if (IsManual()) {
      SplitIntoPaths();
      route->RouteOrder = route_.RouteOrder;
    }
    route_ = std::move(*route);
    applied_ = options_;
    UpdateRoutePreview();
  }

  // The layers are built anew from route_, so what HideShapes switched off before has to be
  // switched off again from hidden_.
  void UpdateRoutePreview() {
    const TZelkShapes& shapes = route_.RouteShapes;
    // Picks fill the first slots of the order, which translates slots into shape indexes: with the
    // order 2, 0, 1 and one pick, shape 2 is drawn as picked.
    std::vector<bool> picked(shapes.Shape.size());
    for (std::size_t slot = 0; IsManual() && slot < manual_.Picked().size(); ++slot) {
      if (slot < picked.size()) picked[route_.RouteOrder[slot]] = true;
    }
    std::vector<PreviewShape>& layers = PreviewImage->Shapes;
    // This layer has to stay at index 0, the one that HideShapes leaves out.
    layers = {TravelLayer(route_, options_.FOrigin)};
    for (int i = 0; i < shapes.ShapeCount(); ++i) {
      layers.push_back(ShapeLayer(shapes.Shape[i], picked[i]));
      for (PreviewPath& path : layers.back().Path) path.Enabled = !hidden_;
    }
    for (const TZelkOnePath& line : SearchPathShapes) layers.push_back(SearchLineLayer(line));
    PreviewImage->Refresh();
    travel_ = TravelOf(route_, options_.FOrigin);
    FollowValues();
  }

  void HideShapes(bool hidden) {
    hidden_ = hidden;
    ButtonHideShapes->setText(Caption(hidden ? "Show original" : "Hide shapes"));
    for (PreviewShape& layer : std::span(PreviewImage->Shapes).subspan(1)) {
      for (PreviewPath& path : layer.Path) path.Enabled = !hidden;
    }
    PreviewImage->Refresh();
  }

  // ---- Strokes with Ctrl

  bool Strokes(const PreviewMouse& mouse, RouteSearch search) const {
    // Needs the point of the press, so the handlers set it before they ask and clear it
    // afterwards. Ctrl is read anew at each event: a search line is added only if the key is still
    // held at the release.
    return MouseDownPoint && !Busy() && options_.FBestDirection == search &&
           mouse.modifiers.testFlag(Qt::ControlModifier);
  }

  void PreviewImageMouseDown(const PreviewMouse& mouse) {
    MouseDownPoint = mouse.point;
    if (!Strokes(mouse, RouteSearch::kManual)) return;
    SplitIntoPaths();
    // Saved after the split, so that the order has as many entries as the one the stroke will
    // change; UndoStroke compares the two sizes.
    ManualUndo = {manual_, route_.RouteOrder};
  }

  void PreviewImageMouseMove(const PreviewMouse& mouse) {
    constexpr double ManualHitPixels = 5;
    if (!Strokes(mouse, RouteSearch::kManual)) return;
    SplitIntoPaths();
    // The reach is fixed on the screen and not in the drawing: with a Koeff of 2 it is 2.5 units,
    // with 10 it is 0.5.
    const double reach = ManualHitPixels / PreviewImage->Koeff();
    if (!manual_.PickAt(route_.RouteShapes, mouse.point, reach, options_.FSequenceCB)) return;
    hasPicked_ = true;
    ShowOrder(manual_.Order(route_.RouteShapes.ShapeCount()));
  }

  void PreviewImageMouseUp(const PreviewMouse& mouse) {
    if (Strokes(mouse, RouteSearch::kSearchPath)) {
      SearchPathShapes.push_back(
          TZelkOnePath::CreatePathFromTwoPoints(*MouseDownPoint, mouse.point));
      // The options are the same as before, so only this tells Confirm that the route is older
      // than the line.
      applied_.reset();
      PreviewImage->Pan({});  // The view holds still, also for a line beyond the shapes.
      UpdateRoutePreview();
    }
    MouseDownPoint.reset();
  }

  // By hand, paths are ordered one by one.
  void SplitIntoPaths() {
    const auto single = [](const TZelkOneShape& shape) { return shape.Curve.PathCount() == 1; };
    // A route with one path in each shape returns here and keeps its order. Otherwise its shapes
    // are given up for those of the selection, and the picks so far decide their order.
    if (std::ranges::all_of(route_.RouteShapes.Shape, single)) return;
    route_ = UnorderedRoute(SelectionShapes, RouteUnit::kEachPath);
    applied_.reset();
    ShowOrder(manual_.Order(route_.RouteShapes.ShapeCount()));
  }

  void ShowOrder(std::vector<int> order) {
    route_.RouteOrder = std::move(order);
    UpdateRoutePreview();
  }

  void UndoStroke() {
    // Before the first stroke the saved order is empty, and later the route may count other
    // shapes, say 3 groups against 8 paths. Indexes saved for one would not fit the other.
    if (ManualUndo.second.size() != route_.RouteOrder.size()) return;
    manual_ = ManualUndo.first;
    ShowOrder(ManualUndo.second);
  }

  void ErasePicks() {
    manual_ = {};
    hasPicked_ = false;
    ShowOrder(manual_.Order(route_.RouteShapes.ShapeCount()));
  }

  void EraseSearchPath() {
    SearchPathShapes.clear();
    // Only that search goes along the lines, so a route made by another one is still up to date.
    if (options_.FBestDirection == RouteSearch::kSearchPath) applied_.reset();
    HideShapes(false);
    UpdateRoutePreview();
  }

  // Has to be declared before route_, whose initial value is made from it, as members are
  // initialized in this order. Each Apply starts from it and not from a route that was already
  // changed.
  const TZelkShapes SelectionShapes;
  RouteOptions options_;
  bool leavesOriginal_ = true;
  bool hidesAtStart_ = false;

  Route route_ = UnorderedRoute(SelectionShapes, RouteUnit::kEachPath);
  std::optional<RouteOptions> applied_;  // with which the route was made
  double travel_ = 0;
  bool hidden_ = false;

  std::optional<TNodeSimple> MouseDownPoint;  // while a button is held
  std::vector<TZelkOnePath> SearchPathShapes;
  ManualRoute manual_;
  std::pair<ManualRoute, std::vector<int>> ManualUndo;  // picks and order before the last stroke
  bool hasPicked_ = false;

  TZelkPreviewImage* PreviewImage;
  TextLabel* CarUpLabel;
  UnitList* ecUnits;
  QPushButton *ButtonHideShapes, *ButtonApply, *ButtonCancel;
};

// After a completed load, a single shape that could not be converted ends the whole job, while
// shapes that were converted only bring a warning before the window opens.
void StartRouteOptimizer(int) {
  if (!RequireSelection({.kind = MessageKind::kWarning})) return;
  TZelkShapes selection;
  const bool loaded = LoadSelectionWithWaitWindow(selection, true);
  if (loaded && UnconvertedShapeCount > 0) {
    return ShowError(TranslateText("Could not convert to curves shapes:") + " " +
                     std::to_string(UnconvertedShapeCount) + "\r" +
                     TranslateText("Convert all shapes to curves before processing!"));
  }
  if (selection.Shape.empty())
    return ShowError(TranslateLines({texts::kNotConverted, texts::kUnableToProceed}));
  if (ConvertedShapeCount > 0) Warn(texts::kWasConverted);
  TRouteOptimizerFm(std::move(selection)).Run();
}

}  // namespace output
