// Whatever the curve, each machine must draw it within its tolerance, and all of it. The truth is a
// plain dense sampling.
#include <random>

#include "bridge/WriteShapes.h"
#include "output/MachineFiles.h"
#include "output/Outlines.h"
#include "output/plot/CutPlot.h"

namespace output {

namespace {

// The 144 cells keep the curves apart. A start lies within 15 of the middle of its cell and a
// handle within 45 of the start, so a curve reaches at most about 60 each way, which is half of
// kCell.
constexpr int kInRow = 12;
constexpr double kCell = 120;

// Hairpins, needles, loops, straight ones and handles on their nodes are among them.
std::vector<TNodeSimpleArr> RandomCubics() {
  std::mt19937 random(1);
  const auto any = [&](double size) {
    // It gives -0.5 to 0.5, so any(30) shifts by up to 15 each way. The seed is fixed and the
    // standard specifies the engine, so a curve number in a failure means the same curve on every
    // run.
    const auto part = [&] { return static_cast<double>(random()) / std::mt19937::max() - 0.5; };
    const double x = part(), y = part();
    return TNodeSimple{x, y} * size;
  };
  std::vector<TNodeSimpleArr> cubics;
  for (int i = 0; i < kInRow * kInRow; ++i) {
    const TNodeSimple start = TNodeSimple{i % kInRow + 0.5, i / kInRow + 0.5} * kCell + any(30);
    TNodeSimple end = start + any(30), first = start + any(90), second = start + any(90);
    if (i % 6 == 1) first = start;
    if (i % 6 == 2) {
      second = first + any(1);
      end = start + any(1);
    }
    if (i % 6 == 3) {
      // The handles stand at 2 and -1 on the way from start to end, so the curve runs to about
      // 0.72 of it, back to 0.28 and on to the end, almost over itself.
      first = Between(start, end, 2) + any(0.1);
      second = Between(start, end, -1) + any(0.1);
    }
    if (i % 6 == 4) end = start;
    if (i % 6 == 5) first = second = end;
    cubics.push_back({start, first, second, end});
  }
  return cubics;
}

class RandomCurves : public CutPlot {
 protected:
  RandomCurves() {
    TZelkOneCurve curve;
    // The curves lie inside this frame, so it alone sets the bounds of the drawing.
    curve.AddPathRectangle({0, 0}, {kInRow * kCell, kInRow * kCell});
    for (const TNodeSimpleArr& cubic : cubics_) curve.AddPathFromNodesArray(cubic);
    run.Do([&] { ActiveDocument().ActiveLayer().CreateCurve(CurveOf(curve)); });
    run.Select("all");
  }

  // The first stroke is the frame.
  void ExpectCurves(const Strokes& strokes, double tolerance, TNodeSimple shift = {}) {
    constexpr int kSamples = 600;
    ASSERT_EQ(strokes.size(), cubics_.size() + 1);
    for (std::size_t i = 0; i < cubics_.size(); ++i) {
      const TNodeSimpleArr& node = cubics_[i];
      TNodeSimpleArr samples;
      for (int k = 0; k <= kSamples; ++k) {
        const double t = 1.0 * k / kSamples, s = 1 - t;
        samples.push_back(node[0] * (s * s * s) + node[1] * (3 * s * s * t) +
                          node[2] * (3 * s * t * t) + node[3] * (t * t * t) + shift);
      }
      const TNodeSimpleArr& stroke = strokes[i + 1];
      // Both directions are needed: the first finds parts of the curve that were left out or cut
      // short, the second finds strokes that stray from it.
      EXPECT_LT(std::max(Farthest(samples, stroke), Farthest(stroke, samples)), tolerance)
          << "curve " << i;
    }
  }

 private:
  static double Farthest(const TNodeSimpleArr& points, const TNodeSimpleArr& line) {
    const TZelkOnePath path = PathThrough(line);
    double farthest = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
      // A chord can stray in its middle while both ends are on the line, so the middle is measured
      // too.
      for (const double part : {0.5, 1.0})
        farthest =
            std::max(farthest, path.DistanceToPoint(Between(points[i - 1], points[i], part)));
    }
    return farthest;
  }

  // It is initialised before the body of the constructor runs, which already draws these curves.
  const std::vector<TNodeSimpleArr> cubics_ = RandomCubics();
};

TEST_F(RandomCurves, AreDrawnByDxf) {
  run.Answer(ProductPath("C:/Zelk/out.dxf").string());
  Do("--tool 46 --set 'Aligning=As in document' --set TolARC=0.01 --press Button2");
  ExpectCurves(ReadDxf(ScratchFolder::Read("C:/Zelk/out.dxf"), 1), 0.012);
}

TEST_F(RandomCurves, AreCutByAPlotter) {
  Write(kPlottersFile, "[Cutter]\nRotateAxis=0\n");
  Do("--tool 1 --set PageControl1=Prepress --set CurveQualityCombo=normal --press ButtonPLOT");
  ExpectCurves(DrawnByHp2xx(sent.at(0)), 0.136, {0.1, 0.1});
}

TEST_F(RandomCurves, AreFollowedByARouter) {
  run.Answer(ProductPath("C:/Zelk/out.cnc").string());
  Do("--tool 57 --set JobDepth=1 --press ButtonExport --press ButtonCancel");
  Strokes strokes;
  for (const Move& move : ReadGCode(ScratchFolder::Read("C:/Zelk/out.cnc"))) {
    // A stroke opens where the tool passes from above the surface to below it. That has to come
    // first, as the next line appends to the last stroke.
    if (move.toZ < 0 && move.fromZ > 0) strokes.push_back({move.from});
    if (move.toZ < 0) strokes.back().push_back(move.to);
  }
  ExpectCurves(strokes, 0.101);
}

}  // namespace

}  // namespace output
