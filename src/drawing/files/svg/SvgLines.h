// Where Inkscape shows the lines of a text. From version 1 on it sets them by itself, and doesn't
// follow the places that it has written into them: after a text was aligned or got another size,
// those are the ones of before.
#pragma once

#include <optional>
#include <vector>

#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/SvgText.h"
#include "drawing/files/svg/XmlTree.h"

class SvgLines {
 public:
  // Whether the program that saved the file does so. Lines from top to bottom, and those that begin
  // at a share of the page, are left to the file.
  static bool AreSetAnew(const XmlNode& text, const SvgStyle& style, SvgProgram program);

  // The pieces of each line are moved below the line before as soon as all of them are known.
  SvgLines(std::vector<SvgTextPiece>& pieces, const SvgStyle& text);

  void Begin(const XmlNode& line, const SvgStyle& style);  // where the file tells of a line
  void Hold(const SvgStyle& style);                        // of letters in the present line
  // Takes the place that the next letter has of its own.
  void Place(std::optional<double> x, std::optional<double> y, bool isFirstOfLine);
  // Returns where the letters of the next line are to be set. `end` is the height of the last one
  // where a text goes on behind its line feed.
  TNodeSimple Break(std::optional<double> end);
  double End();  // returns by how much the line was moved
  bool IsVoid() const { return first_ == pieces_.size(); }  // as after a line feed
  double Left() const { return left_; }

 private:
  // What letters take above and below their base line.
  struct Room {
    double above = 0, below = 0;
  };
  static Room RoomOf(const SvgStyle& style);
  double Distance() const;

  std::vector<SvgTextPiece>& pieces_;
  const Room least_;                // of the text's own style, which counts in every line
  Room last_, room_;                // of the line before, and of the present one
  double left_ = 0;                 // where all lines begin
  double y_ = 0;                    // the base line of the line before
  std::optional<double> ownY_ = 0;  // that of the present line, when it doesn't follow from there
  std::optional<double> written_, distance_;  // y in the file, and how far below the line before
  // The first pieces of the line before, of the present one, and of what has a height of its own.
  std::size_t before_ = 0, first_ = 0, placed_ = 0;
};
