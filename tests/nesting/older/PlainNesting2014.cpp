#include "nesting/older/PlainNesting2014.h"

#include <limits>

#include "base/Random.h"
#include "nesting/raster/RunDriver.h"

namespace nesting::older {

namespace {

constexpr int kAllAngles = 56;
constexpr int kNoBest = std::numeric_limits<int>::max();

}  // namespace

PlainNesting2014::PlainNesting2014(const NestingJob& job, std::vector<int> looksLike)
    : PlainNesting(job, {std::vector<TNestPlacedShape>(job.NestShapes.size()), {}}) {
  looksLike_ = std::move(looksLike);
}

void PlainNesting2014::NestRun2014(const std::vector<std::vector<int>>& groups) {
  const TNestParameters& params = job_.NestParams;
  CreateSheet(params);
  if (job_.IsContainer(0)) OpenContainer();
  for (std::vector<int> order : groups) {
    SortByBoxSize(order, 1);
    LinkTwins(order);
    int cost = 0;
    if (!params.G_Enable) PlaceRound(order, kNoBest, cost);
    for (std::size_t i = 0; params.G_Enable && i < order.size(); i += params.G_Group)
      SearchWindow({order.begin() + i, order.begin() + std::min(order.size(), i + params.G_Group)});
    for (Sheet& sheet : sheets)
      if (params.Media_ByColor == 1 || params.Media_ByColor == 4) sheet.EnableToPlace = false;
    if (params.Media_ByColor == 3) FillBelowShapes();
  }
}

void PlainNesting2014::OpenContainer() {
  int cost = 0;
  PlaceShape(0, 1, cost);
  Rasterize(0, job_.NestParams.Distance, true, true, false, true);
  for (auto& column : sheets[0].m)
    for (char& cell : column) cell = !cell;
  // Without the fill the crossings stay as single cells, which the outline's band covers.
  Rasterize(0, job_.NestParams.Distance, true, false, true, false);
}

void PlainNesting2014::PlaceRound(const std::vector<int>& window, int best, int& cost) {
  for (const int shape : window) {
    if (job_.IsContainer(shape) || !job_.ShapeOptions[shape].ProcessShape) continue;
    if (PlaceShape(shape, kAllAngles, cost)) CommitShape(shape);
    if (best < cost) break;
  }
}

void PlainNesting2014::SearchWindow(std::vector<int> window) {
  std::mt19937 random(Random(std::numeric_limits<int>::max()));
  const State before{sheets, places};
  std::vector<TNestPlacedShape> bestPlaces;
  int best = kNoBest;
  for (int round = 0; round < job_.NestParams.G_Mut; ++round) {
    int cost = 0;
    PlaceRound(window, best, cost);
    if (cost <= best) {
      best = cost;
      bestPlaces = places;
    }
    sheets = before.sheets;
    places = before.places;
    ShuffleChunk(window, random);
  }
  places = bestPlaces;
  for (const int shape : window) {
    if (!places[shape].placed || job_.IsContainer(shape)) continue;
    while (std::ssize(sheets) <= places[shape].sheetNo) CreateSheet(job_.NestParams);
    RotateShapeNodes(shape, places[shape].a);
    CommitShape(shape);
  }
}

bool PlainNesting2014::CentreIsFree(int shape, int x, int y, int sheet) {
  if (!PlainNesting::CentreIsFree(shape, x, y, sheet)) return false;
  for (const NodeNumber probe : job_.NestShapes[shape]->CPS) {
    const Cell node = nodes_[shape][probe.path].nodes[probe.node];
    if (!sheets[sheet].m[x + node.x][y + node.y]) continue;
    hit_ = {x + node.x, y + node.y};
    return false;
  }
  return true;
}

Cell PlainNesting2014::ClosingEnd(int shape, std::size_t path) const {
  while (path-- > 0)
    if (nodes_[shape][path].closed) return nodes_[shape][path].nodes.back();
  return nodes_[shape][0].nodes[0];
}

void PlainNesting2014::Settle(int shape) {
  RefinePlacement(shape);
  TNestPlacedShape& place = places[shape];
  place.RealX = static_cast<float>(place.x);
  place.RealY = static_cast<float>(place.y);
  if (job_.NestParams.DistanceTolToProcess < job_.NestParams.DistanceD) return;
  SlideShape(1, shape);
  SlideShape(job_.NestParams.Origin_point ? 0 : 2, shape);
}

}  // namespace nesting::older
