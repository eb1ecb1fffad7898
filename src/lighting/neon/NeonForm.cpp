// The window of the neon tool. It stays open beside the drawing.
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "effects/ProcessCorners.h"
#include "lighting/neon/Commands.h"
#include "lighting/neon/Generation.h"
#include "lighting/neon/Room.h"
#include "ui/Form.h"
#include "ui/PageClicks.h"
#include "ui/ToolIcon.h"
#include "ui/WaitForm.h"

namespace lighting {

namespace {

enum NeonMethod { kNeon, kContourNeon, kNeonFill };

constexpr std::string_view kMethodPictures[] = {
    "<path d='M5 3h11v15h12v11H5z'/><path class='new' d='M10.5 8v15.5H23'/>",
    "<path class='new' d='M5 3h11v15h12v11H5z'/>",
    "<path d='M5 3h11v15h12v11H5z'/><path class='new' d='M9 8h3M9 13h3M9 18h3M9 24h15'/>"};

}  // namespace

class TNeon2014Fm : public TForm {
 public:
  TNeon2014Fm()
      : TForm("Neon", {.saveOn = SaveOn::kByHand, .keepsPlace = true, .enterApplies = false}) {
    pages_ = Pages("PageControl1");
    AddNeonPage(Page(pages_, "Neon"));
    AddCommands(Page(pages_, "Tools").Group("Processing"));
    AddOptions(Page(pages_, "Options"));
    // Escape and the close box forget what was typed; only this button keeps it.
    On(AddButton(Close), [this] { SaveValues(); });
  }

  void Loaded() override { pages_->setCurrentIndex(0); }

 private:
  struct Tube : NeonTube {
    NeonMethod method = kNeon;
  };

  void AddNeonPage(Rows page) {
    auto* method = page.Choice("NeonMethodCB", ItemLook{.picture = 24},
                               {"Neon", "Contour neon", "Neon fill"}, &method_);
    for (int i = 0; i < method->count(); ++i) method->setItemIcon(i, Sketch(kMethodPictures[i]));
    AddTubeLists(page);
    auto* gap = page.Length("nnClearence", "Gap from edge", &typed_.Clearence, {0, 1000});
    auto* count = page.Whole("nnTubeCount", "Tube count", &typed_.TubeCount, {1, 14});
    auto* distance =
        page.Length("nnTubeDistance", "Gap between tubes", &typed_.TubeDistance, {5, 1000});
    Rows angleRow = page.Row("Angle");
    angleRow.PictureButton("ButtonPickAngle", "Pick the angle from a selected curve",
                           Sketch("<path d='M28 26H4L24 6'/>"
                                  "<path class='new' d='M20 26a16 16 0 0 0-5-11'/>"),
                           [this] { PickAngle(); });
    angle_ = angleRow.Number("nnTubeAngle", {}, &typed_.TubeAngle, {-360, 360});
    EnableWhen({gap, distance}, method, {kNeon, kNeonFill});
    EnableWhen(count, method, {kNeon});
    EnableWhen(angle_, method, {kNeonFill});
    EnableWhen({page.Check("nnCreateBack", "Create doubleback", &typed_.CreateBack),
                page.Check("nnRoundCorner", "Round corners", &typed_.RoundCorner),
                page.Check("nnAutoSeparate", "Auto separate", &typed_.AutoSeparate)},
               method, {kNeon, kContourNeon});
    page.Button("ButtonAssignShape", "Apply", [this] { Apply(); });
  }

  void AddTubeLists(Rows page) {
    std::vector<std::string> colors{"Corel Draw"}, diameters;
    for (const NeonTubeColor& tube : NeonTubeColors) colors.push_back(tube.name);
    auto* list = page.Choice("nnColor", "Tube color", colors, &colorItem_);
    for (int i = 1; i < list->count(); ++i)
      list->setItemIcon(i, Swatch(PackColor(NeonTubeColors[i - 1].color)));
    for (const int diameter : NeonTubeDiameters)
      diameters.push_back(std::to_string(diameter) + " mm");
    page.Choice("nnTubeD", "Tube diameter", diameters, &diameterItem_);
  }

  void AddCommands(Rows rows) {
    const auto with = [this](void (*command)(const TNeonParameters&)) {
      return [this, command] { command(ReadNeonParameters()); };
    };
    const auto onPage = [this](std::function<void()> command) {
      return [this, command] { WorkOnPage(*this, command); };
    };
    rows.Button("Button1", "Fillet curve",
                Sketch("<path d='M6 28V18M18 6h10'/>"
                       "<path class='new' d='M6 18A12 12 0 0 1 18 6'/>"),
                effects::StartProcessCornersEffect);
    rows.Button("Button2", "Divide tube at point",
                Sketch("<path d='M3 16h8M21 16h8'/><path class='new' d='M16 7v18'/>"),
                onPage(with(DivideNeonTubeAtPoint)));
    rows.Button("Button3", "Make support at point",
                Sketch("<path d='M3 16h26'/><path class='new' d='M10 10l12 12M10 22l12-12'/>"),
                onPage(with(MakeNeonSupportAtPoint)));
    rows.Button(
        "Button4", "Divide tube auto",
        Sketch("<path d='M2 16h4M14 16h4M26 16h4'/><path class='new' d='M10 8v16M22 8v16'/>"),
        with(DivideNeonTubesAuto));
    rows.Button("Button5", "Make support auto",
                Sketch("<path d='M2 16h28'/>"
                       "<path class='new' d='M5 11l8 10M5 21l8-10M19 11l8 10M19 21l8-10'/>"),
                with(MakeNeonSupportsAuto));
    rows.Separator();
    rows.Button("Button6", "Dark segment",
                Sketch("<path d='M2 16h28'/><path class='new' stroke-width='7' d='M12 16h8'/>"),
                onPage(MakeNeonDarkSegment));
    rows.Button("Button7", "Connect tubes",
                Sketch("<path d='M2 22h9M21 10h9'/><path class='new' d='M11 22l10-12'/>"),
                onPage(ConnectNeonTubes));
    rows.Button("Button8", "Create doubleback",
                Sketch("<path d='M29 11H9'/><path class='new' d='M9 11a5 5 0 0 0 0 10h9'/>"),
                with(CreateNeonDoubleback));
    rows.Button("Button9", "Convert to curves",
                Sketch("<rect class='new' x='3' y='11' width='26' height='10' rx='5'/>"),
                ConvertNeonTubesToCurves);
    rows.Separator();
    rows.Button("Button10", "Select by color",
                Sketch("<path d='M4 16h24'/><path class='new' d='M4 8h24M4 24h24'/>"),
                onPage(SelectNeonTubesByColor));
    rows.Button("Button11", "Selection parameters",
                Sketch("<path d='M4 10h24'/><path class='new' d='M4 18v8M4 22h24M28 18v8'/>"),
                ShowNeonSelectionParameters);
  }

  void AddOptions(Rows page) {
    page.Length("nnBackLen", "Doubleback length", &typed_.BackLen, {0, 1000});
    page.Length("nnTubeSepLen", "Gap between tube ends", &typed_.TubeSepLen, {0, 1000});
    page.Whole("nnThreshAngle", "Elevation change angle", &typed_.ThreshAngle, {0, 180});
    page.Length("nnSupportDistance", "Support distance", &typed_.SupportDistance, {0, 5000});
    page.Length("nnTubeMaxLen", "Maximum tube length", &typed_.TubeMaxLen, {1, 10000});
    page.Length("nnTubeMinLen", "Minimum tube length", &typed_.TubeMinLen, {1, 10000});
    page.Length("nnTubeSupportD", "Support hole diameter", &typed_.TubeSupportD, {0, 100});
    page.Length("nnTubeRoundD", "Fillet diameter", &typed_.TubeRoundD, {0, 200});
    page.Units("enUnits", {"mm", "M", "Inch", "cm"}, 2);
  }

  TNeonParameters ReadNeonParameters() const {
    TNeonParameters neon = typed_;
    neon.TubeD = NeonTubeDiameters.at(diameterItem_);
    neon.HostColor = colorItem_ < 1;
    if (!neon.HostColor) neon.Color = NeonTubeColors[colorItem_ - 1].color;
    return neon;
  }

  void Apply() {
    if (!RequireSelection()) return;
    TNeonParameters neon = ReadNeonParameters();
    if (method_ == kContourNeon) {
      neon.Clearence = 0;
      neon.TubeCount = 2;
    }
    std::vector<Tube> earlier = drawn_.Present();
    const IVGShapeRange letters = drawn_.LettersMeant(earlier);
    std::vector<Tube> drawn, present;
    RunInWaitForm({.title = "Neon", .bar = true, .stop = "Stop"}, [&](Progress& progress) {
      DocumentJob job(UndoName(kNeonTool));
      letters.Select();
      for (NeonTube& tube :
           (method_ == kNeonFill ? FillShapeWithNeon : GenerateNeonTubes)(neon, progress))
        drawn.push_back({std::move(tube), method_});
      if (progress.Stopped()) return job.TakeBack();
      for (Tube& tube : earlier)
        if (StaysBeside(drawn, tube)) present.push_back(std::move(tube));
    });
    drawn_.Remember(std::move(present), std::move(drawn));
  }

  // A letter has one fill, to which tubes along the outline belong. Who selects the last of these
  // wants new ones in their place, and who selects only the letter may want more of them in it.
  bool StaysBeside(const std::vector<Tube>& drawn, Tube& earlier) const {
    IVGShapeRange tubes;  // the new ones of its letter
    bool alike = earlier.selected == Tube::kInPlaceOfLetter;
    for (const Tube& tube : drawn) {
      if (tube.letter != earlier.letter) continue;
      tubes.Add(tube.shapes);
      alike |= earlier.selected == Tube::kWithLetter && tube.isMiddle == earlier.isMiddle;
    }
    const bool fills = method_ == kNeonFill;
    const bool bothDrawn = tubes.Count() > 0 && earlier.shapes.Count() > 0;
    if (!bothDrawn || fills != (earlier.method == kNeonFill)) return true;
    if (!fills && !(alike && earlier.method == method_)) return MakeRoom(earlier, tubes);
    earlier.shapes.Delete();
    earlier.bars.Delete();
    return false;
  }

  void PickAngle() {
    std::optional<double> angle;
    WorkOnPage(*this, [&] { angle = PickCurveAngle(); });
    if (angle) angle_->SetValue(*angle);
  }

  DrawnLights<Tube> drawn_;
  TNeonParameters typed_;
  NeonMethod method_ = kNeon;
  int colorItem_ = 0;
  int diameterItem_ = 0;
  QTabWidget* pages_;
  TZelkSpinEdit* angle_;
};

void StartNeon(int) { OpenKept<TNeon2014Fm>(); }

}  // namespace lighting
