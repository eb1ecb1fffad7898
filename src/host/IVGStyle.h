// Colours, fills and outlines of shapes.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "host/VGTypes.h"
#include "model/ShapeId.h"

// A plain value: RGB, or CMYK that reads back as CMYK.
class IVGColor {
 public:
  IVGColor() = default;                                                            // black
  static IVGColor Rgb(int red, int green, int blue);                               // 0 to 255
  static IVGColor Cmyk(double cyan, double magenta, double yellow, double black);  // 0 to 100
  static IVGColor FromPacked(int packed);  // red + 256 green + 65536 blue

  int Red() const { return rgb_[0]; }
  int Green() const { return rgb_[1]; }
  int Blue() const { return rgb_[2]; }
  int Packed() const;
  bool IsCmyk() const { return more_ && more_->cmyk; }
  const std::array<double, 4>& CmykParts() const { return more_->cmyk.value(); }

  std::string Hex() const;   // "#ff0000"
  std::string Name() const;  // from the file, else "R:255 G:0 B:0"
  bool HasName() const { return more_ && !more_->name.empty(); }
  IVGColor Named(std::string name) const;

  // Equal colours look the same; identical ones also agree in CMYK parts and name.
  friend bool operator==(const IVGColor& a, const IVGColor& b) { return a.rgb_ == b.rgb_; }
  bool IsIdentical(const IVGColor& other) const;

 private:
  // Few colours have CMYK parts or a name. These are stored apart, so that shapes stay small.
  struct More {
    std::optional<std::array<double, 4>> cmyk;
    std::string name;
    friend bool operator==(const More&, const More&) = default;
  };
  std::array<std::uint8_t, 3> rgb_{};
  std::shared_ptr<const More> more_;
};

// A fill and an outline as plain values that belong to no shape. Widths are in millimetres.
struct FillStyle {
  VGFillType type = VGFillType::None;
  IVGColor color;
  friend bool operator==(const FillStyle&, const FillStyle&) = default;
};
struct OutlineStyle {
  VGOutlineType type = VGOutlineType::Plain;
  double width = 0.2;
  IVGColor color;
  VGCap cap = VGCap::Butt;
  VGJoin join = VGJoin::Mitre;
  double mitreLimit = 10;  // the longest tip of a corner, in widths; sharper corners are cut off
  std::uint8_t startArrow = 0, endArrow = 0;  // see IVGOutline::SetArrows
  friend bool operator==(const OutlineStyle&, const OutlineStyle&) = default;
  bool IsLike(OutlineStyle other) const {  // but perhaps for the tips of corners
    other.mitreLimit = mitreLimit;
    return *this == other;
  }
};

// The fill of a shape; on a group, that of all its members but a live contour. Where they differ
// its type is `Other`, but what they have in common, such as the colour of outlines, can still be
// read. A copy stands alone and outlives the shape.
class IVGFill {
 public:
  explicit IVGFill(ShapeId shape) : shape_(shape) {}
  explicit IVGFill(FillStyle style) : style_(std::move(style)) {}

  VGFillType Type() const;
  IVGColor Color() const;
  void SetColor(const IVGColor& color);  // makes the fill uniform
  void Remove();
  IVGFill Copy() const { return IVGFill(Style()); }
  void Assign(const IVGFill& other);
  FillStyle Style() const;

  friend bool operator==(const IVGFill& a, const IVGFill& b) { return a.Style() == b.Style(); }

 private:
  template <class Edit>
  void Change(const char* operation, const Edit& edit);

  std::optional<ShapeId> shape_;  // empty in a copy, which uses `style_`
  FillStyle style_;
};

// Outlines that were scaled are the same but for rounding errors.
inline bool IsSameWidth(double a, double b) { return std::abs(a - b) <= 0.001 * a; }

class IVGOutline {
 public:
  explicit IVGOutline(ShapeId shape) : shape_(shape) {}
  explicit IVGOutline(OutlineStyle style) : style_(std::move(style)) {}

  VGOutlineType Type() const;
  double Width() const;  // 0 without an outline
  IVGColor Color() const;
  void SetWidth(double width);  // width and colour bring a removed outline back
  void SetColor(const IVGColor& color);
  void SetCap(VGCap cap);
  void SetJoin(VGJoin join);
  // Sets the arrowheads at both ends of every open path. 0 means none; 3 and 4 are filled heads.
  void SetArrows(int start, int end);
  void Remove();
  IVGOutline Copy() const { return IVGOutline(Style()); }
  void Assign(const IVGOutline& other);
  OutlineStyle Style() const;

  friend bool operator==(const IVGOutline& a, const IVGOutline& b) {
    OutlineStyle one = a.Style(), other = b.Style();
    if (IsSameWidth(one.width, other.width)) other.width = one.width;
    return one.IsLike(other);
  }

 private:
  template <class Edit>
  void Change(const char* operation, const Edit& edit);

  std::optional<ShapeId> shape_;  // empty in a copy, which uses `style_`
  OutlineStyle style_;
};
