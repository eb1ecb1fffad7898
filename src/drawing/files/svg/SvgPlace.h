// Where the elements of an SVG file lie: transforms and windows with coordinates of their own.
#pragma once

#include <string_view>

#include "curves/Affine.h"
#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"

double PlaceOn(std::string_view word, double whole);  // "left", "50%" or a length; else the middle
double ReadAngle(std::string_view text);              // in degrees
Affine ReadTransform(std::string_view text);          // up to the first mistake
Affine About(TNodeSimple centre, const Affine& map);
// An element's transform, from its attribute or its style. Percentages refer to the given size.
Affine TransformOf(const SvgStyle& style, double width, double height, LeftOut& leftOut);

// Brings what has the given size into a window, as the value of "preserveAspectRatio" tells.
Affine FitToWindow(TNodeSimple window, TNodeSimple size, std::string_view fit);
inline bool IsCutOff(std::string_view fit) {  // at the window
  return fit.find(" slice") != fit.npos;
}

struct SvgViewport {
  double width = 0, height = 0;  // in the coordinates of its content
  Affine map;                    // from its content to what lies around it
};
// `width` and `height` are its size in the coordinates around it.
SvgViewport ViewportOf(const XmlNode& element, double width, double height);

// The program that saved a file last, and in which way. Inkscape is old before version 1.
enum class SvgProgram { kThis, kInkscape, kPlainInkscape, kOldInkscape, kOther };

// The whole drawing: its real size, and the way from its user units to millimetres, y down.
struct SvgSheet {
  SvgViewport view;
  double width = 0, height = 0;
};
// `head` is the text of the file up to its first shapes: comments there tell who wrote it.
SvgProgram ProgramOf(const XmlNode& root, std::string_view head);
SvgSheet SheetOf(const XmlNode& root, std::string_view head);
bool IsPageSide(double millimetres);  // whether a page may have a side of this length
