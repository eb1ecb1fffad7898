#include "variable/merge/MadeLabels.h"

#include <algorithm>

#include "host/IVGDocument.h"
#include "model/BoxTree.h"

namespace variable {

namespace {

// Whether two boxes share more than an edge, over which a long name may jut.
bool LieOnEachOther(const TRectDbl& a, const TRectDbl& b) {
  const TRectDbl common = CommonPart(a, b);
  return 2 * common.Width() > std::min(a.Width(), b.Width()) &&
         2 * common.Height() > std::min(a.Height(), b.Height());
}

}  // namespace

void MadeLabels::Add(const IVGShapeRange& labels) {
  for (const IVGShape& label : labels) {
    if (!label) continue;
    shapes_.insert(label.Id());
    for (const IVGShape& part : label.Members()) shapes_.insert(part.Id());
  }
}

bool MadeLabels::LieUnder(const IVGShapeRange& labels) const {
  if (shapes_.empty()) return false;
  std::vector<TRectDbl> boxes;
  std::vector<IVGPage> pages;
  for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes()) {
    const bool isInLabel = shapes_.contains(shape.ParentGroup().Id());
    if (isInLabel || !shapes_.contains(shape.Id())) continue;
    boxes.push_back(shape.Box());
    pages.push_back(shape.Layer().Page());
  }
  const ScatteredBoxes tree(boxes);
  return std::ranges::any_of(labels, [&](const IVGShape& label) {
    if (!label) return false;
    const TRectDbl box = label.Box();
    const IVGPage page = label.Layer().Page();
    bool found = false;
    tree.Visit(box, 0, [&](std::size_t i) {
      found = found || (pages[i] == page && LieOnEachOther(boxes[i], box));
    });
    return found;
  });
}

}  // namespace variable
