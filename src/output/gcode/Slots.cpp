#include "output/gcode/Slots.h"

#include <algorithm>
#include <utility>

#include "model/Sides.h"

namespace output {

namespace {

constexpr double kPlay = 0.02;   // mm; a slot may be this much too narrow on each side
constexpr double kBeside = 0.1;  // mm; what lies this near to a way is cut with it

class SlotSearch {
 public:
  SlotSearch(std::vector<Side> lines, const std::vector<TZelkOnePath>& ways, double radius,
             double play, const std::function<bool(TNodeSimple)>& isWaste)
      : lines_(std::move(lines)), ways_(ways), radius_(radius), play_(play), isWaste_(isWaste) {}

  // Boxes round the slots. This is quick, but the slots may be a little longer.
  std::vector<TRectDbl> Places() {
    std::vector<TRectDbl> places;
    for (int i = 0; i < lines_.Count(); ++i) {
      if (const auto piece = MiddleBeside(lines_[i], true))
        places.push_back(Widened(MakeRect(piece->from, piece->to), 4 * radius_));
    }
    return places;
  }

  // A side in the round end of a slot accompanies a bit of its middle, too, so the long slots come
  // first. Short ones need parallel walls: a smaller cutter always gets a little further where
  // lines approach each other.
  std::vector<TZelkOnePath> Run() {
    for (const double least : {radius_, 0.0}) {
      needsParallels_ = least == 0 && !ways_.empty();
      for (int i = 0; i < lines_.Count(); ++i) {
        std::optional<Side> piece = MiddleBeside(lines_[i], false);
        if (!middle_.empty() && !(piece && Continues(lines_[i - 1], lines_[i], *piece))) {
          Finish(least);
          piece = MiddleBeside(lines_[i], false);
        }
        if (piece) Append(*piece);
      }
      if (!middle_.empty()) Finish(least);
    }
    return std::move(slots_);
  }

 private:
  // The middle of the slot of which this side is a wall, as far as the side accompanies it. A slot
  // begins and ends with one of its walls, and where it is closed a radius before that.
  std::optional<Side> MiddleBeside(const Side& wall, bool quick) {
    const double length = Distance(wall.from, wall.to), start = 2 * kBeside;
    if (length == 0) return std::nullopt;
    for (const double along : {length / 2, start, length - start, radius_, length - radius_}) {
      if (along < 0 || along > length) continue;
      if (const auto middle = MiddleAt(wall, along)) return middle;
      if (quick && length < radius_) break;
    }
    return std::nullopt;
  }

  std::optional<Side> MiddleAt(const Side& wall, double along) {
    const TNodeSimple way = DirectionOf(wall), foot = wall.from + way * along;
    for (const TNodeSimple across : {LeftOf(way), LeftOf(way) * -1}) {
      const auto facing = lines_.NearestPlace(foot + across * (2 * radius_), 2 * play_);
      if (!facing) continue;
      const Side& other = lines_[facing->side];
      if (needsParallels_ && std::abs(Cross(way, DirectionOf(other))) > 0.01) continue;
      const double half = std::abs(SignedDistanceToLine(other.from, other.to, foot)) / 2;
      if (IsUncut(foot + across * half))
        return FreePart({wall.from + across * half, wall.to + across * half}, along);
    }
    return std::nullopt;
  }

  bool IsUncut(TNodeSimple centre) {
    if (lines_.NearestPlace(centre, radius_ - play_)) return false;
    if (!cut_) cut_.emplace(ways_);
    const auto isNear = [&](const Side& side) {
      return NearestTo(centre, side.from, side.to).squaredDistance < kBeside * kBeside;
    };
    return !cut_->NearestPlace(centre, kBeside) && std::ranges::none_of(cutSlots_, isNear) &&
           isWaste_(centre);
  }

  // What of the middle the cutter can follow, to both sides of a place where it can be.
  Side FreePart(const Side& middle, double place) const {
    const TNodeSimple way = DirectionOf(middle);
    Stretch free{0, Distance(middle.from, middle.to)};
    const auto keepOff = [&](const Side& side, double reach, double play) {
      const Stretch near = PartNear(middle.from, way, side, reach);
      if (near.from > near.to) return;
      if (near.from > place) free.to = std::min(free.to, std::max(near.from - play, place));
      if (near.to < place) free.from = std::max(free.from, std::min(near.to + play, place));
    };
    for (int i = 0; i < lines_.Count(); ++i) keepOff(lines_[i], radius_ - play_, play_);
    for (int i = 0; i < cut_->Count(); ++i) keepOff((*cut_)[i], kBeside, 0);
    for (const Side& side : cutSlots_) keepOff(side, kBeside, 0);
    return {middle.from + way * free.from, middle.from + way * free.to};
  }

  bool Continues(const Side& before, const Side& wall, const Side& piece) const {
    return before.to == wall.from && Dot(DirectionOf(before), DirectionOf(wall)) > 0.9 &&
           Distance(piece.from, piece.to) > 2 * kPlay &&
           Distance(middle_.back(), piece.from) < radius_ / 4;
  }

  // The sides of a bend accompany pieces that overlap or leave a small gap.
  void Append(const Side& piece) {
    const auto isBeside = [](TNodeSimple point, const Side& side) {
      return NearestTo(point, side.from, side.to).squaredDistance < kPlay * kPlay;
    };
    TNodeSimple start = piece.from;
    if (!middle_.empty()) {
      const Side last{*(middle_.end() - 2), middle_.back()};
      if (isBeside(piece.from, last) && isBeside(piece.to, last)) return;
      middle_.pop_back();
      while (!middle_.empty() && isBeside(middle_.back(), piece)) middle_.pop_back();
      if (!middle_.empty()) start = Between(last.to, piece.from, 0.5);
    }
    middle_.push_back(start);
    middle_.push_back(piece.to);
  }

  void Finish(double least) {
    TZelkOnePath slot = PathThrough(std::exchange(middle_, {}));
    if (slot.Length() < least) return;
    const TRectDbl box = slot.BoundBox();
    if (std::max(box.Width(), box.Height()) < 2 * kPlay)
      slot = PathThrough(TNodeSimpleArr{box.Centre(), box.Centre()});
    for (const TZelkOneSegment& segment : slot.Segment)
      cutSlots_.push_back({segment.StartNode, segment.EndNode});
    slots_.push_back(std::move(slot));
  }

  const Sides lines_;
  const std::vector<TZelkOnePath>& ways_;
  const double radius_;
  const double play_;
  const std::function<bool(TNodeSimple)>& isWaste_;
  std::optional<Sides> cut_;  // the ways; most lines have no slot, and then nobody asks for them
  bool needsParallels_ = false;
  TNodeSimpleArr middle_;  // of the slot that is being followed
  std::vector<Side> cutSlots_;
  std::vector<TZelkOnePath> slots_;
};

}  // namespace

std::vector<TZelkOnePath> SlotsBetween(std::span<const TZelkOnePath* const> lines,
                                       const std::vector<TZelkOnePath>& ways, double radius,
                                       const std::function<bool(TNodeSimple)>& isWaste) {
  // Hardly any lines have a slot, and the flattening at hand can tell where to look for it.
  std::vector<Side> sides;
  const auto add = [&](const TZelkOneSegment& segment) {
    const auto nodes = segment.ApproxNode();
    for (std::size_t i = 1; i < nodes.size(); ++i) sides.push_back({nodes[i - 1], nodes[i]});
  };
  for (const TZelkOnePath* line : lines) std::ranges::for_each(line->Segment, add);
  const std::vector<TRectDbl> places =
      SlotSearch(std::exchange(sides, {}), ways, radius, 3 * kPlay, isWaste).Places();
  if (places.empty()) return {};
  for (const TZelkOnePath* line : lines) {
    for (TZelkOneSegment segment : line->Segment) {
      const auto overlaps = [&](const TRectDbl& place) {
        return RectsOverlap(place, segment.BoundBox());
      };
      if (std::ranges::any_of(places, overlaps))
        segment.ApproximateSegment(10, std::pow(kPlay / 10, 2));
      add(segment);
    }
  }
  return SlotSearch(std::move(sides), ways, radius, kPlay, isWaste).Run();
}

}  // namespace output
