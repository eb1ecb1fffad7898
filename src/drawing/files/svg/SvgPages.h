// The pages of an SVG file, and which of them gets a shape. Other programs know no page of a shape,
// only its place.
#pragma once

#include <string>
#include <vector>

#include "drawing/Drawing.h"

struct SvgPage {
  double x = 0, y = 0, width = 0, height = 0;  // in the file, in mm, y down
  std::string name;
  ShapeId id = kNoShape;

  Affine FromFile() const { return {1, 0, 0, -1, -x, height + y}; }
  // Its lower left corner, from which shapes are measured, and its area, in the file with y up.
  TNodeSimple Corner() const { return {x, -y - height}; }
  TRectDbl Area() const { return MakeRect(Corner(), {x + width, -y}); }
};

// A shape as it was read: on a layer of the page from whose corner it was measured.
struct ShapeInFile {
  ShapeId id = kNoShape;
  const SvgPage* page = nullptr;
  bool staysBeside = false;  // It belongs to this page though it may lie beside it.
};

// Moves each shape to the page on which it is seen, on a layer like its own. A group goes as a
// whole. What lies off the pages goes with the shapes on which it lies, or else to the nearest
// page.
void MoveToTheirPages(Drawing& drawing, const std::vector<SvgPage>& pages,
                      const std::vector<ShapeInFile>& shapes);
