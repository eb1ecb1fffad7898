#include "cleanup/ConnectPaths.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "curves/Closing.h"
#include "curves/CurveText.h"
#include "desk/ToolRun.h"
#include "host/IVGDocument.h"

namespace cleanup {

namespace {

std::string Connected(const CurveData& curve, double tolerance) {
  Progress unseen;
  return TextOf(ConnectedPaths(curve, tolerance, unseen));
}

TEST(ConnectPaths, JoinsWhatMeets) {
  const struct {
    const char* what;
    const char* lines;
    const char* joined;
  } cases[] = {
      {"nearer than the tolerance", "M 0 0 L 10 0 M 10.25 0 L 20 0", "M 0 0 L 10 0 L 20 0"},
      {"exactly the tolerance", "M 0 0 L 10 0 M 10.5 0 L 20 0", "M 0 0 L 10 0 M 10.5 0 L 20 0"},
      {"the first that fits, not the nearest", "M 0 0 L 10 0 M 10.25 0 L 20 0 M 10 0 L 10 9",
       "M 0 0 L 10 0 L 20 0 M 10 0 L 10 9"},
      {"equal gaps: backwards at the end", "M 0 0 L 10 0 M 10 0.25 L 15 5 L 10 -0.25",
       "M 0 0 L 10 0 L 15 5 L 10 0.25"},
      {"curves at the start, in both directions",
       "M 0 0 L 10 0 M 0 0 C 1 1 2 2 0 9 M 5 9 C 3 3 4 4 0 9",
       "M 5 9 C 3 3 4 4 0 9 C 2 2 1 1 0 0 L 10 0"},
      {"a ring", "M 0 0 L 10 0 M 0 0 L 0 10 M 10 0 L 0 10", "M 0 10 L 0 0 L 10 0 Z"},
      {"a path with a gap, behind a closed one",
       "M 0 0 L 9 0 L 0 9 L 0 0.25 M 20 0 L 30 0 L 30 9 Z",
       "M 20 0 L 30 0 L 30 9 Z M 0 0 L 9 0 L 0 9 L 0 0.25 Z"},
      {"a path that is open by a hair", "M 0 0 L 9 0 L 0 9 L 0 0.125", "M 0 0 L 9 0 L 0 9 Z"},
      {"a line shorter than the tolerance", "M 0 0 L 0.25 0", "M 0 0 L 0.25 0"},
  };
  for (const auto& one : cases)
    EXPECT_EQ(Connected(CurveOf(one.lines), 0.5), one.joined) << one.what;
}

TEST(ConnectPaths, KeepsNodesSmooth) {
  CurveData curve = CurveOf("M 0 0 L 10 0 M 30 0 C 25 5 25 5 20 5 C 15 5 15 5 10 0");
  curve.paths[1].nodes[1].type = VGNodeType::Smooth;
  Progress unseen;
  EXPECT_EQ(ConnectedPaths(curve, 0.5, unseen).paths[0].nodes[2].type, VGNodeType::Smooth);
}

// Looks at every path again and again, and adds every segment where it belongs at once.
CurveData ConnectedPlainly(const CurveData& curve, double tolerance) {
  CurveData connected;
  std::vector<CurvePath> loose;
  for (const CurvePath& path : curve.paths)
    path.closed ? AppendPath(connected, path) : loose.push_back(path);
  std::vector<bool> taken(loose.size());
  for (std::size_t first = 0; first < loose.size(); ++first) {
    if (taken[first]) continue;
    AppendPath(connected, loose[first]);
    const int path = static_cast<int>(connected.paths.size()) - 1;
    const std::vector<CurveNode>& nodes = connected.paths[path].nodes;
    taken[first] = true;
    for (bool joins = true; joins;) {
      joins = false;
      for (std::size_t i = 0; i < loose.size(); ++i) {
        const TNodeSimple from = loose[i].nodes.front().position,
                          to = loose[i].nodes.back().position;
        const TNodeSimple start = nodes.front().position, end = nodes.back().position;
        const double gaps[] = {SquaredDistance(end, to), SquaredDistance(end, from),
                               SquaredDistance(start, to), SquaredDistance(start, from)};
        const auto nearest = std::min_element(std::begin(gaps), std::end(gaps));
        if (taken[i] || *nearest >= tolerance * tolerance) continue;
        taken[i] = joins = true;
        const auto fit = nearest - gaps;
        CurveData piece = CurveData{{loose[i]}};
        if (fit % 2 == 0) ReversePath(piece, 0);
        for (int k = 0; k < piece.paths[0].SegmentCount(); ++k) {
          const Bezier part = SegmentOf(piece.paths[0], k);
          if (part.line)
            AppendLine(connected, path, part.end, fit >= 2);
          else
            AppendCurve(connected, path, part.end, part.control1, part.control2, fit >= 2);
        }
      }
    }
    const bool isLine = nodes.size() == 2 && nodes[0].segment == VGSegmentType::Line;
    if (!isLine && Distance(nodes.front().position, nodes.back().position) < tolerance)
      CloseOutline(connected, path);
  }
  return connected;
}

TEST(ConnectPaths, JoinsInTheSameOrderAsAPlainSearch) {
  std::mt19937 random(1);
  for (int round = 0; round < 500; ++round) {
    const int side = 5 + round % 20;         // on a grid many gaps are equal
    const double unit = round % 2 ? 10 : 1;  // Tenths are rounded, whole numbers are exact.
    const auto point = [&] { return TNodeSimple(random() % side / unit, random() % side / unit); };
    CurveData curve;
    for (int path = 0; path < 60; ++path) {
      AddSubPath(curve, point());
      for (int i = random() % 3; i >= 0; --i) {
        if (random() % 3 == 0)
          AppendCurve(curve, path, point(), point(), point());
        else
          AppendLine(curve, path, point());
      }
      if (random() % 10 == 0) SetClosed(curve, path, true);
    }
    DropEmptyPaths(curve);
    const double tolerance = (0.5 + round / 2 % 4 * 0.6) / unit;
    ASSERT_EQ(Connected(curve, tolerance), TextOf(ConnectedPlainly(curve, tolerance))) << round;
  }
}

TEST(ConnectPaths, RebuildsEachSelectedCurveInOneStep) {
  ToolRun run;
  run.Do([] {
    const IVGLayer layer = ActiveDocument().ActiveLayer();
    const IVGShape lines = layer.CreateCurve(IVGCurve::Create(CurveOf("M 0 0 L 9 0 M 9 0 L 9 9")));
    IVGShapeRange({lines, layer.CreateRectangle(20, 0, 30, 10)}).Group().SetName("Imported");
  });
  run.Tool(17);
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: Select shapes."});

  run.Select("all");
  const std::vector<std::string> before = run.Shapes();
  run.Tool(17);
  run.Set("Tolerance", "0");
  run.Press("OK");
  EXPECT_EQ(run.Messages(), std::vector<std::string>{"error: The tolerance must be above 0."});
  run.Set("Units", "inch");
  run.Set("Tolerance", "0.001");
  run.Press("OK");
  EXPECT_EQ(run.Steps().front(), "Zelk Connect open paths");
  run.Do([] {
    const IVGShapeRange shapes = ActiveDocument().ActiveLayer().Shapes();
    ASSERT_EQ(shapes.Count(), 2);
    EXPECT_EQ(TextOf(shapes.Shape(1).Curve().View()), "M 0 0 L 9 0 L 9 9");
    EXPECT_EQ(TextOf(shapes.Shape(2).Curve().View()), "M 20 0 L 20 10 L 30 10 L 30 0 Z");
  });
  run.Undo();
  EXPECT_EQ(run.Shapes(), before);
}

}  // namespace

}  // namespace cleanup
