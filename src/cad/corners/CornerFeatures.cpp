#include "cad/corners/CornerFeatures.h"

#include <map>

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
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"
#include "model/BoxTree.h"

namespace cad {

namespace {

bool LiesWithin(const TZelkOnePath& path, const IndexedPath& outline) {
  constexpr double kFlush = 0.01;  // mm
  return outline.Path().closed &&
         std::ranges::all_of(path.Segment, [&](const TZelkOneSegment& segment) {
           return std::ranges::all_of(segment.ApproxNode(), [&](TNodeSimple point) {
             return outline.PlaceOf(point, kFlush) != VGPlace::Outside;
           });
         });
}

bool LiesAllRound(const IndexedCurve& curve, const TZelkOneCurve& other) {
  return std::ranges::all_of(other.Path, [&](const TZelkOnePath& path) {
    return std::ranges::any_of(curve.PathsNear(path.BoundBox()),
                               [&](std::size_t i) { return LiesWithin(path, curve.Paths()[i]); });
  });
}

// The cut-outs of all shapes. Each cuts whatever it touches, also a neighbour of its own shape, but
// not what lies all round that shape, as a plate does round its letters.
class Cutters {
 public:
  Cutters(const TZelkShapes& shapes, const CornerFeatureSettings& settings)
      : cutOuts_(CutOutsOfAll(shapes, settings)), tree_(Boxes()) {}

  CurveData Trim(const TZelkOneCurve& curve) const {
    CurveData whole = DataOf(curve);
    std::optional<IndexedCurve> indexed;
    std::map<const TZelkOneCurve*, bool> spared{{&curve, false}};
    std::vector<const CurveData*> near;
    tree_.Visit(BoxOf(whole), kSameNode, [&](std::size_t i) {
      const auto [owner, isNew] = spared.try_emplace(cutOuts_[i].owner);
      if (isNew) {
        if (!indexed) indexed.emplace(whole);
        owner->second = LiesAllRound(*indexed, *owner->first);
      }
      if (!owner->second) near.push_back(&cutOuts_[i].curve);
    });
    return near.empty() ? whole : Trimmed(whole, near);
  }

 private:
  struct CutOut {
    CurveData curve;
    const TZelkOneCurve* owner;
  };

  static std::vector<CutOut> CutOutsOfAll(const TZelkShapes& shapes,
                                          const CornerFeatureSettings& settings) {
    std::vector<CutOut> all;
    if (settings.feature != CornerFeature::kDogBones && settings.feature != CornerFeature::kKerf)
      return all;
    for (const TZelkOneShape& shape : shapes.Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path) {
        for (CurveData& cutOut : CutOutsOf(path, settings))
          all.push_back({std::move(cutOut), &shape.Curve});
      }
    }
    return all;
  }

  std::vector<TRectDbl> Boxes() const {
    std::vector<TRectDbl> boxes;
    for (const CutOut& cutOut : cutOuts_) boxes.push_back(BoxOf(cutOut.curve));
    return boxes;
  }

  std::vector<CutOut> cutOuts_;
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
      return {cutters.Trim(curve)};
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
