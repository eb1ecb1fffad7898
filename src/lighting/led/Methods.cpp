#include "lighting/led/Methods.h"

#include <algorithm>
#include <array>
#include <functional>
#include <utility>

#include "base/Message.h"
#include "base/Random.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "centerline/CenterLine.h"
#include "curves/Areas.h"
#include "curves/Contours.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "effects/CircleFill.h"
#include "lighting/ProgressShare.h"
#include "lighting/led/Patterns.h"
#include "model/Containment.h"

namespace lighting {

namespace {

VGCorner CornerOf(RowCorner corner) {
  return std::array{VGCorner::Square, VGCorner::Bevel, VGCorner::Round}[static_cast<int>(corner)];
}

// The result has no path when the area is used up. A line has no inside, and its outside runs round
// both of its ends.
CurveData RowBeside(const CurveData& row, VGSide side, double offset, RowCorner corner) {
  if (side == VGSide::Inside || std::ranges::any_of(row.paths, &CurvePath::closed))
    return ContourOf(row, side, offset, CornerOf(corner));
  if (corner == RowCorner::kRound) return StrokeArea(row, 2 * offset, VGCap::Round, VGJoin::Round);
  return StrokeArea(row, 2 * offset, VGCap::Square,
                    corner == RowCorner::kBevel ? VGJoin::Bevel : VGJoin::Mitre);
}

TRectDbl BoxOfAll(const Letters& letters) {
  TRectDbl box = TRectDbl::Empty();
  for (const CurveData& letter : letters) box.Grow(BoxOf(letter));
  return box;
}

// An area that is asked about many points.
class Area {
 public:
  explicit Area(const CurveData& outline) : curve_(ModelOf(outline)) {
    for (const TZelkOnePath& path : curve_.Path) outlines_.emplace_back(path);
  }
  Area(Area&&) = default;  // The outlines refer to the paths, which a move leaves in place.

  const TZelkOneCurve& Curve() const { return curve_; }
  bool Contains(TNodeSimple point) {
    bool inside = false;
    for (std::size_t i = 0; i < outlines_.size(); ++i)
      inside ^= PointInRect(point, curve_.Path[i].BoundBox()) && outlines_[i].Contains(point);
    return inside;
  }

 private:
  TZelkOneCurve curve_;
  std::vector<IndexedOutline> outlines_;
};

// The rows and columns that cover a box. They count from the page's origin, so that the LEDs of
// neighbouring letters stand in line.
struct Grid {
  Grid(const TRectDbl& box, double degrees, double colStep, double rowStep) {
    const TNodeSimple along = Towards(Radians(degrees));
    const TNodeSimple across = LeftOf(along);
    column = along * colStep;
    row = across * rowStep;
    TRectDbl cells = TRectDbl::Empty();
    for (const double x : {box.Left, box.Right}) {
      for (const double y : {box.Bottom, box.Top})
        cells.Grow(TNodeSimple{Dot({x, y}, along) / colStep, Dot({x, y}, across) / rowStep});
    }
    RefuseTooMany((cells.Width() + 1) * (cells.Height() + 1), kMostCells);
    firstRow = Trunc(cells.Bottom) - 1;
    lastRow = Trunc(cells.Top) + 1;
    firstColumn = Trunc(cells.Left) - 1;
    lastColumn = Trunc(cells.Right) + 1;
  }
  TNodeSimple At(double i, double j) const { return row * i + column * j; }
  double ShareBefore(double i) const { return (i - firstRow) / (lastRow + 1 - firstRow); }

  static constexpr double kMostCells = 1e8;
  TNodeSimple row, column;
  std::int64_t firstRow, lastRow, firstColumn, lastColumn;
};

// One job: it collects LEDs letter by letter.
class Placer {
 public:
  Placer(const Letters& letters, const TFilterLEDs& filter, double step, Progress& progress)
      : letters_(letters), filter_(filter), progress_(progress), step_(step) {}

  TOneLEDArr Finish() {
    if (progress_.Stopped()) return {};
    if (filter_.FixIntersections) RemoveOverlappingLEDs(placed_, filter_.Diameter());
    return std::move(placed_);
  }

 protected:
  void ForEachLetter(const std::function<void(const CurveData&)>& place) {
    for (std::size_t i = 0; i < letters_.size() && !progress_.Stopped(); ++i) {
      share_ = ShareOf(progress_, i, letters_.size());
      const std::size_t before = placed_.size();
      place(letters_[i]);
      for (std::size_t led = before; led < placed_.size(); ++led) {
        placed_[led].Letter = i;
        placed_[led].First = placed_[before].Centre;
      }
      share_.Step(1);
    }
  }

  void Along(const TZelkOnePath& path) { PlaceLEDsAlongPath(placed_, path, step_, filter_); }
  void Along(const CurveData& row) {
    for (const CurvePath& path : row.paths) Along(ModelOf(path));
  }

  const Letters& letters_;
  const TFilterLEDs& filter_;
  TOneLEDArr placed_;
  Progress& progress_;
  Progress share_;  // of the letter in work

 private:
  double step_;
};

class CurvePlacer : public Placer {
 public:
  CurvePlacer(const Letters& letters, const TFilterLEDs& filter, const CurveSettings& settings,
              Progress& progress)
      : Placer(letters, filter, settings.CurveDX, progress), settings_(settings) {}

  void Place() {
    ForEachLetter([this](const CurveData& letter) {
      if (settings_.CurveMethod != CurveWay::kAroundCurve) Along(letter);
      if (settings_.CurveMethod == CurveWay::kOnOffsetCurve) Beside(ModelOf(letter));
      if (settings_.CurveMethod != CurveWay::kAroundCurve) return;
      if (settings_.CurveContourDirection != RowSide::kOutside) Around(letter, VGSide::Inside);
      if (settings_.CurveContourDirection != RowSide::kInside) Around(letter, VGSide::Outside);
    });
  }

 private:
  void Around(CurveData row, VGSide side) {
    const double rows = settings_.CurveContourSteps;
    for (int i = 0; i < rows && !row.paths.empty() && share_.Step(i / rows); ++i) {
      const double offset = i == 0 ? settings_.CurveGap : filter_.RowStep(settings_.CurveDY);
      if (offset > 0) row = RowBeside(row, side, offset, settings_.CurveContourCorner);
      Along(row);
    }
  }

  void Beside(const TZelkOneCurve& letter) {
    const double step = filter_.RowStep(settings_.CurveOffsetDY);
    const double rows = settings_.CurveOffsetSteps;
    for (int i = 1; i < rows && share_.Step(i / rows); ++i) {
      for (const TZelkOnePath& path : letter.Path)
        Along(path.GetParallelPath(i * step, settings_.CurveOffsetReverse));
    }
  }

  const CurveSettings& settings_;
};

class Filler : public Placer {
 public:
  Filler(const Letters& letters, const TFilterLEDs& filter, const FillSettings& fill,
         Progress& progress)
      : Placer(letters, filter, fill.FillDX, progress),
        fill_(fill),
        colStep_(filter.ColStep(fill.FillDX)),
        rowStep_(filter.RowStep(fill.FillDY)),
        margin_(fill.FillGap + (filter.BetweenCenters ? 0.01 : filter.LEDHeight / 2)) {}

  void Place() {
    const bool needsRows =
        fill_.FillMethod <= FillWay::kIsland ||
        (fill_.FillMethod == FillWay::kShape && fill_.FillShapeMethod != FillPattern::kStar);
    if (colStep_ <= 0 || (needsRows && rowStep_ <= 0)) Refuse(texts::kBadParameters);
    switch (fill_.FillMethod) {
      case FillWay::kMatrix:
        if (fill_.FillAutoMatch) return FillLEDsMatrixAutoMatch(fill_.FillMatrixAngle);
        return FillLEDsMatrix(fill_.FillMatrixAngle, false);
      case FillWay::kShiftedMatrix:
        return FillLEDsMatrix(fill_.FillShiftAngle, true);
      case FillWay::kIsland:
        return FillLEDsIsland();
      case FillWay::kCenterLine:
        return FillLEDsCenterLine();
      case FillWay::kShape:
        return FillLEDsShape();
      case FillWay::kRandom:
        return FillLEDsRandom();
    }
  }

 private:
  // The part of a letter in which the centres of the LEDs may lie.
  CurveData InsetOf(const CurveData& letter, RowCorner corner = RowCorner::kSharp) const {
    return RowBeside(letter, VGSide::Inside, margin_, corner);
  }

  void ForEachInset(const std::function<void(const CurveData&)>& place) {
    ForEachLetter([&](const CurveData& letter) {
      if (const CurveData inset = InsetOf(letter); !inset.paths.empty()) place(inset);
    });
  }

  // Here the distance between rows is that from an LED to its slanting neighbours.
  double ShiftedRowStep() const {
    const bool edges = !filter_.BetweenCenters;
    const double slant = fill_.FillDY + (edges ? std::max(filter_.LEDWidth, filter_.LEDHeight) : 0);
    const double rise = std::sqrt(std::max(slant * slant - colStep_ * colStep_ / 4, 0.0));
    return edges ? std::max(filter_.LEDHeight / 2, rise) : rise;
  }

  void FillLEDsMatrix(double angle, bool shifted) {
    const double rowStep = shifted ? ShiftedRowStep() : rowStep_;
    if (rowStep == 0) return;
    ForEachInset([&](const CurveData& inset) {
      Area area(inset);
      const Grid grid(BoxOf(inset), angle, colStep_, rowStep);
      for (auto i = grid.firstRow; i <= grid.lastRow && share_.Step(grid.ShareBefore(i)); ++i) {
        const double shift = shifted && i % 2 == 0 ? 0 : 0.5;
        for (auto j = grid.firstColumn; j <= grid.lastColumn; ++j) {
          const TNodeSimple point = grid.At(i, j + shift);
          if (area.Contains(point)) placed_.push_back({point, AngleOfLED(filter_.Rotate, angle)});
        }
        RefuseTooMany(placed_.size());
      }
    });
  }

  void FillLEDsMatrixAutoMatch(double angle) {
    constexpr std::size_t kRowsAtOnce = 100;
    ForEachInset([&](const CurveData& inset) {
      const Grid grid(BoxOf(inset), angle, colStep_, rowStep_);
      CurveData rows;
      for (auto i = grid.firstRow; i <= grid.lastRow; ++i) {
        AppendLine(rows, AddSubPath(rows, grid.At(i, grid.firstColumn)),
                   grid.At(i, grid.lastColumn));
        if (rows.paths.size() < kRowsAtOnce && i < grid.lastRow) continue;
        Along(Intersected(std::exchange(rows, {}), std::array{&inset}));
        if (!share_.Step(grid.ShareBefore(i))) return;
      }
    });
  }

  void FillLEDsIsland() {
    constexpr double kMostInnerRows = 100;
    const RowCorner corner = fill_.FillIslandCorners;
    ForEachLetter([&](const CurveData& letter) {
      const CurveData first = InsetOf(letter, corner);
      const std::size_t before = placed_.size();
      Along(first);
      for (int i = 1; i <= kMostInnerRows && share_.Step(i / kMostInnerRows); ++i) {
        const CurveData row = RowBeside(first, VGSide::Inside, i * rowStep_, corner);
        if (row.paths.empty()) break;
        Along(row);
      }
      if (corner == RowCorner::kBevel) KeepMargin(letter, before);
      LightDarkOutlines(ModelOf(letter), first, before);
    });
  }

  // A row shorter than the distance between LEDs has none. An outline that would stay dark for it,
  // such as the dot of an i, gets one in the middle. One LED would not light a larger outline,
  // whose row is only a crumb where two strokes meet.
  void LightDarkOutlines(const TZelkOneCurve& letter, const CurveData& row, std::size_t first) {
    if (row.paths.empty()) return;
    Area area(row);
    for (const TZelkOnePath& outline : letter.Path) {
      const double reach = colStep_ + 2 * margin_;
      if (outline.Type_ != 1 || std::max(outline.Width(), outline.Height()) > reach) continue;
      const auto lights = [&](const TOneLED& led) { return outline.IsPointInsidePath(led.Centre); };
      if (std::any_of(placed_.begin() + first, placed_.end(), lights)) continue;
      for (const TZelkOnePath& ring : area.Curve().Path) {
        const TNodeSimple start = ring.Segment.front().StartNode, middle = ring.BoundBox().Centre();
        if (!outline.IsPointInsidePath(start)) continue;
        placed_.push_back({area.Contains(middle) ? middle : start, AngleOfLED(filter_.Rotate, 0)});
        break;
      }
    }
  }

  // A bevel cuts across an inner corner, nearer to it than the margin. LEDs on it move back from
  // the corner, and are left out where there is no room for that.
  void KeepMargin(const CurveData& letter, std::size_t first) {
    constexpr double kNearEnough = 0.01;
    const auto tooNear = [&](TNodeSimple at) { return HitAt(letter, at, margin_ - kNearEnough); };
    TOneLEDArr leds(placed_.begin() + first, placed_.end());
    placed_.resize(first);
    for (TOneLED& led : leds) {
      if (const auto edge = tooNear(led.Centre)) {
        if (edge->gap == 0) continue;
        led.Centre = Between(edge->point, led.Centre, margin_ / edge->gap);
        if (tooNear(led.Centre)) continue;
      }
      placed_.push_back(led);
    }
  }

  void FillLEDsCenterLine() {
    ForEachLetter([&](const CurveData& letter) {
      const TZelkOneCurve outline = ModelOf(letter);
      const auto lines = centerline::CenterLinesOfCurves({&outline, 1}, share_);
      for (const TZelkOnePath& path : lines.front().Path) Along(path);
    });
  }

  void FillLEDsShape() {
    const TRectDbl box = BoxOfAll(letters_);
    const CurveData pattern =
        PatternOf(fill_, std::max(box.Width(), box.Height()), rowStep_, progress_);
    const double lines = pattern.paths.size();
    std::vector<Area> areas;
    ForEachLetter([&](const CurveData& letter) {
      const CurveData inset = InsetOf(letter);
      if (inset.paths.empty()) return;
      areas.emplace_back(inset);
      for (int i = 0; i < lines && share_.Step(i / lines); ++i)
        Along(LinesInside(pattern.paths[i], letter));
    });
    std::erase_if(placed_, [&](const TOneLED& led) {
      return std::ranges::none_of(areas, [&](Area& area) { return area.Contains(led.Centre); });
    });
  }

  void FillLEDsRandom() {
    ForEachInset([&](const CurveData& inset) {
      Area area(inset);
      if (fill_.FillRandomMethod == RandomWay::kPick)
        PickAtRandom(area);
      else
        FillUniformly(area);
    });
    RemoveOverlappingLEDs(placed_,
                          fill_.FillDX + (filter_.BetweenCenters ? 0 : filter_.Diameter()));
  }

  void PickAtRandom(Area& area) {
    const TRectDbl box = area.Curve().BoundBox();
    const auto upTo = [](double length) { return Trunc(Random() * length * 1000) / 1000.0; };
    for (int i = 0; i < fill_.FillRandomCount; ++i) {
      const TNodeSimple point{box.Left + upTo(box.Width()), box.Bottom + upTo(box.Height())};
      if (area.Contains(point)) placed_.push_back({point});
    }
  }

  void FillUniformly(const Area& area) {
    const double radius =
        filter_.BetweenCenters ? 0.01 : (filter_.LEDWidth + filter_.LEDHeight) / 4;
    const effects::TInputCircles request{
        .Circle = {{.R = radius}}, .CircDist = fill_.FillDX, .IgnoreEdge = true};
    TZelkOneShape shape;
    shape.Curve = area.Curve();
    for (const effects::TOneOutputCircle& circle :
         effects::FillCirclesForShape(request, shape, share_))
      placed_.push_back({{circle.x, circle.y}});
  }

  const FillSettings& fill_;
  double colStep_, rowStep_;
  double margin_;  // from the letter's edge to the centre of an LED
};

}  // namespace

TOneLEDArr PlaceLEDsOnCurves(const Letters& letters, const TFilterLEDs& filter,
                             const CurveSettings& settings, Progress& progress) {
  CurvePlacer placer(letters, filter, settings, progress);
  placer.Place();
  return placer.Finish();
}

TOneLEDArr RunLEDFill(const Letters& letters, const TFilterLEDs& filter, const FillSettings& fill,
                      Progress& progress) {
  TFilterLEDs used = filter;
  // A random fill thins its LEDs out by its own distance.
  if (fill.FillMethod == FillWay::kRandom) used.FixIntersections = false;
  Filler filler(letters, used, fill, progress);
  filler.Place();
  return filler.Finish();
}

}  // namespace lighting
