#include "output/plot/Hpgl.h"

#include <cmath>
#include <numbers>

#include "base/TextFile.h"

namespace output {

namespace {

using std::numbers::pi;

// A Roland GX looks for its crop marks when the job is wrapped in these lines of PJL.
struct {
  std::string_view header = "\033E\033%-12345X@PJL RESET\n@PJL DO CROPMARK ";
  std::string_view middle = "\n@PJL ENTER LANGUAGE = CAMMGL3\n\003;";
  std::string_view trailer = "\n\033%-12345X@PJL RESET\n@PJL ENTER LANGUAGE = RESET\n";
} constexpr CropMarkWrapper;

TCMXPoint InPlotterUnits(TCMXPoint point) {
  return {point.X / kPlotterUnit, point.Y / kPlotterUnit};
}

std::string Pair(const THPGL& words, TCMXPoint point) {
  return std::to_string(point.X) + words.DEV + std::to_string(point.Y);
}

std::string PenUp(const THPGL& words, TCMXPoint point) {
  return words.PU + Pair(words, point) + words.TERM;
}

std::string PenDown(const THPGL& words, TCMXPoint point) {
  return words.PD + Pair(words, point) + words.TERM;
}

std::string Initialisation(const THPGL& words) {
  return words.IN_.ends_with(words.TERM) ? words.IN_ : words.IN_ + words.TERM;
}

// The one line of a small command.
std::string CommandLine(const TParameters& parameters, const std::string& moves) {
  std::string line = Initialisation(parameters.HPGL) + moves;
  if (parameters.WriteEndOnRollDown) line += parameters.HPGL.END_;
  return line.append(kLineEnd);
}

TCMXPoint InPlotterAxes(const TParameters& parameters, JobUnits across, JobUnits along) {
  return parameters.RotateAxis ? TCMXPoint{along, across} : TCMXPoint{across, along};
}

JobUnits Percent(JobUnits length, double percent) {
  return Trunc(static_cast<double>(length) * percent / 100);
}

TCMXPoint Beyond(TCMXPoint point, double distance, double direction) {
  return {point.X + Trunc(distance * std::cos(direction)),
          point.Y + Trunc(distance * std::sin(direction))};
}

double Positive(double angle) { return angle < 0 ? angle + 2 * pi : angle; }

// The tip of a drag knife trails behind the carriage. So the carriage runs ahead of the line by the
// knife's offset, and at a corner it swings round the tip until the blade points the new way.
class JobWriter {
 public:
  explicit JobWriter(const PlotRun& run)
      : run_(run),
        parameters_(run.PlotParameters),
        words_(parameters_.HPGL),
        offset_(parameters_.KnifeOffset * kMillimetre),
        direction_(parameters_.ChangeFirstPointAngleCombo == FirstAngle::k0 ? 0 : pi / 2) {}

  PlotText Write() && {
    const bool readsMarks = parameters_.CropMark == CropMarks::kRolandGx;
    if (readsMarks) WriteCropMarkHeader();
    if (!words_.IN_.empty()) WriteLine(Initialisation(words_));
    for (const TCMXOneRecord& record : run_.PlotOrder) {
      const Polyline points = Corrected(record.Point);
      if (points.size() < 2 || (readsMarks && IsCropMark(points))) continue;
      for (int pass = 0; pass < run_.PlotJobTransform.PassCount; ++pass) WriteCurve(points);
    }
    WriteEndMove();
    WriteLine(EndOfOpenCommand() + words_.PU + words_.TERM);
    if (!words_.END_.empty()) WriteLine(words_.END_);
    if (readsMarks) text_.bytes += CropMarkWrapper.trailer;
    return std::move(text_);
  }

 private:
  // Corrects the points for the carriage's offset and the plotter's error of scale.
  Polyline Corrected(Polyline points) const {
    TNodeSimple shift{parameters_.CarriageDX, parameters_.CarriageDY};
    TNodeSimple scale{parameters_.ScaleFactorX, parameters_.ScaleFactorY};
    if (parameters_.RotateAxis) {
      std::swap(shift.X, shift.Y);
      std::swap(scale.X, scale.Y);
    }
    for (TCMXPoint& point : points) {
      const TNodeSimple shifted = InJobUnits(point) + shift * kMillimetre;
      point = {Percent(Trunc(shifted.X), scale.X), Percent(Trunc(shifted.Y), scale.Y)};
    }
    return points;
  }

  // Tells the centre of the first mark, the way from there to the opposite one, and their number.
  void WriteCropMarkHeader() {
    constexpr JobUnits kMarkAndMargin = 404;  // plotter units
    const TCMXPoint corner = InPlotterUnits({run_.PlotJobBox.Right, run_.PlotJobBox.Top});
    text_.bytes += CropMarkWrapper.header;
    text_.bytes += "200,200," + std::to_string(corner.X - kMarkAndMargin) + "," +
                   std::to_string(corner.Y - kMarkAndMargin) + ",4";
    text_.bytes += CropMarkWrapper.middle;
  }

  // The marks are printed for the cutter to read, and must not be cut.
  bool IsCropMark(const Polyline& points) const {
    constexpr double kCorner = 6;  // millimetres from two edges of the job
    TCMXRect box;
    for (const TCMXPoint point : points) box.Grow(point);
    const auto nearEdge = [](JobUnits from, JobUnits size, JobUnits farEdge) {
      const double centre =
          (static_cast<double>(from) + static_cast<double>(size) / 2) / kMillimetre;
      return centre < kCorner || centre > InMillimetres(farEdge) - kCorner;
    };
    return nearEdge(box.Left, box.Width(), run_.PlotJobBox.Right) &&
           nearEdge(box.Bottom, box.Height(), run_.PlotJobBox.Top);
  }

  void WriteCurve(const Polyline& points) {
    if (points.front() != end_) MoveToCurveStart(points.front());
    if (offset_ > 0) {
      WriteWithKnifeOffset(points);
    } else {
      for (std::size_t i = 1; i < points.size(); ++i) WritePenCommand(points[i], true);
    }
    end_ = points.back();
  }

  void WriteWithKnifeOffset(const Polyline& points) {
    constexpr JobUnits kShortest = 5 * kPlotterUnit;  // beside a shorter segment there is no arc
    JobUnits lengthBefore = kShortest;
    for (std::size_t i = 1; i < points.size(); ++i) {
      const double direction = SegmentAngle(points[i - 1], points[i]);
      const JobUnits length = SegmentLength(points[i - 1], points[i]);
      if (std::min(length, lengthBefore) >= kShortest) {
        WriteKnifeArc(points[i - 1], direction_, direction, length);
      }
      WritePenCommand(Beyond(points[i], offset_, direction), true);
      direction_ = direction;
      lengthBefore = length;
    }
    direction_ = Positive(direction_);
  }

  // The knife is put down a little early, so that it has turned when its tip reaches the start.
  static double LeadIn(double offset) {
    constexpr double kEarly = 1800, kLeast = 100;  // job units
    return std::max(offset - kEarly, kLeast);
  }

  void MoveToCurveStart(TCMXPoint start) {
    WritePenCommand(offset_ > 0 ? Beyond(start, LeadIn(offset_), direction_) : start, false);
    leadIn_ = true;
  }

  void WriteKnifeArc(TCMXPoint corner, double inAngle, double outAngle, JobUnits length) {
    constexpr double kStep = pi / 6;             // gentler corners turn the blade by themselves
    constexpr JobUnits kLong = 2 * kMillimetre;  // a corner of just one step needs such a segment
    const double radius = leadIn_ ? LeadIn(std::trunc(offset_)) : std::trunc(offset_);
    leadIn_ = false;
    const double turn = AngleTurn(inAngle, outAngle);
    if (std::abs(turn) < kStep || (std::abs(turn) == kStep && length <= kLong)) return;

    double angle = Positive(inAngle);
    TCMXPoint last = InPlotterUnits(Beyond(corner, radius, angle));
    for (double turned = kStep; std::abs(turn) - kStep > turned; turned += kStep) {
      angle += std::copysign(kStep, turn);
      const TCMXPoint point = Beyond(corner, radius, angle);
      if (InPlotterUnits(point) != last) WritePenCommand(point, true);
      last = InPlotterUnits(point);
    }
    WritePenCommand(Beyond(corner, offset_, Positive(outAngle)), true);
  }

  void WriteEndMove() {
    TCMXPoint end;
    if (parameters_.RollDown) {
      const JobUnits edge = parameters_.RotateAxis ? run_.PlotJobBox.Right : run_.PlotJobBox.Top;
      const double along = parameters_.RollDownValue * kMillimetre + static_cast<double>(edge);
      end = InPlotterAxes(parameters_, 0, Round(along * parameters_.ScaleFactorY / 100));
    }
    WritePenCommand(end, false);
    if (parameters_.DrawDots) WritePenCommand(end, true);
  }

  void WritePenCommand(TCMXPoint point, bool down) {
    if (down) text_.PlotCutLength += MillimetresBetween(pen_, point);
    pen_ = point;
    const TCMXPoint goal = InPlotterUnits(point);
    if (!down) {
      WriteLine(EndOfOpenCommand() + PenUp(words_, goal));
    } else if (parameters_.OneComandPerCurve) {
      WriteLine((PenUpPending ? words_.PD : words_.DEV) + Pair(words_, goal));
    } else {
      WriteLine(PenDown(words_, goal));
    }
    PenUpPending = !down;
  }

  // With one command a curve, that command goes on over many lines, and the next one ends it.
  std::string EndOfOpenCommand() const { return parameters_.OneComandPerCurve ? words_.TERM : ""; }

  void WriteLine(std::string_view line) { text_.bytes.append(line).append(kLineEnd); }

  const PlotRun& run_;
  const TParameters& parameters_;
  const THPGL& words_;
  const double offset_;  // of the knife, in job units

  PlotText text_;
  TCMXPoint pen_;                 // where the carriage is
  std::optional<TCMXPoint> end_;  // of the last curve
  double direction_;              // in which the blade points
  bool leadIn_ = true;            // the knife was put down and has not swivelled yet
  bool PenUpPending = true;       // the last command lifted the knife
};

}  // namespace

PlotText JobText(const PlotRun& run) { return JobWriter(run).Write(); }

std::string RollDownText(const TParameters& parameters, int distance, bool inSteps) {
  const auto moveTo = [&](JobUnits millimetres) {
    const JobUnits along = Percent(millimetres, parameters.ScaleFactorY);
    return PenUp(parameters.HPGL, InPlotterAxes(parameters, 0, along * kPlotterUnitsInMillimetre));
  };
  std::string moves;
  const JobUnits step = Round(parameters.RollDownStep);
  if (inSteps && step > 0) {
    for (JobUnits done = 0; done < distance; done += step) moves += moveTo(done);
  }
  return CommandLine(parameters, moves + moveTo(distance));
}

std::string MediaCheckText(const TParameters& parameters, JobUnits width, JobUnits height) {
  const auto [across, along] = InPlotterUnits(
      {Percent(width, parameters.ScaleFactorX), Percent(height, parameters.ScaleFactorY)});
  const TCMXPoint corners[] = {{0, 0}, {across, 0}, {across, along}, {0, along}, {0, 0}};
  const THPGL& words = parameters.HPGL;
  std::string moves;
  for (const TCMXPoint corner : corners) {
    const TCMXPoint goal = InPlotterAxes(parameters, corner.X, corner.Y);
    moves += PenUp(words, goal);
    if (parameters.DrawDots) moves += PenDown(words, goal) + PenUp(words, goal);
  }
  return CommandLine(parameters, moves);
}

std::string MoveToPointText(const TParameters& parameters, TNodeSimple point) {
  const TNodeSimple goal = point * kPlotterUnitsInMillimetre;
  return CommandLine(parameters, PenUp(parameters.HPGL, {Round(goal.X), Round(goal.Y)}));
}

}  // namespace output
