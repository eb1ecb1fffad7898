#include "nesting/rectangles/ScanLines.h"

#include <algorithm>
#include <iterator>

#include "base/Watch.h"

namespace nesting {

namespace {

constexpr int kNoFit = -1;

std::int64_t AreaOf(TSingleShapeData size) { return std::int64_t{size.W} * size.H; }

}  // namespace

SheetStack::SheetStack(const PackingJob& job) : job_(job) {
  result_.Position.resize(job.NestBoxes.size());
  result_.Length.unplaced = static_cast<int>(job.NestBoxes.size());
  AddSheet();
}

void SheetStack::AddSheet() {
  sheets_.push_back({{{.widestGap = job_.SheetWidthUnits}},
                     AreaOf({job_.SheetWidthUnits, job_.SheetHeightUnits})});
}

TSingleShapeData SheetStack::SizeOf(int box, bool turned) const {
  const TSingleShapeData size = job_.NestBoxes[box];
  return turned ? TSingleShapeData{size.H, size.W} : size;
}

void SheetStack::MeasureGaps(ScanLine& line) const {
  line.widestGap = 0;
  line.AnyGap(job_.SheetWidthUnits, [&](int left, int right) {
    line.widestGap = std::max(line.widestGap, right - left);
    return false;
  });
}

int SheetStack::CheckBoxFit(int sheet, int line, int x, TSingleShapeData size) const {
  const std::vector<ScanLine>& lines = Lines(sheet);
  const int top = lines[line].D + size.H;
  for (auto above = lines.begin() + line; above != lines.end() && above->D < top; ++above) {
    const auto next = std::ranges::upper_bound(above->Item, x, {}, &ScanLine::Segment::right);
    if (next != above->Item.end() && next->left < x + size.W) return next->right - x;
  }
  return 0;
}

void SheetStack::AddPlacedBox(int box, TPosition position) {
  GoOn();  // Thousands of boxes take seconds.
  const TSingleShapeData size = SizeOf(box, position.Rotated);
  const ScanLine::Segment segment{position.X, position.X + size.W, position.Y + size.H};
  position.Placed = true;
  result_.Position[box] = position;
  --result_.Length.unplaced;
  result_.Length.top = std::max(result_.Length.top,
                                std::int64_t{position.Sheet} * job_.SheetHeightUnits + segment.top);
  if (position.Sheet + 1 == SheetCount()) AddSheet();
  sheets_[position.Sheet].freeArea -= AreaOf(size);

  std::vector<ScanLine>& lines = sheets_[position.Sheet].lines;
  bool merges = false;
  auto line = std::ranges::lower_bound(lines, position.Y, {}, &ScanLine::D);
  for (; line != lines.end() && line->D <= segment.top; ++line) {
    merges = line->D >= segment.top - LineMergeTolerance;
    if (line->D == segment.top) continue;
    line->Item.insert(
        std::ranges::upper_bound(line->Item, segment.left, {}, &ScanLine::Segment::left), segment);
    MeasureGaps(*line);
  }
  if (merges) return;
  ScanLine added{.D = segment.top};
  std::ranges::copy_if(std::prev(line)->Item, std::back_inserter(added.Item),
                       [&](const ScanLine::Segment& below) { return below.top > added.D; });
  MeasureGaps(added);
  lines.insert(line, std::move(added));
}

int SheetStack::LeftmostFit(int sheet, int line, TSingleShapeData size, int left, int right) const {
  if (size.W > right - left) return kNoFit;
  for (int x = left;;) {
    const int skip = CheckBoxFit(sheet, line, x, size);
    if (skip == 0) return x;
    x += skip;
    if (right <= x + size.W) return kNoFit;
  }
}

bool SheetStack::PlaceGreedy(int box) {
  for (int sheet = 0; sheet < SheetCount(); ++sheet)
    if (PlaceGreedy(box, sheet, {0, job_.SheetHeightUnits})) return true;
  return false;
}

bool SheetStack::PlaceGreedy(int box, int sheet, Band band) {
  constexpr int kLyingHandicap = 10;
  const auto [width, height] = job_.NestBoxes[box];
  if (AreaOf({width, height}) > sheets_[sheet].freeArea) return false;
  const bool mayStand = !job_.BinFixAngle || width < height;
  const bool mayLie = !job_.BinFixAngle || width >= height;
  const int shorter = std::min(width, height);

  TPosition best;
  int upper = band.MaxY - shorter;                // no line above this is of use
  int furthest = job_.SheetWidthUnits - shorter;  // nor a place further right
  const std::vector<ScanLine>& lines = Lines(sheet);
  for (int line = 0; line < std::ssize(lines) && lines[line].D <= upper; ++line) {
    const int y = lines[line].D;
    if (y < band.MinY || lines[line].widestGap < shorter) continue;
    const auto offer = [&](int left, int right, bool turned, int handicap) {
      const TSingleShapeData size = SizeOf(box, turned);
      if (y + size.H > band.MaxY) return;
      const int x = LeftmostFit(sheet, line, size, left, right);
      if (x == kNoFit || (best.Placed && x + handicap > furthest)) return;
      best = {true, sheet, x, y, turned};
      upper = y + size.H / 5;
      furthest = x - LineMergeTolerance;
    };
    lines[line].AnyGap(job_.SheetWidthUnits, [&](int left, int right) {
      if (left > furthest) return true;
      if (mayStand) offer(left, right, height < width, 0);
      if (mayLie) offer(left, right, !job_.BinFixAngle && width <= height, kLyingHandicap);
      return false;
    });
  }
  if (best.Placed) AddPlacedBox(box, best);
  return best.Placed;
}

}  // namespace nesting
