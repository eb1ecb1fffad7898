// The lines of an SVG text and where each begins.
#pragma once

#include <string>
#include <vector>

#include "drawing/Drawing.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"

struct SvgTextPiece {
  std::string text;
  TNodeSimple start;  // on its base line, in user units
  SvgStyle style;
};

// Lines that belong together by their distance are one piece; its lines end with CR.
std::vector<SvgTextPiece> ReadSvgText(const XmlNode& text, const SvgStyle& style,
                                      const SvgStyleSheet& sheet);

// `millimetres`: of one user unit.
TextSource TextSourceOf(const SvgTextPiece& piece, double millimetres);
