// The drawing's small vocabulary: units, reference points, kinds of shapes and styles.
// The numbers are those that settings and callers know.
#pragma once

#include <string>
#include <vector>

#include "base/HostError.h"
#include "curves/CurveTypes.h"

enum class VGUnit { Inch = 1, Millimetre = 3, Centimetre = 4, Metre = 5 };
enum class VGReferencePoint {
  TopRight = 1,
  Top,
  TopLeft,
  Left,
  BottomLeft,
  Bottom,
  BottomRight,
  Right,
  Centre
};
enum class VGShapeType { Rectangle = 1, Ellipse = 2, Curve = 3, Bitmap = 5, Text = 6, Group = 7 };
enum class VGFillType { None = 0, Uniform = 1, Other = 2 };
enum class VGOutlineType { None = 0, Plain = 1, Other = 2 };
enum class VGKeep { None, Other, Both };  // which operands of an area operation stay
enum class VGFilter { Bmp = 769, Cmx = 1793 };

// A guideline runs across all pages. Its position is x for a vertical one, y for a horizontal one.
struct VGGuideline {
  bool vertical = false;
  double position = 0;
  friend bool operator==(const VGGuideline&, const VGGuideline&) = default;
};

struct VGPageSize {
  std::string name;
  double width = 0, height = 0;  // in mm, whatever the document's unit
};

// The characters of a text from `start` up to, but without, `end`. They count from 0, and a line
// break is one character.
struct VGTextRange {
  int start = 0, end = 0;
  friend bool operator==(const VGTextRange&, const VGTextRange&) = default;
};

// A list whose items count from 1.
template <class Item>
class VGList {
 public:
  VGList() = default;
  explicit VGList(std::vector<Item> items) : items_(std::move(items)) {}

  int Count() const { return static_cast<int>(items_.size()); }
  const Item& operator()(int index) const {
    if (index < 1 || index > Count()) throw HostError("There is no item " + std::to_string(index));
    return items_[static_cast<std::size_t>(index - 1)];
  }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

 private:
  std::vector<Item> items_;
};
