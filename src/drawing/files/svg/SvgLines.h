// Where Inkscape shows the lines of a text. From version 1 on it sets them by itself, and doesn't
// follow the places that it has written into them: after a text was aligned or got another size,
// those are the ones of before.
#pragma once

#include <optional>

#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"
#include "model/ZelkMath.h"

double LineHeightOf(const SvgStyle& style);  // in user units

class SvgLines {
 public:
  // Whether the program that saved the file does so. Lines from top to bottom are left to the file.
  static bool AreSetAnew(const XmlNode& text, const SvgStyle& style);

  SvgLines(const SvgStyleSheet& sheet, const XmlNode& text, const SvgStyle& style);

  // Returns where the next line of the text begins. `x` and `y` are given where the file lists a
  // place for each letter, as after kerning by hand: those hold.
  TNodeSimple Next(const XmlNode& line, const SvgStyle& style, std::optional<double> x,
                   std::optional<double> y);

 private:
  // What letters take above and below their base line.
  struct Room {
    double above = 0, below = 0;
  };
  static Room RoomOf(const SvgStyle& style);
  static void Widen(Room& room, const SvgStyle& style);
  double DistanceTo(const XmlNode& line, const SvgStyle& style, double distance) const;
  void WidenFor(Room& room, const XmlNode& element, const SvgStyle& style) const;

  const SvgStyleSheet& sheet_;
  Room least_;         // of the text's own style, which counts in every line
  Room last_;          // of the line before
  TNodeSimple place_;  // of that line; its x is where all lines begin
  const XmlNode* lastLine_ = nullptr;
};
