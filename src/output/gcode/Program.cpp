#include "output/gcode/Program.h"

#include <utility>

#include "base/Numbers.h"
#include "base/TextFile.h"
#include "model/PathWalk.h"
#include "model/Sides.h"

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
  explicit Track(const TZelkOnePath& path) : points(PolylineOf(path)), along(points.size()) {
    for (std::size_t i = 1; i < points.size(); ++i)
      along[i] = along[i - 1] + Distance(points[i - 1], points[i]);
  }
  double Length() const { return along.back(); }
  Side Chord(std::size_t end) const { return {points[end - 1], points[end]}; }
  // The point at a length on the chord that ends at point `end`.
  TNodeSimple At(double length, std::size_t end) const {
    return Between(points[end - 1], points[end],
                   (length - along[end - 1]) / (along[end] - along[end - 1]));
  }

  TNodeSimpleArr points;
  std::vector<double> along;
};

// Where the cutter stays above the bridges. While it goes round one part, it must not take away
// those of the next.
class Bridges {
 public:
  explicit Bridges(const HeadWork& head)
      : count_(head.job.Depth == 0 ? 0 : head.job.BridgeCount),
        cutter_(head.tool.ToolD),
        way_(head.job.BridgeLength + head.tool.ToolD) {
    if (count_ == 0) return;
    std::vector<TRectDbl> boxes;
    for (const TZelkOneShape& shape : head.paths.Shape) {
      for (const TZelkOnePath& path : shape.Curve.Path) {
        if (!path.Segment.empty()) AddStanding(Track(path), path);
      }
    }
    for (const Standing& one : standing_) boxes.push_back(MakeRect(one.side.from, one.side.to));
    tree_.emplace(boxes);
  }

  struct OnWay {
    std::vector<Stretch> stretches;  // in their order, without overlaps
    bool ofOthers = false;           // some of them
  };
  OnWay On(const Track& track, const TZelkOnePath& path) const {
    if (count_ == 0) return {};
    std::vector<Stretch> all = OwnOf(track, path);
    const std::size_t own = all.size();
    for (std::size_t i = 1; i < track.points.size(); ++i) {
      const Side chord = track.Chord(i);
      const double length = Distance(chord.from, chord.to), start = track.along[i - 1];
      if (length == 0) continue;
      tree_->Visit(MakeRect(chord.from, chord.to), reach_, [&](std::size_t other) {
        if (standing_[other].path == &path) return;
        const Stretch near =
            PartNear(chord.from, DirectionOf(chord), standing_[other].side, reach_);
        if (near.from < length && near.to > 0)
          all.push_back({start + std::max(near.from, 0.0), start + std::min(near.to, length)});
      });
    }
    const bool ofOthers = all.size() > own;
    std::ranges::sort(all, {}, &Stretch::from);
    std::vector<Stretch> joined;
    for (const Stretch& one : all) {
      if (joined.empty() || one.from > joined.back().to + kResolution) joined.push_back(one);
      joined.back().to = std::max(joined.back().to, one.to);
    }
    return {std::move(joined), ofOthers};
  }

 private:
  struct Standing {
    Side side;
    const TZelkOnePath* path;
  };

  // They are spread evenly, with half of their spacing before the first and after the last. The
  // cutter takes half its width off both ends of a bridge.
  std::vector<Stretch> OwnOf(const Track& track, const TZelkOnePath& path) const {
    if (path.Tag == kWithoutBridges) return {};
    const double half = (track.Length() - count_ * way_) / (2 * count_);
    if (half <= 0) return {{0, track.Length()}};
    std::vector<Stretch> own;
    for (double at = half; std::ssize(own) < count_; at += way_ + 2 * half)
      own.push_back({at, at + way_});
    return own;
  }

  void AddStanding(const Track& track, const TZelkOnePath& path) {
    for (const Stretch& own : OwnOf(track, path)) {
      const double middle = (own.from + own.to) / 2;
      const double from = std::min(own.from + cutter_ / 2, middle);
      const double to = std::max(own.to - cutter_ / 2, middle);
      const auto after = std::ranges::upper_bound(track.along, from);
      for (std::size_t i = after - track.along.begin(); i < track.points.size(); ++i) {
        const double start = std::max(from, track.along[i - 1]);
        if (start > to) break;
        if (start < track.along[i])
          standing_.push_back(
              {{track.At(start, i), track.At(std::min(to, track.along[i]), i)}, &path});
      }
    }
  }

  const int count_;
  const double cutter_;
  const double way_;
  // Ways that lie a cutter apart leave nothing between them. At that distance, this still spans the
  // whole of way_.
  const double reach_ = std::hypot(cutter_, cutter_ / 2);
  std::vector<Standing> standing_;
  std::optional<ScatteredBoxes> tree_;
};

class HeadWriter {
 public:
  HeadWriter(ProgramText& program, const HeadWork& head, bool rapidFeeds)
      : program_(program),
        job_(head.job),
        tool_(head.tool),
        number_(head.number),
        bridges_(head),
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
    const Bridges::OnWay bridges = bridges_.On(track, path);
    for (int pass = 1; pass <= job_.PassConut; ++pass) {
      if (pass == 1 || !path.Closed()) {
        Add("G0 " + Place(track.points.front()), rapid_);
        if (movesZ_) Add("Z1.000");
      }
      CutPass(track, bridges, pass);
      if (pass == job_.PassConut || !path.Closed()) Lift(tool_.UpDistance);
    }
  }

  void End() {
    Lift(tool_.ParkingDistance);
    Add(cutsFlat_ ? "G0 X0. Y0." : "X0. Y0.");
  }

 private:
  void Add(std::string_view text, std::string_view feed = {}) {
    AddGCodeLine(program_, text, feed);
  }
  // Nearly all lines are of this kind, so they are not joined in a string of their own first.
  void MoveTo(TNodeSimple point, std::string_view feed, std::string_view begin = " ") {
    program_.AddLine({"N", std::to_string(program_.Count()), begin, "X", NumberText(point.X), " Y",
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

  // Every pass that goes below the top of the bridges must leave them standing, and a ramp too.
  void CutPass(const Track& track, const Bridges::OnWay& onWay, int pass) {
    const double level = LevelOf(pass), length = track.Length();
    std::span<const Stretch> bridges = onWay.stretches;
    if (pass != job_.PassConut && level >= BridgeTop() - kResolution / 2) bridges = {};
    const double free = bridges.empty() ? length : bridges.front().from;
    // A way that is too short for its own bridges may still be entered at full depth.
    const bool onBridge = !bridges.empty() && free <= 0;
    const bool noRoom = onBridge && bridges.front().to >= length && !onWay.ofOthers;
    const double start = onBridge && !noRoom ? std::max(level, BridgeTop()) : level;
    if (job_.LeadIn == Entry::kZigZag && movesZ_ && length > 0 && start < LevelOf(pass - 1))
      Ramp(track, pass, start, free > 0 ? free : length);
    else if (movesZ_)
      Plunge(start);
    if (!bridges.empty() && !noRoom) return CutWithBridges(track, bridges, level);
    if (noRoom) Add("G1 Z" + NumberText(BridgeTop()));
    const std::string_view begin = cutsFlat_ ? " G1 " : " ";
    for (std::size_t i = 1; i < track.points.size(); ++i)
      i == 1 ? MoveTo(track.points[i], cutting_, begin) : MoveTo(track.points[i], {});
  }

  // Half of the way down along the path, at 45 degrees where there is room, and half of it back.
  void Ramp(const Track& track, int pass, double bottom, double room) {
    const double drop = (LevelOf(pass - 1) - bottom) / 2, reach = std::min(drop, room);
    std::size_t end = 1;
    while (end + 1 < track.points.size() && track.along[end] < reach) ++end;
    TNodeSimpleArr points(track.points.begin(), track.points.begin() + end);
    std::vector<double> along(track.along.begin(), track.along.begin() + end);
    const double part = std::max(reach - along.back(), kResolution) /
                        std::max(track.along[end] - along.back(), kResolution);
    points.push_back(Between(points.back(), track.points[end], std::min(part, 1.0)));
    along.push_back(along.back() + Distance(points[end - 1], points[end]));

    const double length = along.back();
    if (length == 0) return Plunge(bottom);
    const auto move = [&](std::size_t i, double way) {
      const double z = LevelOf(pass - 1) - way / length * drop;
      Add("G1 " + Place(points[i]) + " Z" + NumberText(z), plunge_);
    };
    for (std::size_t i = 0; i <= end; ++i) move(i, along[i]);
    for (std::size_t i = end; i-- > 0;) move(i, 2 * length - along[i]);
  }

  void CutWithBridges(const Track& track, std::span<const Stretch> bridges, double level) {
    double at = 0;
    for (const Stretch& bridge : bridges) {
      if (bridge.from > 0) {
        CutPiece(track, at, bridge.from);
        Plunge(BridgeTop());
      }
      CutPiece(track, bridge.from, bridge.to);
      at = bridge.to;
      if (at < track.Length()) Plunge(level);
    }
    if (at < track.Length()) CutPiece(track, at, track.Length());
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
  const Bridges bridges_;
  const bool movesZ_ = tool_.UpDistance != 0 || tool_.ParkingDistance != 0 || job_.Depth != 0;
  // Without heights no plunge ends the rapid moves. Many controls stop at a G1 without a feed.
  const bool cutsFlat_ = !movesZ_ && tool_.SpeedUse;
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
