#include "letters/eyelets/Eyelets.h"

#include <algorithm>
#include <cstdio>
#include <numbers>

#include "base/Clock.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "base/Translate.h"
#include "base/Units.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/WriteShapes.h"
#include "curves/Contours.h"
#include "letters/eyelets/LabelPlace.h"
#include "model/BoxTree.h"
#include "model/Corner.h"
#include "model/Sides.h"
#include "model/Thinning.h"

namespace letters {

namespace {

constexpr double kCorner = 135;  // Segments that meet at fewer degrees make a corner.

double GapFromBandEdge(const EyeletParameters& p) {
  return p.gapFromImage ? p.band - p.gap : p.gap;
}

double Outwards(double distance, const EyeletParameters& p) {
  return p.direction == BandDirection::kInside ? -distance : distance;
}

// Both ends of a row have an eyelet.
std::int64_t CountInRow(double length, double distance, int asked, const EyeletParameters& p) {
  if (p.mode == EyeletMode::kNone) return 0;
  const std::int64_t wanted = p.useDistance ? TimesIn(length, distance) + 1 : asked;
  return p.mode == EyeletMode::kRegular ? std::max<std::int64_t>(wanted, 2) : 2;
}

std::vector<double> RowBetween(double from, double to, std::int64_t count) {
  std::vector<double> places;
  for (std::int64_t i = 0; i < count; ++i) {
    places.push_back(std::lerp(from, to, static_cast<double>(i) / static_cast<double>(count - 1)));
  }
  return places;
}

// The eyelets of a box stand on the sides of the frame, in rows that end where `ends` does.
struct RowsRoundBox {
  RowsRoundBox(const TRectDbl& artwork, const EyeletParameters& p)
      : flaps(p.direction == BandDirection::kRollOver),
        frame(Widened(artwork, Outwards(p.band - GapFromBandEdge(p), p))),
        ends(flaps ? Widened(artwork, -GapFromBandEdge(p)) : frame),
        across(CountInRow(ends.Right - ends.Left, p.distance.X, p.columns, p)),
        up(CountInRow(ends.Top - ends.Bottom, p.sameDistance ? p.distance.X : p.distance.Y, p.rows,
                      p)) {}

  bool flaps;  // else the level rows have the corners
  TRectDbl frame, ends;
  std::int64_t across, up;
};

TZelkOneShape EyeletAtOrigin(const EyeletParameters& p) {
  const EyeletMark& mark = p.mark;
  const bool both = mark.shape == EyeletShape::kEyeletAndCross;
  TZelkOneShape eyelet;
  if (both || mark.shape == EyeletShape::kEyelet) eyelet.Curve.AddPathCircle({}, mark.size / 2);
  if (both || mark.shape == EyeletShape::kCross) {
    eyelet.Curve.AddPathLine({mark.crossSize / 2, 0}, {-mark.crossSize / 2, 0});
    eyelet.Curve.AddPathLine({0, mark.crossSize / 2}, {0, -mark.crossSize / 2});
  }
  if (mark.shape == EyeletShape::kRectangle) {
    const TNodeSimple corner{mark.size / 2, (mark.square ? mark.size : mark.height) / 2};
    eyelet.Curve.AddPathRectangle(corner * -1, corner);
  }
  eyelet.ColorSet(mark.fillColor, mark.outlineColor, p.outlineWidth);
  return eyelet;
}

struct EyeletPlace {
  TNodeSimple centre;
  double angle = 0;
};

// Two convex shapes are apart when a line between them runs along a side of one.
bool RectanglesOverlap(const EyeletPlace& a, const EyeletPlace& b, TNodeSimple size) {
  for (const double angle : {a.angle, b.angle}) {
    for (const TNodeSimple axis : {Towards(angle), LeftOf(Towards(angle))}) {
      double reach = 0;
      for (const EyeletPlace* one : {&a, &b}) {
        const TNodeSimple along = Towards(one->angle);
        reach +=
            (std::abs(Dot(along, axis)) * size.X + std::abs(Dot(LeftOf(along), axis)) * size.Y) / 2;
      }
      if (std::abs(Dot(b.centre - a.centre, axis)) > reach - kSameNode) return false;
    }
  }
  return true;
}

// Of eyelets that overlap, the first stays. Those that only touch all do.
std::vector<EyeletPlace> WithoutOverlaps(std::vector<EyeletPlace> places, const EyeletMark& mark) {
  if (mark.shape != EyeletShape::kRectangle) {
    const double size = mark.shape == EyeletShape::kCross ? mark.crossSize : mark.size;
    KeepApart(
        places, [](const EyeletPlace& place) { return Disc{place.centre}; },
        std::max(size - kSameNode, kSameNode));
    return places;
  }
  const TNodeSimple size{mark.size, mark.square ? mark.size : mark.height};
  std::vector<TRectDbl> boxes;
  for (const EyeletPlace& place : places)
    boxes.push_back(Widened(MakeRect(place.centre, place.centre), Distance({}, size) / 2));
  const ScatteredBoxes tree(boxes);
  std::vector<bool> stays(places.size(), true);
  std::vector<EyeletPlace> kept;
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (!stays[i]) continue;
    kept.push_back(places[i]);
    tree.Visit(boxes[i], 0, [&](std::size_t other) {
      if (other > i && RectanglesOverlap(places[i], places[other], size)) stays[other] = false;
    });
  }
  return kept;
}

void AddEyelets(TZelkShapes& result, const std::vector<EyeletPlace>& places,
                const EyeletParameters& p) {
  const TZelkOneShape atOrigin = EyeletAtOrigin(p);
  for (const EyeletPlace& place : places) {
    TZelkOneShape eyelet = atOrigin;
    if (place.angle != 0) eyelet.Rotate({}, place.angle);
    eyelet.Move(place.centre.X, place.centre.Y);
    result.Shape.push_back(std::move(eyelet));
  }
}

void AddBlack(TZelkShapes& result, TZelkOneCurve lines, const EyeletParameters& p) {
  result.Shape.push_back(Outlined(std::move(lines), 0, p.outlineWidth));
}

// A flap hangs from its upper edge, which is not cut.
TZelkOnePath FlapAt(TNodeSimple centre, const WindHoles& wind) {
  const double half = wind.size / 2;
  const TNodeSimple tip = centre - TNodeSimple{0, half};
  TZelkOnePath flap;
  if (wind.type == WindHoleType::kLines) {
    flap.AddSegment(TZelkOneSegment::MakeLine(centre + TNodeSimple{-half, half}, tip));
    flap.AddSegment(TZelkOneSegment::MakeLine(tip, centre + TNodeSimple{half, half}));
    return flap;
  }
  flap.AddSegment(
      TZelkOneSegment::MakeARC(centre - TNodeSimple{half, 0}, tip, std::numbers::pi / 2));
  flap.AddSegment(
      TZelkOneSegment::MakeARC(tip, centre + TNodeSimple{half, 0}, std::numbers::pi / 2));
  return flap;
}

void AddWindHole(TZelkOneCurve& band, const TZelkOnePath& flap, WindHoleType type) {
  if (type == WindHoleType::kCircle) return band.AddPath(flap);
  for (const TZelkOneSegment& cut : flap.Segment) band.AddPathLine(cut.StartNode, cut.EndNode);
}

// A flap may touch the edges of the area, but not reach into the hem or into an opening.
bool LiesIn(const TZelkOneCurve& area, const Sides& edges, TZelkOnePath flap) {
  constexpr double kTouching = 0.01;  // mm
  flap.ClosePath();
  const TRectDbl box = flap.BoundBox();
  const double scale = 1 - std::min(2 * kTouching / box.Height(), 1.0);
  flap.Transform([&](TNodeSimple p) { return box.Centre() + (p - box.Centre()) * scale; });
  const double gap = edges.LeastOfPairs(
      Sides(flap), kSameNode, [](const auto& a, const auto& b) { return GapBetween(a, b); },
      [](const Side& a, const Side& b) { return GapBetween(a, b); });
  return gap >= kSameNode && area.IsPointInsideCurve(flap.Segment[0].StartNode) &&
         std::ranges::none_of(area.Path, [&](const TZelkOnePath& opening) {
           return flap.IsPointInsidePath(opening.Segment[0].StartNode);
         });
}

// The grid has a point in the middle of the band's box. The area is the artwork without its hem.
void AddWindHoles(TZelkOneCurve& band, const TZelkOneCurve& area, const WindHoles& wind) {
  constexpr double kMostHoles = 1e6;
  if (!wind.add) return;
  const TRectDbl box = band.BoundBox();
  const double rows = std::trunc(box.Height() / wind.pitch.Y / 2 + 1);
  const double columns = std::trunc(box.Width() / wind.pitch.X / 2 + 1);
  if (4 * rows * columns > kMostHoles) Refuse(texts::kBadParameters);
  const Sides edges(area.Path);
  for (int row = 0; row < 2 * rows; ++row) {
    const double shift = wind.chessOrder && row % 2 == 1 ? 0.5 : 0;
    for (int column = 0; column < 2 * columns; ++column) {
      const TNodeSimple point =
          box.Centre() +
          TNodeSimple{(column - columns + shift) * wind.pitch.X, (row - rows) * wind.pitch.Y};
      const TZelkOnePath flap = FlapAt(point, wind);
      if (LiesIn(area, edges, flap)) AddWindHole(band, flap, wind.type);
    }
  }
}

void AddBandLine(TZelkOneCurve& band, const TRectDbl& artwork, const EyeletParameters& p) {
  const auto [l, t, r, b] = artwork;
  const TRectDbl far = Widened(artwork, Outwards(p.band, p));
  if (p.direction != BandDirection::kRollOver)
    return band.AddPathRectangle({far.Left, far.Bottom}, {far.Right, far.Top});
  band.AddPolyLineFromNodesArray(TNodeSimpleArr{{l, b},
                                                {far.Left, b},
                                                {far.Left, t},
                                                {l, t},
                                                {l, far.Top},
                                                {r, far.Top},
                                                {r, t},
                                                {far.Right, t},
                                                {far.Right, b},
                                                {r, b},
                                                {r, far.Bottom},
                                                {l, far.Bottom},
                                                {l, b}});
}

// A negative offset means the inside.
TZelkOneCurve CreateBandContour(const TZelkOneCurve& artwork, double offset) {
  if (offset == 0) return artwork;
  const CurveData contour =
      ContourOf(DataOf(artwork), offset > 0 ? VGSide::Outside : VGSide::Inside, std::abs(offset),
                VGCorner::Square);
  if (contour.paths.empty()) Refuse(texts::kCannotProcess);
  return ModelOf(contour);
}

// A closed path that starts in the middle of a side would split it, and crowd the eyelets there.
void StartAtCorner(TZelkOnePath& path) {
  if (!path.Closed() || TurnsMoreThan(180 - kCorner, AngleAt(path, 0))) return;
  std::vector<TZelkOneSegment> segments = path.Segment;
  std::ranges::rotate(segments, segments.begin() + SplitAtCorners(path, kCorner).front().last + 1);
  path.Segment = std::move(segments);
}

// A run leaves the eyelet at its end to the next run, or on a closed path to the first.
void AddPlacesAlong(std::vector<EyeletPlace>& places, TZelkOnePath path,
                    const EyeletParameters& p) {
  if (p.splitAtCorners) StartAtCorner(path);
  for (const SegmentRun& run : SplitAtCorners(path, p.splitAtCorners ? kCorner : 0)) {
    const double steps = p.mode == EyeletMode::kRegular
                             ? std::max(TimesIn(run.length, p.curveDistance) + 1.0, 2.0)
                             : 1;
    const bool ends = !path.Closed() && run.last == path.SegmentCount() - 1;
    for (int i = 0; i < steps + (ends ? 1 : 0); ++i) {
      const TZelkOnePath::PlaceOnPath place = path.PlaceAt(run.offset + i * run.length / steps);
      places.push_back({place.position, p.rotateAlong ? place.direction : 0});
    }
  }
}

std::string SizeText(const TRectDbl& box, LabelUnit unit) {
  constexpr UnitFormat kUnits[] = {{1, 0, "mm"}, {1000, 2, "M"}, {kInch, 2, "inch"}, {10, 0, "cm"}};
  const UnitFormat& format = kUnits[static_cast<int>(unit)];
  return format.Number(box.Width()) + "x" + format.Number(box.Height()) + format.name;
}

std::string LabelText(const TRectDbl& box, const BannerLabel& label) {
  const LocalTime now = Now();
  const auto threeFigures = [](const char* format, int first, int second, int third) {
    char text[40];
    std::snprintf(text, sizeof text, format, first, second, third);
    return std::string(text);
  };
  std::string text;
  const auto add = [&](bool wanted, const std::string& part) {
    text += wanted ? "   " + part : "";
  };
  add(label.fileName, ActiveDocument().FileName());
  add(label.size, SizeText(box, label.unit));
  add(label.date, threeFigures("%02d.%02d.%02d", now.day, now.month, now.year % 100));
  add(label.time, threeFigures("%02d:%02d:%02d", now.hour, now.minute, now.second));
  add(!label.suffix.empty(), label.suffix);
  return text;
}

// The lines of the band come first.
std::vector<TRectDbl> BoxesOfEyelets(const TZelkShapes& finishing, const EyeletParameters& p) {
  const std::size_t lines = p.bandLines == BandLines::kDouble   ? 2
                            : p.bandLines == BandLines::kSingle ? 1
                                                                : 0;
  std::vector<TRectDbl> boxes;
  for (std::size_t i = lines; i < finishing.Shape.size(); ++i)
    boxes.push_back(Widened(finishing.Shape[i].BoundBox(), p.outlineWidth / 2));
  return boxes;
}

void DrawLabel(const TRectDbl& box, const TZelkShapes& finishing, const EyeletParameters& p) {
  const std::string text = LabelText(box, p.label);
  if (Trim(text).empty()) return;
  const IVGShape label = ActiveDocument().ActiveLayer().CreateText(box.Left, box.Bottom, text,
                                                                   "Arial", p.label.points);
  label.ConvertToCurves();
  const TNodeSimple place =
      PlaceOfLabel(label.Box(), box, p, BoxesOfEyelets(finishing, p)).Centre();
  label.SetPosition(place.X, place.Y + label.Box().Height() / 2);
}

void DrawFinishing(const IVGShapeRange& shapes, const EyeletParameters& p) {
  TZelkShapes finishing;
  if (p.method == EyeletMethod::kBoundBox) {
    finishing = FinishBox(shapes.Box(), p);
  } else if (shapes.Count() == 1 && shapes.Shape(1).Type() == VGShapeType::Curve) {
    TZelkShapes read;
    AddShapeFromCDR(read, shapes.Shape(1));
    finishing = FinishCurve(read.Shape.front(), p);
  } else {
    ShowError(TranslateText(texts::kSelectOnePath));
  }
  CreateShapeInDocument(finishing, false);
  DrawLabel(shapes.Box(), finishing, p);
}

}  // namespace

TNodeSimpleArr WithoutOverlaps(const TNodeSimpleArr& centres, const EyeletMark& mark) {
  std::vector<EyeletPlace> places;
  for (const TNodeSimple centre : centres) places.push_back({centre});
  TNodeSimpleArr kept;
  for (const EyeletPlace& place : WithoutOverlaps(std::move(places), mark))
    kept.push_back(place.centre);
  return kept;
}

TNodeSimpleArr EyeletsRoundBox(const TRectDbl& artwork, const EyeletParameters& p) {
  const RowsRoundBox rows(artwork, p);
  const TRectDbl &frame = rows.frame, &ends = rows.ends;
  TNodeSimpleArr places;
  for (const double x : RowBetween(ends.Left, ends.Right, rows.across)) {
    places.insert(places.end(), {{x, frame.Bottom}, {x, frame.Top}});
  }
  const std::vector<double> column = RowBetween(ends.Bottom, ends.Top, rows.up);
  const std::size_t corners = rows.flaps ? 0 : 1;
  for (std::size_t i = corners; i + corners < column.size(); ++i) {
    places.insert(places.end(), {{frame.Left, column[i]}, {frame.Right, column[i]}});
  }
  return WithoutOverlaps(places, p.mark);
}

std::size_t CountRoundBox(const TRectDbl& artwork, const EyeletParameters& p) {
  const RowsRoundBox rows(artwork, p);
  if (rows.across == 0) return 0;
  const double pitch =
      std::min((rows.ends.Right - rows.ends.Left) / static_cast<double>(rows.across - 1),
               (rows.ends.Top - rows.ends.Bottom) / static_cast<double>(rows.up - 1));
  const double room = rows.flaps ? std::min(pitch, p.band) : pitch;
  const double size = p.mark.size + p.mark.height + p.mark.crossSize;  // more than any of them has
  if (room < size) return EyeletsRoundBox(artwork, p).size();          // Some may overlap.
  return 2 * static_cast<std::size_t>(rows.across + rows.up - (rows.flaps ? 0 : 2));
}

TZelkShapes FinishBox(const TRectDbl& artwork, const EyeletParameters& p) {
  TZelkOneCurve outline, band;
  outline.AddPathRectangle({artwork.Left, artwork.Bottom}, {artwork.Right, artwork.Top});
  TZelkShapes result;
  if (p.bandLines == BandLines::kDouble) AddBlack(result, band = outline, p);
  if (p.bandLines != BandLines::kNone) {
    AddBandLine(band, artwork, p);
    TZelkOneCurve area = outline;
    if (p.direction == BandDirection::kInside) area.Path = {band.Path.back()};
    AddWindHoles(band, area, p.wind);
    AddBlack(result, std::move(band), p);
  }
  std::vector<EyeletPlace> places;
  for (const TNodeSimple centre : EyeletsRoundBox(artwork, p)) places.push_back({centre});
  AddEyelets(result, places, p);
  return result;
}

TZelkShapes FinishCurve(const TZelkOneShape& artwork, const EyeletParameters& p) {
  TZelkShapes result;
  if (p.bandLines == BandLines::kDouble) {
    AddBlack(result, artwork.Curve, p);
    const TShapeColor& own = artwork.Color;
    // It has no fill, which would hide the print.
    if (own.Outline >= 0) result.Shape.back().ColorSet(-1, own.Outline, own.Width);
  }
  if (p.bandLines != BandLines::kNone) {
    TZelkOneCurve band = CreateBandContour(artwork.Curve, Outwards(p.band, p));
    AddWindHoles(band, p.direction == BandDirection::kInside ? TZelkOneCurve(band) : artwork.Curve,
                 p.wind);
    AddBlack(result, std::move(band), p);
  }
  if (p.mode == EyeletMode::kNone) return result;
  const TZelkOneCurve line =
      CreateBandContour(artwork.Curve, Outwards(p.band - GapFromBandEdge(p), p));
  std::vector<EyeletPlace> places;
  for (const TZelkOnePath& path : line.Path) AddPlacesAlong(places, path, p);
  AddEyelets(result, WithoutOverlaps(std::move(places), p.mark), p);
  return result;
}

void GenerateEyelets(const IVGShapeRange& shapes, const EyeletParameters& p,
                     Progress& progress) try {
  DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::Top});
  if (!p.eachShape) return DrawFinishing(shapes, p);
  for (int i = 0; i < shapes.Count(); ++i) {
    if (!progress.Step(static_cast<double>(i) / shapes.Count())) return job.TakeBack();
    DrawFinishing(IVGShapeRange({shapes.Shape(i + 1)}), p);
  }
} catch (const HostError&) {
  Refuse(texts::kCannotProcess);
}

}  // namespace letters
