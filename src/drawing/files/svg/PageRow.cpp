#include "drawing/files/svg/PageRow.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kGap = 20;          // mm
constexpr double kLongestRow = 5e6;  // mm; shapes without an end push no page out of sight

struct Span {
  double left, right;
};

// Spans between which no page finds room become one.
void Add(std::vector<Span>& spans, Span span, double room) {
  std::erase_if(spans, [&](const Span& other) {
    if (other.right + room < span.left || span.right + room < other.left) return false;
    span = {std::min(span.left, other.left), std::max(span.right, other.right)};
    return true;
  });
  spans.push_back(span);
}

// What the page and the shapes beside it take up in a row of this height, from the page's left
// edge. All pages begin at the top of the row.
std::vector<Span> SpansOf(const Drawing& drawing, ShapeId page, double height) {
  const TRectDbl& sheet = drawing.State(page).page;
  std::vector<Span> spans{{0, sheet.Width()}};
  for (const ShapeId layer : drawing.Children(page)) {
    for (const ShapeId shape : drawing.Children(layer)) {
      const TRectDbl box = drawing.BoxOf(shape);
      if (box.IsEmpty() || box.Bottom > sheet.Height() || box.Top < sheet.Height() - height)
        continue;
      Add(spans, {box.Left, box.Right}, sheet.Width() + 2 * kGap);
    }
  }
  return spans;
}

// The first place from `left` on where none of the spans meets one that is taken. It is a whole
// number, so that short numbers on the page are short in the file, too.
double FreePlace(const std::vector<Span>& spans, const std::vector<Span>& taken, double left) {
  constexpr double kClear = 1;  // mm; for the width of outlines
  left = std::ceil(left);
  for (bool isFree = false; !isFree;) {
    isFree = true;
    for (const Span& span : spans) {
      for (const Span& other : taken) {
        if (left + span.left > other.right + kClear || left + span.right < other.left - kClear)
          continue;
        left = std::ceil(other.right + kGap - span.left);
        isFree = false;
      }
    }
  }
  return left;
}

}  // namespace

std::vector<double> LeftsOfPages(const Drawing& drawing) {
  const std::vector<ShapeId> pages = drawing.Children(drawing.Root());
  if (pages.size() == 1) return {0};
  double height = 0, rest = 0;  // the width of the pages that are still to come
  for (const ShapeId page : pages) {
    height = std::max(height, drawing.State(page).page.Height());
    rest += drawing.State(page).page.Width() + kGap;
  }
  std::vector<double> lefts;
  std::vector<Span> taken;
  double next = 0;
  for (const ShapeId page : pages) {
    const double width = drawing.State(page).page.Width();
    const std::vector<Span> spans = SpansOf(drawing, page, height);
    const double free = FreePlace(spans, taken, next);
    lefts.push_back(free + rest < kLongestRow ? free : next);
    for (const Span& span : spans)
      Add(taken, {lefts.back() + span.left, lefts.back() + span.right}, width + 2 * kGap);
    next = lefts.back() + width + kGap;
    rest -= width + kGap;
  }
  return lefts;
}
