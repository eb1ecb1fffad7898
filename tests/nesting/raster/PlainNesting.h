// The search for places in its plain form: one byte a cell, every cell of every position tested in
// order. Slow, and easy to check by eye; the engine must place shapes exactly like this.
#pragma once

#include <string>
#include <vector>

#include "nesting/raster/NestingData.h"

namespace nesting {

class PlainNesting {
 public:
  PlainNesting(const NestingJob& job, const Layout& start);
  virtual ~PlainNesting() = default;

  void CreateSheet(const TNestParameters& parameters);
  void CreateContainerSheet(int container);  // clears the container's sheet and frees its inside
  void RasterizeShape(int shape, bool erase);
  void NestRun(const std::vector<std::vector<int>>& groups);
  void LinkTwins(const std::vector<int>& order);
  bool PlaceShape(int shape, int angleLimit, int& roundCost);
  void CommitShape(int shape);

  // The first difference in words; empty when all places and cells are the same.
  std::string DifferenceFrom(const Layout& layout) const;

  struct Sheet {
    TNestParameters NP;
    bool EnableToPlace = true;
    std::vector<std::vector<char>> m;

    bool At(int x, int y) const { return y < static_cast<int>(m[x].size()) && m[x][y]; }
  };
  std::vector<Sheet> sheets;
  std::vector<TNestPlacedShape> places;

 protected:
  using Raster = std::vector<std::vector<char>>;
  struct Hit {
    int x = -1;
    int y = -1;
  };

  struct State {
    std::vector<Sheet> sheets;
    std::vector<TNestPlacedShape> places;
  };
  bool IsProcessable(int shape) const;
  void SortByBoxSize(std::vector<int>& order, int angle) const;
  float TrialCost(const std::vector<int>& order) const;
  float Trials(std::vector<int>& order, State& best);
  void SearchChunk(std::vector<int> chunk, int rounds);
  void RotateShapeNodes(int shape, double angle);
  void Rasterize(int shape, int distance, bool crosses, bool erase, bool dilate = true,
                 bool fill = true);
  void FillBelowShapes();
  void MarkLine(Cell from, Cell to, bool crosses, bool value, Raster& raster) const;
  virtual bool CentreIsFree(int shape, int x, int y, int sheet);
  bool NodesAreFree(int shape, int x, int y, int sheet);
  bool EdgesAreFree(int shape, int x, int y, int sheet);
  virtual Cell ClosingEnd(int shape, std::size_t path) const {
    return nodes_[shape][path].nodes[0];
  }
  bool IsFree(int shape, int x, int y, int sheet);
  virtual bool HasTwin(int shape) const { return looksLike_[shape] >= 0; }
  virtual bool MayAddSheet() const { return true; }
  virtual void Settle(int shape);  // from the cell that the search found to the exact place
  void RefinePlacement(int shape);
  void CompactDown(int shape);
  void SlideShape(int direction, int shape);

  const NestingJob& job_;
  std::vector<std::vector<CellPath>> nodes_;  // of each shape, as it was turned last
  std::vector<int> looksLike_;
  Hit hit_;
};

}  // namespace nesting
