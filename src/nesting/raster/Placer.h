// Places shapes on sheets, one after the other.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "nesting/raster/ExactSlide.h"
#include "nesting/raster/NestingData.h"

namespace nesting {

// Several threads may place shapes at once, each on a layout of its own.
class Placer {
 public:
  static constexpr int kAllAngles = 56;  // more than any shape has

  explicit Placer(const NestingJob& job);

  // Shapes about as large as one before them in the order start where that one was placed.
  // A shape that has none keeps the twin that the layout tells.
  void LinkTwins(Layout& layout, const std::vector<int>& order);

  // Turns these shapes to all their angles, on all cores, and keeps that until they are forgotten.
  // It only saves time: any other shape is turned each time that it is placed. Other shapes may be
  // placed meanwhile.
  void Expect(std::span<const int> shapes);
  void Forget(std::span<const int> shapes);

  // Finds out, on all cores, which sheets are too full for the expected shapes, which come in this
  // order. Until they are forgotten, they must be placed on this layout only.
  void RuleOutSheets(const Layout& layout, std::span<const int> shapes);

  // Finds a place for the shape, on a new sheet if need be, and occupies its cells; false when
  // there is none. Raises `cost` to its top edge, counted through all sheets.
  bool PlaceShape(Layout& layout, int shape, int angleLimit, int& cost) const;

 private:
  class TurnedShape;
  struct Start {
    int sheet = 0;
    int row = 1;
    friend bool operator==(const Start&, const Start&) = default;
  };

  Start TwinStart(const Layout& layout, int shape) const;
  SearchRule RuleFor(int shape, int startRow, int angleLimit) const;
  bool MayOpenSheet(const Layout& layout, int shape) const;
  void PlaceOnSheet(Layout& layout, const TurnedShape& turned, int shape, int sheet,
                    SearchRule rule) const;
  bool LiesAroundAnother(const Layout& layout, int shape) const;
  void SettleShape(Layout& layout, const TurnedShape& turned, int shape) const;
  void CloseGaps(Layout& layout, int shape) const;

  const NestingJob& job_;
  std::vector<std::vector<int>> followers_;  // of each shape: those that look like it, by number
  std::vector<std::shared_ptr<TurnedShape>> expected_;  // null for the other shapes
  FineOutlines fine_;
};

}  // namespace nesting
