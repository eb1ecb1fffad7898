// Curves as text, so that a test shows what it means: "M 0 0 L 0 100 C 1 2 3 4 5 6 Z". Numbers are
// written so that they tell every bit.
#pragma once

#include <charconv>
#include <sstream>
#include <string>

#include "bridge/WriteShapes.h"
#include "curves/CurveEdit.h"

inline const char* const kSquare = "M 0 0 L 0 100 L 100 100 L 100 0 Z";

inline CurveData CurveOf(const std::string& text) {
  std::istringstream in(text);
  CurveData curve;
  int path = -1;
  for (char step; in >> step;) {
    TNodeSimple c1, c2, end;
    if (step == 'Z') {
      SetClosed(curve, path, true);
      continue;
    }
    if (step == 'C') in >> c1.X >> c1.Y >> c2.X >> c2.Y;
    in >> end.X >> end.Y;
    if (step == 'M') path = AddSubPath(curve, end);
    if (step == 'L') AppendLine(curve, path, end);
    if (step == 'C') AppendCurve(curve, path, end, c1, c2);
  }
  return curve;
}

inline std::string TextOf(const CurveData& curve) {
  std::string text;
  const auto write = [&](char step, std::initializer_list<TNodeSimple> points) {
    text += text.empty() ? "" : " ";
    text += step;
    for (const TNodeSimple& point : points) {
      for (const double number : {point.X, point.Y}) {
        char digits[32];
        text += ' ';
        text.append(digits, std::to_chars(digits, digits + sizeof digits, number + 0.0).ptr);
      }
    }
  };
  for (const CurvePath& path : curve.paths) {
    write('M', {path.nodes.front().position});
    for (int i = 0; i < path.SegmentCount(); ++i) {
      const Bezier segment = SegmentOf(path, i);
      const bool closing = path.closed && i + 1 == path.SegmentCount();
      if (!segment.line) write('C', {segment.control1, segment.control2, segment.end});
      if (segment.line && !closing) write('L', {segment.end});
    }
    if (path.closed) write('Z', {});
  }
  return text;
}

// Of what a tool computed, as it would be written into the drawing.
inline std::string TextOf(const TZelkOneCurve& curve) { return TextOf(CurveOf(curve).View()); }
