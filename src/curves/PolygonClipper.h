// The way to the polygon clipper, for jobs of any size.
#pragma once

#include <polyclipping/clipper.hpp>

// Rings and the rule by which they fill.
struct Polygons {
  ClipperLib::Paths rings;
  ClipperLib::PolyFillType fill = ClipperLib::pftEvenOdd;
};

// The rings of the result have its area to their left. Throws HostError when the clipper gives up.
ClipperLib::Paths Clipped(ClipperLib::ClipType operation, const Polygons& subject,
                          const Polygons& others = {});
