#include "cutaids/ContourCutting.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "cutaids/Grid.h"

namespace cutaids {

namespace {

constexpr double kBlockPitch = 1.2;  // from one block to the next, in block sizes
constexpr double kLeastGap = 5;      // mm; the cutter must not take the marks of two blocks for one

bool IsPartOf(IVGShape shape, const IVGShape& whole) {
  while (shape && shape != whole) shape = shape.ParentGroup();
  return static_cast<bool>(shape);
}

// The places of the copies along one side of a block.
struct Cells {
  double size = 0;
  double pitch = 0;
  double block = 0;
  std::int64_t count = 0;
};

Cells CellsOf(double size, double block, int asked, const TContourCuttingJob& job) {
  constexpr std::int64_t kMost = 1'000'000'000;
  const double pitch = size + job.CopyGap;
  if (!(pitch > 0)) return {};
  if (job.UseCells) return {size, pitch, pitch * asked, asked};
  return {size, pitch, block, std::min(TimesIn(block + job.CopyGap, pitch), kMost)};
}

// The same copies to print and to cut, each with the marks.
struct Block {
  IVGShape print, cut;
  IVGShape image, contour;  // the first copies; no contour in a grid

  TRectDbl Box() const { return IVGShapeRange({print, cut}).Box(); }
};

TNodeSimple CornerOf(const IVGShape& shape) {
  const TRectDbl box = shape.Box();
  return {box.Left, box.Bottom};
}

// The nodes of all its outlines, as seen from its corner.
TNodeSimpleArr NodesOf(const IVGShape& shape) {
  TNodeSimpleArr nodes;
  const TNodeSimple corner = CornerOf(shape);
  for (const IVGShape& part : IVGShapeRange({shape}).AllShapes()) {
    if (part.Type() == VGShapeType::Group) continue;
    const IVGCurve outline = part.DisplayCurve();
    for (const CurvePath& path : outline.View().paths) {
      for (const CurveNode& node : path.nodes) nodes.push_back(node.position - corner);
    }
  }
  return nodes;
}

bool HasNodes(const IVGShape& shape, const TNodeSimpleArr& nodes) {
  return std::ranges::equal(NodesOf(shape), nodes, [](TNodeSimple now, TNodeSimple drawn) {
    return Distance(now, drawn) < kSameNode;
  });
}

class Sheet {
 public:
  explicit Sheet(const TContourCuttingJob& job) : job_(job), contour_(job.ContourShape) {
    TRectDbl cell = job.ImageShape.Box();
    if (!contour_) {
      contour_ = ActiveDocument().ActiveLayer().CreateRectangle(cell.Left, cell.Top, cell.Right,
                                                                cell.Bottom);
    }
    cell.Grow(contour_.Box());
    columns_ = CellsOf(cell.Width(), job.BlockWidth, job.Columns, job);
    rows_ = CellsOf(cell.Height(), job.BlockHeight, job.Rows, job);
  }

  // Without parts: the user has stopped it.
  StickerSheet Draw(Progress& progress) {
    constexpr std::int64_t kMostCopies = 1'000'000;
    const std::int64_t fit = columns_.count * rows_.count;
    if (fit < 1) Refuse("Cannot put any object in specified block.");
    const std::int64_t copies = job_.FillBlock ? fit : job_.CopyCount;
    if (copies > kMostCopies) Refuse(texts::kBadParameters);
    const std::int64_t blocks = copies / fit, rest = blocks > 0 ? copies % fit : 0;

    std::vector<Block> drawn{DrawBlock(std::min(copies, fit), 0, "", progress)};
    if (rest > 0 && !progress.Stopped())
      drawn.push_back(DrawBlock(rest, kBlockPitch * columns_.block, " small", progress));
    if (progress.Stopped()) return {};
    MoveApart(drawn);
    IVGShapeRange({drawn.back().cut}).Select();
    StickerSheet sheet;
    sheet.image = drawn.front().image;
    sheet.imageNodes = NodesOf(job_.ImageShape);
    for (const Block& block : drawn) sheet.parts.Add(IVGShapeRange({block.print, block.cut}));
    if (blocks > 1) sheet.parts.Add(DrawCount(blocks, drawn.front().print.Box()));
    if (job_.ContourShape) {
      sheet.contour = drawn.front().contour;
      sheet.contourNodes = NodesOf(contour_);
      sheet.contourPlace = CornerOf(contour_) - CornerOf(job_.ImageShape);
    }
    job_.ImageShape.Delete();
    contour_.Delete();
    return sheet;
  }

 private:
  // What is cut still lies on what is printed.
  Block DrawBlock(std::int64_t copies, double shift, std::string_view label, Progress& progress) {
    const bool grid = !job_.ContourShape && job_.CopyGap == 0;
    IVGShapeRange images, contours;
    for (std::int64_t i = 0; i < copies; ++i) {
      if (!progress.Step(static_cast<double>(i) / static_cast<double>(copies))) return {};
      const double x = shift + static_cast<double>(i % columns_.count) * columns_.pitch;
      const double y = static_cast<double>(i / columns_.count) * rows_.pitch;
      images.Add(job_.ImageShape.Duplicate(x, y));
      if (!grid) contours.Add(contour_.Duplicate(x, y));
    }
    const IVGShape image = images.Shape(1), contour = grid ? IVGShape() : contours.Shape(1);
    const IVGShape printed = images.Group();
    const IVGShape cut = grid ? DrawCutGrid(printed.Box()) : contours.Group();
    const IVGShape marks = AddCropMarks(IVGShapeRange({printed, cut}).Box(), job_.Marks, label);
    const IVGShape cutBlock = IVGShapeRange({cut, marks.Duplicate()}).Group();
    return {IVGShapeRange({printed, marks}).Group(), cutBlock, image, contour};
  }

  // The blocks stand at their pitch, or further apart where they and their marks need it.
  void MoveApart(const std::vector<Block>& blocks) const {
    const double right = blocks.front().Box().Right + kLeastGap;
    const double aside = right - blocks.back().Box().Left;
    if (blocks.size() > 1 && aside > 0)
      IVGShapeRange({blocks.back().print, blocks.back().cut}).Move(aside, 0);
    double down = kBlockPitch * rows_.block;
    for (const Block& block : blocks)
      down = std::max(down, block.cut.Box().Top + kLeastGap - block.print.Box().Bottom);
    for (const Block& block : blocks) block.cut.Move(0, -down);
  }

  // Copies that touch share their edges, which are then cut once.
  IVGShape DrawCutGrid(const TRectDbl& box) const {
    const IVGShape grid = DrawGrid({.cellWidth = columns_.size,
                                    .cellHeight = rows_.size,
                                    .columns = static_cast<int>(Round(box.Width() / columns_.size)),
                                    .rows = static_cast<int>(Round(box.Height() / rows_.size))});
    grid.SetPosition(box.Left, box.Bottom);
    return grid;
  }

  static IVGShape DrawCount(std::int64_t blocks, const TRectDbl& print) {
    const IVGShape text = ActiveDocument().ActiveLayer().CreateText(
        0, 0, std::to_string(blocks) + " items", "Arial", 200);
    text.ConvertToCurves();
    text.SetPosition(print.Left, print.Bottom + 1.5 * print.Height());
    return text;
  }

  const TContourCuttingJob& job_;
  IVGShape contour_;
  Cells columns_, rows_;
};

bool IsOnOpenPage(const IVGShape& shape) {
  return shape.Layer().Page() == ActiveDocument().ActivePage();
}

bool IsGone(const IVGShape& shape) {
  try {
    shape.Type();
    return false;
  } catch (const HostError&) {
    return true;
  }
}

}  // namespace

IVGShape GroupSelection() {
  const DocumentJob step(UndoName(kContourCuttingTool));
  return ActiveDocument().Selection().Group();
}

bool HasItsShapes(const TContourCuttingJob& job) {
  try {
    if (!IsOnOpenPage(job.ImageShape)) return false;
    if (!job.ContourShape) return true;
    return IsOnOpenPage(job.ContourShape) && !IsPartOf(job.ImageShape, job.ContourShape) &&
           !IsPartOf(job.ContourShape, job.ImageShape);
  } catch (const HostError&) {
    return false;
  }
}

StickerSheet LayoutContourCutting(const TContourCuttingJob& job, Progress& progress) {
  DocumentJob step(UndoName(kContourCuttingTool), {.referencePoint = VGReferencePoint::BottomLeft});
  StickerSheet sheet = Sheet(job).Draw(progress);
  if (sheet.parts.Count() == 0) step.TakeBack();
  return sheet;
}

bool IsOnOpenPage(const StickerSheet& sheet) {
  return !IsGone(sheet.image) && !IsGone(sheet.parts.Shape(1)) && !IsGone(sheet.parts.Shape(2)) &&
         IsOnOpenPage(sheet.image);
}

bool TakeShapesBack(const StickerSheet& sheet, TContourCuttingJob& job) {
  DocumentJob step(UndoName(kContourCuttingTool), {.referencePoint = VGReferencePoint::BottomLeft});
  const bool unchanged =
      HasNodes(sheet.image, sheet.imageNodes) &&
      (!sheet.contour || (!IsGone(sheet.contour) && HasNodes(sheet.contour, sheet.contourNodes)));
  if (!unchanged) {
    step.TakeBack();
    return false;
  }
  job.ImageShape = sheet.image.Duplicate();
  if (sheet.contour) {
    const TNodeSimple place = CornerOf(job.ImageShape) + sheet.contourPlace;
    job.ContourShape = sheet.contour.Duplicate();
    job.ContourShape.SetPosition(place.X, place.Y);
  }
  for (const IVGShape& part : sheet.parts) {
    if (!IsGone(part)) part.Delete();
  }
  return true;
}

}  // namespace cutaids
