// How a list of segments learns of changes and keeps its sums true.
#include "model/SegmentList.h"

#include <algorithm>
#include <atomic>
#include <cassert>
#include <cstring>

namespace {

unsigned Load(unsigned& value) { return std::atomic_ref(value).load(std::memory_order_relaxed); }

void Store(unsigned& value, unsigned next) {
  if (Load(value) != next) std::atomic_ref(value).store(next, std::memory_order_relaxed);
}

// Unlike ==, this finds a NaN equal to itself.
template <class Value>
bool SameBits(const Value& a, const Value& b) {
  return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

TZelkOneSegment& SegmentList::operator[](std::size_t index) {
  assert(index < size());
  NoteLoan(index);
  return segments_[index];
}

SegmentList::iterator SegmentList::insert(const_iterator place, TZelkOneSegment segment) {
  return At(Changed().insert(place, std::move(segment)));
}

SegmentList::iterator SegmentList::erase(const_iterator place) { return erase(place, place + 1); }

SegmentList::iterator SegmentList::erase(const_iterator first, const_iterator last) {
  return At(Changed().erase(first, last));
}

SegmentList::iterator SegmentList::At(const_iterator place) {
  return {this, place - segments_.cbegin()};
}

// The index moves to the front of the loans. The loan that drops out at the back is checked once
// more.
void SegmentList::NoteLoan(std::size_t index) {
  const auto loan = static_cast<unsigned>(index + 1);
  unsigned carried = loan, place = 0;
  for (; place < lent_.size(); ++place) {
    const unsigned found = Load(lent_[place]);
    Store(lent_[place], carried);
    carried = found;
    if (found == loan || found == 0) break;
  }
  const unsigned recent = Load(lentSinceQuery_);
  if (place >= recent) Store(lentSinceQuery_, recent + 1);
  if (place == lent_.size() && !changed_ && !IsAsCounted(carried - 1)) changed_ = true;
}

bool SegmentList::IsAsCounted(std::size_t index) const {
  if (index >= shares_.size() || index >= size()) return true;
  const TZelkOneSegment& segment = segments_[index];
  return segment.Approximated() && SameBits(segment.flat_.length, shares_[index].length) &&
         SameBits(segment.flat_.box, shares_[index].box);
}

bool SegmentList::NoneHasChanged() const {
  if (changed_) return false;
  if (Load(lentSinceQuery_) > lent_.size()) {  // There were more loans than could be noted.
    for (std::size_t i = 0; i < shares_.size(); ++i) {
      if (!IsAsCounted(i)) return false;
    }
    return true;
  }
  for (unsigned& place : lent_) {
    const unsigned loan = Load(place);
    if (loan == 0) break;
    if (!IsAsCounted(loan - 1)) return false;
  }
  return true;
}

bool SegmentList::IsMeasured() const { return shares_.size() == size() && NoneHasChanged(); }

void SegmentList::Flatten(int depth, double tolerance) const {
  for (const TZelkOneSegment& segment : segments_) segment.ApproximateSegment(depth, tolerance);
  shares_.clear();
  CountRest();
}

void SegmentList::Measure() const {
  if (shares_.empty()) {
    // A new path gets the usual flattening, whichever its segments had in the path they came from.
    for (const TZelkOneSegment& segment : segments_) {
      if (segment.flat_.otherRule) segment.ApproximateSegment();
    }
  }
  if (!NoneHasChanged()) shares_.clear();
  if (changed_ || shares_.size() != size()) CountRest();
  Store(lentSinceQuery_, 0);
  assert(std::ranges::all_of(segments_, &TZelkOneSegment::Approximated) &&
         "A segment was changed through a reference that is older than the path's last query.");
}

void SegmentList::CountRest() const {
  if (shares_.empty()) {
    box_ = TRectDbl::Empty();
    shares_.reserve(size());
  }
  for (std::size_t i = shares_.size(); i < size(); ++i) {
    const TZelkOneSegment::Flattening& flat = segments_[i].Flat();
    shares_.push_back({flat.length, flat.box, LengthBefore(i) + flat.length});
    box_.Grow(flat.box);
  }
  changed_ = false;
}

double SegmentList::Length() const {
  Measure();
  return LengthBefore(size());
}

const TRectDbl& SegmentList::BoundBox() const {
  static constexpr TRectDbl kEmpty = TRectDbl::Empty();
  Measure();
  return empty() ? kEmpty : box_;
}

std::size_t SegmentList::IndexAt(double offset) const {
  Measure();
  return static_cast<std::size_t>(std::ranges::lower_bound(shares_, offset, {}, &Share::end) -
                                  shares_.begin());
}
