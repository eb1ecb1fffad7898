#include "cleanup/search/Search.h"

#include <algorithm>
#include <set>

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "bridge/Selection.h"
#include "curves/IndexedPath.h"

namespace cleanup {

namespace {

using Test = std::function<bool(const IVGShape&)>;

IVGShapeRange ScopeOfSearch(bool activeLayerOnly) {
  const IVGDocument document = ActiveDocument();
  if (GetHostState().SelectionCount >= 2) return document.SelectionOnAllPages();
  if (!activeLayerOnly) return document.SelectableShapes();
  const IVGLayer active = document.ActiveLayer();
  IVGShapeRange scope;
  for (const IVGShape& shape : document.SelectableShapes()) {
    if (shape.Layer() == active) scope.Add(shape);
  }
  return scope;
}

std::vector<IVGShape> Matches(const IVGShapeRange& scope, const Test& test, Progress& progress) {
  std::vector<IVGShape> found;
  int done = 0;
  for (const IVGShape& shape : scope) {
    if (!progress.Step(static_cast<double>(done++) / scope.Count())) break;
    if (test(shape)) found.push_back(shape);
  }
  return found;
}

// The shape found last comes first, as when they are selected one after the other.
void SelectMatches(const Test& test, Progress& progress) {
  std::vector<IVGShape> found = Matches(ScopeOfSearch(false), test, progress);
  std::ranges::reverse(found);
  IVGShapeRange(std::move(found)).Select();
}

bool HasSizeOf(const SearchMaster& master, const IVGShape& shape, double tolerance) {
  const TRectDbl box = shape.Box();
  return std::abs(box.Width() - master.MasterWidth) < tolerance &&
         std::abs(box.Height() - master.MasterHeight) < tolerance;
}

bool HasSizeInRange(const SearchCriteria& range, const IVGShape& shape) {
  const auto within = [](double size, double least, double most) {
    return Fits(least, size) && Fits(size, most);
  };
  const TRectDbl box = shape.Box();
  return within(box.Width(), range.RangeMinWidth, range.RangeMaxWidth) &&
         within(box.Height(), range.RangeMinHeight, range.RangeMaxHeight);
}

// One node inside or on the container is enough, and so is a crossing of the outlines.
bool ReachesInto(const IndexedCurve& container, const CurvePath& path) {
  const std::vector<std::size_t> near = container.PathsNear(BoxOf(path));
  if (near.empty()) return false;
  for (const CurveNode& node : path.nodes) {
    if (container.PlaceOf(node.position, 0) != VGPlace::Outside) return true;
  }
  const IndexedPath indexed(path);
  return std::ranges::any_of(
      near, [&](std::size_t i) { return !indexed.CrossingsWith(container.Paths()[i]).empty(); });
}

void SearchInside(const IVGShape& container, Progress& progress) {
  const CurveRef outline = container.Curve().Data();
  const IndexedCurve indexed(*outline);
  const IVGPage page = container.Layer().Page();
  const auto reachesIn = [&](const CurvePath& path) { return ReachesInto(indexed, path); };
  SelectMatches(
      [&](const IVGShape& shape) {
        return shape != container && shape.Type() == VGShapeType::Curve &&
               shape.Layer().Page() == page &&
               std::ranges::any_of(shape.Curve().View().paths, reachesIn);
      },
      progress);
  IVGApplication().Redraw();
}

// A missing outline has a colour too, which reads as black.
Test HasOutlineColorOf(const IVGOutline& wanted) {
  const auto isMissing = [](const IVGOutline& outline) {
    return outline.Type() == VGOutlineType::None;
  };
  return [=, color = wanted.Color(), missing = isMissing(wanted)](const IVGShape& shape) {
    const IVGOutline outline = shape.Outline();
    return outline.Color() == color && isMissing(outline) == missing;
  };
}

struct CurveCounts {
  std::size_t nodes = 0, paths = 0;
};

CurveCounts CountsOf(const IVGShape& curve) {
  CurveCounts counts;
  for (const CurvePath& path : curve.Curve().View().paths) {
    counts.nodes += path.nodes.size();
    ++counts.paths;
  }
  return counts;
}

// Gives a test for each criterion that is switched on.
std::vector<Test> TestsOf(const SearchCriteria& criteria, const SearchMaster& master) {
  std::vector<Test> tests;
  const auto add = [&](bool on, Test test) {
    if (on) tests.push_back(std::move(test));
  };
  add(criteria.UseFillColor, [&](IVGShape shape) { return shape.Fill() == master.MasterFill; });
  add(criteria.UseOutlineColor, HasOutlineColorOf(*master.MasterOutline));
  add(criteria.UseOutlineWidth, [width = master.MasterOutline->Width()](IVGShape shape) {
    return IsSameWidth(width, shape.Outline().Width());
  });
  add(criteria.UseShapeSize, [&](IVGShape shape) { return HasSizeOf(master, shape, 0.001); });
  add(criteria.UseShapeType,
      [type = master.Type()](IVGShape shape) { return shape.Type() == type; });
  // Every curve has nodes and paths, so none equals a master that is no curve.
  const CurveCounts counts =
      master.Type() == VGShapeType::Curve ? CountsOf(master.MasterShape) : CurveCounts{};
  add(criteria.UseCurveNodeCount, [counts](IVGShape shape) {
    return shape.Type() == VGShapeType::Curve && CountsOf(shape).nodes == counts.nodes;
  });
  add(criteria.UseCurvePathCount, [counts](IVGShape shape) {
    return shape.Type() == VGShapeType::Curve && CountsOf(shape).paths == counts.paths;
  });
  return tests;
}

// With its group, a shape would be measured twice and replaced twice.
void LeaveOutGroupsOfFound(std::vector<IVGShape>& found) {
  std::set<ShapeId> groups;
  for (const IVGShape& shape : found) {
    IVGShape group = shape.ParentGroup();
    while (group && groups.insert(group.Id()).second) group = group.ParentGroup();
  }
  std::erase_if(found, [&](const IVGShape& shape) { return groups.contains(shape.Id()); });
}

void AdvancedSearch(const SearchMaster& master, const SearchCriteria& criteria,
                    Progress& progress) {
  const std::vector<Test> tests = TestsOf(criteria, master);
  const auto passesAll = [&](const IVGShape& shape) {
    return !tests.empty() &&
           std::ranges::all_of(tests, [&](const Test& test) { return test(shape); });
  };
  const IVGShapeRange scope = ScopeOfSearch(criteria.UseActiveLayerOnly);
  std::vector<IVGShape> found =
      Matches(criteria.UseInsideGroups ? scope.AllShapes() : scope, passesAll, progress);
  if (master.Type() != VGShapeType::Group) LeaveOutGroupsOfFound(found);
  IVGShapeRange(std::move(found)).Select();
}

}  // namespace

SearchMaster SearchMaster::OfSelectedShape() {
  const IVGShape shape = ActiveDocument().Selection().Shape(1);
  const SelectionExtent size = SelectionSize().value_or(SelectionExtent{});
  return {shape, shape.Fill().Copy(), shape.Outline().Copy(), size.Width, size.Height};
}

std::optional<VGShapeType> SearchMaster::Type() const try {
  return MasterShape.Type();
} catch (const HostError&) {
  return std::nullopt;
}

bool SearchMaster::Allows(SearchMode mode) const {
  if (mode == SearchMode::kSameSize) return MasterWidth + MasterHeight > 0;
  if (mode == SearchMode::kInside) return Type() == VGShapeType::Curve;
  return mode == SearchMode::kSizeRange || MasterShape;
}

void RunSearch(SearchMode mode, const SearchMaster& master, const SearchCriteria& criteria,
               Progress& progress) {
  if (!GetHostState().HasDocument || !master.Allows(mode)) return;
  if (mode == SearchMode::kInside) return SearchInside(master.MasterShape, progress);
  const DocumentJob job(UndoName(22));
  if (mode == SearchMode::kAdvanced) return AdvancedSearch(master, criteria, progress);
  // Equal holes come back from a file with rounded numbers that differ by their last decimal, which
  // is 0.035 mm for one decimal of a point. The next drill is wider than that.
  constexpr double kLastDecimal = 0.04;
  SelectMatches(
      [&](const IVGShape& shape) {
        if (mode == SearchMode::kSameFill) return shape.Fill() == master.MasterFill;
        if (mode == SearchMode::kSameOutline) return shape.Outline() == master.MasterOutline;
        if (mode == SearchMode::kSameSize) return HasSizeOf(master, shape, kLastDecimal);
        return HasSizeInRange(criteria, shape);
      },
      progress);
}

}  // namespace cleanup
