#include "boxes/FingerJoint.h"

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "boxes/Hairlines.h"

namespace boxes {

namespace {

constexpr double kRoundingError = 1e-9;
constexpr TNodeSimple kUp{0, 1}, kRight{1, 0}, kDown{0, -1}, kLeft{-1, 0};

// The sizes of the box as it is built, once the options are applied to those that were entered.
struct Body {
  double width, height, depth;
  bool closed;        // by a lid with fingers
  double raised = 0;  // by which the walls with grooves stand over the front
};

Body BodyOf(const FingerBox& box) {
  const double walls = box.innerSize ? 2 * box.thickness : 0;
  Body body{box.width + walls, box.height + walls, box.depth + walls,
            !box.withoutCover && !box.slidingLid};
  if (box.withoutCover) {
    if (!box.innerSize) body.depth -= box.thickness;
  } else if (box.slidingLid) {
    body.raised = 2 * box.grooveSize;
    body.depth -= box.innerSize ? box.thickness : body.raised;
  }
  return body;
}

Cut CutOf(const FingerBox& box) {
  Cut cut{.lock = box.locks ? box.lockSize : 0};
  if (box.compensatesTool && box.toolDiameter > 0) {
    cut.offset = box.toolDiameter / 2;
    cut.relief = box.relief;
  } else {
    if (box.compensatesKerf) cut.offset = box.halfKerf;
    if (box.overcuts) cut.overcut = box.overcutSize;
  }
  return cut;
}

enum class Joint { kTabs, kNotches, kStraight };

// An edge of a part, and how far it lies inside the full size.
struct Edge {
  Joint joint;
  double inset;
};

struct Edges {
  Edge left, top, right, bottom;
};

class BoxPattern {
 public:
  explicit BoxPattern(const FingerBox& box) : box_(box) {}

  void Check() const;
  TZelkShapes Draw();

 private:
  // Fingers are half a step wide and stand in its middle.
  struct Steps {
    int count;
    double size;
  };
  Steps StepsOn(double length) const;

  void AddFingers(CutLine& line, Joint joint, TNodeSimple start, TNodeSimple along,
                  double length) const;
  TZelkOnePath Panel(double width, double height, const Edges& edges) const;
  TZelkOnePath Slot(TNodeSimple corner, double length) const;
  std::vector<TZelkOnePath> SlotsOn(double length, double up) const;

  void Add(TZelkOnePath part, double up);
  void AddToSides(TZelkOnePath part);
  void AddWalls();
  void AddDividers();
  void AddSlidingLid();

  const FingerBox& box_;
  const Body body_ = BodyOf(box_);
  const Cut cut_ = CutOf(box_);
  const double thickness_ = box_.thickness;
  const double leastStep_ = std::max(box_.fingerWidth, 1.0);
  // The parts lie so far apart that the tool, going round one, leaves the next alone.
  const double gap_ = std::max(thickness_, box_.toolDiameter / 2) + box_.toolDiameter / 2;
  const double aboveFront_ = body_.height + body_.depth + 2 * gap_;
  TZelkOneShape parts_, grooves_;
};

void BoxPattern::Check() const {
  const double entered = std::min({box_.width, box_.height, box_.depth});
  const double room = std::min({body_.width, body_.height, body_.depth}) - 2 * thickness_;
  const double step = std::min(leastStep_, room);
  // Straight edges without dividers have no notches or slots that the kerf could close.
  const bool limited = box_.compensatesTool || box_.fingerWidth >= 1 || box_.dividers > 0;
  const bool narrow = limited && step < 4 * cut_.offset - kRoundingError;
  if (thickness_ <= 0 || entered < leastStep_ + 2 * thickness_ - kRoundingError ||
      step < kRoundingError || narrow)
    Refuse(texts::kBadParameters);

  // Between slots and walls something must be left.
  if (box_.dividers > 0 && body_.height / (box_.dividers + 1) <= 1.5 * thickness_)
    Refuse("There is no room for so many dividers.");
  if (box_.dividers > 0 && thickness_ < 2 * cut_.offset - kRoundingError)
    Refuse("The tool is too wide for the slots of the dividers.");
  if (body_.raised > 0 && box_.lidHole &&
      (box_.holeSize >= body_.width - thickness_ ||
       1.5 * box_.holeSize >= body_.height - thickness_))
    Refuse("The hole is too large for the lid.");
}

BoxPattern::Steps BoxPattern::StepsOn(double length) const {
  const double room = length - 2 * thickness_;
  const int count = std::max(static_cast<int>(TimesIn(room, leastStep_)), 1);
  return {count, room / count};
}

void BoxPattern::AddFingers(CutLine& line, Joint joint, TNodeSimple start, TNodeSimple along,
                            double length) const {
  if (joint == Joint::kStraight || box_.fingerWidth < 1) return;
  const bool tabs = joint == Joint::kTabs;
  const TNodeSimple inwards{along.Y, -along.X};
  const TNodeSimple away = tabs ? inwards * -1 : inwards, back = away * -1;
  const TNodeSimple base = start - inwards * cut_.offset, depth = away * thickness_;
  const double wider = tabs ? cut_.offset : -cut_.offset;
  const Steps steps = StepsOn(length);
  for (int i = 0; i < steps.count; ++i) {
    const TNodeSimple from = base + along * ((i + 0.25) * steps.size - wider);
    const TNodeSimple to = base + along * ((i + 0.75) * steps.size + wider);
    if (tabs) {
      line.InnerCorner(from, along, away, inwards);
      line.Lock(from, from + depth, along * -1);
      line.LineTo(from + depth);
      line.LineTo(to + depth);
      line.Lock(to + depth, to, along);
      line.InnerCorner(to, back, along, inwards);
    } else {
      line.LineTo(from);
      line.InnerCorner(from + depth, away, along, inwards);
      line.InnerCorner(to + depth, along, back, inwards);
      line.LineTo(to);
    }
  }
}

TZelkOnePath BoxPattern::Panel(double width, double height, const Edges& edges) const {
  const double t = thickness_, e = cut_.offset;
  const double left = edges.left.inset, right = width - edges.right.inset;
  const double bottom = edges.bottom.inset, top = height - edges.top.inset;
  CutLine line(cut_, {left - e, bottom - e});
  AddFingers(line, edges.left.joint, {left, t}, kUp, height);
  line.LineTo({left - e, top + e});
  AddFingers(line, edges.top.joint, {t, top}, kRight, width);
  line.LineTo({right + e, top + e});
  AddFingers(line, edges.right.joint, {right, height - t}, kDown, height);
  line.LineTo({right + e, bottom - e});
  AddFingers(line, edges.bottom.joint, {width - t, bottom}, kLeft, width);
  line.LineTo({left - e, bottom - e});
  return line.Closed();
}

TZelkOnePath BoxPattern::Slot(TNodeSimple corner, double length) const {
  const double left = corner.X + cut_.offset, right = corner.X + length - cut_.offset;
  const double bottom = corner.Y + cut_.offset, top = corner.Y + thickness_ - cut_.offset;
  const TNodeSimple middle{corner.X + length / 2, bottom};
  CutLine line(cut_, middle);
  line.InnerCorner({left, bottom}, kLeft, kUp, kUp);
  line.InnerCorner({left, top}, kUp, kRight, kUp);
  line.InnerCorner({right, top}, kRight, kDown, kUp);
  line.InnerCorner({right, bottom}, kDown, kLeft, kUp);
  line.LineTo(middle);
  return line.Closed();
}

std::vector<TZelkOnePath> BoxPattern::SlotsOn(double length, double up) const {
  const Steps steps = StepsOn(length);
  std::vector<TZelkOnePath> slots;
  for (int i = 0; i < steps.count; ++i)
    slots.push_back(Slot({thickness_ + (i + 0.25) * steps.size, up}, steps.size / 2));
  return slots;
}

void BoxPattern::Add(TZelkOnePath part, double up) {
  part.Move(0, up);
  parts_.AddPath(std::move(part));
}

// The left one is mirrored.
void BoxPattern::AddToSides(TZelkOnePath part) {
  TZelkOnePath left = part;
  left.Flip({-gap_ / 2, 0}, 1);
  parts_.AddPath(std::move(left));
  part.Move(body_.width + gap_, 0);
  parts_.AddPath(std::move(part));
}

void BoxPattern::AddWalls() {
  const auto& [width, height, depth, closed, raised] = body_;
  const Edge tabs{Joint::kTabs, thickness_}, notches{Joint::kNotches, 0};
  const Edge rim{closed ? Joint::kNotches : Joint::kStraight, 0}, raisedRim{rim.joint, -raised};

  const TZelkOnePath floor = Panel(width, height, {tabs, tabs, tabs, tabs});
  Add(floor, 0);
  if (closed) Add(floor, aboveFront_);
  AddToSides(Panel(depth, height, {notches, notches, raisedRim, notches}));
  Add(Panel(width, depth, {tabs, rim, tabs, notches}), height + gap_);
  Add(Panel(width, depth, {tabs, raisedRim, tabs, notches}),
      aboveFront_ + (closed ? height + gap_ : 0));
}

void BoxPattern::AddDividers() {
  const auto& [width, height, depth, closed, raised] = body_;
  const Edge tabs{Joint::kTabs, thickness_}, top{Joint::kStraight, closed ? thickness_ : 0};
  for (int i = 1; i <= box_.dividers; ++i) {
    Add(Panel(width, depth, {tabs, top, tabs, tabs}), -(depth + gap_) * i);
    const double place = height * i / (box_.dividers + 1) - thickness_ / 2;
    for (const TZelkOnePath& slot : SlotsOn(width, place)) parts_.AddPath(slot);
    for (const TZelkOnePath& slot : SlotsOn(depth, place)) AddToSides(slot);
  }
}

// The lid rests on the front wall, and reaches half of the thickness into the grooves. Its hole is
// a diameter away from the end.
void BoxPattern::AddSlidingLid() {
  const auto& [width, height, depth, closed, raised] = body_;
  const double groove = box_.grooveSize, side = gap_ + depth, back = aboveFront_ + depth;
  grooves_.Curve.AddPathRectangle({-side - groove, 0}, {-side, height});
  grooves_.Curve.AddPathRectangle({width + side, 0}, {width + side + groove, height});
  grooves_.Curve.AddPathRectangle({thickness_, back}, {width - thickness_, back + groove});

  const double bottom = -gap_ - height - box_.dividers * (depth + gap_), e = cut_.offset;
  parts_.Curve.AddPathRectangle({thickness_ / 2 - e, bottom - e},
                                {width - thickness_ / 2 + e, bottom + height - thickness_ / 2 + e});
  if (box_.lidHole)
    parts_.Curve.AddPathCircle({width / 2, bottom + box_.holeSize}, box_.holeSize / 2);
}

TZelkShapes BoxPattern::Draw() {
  AddWalls();
  AddDividers();
  TZelkShapes drawing;
  if (body_.raised > 0) {
    AddSlidingLid();
    grooves_.ColorSet(-1, PackColor({0, 0, 1}), kHairline);
    drawing.AddShape(std::move(grooves_));
  }
  parts_.ColorSet(-1, PackColor({255, 0, 0}), kHairline);
  drawing.AddShape(std::move(parts_));
  return drawing;
}

}  // namespace

TZelkShapes GenerateBox(const FingerBox& box) {
  BoxPattern pattern(box);
  pattern.Check();
  return pattern.Draw();
}

}  // namespace boxes
