// The window of the old cassette generator. It has no preview: OK writes the pattern at once.
#include "bridge/HostState.h"
#include "cassette/older/Cassette2.h"
#include "cassette/window/CassetteForm.h"
#include "ui/PresetList.h"

namespace cassette::older {
namespace {

using enum Method;

constexpr QSize kWindowSize{1240, 600};
constexpr double kSecondPass = 30;    // mm. Every side starts with a second flange of this width.
constexpr double kPictureSide = 250;  // pixels
constexpr int kDecimals = 2;          // Lengths in millimetres are shown with so many.
// Indexed by the value of Method, and its length also sets how many methods the window offers.
constexpr const char* kPictureNames[] = {"ImageM0", "ImageM1", "Image4",  "Image7",  "Image8",
                                         "Image9",  "Image10", "Image11", "Image12", "Image14",
                                         "Image15", "Image16", "Image17"};
const std::vector<std::string> kUnits{"mm", "M", "inch", ""};

// Runs the real generator on sample values, so the picture follows the code that makes the
// pattern. The outline and the folds are drawn; refusals and wall mounts are left out.
DimensionDrawing MethodDrawing(Method method) {
  CassetteParameters sample = CassetteSampleParameters(method);
  // Holes are not drawn here, so their step is spared the work.
  sample.DOE = Holes::kNo;
  const OldCassette cassette = BuildOldCassette(sample);
  TZelkShapes shapes;
  shapes.AddShape(cassette.outline);
  for (const TZelkOneShape& folds : cassette.folds) shapes.AddShape(folds);
  return DrawingOf(std::move(shapes), kPictureSide);
}

}  // namespace

// The fields are bound to members of typed_, and the rules look at shown_, which MethodChange
// copies from the list of methods. Confirm turns typed_ into parameters, builds the cassette and
// writes it.
class TCas2Fm : public CassetteForm {
 public:
  TCas2Fm()
      : CassetteForm(Generation::kOlder,
                     {.saveOn = SaveOn::kOk, .size = kWindowSize, .scales = false}) {
    typed_.ZL = typed_.ZT = typed_.ZR = typed_.ZB = kSecondPass;
    Rows left = Column(), middle = Column(), right = Column();
    PresetList* presets = AddPresets(left);
    AddMethod(left.Group({}, "Panel1"));
    AddHoles(left.Group("Advanced", "GroupBox4"));
    Rows size = middle.Group("Size", "GroupBox1");
    AddSize(size).Length("PW2", "Additional face", &typed_.PW2, kFaceSide);
    size.Button("Button3", "Get from document", [this] { TakeSelectionSize(); });
    AddFirstPass(middle.Group("First pass", "GroupBox2"));
    AddSecondPass(middle.Group("Second pass", "GroupBox3"));
    QComboBox* units = middle.Choice("ecUnits", "Units", kUnits, &typed_.ecUnits);
    KeepUnit(units);
    // Connected after KeepUnit has restored the saved unit, so the restoring does not call it. The
    // constructor makes that call itself at its end, when all the fields exist.
    On(units, [this] { ecUnitsChange(); });
    AddWallMounts(right.Group("Mount to wall", "KreplenieStena"));
    Rows facade = right.Group("Mount to the front of the building", "KreplenieFasad");
    AddMountType(facade);
    AddFacadeMounts(facade);
    AddEars(right.Group("Advanced", "VRust_additional"));
    Buttons(OK.Named("Button2"), Cancel.Named("Button1"));
    // Named looks the groups up among the children of the window, so this and AddRules must follow
    // the making of the controls.
    presets->Hold(Named({"Panel1", "GroupBox1", "GroupBox2", "GroupBox3", "GroupBox4",
                         "KreplenieStena", "KreplenieFasad", "VRust_additional"}));
    AddRules();
    ecUnitsChange();
  }

  // Pictures and fields follow the first preset, and from then on only the list of methods.
  void Loaded() override {
    if (!isVisible()) MethodChange();
  }

  bool Confirm() override {
    // A common width may have been typed without reaching the four sides yet. It has to be spread
    // before the parameters are read.
    SetTypedWidths();
    const OldCassette cassette = BuildOldCassette(ReadCassetteParameters(typed_));
    // Refusals do not stop the writing: the user is told, and what could be made still goes into
    // the drawing.
    ShowRefusals(cassette.refusals);
    WriteOldCassette(cassette);
    return true;
  }

 private:
  void AddMethod(Rows group) {
    const std::vector<std::string> names(kMethodNames, kMethodNames + std::size(kPictureNames));
    On(group.Choice("Method", "Method", names, &typed_.MethodIndex), [this] { MethodChange(); });
    for (std::size_t i = 0; i < names.size(); ++i) {
      // Position in the list, picture name and Method value are the same number, so the three
      // orders must agree.
      const auto method = static_cast<Method>(i);
      // All the pictures are built when the window opens, and the rule on the next line leaves the
      // one of the chosen method visible.
      group.Add(kPictureNames[i], {}, new DimensionView(MethodDrawing(method)));
      ShowFor({kPictureNames[i]}, {method});
    }
  }

  // The empty item stands for the centimetres of the current window, and changes no field.
  void ecUnitsChange() {
    const LengthUnit* unit = FindUnit(kUnits[static_cast<std::size_t>(typed_.ecUnits)]);
    if (unit) SetFormUnits(*this, *unit, kDecimals);
  }

  void AddRules() {
    AddCommonRules();
    ShowFor({"VRust_additional"}, {kOverlapClassic});
    ShowFor({"KreplenieStena"},
            {kGrid, kClassic, kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2, kClassic3Tools});
    ShowFor({"KreplenieFasad"}, {kMounts, kMounts2, kOverlap2, kOverlapDouble});
    ShowFor({"PW2"}, {kOverlapDouble});
    // The condition is a function, not a value, because the answer changes with the method.
    EnableWhen(Named({"DZA"}), [this] { return ShowsCornerAngle(); });
    EnableWhen(Named({"DOE", "DOD"}), [this] { return ShowsHoles(); });
  }

  void MethodChange() {
    // The rules read shown_, so it must be set before they are applied.
    shown_ = typed_.MethodIndex;
    ApplyRules();
  }
};

void RunOldCassette() {
  // Writing needs an active document, so the window does not open without one.
  if (RequireDocument()) TCas2Fm().Run();
}

}  // namespace cassette::older
