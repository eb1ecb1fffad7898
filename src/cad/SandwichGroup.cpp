#include "cad/SandwichGroup.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "cad/Common.h"
#include "cad/LabelPoint.h"
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

using Stacks = std::vector<IVGShapeRange>;

// Hands out each of a list of boxes once.
class FreeBoxes {
 public:
  explicit FreeBoxes(const std::vector<TRectDbl>& boxes) : tree_(boxes), taken_(boxes.size()) {}

  bool Take(std::size_t index) {
    if (taken_[index]) return false;
    taken_[index] = true;
    return true;
  }

  // Takes those that touch the area and are wanted, and gives them in the order of the list.
  std::vector<std::size_t> TakeIn(const TRectDbl& area, const auto& wanted) {
    std::vector<std::size_t> found;
    tree_.Visit(area, 0, [&](std::size_t i) {
      if (!taken_[i] && wanted(i) && Take(i)) found.push_back(i);
    });
    std::ranges::sort(found);
    return found;
  }

 private:
  ScatteredBoxes tree_;
  std::vector<bool> taken_;
};

// Places along the first path, and one within it when it is closed.
TNodeSimpleArr PlacesOf(const TZelkOneShape& shape) {
  constexpr int kCount = 16;
  const TZelkOnePath& path = shape.Curve.Path.front();
  TNodeSimpleArr places;
  for (int i = 0; i < kCount; ++i)
    places.push_back(path.GetPointPositionAt_New((i + 0.4) / kCount * path.Length()));
  if (path.Closed()) places.push_back(FindLabelPointInside(shape, LabelQuality::kLow));
  return places;
}

constexpr double kOnOutline = 0.05;  // mm; flattened curves are off by up to 0.03

// The first node tells. Where that lies on the outline, as that of a groove from edge to edge or of
// a neighbour does, any other place in the material tells.
bool LiesOn(const IndexedCurve& material, const TZelkOneShape& shape) {
  const VGPlace first = material.PlaceOf(shape.Curve.Path.front().ArrayOfNodes(0), kOnOutline);
  if (first != VGPlace::OnEdge) return first == VGPlace::Inside;
  return std::ranges::any_of(PlacesOf(shape), [&](TNodeSimple place) {
    return material.PlaceOf(place, kOnOutline) == VGPlace::Inside;
  });
}

// The widest shape comes first. Of those that are as wide, the highest does: a groove from edge to
// edge may lie on it. Whole millimetres keep equal shapes in their order.
void SortBySize(std::vector<TZelkOneShape>& shapes) {
  std::ranges::stable_sort(shapes, std::greater(), &TZelkOneShape::Width);
  for (auto first = shapes.begin(); first != shapes.end();) {
    const double least = first->Width() - kSameNode;
    const auto narrower =
        std::find_if(first, shapes.end(), [&](const auto& shape) { return shape.Width() < least; });
    std::ranges::stable_sort(first, narrower, std::greater(),
                             [](const auto& shape) { return std::round(shape.Height()); });
    first = narrower;
  }
}

// A shape goes to the widest one in whose material it lies.
Stacks SandwichGroupByOutlines(std::vector<TZelkOneShape> shapes, Progress& progress) {
  SortBySize(shapes);
  std::vector<TRectDbl> firstNodes;
  for (const TZelkOneShape& shape : shapes) {
    const TNodeSimple node = shape.Curve.Path.front().ArrayOfNodes(0);
    firstNodes.push_back(MakeRect(node, node));
  }
  FreeBoxes free(firstNodes);
  Stacks stacks;
  for (std::size_t i = 0; i < shapes.size() && progress.Step(1.0 * i / shapes.size()); ++i) {
    if (!free.Take(i)) continue;
    const CurveData outline = DataOf(shapes[i].Curve);
    const IndexedCurve material(outline);
    const auto liesOnIt = [&](std::size_t other) { return LiesOn(material, shapes[other]); };
    stacks.emplace_back().Add(IVGShape(shapes[i].OriginalPointer));
    for (const std::size_t other : free.TakeIn(Widened(shapes[i].BoundBox(), kOnOutline), liesOnIt))
      stacks.back().Add(IVGShape(shapes[other].OriginalPointer));
  }
  return stacks;
}

// A shape joins a stack when it touches the box round all of that stack.
Stacks SandwichGroupByBoxes(const IVGShapeRange& selection, Progress& progress) {
  const std::vector<IVGShape> shapes(selection.begin(), selection.end());
  std::vector<TRectDbl> boxes;
  for (const IVGShape& shape : shapes) boxes.push_back(shape.Box());
  FreeBoxes free(boxes);
  Stacks stacks;
  for (std::size_t i = 0; i < shapes.size() && progress.Step(1.0 * i / shapes.size()); ++i) {
    if (!free.Take(i)) continue;
    IVGShapeRange& stack = stacks.emplace_back();
    TRectDbl cluster = TRectDbl::Empty();
    for (std::vector joining{i}; !joining.empty();) {
      for (const std::size_t other : joining) {
        stack.Add(shapes[other]);
        cluster.Grow(boxes[other]);
      }
      joining = free.TakeIn(Widened(cluster, kSameNode), [](std::size_t) { return true; });
    }
  }
  return stacks;
}

}  // namespace

void SandwichGroup(const SandwichSettings& settings, Progress& progress) {
  DocumentJob job(CadStepName());
  const bool byBoxes = settings.quality == SandwichQuality::kBoxes;
  TZelkShapes shapes;
  if (!byBoxes) {
    if (!ReadSelection(shapes, ReadMode::kDirect, true)) return job.TakeBack();
    if (ConvertedShapeCount > 0) Warn(texts::kWasConverted);
  }
  const Stacks stacks = byBoxes ? SandwichGroupByBoxes(ActiveDocument().Selection(), progress)
                                : SandwichGroupByOutlines(std::move(shapes.Shape), progress);
  if (progress.Stopped()) return job.TakeBack();
  for (const IVGShapeRange& stack : stacks) {
    if (stack.Count() < 2) continue;
    settings.method == SandwichMethod::kGroup ? stack.Group() : stack.Ungroup(byBoxes).Combine();
  }
}

}  // namespace cad
