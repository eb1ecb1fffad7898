#include "cad/corners/CornerFeatures.h"

#include "base/Message.h"
#include "base/Parallel.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "base/TypeName.h"
#include "bridge/Copies.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "cad/Common.h"
#include "cad/corners/CornerShapes.h"
#include "curves/Areas.h"
#include "curves/Corners.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "model/BoxTree.h"

namespace cad {

namespace {

// The cut-outs of all shapes. Each cuts whatever it touches, also a neighbour of its own shape.
class Cutters {
 public:
  Cutters(const TZelkShapes& shapes, const CornerFeatureSettings& settings)
      : cutOuts_(CutOutsOfAll(shapes, settings)), tree_(Boxes()) {}

  CurveData Trim(const CurveData& curve) const {
    std::vector<const CurveData*> near;
    tree_.Visit(BoxOf(curve), kSameNode, [&](std::size_t i) { near.push_back(&cutOuts_[i]); });
    return near.empty() ? curve : Trimmed(curve, near);
  }

 private:
  static std::vector<CurveData> CutOutsOfAll(const TZelkShapes& shapes,
                                             const CornerFeatureSettings& settings) {
    std::vector<CurveData> all;
    if (settings.feature != CornerFeature::kDogBones && settings.feature != CornerFeature::kKerf)
      return all;
    for (const TZelkOneShape& shape : shapes.Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path)
        std::ranges::move(CutOutsOf(path, settings), std::back_inserter(all));
    }
    return all;
  }

  std::vector<TRectDbl> Boxes() const {
    std::vector<TRectDbl> boxes;
    for (const CurveData& cutOut : cutOuts_) boxes.push_back(BoxOf(cutOut));
    return boxes;
  }

  std::vector<CurveData> cutOuts_;
  ScatteredBoxes tree_;
};

struct Outcome {
  CurveData curve;
  std::string refusal = {};  // It tells why no corner of this shape could be rounded.
};

Outcome Filleted(CurveData curve, const CornerFeatureSettings& settings) {
  try {
    FilletNodes(curve, NodesToFillet(curve, settings), settings.Chosen().size);
  } catch (const HostError& error) {
    return {std::move(curve), error.what()};
  }
  return {std::move(curve)};
}

Outcome WithFeature(const TZelkOneCurve& curve, const Cutters& cutters,
                    const CornerFeatureSettings& settings) {
  TZelkOneCurve changed;
  switch (settings.feature) {
    case CornerFeature::kLeads:
      for (const TZelkOnePath& path : curve.Path) changed.AddPath(WithLeads(path, settings));
      break;
    case CornerFeature::kLoops:
      for (const TZelkOnePath& path : curve.Path)
        std::ranges::move(WithLoops(path, settings), std::back_inserter(changed.Path));
      break;
    case CornerFeature::kDogBones:
    case CornerFeature::kKerf:
      return {cutters.Trim(DataOf(curve))};
    case CornerFeature::kFilletInner:
    case CornerFeature::kFilletOuter:
      return Filleted(DataOf(curve), settings);
  }
  return {DataOf(changed)};
}

TZelkShapes LoadCornerShapes(bool leaveOriginal) {
  if (leaveOriginal) CopyBeside(ActiveDocument().Selection()).Select();
  ConvertSelection();
  TZelkShapes shapes;
  for (const IVGShape& curve : CurvesOfSelection()) AddShapeFromCDR(shapes, curve);
  ActiveDocument().ClearSelection();
  shapes.FixDirections(false);
  return shapes;
}

std::vector<Outcome> ComputeCornerFeatures(const TZelkShapes& shapes,
                                           const CornerFeatureSettings& settings,
                                           Progress& progress) {
  try {
    const Cutters cutters(shapes, settings);
    std::vector<Outcome> outcomes(shapes.Shape.size());
    const auto compute = [&](int i) {
      outcomes[i] = WithFeature(shapes.Shape[i].Curve, cutters, settings);
    };
    ForAll(shapes.ShapeCount(), compute, progress);
    return outcomes;
  } catch (const std::exception& error) {
    throw std::runtime_error(TranslateLines({texts::kCannotProcess, texts::kTryToChange}) + "\r" +
                             TypeName(typeid(error)) + "(" + error.what() + ")");
  }
}

// Returns the sentence with which a shape was refused, if any was.
std::string ChangeSelection(const CornerFeatureSettings& settings, Progress& progress) {
  DocumentJob job(CadStepName());
  const TZelkShapes shapes = LoadCornerShapes(settings.leaveOriginal);
  std::vector<Outcome> outcomes = ComputeCornerFeatures(shapes, settings, progress);
  std::string refusal;
  if (progress.Stopped()) {
    job.TakeBack();
    return refusal;
  }
  for (std::size_t i = 0; i < outcomes.size(); ++i) {
    const IVGShape shape(shapes.Shape[i].OriginalPointer);
    if (!outcomes[i].refusal.empty()) refusal = outcomes[i].refusal;
    if (outcomes[i].curve.paths.empty())
      shape.Delete();  // It lay wholly inside a cut-out.
    else
      shape.SetCurve(IVGCurve::Create(std::move(outcomes[i].curve)));
  }
  return refusal;
}

}  // namespace

void ApplyCornerFeatures(const CornerFeatureSettings& settings, Progress& progress) {
  const std::string refusal = ChangeSelection(settings, progress);
  if (!refusal.empty())
    ShowMessage(MessageKind::kWarning, TranslateLines({refusal, texts::kCheckResult}));
}

}  // namespace cad
