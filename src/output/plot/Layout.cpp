#include "output/plot/Layout.h"

#include "base/Rounding.h"

namespace output {

namespace {

// Rounded up, or the far side of the job would lie beside the media.
JobUnits WholeMillimetres(JobUnits from, JobUnits to, double percent) {
  const auto scaled = [&](JobUnits at) { return Trunc(static_cast<double>(at) * percent / 100); };
  return PiecesOf(InMillimetres(scaled(to) - scaled(from)), 1);
}

}  // namespace

JobTransform TransformOf(const JobLayout& layout, const ProfileSettings& profile) {
  return {.WidthScale = layout.SizeWScale,
          .HeightScale = layout.SizeHScale,
          .SortBandHeight = profile.SortBlockHeight * kMillimetre,
          .OffsetX = Round(layout.PositionDX * kMillimetre),
          .OffsetY = Round(layout.PositionDY * kMillimetre),
          .PassCount = layout.PassC};
}

JobLayout Aligned(JobLayout layout, Alignment alignment, const TCMXRect& box,
                  const PlotterSettings& plotter) {
  if (alignment == Alignment::kNone) return layout;
  const JobUnits across =
      Round(plotter.MediaWidth) - WholeMillimetres(box.Left, box.Right, layout.SizeWScale);
  const JobUnits along =  // Where the media's length follows the job, none is left over.
      plotter.MediaHeightAuto
          ? 0
          : Round(plotter.MediaHeight) - WholeMillimetres(box.Bottom, box.Top, layout.SizeHScale);
  const JobUnits left = plotter.RotateAxis ? across : 0, right = across - left;
  const TCMXPoint offsets[] = {
      {left, 0},                // kLeftBottom
      {right, 0},               // kRightBottom
      {across / 2, along / 2},  // kCenter
      {left, along},            // kLeftTop
      {right, along},           // kRightTop
      {},                       // kNone
      {across / 2, 0},          // kCenterBottom
  };
  const TCMXPoint offset = offsets[static_cast<int>(alignment)];
  layout.PositionDX = std::max(static_cast<double>(offset.X), 0.0);
  layout.PositionDY = std::max(static_cast<double>(offset.Y), 0.0);
  return layout;
}

MediaSheet::MediaSheet(const PlotterSettings& plotter, const JobLayout& layout, bool mirror,
                       const TCMXRect& box)
    : size_{std::max(plotter.MediaWidth, 1.0), std::max(plotter.MediaHeight, 1.0)},
      turned_(plotter.RotateAxis),
      scale_{(mirror ? -1 : 1) * layout.SizeWScale / 100, layout.SizeHScale / 100},
      corner_{mirror ? box.Right : box.Left, box.Bottom},
      landing_{layout.PositionDX, layout.PositionDY} {
  constexpr double kSpare = 50;  // of media behind the job, where its length follows the job
  const double width = InMillimetres(box.Width()) * std::abs(scale_.X);
  const double height = InMillimetres(box.Height()) * scale_.Y;
  if (turned_) landing_.X = size_.X - layout.PositionDX - width;
  if (plotter.MediaHeightAuto) size_.Y = std::nearbyint(height + layout.PositionDY + kSpare);
}

TNodeSimple MediaSheet::Place(TCMXPoint point) const {
  return landing_ + TNodeSimple{InMillimetres(point.X - corner_.X) * scale_.X,
                                InMillimetres(point.Y - corner_.Y) * scale_.Y};
}

TRectDbl MediaSheet::Place(const TCMXRect& box) const {
  return MakeRect(Place(TCMXPoint{box.Left, box.Bottom}), Place(TCMXPoint{box.Right, box.Top}));
}

bool MediaSheet::Holds(const TCMXRect& box) const {
  const TRectDbl placed = Place(box);
  return Fits(-placed.Left, 0) && Fits(placed.Right, size_.X) && Fits(placed.Top, size_.Y);
}

TNodeSimple MediaSheet::ToPlotter(TNodeSimple point) const {
  return turned_ ? TNodeSimple{point.Y, size_.X - point.X} : point;
}

TNodeSimple MediaSheet::FromPlotter(TNodeSimple point) const {
  return turned_ ? TNodeSimple{size_.X - point.Y, point.X} : point;
}

}  // namespace output
