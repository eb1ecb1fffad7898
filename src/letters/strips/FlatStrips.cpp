#include "letters/strips/FlatStrips.h"

#include <numbers>
#include <ranges>

#include "base/Watch.h"

namespace letters {

namespace {

constexpr int kCentre = 9;  // the reference point

bool OnTop(Flange flange) { return flange == Flange::kTop || flange == Flange::kBoth; }
bool OnBottom(Flange flange) { return flange == Flange::kBottom || flange == Flange::kBoth; }

// The body of the strip is drawn from (0, 0).
TZelkOneCurve OutlineOf(const flat::TSegmentsOrder& sections,
                        const TEdgeRollFlatParameters& parameters) {
  const double depth = parameters.Depth;
  const TNodeSimpleArr flange =
      FlangeProfile(sections, parameters.FlangeDepth, parameters.FlangeIncreaseAngle);
  const TNodeSimpleArr straight{flange.front(), flange.back()};
  TNodeSimpleArr corners{{0, 0}, {-parameters.Overlap, 0}, {-parameters.Overlap, depth}};
  for (const TNodeSimple point : OnTop(parameters.FlangeDirection) ? flange : straight)
    corners.push_back({point.X, depth + point.Y});
  const TNodeSimpleArr& bottom = OnBottom(parameters.FlangeDirection) ? flange : straight;
  for (const TNodeSimple point : bottom | std::views::reverse)
    corners.push_back({point.X, -point.Y});
  return flat::PolygonOf(std::move(corners));
}

TZelkOneCurve BendLinesOf(const TZelkOnePath& path, const flat::TSegmentsOrder& sections,
                          const TEdgeRollFlatParameters& parameters) {
  const double depth = parameters.Depth;
  double enter = depth + parameters.FlangeDepth, leave = -parameters.FlangeDepth;
  TZelkOneCurve lines;
  // The overlap is folded round the corner at which the strip starts.
  if (parameters.Overlap > 0 && MarkAt(path, 0) != kPlainNode)
    lines.AddPathLine({0, 0}, {0, depth});
  double start = 0;
  for (const flat::TSegmentsOrderOne& section : sections) {
    const double end = start + section.length;
    if (&section != &sections.back()) lines.AddPathLine({end, 0}, {end, depth});
    if (parameters.FlangeDirection == Flange::kSnake && section.Node.size() > 2) {
      TNodeSimpleArr snake;
      for (std::size_t i = 1; i + 1 < section.Node.size(); ++i) {
        start += Distance(section.Node[i - 1], section.Node[i]);
        snake.insert(snake.end(), {{start, enter}, {start, leave}});
        std::swap(enter, leave);
      }
      lines.AddPolyLineFromNodesArray(snake);
    }
    start = end;
  }
  if (OnTop(parameters.FlangeDirection)) lines.AddPathLine({0, depth}, {start, depth});
  if (OnBottom(parameters.FlangeDirection)) lines.AddPathLine({0, 0}, {start, 0});
  return lines;
}

TZelkOneShape CentredText(const std::string& text, double size, TNodeSimple centre) {
  TZelkOneShape shape;
  shape.Curve.AddPathText(text, size, 0, 0);
  shape.SetPosition(centre, kCentre);
  return shape;
}

// It reads downwards, just right of the bend line.
TZelkOneCurve TextAlongBend(const std::string& text, double x, double depth) {
  TZelkOneShape shape = CentredText(text, depth / 5, {});
  shape.SetWidth(shape.Width() * depth / 1.1 / std::max(shape.Width(), 1.0), {}, true);
  shape.Rotate({}, -std::numbers::pi / 2);
  shape.SetPosition({x + 1.5 * shape.BoundBox().Right, depth / 2}, kCentre);
  return std::move(shape.Curve);
}

std::vector<TZelkOneCurve> LegendOf(const TZelkOnePath& path, const flat::TSegmentsOrder& sections,
                                    const TEdgeRollFlatParameters& parameters) {
  const double depth = parameters.Depth;
  TZelkOneCurve letter;
  letter.AddPath(path);
  std::vector legend{Thumbnail(letter, depth / 3).WithRing(path.Segment[0].StartNode, depth / 50)};
  MoveBy(legend.front(), {depth / 5, depth / 3});

  const bool both = parameters.Legend == FlatLegend::kBoth;
  const double pitch = depth / static_cast<double>(sections.size() + 1);
  double x = 0;
  for (std::size_t k = 1; k < sections.size(); ++k) {
    x += sections[k - 1].length;
    if (both || parameters.Legend == FlatLegend::kOverRight) {
      legend.push_back(CentredText(std::to_string(k), depth / 5, {x, -depth / 5}).Curve);
      legend.emplace_back().AddPathText(LegendLine(k, sections[k], parameters.Units), 0.6 * pitch,
                                        path.Length() + depth,
                                        depth - static_cast<double>(k) * pitch);
    }
    if (both || parameters.Legend == FlatLegend::kInEdge)
      legend.push_back(TextAlongBend(BendText(sections[k - 1]), x, depth));
  }
  return legend;
}

void BuildFlatStrip(const TZelkOnePath& path, TNodeSimple corner,
                    const TEdgeRollFlatParameters& parameters, EdgeRollResult& result) {
  const flat::TSegmentsOrder sections =
      parameters.FlangeDirection == Flange::kNone
          ? flat::BuildFlatSections(path)
          : flat::BuildFlatSections(path, parameters.FlangeTolerance);
  const auto lay = [&](TZelkShapes& list, TZelkOneCurve lines, int color) {
    MoveBy(lines, corner);
    AddLines(list, std::move(lines), color);
  };
  lay(result.EdgeRollCutShapes, OutlineOf(sections, parameters), kCutColor);
  lay(result.EdgeRollMillShapes, BendLinesOf(path, sections, parameters), kMillColor);
  for (TZelkOneCurve& part : LegendOf(path, sections, parameters))
    lay(result.EdgeRollLegendShapes, std::move(part), kLegendColor);
}

}  // namespace

EdgeRollResult RunEdgeRollFlat(const TZelkShapes& shapes,
                               const TEdgeRollFlatParameters& parameters) {
  const TRectDbl above = shapes.BoundBox();
  const Flange flange = parameters.FlangeDirection;
  const double gap = above.Height() / 5;
  // Below small letters the gap is too narrow for what rises over a strip: it would be cut into the
  // strip above.
  const double rise = OnTop(flange) || flange == Flange::kSnake ? parameters.FlangeDepth : 0;
  const double laterRise = gap > rise ? 0 : rise;

  EdgeRollResult result;
  TNodeSimple next{above.Left, above.Bottom - (OnTop(flange) ? rise : laterRise)};
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      GoOn();
      next.Y -= gap + parameters.Depth;
      BuildFlatStrip(path, next, parameters, result);
      const std::vector<TZelkOneShape>& strips = result.EdgeRollCutShapes.Shape;
      if (!strips.empty()) next.Y = std::min(next.Y, strips.back().BoundBox().Bottom);
      next.Y -= laterRise;
    }
  }
  return result;
}

}  // namespace letters
