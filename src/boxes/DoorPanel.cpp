#include "boxes/DoorPanel.h"

#include <numbers>

#include "boxes/Hairlines.h"

namespace boxes {

namespace {

TZelkOneCurve BuildDoorMethod1(double width, double height, const ArchedField& field) {
  const double shoulderY = height - field.shoulder, apexY = height - field.apex;
  const double archStart = field.side + field.shoulderWidth, span = width - 2 * archStart;
  // The left half of the field, with the two handles that give the arch its swing.
  const TNodeSimple foot{field.side, field.bottom}, shoulder{field.side, shoulderY};
  const TNodeSimple spring{archStart, shoulderY}, apex{width / 2, apexY};
  const TNodeSimple rising{archStart + 0.14 * span, shoulderY + 0.63 * (apexY - shoulderY)};
  const TNodeSimple level{width / 2 - 0.2 * span, apexY};
  const auto right = [&](TNodeSimple left) { return TNodeSimple{width - left.X, left.Y}; };

  TZelkOnePath path;
  path.Segment = {TZelkOneSegment::MakeLine(foot, shoulder),
                  TZelkOneSegment::MakeLine(shoulder, spring),
                  TZelkOneSegment::MakeCurve(spring, rising, level, apex),
                  TZelkOneSegment::MakeCurve(apex, right(level), right(rising), right(spring)),
                  TZelkOneSegment::MakeLine(right(spring), right(shoulder)),
                  TZelkOneSegment::MakeLine(right(shoulder), right(foot)),
                  TZelkOneSegment::MakeLine(right(foot), foot)};
  TZelkOneCurve curve;
  curve.AddPath(std::move(path));
  return curve;
}

TZelkOneSegment CornerOf(DoorCorner corner, TNodeSimple from, TNodeSimple to) {
  constexpr double kQuarter = std::numbers::pi / 2;
  if (corner == DoorCorner::kChamfered) return TZelkOneSegment::MakeLine(from, to);
  return TZelkOneSegment::MakeARC(from, to, corner == DoorCorner::kCoved ? kQuarter : -kQuarter);
}

TZelkOneCurve BuildDoorMethod2(double width, double height, const InsetField& field) {
  const double left = field.side, right = width - field.side;
  const double bottom = field.end, top = height - field.end, r = field.radius;
  // The nodes run clockwise; between them, sides and corners take turns.
  const TNodeSimple nodes[] = {{left, bottom + r},  {left, top - r},   {left + r, top},
                               {right - r, top},    {right, top - r},  {right, bottom + r},
                               {right - r, bottom}, {left + r, bottom}};
  TZelkOnePath path;
  for (int i = 0; i < 8; i += 2) {
    path.AddSegment(TZelkOneSegment::MakeLine(nodes[i], nodes[i + 1]));
    path.AddSegment(CornerOf(field.corner, nodes[i + 1], nodes[(i + 2) % 8]));
  }
  TZelkOneCurve curve;
  curve.AddPath(std::move(path));
  return curve;
}

TZelkOneCurve BuildDoorMethod3(double width, double height, const CrossingLines& lines) {
  TZelkOneCurve curve;
  curve.AddPathLine({0, lines.end}, {width, lines.end});
  curve.AddPathLine({width, height - lines.end}, {0, height - lines.end});
  curve.AddPathLine({lines.side, height}, {lines.side, 0});
  curve.AddPathLine({width - lines.side, 0}, {width - lines.side, height});
  return curve;
}

TZelkOneCurve FieldOf(const DoorPanel& door) {
  switch (door.method) {
    case DoorMethod::kArch:
      return BuildDoorMethod1(door.width, door.height, door.arch);
    case DoorMethod::kRectangle:
      return BuildDoorMethod2(door.width, door.height, door.inset);
    case DoorMethod::kLines:
      break;
  }
  return BuildDoorMethod3(door.width, door.height, door.lines);
}

}  // namespace

TZelkShapes BuildDoor(const DoorPanel& door) {
  TZelkOneCurve outline;
  outline.AddPath(TZelkOnePath::CreatePathRectangle(MakeRect({0, 0}, {door.width, door.height})));
  TZelkShapes shapes;
  shapes.AddShape(Hairlines(std::move(outline)));
  shapes.AddShape(Hairlines(FieldOf(door), {255, 0, 0}));
  return shapes;
}

}  // namespace boxes
