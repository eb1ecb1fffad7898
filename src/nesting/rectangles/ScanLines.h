// Sheets that are being packed. Boxes stand on scan lines: one runs along the bottom of each sheet,
// and one along the top of each box. A line knows the boxes that it crosses.
#pragma once

#include <vector>

#include "nesting/rectangles/Packing.h"

namespace nesting {

// A box whose top lies this little above a line gets none of its own.
inline constexpr int LineMergeTolerance = RectNestScale;

struct ScanLine {
  struct Segment {
    int left;
    int right;
    int top;  // of its box
  };
  int D = 0;  // its height on the sheet
  int widestGap = 0;
  std::vector<Segment> Item = {};  // the boxes, from left to right

  // Calls visit(left, right) for each free gap from the left, until that returns true.
  template <class Visit>
  bool AnyGap(int sheetWidth, Visit&& visit) const {
    int left = 0;
    for (const Segment& box : Item) {
      if (box.left > left && visit(left, box.left)) return true;
      left = box.right;
    }
    return sheetWidth > left && visit(left, sheetWidth);
  }
};

// The heights of one sheet between which a box must stay.
struct Band {
  int MinY = 0;
  int MaxY = 0;
};

class SheetStack {
 public:
  explicit SheetStack(const PackingJob& job);

  // Above the sheets in use there is always an empty one.
  int SheetCount() const { return static_cast<int>(sheets_.size()); }
  const std::vector<ScanLine>& Lines(int sheet) const { return sheets_[sheet].lines; }
  const TNestResult& Result() const { return result_; }
  TSingleShapeData SizeOf(int box, bool turned) const;

  // Tries a box at `x` on a line. Returns 0 when it is free there, else how far to the right it
  // must go to pass what is in its way. The sheet's edges are the caller's concern.
  int CheckBoxFit(int sheet, int line, int x, TSingleShapeData size) const;
  void AddPlacedBox(int box, TPosition position);

  // These put the box on the lowest line that has room, or a little higher when it then lies
  // further left. They return false when there is no room.
  bool PlaceGreedy(int box);
  bool PlaceGreedy(int box, int sheet, Band band);

 private:
  struct Sheet {
    std::vector<ScanLine> lines;  // from the bottom up
    std::int64_t freeArea = 0;
  };

  void AddSheet();
  void MeasureGaps(ScanLine& line) const;
  int LeftmostFit(int sheet, int line, TSingleShapeData size, int left, int right) const;

  const PackingJob& job_;
  std::vector<Sheet> sheets_;
  TNestResult result_;
};

}  // namespace nesting
