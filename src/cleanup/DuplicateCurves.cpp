#include "cleanup/DuplicateCurves.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "cleanup/Conversion.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "model/BoxTree.h"
#include "model/Color.h"

namespace cleanup {

namespace {

bool Agree(const CurveExtent& a, const CurveExtent& b, double tolerance) {
  return std::max({std::abs(a.Length - b.Length), std::abs(a.Size.Left - b.Size.Left),
                   std::abs(a.Size.Right - b.Size.Right), std::abs(a.Size.Top - b.Size.Top),
                   std::abs(a.Size.Bottom - b.Size.Bottom)}) <= tolerance;
}

std::vector<CurveExtent> ExtentsOf(const std::vector<IVGShape>& shapes, bool eachPath) {
  std::vector<CurveExtent> extents;
  for (const IVGShape& shape : shapes) {
    const CurveData& curve = shape.Curve().View();
    if (eachPath) {
      for (const CurvePath& path : curve.paths) extents.push_back({LengthOf(path), BoxOf(path)});
    } else {
      extents.push_back({LengthOf(curve), shape.Box()});
    }
  }
  return extents;
}

void DeleteMarkedPaths(const std::vector<IVGShape>& shapes, const std::vector<bool>& marked) {
  auto mark = marked.begin();
  for (const IVGShape& shape : shapes) {
    const CurveRef curve = shape.Curve().Data();
    CurveData kept;
    for (const CurvePath& path : curve->paths) {
      if (!*mark++) kept.paths.push_back(path);
    }
    if (kept.paths.empty())
      shape.Delete();
    else if (kept.paths.size() < curve->paths.size())
      shape.SetCurve(IVGCurve::Create(std::move(kept)));
  }
}

void CopyMarkedPathsInRed(const std::vector<IVGShape>& shapes, const std::vector<bool>& marked) {
  TZelkShapes copies;
  std::size_t first = 0;
  for (const IVGShape& shape : shapes) {
    const std::vector<CurvePath>& paths = shape.Curve().View().paths;
    for (std::size_t i = paths.size(); i-- > 0;) {
      if (!marked[first + i]) continue;
      copies.AddShapeFromPath(ModelOf(paths[i]));
      copies.Shape.back().ColorSet(-1, PackColor({255, 0, 0}), 1);
    }
    first += paths.size();
  }
  CreateShapeInDocument(copies, false);
}

// The last marked shape comes first, as when they are selected one after the other.
IVGShapeRange MarkedShapes(const std::vector<IVGShape>& shapes, const std::vector<bool>& marked) {
  IVGShapeRange range;
  for (std::size_t i = shapes.size(); i-- > 0;) {
    if (marked[i]) range.Add(shapes[i]);
  }
  return range;
}

bool WantsThemDeleted(std::ptrdiff_t count) {
  return ShowMessage(MessageKind::kWarning,
                     TranslateText("Found duplicates:") + " " + std::to_string(count) + "\r" +
                         TranslateText("Press YES to Delete or NO to select duplicates."),
                     Buttons::kYesNo) == Answer::kYes;
}

}  // namespace

std::vector<bool> MarkDuplicates(const std::vector<CurveExtent>& curves, const DuplicateRule& rule,
                                 Progress& progress) {
  std::vector<TRectDbl> corners;
  for (const auto& [length, box] : curves)
    corners.push_back({box.Left, box.Bottom, box.Left, box.Bottom});
  const ScatteredBoxes index(corners);
  std::vector<bool> marked(curves.size()), needless(curves.size());
  for (std::size_t i = 0; i < curves.size(); ++i) {
    if (!progress.Step(static_cast<double>(i) / static_cast<double>(curves.size()))) break;
    if (needless[i]) continue;
    index.Visit(corners[i], 2 * rule.tolerance, [&](std::size_t later) {
      if (later <= i || !Agree(curves[i], curves[later], rule.tolerance)) return;
      marked[later] = true;
      // An exact copy would find nothing new, and a pile of them would take quadratic time.
      if (rule.eachPath || curves[later] == curves[i]) needless[later] = true;
    });
  }
  return marked;
}

void CheckCurvesToCompare() {
  const DocumentJob job(UndoName(), {.takeBack = true});
  WarnOfConversion(ConvertSelection());
  if (CurvesOfSelection().empty()) Refuse(texts::kSelectShapes);
}

void FindDuplicates(const DuplicateRule& rule, Progress& progress) try {
  DocumentJob job;
  ConvertSelection();
  const std::vector<IVGShape> shapes = CurvesOfSelection();
  const std::vector<bool> marked = MarkDuplicates(ExtentsOf(shapes, rule.eachPath), rule, progress);
  if (progress.Stopped()) return job.TakeBack();
  const auto count = std::count(marked.begin(), marked.end(), true);
  if (count == 0) return;
  const bool deletes = WantsThemDeleted(count);
  if (rule.eachPath)
    (deletes ? DeleteMarkedPaths : CopyMarkedPathsInRed)(shapes, marked);
  else if (deletes)
    MarkedShapes(shapes, marked).Delete();
  else
    MarkedShapes(shapes, marked).Select();
} catch (const HostError&) {
  Refuse(texts::kHostError);
}

}  // namespace cleanup
