#include "variable/merge/MadeLabels.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "base/Rounding.h"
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

bool IsGroup(const IVGShape& shape) { return shape.Type() == VGShapeType::Group; }

bool LookAlike(const IVGShape& a, const IVGShape& b) {
  const OutlineStyle one = a.Outline().Style(), other = b.Outline().Style();
  return one.type == other.type && one.color == other.color && a.Fill() == b.Fill();
}

// Tells which groups are labels of a drawing that was saved and opened again: they have the same
// parts as a new label, but for the words. The number in a jig's pocket stands elsewhere.
class OpenedLabels {
 public:
  explicit OpenedLabels(const IVGShapeRange& original) {
    for (const IVGShape& part : original.AllShapes()) template_.insert(part.Id());
    for (const IVGShape& shape : original) {
      for (IVGShape group = shape.ParentGroup(); group; group = group.ParentGroup())
        template_.insert(group.Id());
    }
    IVGShapeRange parts = original;
    for (; parts.Count() == 1 && IsGroup(parts.Shape(1)); ++depth_)
      parts = parts.Shape(1).Members();
    parts_ = parts.Count();
  }

  // Of thousands of numbered pockets the first ones tell enough.
  bool Has(const IVGShape& group, IVGShape label) {
    constexpr int kMostGroups = 1000;
    if (template_.contains(group.Id())) return false;
    way_.reset();
    for (int i = 0; i < depth_ && label.Members().Count() == 1; ++i)
      label = label.Members().Shape(1);
    return label.Members().Count() > 1 && !IsBlank(label) && ++groups_ <= kMostGroups &&
           HaveSameParts(group, label);
  }

 private:
  // Where all names are empty, a label may be no more than the pocket of a jig.
  bool IsBlank(const IVGShape& label) const {
    return label.Members().Count() < parts_ && !HoldsText(label);
  }

  bool HaveSameParts(const IVGShape& group, const IVGShape& label) {
    const IVGShapeRange parts = group.Members(), others = label.Members();
    // A plate lies behind its text, and is quicker to compare.
    return std::ranges::equal(parts | std::views::reverse, others | std::views::reverse,
                              [&](const auto& a, const auto& b) { return IsSamePart(a, b); });
  }

  bool IsSamePart(const IVGShape& part, const IVGShape& other) {
    if (IsGroup(part) != IsGroup(other) || !LookAlike(part, other)) return false;
    // A code of the same size is the same part, whatever its squares.
    if (IsGroup(part) && HoldsText(part)) return HaveSameParts(part, other);
    const TRectDbl box = BoxWithWordsOf(part, part), from = BoxWithWordsOf(part, other);
    const TNodeSimple way{box.Left - from.Left, box.Bottom - from.Bottom};
    if (!way_) way_ = way;
    return Distance(way, *way_) < kFitting && std::abs(box.Width() - from.Width()) < kFitting &&
           std::abs(box.Height() - from.Height()) < kFitting;
  }

  // The box of the other part, if the words of the first one were typed into it. Those of a file
  // may run otherwise.
  static TRectDbl BoxWithWordsOf(const IVGShape& part, const IVGShape& other) {
    if (!HoldsText(part) || !HoldsText(other)) return other.Box();
    const IVGShape copy = other.Duplicate();
    copy.SetText(part.Text());
    const TRectDbl box = copy.Box();
    copy.Delete();
    return box;
  }

  std::set<ShapeId> template_;      // with what it holds, and what holds it
  int depth_ = 0;                   // of the groups round all parts of the template
  int parts_ = 0;                   // within them
  std::optional<TNodeSimple> way_;  // from the label to the group
  int groups_ = 0;                  // that were compared
};

}  // namespace

bool HoldsText(const IVGShape& shape) {
  return std::ranges::any_of(IVGShapeRange({shape}).AllShapes(),
                             [](const IVGShape& part) { return part.Type() == VGShapeType::Text; });
}

void MadeLabels::Add(const IVGShapeRange& labels) {
  for (const IVGShape& label : labels) {
    if (!label) continue;
    shapes_.insert(label.Id());
    for (const IVGShape& part : label.Members()) shapes_.insert(part.Id());
  }
}

bool MadeLabels::LieUnder(const IVGShapeRange& labels, const IVGShapeRange& original) const {
  std::set<ShapeId> made;
  for (const IVGShape& label : labels) made.insert(label.Id());
  IVGShapeRange others;
  for (const IVGShape& shape : ActiveDocument().SelectableShapes()) {
    if (!made.contains(shape.Id())) others.Add(shape);
  }
  std::vector<IVGShape> shapes;
  std::vector<TRectDbl> boxes;
  for (const IVGShape& shape : others.AllShapes()) {
    if (!IsGroup(shape) && !shapes_.contains(shape.Id())) continue;
    if (shapes_.contains(shape.ParentGroup().Id())) continue;  // Its label counts.
    shapes.push_back(shape);
    boxes.push_back(shape.Box());
  }
  if (boxes.empty()) return false;
  const ScatteredBoxes tree(boxes);
  OpenedLabels opened(original);
  return std::ranges::any_of(labels, [&](const IVGShape& label) {
    if (!label) return false;
    const TRectDbl box = label.Box();
    const IVGPage page = label.Layer().Page();
    bool found = false;
    tree.Visit(box, 0, [&](std::size_t i) {
      found = found || (LieOnEachOther(boxes[i], box) && shapes[i].Layer().Page() == page &&
                        (shapes_.contains(shapes[i].Id()) || opened.Has(shapes[i], label)));
    });
    return found;
  });
}

}  // namespace variable
