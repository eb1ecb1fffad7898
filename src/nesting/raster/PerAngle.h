// Keeps something for each shape at each of its angles. Few of these are ever needed, so each is
// made when it is first asked for, by whichever thread that is.
#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "nesting/raster/NestingData.h"

namespace nesting {

template <class Value>
class PerAngle {
 public:
  explicit PerAngle(const TNShapes& shapes) {
    for (const auto& shape : shapes)
      slots_.push_back(std::make_unique<Slot[]>(shape->AnglesSRR.size()));
  }

  template <class Make>
  const Value& Get(int shape, int angle, Make&& make) const {
    Slot& slot = slots_[shape][angle];
    std::call_once(slot.once, [&] { slot.value = std::make_unique<const Value>(make()); });
    return *slot.value;
  }

 private:
  struct Slot {
    std::once_flag once;
    std::unique_ptr<const Value> value;
  };
  std::vector<std::unique_ptr<Slot[]>> slots_;
};

}  // namespace nesting
