// The window of the edge roll: three methods to make the side walls of channel letters.
#include <QPainter>
#include <numbers>

#include "base/IniFile.h"
#include "bridge/HostState.h"
#include "letters/strips/FlatStrips.h"
#include "letters/strips/RollForm.h"
#include "ui/LoadSelection.h"
#include "ui/PresetList.h"
#include "ui/Settings.h"
#include "ui/ToolIcon.h"

namespace letters {

namespace {

enum class Method { kSmoothEdge, kSharpEdge, kWithoutThickness };
enum class CornerType { kSeparateStrips, kGrooved };

const std::vector<std::string> kMethods{"Smooth edge", "Sharp edge", "Without material thickness"};

// The corners are seen from the face of the letter.
constexpr std::array kCornerPictures{
    "<path d='M4 28V12h8v16z'/><path class='new' d='M4 4h24v8H4z'/>",
    "<path d='M4 28V4h24v8H12v16z'/><path class='new' d='M5 5l7 7'/>"};
constexpr std::array kExtendPictures{
    "<path d='M4 4h24v8H4z'/><path class='new' d='M4 28V12h8v16z'/>",
    "<path d='M4 4h24v8H4z'/><path class='new' d='M4 28V4h8v24z'/>",
    "<path d='M15 6h14v8H15'/><path class='new' d='M2 25L14 3l7 4L9 29z'/>"};

void SetPictures(QComboBox* list, std::span<const char* const> sketches) {
  for (int item = 0; const char* sketch : sketches) list->setItemIcon(item++, Sketch(sketch));
}

void PaintDirection(QPainter& painter, const TZelkPreviewImage& preview,
                    const TZelkOneSegment& first) {
  constexpr double kLongest = 40, kBarb = std::numbers::pi / 10;
  const QPointF start = preview.ToPixel(first.StartNode);
  if (!QRectF(preview.rect()).contains(start)) return;
  const double length = std::min(QLineF(start, preview.ToPixel(first.EndNode)).length(), kLongest);
  const double direction = VectorAngle(first.StartNode, first.GetApproxNode(1));
  const auto ahead = [&](double share, double turn) {
    return start +
           QPointF(std::cos(direction + turn), -std::sin(direction + turn)) * length * share;
  };
  painter.setPen(Qt::black);
  painter.setBrush(Qt::NoBrush);
  painter.drawLine(start, ahead(1, 0));
  painter.drawPolygon(QPolygonF({ahead(1, 0), ahead(0.7, kBarb), ahead(0.7, -kBarb)}));
}

}  // namespace

class TEdgeRoll2021Fm : public RollForm {
 public:
  explicit TEdgeRoll2021Fm(TZelkShapes selection)
      : RollForm(std::move(selection), {.keepsPlace = true, .size = {1100, 700}}) {
    Rows options = Column();
    preset_CB =
        options.Presets("preset_CB", {.file = "TEdgeRoll2021Fm/Profiles.ini",
                                      .nameIfDeleted = "New",
                                      .sorted = true,
                                      .names = {"ButtonProfilePopUp", "ProfileSave", "ProfileAdd",
                                                "ProfileDelete", "ProfileEdit"},
                                      .title = "Profile"});
    auto* method = options.Choice("MethodCB", {.title = "Method"}, kMethods, &method_);
    QTabWidget* pages = options.Pages("MethodPage");
    const Rows smooth = options.Page(pages, "Method 1").Group(kMethods[0]);
    const auto tools = AddSmoothEdge(smooth, "M1", "M1Depth", 0.1);
    const Rows sharp = options.Page(pages, "Method 2").Group(kMethods[1]);
    AddSharpEdge(sharp);
    const Rows flat = options.Page(pages, "Method 3");
    AddFlat(flat);
    InStep(method, pages);
    preset_CB->Hold({method, smooth, sharp, flat});
    AddCommonOptions(options.Group("Options", "CommonOptionsCB"), tools);
    AddBarAndApply(options, [this] { Apply(); });
    Buttons(OK, Cancel);

    const auto isSmooth = [this] { return method_ == Method::kSmoothEdge; };
    AddNodeItem("NodeTypeSmooth", "Smooth node", kBendNode, isSmooth);
    AddNodeItem("NodeTypeSharp", "Sharp node", kCutNode, isSmooth);
    MarkEdgeRollBendNodes(EdgeRollShapes, smooth_.THAngle);
    PreviewImage->SetOverlay([this](QPainter& painter) { DrawEdgeRollNodes(painter); });
    FillEdgeRollPreview();
  }

  void ValuesChanged() override { PreviewImage->update(); }

  bool Confirm() override {
    const bool face = method_ == Method::kSmoothEdge && createFace_;
    return Apply() && Write(face ? std::optional(FaceRule::kMarkedNodes) : std::nullopt);
  }

  void SaveCommonOptions() const {
    IniWriteInteger(config_, "Main", "ecUnits", ecUnits->currentIndex());
    IniWriteInteger(config_, "Main", "MainTHAngle", MainTHAngle->ValueInteger());
    IniWriteInteger(config_, "Main", "preset_CB", preset_CB->currentIndex());
  }

 private:
  void AddSharpEdge(Rows rows) {
    rows.Length("M2Depth", "Depth", &sharp_.Depth, {0, 1000});
    rows.Length("M2MaterialWidth", "Material width", &sharp_.MaterialWidth, {0.1, 60});
    auto* corner = rows.Choice("M2CornerType", {"Corner", true, 32},
                               {"Corner type 1", "Corner type 2"}, &corner_);
    rows.Number("M2MaterialBendKerf", "Material bend compensation", &sharp_.MaterialBendKerf,
                {0, 1});
    auto* extend = rows.Choice("M2ExtendNodes", {"Extend nodes", true, 32},
                               {"No", "Yes", "Advanced"}, &extend_);
    SetPictures(corner, kCornerPictures);
    SetPictures(extend, kExtendPictures);
    EnableWhen(extend, corner, {static_cast<int>(CornerType::kSeparateStrips)});
  }

  void AddFlat(Rows page) {
    Rows rows = page.Group(kMethods[2]);
    rows.Length("M3Depth", "Depth", &flat_.Depth, {0, 1000});
    rows.Length("M3Overlap", "Overlap", &flat_.Overlap, {0, 1000});
    rows.Choice("M3LegendCB", "Legend",
                {"None", "Over right", "In the edge", "Over right and in edge"}, &flat_.Legend);
    Rows flange = page.Group("Flange");
    flange.Choice("M3FlangeDirection", "Direction",
                  {"No flange", "Bottom", "Top", "Both directions", "Snake"},
                  &flat_.FlangeDirection);
    flange.Length("M3FlangeDepth", "Size", &flat_.FlangeDepth, {0, 1000});
    flange.Whole("M3FlangeIncreaseAngle", "Increase angle", &flat_.FlangeIncreaseAngle, {0, 25});
    flange.Length("M3FlangeTolerance", "Tolerance", &flat_.FlangeTolerance, {0.1, 50});
  }

  // Nodes are marked once, so that a new angle does not wipe out what the user has edited.
  void AddCommonOptions(Rows rows, const std::vector<TZelkSpinEdit*>& tools) {
    ecUnits = rows.Units("ecUnits", {"mm", "M", "inch", "CM"}, 2);
    ecUnits->Extra(tools, 1)->StoredIn(config_, "Main");
    MainTHAngle = rows.Number("MainTHAngle", "Min. angle to process", smooth_.THAngle, {5, 180});
    rows.Note("A new angle counts from the next start.");
    SaveLoadFormSettings(*MainTHAngle, kLoad, config_, "Main");
    smooth_.THAngle = MainTHAngle->Value();
  }

  EdgeRollResult Strips(Progress& progress) {
    if (method_ == Method::kSmoothEdge) return SmoothStrips(progress);
    if (method_ == Method::kWithoutThickness) {
      flat_.Units = static_cast<flat::LegendUnit>(ecUnits->currentIndex());
      return RunEdgeRollFlat(EdgeRollShapes, flat_);
    }
    const bool separate = corner_ == CornerType::kSeparateStrips;
    sharp_.ExtendNodes = separate ? extend_ : StripEnd::kNo;
    return RunEdgeRollWithThickness(EdgeRollShapes, sharp_, separate, progress);
  }

  bool Apply() {
    if (!std::exchange(applied_, true)) PreviewImage->Fit();
    return ShowStrips([this](Progress& progress) { return Strips(progress); });
  }

  void DrawEdgeRollNodes(QPainter& painter) const {
    for (const TZelkOneShape& shape : EdgeRollShapes.Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path)
        PaintDirection(painter, *PreviewImage, path.Segment.front());
    }
    const QColor bend = method_ == Method::kSmoothEdge ? Qt::yellow : Qt::red;
    const NodeMark marks[] = {{}, {7, bend}, {6, Qt::red}};
    PaintNodes(painter, *PreviewImage, EdgeRollShapes, [&](const TZelkOnePath& path, int node) {
      return node == 0 ? NodeMark{5, Qt::red} : marks[MarkAt(path, node)];
    });
  }

  const std::string config_ = SettingsFile("TEdgeRoll2021Fm/Config.ini");
  Method method_ = Method::kSmoothEdge;
  TEdgeRollThicknessParameters sharp_{
      .UseToolsD = true, .ToolCuttingD = 0, .ToolMillingD = 0.1, .SharpEdge = true};
  CornerType corner_ = CornerType::kSeparateStrips;
  StripEnd extend_ = StripEnd::kNo;
  TEdgeRollFlatParameters flat_;
  bool applied_ = false;
  PresetList* preset_CB;
  UnitList* ecUnits;
  TZelkSpinEdit* MainTHAngle;
};

void StartEdgeRoll2021(int) {
  TZelkShapes selection;
  if (!RequireDocument() || !LoadSelectionWithWaitWindow(selection, true)) return;
  TEdgeRoll2021Fm form(std::move(selection));
  form.Run();
  form.SaveCommonOptions();
}

}  // namespace letters
