// Where a job lies on the media, as the user sees it: in millimetres from the sheet's lower left
// corner, with the roll running upwards.
#pragma once

#include "output/plot/Preparation.h"

namespace output {

enum class Alignment {
  kLeftBottom,
  kRightBottom,
  kCenter,
  kLeftTop,
  kRightTop,
  kNone,
  kCenterBottom
};

struct JobLayout {
  double PositionDX = 0;  // from the side on which the plotter's origin lies
  double PositionDY = 0;
  double SizeWScale = 100;  // percent
  double SizeHScale = 100;
  int PassC = 1;
};

JobTransform TransformOf(const JobLayout& layout, const ProfileSettings& profile);

// The job with this box, moved by whole millimetres to that place on the media.
JobLayout Aligned(JobLayout layout, Alignment alignment, const TCMXRect& box,
                  const PlotterSettings& plotter);

class MediaSheet {
 public:
  MediaSheet() = default;
  MediaSheet(const PlotterSettings& plotter, const JobLayout& layout, bool mirror,
             const TCMXRect& box);

  TNodeSimple Size() const { return size_; }
  bool OriginOnTheRight() const { return turned_; }

  // These take points and boxes of the job's curves.
  TNodeSimple Place(TCMXPoint point) const;
  TRectDbl Place(const TCMXRect& box) const;
  bool Holds(const TCMXRect& box) const;

  // These convert between the sheet and the plotter's axes.
  TNodeSimple ToPlotter(TNodeSimple point) const;
  TNodeSimple FromPlotter(TNodeSimple point) const;

 private:
  TNodeSimple size_{1, 1};
  bool turned_ = false;
  TNodeSimple scale_;    // millimetres on the sheet for one of the job; negative when mirrored
  TCMXPoint corner_;     // the point of the job that lands at its lower left
  TNodeSimple landing_;  // and where that is
};

}  // namespace output
