// The outlines of shapes that are no curves, at the origin (see ShapeSource).
#pragma once

#include "drawing/Drawing.h"
#include "drawing/Letters.h"

CurveData OutlineOf(const ShapeSource& source);

CurveData RectangleOutline(const TRectDbl& box, double radius);  // from the lower left, clockwise
CurveData EllipseOutline(const EllipseSource& ellipse);          // from the right, clockwise

// Returns all glyphs as closed paths of one curve, which is empty when nothing is visible. The
// first base line starts at (0, 0).
CurveData TextOutline(const TextSource& text);
SetLine LineOfText(const TextSource& font, std::string_view line);
CurveData OutlineOfLetters(CurveData letters, double points);  // whose lengths are as in a SetLine
inline constexpr double kLinePitch = 1.2;    // from one base line to the next, times the size
double WidthOfText(const TextSource& text);  // of one line, to where the next letter would begin
double AscentOf(const TextSource& text);     // its share of the font's ascent and descent
double ShareBefore(TextAlign align);         // of a line, that lies left of x = 0
std::vector<std::string> LinesOf(std::string_view text);  // without their line breaks

// The font in which this machine shows a text. There is none while the fixed font is in use.
struct ShownFont {
  std::string family;
  bool isAsked = true;        // and no substitute for the first font that the text names
  bool hasAllLetters = true;  // the others are taken from any font that has them
};
std::optional<ShownFont> ShownFontOf(const TextSource& text);
std::string FirstFont();  // of the alphabet, which Qt takes for an empty name

void UseFixedFont(bool on);  // makes every glyph a box, so that tests know the size of a text
