#include "letters/acrylic/LiquidAcrylic.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Parallel.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "centerline/CenterLine.h"
#include "curves/Contours.h"
#include "curves/CurveMeasure.h"
#include "curves/ModelData.h"
#include "letters/Strokes.h"
#include "model/Containment.h"
#include "model/Thinning.h"

namespace letters {

namespace {

// The paths are sorted by size. A piece takes the place of its smallest path.
std::vector<ContourGroup> PiecesOf(const std::vector<TZelkOnePath>& paths) {
  ContourGroups found = GroupHoles(paths, {HoleTest::kAreaSign, ContourOrder::kSmallestFirst});
  for (const std::size_t hole : found.looseHoles) found.groups.push_back({hole});
  std::ranges::sort(found.groups, {}, [](const ContourGroup& group) {
    return group.holes.empty() ? group.outer : group.holes.front();
  });
  return std::move(found.groups);
}

CurveData Inset(const CurveData& area, double distance) {
  return ContourOf(area, VGSide::Inside, distance, VGCorner::Square);
}

// The holes of one piece. They are found a ring at a time, so that the work can stop in between.
class HoleFinder {
 public:
  HoleFinder(const TZelkOneCurve& piece, const AcrylicHoleRows& rows)
      : piece_(piece), rows_(rows) {}

  // A piece that gets no rings has all its rows after this.
  void Start() {
    if (rows_.size == 0) return;
    if (rows_.method == HolesMethod::kAdvancedContour) {
      ring_ = Inset(DataOf(piece_), Pitch());
      if (!HasRing()) AddAlong(centerline::CenterLineOfCurve(piece_));
    } else if (rows_.helpContour == 0) {
      AddAlong(centerline::CenterLineOfCurve(piece_));
    } else {
      const CurveData region = Inset(DataOf(piece_), rows_.helpContour);
      tooNarrow_ = region.paths.empty();
      if (!tooNarrow_) AddAlong(centerline::CenterLineOfCurve(ModelOf(region)));
    }
  }

  bool HasRing() const { return !ring_.paths.empty(); }

  // Rings at one pitch from each other, and the centre line of what is left in the middle.
  void AddRing() {
    if (!HasRing()) return;
    const TZelkOneCurve line = ModelOf(ring_);
    ring_ = Inset(ring_, Pitch());
    AddAlong(HasRing() ? line : centerline::CenterLineOfCurve(line));
  }

  void Finish() {
    if (centres_.empty() && rows_.size > 0 && !tooNarrow_) AddInMiddleOfDot();
    // Without a distance the holes of a row touch, and rounding may bring them nearer.
    const auto discOf = [&](TNodeSimple centre) { return Disc{centre, rows_.size / 2}; };
    KeepApart(centres_, discOf, -kSameNode);
  }

  const TNodeSimpleArr& Centres() const { return centres_; }

 private:
  double Pitch() const { return rows_.size + rows_.distance; }

  void AddAlong(const TZelkOneCurve& lines) {
    constexpr double kMostInRow = 100000;
    for (const TZelkOnePath& line : lines.Path) {
      const double length = line.Length();
      const double steps = std::max<double>(TimesIn(length, Pitch()), 1);
      if (steps > kMostInRow) Refuse(texts::kBadParameters);
      for (int i = 0; length > 0 && i <= steps; ++i) {
        AddWhereItFits(line.GetPointPositionAt_New(i * length / steps));
      }
    }
  }

  void AddWhereItFits(TNodeSimple centre) {
    if (piece_.DistanceToPoint(centre) > rows_.size / 2 && piece_.IsPointInsideCurve(centre))
      centres_.push_back(centre);
  }

  // The dot of a letter has no centre line. It is about as long as wide, and so, unlike a stroke,
  // has an inside so far from its edge.
  void AddInMiddleOfDot() {
    constexpr double kFromEdge = 0.28;  // of its length
    const TRectDbl box = piece_.BoundBox();
    const double length = std::max(box.Width(), box.Height());
    const CurveData middle = Inset(DataOf(piece_), kFromEdge * length);
    if (!middle.paths.empty()) AddWhereItFits(BoxOf(middle).Centre());
  }

  const TZelkOneCurve& piece_;
  AcrylicHoleRows rows_;
  bool tooNarrow_ = false;  // for the help contour
  CurveData ring_;          // the next one to get holes
  TNodeSimpleArr centres_;
};

std::optional<TNodeSimpleArr> HoleCentres(const TZelkShapes& pieces, const AcrylicHoleRows& rows,
                                          Progress& progress, BarStretch stretch) {
  constexpr int kMostRings = 100, kRounds = kMostRings + 2;
  std::vector<HoleFinder> finders;
  for (const TZelkOneShape& piece : pieces.Shape) finders.emplace_back(piece.Curve, rows);
  const auto inAll = [&](void (HoleFinder::*work)(), double round) {
    return ForAll(pieces.ShapeCount(), [&](int i) { (finders[i].*work)(); }, progress,
                  {stretch.At(round / kRounds), stretch.At((round + 1) / kRounds)});
  };
  if (!inAll(&HoleFinder::Start, 0)) return std::nullopt;
  for (int ring = 1; ring <= kMostRings && std::ranges::any_of(finders, &HoleFinder::HasRing);
       ++ring) {
    if (!inAll(&HoleFinder::AddRing, ring)) return std::nullopt;
  }
  if (!inAll(&HoleFinder::Finish, kRounds - 1)) return std::nullopt;
  TNodeSimpleArr centres;
  for (const HoleFinder& finder : finders)
    centres.insert(centres.end(), finder.Centres().begin(), finder.Centres().end());
  return centres;
}

}  // namespace

bool ReadAcrylicLetters(TZelkShapes& letters) {
  std::vector<RedrawnCurve> redrawn;
  for (const IVGShape& letter : ActiveDocument().Selection())
    std::ranges::move(CurvesWithJoinedStrokes(letter), std::back_inserter(redrawn));
  // The letters are read from the drawing, so the strokes are joined there, and taken back.
  std::optional<DocumentJob> job;
  if (!redrawn.empty()) job.emplace(UndoName(), JobOptions{.redraw = false, .takeBack = true});
  if (job && ConvertSelectionToCurves(false) >= 0) {
    for (const auto& [shape, curve] : redrawn)
      curve.HasPath() ? shape.SetCurve(CurveOf(curve)) : shape.Delete();
  } else {
    job.reset();  // Reading tells what can't be converted.
  }
  return ReadSelection(letters, ReadMode::kThroughCmx);
}

AcrylicPieces PrepareAcrylicShapes(TZelkShapes selection, int color) {
  constexpr double kBetweenPieces = 100;
  selection.FixDirections(false);
  AcrylicPieces pieces;
  std::vector<TZelkOnePath> paths;
  for (TZelkOneShape& shape : selection.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path) {
      if (path.Closed()) {
        paths.push_back(std::move(path));
      } else {
        ++pieces.openPaths;
      }
    }
  }
  std::ranges::stable_sort(paths, {},
                           [](const TZelkOnePath& path) { return path.Width() + path.Height(); });
  double bottom = 0;
  for (const ContourGroup& group : PiecesOf(paths)) {
    pieces.shapes.AddShape(Outlined(CurveOfGroup(paths, group), color, 1));
    TZelkOneShape& piece = pieces.shapes.Shape.back();
    const TRectDbl box = piece.BoundBox();
    piece.Move(-box.Right, bottom - box.Bottom);
    bottom += box.Height() + kBetweenPieces;
  }
  pieces.shapes.FixDirections(false);
  return pieces;
}

double TotalLength(const TZelkShapes& shapes) {
  double length = 0;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) length += path.Length();
  }
  return length;
}

double NetArea(const TZelkShapes& pieces) {
  double area = 0;
  for (const TZelkOneShape& piece : pieces.Shape) {
    for (const TZelkOnePath& path : piece.Curve.Path) area += path.Area();
  }
  return area;
}

std::optional<TZelkShapes> AcrylicContours(const TZelkShapes& pieces, const AcrylicContour& contour,
                                           Progress& progress) {
  std::vector<CurveData> found(pieces.Shape.size());
  const auto find = [&](int i) {
    found[i] =
        ContourOf(DataOf(pieces.Shape[i].Curve), contour.outside ? VGSide::Outside : VGSide::Inside,
                  contour.distance, contour.round ? VGCorner::Round : VGCorner::Square);
  };
  if (!ForAll(pieces.ShapeCount(), find, progress)) return std::nullopt;
  TZelkShapes contours;
  for (const CurveData& curve : found) {
    if (!curve.paths.empty()) contours.AddShape(Outlined(ModelOf(curve), contour.color, kHairline));
  }
  return contours;
}

std::optional<TZelkShapes> AcrylicHolesIn(const TZelkShapes& pieces, const AcrylicHoleRows& rows,
                                          Progress& progress) {
  constexpr BarStretch kFinding{0, 0.3}, kDrawing{kFinding.to, 1};
  const std::optional<TNodeSimpleArr> centres = HoleCentres(pieces, rows, progress, kFinding);
  if (!centres) return std::nullopt;
  TZelkShapes holes;
  holes.Shape.reserve(centres->size());
  for (const TNodeSimple centre : *centres) {
    const double done = static_cast<double>(holes.ShapeCount()) / centres->size();
    if (!progress.Step(kDrawing.At(done))) return std::nullopt;
    TZelkOneCurve circle;
    circle.AddPathCircle(centre, rows.size / 2);
    holes.AddShape(Outlined(std::move(circle), rows.color, kHairline));
  }
  return holes;
}

}  // namespace letters
