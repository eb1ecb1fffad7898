// The kinds of points in the CMX files in which the drawing hands over its selection.
#pragma once

#include <cstdint>

// What a point of a curve is, in the two top bits of its kind. The handles of a curve segment are
// the two points before its end.
enum class CmxNode : std::uint8_t { kMove = 0, kLine = 0x40, kCurve = 0x80, kHandle = 0xC0 };
inline CmxNode NodeOf(std::uint8_t kind) { return static_cast<CmxNode>(kind & 0xC0); }
