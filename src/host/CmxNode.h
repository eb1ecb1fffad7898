// The kinds of points in the CMX files in which the drawing hands over its selection.
#pragma once

#include <cstdint>

// What a point of a curve is, in the two top bits of its kind. The handles of a curve segment are
// the two points before its end.
enum class CmxNode : std::uint8_t { kMove = 0, kLine = 0x40, kCurve = 0x80, kHandle = 0xC0 };
inline CmxNode NodeOf(std::uint8_t kind) { return static_cast<CmxNode>(kind & 0xC0); }

// One command holds 7,281 points at most. A larger shape is written as several, and all but the
// last carry a tag of our own, which other programs pass over. Its one byte tells how the shape
// goes on.
inline constexpr std::uint8_t kCmxSequelTag = 200;
enum class CmxSequel : std::uint8_t {
  kNone = 0,
  kNextPath = 1,
  kSamePath = 2,  // the next command begins with a move to the point at which this one ends
};
