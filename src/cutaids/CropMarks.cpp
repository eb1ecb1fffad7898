#include "cutaids/CropMarks.h"

#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <string>

#include "base/Clock.h"
#include "base/Message.h"
#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"

namespace cutaids {

namespace {

struct Corner {
  TNodeSimple at;
  TNodeSimple away;  // the signs of x and y on the way out of the box

  TNodeSimple Out(double x, double y) const { return {at.X + x * away.X, at.Y + y * away.Y}; }
};

std::array<Corner, 4> CornersOf(const TRectDbl& box) {
  return {{{{box.Left, box.Bottom}, {-1, -1}},
           {{box.Left, box.Top}, {-1, 1}},
           {{box.Right, box.Top}, {1, 1}},
           {{box.Right, box.Bottom}, {1, -1}}}};
}

IVGColor PrintersBlack() { return IVGColor::Cmyk(0, 0, 0, 100); }

TZelkOneCurve LineThrough(const TNodeSimpleArr& nodes) {
  TZelkOneCurve curve;
  curve.AddPolyLineFromNodesArray(nodes);
  return curve;
}

TZelkOneCurve Rectangle(TNodeSimple corner, TNodeSimple opposite) {
  TZelkOneCurve curve;
  curve.AddPathRectangle(corner, opposite);
  return curve;
}

TZelkOneCurve Circle(TNodeSimple centre, double radius) {
  TZelkOneCurve curve;
  curve.AddPathCircle(centre, radius);
  return curve;
}

TZelkOneCurve Cross(TNodeSimple centre, double arm) {
  const TNodeSimple across{arm, 0}, up{0, arm};
  TZelkOneCurve curve;
  curve.AddPathLine(centre - across, centre + across);
  curve.AddPathLine(centre - up, centre + up);
  return curve;
}

// The angles point inwards when the arm is below 0.
CropMarkGroup Angles(const TRectDbl& box, double arm, double width) {
  CropMarkGroup marks;
  for (const Corner& corner : CornersOf(box)) {
    const TNodeSimpleArr angle{corner.Out(0, arm), corner.at, corner.Out(arm, 0)};
    marks.push_back({LineThrough(angle), width, PrintersBlack()});
  }
  return marks;
}

// The origin mark looks like a roof, and stands below the middle of the box.
TNodeSimpleArr Origin(const TRectDbl& box, double size) {
  const double x = box.Centre().X, foot = box.Bottom - size;
  return {{x - size / 2, foot}, {x, foot + size / 2}, {x + size / 2, foot}};
}

CropMarkGroup Standard(const TRectDbl& box, const CropMarkSettings& settings, double arm) {
  const double width = settings.outlineWidth;
  CropMarkGroup marks = Angles(box, arm, width);
  if (settings.origin)
    marks.push_back({LineThrough(Origin(box, settings.size)), width, PrintersBlack()});
  return marks;
}

int MarksBetween(double distance, const CropMarkSettings& settings, double size) {
  if (settings.mostDistance <= 0 || Fits(distance, settings.mostDistance)) return 0;
  const auto count = static_cast<double>(TimesIn(distance, settings.mostDistance));
  if (!Fits(size, distance / (count + 1))) Refuse("Marks would overlap. Allow a larger distance.");
  return static_cast<int>(count);
}

// The centres of marks that touch the box from outside: at the corners, and evenly between them.
TNodeSimpleArr CentresRound(const TRectDbl& box, const CropMarkSettings& settings, double size) {
  const TRectDbl frame = Widened(box, size / 2);
  TNodeSimpleArr centres;
  for (const Corner& corner : CornersOf(frame)) centres.push_back(corner.at);
  const int columns = MarksBetween(frame.Width(), settings, size);
  for (int i = 1; i <= columns; ++i) {
    const double x = frame.Left + i * frame.Width() / (columns + 1);
    centres.insert(centres.end(), {{x, frame.Top}, {x, frame.Bottom}});
  }
  const int rows = MarksBetween(frame.Height(), settings, size);
  for (int i = 1; i <= rows; ++i) {
    const double y = frame.Top - i * frame.Height() / (rows + 1);
    centres.insert(centres.end(), {{frame.Left, y}, {frame.Right, y}});
  }
  return centres;
}

std::vector<CropMarkGroup> Roland(const TRectDbl& box, const CropMarkSettings& settings) {
  constexpr double kSize = 10, kWidth = 0.5;
  const TRectDbl frame = Widened(box, kSize);
  const Corner lowerLeft = CornersOf(frame).front();
  CropMarkGroup lines = Angles(frame, kSize, kWidth), circles;
  lines.push_back(
      {LineThrough({lowerLeft.Out(kSize, kSize), lowerLeft.at}), kWidth, PrintersBlack()});
  for (const TNodeSimple centre : CentresRound(box, settings, kSize))
    circles.push_back({Circle(centre, kSize / 2)});
  return {lines, circles};
}

CropMarkGroup Mimaki(const TRectDbl& box, const CropMarkSettings& settings) {
  const double radius = settings.size / 2;
  const TNodeSimple toCorner{radius, radius};
  CropMarkGroup marks;
  for (const TNodeSimple centre : CentresRound(box, settings, settings.size)) {
    marks.push_back({settings.shape == MarkShape::kRectangle
                         ? Rectangle(centre - toCorner, centre + toCorner)
                         : Circle(centre, radius)});
  }
  if (!settings.origin || settings.fileName) return marks;  // there is room for one of them
  if (settings.shape == MarkShape::kCircleAdditional) {
    marks.push_back({Circle({box.Centre().X, box.Bottom - radius}, radius)});
  } else {
    TNodeSimpleArr triangle = Origin(box, settings.size);
    triangle.push_back(triangle.front());
    marks.push_back({LineThrough(triangle)});
  }
  return marks;
}

// Two bars along each side.
CropMarkGroup Fotoba(const TRectDbl& box) {
  CropMarkGroup marks;
  for (const double distance : {2.0, 4.5}) {
    const TRectDbl inner = Widened(box, distance), outer = Widened(inner, 1.5);
    for (const TZelkOneCurve& bar :
         {Rectangle({outer.Left, box.Bottom}, {inner.Left, box.Top}),
          Rectangle({box.Left, inner.Top}, {box.Right, outer.Top}),
          Rectangle({inner.Right, box.Bottom}, {outer.Right, box.Top}),
          Rectangle({box.Left, outer.Bottom}, {box.Right, inner.Bottom})}) {
      marks.push_back({bar, 0, PrintersBlack()});
    }
  }
  return marks;
}

// A target at each corner, and lines along which the work itself is cropped, whatever the gap.
std::vector<CropMarkGroup> Print(const TRectDbl& box, const CropMarkSettings& settings) {
  const double size = settings.size, edge = -settings.gap;
  std::vector<CropMarkGroup> sets;
  for (const Corner& corner : CornersOf(box)) {
    const TNodeSimple centre = corner.Out(size, size);
    CropMarkGroup& set = sets.emplace_back();
    for (const TZelkOneCurve& curve : {LineThrough({corner.Out(0, edge), corner.Out(size, edge)}),
                                       LineThrough({corner.Out(edge, 0), corner.Out(edge, size)}),
                                       Circle(centre, size / 2), Cross(centre, size * 0.75)}) {
      set.push_back({curve, settings.outlineWidth, PrintersBlack()});
    }
  }
  return sets;
}

// Circles and a bar as one curve, and an open angle at each corner.
CropMarkGroup Versa(const TRectDbl& box, double width) {
  constexpr double kRadius = 6.25, kArm = 4, kSlope = std::numbers::pi / 12;
  TZelkOneCurve filled;
  CropMarkGroup marks(1);
  for (const Corner& corner : CornersOf(box)) {
    filled.AddPathCircle(corner.Out(-kRadius, 10 + kRadius), kRadius);
    marks.push_back({LineThrough({corner.Out(0, kArm), corner.at,
                                  corner.Out(-kArm * std::cos(kSlope), kArm * std::sin(kSlope))}),
                     width});
  }
  filled.AddPathRectangle({box.Right - 36.5, box.Bottom - 18.75},
                          {box.Right - 21.5, box.Bottom - 13.75});
  marks.front().curve = filled;
  return marks;
}

std::vector<CropMarkGroup> Simple(const TRectDbl& box, const CropMarkSettings& settings) {
  const double radius = settings.size / 2;
  std::vector<CropMarkGroup> targets;
  for (const Corner& corner : CornersOf(box)) {
    const TNodeSimple centre = corner.Out(radius, radius);
    targets.push_back(
        {{Circle(centre, radius), settings.outlineWidth}, {Cross(centre, radius / 2), kHairline}});
  }
  return targets;
}

TRectDbl MarkBox(const TRectDbl& work, const CropMarkSettings& settings) {
  const TRectDbl box = Widened(work, settings.gap);
  if (box.IsEmpty()) Refuse("The gap leaves no room between the marks.");
  return box;
}

IVGShape Draw(const CropMark& mark) {
  const IVGShape shape = ActiveDocument().ActiveLayer().CreateCurve(CurveOf(mark.curve));
  if (mark.outline > 0) {
    shape.Outline().SetWidth(mark.outline);
    shape.Outline().SetColor(mark.color);
  } else {
    shape.Outline().Remove();
    shape.Fill().SetColor(mark.color);
  }
  return shape;
}

std::string LabelText(const CropMarkSettings& settings, std::string_view extraText) {
  if (!settings.fileName || settings.method > CropMethod::kContourCutting) return {};
  std::string text = ActiveDocument().FileName();
  if (!settings.time) return text;
  const LocalTime now = Now();
  return text.append(" " + DateText(now) + " " + TimeText(now)).append(extraText);
}

// How far below the box the middle of the label lies: where other marks stand, under them.
double LabelDistance(const TRectDbl& box, const CropMarkSettings& settings) {
  if (settings.method == CropMethod::kRoland) return 15;
  const bool marksThere =
      settings.method == CropMethod::kMimaki
          ? MarksBetween(box.Width() + settings.size, settings, settings.size) > 0
          : settings.origin;
  return settings.size * (marksThere ? 1.5 : 0.5);
}

std::optional<IVGShape> DrawLabel(const TRectDbl& box, const CropMarkSettings& settings,
                                  const std::string& text) {
  double height = settings.method == CropMethod::kRoland ? 10 : settings.size - 2;
  if (text.empty() || height <= 0) return {};
  const IVGShape label = ActiveDocument().ActiveLayer().CreateText(0, 0, text, "Arial", 18);
  label.ConvertToCurves();

  const double ratio = label.Box().Width() / label.Box().Height(), room = box.Width() - 20;
  if (height * ratio > room) height = std::max(room, 10.0) / ratio;
  label.SetSize(height * ratio, height);
  const TNodeSimple middle{box.Centre().X, box.Bottom - LabelDistance(box, settings)};
  const TNodeSimple way = middle - label.Box().Centre();
  label.Move(way.X, way.Y);
  return label;
}

}  // namespace

std::vector<CropMarkGroup> CropMarksRound(const TRectDbl& work, const CropMarkSettings& settings) {
  const TRectDbl box = MarkBox(work, settings);
  switch (settings.method) {
    case CropMethod::kStandard:
      return {Standard(box, settings, settings.size)};
    case CropMethod::kRoland:
      return Roland(box, settings);
    case CropMethod::kMimaki:
      return {Mimaki(box, settings)};
    case CropMethod::kContourCutting:
      return {Standard(box, settings, -settings.size)};
    case CropMethod::kFotoba:
      return {Fotoba(box)};
    case CropMethod::kPrint:
      return Print(box, settings);
    case CropMethod::kVersa:
      return {Versa(box, settings.outlineWidth)};
    case CropMethod::kSimple:
      return Simple(box, settings);
  }
  return {};
}

IVGShape AddCropMarks(const TRectDbl& work, const CropMarkSettings& settings,
                      std::string_view extraText) {
  IVGShapeRange groups;
  const auto label = DrawLabel(MarkBox(work, settings), settings, LabelText(settings, extraText));
  if (label) groups.Add(*label);
  for (const CropMarkGroup& marks : CropMarksRound(work, settings)) {
    IVGShapeRange drawn;
    for (const CropMark& mark : marks) drawn.Add(Draw(mark));
    groups.Add(drawn.Group());
  }
  return groups.Count() == 1 ? groups.Shape(1) : groups.Group();
}

void MarkSelection(const CropMarkSettings& settings, bool eachShape) {
  const DocumentJob job;
  const IVGShapeRange selection = ActiveDocument().Selection();
  if (!eachShape) {
    AddCropMarks(selection.Box(), settings);
    return;
  }
  for (const IVGShape& shape : selection) AddCropMarks(shape.Box(), settings);
}

}  // namespace cutaids
