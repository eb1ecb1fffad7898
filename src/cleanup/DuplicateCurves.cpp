#include "cleanup/DuplicateCurves.h"

#include <algorithm>
#include <array>
#include <span>

#include "base/Message.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "cleanup/Conversion.h"
#include "cleanup/SegmentsMatch.h"
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"
#include "model/BoxTree.h"
#include "model/Color.h"

namespace cleanup {

namespace {

// Where two boxes agree, the outlines within them may still lie a little farther apart.
constexpr double kFewTolerances = 3;

bool Agree(const CurveExtent& a, const CurveExtent& b, double tolerance) {
  return std::max({std::abs(a.Length - b.Length), std::abs(a.Size.Left - b.Size.Left),
                   std::abs(a.Size.Right - b.Size.Right), std::abs(a.Size.Top - b.Size.Top),
                   std::abs(a.Size.Bottom - b.Size.Bottom)}) <= tolerance;
}

// What is compared: all paths of a curve, or a single one.
using Outline = std::span<const CurvePath>;

std::vector<Outline> OutlinesOf(const std::vector<IVGShape>& shapes, bool eachPath) {
  std::vector<Outline> outlines;
  for (const IVGShape& shape : shapes) {
    const Outline paths = shape.Curve().View().paths;
    for (std::size_t i = 0; eachPath && i < paths.size(); ++i)
      outlines.push_back(paths.subspan(i, 1));
    if (!eachPath) outlines.push_back(paths);
  }
  return outlines;
}

CurveExtent ExtentOf(Outline outline) {
  CurveExtent extent{0, TRectDbl::Empty()};
  for (const CurvePath& path : outline) {
    extent.Length += LengthOf(path);
    extent.Size.Grow(BoxOf(path));
  }
  return extent;
}

bool LiesOn(const CurveData& curve, const IndexedCurve& other, double tolerance) {
  // Round parameters such as 0.5 would not do: crossed hatchings share those points too.
  constexpr std::array kParameters{0.0, 0.1382, 0.4721, 0.8541, 1.0};
  const auto isOnOther = [&](TNodeSimple point) {
    const auto near = other.PathsNear(Widened(MakeRect(point, point), tolerance));
    return std::ranges::any_of(near, [&](std::size_t path) {
      return other.Paths()[path].NearestPlace(point, tolerance).has_value();
    });
  };
  for (const CurvePath& path : curve.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const Bezier segment = SegmentOf(path, i);
      for (const double parameter : kParameters) {
        if (!isOnOther(PointOf(segment, parameter))) return false;
      }
    }
  }
  return true;
}

bool Coincide(Outline a, Outline b, double tolerance) {
  if (std::ranges::equal(a, b, HaveSameNodes)) return true;
  const CurveData one{{a.begin(), a.end()}}, other{{b.begin(), b.end()}};
  return LiesOn(one, IndexedCurve(other), tolerance) && LiesOn(other, IndexedCurve(one), tolerance);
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

Answer AskWhetherToDelete(std::ptrdiff_t count) {
  return ShowMessage(MessageKind::kWarning,
                     TranslateText("Found duplicates:") + " " + std::to_string(count) + "\r" +
                         TranslateText("Press YES to Delete or NO to select duplicates."),
                     Buttons::kYesNoCancel);
}

}  // namespace

std::vector<bool> MarkDuplicates(const std::vector<CurveExtent>& curves, double tolerance,
                                 const std::function<bool(std::size_t, std::size_t)>& coincide,
                                 Progress& progress) {
  std::vector<TRectDbl> corners;
  for (const auto& [length, box] : curves)
    corners.push_back({box.Left, box.Bottom, box.Left, box.Bottom});
  const ScatteredBoxes index(corners);
  std::vector<bool> marked(curves.size());
  for (std::size_t i = 0; i < curves.size(); ++i) {
    if (!progress.Step(static_cast<double>(i) / static_cast<double>(curves.size()))) break;
    if (marked[i]) continue;
    index.Visit(corners[i], 2 * tolerance, [&](std::size_t later) {
      if (later > i && !marked[later] && Agree(curves[i], curves[later], tolerance))
        marked[later] = coincide(i, later);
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
  const std::vector<Outline> outlines = OutlinesOf(shapes, rule.eachPath);
  std::vector<CurveExtent> extents;
  for (const Outline outline : outlines) extents.push_back(ExtentOf(outline));
  const double tolerance = rule.tolerance + kRounding;
  const auto coincide = [&](std::size_t a, std::size_t b) {
    return Coincide(outlines[a], outlines[b], kFewTolerances * tolerance);
  };
  const std::vector<bool> marked = MarkDuplicates(extents, tolerance, coincide, progress);
  if (progress.Stopped()) return job.TakeBack();
  const auto count = std::count(marked.begin(), marked.end(), true);
  if (count == 0) return;
  const Answer answer = AskWhetherToDelete(count);
  if (answer == Answer::kCancel) return job.TakeBack();
  const bool deletes = answer == Answer::kYes;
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
