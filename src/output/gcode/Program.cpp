#include "output/gcode/Program.h"

#include <utility>

#include "base/Numbers.h"
#include "base/TextFile.h"
#include "model/PathWalk.h"

namespace output {

namespace {

constexpr double kResolution = 0.001;  // mm, of the numbers in the program

std::string NumberText(double value) { return FixedText(value, 3, '.'); }
std::string Place(TNodeSimple point) {
  return "X" + NumberText(point.X) + " Y" + NumberText(point.Y);
}
std::string Feed(bool used, double speed) { return used ? " F" + NumberText(speed) : ""; }

// The first line of the program has no number, so that of each other line is its index.
void AddGCodeLine(ProgramText& program, std::string_view text, std::string_view feed = {}) {
  program.AddLine({"N", std::to_string(program.Count()), " ", text, feed});
}

void AddBlock(ProgramText& program, std::string_view joinedLines) {
  if (joinedLines.empty()) return;
  for (const std::string& line : SplitText(joinedLines, '|')) AddGCodeLine(program, line);
}

// This leaves out ramps and bridges. It serves to make room for the text in one go.
std::size_t RoughLineCount(const HeadWork& head) {
  std::size_t points = 0;
  for (const TZelkOneShape& shape : head.paths.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      for (const TZelkOneSegment& segment : path.Segment) points += segment.ApproxNode().size();
    }
  }
  return points * head.job.PassConut;
}

// The points of a path, and how far along it each lies.
struct Track {
  explicit Track(const TZelkOnePath& path)
      : points(PolylineOf(path)),
        along(points.size()),
        mayHaveBridges(path.Tag != kWithoutBridges) {
    for (std::size_t i = 1; i < points.size(); ++i)
      along[i] = along[i - 1] + Distance(points[i - 1], points[i]);
  }
  double Length() const { return along.back(); }
  // The point at a length on the chord that ends at point `end`.
  TNodeSimple At(double length, std::size_t end) const {
    return Between(points[end - 1], points[end],
                   (length - along[end - 1]) / (along[end] - along[end - 1]));
  }

  TNodeSimpleArr points;
  std::vector<double> along;
  bool mayHaveBridges;
};

class HeadWriter {
 public:
  HeadWriter(ProgramText& program, const HeadWork& head, bool rapidFeeds)
      : program_(program),
        job_(head.job),
        tool_(head.tool),
        number_(head.number),
        rapid_(Feed(rapidFeeds && tool_.UpSpeedUse, tool_.UpSpeed)) {}

  void Begin() {
    Add("M6 T" + std::to_string(number_ + 1));
    if (tool_.RPMDirection == Spindle::kClockwise) Add("M3 S" + std::to_string(tool_.RPM));
    if (tool_.RPMDirection == Spindle::kCounterclockwise) Add("M4 S" + std::to_string(tool_.RPM));
    Add("G0", rapid_);
  }

  // A closed path ends where its next pass begins. From the end of an open one the tool must
  // return above the material.
  void CutPath(const TZelkOnePath& path) {
    if (path.Segment.empty()) return;
    const Track track(path);
    for (int pass = 1; pass <= job_.PassConut; ++pass) {
      if (pass == 1 || !path.Closed()) {
        Add("G0 " + Place(track.points.front()), rapid_);
        if (movesZ_) Add("Z1.000");
      }
      CutPass(track, pass);
      if (pass == job_.PassConut || !path.Closed()) Lift(tool_.UpDistance);
    }
  }

  void End() {
    Lift(tool_.ParkingDistance);
    Add("X0. Y0.");
  }

 private:
  void Add(std::string_view text, std::string_view feed = {}) {
    AddGCodeLine(program_, text, feed);
  }
  // Nearly all lines are of this kind, so they are not joined in a string of their own first.
  void MoveTo(TNodeSimple point, std::string_view feed) {
    program_.AddLine({"N", std::to_string(program_.Count()), " X", NumberText(point.X), " Y",
                      NumberText(point.Y), feed});
  }
  void Lift(double height) {
    if (movesZ_) Add("G0 Z" + NumberText(height), rapid_);
  }
  void Plunge(double z) { Add("G1 Z" + NumberText(z), plunge_); }

  double LevelOf(int pass) const {
    return -static_cast<double>(job_.Depth) * pass / job_.PassConut;
  }
  double BridgeTop() const { return LevelOf(job_.PassConut) + job_.BridgeThickness; }
  // The cutter takes half its width off both ends of a bridge.
  double BridgeWay() const { return job_.BridgeLength + tool_.ToolD; }
  double WayToFirstBridge(const Track& track) const {
    return std::max(track.Length() - job_.BridgeCount * BridgeWay(), 0.0) / (2 * job_.BridgeCount);
  }

  // Every pass that goes below the top of the bridges must leave them standing, and a ramp too.
  void CutPass(const Track& track, int pass) {
    const bool bridges = track.mayHaveBridges && job_.BridgeCount != 0 && job_.Depth != 0 &&
                         (pass == job_.PassConut || LevelOf(pass) < BridgeTop() - kResolution / 2);
    const double free = bridges ? WayToFirstBridge(track) : track.Length();
    if (job_.LeadIn == Entry::kZigZag && movesZ_ && track.Length() > 0)
      Ramp(track, pass, free > 0 ? free : track.Length());
    else if (movesZ_)
      Plunge(LevelOf(pass));
    if (bridges && free > 0) return CutWithBridges(track, LevelOf(pass));
    if (bridges) Add("G1 Z" + NumberText(BridgeTop()));
    for (std::size_t i = 1; i < track.points.size(); ++i)
      MoveTo(track.points[i], i == 1 ? std::string_view(cutting_) : "");
  }

  // Half of the way down along the path, at 45 degrees where there is room, and half of it back.
  void Ramp(const Track& track, int pass, double room) {
    const double drop = job_.Depth / 2.0 / job_.PassConut, reach = std::min(drop, room);
    std::size_t end = 1;
    while (end + 1 < track.points.size() && track.along[end] < reach) ++end;
    TNodeSimpleArr points(track.points.begin(), track.points.begin() + end);
    std::vector<double> along(track.along.begin(), track.along.begin() + end);
    const double part = std::max(reach - along.back(), kResolution) /
                        std::max(track.along[end] - along.back(), kResolution);
    points.push_back(Between(points.back(), track.points[end], std::min(part, 1.0)));
    along.push_back(along.back() + Distance(points[end - 1], points[end]));

    const double length = along.back();
    if (length == 0) return Plunge(LevelOf(pass));
    const auto move = [&](std::size_t i, double way) {
      const double z = LevelOf(pass - 1) - way / length * drop;
      Add("G1 " + Place(points[i]) + " Z" + NumberText(z), plunge_);
    };
    for (std::size_t i = 0; i <= end; ++i) move(i, along[i]);
    for (std::size_t i = end; i-- > 0;) move(i, 2 * length - along[i]);
  }

  // The bridges are spread evenly, with half of their spacing before the first and after the last.
  void CutWithBridges(const Track& track, double level) {
    const double half = WayToFirstBridge(track);
    double at = half;
    CutPiece(track, 0, at);
    for (int bridge = 1; bridge <= job_.BridgeCount; ++bridge) {
      const double behind = at + BridgeWay();
      Plunge(BridgeTop());
      CutPiece(track, at, behind);
      at = bridge == job_.BridgeCount ? track.Length() : behind + 2 * half;
      Plunge(level);
      CutPiece(track, behind, at);
    }
  }

  void CutPiece(const Track& track, double from, double to) {
    std::string_view feed = cutting_;
    auto i =
        static_cast<std::size_t>(std::ranges::lower_bound(track.along, from) - track.along.begin());
    for (; i < track.points.size() && track.along[i] <= to; ++i)
      MoveTo(track.points[i], std::exchange(feed, {}));
    if (i < track.points.size() && to > track.along[i - 1]) MoveTo(track.At(to, i), feed);
  }

  ProgramText& program_;
  const TOneJob& job_;
  const TOneTool& tool_;
  const int number_;
  const bool movesZ_ = tool_.UpDistance != 0 || tool_.ParkingDistance != 0 || job_.Depth != 0;
  const std::string rapid_;
  const std::string cutting_ = Feed(tool_.SpeedUse, tool_.Speed);
  const std::string plunge_ = tool_.FeedRateUse ? Feed(true, tool_.FeedRate) : cutting_;
};

}  // namespace

void ProgramText::Reserve(std::size_t lines) {
  constexpr std::size_t kUsualLine = 36;  // bytes, with room to spare
  text_.reserve(lines * kUsualLine);
  starts_.reserve(lines);
}

void ProgramText::AddLine(std::initializer_list<std::string_view> parts) {
  starts_.push_back(text_.size());
  for (const std::string_view part : parts) text_ += part;
  text_ += kLineEnd;
}

std::string_view ProgramText::Line(int index) const {
  const std::size_t end = index + 1 < Count() ? starts_[index + 1] : text_.size();
  return std::string_view(text_).substr(starts_[index], end - starts_[index] - kLineEnd.size());
}

ProgramText WriteGCodeProgram(const TCNC& machine, std::span<const HeadWork> heads,
                              Progress& progress, BarStretch stretch) {
  ProgramText program;
  if (heads.empty()) return program;
  double shapes = 0, written = 0;
  std::size_t lines = 0;
  for (const HeadWork& head : heads) {
    shapes += head.paths.ShapeCount();
    lines += RoughLineCount(head);
  }
  program.Reserve(lines);
  program.AddLine({"%"});
  AddBlock(program, machine.TableCusInCB ? machine.TableCusInLines : "G90|G40 G80|M05");
  // A feed stays in force until the next one. Where a head leaves that in the material to the
  // machine, it would plunge and cut with the feed of the rapid moves.
  const bool rapidFeeds = std::ranges::all_of(
      heads, [](const HeadWork& head) { return head.tool.SpeedUse || head.tool.FeedRateUse; });
  for (const HeadWork& head : heads) {
    HeadWriter writer(program, head, rapidFeeds);
    writer.Begin();
    for (const TZelkOneShape& shape : head.paths.Shape) {
      if (!progress.Step(stretch.At(written++ / shapes))) return program;
      for (const TZelkOnePath& path : shape.Curve.Path) writer.CutPath(path);
    }
    writer.End();
  }
  AddBlock(program, machine.TableCusEnCB ? machine.TableCusEnLines : "G80|M5|M30");
  program.AddLine({"%"});
  return program;
}

}  // namespace output
