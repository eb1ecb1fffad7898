// Letters as Inkscape sets them: by the same library, in the same faces, weights and widths.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "drawing/Drawing.h"

// Letters that the font sets as one, such as those of a ligature, or a letter with its accents.
struct SetCluster {
  std::size_t first = 0, end = 0;          // bytes of the line
  double start = 0, width = 0;             // with the spacing behind it
  std::size_t firstPath = 0, endPath = 0;  // of the line's letters
  bool runsLeft = false;
};
// Lengths are in sizes of the font, with y upwards from the base line.
struct SetLine {
  CurveData letters;
  double width = 0;                  // to where the next letter would begin
  std::vector<SetCluster> clusters;  // from left to right
};
SetLine SetLetters(const TextSource& font, std::string_view line);
double WidthOfLetters(const TextSource& font, std::string_view line);  // that of the SetLine
bool BeginsToLeft(std::string_view line);   // with a Hebrew or Arabic word
bool BeginsToRight(std::string_view line);  // with another word
bool HasLettersToLeft(std::string_view text);
// Each letter of a ligature counts, and no accent.
double CountOfLetters(std::string_view text);

struct Face {
  std::string family;
  bool isAsked = true;  // and no substitute for the first font that the text names
  double ascent = 0;    // its share of the ascent and descent
};
const Face& FaceOf(const TextSource& font);
bool HasLetters(const TextSource& font, std::string_view text);
