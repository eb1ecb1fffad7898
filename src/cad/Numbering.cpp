#include "cad/Numbering.h"

#include "base/Clock.h"
#include "base/Message.h"
#include "base/Parallel.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/Stacking.h"
#include "cad/Common.h"
#include "cad/Covers.h"
#include "curves/ModelData.h"

namespace cad {

namespace {

// The way from the middle of a box to the side or corner that the position names.
TNodeSimple OutwardsOf(NumberPosition position) {
  constexpr TNodeSimple kWays[] = {{0, 0},  {0, 0},   {-1, 0}, {0, 1}, {1, 0},
                                   {0, -1}, {-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
  return kWays[static_cast<int>(position)];
}

TNodeSimple PointOfBox(const TRectDbl& box, TNodeSimple way) {
  return box.Centre() + TNodeSimple{way.X * box.Width() / 2, way.Y * box.Height() / 2};
}

// The way in which the text extends from its anchor. Without one it is centred there.
TNodeSimple WayOfText(const NumberingSettings& settings) {
  const TNodeSimple outwards = OutwardsOf(settings.position);
  if (!settings.AtCorner() || settings.side == CornerSide::kOutside) return outwards;
  return settings.side == CornerSide::kInside ? outwards * -1 : TNodeSimple{};
}

// Of equal extremes the first one wins.
TNodeSimple ExtremePoint(const TZelkOneShape& shape, TNodeSimple way) {
  TNodeSimple extreme = shape.BoundBox().Centre();
  for (const TZelkOnePath& path : shape.Curve.Path) {
    for (const TZelkOneSegment& segment : path.Segment) {
      for (const TNodeSimple point : segment.ApproxNode()) {
        if (Dot(point, way) > Dot(extreme, way)) extreme = point;
      }
    }
  }
  return extreme;
}

TNodeSimple AnchorOf(const TZelkOneShape& shape, const NumberingSettings& settings) {
  if (settings.position == NumberPosition::kInside)
    return FindLabelPointInside(shape, settings.quality);
  const TNodeSimple outwards = OutwardsOf(settings.position);
  const TNodeSimple onShape =
      settings.AtCorner() ? PointOfBox(shape.BoundBox(), outwards) : ExtremePoint(shape, outwards);
  return onShape + WayOfText(settings) * settings.gap;
}

std::string TwoDigitsEach(int first, int second, int third, char separator) {
  const auto digits = [](int value) { return std::to_string(100 + value % 100).substr(1); };
  return digits(first) + separator + digits(second) + separator + digits(third);
}

std::string CaptionOf(std::int64_t number, const NumberingSettings& settings) {
  const std::string space = "   ";
  const LocalTime now = Now();
  std::string text = settings.prefix + std::to_string(number) + settings.suffix;
  if (settings.withFileName) text += space + ActiveDocument().FileName();
  if (settings.withDate) text += space + TwoDigitsEach(now.day, now.month, now.year, '.');
  if (settings.withTime) text += space + TwoDigitsEach(now.hour, now.minute, now.second, ':');
  return text;
}

CurveData FrameOf(const TRectDbl& box) {
  TZelkOneCurve frame;
  frame.AddPathRectangle({box.Left, box.Bottom}, {box.Right, box.Top});
  return DataOf(frame);
}

// The group lies where the shape lay, so that it hides nothing of what lies on the shape. A number
// that would be hidden there itself moves to the roomiest place beside that.
IVGShape GroupInSight(const TZelkOneShape& numbered, const IVGShape& text, const Covers& covers,
                      LabelQuality quality) {
  const IVGShape shape(numbered.OriginalPointer);
  const IVGLayer layer = text.Layer();
  const TRectDbl box = text.Box();
  PlaceInFront(text, shape);
  if (covers.HideSomeOf(FrameOf(box), text)) {
    if (!covers.LieOn(text, numbered.BoundBox())) {
      text.MoveToLayer(layer);  // Nothing lies on the shape, so it may come to the front.
    } else if (const CurveData inSight = covers.SeenPartOf(DataOf(numbered.Curve), text);
               !inSight.paths.empty()) {
      TZelkOneShape seen;
      seen.Curve = ModelOf(inSight);
      const TNodeSimple way = FindLabelPointInside(seen, quality) - box.Centre();
      text.Move(way.X, way.Y);
    }
  }
  return IVGShapeRange({shape, text}).Group();
}

void WriteNumbers(const TZelkShapes& shapes, const TNodeSimpleArr& anchors,
                  const NumberingSettings& settings, Progress& progress, BarStretch stretch) {
  DocumentJob job;
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  IVGShapeRange groups;
  std::optional<Covers> covers;
  if (settings.group) covers.emplace();
  for (std::int64_t i = 0; i < shapes.ShapeCount(); ++i) {
    if (!progress.Step(stretch.At(1.0 * i / shapes.ShapeCount()))) return job.TakeBack();
    const IVGShape text =
        CreateLabel(layer, CaptionOf(settings.start + i, settings), settings.fontSize);
    const TNodeSimple way = anchors[i] - PointOfBox(text.Box(), WayOfText(settings) * -1);
    text.Move(way.X, way.Y);
    if (settings.group) groups.Add(GroupInSight(shapes.Shape[i], text, *covers, settings.quality));
  }
  if (settings.group) groups.Select();
}

}  // namespace

bool NumberSelection(const NumberingSettings& settings, Progress& progress) try {
  constexpr BarStretch kSearching{0, 0.5}, kWriting{0.5, 1};
  TZelkShapes shapes;
  if (!ReadSelection(shapes)) return false;
  TNodeSimpleArr anchors(shapes.Shape.size());
  const auto findAnchor = [&](int i) { anchors[i] = AnchorOf(shapes.Shape[i], settings); };
  if (ForAll(shapes.ShapeCount(), findAnchor, progress, kSearching))
    WriteNumbers(shapes, anchors, settings, progress, kWriting);
  return true;
} catch (const HostError&) {
  Refuse(texts::kHostError);
}

}  // namespace cad
