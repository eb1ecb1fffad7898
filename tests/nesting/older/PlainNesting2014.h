// The older generation in its plain form, with every saving and restoring of its search spelled
// out. It knows nothing of the engine's record of rules.
#pragma once

#include "nesting/raster/PlainNesting.h"

namespace nesting::older {

class PlainNesting2014 : public PlainNesting {
 public:
  PlainNesting2014(const NestingJob& job, std::vector<int> looksLike);

  void NestRun2014(const std::vector<std::vector<int>>& groups);
  const std::vector<int>& LooksLike() const { return looksLike_; }

 private:
  void OpenContainer();
  void PlaceRound(const std::vector<int>& window, int best, int& cost);
  void SearchWindow(std::vector<int> window);

  bool CentreIsFree(int shape, int x, int y, int sheet) override;
  Cell ClosingEnd(int shape, std::size_t path) const override;
  bool HasTwin(int shape) const override { return looksLike_[shape] > 0; }
  bool MayAddSheet() const override { return !job_.IsContainer(0); }
  void Settle(int shape) override;
};

}  // namespace nesting::older
