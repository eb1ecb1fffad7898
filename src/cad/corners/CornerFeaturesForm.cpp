/*
 * Shows the dialog for the corner features and hands the collected values to ApplyCornerFeatures.
 * One index ties the parts together: it is a feature's value in CornerFeature, its row in kLooks,
 * its page, its slot in settings_.own and the suffix of its control names. The controls are bound
 * to the fields of settings_ by address, so Confirm passes that one object on as it stands.
 */
#include "bridge/HostState.h"
#include "cad/Launchers.h"
#include "cad/corners/CornerFeatures.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"

namespace cad {

namespace {

struct FeatureLook {
  const char* name;
  const char* sizeCaption;
  const char* added;  // an SVG path of what the feature does to the part in the picture
};

// The rows must keep the order of CornerFeature, because the method choice and the pages are built
// from them by position.
constexpr FeatureLook kLooks[kCornerFeatures] = {
    {"Node extension", "Extension size", "M25 25H7M25 25V7"},
    {"Special cornerform", "Extension size",
     "M25 25H11l14-14zM70 25V11l14 14zM120 60V46l14 14zM120 85h14l-14 14zM25 85v14L11 85z"},
    {"Dog-bone inner corners", "Size", "M70 60a9 9 0 0 1 13-13 9 9 0 0 1-13 13"},
    {"Kerf compensation", "Radius", "M70 51a9 9 0 1 0 9 9"},
    {"Fillet inner corners", "Radius", "M70 42a18 18 0 0 0 18 18"},
    {"Fillet outer corners", "Radius",
     "M25 37q0-12 12-12M58 25q12 0 12 12M108 60q12 0 12 12M120 73q0 12-12 12M37 85q-12 0-12-12"},
};

// The part has its inner corner at (70, 60), which is where the dog-bone's path starts. Whoever
// changes this outline must also move the coordinates in kLooks.
QIcon PictureOf(const FeatureLook& look) {
  const std::string part = "<path stroke-width='1' d='M25 25h45v35h50v25H25z'/>";
  return Sketch(part + "<path class='new' d='" + look.added + "'/>", {145, 102});
}

}  // namespace

class TCAD2015NodeExtensionFm : public TForm {
 public:
  TCAD2015NodeExtensionFm() : TForm("CAD tools") {
    std::vector<std::string> names;
    for (const FeatureLook& look : kLooks) names.emplace_back(look.name);
    auto* features = Choice("Features", {.title = "Method"}, names, &settings_.feature);
    auto* pages = Pages("FeaturesPage");
    for (int i = 0; i < kCornerFeatures; ++i) AddFeature(Page(pages, names[i]), i);
    InStep(features, pages);
    auto parameters = Group("Parameters");
    parameters.Check("FLeaveOriginal", "Leave original", &settings_.leaveOriginal);
    parameters.Units("ecUnits", {"mm", "M", "inch", "cm"}, 3);
    Bar("ProgressBar1");
    ButtonOK = AddButton(OK);
  }

  bool Confirm() override {
    return RunBusy([this](Progress& progress) { ApplyCornerFeatures(settings_, progress); },
                   ButtonOK);
  }

 private:
  void AddFeature(Rows page, int index) {
    const auto named = [index](const char* stem) { return stem + std::to_string(index); };
    const auto feature = static_cast<CornerFeature>(index);
    const bool leads = feature == CornerFeature::kLeads;
    // A reference into settings_, so each page edits its own slot, and a size set for loops leaves
    // the fillets' radius alone.
    CornerFeatureSettings::Own& own = settings_.own[index];
    page.Image("", PictureOf(kLooks[index]), {217, 153});
    auto rows = page.Group("Parameters");
    rows.Length(named("FLeafSize").c_str(), kLooks[index].sizeCaption, &own.size, {0.1, 100});
    if (leads) {
      // The options must stand in the order of LeadEnds, and those of the next choice in the order
      // of LeadType.
      rows.Choice("FLeafNode0", "Process nodes", {"in+out", "in", "out"}, &settings_.leadEnds);
      rows.Choice("FLeafType0", "Extension type", {"arc", "line"}, &settings_.leadType);
      // This acts on straight leads only; for the arc type StraightLeads leaves it out.
      rows.Number("FLeafAngle0", "Extension angle", &settings_.leadAngle, {-180, 180});
    }
    rows.Number(named("FMainTHAngle").c_str(), "Min. angle to process", &own.leastTurn, {2, 180});
    if (leads) rows.Check("FReverseDirection0", "Reverse direction", &settings_.reverseLeads);
    // Only WithLeads and WithLoops read closeLeaf, so the other pages do not offer it.
    if (leads || feature == CornerFeature::kLoops)
      rows.Check(named("FCloseLeaf").c_str(), "Close leaf", &own.closeLeaf);
    if (feature == CornerFeature::kDogBones)
      rows.Check("FLeafExtend2", "Extend nodes", &settings_.extendBones);
  }

  CornerFeatureSettings settings_;
  QPushButton* ButtonOK;
};

void RunNodeExtensionTool() {
  if (RequireSelection()) TCAD2015NodeExtensionFm().Run();
}

}  // namespace cad
