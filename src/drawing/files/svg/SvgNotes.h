// Our own SVG files show everything in a form that other programs know, and note in "data-"
// attributes what that form doesn't tell: that a path is a pie, or a stretched ellipse or
// rectangle, that a text wraps in a frame, that two shapes belong together. A note counts only
// while the element still fits it, since the file may have been edited elsewhere.
#pragma once

#include <string>

#include "drawing/Drawing.h"
#include "drawing/files/svg/XmlTree.h"

// The values of "data-pie", "data-rectangle" and "data-frame".
std::string EllipseNote(const EllipseSource& ellipse, const Affine& place);
std::string RectangleNote(const RectangleSource& rectangle, const Affine& place);
std::string FrameNote(const TextSource& paragraph);

double WrittenOpacity(double transparency);  // from 0 to 1, for a transparency in percent

// Applies the notes of an element to the shape that was read from it. Returns the shape that stands
// for the element afterwards: groups that only held shapes together are gone.
ShapeId ApplyNotes(Drawing& drawing, const XmlNode& element, ShapeId shape);
