#include "cleanup/slice/Slice.h"

#include <algorithm>
#include <array>

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "cleanup/BreakPath.h"
#include "cleanup/Conversion.h"
#include "curves/Areas.h"
#include "curves/Closing.h"
#include "curves/CurveEdit.h"
#include "curves/ModelData.h"

namespace cleanup {

namespace {

constexpr double kOnEdge = 0.0001;  // mm

// Where a node lies nearer to a cut than kSameNode, the clipper lets the joint end there.
bool RunsAlong(const Bezier& segment, double TNodeSimple::*axis, double position) {
  return segment.line && std::abs(segment.start.*axis - position) < kSameNode &&
         std::abs(segment.end.*axis - position) < kSameNode;
}

bool RunsAlongLeftOrBottom(const Bezier& segment, const TRectDbl& cell) {
  return RunsAlong(segment, &TNodeSimple::X, cell.Left) ||
         RunsAlong(segment, &TNodeSimple::Y, cell.Bottom);
}

// A line that an outline of the artwork has along the cut is no joint.
bool IsOwnEdge(const Bezier& segment, const IndexedCurve& artwork) {
  return std::ranges::all_of(std::array{0.3, 0.7}, [&](double parameter) {
    const TNodeSimple point = PointOf(segment, parameter);
    const auto near = artwork.PathsNear(Widened(MakeRect(point, point), kSameNode));
    return std::ranges::any_of(near, [&](std::size_t path) {
      const IndexedPath& outline = artwork.Paths()[path];
      return outline.Path().closed && outline.NearestPlace(point, kSameNode);
    });
  });
}

// A joint and a line of the artwork may make one edge. It gets a node where one ends.
void InsertNodesOf(const IndexedCurve& artwork, CurveData& piece, int path, int edge) {
  const Bezier segment = SegmentOf(piece.paths[path], edge);
  const TNodeSimple way = segment.end - segment.start;
  std::vector<double> parameters;
  const TRectDbl box = Widened(BoxOf(segment), kSameNode);
  for (const std::size_t near : artwork.PathsNear(box)) {
    const IndexedPath& outline = artwork.Paths()[near];
    for (const int i : outline.SegmentsNear(box)) {
      for (const CurveNode* node :
           {&outline.Path().SegmentStart(i), &outline.Path().SegmentEnd(i)}) {
        const TNodeSimple ahead = node->position - segment.start;
        const double parameter = Dot(ahead, way) / Dot(way, way);
        if (parameter > 0 && parameter < 1 && Distance(ahead, way * parameter) < kSameNode)
          parameters.push_back(parameter);
      }
    }
  }
  std::ranges::sort(parameters, std::greater());
  double end = 1;
  for (const double parameter : parameters) {
    InsertNode(piece, path, edge, parameter / end);
    end = parameter;
  }
}

// The joints go, and the lines of the artwork stay.
void RemoveCellEdges(CurveData& piece, const TRectDbl& cell, const IndexedCurve& artwork) {
  const auto isOnCut = [&](const Bezier& segment) {
    return RunsAlongLeftOrBottom(segment, cell) ||
           RunsAlong(segment, &TNodeSimple::X, cell.Right) ||
           RunsAlong(segment, &TNodeSimple::Y, cell.Top);
  };
  std::vector<std::uint32_t> edges;
  for (int p = 0; p < std::ssize(piece.paths); ++p) {
    const CurvePath& path = piece.paths[p];
    for (int i = path.SegmentCount(); i-- > 0;) {
      if (isOnCut(SegmentOf(path, i))) InsertNodesOf(artwork, piece, p, i);
    }
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const Bezier segment = SegmentOf(path, i);
      if (isOnCut(segment) && !IsOwnEdge(segment, artwork))
        edges.push_back(path.SegmentStart(i).id);
    }
  }
  NodePlace place;
  for (const std::uint32_t edge : edges) {
    place = FindNode(piece, edge, place).value();
    DeleteSegment(piece, place.path, place.node);
  }
}

// A stretch of an open path that runs exactly along a cut lies inside neither cell. It goes to the
// cell on the right, or above.
void AddLinesOnCut(CurveData& piece, const CurvePath& path, const TRectDbl& cell) {
  const auto inCell = [&](TNodeSimple point) {
    return TNodeSimple{std::clamp(point.X, cell.Left, cell.Right),
                       std::clamp(point.Y, cell.Bottom, cell.Top)};
  };
  for (int i = 0; i < path.SegmentCount(); ++i) {
    const Bezier segment = SegmentOf(path, i);
    const TNodeSimple start = inCell(segment.start), end = inCell(segment.end);
    if (RunsAlongLeftOrBottom(segment, cell) && Distance(start, end) >= kSameNode)
      AppendLine(piece, AddSubPath(piece, start), end);
  }
}

// A stretch that two paths share ends at a node of one of them, so it shows just beside that node.
bool RunsOn(const IndexedPath& path, const IndexedPath& other, const TRectDbl& cell) {
  return std::ranges::any_of(path.SegmentsNear(cell), [&](int i) {
    const Bezier segment = SegmentOf(path.Path(), i);
    return other.NearestPlace(PointOf(segment, 0.01), kOnEdge) ||
           other.NearestPlace(PointOf(segment, 0.99), kOnEdge);
  });
}

// Outlines that lie on each other enclose nothing between them, and would both be lost if they were
// cut together. So they are dealt out to several curves, whose parts fill the same area even-odd.
std::vector<CurveData> WithoutSharedEdges(const std::vector<const IndexedPath*>& paths,
                                          const TRectDbl& cell) {
  std::vector<std::vector<const IndexedPath*>> sets;
  std::vector<CurveData> curves;
  for (const IndexedPath* path : paths) {
    const auto sharesEdge = [&](const IndexedPath* other) {
      return RectsOverlap(path->Box(), other->Box(), kOnEdge) &&
             (RunsOn(*path, *other, cell) || RunsOn(*other, *path, cell));
    };
    std::size_t set = 0;
    while (set < sets.size() && std::ranges::any_of(sets[set], sharesEdge)) ++set;
    sets.resize(std::max(sets.size(), set + 1));
    curves.resize(sets.size());
    sets[set].push_back(path);
    curves[set].paths.push_back(path->Path());
  }
  return curves;
}

// A shape or group of the selection, read once for all cells.
struct Source {
  explicit Source(const IVGShape& given) : shape(given), box(given.Box()) {
    if (shape.Type() == VGShapeType::Bitmap) Refuse(kNoPictures);
    if (shape.Type() == VGShapeType::Curve) {
      curve = shape.Curve().Data();
      indexed.emplace(*curve);
    } else if (shape.Type() == VGShapeType::Group) {
      for (const IVGShape& member : shape.Members()) members.emplace_back(member);
      std::ranges::reverse(members);
    }
  }

  IVGShape shape;
  TRectDbl box;
  CurveRef curve;
  std::optional<IndexedCurve> indexed;
  std::vector<Source> members;  // back to front
};

// The result tests false when nothing of the source lies in the cell.
IVGShape CreatePiece(const Source& source, const TRectDbl& cell, bool removeEdges) {
  if (!RectsOverlap(source.box, cell, kOnEdge)) return {};
  if (source.indexed) {
    CurveData part = PartInCell(*source.indexed, cell, removeEdges);
    if (part.paths.empty()) return {};
    const IVGShape piece = source.shape.Duplicate();
    piece.SetCurve(IVGCurve::Create(std::move(part)));
    return piece;
  }
  IVGShapeRange pieces;
  for (const Source& member : source.members) {
    if (const IVGShape piece = CreatePiece(member, cell, removeEdges)) pieces.Add(piece);
  }
  if (pieces.Count() < 2) return pieces.Count() == 1 ? pieces.Shape(1) : IVGShape();
  const IVGShape group = pieces.Group();
  group.SetName(source.shape.Name());
  return group;
}

// The borders of the cells along one axis, ascending. The outer ones lie clear of the shapes.
std::vector<double> CutsBetween(double low, double high, const SliceSettings& settings,
                                bool vertical) {
  constexpr double kAllowance = 10;
  std::vector<double> cuts;
  if (settings.method == SliceMethod::kTable) {
    const int count = vertical ? settings.columnCount : settings.rowCount;
    for (int i = 1; i < count; ++i) cuts.push_back(low + i * (high - low) / count);
  } else {
    for (const VGGuideline& guideline : ActiveDocument().Guidelines()) {
      if (guideline.vertical == vertical) cuts.push_back(guideline.position);
    }
  }
  std::erase_if(cuts, [&](double cut) { return cut <= low || cut >= high; });
  cuts.insert(cuts.end(), {low - kAllowance, high + kAllowance});
  std::ranges::sort(cuts);
  const auto repeated =
      std::ranges::unique(cuts, [](double a, double b) { return b - a < kOnEdge; });
  cuts.erase(repeated.begin(), repeated.end());
  return cuts;
}

}  // namespace

// Paths fill even-odd, so those that lie wholly in the cell can be kept as they are.
CurveData PartInCell(const IndexedCurve& curve, const TRectDbl& cell, bool removeEdges) {
  CurveData whole, lines;
  std::vector<const IndexedPath*> crossing;
  for (const std::size_t i : curve.PathsNear(Widened(cell, kOnEdge))) {
    const IndexedPath& path = curve.Paths()[i];
    TRectDbl both = cell;
    both.Grow(Widened(path.Box(), kSameNode));
    if (both == cell)
      whole.paths.push_back(path.Path());
    else if (!path.Path().closed)
      AppendPath(lines, path.Path());
    else if (EnclosesNothing(path))
      AppendCurveData(lines, BrokenAt(path.Path(), {PlaceAt(path.Path(), 0)}));
    else
      crossing.push_back(&path);
  }
  if (crossing.empty() && lines.paths.empty()) return whole;

  const CurveData frame = DataOf(TZelkOnePath::CreatePathRectangle(cell));
  CurveData piece;
  for (const CurveData& paths : WithoutSharedEdges(crossing, cell))
    AppendCurveData(piece, Intersected(paths, std::array{&frame}));
  if (!lines.paths.empty()) AppendCurveData(piece, Intersected(lines, std::array{&frame}));
  if (removeEdges) RemoveCellEdges(piece, cell, curve);
  for (const CurvePath& line : lines.paths) AddLinesOnCut(piece, line, cell);
  AppendCurveData(piece, whole);
  return piece;
}

void SliceSelection(const SliceSettings& settings, Progress& progress) {
  DocumentJob job;
  ConvertSelection();
  const bool byTable = settings.method == SliceMethod::kTable;
  if (byTable && settings.columnCount * settings.rowCount == 1) return;
  const Source whole(ActiveDocument().Selection().Group());
  const std::vector<double> XCuts = CutsBetween(whole.box.Left, whole.box.Right, settings, true);
  const std::vector<double> YCuts = CutsBetween(whole.box.Bottom, whole.box.Top, settings, false);
  const std::size_t columns = XCuts.size() - 1, cells = columns * (YCuts.size() - 1);
  if (!byTable && cells == 1) Refuse("No guideline crosses the selection.");

  IVGShape last;
  for (std::size_t i = 0; i < cells; ++i) {
    if (!progress.Step(static_cast<double>(i) / static_cast<double>(cells))) return job.TakeBack();
    const std::size_t column = i % columns, row = i / columns;
    const TRectDbl cell{XCuts[column], YCuts[row + 1], XCuts[column + 1], YCuts[row]};
    const IVGShape piece =
        CreatePiece(whole, Widened(cell, settings.overlap / 2), settings.removeEdges);
    if (!piece) continue;
    piece.PlaceBehind(whole.shape);
    last = piece;
  }
  if (!last) Refuse(texts::kCannotProcess);
  whole.shape.Delete();
  if (settings.removeEdges) last.AddToSelection();
}

}  // namespace cleanup
