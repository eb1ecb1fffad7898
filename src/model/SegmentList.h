// The segments of a path, used like a std::vector, with their joint length and box.
//
// Adding these up at every query would make loops over a long path quadratic. So the list keeps the
// sums, and notes which segments it has lent out for writing; a query looks whether those have
// changed. That covers every reference taken since the last query, and the last eight taken before
// it. Writing through a still older reference is a mistake, which an assertion finds.
#pragma once

#include <array>
#include <compare>
#include <cstddef>
#include <initializer_list>
#include <iterator>
#include <span>
#include <utility>
#include <vector>

#include "model/Segment.h"

class SegmentList {
  using Vector = std::vector<TZelkOneSegment>;

 public:
  using value_type = TZelkOneSegment;
  using const_iterator = Vector::const_iterator;
  class iterator;

  SegmentList() = default;
  SegmentList(Vector segments) : segments_(std::move(segments)) {}
  SegmentList(std::initializer_list<TZelkOneSegment> segments) : segments_(segments) {}
  operator const Vector&() const { return segments_; }
  operator std::span<const TZelkOneSegment>() const { return segments_; }

  std::size_t size() const { return segments_.size(); }
  bool empty() const { return segments_.empty(); }
  const TZelkOneSegment* data() const { return segments_.data(); }
  const TZelkOneSegment& operator[](std::size_t index) const { return segments_[index]; }
  const TZelkOneSegment& front() const { return segments_.front(); }
  const TZelkOneSegment& back() const { return segments_.back(); }
  const_iterator begin() const { return segments_.begin(); }
  const_iterator end() const { return segments_.end(); }
  auto rbegin() const { return segments_.rbegin(); }
  auto rend() const { return segments_.rend(); }

  TZelkOneSegment& operator[](std::size_t index);
  TZelkOneSegment& front() { return (*this)[0]; }
  TZelkOneSegment& back() { return (*this)[size() - 1]; }
  iterator begin();
  iterator end();

  void reserve(std::size_t count) { segments_.reserve(count); }
  void push_back(TZelkOneSegment segment) { segments_.push_back(std::move(segment)); }
  void pop_back() { Changed().pop_back(); }
  void resize(std::size_t count) { Changed().resize(count); }
  void clear() { *this = SegmentList(); }
  template <class Iterator>
  void assign(Iterator first, Iterator last) {
    *this = Vector(first, last);
  }
  iterator insert(const_iterator place, TZelkOneSegment segment);
  template <class Iterator>
  iterator insert(const_iterator place, Iterator first, Iterator last);
  iterator erase(const_iterator place);
  iterator erase(const_iterator first, const_iterator last);

 private:
  friend class TZelkOnePath;

  // What one segment gave to the sums.
  struct Share {
    double length = 0;
    TRectDbl box;
    double end = 0;  // the length of the path up to the segment's end
  };

  Vector& Changed() {
    changed_ = true;
    return segments_;
  }
  iterator At(const_iterator place);
  void NoteLoan(std::size_t index);
  bool IsAsCounted(std::size_t index) const;
  bool NoneHasChanged() const;

  bool IsMeasured() const;
  void Flatten(int depth, double tolerance) const;
  void Measure() const;  // Brings the sums up to date.
  void CountRest() const;
  double Length() const;
  const TRectDbl& BoundBox() const;
  std::size_t IndexAt(double offset) const;  // of the first segment that reaches this far
  double LengthBefore(std::size_t index) const { return index == 0 ? 0 : shares_[index - 1].end; }

  Vector segments_;
  mutable std::vector<Share> shares_;  // Segments appended since the last query have none yet.
  mutable TRectDbl box_;
  mutable bool changed_ = false;
  // Several threads may read a measured list, also through references that would allow writing.
  // These two are therefore accessed atomically.
  mutable std::array<unsigned, 8> lent_{};  // indexes from 1, the latest first; 0 is a free place
  mutable unsigned lentSinceQuery_ = 0;
};

// Lends each segment at the moment when it is looked at.
class SegmentList::iterator {
 public:
  using iterator_category = std::random_access_iterator_tag;
  using value_type = TZelkOneSegment;
  using difference_type = std::ptrdiff_t;
  using pointer = TZelkOneSegment*;
  using reference = TZelkOneSegment&;

  iterator() = default;
  iterator(SegmentList* list, difference_type index) : list_(list), index_(index) {}
  operator const_iterator() const { return list_->segments_.cbegin() + index_; }

  reference operator*() const { return (*list_)[static_cast<std::size_t>(index_)]; }
  pointer operator->() const { return &**this; }
  reference operator[](difference_type steps) const { return *(*this + steps); }
  iterator& operator+=(difference_type steps) { return *this = *this + steps; }
  iterator& operator-=(difference_type steps) { return *this = *this - steps; }
  iterator& operator++() { return *this += 1; }
  iterator& operator--() { return *this -= 1; }
  iterator operator++(int) { return ++*this - 1; }
  iterator operator--(int) { return --*this + 1; }
  friend iterator operator+(iterator at, difference_type steps) {
    return {at.list_, at.index_ + steps};
  }
  friend iterator operator+(difference_type steps, iterator at) { return at + steps; }
  friend iterator operator-(iterator at, difference_type steps) { return at + -steps; }
  friend difference_type operator-(iterator a, iterator b) { return a.index_ - b.index_; }
  friend auto operator<=>(const iterator&, const iterator&) = default;

 private:
  SegmentList* list_ = nullptr;
  difference_type index_ = 0;
};

inline SegmentList::iterator SegmentList::begin() { return {this, 0}; }
inline SegmentList::iterator SegmentList::end() { return {this, std::ssize(segments_)}; }

template <class Iterator>
SegmentList::iterator SegmentList::insert(const_iterator place, Iterator first, Iterator last) {
  return At(Changed().insert(place, first, last));
}
