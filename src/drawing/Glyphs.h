// The outlines of a font's glyphs.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include <pango/pangofc-font.h>

#include <compare>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "curves/CurveData.h"

// An object of a C library, which frees it by a function of its own.
template <auto kFree>
struct Freeing {
  void operator()(auto* object) const { kFree(object); }
};
template <class Object, auto kFree>
using Owned = std::unique_ptr<Object, Freeing<kFree>>;

struct FontAxes {
  std::string told;  // such as "wght=550,wdth=80", or empty for those of the face
  // Inkscape does so where the system has chosen the axes, and not the text.
  bool othersAreZero = false;

  friend auto operator<=>(const FontAxes&, const FontAxes&) = default;
};

// The file of a font that Pango has chosen, with the same axes. Lengths are in sizes of the font,
// with y upwards from the base line.
class FontFile {
 public:
  FontFile(FT_Library library, const char* path, int index, const FontAxes& axes);

  double Ascent() const;  // its share of the ascent and descent
  // All paths are closed, and fill even-odd. Each outline is made once, since that takes far longer
  // than placing it. The reference is valid until the next call.
  const CurveData& OutlineOf(unsigned glyph);

 private:
  void SetAxes(FT_Library library, const FontAxes& axes);
  CurveData Draw(unsigned glyph) const;
  CurveData Trace(unsigned glyph) const;  // as the font tells, in a larger size

  Owned<FT_FaceRec_, FT_Done_Face> face_;
  bool isForEngraving_ = false;
  std::unordered_map<unsigned, CurveData> known_;
};
FontFile& FileOf(PangoFont* font);  // of this thread

// The area of letters that may join, as those of a script do. Lengths are in sizes of the font.
CurveData JoinedLetters(std::vector<CurveData> letters);
