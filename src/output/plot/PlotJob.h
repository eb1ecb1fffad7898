// What is to be cut: the curves of the selection and their colours. Places and lengths are whole
// job units of 1/10000 mm, y up. Colours are packed (see model/Color.h), and 0 means none.
#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "model/Flatten.h"

namespace output {

using JobUnits = std::int64_t;
inline constexpr JobUnits kMillimetre = 10000;
inline double InMillimetres(JobUnits length) { return static_cast<double>(length) / kMillimetre; }

using TCMXPoint = GridNode;
using Polyline = std::vector<TCMXPoint>;
inline TNodeSimple InJobUnits(TCMXPoint point) {
  return {static_cast<double>(point.X), static_cast<double>(point.Y)};
}
inline double MillimetresBetween(TCMXPoint a, TCMXPoint b) {
  return Distance({}, Millimetres(TCMXPoint{b.X - a.X, b.Y - a.Y}));
}

// A new box is empty: inside out, and without width and height.
struct TCMXRect {
  static constexpr JobUnits kFar = std::numeric_limits<std::int32_t>::max();
  JobUnits Left = kFar;
  JobUnits Right = -kFar;
  JobUnits Bottom = kFar;
  JobUnits Top = -kFar;

  JobUnits Width() const { return std::max<JobUnits>(Right - Left, 0); }
  JobUnits Height() const { return std::max<JobUnits>(Top - Bottom, 0); }
  void Grow(TCMXPoint point) { Grow({point.X, point.X, point.Y, point.Y}); }
  void Grow(const TCMXRect& other) {
    Left = std::min(Left, other.Left);
    Right = std::max(Right, other.Right);
    Bottom = std::min(Bottom, other.Bottom);
    Top = std::max(Top, other.Top);
  }
  friend bool operator==(const TCMXRect&, const TCMXRect&) = default;
};

// One open or closed path.
struct TCMXOneRecord {
  JobUnits WidthOut = 0;
  int ColorOut = 0;   // a black outline counts as none
  int ColorFill = 0;  // a black fill is 1
  // The start, then two control points and the end of every segment. The control points of a
  // straight segment lie on its ends.
  std::vector<TCMXPoint> Node = {};
  Polyline Point = {};      // the flattening
  TCMXRect PointRect = {};  // of the flattening
  double Length = 0;        // of the flattening in millimetres, where it was asked for
  bool SbpIsDuplicate = false;

  int Color() const { return ColorFill != 0 ? ColorFill : ColorOut; }
};
using TCMXRecords = std::vector<TCMXOneRecord>;

// The records of one colour.
struct TCMXColorOneRec {
  int Color = 0;
  std::vector<int> Shape = {};  // indexes of the records
  TCMXRect Rect = {};
  bool Enable = true;  // they are to be cut
};
using TCMXColorOrder = std::vector<TCMXColorOneRec>;

struct PlotJob {
  TCMXRecords PlotRecords;  // back to front
  TCMXColorOrder PlotColorOrder;

  // What the drawing said about the selection.
  TCMXRect PlotSelectionRect;  // measured from the lower left corner of the first page
  TCMXRect PlotMarkRect;       // in the drawing's own coordinates
  int PlotPathCount = 0;
  int PlotLostShapeCount = 0;  // shapes that can't become curves
  std::string PlotColorName;   // empty when it has no plain fill
  std::string fileName;
};

// The indexes of the records that are to be cut, back to front.
inline std::vector<int> EnabledRecords(const TCMXColorOrder& colors) {
  std::vector<int> indexes;
  for (const TCMXColorOneRec& color : colors) {
    if (color.Enable) indexes.insert(indexes.end(), color.Shape.begin(), color.Shape.end());
  }
  std::ranges::sort(indexes);
  return indexes;
}

// The box of the colours that are to be cut.
inline TCMXRect EnabledBox(const TCMXColorOrder& colors) {
  TCMXRect box;
  for (const TCMXColorOneRec& color : colors) {
    if (color.Enable) box.Grow(color.Rect);
  }
  return box;
}

}  // namespace output
