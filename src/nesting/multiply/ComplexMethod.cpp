// Copies in the tightest pattern of their outlines, row after row and sheet after sheet.
#include <algorithm>
#include <cmath>

#include "base/Rounding.h"
#include "bridge/DocumentJob.h"
#include "bridge/Selection.h"
#include "nesting/multiply/Limits.h"
#include "nesting/multiply/Pattern.h"
#include "nesting/session/Nesting.h"

namespace nesting {

namespace {

struct Item {
  TNodeSimple offset;  // from the selection
  int sheet = 0;
  bool turned = false;
};

MultiplyBlock InWholeMillimetres(MultiplyBlock block) {
  for (double* side : {&block.width, &block.height})
    *side = std::max<double>(10, Trunc(*side, 1e-6));
  return block;
}

Motif MotifOf(TZelkShapes selection, const TRectDbl& box) {
  Motif motif{{}, box.Width(), box.Height()};
  Nesting flattened = LoadNesting(std::move(selection));
  for (TZelkOneShape& shape : flattened.RunShapes.Shape) {
    for (TZelkOnePath& path : shape.Curve.Path)
      if (path.SegmentCount() > 0) motif.shape.AddPath(std::move(path));
  }
  if (!motif.shape.Curve.HasPath()) Refuse(texts::kBadShapes);
  motif.shape.OriginalPointerPosition = box.Centre();
  return motif;
}

// The sheets stand half a sheet apart, in lines that make about a square of them.
TNodeSimple CornerOfSheet(int sheet, const Motif& motif, const MultiplyBlock& block) {
  const double sheets =
      (motif.width + 1) * (motif.height + 1) * block.count / (block.width * block.height);
  const int inLine = static_cast<int>(std::sqrt(std::floor(sheets + 1)));
  return {sheet % inLine * 1.5 * block.width, sheet / inLine * 1.5 * block.height};
}

// The selection is the first item and not among these.
std::vector<Item> ItemsOf(const Pattern& pattern, const Motif& motif, const MultiplyBlock& block) {
  const double lastX = block.width - motif.width + kFitting;
  const double lastY = block.height - motif.height + kFitting;
  std::vector<Item> items;
  TNodeSimple at;
  for (int sheet = 0, row = 0, column = 1; block.fill || std::ssize(items) + 1 < block.count;
       ++column) {
    at.X += column % 2 == 1 ? pattern.dxOdd : pattern.dxEven;
    if (at.X > lastX) {
      column = 0;
      at = ++row % 2 == 1 ? TNodeSimple{pattern.rowShift, at.Y + pattern.dyOdd}
                          : TNodeSimple{0, at.Y + pattern.dyEven};
    }
    if (at.X > lastX) continue;  // the shift leaves no room in this row
    if (at.Y > lastY) {
      if (block.fill) break;
      ++sheet;
      at.Y = 0;
    }
    items.push_back(
        {at + CornerOfSheet(sheet, motif, block), sheet, pattern.turnSecond && column % 2 == 1});
    RequireFewCopies(items.size() + 1.0);
  }
  return items;
}

void TurnUpsideDown(const IVGShapeRange& shapes, TNodeSimple centre) {
  shapes.Rotate(180, centre);
  for (const IVGShape& shape : shapes) {
    const TNodeSimple middle = shape.Box().Centre();
    shape.SetRotationCentre(middle.X, middle.Y);
  }
}

}  // namespace

void MultiplyShape(const MultiplyBlock& given, const ComplexMultiply& options, Progress& progress) {
  constexpr BarStretch kSearching{0, 0.3}, kCopying{0.3, 1};
  const MultiplyBlock block = InWholeMillimetres(given);
  DocumentJob job;
  TZelkShapes selection;
  if (!ReadSelection(selection, ReadMode::kDirect, true)) return job.TakeBack();
  const IVGShapeRange source = ActiveDocument().Selection();
  const TRectDbl box = source.Box();
  RequireExtent(box, block.distance);
  if (std::max(box.Width() - block.width, box.Height() - block.height) + 1 > kFitting)
    RefuseAsTooLarge();

  const Motif motif = MotifOf(std::move(selection), box);
  const Pattern pattern = FindPattern(motif, block, options, progress, kSearching);
  if (progress.Stopped()) return job.TakeBack();
  const std::vector<Item> items = ItemsOf(pattern, motif, block);

  ActiveDocument().ClearSelection();
  if (pattern.SecondPassChosen) TurnUpsideDown(source, box.Centre());
  std::vector<IVGShapeRange> sheets{source};
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (!progress.Step(kCopying.At(1.0 * i / items.size()))) return job.TakeBack();
    const Item& item = items[i];
    const IVGShapeRange copy = source.Duplicate(item.offset.X, item.offset.Y);
    if (item.turned) TurnUpsideDown(copy, box.Centre() + item.offset);
    sheets.resize(item.sheet + 1);
    sheets.back().Add(copy);
  }
  if (options.preserveLayers || items.empty()) return;
  for (const IVGShapeRange& sheet : sheets) sheet.Group();
}

}  // namespace nesting
