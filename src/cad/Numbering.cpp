#include "cad/Numbering.h"

#include "base/Clock.h"
#include "base/Message.h"
#include "base/Parallel.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "bridge/Stacking.h"
#include "cad/Covers.h"
#include "curves/IndexedPath.h"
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

void MoveCentre(const IVGShape& text, TNodeSimple place) {
  const TNodeSimple way = place - text.Box().Centre();
  text.Move(way.X, way.Y);
}

// The width of its broadest line in millimetres. Lines for a cutter count as equally thin, and a
// fill as broader than any line.
double BreadthOf(const IVGShape& shape) {
  double breadth = 0.1;
  for (const IVGShape& part : IVGShapeRange({shape}).AllShapes()) {
    if (part.Type() == VGShapeType::Group) continue;
    breadth = std::max(breadth, IsSolid(part) ? kFarthest : part.Outline().Width());
  }
  return breadth;
}

// Groups numbers with their shapes so that they are seen, and nothing of what was seen gets hidden.
class GroupsInSight {
 public:
  GroupsInSight(const TZelkShapes& shapes, LabelQuality quality) : quality_(quality) {
    constexpr double kBroad = 1;  // mm
    for (const TZelkOneShape& numbered : shapes.Shape) {
      const IVGShape shape(numbered.OriginalPointer);
      boxes_.push_back(shape.Box());
      breadths_.push_back(BreadthOf(shape));
      areLines_ = areLines_ && breadths_.back() <= kBroad;
    }
  }

  void Add(const TZelkOneShape& numbered, const IVGShape& text) {
    const IVGShape shape(numbered.OriginalPointer);
    PlaceInFront(text, shape);
    if (IsHidden(text)) BringInSight(text, numbered);
    groups_.Add(IVGShapeRange({shape, text}).Group());
  }

  void Finish() {
    if (linesComeForward_) BringLinesForward();
    groups_.Select();
  }

 private:
  bool IsHidden(const IVGShape& text) const {
    return covers_.HideSomeOf(FrameOf(text.Box()), text);
  }

  // A shape on which something lies must stay behind that, but for a line, which hides nothing. Its
  // number first looks for the roomiest place beside what lies there.
  void BringInSight(const IVGShape& text, const TZelkOneShape& numbered) {
    const TNodeSimple place = text.Box().Centre();
    const bool isCovered = covers_.LieOn(text, numbered.BoundBox());
    text.BringToFront();
    if (!isCovered && !areLines_) return;
    const bool isSeenInFront = areLines_ && !IsHidden(text);
    PlaceInFront(text, IVGShape(numbered.OriginalPointer));
    if (isCovered) {
      TZelkOneShape seen;
      seen.Curve = ModelOf(covers_.SeenPartOf(DataOf(numbered.Curve), text));
      if (seen.Curve.HasPath()) MoveCentre(text, FindLabelPointInside(seen, quality_));
    }
    if (isSeenInFront && IsHidden(text)) {
      MoveCentre(text, place);
      linesComeForward_ = true;
    }
  }

  // Machines cut in the order of the lines, so all of them come, and those that lie round them too.
  // A broader line there is printed.
  void BringLinesForward() {
    const ScatteredBoxes tree(boxes_);
    IVGShapeRange lines = groups_;
    for (const IVGShape& shape : ActiveDocument().ActivePage().SelectableShapes()) {
      const TRectDbl box = shape.Box();
      const double breadth = BreadthOf(shape);
      const auto isInner = [&](std::size_t i) {
        const IVGShape line = groups_.Shape(static_cast<int>(i) + 1);
        return Fits(breadth, breadths_[i]) && shape.Layer() == line.Layer() &&
               shape.IsInFrontOf(line) && RectInRect(boxes_[i], box);
      };
      if (std::ranges::any_of(BoxesNear(tree, box), isInner)) lines.Add(shape);
    }
    for (const IVGShape& line : BackToFront(lines)) line.BringToFront();
  }

  const LabelQuality quality_;
  // Those of the numbered shapes, in the order of their groups.
  std::vector<TRectDbl> boxes_;
  std::vector<double> breadths_;
  bool areLines_ = true;  // A print that is numbered too would get two numbers in one place.
  const Covers covers_;
  IVGShapeRange groups_;
  bool linesComeForward_ = false;
};

void WriteNumbers(const TZelkShapes& shapes, const TNodeSimpleArr& anchors,
                  const NumberingSettings& settings, Progress& progress, BarStretch stretch) {
  DocumentJob job;
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  std::optional<GroupsInSight> groups;
  if (settings.group) groups.emplace(shapes, settings.quality);
  for (std::int64_t i = 0; i < shapes.ShapeCount(); ++i) {
    if (!progress.Step(stretch.At(1.0 * i / shapes.ShapeCount()))) return job.TakeBack();
    const std::string caption = CaptionOf(settings.start + i, settings);
    const IVGShape text = layer.CreateText(0, 0, caption, "Arial", settings.fontSize);
    const TNodeSimple way = anchors[i] - PointOfBox(text.Box(), WayOfText(settings) * -1);
    text.Move(way.X, way.Y);
    if (groups) groups->Add(shapes.Shape[i], text);
  }
  if (groups) groups->Finish();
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
