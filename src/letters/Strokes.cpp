#include "letters/Strokes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>

#include "bridge/Selection.h"
#include "bridge/Stacking.h"
#include "curves/Clipping.h"
#include "curves/IndexedPath.h"
#include "curves/ModelData.h"
#include "curves/Winding.h"
#include "host/IVGShape.h"
#include "model/Gaps.h"

namespace letters {

namespace {

constexpr double kTouching = 0.05;  // mm; what overlaps by less only touches
constexpr int kMostStrokes = 200;   // More are a pattern, which would take long.

// Whether some of the path lies inside the other one, and some of it outside.
bool LiesInPart(const IndexedPath& path, const IndexedPath& other) {
  std::vector<Meeting> meetings = MeetingsOf(path.Path(), other);
  if (meetings.size() < 2) return false;
  std::ranges::sort(meetings, {}, &Meeting::from);
  const int count = path.Path().SegmentCount();
  Meeting again = meetings.front();
  again.from += count;
  meetings.push_back(again);
  bool inside = false, outside = false;
  double from = meetings.front().to;
  for (const Meeting& next : meetings) {
    if (next.from > from) {
      const double middle = (from + next.from) / 2;
      const int segment = static_cast<int>(middle);
      const TNodeSimple point = PointOf(SegmentOf(path.Path(), segment % count), middle - segment);
      const VGPlace place = other.PlaceOf(point, kTouching);
      inside |= place == VGPlace::Inside;
      outside |= place == VGPlace::Outside;
    }
    from = std::max(from, next.to);
  }
  return inside && outside;
}

// A slit of one of them may run into the other one, which yet lies wholly in it.
bool Cross(const IndexedPath& path, const IndexedPath& other) {
  return LiesInPart(path, other) && LiesInPart(other, path);
}

// Whether the line is the outline that was drawn round a filled letter.
bool RunsAlong(const IndexedPath& line, const IndexedPath& edge) {
  const TRectDbl &a = line.Box(), &b = edge.Box();
  const double apart = std::max({std::abs(a.Left - b.Left), std::abs(a.Right - b.Right),
                                 std::abs(a.Top - b.Top), std::abs(a.Bottom - b.Bottom)});
  if (apart > kTouching) return false;
  for (int i = 0; i < edge.Path().SegmentCount(); ++i) {
    if (!line.NearestPlace(PointOf(SegmentOf(edge.Path(), i), 0.5), kTouching)) return false;
  }
  return true;
}

TZelkOnePath WithLookOf(const TZelkOnePath& source, TZelkOnePath path) {
  path.Name = source.Name;
  path.Color = source.Color;
  path.Solid = source.Solid;
  path.Tag = source.Tag;
  return path;
}

struct Outline {
  int place = 0;  // among the paths of the letter
  int curve = 0;
  int solid = 0;
  int coat = 0;  // Filled outlines of one coat have nothing of another colour between them.
  CurvePath path;
  int set = 0;            // the first outline of those that are joined with it
  bool crosses = false;   // another one of its coat
  bool isSecond = false;  // It is drawn along the edge of a filled one.
};

class Letter {
 public:
  // Lines without a fill are strokes of a letter only where they are one curve. Its number is their
  // Tag; a group that was read as one shape no longer `knowsCurves`. A line along the edge of a
  // filled outline goes where one of the two curves is `redrawn`.
  Letter(const TZelkOneCurve& letter, bool knowsCurves, std::vector<bool> redrawn)
      : knowsCurves_(knowsCurves), redrawn_(std::move(redrawn)) {
    std::map<int, int> setOfSolid;
    int coat = 1, fill = -1;
    for (int i = 0; i < letter.PathCount(); ++i) {
      const TZelkOnePath& path = letter.Path[i];
      CurveData data = path.Closed() ? DataOf(path) : CurveData();
      if (data.paths.empty()) continue;
      const int next = static_cast<int>(outlines_.size());
      const int set =
          path.Solid > 0 ? setOfSolid.try_emplace(path.Solid, next).first->second : next;
      if (path.Solid > 0 && path.Color.Fill != fill) {
        fill = path.Color.Fill;
        ++coat;
      }
      outlines_.push_back(
          {i, path.Tag, path.Solid, path.Solid > 0 ? coat : 0, std::move(data.paths.front()), set});
    }
    std::vector<TRectDbl> boxes;
    for (const Outline& outline : outlines_) {
      indexed_.emplace_back(outline.path);
      boxes.push_back(indexed_.back().Box());
    }
    const ScatteredBoxes near(boxes);
    for (int i = 0; i < std::ssize(outlines_); ++i) {
      near.Visit(boxes[i], 0, [&](std::size_t other) {
        if (static_cast<int>(other) > i) Compare(i, static_cast<int>(other));
      });
    }
  }

  // Returns the paths of the letter with those joined that cross, or nothing when none do.
  std::optional<std::vector<TZelkOnePath>> Joined(const TZelkOneCurve& letter) {
    std::map<int, std::vector<int>> sets;
    std::vector<bool> goes(letter.Path.size());
    for (int i = 0; i < std::ssize(outlines_); ++i) {
      if (outlines_[i].isSecond) goes[outlines_[i].place] = true;
      sets[SetOf(i)].push_back(i);
    }
    std::map<int, std::vector<TZelkOnePath>> joined;  // by the place of their first outline
    for (const auto& [first, set] : sets) {
      const auto strokes = std::ranges::count_if(set, [&](int i) { return outlines_[i].crosses; });
      isCrossing_ |= strokes > kMostStrokes;
      if (strokes == 0 || strokes > kMostStrokes) continue;
      for (const int i : set) goes[outlines_[i].place] = true;
      joined[outlines_[first].place] = Join(set, letter);
    }
    if (std::ranges::count(goes, true) == 0) return std::nullopt;
    std::vector<TZelkOnePath> paths;
    for (int i = 0; i < letter.PathCount(); ++i) {
      if (goes[i]) {
        redrawn_[letter.Path[i].Tag] = true;
      } else {
        paths.push_back(letter.Path[i]);
      }
      if (const auto found = joined.find(i); found != joined.end())
        std::ranges::move(found->second, std::back_inserter(paths));
    }
    return paths;
  }

  bool IsCrossing() const { return isCrossing_; }
  const std::vector<bool>& Redrawn() const { return redrawn_; }

 private:
  int SetOf(int outline) {
    while (outlines_[outline].set != outline) {
      int& set = outlines_[outline].set;
      outline = set = outlines_[set].set;
    }
    return outline;
  }

  void Compare(int a, int b) {
    // The one with fewer segments asks, since the other one is indexed.
    if (outlines_[a].path.nodes.size() > outlines_[b].path.nodes.size()) std::swap(a, b);
    Outline &one = outlines_[a], &other = outlines_[b];
    if ((one.solid > 0) != (other.solid > 0)) {
      const int line = one.solid > 0 ? b : a;
      outlines_[line].isSecond |= (redrawn_[one.curve] || redrawn_[other.curve]) &&
                                  RunsAlong(indexed_[line], indexed_[a + b - line]);
    } else if (one.coat != other.coat ||
               (one.solid == 0 && !(knowsCurves_ && one.curve == other.curve))) {
      return;
    } else if (one.solid != other.solid && SetOf(a) == SetOf(b)) {
      return;  // Other strokes join them already.
    } else if (Cross(indexed_[a], indexed_[b])) {
      if (one.solid > 0 && one.solid == other.solid) {
        isCrossing_ = true;
        return;
      }
      one.crosses = other.crosses = true;
      const int first = SetOf(a), second = SetOf(b);
      outlines_[std::max(first, second)].set = std::min(first, second);
    }
  }

  // Of lines without a fill, one that lies in another one is its hole.
  int OwnerOf(int line, const std::vector<int>& set) const {
    const auto width = [&](int i) { return indexed_[i].Box().Width(); };
    int around = line;
    for (const int outer : set) {
      if (width(outer) > width(line) && (around == line || width(outer) < width(around)) &&
          indexed_[outer].PlaceOf(outlines_[line].path.nodes[0].position, 0) == VGPlace::Inside &&
          !Cross(indexed_[line], indexed_[outer]))
        around = outer;
    }
    return around == line ? line : OwnerOf(around, set);
  }

  std::vector<TZelkOnePath> Join(const std::vector<int>& set, const TZelkOneCurve& letter) {
    std::vector<OwnedPath> owned;
    for (const int i : set)
      owned.push_back(
          {&outlines_[i].path, outlines_[i].solid > 0 ? outlines_[i].solid : OwnerOf(i, set)});
    std::vector<TZelkOnePath> paths;
    for (const Boundary& boundary : BoundariesOf(owned, Cover::Union)) {
      const TZelkOnePath& source = letter.Path[outlines_[set[boundary.source]].place];
      paths.push_back(WithLookOf(source, ModelOf(boundary.path)));
      paths.back().Tag = outlines_[set.front()].curve;
    }
    return paths;
  }

  const bool knowsCurves_;
  std::vector<bool> redrawn_;  // by the number of the curve
  bool isCrossing_ = false;
  std::vector<Outline> outlines_;
  std::vector<IndexedPath> indexed_;
};

// Whether both are pieces of one outline. The open sides of two letters that stand beside each
// other lie in a row, so their far ends are further apart.
bool GoesOnIn(const TZelkOnePath& path, const TZelkOnePath& other) {
  constexpr double kNear = 1.1;  // mm; some draw gaps of 1 mm, or of 4 pixels
  if (&path == &other || other.Closed() || other.Solid != path.Solid || other.Segment.empty())
    return false;
  const auto endsOf = [](const TZelkOnePath& piece) {
    return std::array{piece.Segment.front().StartNode, piece.Segment.back().EndNode};
  };
  const std::array ends = endsOf(path), others = endsOf(other);
  const double gap = Distance(ends[0], ends[1]), otherGap = Distance(others[0], others[1]);
  for (const int i : {0, 1}) {
    for (const int j : {0, 1}) {
      const double apart = Distance(ends[i], others[j]);
      const double rest = Distance(ends[1 - i], others[1 - j]);
      if (apart < kTouching ||
          (apart < std::min({kNear, gap, otherGap}) && rest < std::hypot(gap, otherGap) + kNear))
        return true;
    }
  }
  return false;
}

// A fill shows its edge also where the outline has a gap, be it that of a counter. A side across a
// small one would be too short to be bent.
void CloseFilledPaths(TZelkOneCurve& letter) {
  constexpr double kSmallGap = 1;  // mm
  for (TZelkOnePath& path : letter.Path) {
    const TZelkOnePath* const alone[] = {&path};
    if (path.Solid == 0 || FilledBehindGap(alone).empty()) continue;
    if (std::ranges::any_of(letter.Path, [&](auto& other) { return GoesOnIn(path, other); }))
      continue;
    const TNodeSimple start = path.Segment.front().StartNode;
    if (Distance(path.Segment.back().EndNode, start) < kSmallGap)
      path.MovePoint(path.SegmentCount(), start);
    path.ClosePath();
  }
}

// A line without a fill that crosses itself becomes the edge of what it runs round. In a filled
// curve, the drawing shows its overlaps as holes.
Strokes RemoveLoops(TZelkOneCurve& letter) {
  std::int64_t work = 10'000'000;
  Strokes strokes = Strokes::kApart;
  std::vector<TZelkOnePath> paths;
  for (TZelkOnePath& path : letter.Path) {
    const auto area = path.Closed() ? WithoutSelfOverlaps(DataOf(path), work) : std::nullopt;
    if (area) strokes = std::max(strokes, path.Solid > 0 ? Strokes::kCrossing : Strokes::kJoined);
    if (area && path.Solid == 0) {
      for (const CurvePath& edge : area->paths) paths.push_back(WithLookOf(path, ModelOf(edge)));
    } else {
      paths.push_back(std::move(path));
    }
  }
  letter.Path = std::move(paths);
  return strokes;
}

}  // namespace

Strokes JoinStrokes(TZelkOneShape& shape) {
  TZelkOneCurve& curve = shape.Curve;
  const bool isOneCurve = IVGShape(shape.OriginalPointer).Type() != VGShapeType::Group;
  CloseFilledPaths(curve);
  Strokes strokes = RemoveLoops(curve);
  Letter letter(curve, isOneCurve, {true});
  if (auto joined = letter.Joined(curve)) {
    curve.Path = std::move(*joined);
    strokes = std::max(strokes, Strokes::kJoined);
  }
  curve.TypePaths();
  return letter.IsCrossing() ? Strokes::kCrossing : strokes;
}

std::vector<RedrawnCurve> CurvesWithJoinedStrokes(const IVGShape& letter) {
  std::vector<IVGShape> parts;
  std::vector<bool> redrawn;
  TZelkOneCurve all;
  for (const IVGShape& part : IVGShapeRange({letter}).AllShapes()) {
    if (part.Type() == VGShapeType::Group || part.Type() == VGShapeType::Bitmap) continue;
    TZelkOneCurve curve = CreateCurveFromShape(part);
    redrawn.push_back(!IsSolid(part) && RemoveLoops(curve) == Strokes::kJoined);
    for (TZelkOnePath& path : curve.Path) {
      path.Tag = static_cast<int>(parts.size());
      if (path.Solid > 0) path.Solid += path.Tag;
      all.AddPath(std::move(path));
    }
    parts.push_back(part);
  }
  const auto join = [&] {
    Letter strokes(all, true, redrawn);
    if (auto joined = strokes.Joined(all)) all.Path = std::move(*joined);
    redrawn = strokes.Redrawn();
  };
  join();
  if (std::ranges::count(redrawn, true) == 0) return {};
  join();  // Now the outlines that were drawn round filled strokes lie along the joined ones.
  std::vector<RedrawnCurve> curves;
  for (int i = 0; i < std::ssize(parts); ++i) {
    if (!redrawn[i]) continue;
    curves.push_back({parts[i], {}});
    std::ranges::copy_if(all.Path, std::back_inserter(curves.back().curve.Path),
                         [&](const TZelkOnePath& path) { return path.Tag == i; });
  }
  return curves;
}

}  // namespace letters
