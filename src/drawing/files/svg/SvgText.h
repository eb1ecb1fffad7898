// Lays out an SVG text: which runs of letters it is made of, and where each of them lies.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "drawing/Drawing.h"
#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/SvgPaint.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"

// Letters of one style that follow each other as their font sets them.
struct SvgTextPiece {
  std::string text;
  TNodeSimple start;  // on its base line, in user units
  SvgStyle style;
  double spacing = 0;  // behind each letter, in user units
  double turn = 0;     // about its start, in radians, from the x axis towards the y axis
  double stretch = 1;  // along its base line
  TextAlign align = TextAlign::kLeft;  // about its start
  TextRun run = TextRun::kRight;
  CurveRef look = {};  // of letters that would look otherwise alone, in sizes of the font
};

// What a text needs of the file around it.
struct SvgTextContext {
  const SvgStyleSheet& sheet;
  const SvgNames& names;
  LeftOut& leftOut;
  // Returns what the text runs along, or nothing when it can't run along that element.
  std::function<std::optional<CurveData>(const XmlNode&)> track;
  double width = 0, height = 0;  // what percentages refer to, in user units
  SvgProgram program = SvgProgram::kOther;
  bool own = false;  // this program wrote it, so tabs and aligned lines stay as they were
};

// Lines at the usual distance below each other are joined into one piece, parted by CR. Centred and
// right-aligned ones of other programs stay apart, since each may hold the place of a name. A
// letter that is placed by itself is a piece of its own.
std::vector<SvgTextPiece> ReadSvgText(const XmlNode& text, const SvgStyle& style,
                                      const SvgTextContext& context);

// `millimetres` is the length of one user unit.
TextSource TextSourceOf(const SvgTextPiece& piece, double millimetres);
Affine PlaceOf(const SvgTextPiece& piece, double millimetres);  // from that source to user units
