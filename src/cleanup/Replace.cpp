#include "cleanup/Replace.h"

#include <algorithm>

#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"

namespace cleanup {

namespace {

constexpr std::string_view kSetMaster = "Set master-shape.";

void RequireMaster(const IVGShape& master) try {
  master.Type();
} catch (const HostError&) {  // It was never set, or is deleted.
  Refuse(kSetMaster);
}

IVGShapeRange SelectedShapes() {
  if (!GetHostState().HasSelection) Refuse(texts::kSelectShapes);
  return ActiveDocument().Selection();
}

// A group that is replaced takes its members along.
IVGShape OutermostSelected(const IVGShape& shape) {
  IVGShape outermost = shape;
  for (IVGShape group = shape.ParentGroup(); group; group = group.ParentGroup()) {
    if (group.Selected()) outermost = group;
  }
  return outermost;
}

// A copy takes the place of the shape, in its group. But where the master has another layer of the
// same page, that may choose the tool, and the copy stays there.
void TakePlace(const IVGShape& copy, const IVGShape& shape) {
  const IVGLayer from = copy.Layer(), to = shape.Layer();
  if (from == to || from.Page() != to.Page()) copy.PlaceBehind(OutermostSelected(shape));
}

// Nothing is deleted before every copy stands, since a master may be among the shapes that go.
void ReplaceInPairs(std::string stepName, const IVGShapeRange& shapes, const IVGShapeRange& masters,
                    bool preserveAngle, Progress& progress) {
  DocumentJob job(std::move(stepName), {.referencePoint = VGReferencePoint::Centre});
  IVGShapeRange replaced;
  std::vector<IVGShape> successors;
  for (int i = 1; i <= shapes.Count(); ++i) {
    if (!progress.Step((i - 1.0) / shapes.Count())) return job.TakeBack();
    const IVGShape shape = shapes.Shape(i), master = masters.Shape(i);
    successors.push_back(shape == master ? shape : master.Duplicate());
    if (shape == master) continue;
    TakePlace(successors.back(), shape);
    const TNodeSimple centre = shape.Position();
    successors.back().SetPosition(centre.X, centre.Y);
    if (preserveAngle) successors.back().Rotate(shape.Rotation(), centre);
    replaced.Add(shape);
  }
  replaced.Delete();
  std::ranges::reverse(successors);
  IVGShapeRange(std::move(successors)).Select();
}

}  // namespace

void ReplaceBySingleMaster(const IVGShape& master, bool preserveAngle, Progress& progress) {
  const IVGShapeRange shapes = SelectedShapes();
  RequireMaster(master);
  const IVGShapeRange masters(std::vector(static_cast<std::size_t>(shapes.Count()), master));
  ReplaceInPairs(UndoName(47), shapes, masters, preserveAngle, progress);
}

void ReplaceByMasterList(const IVGShapeRange& masters, bool preserveAngle, Progress& progress) {
  if (masters.Count() < 2) Refuse(kSetMaster);
  const IVGShapeRange shapes = SelectedShapes();
  if (shapes.Count() != masters.Count()) Refuse("Shapes count must be equal");
  std::ranges::for_each(masters, RequireMaster);
  ReplaceInPairs("Replace", shapes, masters, preserveAngle, progress);
}

}  // namespace cleanup
