#include "nesting/raster/PlainNesting.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numbers>
#include <random>
#include <sstream>

#include "base/Random.h"
#include "nesting/raster/RunDriver.h"

namespace nesting {

namespace {

int Round(double value) { return static_cast<int>(std::nearbyint(value)); }

struct Line {
  double slope;
  double intercept;
  Line(Cell a, Cell b)
      : slope(static_cast<double>(b.y - a.y) / (b.x - a.x)), intercept(a.y - slope * a.x) {}
  int X(int y) const { return Round((y - intercept) / slope); }
  int Y(int x) const { return Round(slope * x + intercept); }
};

// What the two sweeps of a fill from outside leave.
void FillEnclosedAreas(std::vector<std::vector<char>>& raster) {
  const int w = static_cast<int>(raster.size()), h = static_cast<int>(raster[0].size());
  std::vector<std::vector<char>> mask(w, std::vector<char>(h, 1));
  const auto seed = [&](int x, int y) {
    return x == 0 || y == 0 || x == w - 1 || y == h - 1 || !mask[x - 1][y] || !mask[x + 1][y] ||
           !mask[x][y - 1] || !mask[x][y + 1];
  };
  for (int y = 0; y < h; ++y) {
    for (int x = 0; x < w; ++x) {
      if (!seed(x, y)) continue;
      for (int i = x; i >= 0 && !raster[i][y]; --i) mask[i][y] = 0;
      int i = x;
      for (; i < w && !raster[i][y]; ++i) mask[i][y] = 0;
      x = std::max(x, i - 1);
    }
  }
  for (int y = h - 1; y >= 0; --y) {
    for (int x = w - 1; x >= 0; --x) {
      if (!seed(x, y)) continue;
      for (int i = x; i < w && !raster[i][y]; ++i) mask[i][y] = 0;
      int i = x;
      for (; i >= 0 && !raster[i][y]; --i) mask[i][y] = 0;
      x = std::min(x, i + 1);
    }
  }
  for (int x = 0; x < w; ++x)
    for (int y = 0; y < h; ++y) raster[x][y] |= mask[x][y];
}

}  // namespace

PlainNesting::PlainNesting(const NestingJob& job, const Layout& start)
    : places(start.Place),
      job_(job),
      nodes_(job.NestShapes.size()),
      looksLike_(job.NestShapes.size(), -1) {
  for (const TBlockSingle& sheet : start.Sheets) {
    sheets.push_back({sheet.NP, sheet.EnableToPlace, {}});
    for (int x = 0; x <= sheet.NP.Media_W; ++x) {
      sheets.back().m.emplace_back();
      for (int y = 0; y <= sheet.NP.Media_H; ++y)
        sheets.back().m[x].push_back(sheet.m.Occupied(x, y));
    }
  }
}

std::string PlainNesting::DifferenceFrom(const Layout& layout) const {
  std::ostringstream text;
  for (std::size_t i = 0; i < places.size(); ++i) {
    const TNestPlacedShape &a = layout.Place[i], &b = places[i];
    if (a.placed != b.placed)
      text << "shape " << i << " placed " << a.placed << " not " << b.placed;
    if (a.placed && b.placed &&
        (a.sheetNo != b.sheetNo || a.AngC != b.AngC || a.RealX != b.RealX || a.RealY != b.RealY ||
         a.x != b.x || a.y != b.y || a.VeryMinY != b.VeryMinY || a.TopY != b.TopY))
      text << "shape " << i << " at angle " << a.AngC << ", " << a.RealX << ", " << a.RealY
           << " on sheet " << a.sheetNo << ", not at angle " << b.AngC << ", " << b.RealX << ", "
           << b.RealY << " on sheet " << b.sheetNo;
    if (text.tellp() > 0) return text.str();
  }
  for (std::size_t i = 0; i < std::min(sheets.size(), layout.Sheets.size()); ++i)
    for (int x = 1; x <= sheets[i].NP.Media_W; ++x)
      for (int y = 1; y <= sheets[i].NP.Media_H; ++y)
        if (layout.Sheets[i].m.Occupied(x, y) != static_cast<bool>(sheets[i].m[x][y])) {
          text << "cell " << x << ", " << y << " of sheet " << i;
          return text.str();
        }
  return {};
}

bool PlainNesting::IsProcessable(int shape) const {
  return job_.ShapeOptions[shape].ProcessShape && !places[shape].placedManually;
}

void PlainNesting::SortByBoxSize(std::vector<int>& order, int angle) const {
  const auto key = [&](int shape) {
    const auto& angles = job_.NestShapes[shape]->AnglesSRR;
    const TNestRectInt& box = angles[angle % angles.size()].Rect;
    return box.Right - box.Left + box.Top - box.Bottom;
  };
  for (std::size_t pass = 0; pass < order.size(); ++pass)
    for (std::size_t j = 0; j + 1 < order.size(); ++j)
      if (key(order[j]) < key(order[j + 1])) std::swap(order[j], order[j + 1]);
}

float PlainNesting::TrialCost(const std::vector<int>& order) const {
  float cost = 0;
  for (const int shape : order) {
    const TNestPlacedShape& place = places[shape];
    if (!IsProcessable(shape) || !place.placed) continue;
    int height = place.y + job_.NestShapes[shape]->AnglesSRR[place.AngC].Rect.Top;
    for (int i = 0; i < place.sheetNo; ++i) height += sheets[i].NP.Media_H;
    cost = std::max(cost, static_cast<float>(height));
  }
  return cost;
}

float PlainNesting::Trials(std::vector<int>& order, State& best) {
  const State before{sheets, places};
  float bestCost = std::numeric_limits<float>::max();
  int bestTrial = 0, ignored = 0;
  // False when the trials end.
  const auto attempt = [&](int trial, int angleLimit) {
    for (const int shape : order)
      if (IsProcessable(shape) && PlaceShape(shape, angleLimit, ignored)) CommitShape(shape);
    const float cost = TrialCost(order);
    if (cost < bestCost) {
      bestCost = cost;
      bestTrial = trial >= 0 ? trial : bestTrial;
      best = {sheets, places};
    }
    sheets = before.sheets;
    places = before.places;
    return bestCost >= cost;
  };
  std::size_t most = 0;
  for (const int shape : order) most = std::max(most, job_.NestShapes[shape]->AnglesSRR.size());
  const int trials = std::max(1, static_cast<int>(most) / 8);
  for (int trial = 0; trial < trials; ++trial) {
    SortByBoxSize(order, trial);
    if (!attempt(trial, 56)) break;
  }
  if (most <= 4) return bestCost;
  SortByBoxSize(order, bestTrial);
  for (const int limit : {48, 24, 12, 8, 4})
    if (limit <= static_cast<int>(most) && !attempt(-1, limit)) break;
  return bestCost;
}

void PlainNesting::SearchChunk(std::vector<int> chunk, int rounds) {
  std::mt19937 random(Random(std::numeric_limits<int>::max()));
  const State before{sheets, places};
  State best;
  int bestCost = std::numeric_limits<int>::max();
  for (int round = 0; round < rounds; ++round) {
    int cost = 0;
    for (const int shape : chunk) {
      if (!IsProcessable(shape)) continue;
      if (PlaceShape(shape, 56, cost)) CommitShape(shape);
      if (bestCost < cost) break;
    }
    if (cost <= bestCost) {
      bestCost = cost;
      best = {sheets, places};
    }
    sheets = before.sheets;
    places = before.places;
    ShuffleChunk(chunk, random);
  }
  sheets = best.sheets;
  places = best.places;
}

void PlainNesting::NestRun(const std::vector<std::vector<int>>& groups) {
  const TNestParameters& params = job_.NestParams;
  for (std::vector<int> order : groups) {
    LinkTwins(order);
    State bestTrial;
    const float trialCost = params.G_Enable ? Trials(order, bestTrial) : 0;
    SortByBoxSize(order, 0);
    const std::size_t size = params.G_Enable ? params.G_Group : order.size();
    for (std::size_t i = 0; i < order.size(); i += size)
      SearchChunk({order.begin() + i, order.begin() + std::min(order.size(), i + size)},
                  params.G_Enable ? params.G_Mut : 1);
    if (params.G_Enable && TrialCost(order) > trialCost) {
      sheets = bestTrial.sheets;
      places = bestTrial.places;
    }
    int last = 0;
    for (const TNestPlacedShape& place : places)
      if (place.placed) last = std::max(last, place.sheetNo);
    sheets.resize(last + 1);
    for (const TNestPlacedShape& place : places)
      if (place.placed && (params.Media_ByColor == 1 || params.Media_ByColor == 4))
        sheets[place.sheetNo].EnableToPlace = false;
    if (params.Media_ByColor == 3) FillBelowShapes();
  }
}

void PlainNesting::FillBelowShapes() {
  for (Sheet& sheet : sheets) {
    for (int x = 1; x <= sheet.NP.Media_W; ++x) {
      for (int y = std::max(0, sheet.NP.Media_H - job_.NestParams.Padding - 1); y > 2; --y) {
        if (!sheet.m[x][y]) continue;
        std::fill(sheet.m[x].begin() + 1, sheet.m[x].begin() + y + 1, 1);
        break;
      }
    }
  }
}

void PlainNesting::CreateSheet(const TNestParameters& p) {
  sheets.push_back({p, true, Raster(p.Media_W + 1, std::vector<char>(p.Media_H + 1, 0))});
  for (int x = 0; x <= p.Media_W; ++x)
    for (int y = 0; y <= p.Media_H; ++y)
      sheets.back().m[x][y] = p.Padding > 0 && (x < p.Padding || x >= p.Media_W - p.Padding ||
                                                y < p.Padding || y >= p.Media_H - p.Padding);
}

void PlainNesting::CreateContainerSheet(int container) {
  const TNestPlacedShape& place = places[container];
  Raster& m = sheets[place.sheetNo].m;
  for (auto& column : m) std::fill(column.begin(), column.end(), 0);
  RasterizeShape(container, true);
  for (auto& column : m)
    for (char& cell : column) cell = !cell;
  for (const TOneEdge& edge : job_.NestShapes[container]->Edge) {
    const auto end = [&](int path, int node) {
      const Cell cell = nodes_[container][path].nodes[node];
      return Cell{std::max(1, std::min(cell.x + place.x, sheets[place.sheetNo].NP.Media_W - 2)),
                  std::max(1, std::min(cell.y + place.y, sheets[place.sheetNo].NP.Media_H - 2))};
    };
    MarkLine(end(edge.startPath, edge.startNode), end(edge.endPath, edge.endNode), false, true, m);
  }
}

void PlainNesting::RotateShapeNodes(int shape, double angle) {
  nodes_[shape].clear();
  for (const TNestSbpOneRec& path : job_.NestShapes[shape]->Sbp) {
    nodes_[shape].push_back({{}, path.AttrClosed, path.Solid});
    for (const TNestNode node : path.Node)
      nodes_[shape].back().nodes.push_back(
          {Round(node.q * std::cos(node.a + angle)), Round(node.q * std::sin(node.a + angle))});
  }
}

void PlainNesting::RasterizeShape(int shape, bool erase) {
  RotateShapeNodes(shape, places[shape].a);
  Rasterize(shape, places[shape].placedDistance, false, erase);
}

void PlainNesting::CommitShape(int shape) {
  Rasterize(shape, job_.NestParams.Distance, true, false);
}

void PlainNesting::MarkLine(Cell a, Cell b, bool crosses, bool value, Raster& raster) const {
  const auto block = [&](int x, int y) {
    raster[x][y] = value;
    if (crosses) {
      raster[x + 1][y + 1] = raster[x - 1][y - 1] = raster[x + 1][y - 1] = raster[x - 1][y + 1] =
          value;
    } else {
      raster[x + 1][y] = raster[x][y + 1] = raster[x + 1][y + 1] = value;
    }
  };
  const int left = std::min(a.x, b.x), right = std::max(a.x, b.x);
  const int bottom = std::min(a.y, b.y), top = std::max(a.y, b.y);
  if (a.x != b.x && a.y != b.y) {
    const Line line(a, b);
    for (int y = bottom; y <= top; ++y) block(line.X(y), y);
    for (int x = left; x <= right; ++x) block(x, line.Y(x));
    raster[line.X(top)][top] = value;
  } else if (a.y != b.y) {
    for (int y = bottom; y <= top; ++y) block(a.x, y);
    raster[a.x][top] = value;
  } else if (a.x != b.x) {
    for (int x = left; x <= right; ++x) block(x, a.y);
  }
}

void PlainNesting::Rasterize(int shape, int d, bool crosses, bool erase, bool dilate, bool fill) {
  const TNestPlacedShape& place = places[shape];
  const TNShape& prepared = *job_.NestShapes[shape];
  const TNestRectInt box = prepared.AnglesSRR[place.AngC].Rect;
  const int margin = 2 * d;
  // A node may round to one cell beyond the box.
  const int w = box.Right - box.Left + 2 * margin + 2, h = box.Top - box.Bottom + 2 * margin + 2;
  Raster raster(w, std::vector<char>(h, 0));
  const auto local = [&](Cell cell) {
    return Cell{cell.x - box.Left + margin, cell.y - box.Bottom + margin};
  };

  std::map<int, Raster> solids;
  for (const CellPath& path : nodes_[shape]) {
    Raster& solid = solids.try_emplace(path.solid, raster).first->second;
    for (std::size_t k = 0; path.closed && k + 1 < path.nodes.size(); ++k) {
      const Cell a = local(path.nodes[k]), b = local(path.nodes[k + 1]);
      if (a.y == b.y) continue;
      for (int y = std::min(a.y, b.y); y < std::max(a.y, b.y); ++y)
        solid[a.x == b.x ? a.x : Line(a, b).X(y)][y] ^= 1;
    }
  }
  for (auto& [number, solid] : solids) {
    for (int x = 0; x < w; ++x) {
      for (int y = 0; y < h; ++y) {
        if (fill && x > 0) solid[x][y] ^= solid[x - 1][y];
        raster[x][y] |= solid[x][y];
      }
    }
  }

  const char value = !erase;
  for (const CellPath& path : nodes_[shape]) {
    if (!dilate) break;
    for (const Cell node : path.nodes)
      for (int x = -d; x <= d; ++x)
        for (int y = -d; y <= d; ++y)
          if (x * x + y * y <= d * d) raster[local(node).x + x][local(node).y + y] = value;
    for (std::size_t k = 0; k + 1 < path.nodes.size(); ++k) {
      const Cell a = local(path.nodes[k]), b = local(path.nodes[k + 1]);
      const int left = std::min(a.x, b.x), right = std::max(a.x, b.x);
      const int bottom = std::min(a.y, b.y), top = std::max(a.y, b.y);
      if (a.x != b.x && a.y != b.y) {
        const double across = std::atan2(b.y - a.y, b.x - a.x) + std::numbers::pi / 2;
        const auto stamp = [&](int x, int y) {
          for (int i = -d; i <= d; ++i) {
            raster[x + Round(i * std::cos(across))][y + Round(i * std::sin(across))] = value;
            raster[x + Round(i * std::cos(across)) + 1][y + Round(i * std::sin(across))] = value;
          }
        };
        const Line line(a, b);
        if (right - left < top - bottom) {
          for (int y = bottom; y <= top; ++y) stamp(line.X(y), y);
        } else {
          for (int x = left; x <= right; ++x) stamp(x, line.Y(x));
        }
      } else if (a.y != b.y) {
        for (int y = bottom; y <= top; ++y)
          for (int i = -d; i <= d; ++i) raster[a.x + i][y] = value;
      } else if (a.x != b.x) {
        for (int x = left; x <= right; ++x)
          for (int i = -d; i <= d; ++i) raster[x][a.y + i] = value;
      }
    }
  }

  if (!job_.NestParams.PlaceInside_Enable && prepared.Sbp.size() > 1 && !job_.IsContainer(shape))
    FillEnclosedAreas(raster);
  for (const TOneEdge& edge : prepared.Edge)
    if (fill)
      MarkLine(local(nodes_[shape][edge.startPath].nodes[edge.startNode]),
               local(nodes_[shape][edge.endPath].nodes[edge.endNode]), crosses, value, raster);

  Sheet& sheet = sheets[place.sheetNo];
  for (int x = std::max(1, place.x + box.Left - d);
       x <= std::min(sheet.NP.Media_W, place.x + box.Right + d + 1); ++x)
    for (int y = std::max(1, place.y + box.Bottom - d);
         y <= std::min(sheet.NP.Media_H, place.y + box.Top + d + 1); ++y)
      sheet.m[x][y] |= raster[x - place.x - box.Left + margin][y - place.y - box.Bottom + margin];
}

bool PlainNesting::CentreIsFree(int shape, int x, int y, int sheet) {
  const bool hits = job_.NestShapes[shape]->CenterIsOnShape && sheets[sheet].m[x][y];
  hit_ = hits ? Hit{x, y} : Hit{};
  return !hits;
}

bool PlainNesting::NodesAreFree(int shape, int x, int y, int sheet) {
  for (const CellPath& path : nodes_[shape]) {
    for (const Cell node : path.nodes) {
      if (!sheets[sheet].m[x + node.x][y + node.y]) continue;
      hit_ = {x + node.x, y + node.y};
      return false;
    }
  }
  return true;
}

bool PlainNesting::EdgesAreFree(int shape, int x, int y, int sheet) {
  const auto hits = [&](int cellX, int cellY) {
    if (!sheets[sheet].m[cellX][cellY]) return false;
    hit_ = {cellX, cellY};
    return true;
  };
  const auto edgeHits = [&](Cell from, Cell to) {
    const Cell p{from.x + x, from.y + y}, q{to.x + x, to.y + y};
    if (p == q) return hits(p.x, p.y);
    if (std::abs(p.x - q.x) < std::abs(p.y - q.y)) {
      for (int k = std::min(p.y, q.y); k <= std::max(p.y, q.y); ++k)
        if (hits(Round(p.x + (k - p.y) * (q.x - p.x) / static_cast<double>(q.y - p.y)), k))
          return true;
    } else {
      for (int k = std::min(p.x, q.x); k <= std::max(p.x, q.x); ++k)
        if (hits(k, Round(p.y + (k - p.x) * (q.y - p.y) / static_cast<double>(q.x - p.x))))
          return true;
    }
    return false;
  };
  for (const CellPath& path : nodes_[shape]) {
    for (std::size_t k = 0; k + 1 < path.nodes.size(); ++k)
      if (edgeHits(path.nodes[k], path.nodes[k + 1])) return false;
    if (path.closed && edgeHits(path.nodes.back(), ClosingEnd(shape, &path - nodes_[shape].data())))
      return false;
  }
  return true;
}

bool PlainNesting::IsFree(int shape, int x, int y, int sheet) {
  return CentreIsFree(shape, x, y, sheet) && NodesAreFree(shape, x, y, sheet) &&
         EdgesAreFree(shape, x, y, sheet);
}

void PlainNesting::LinkTwins(const std::vector<int>& order) {
  const auto alike = [](double a, double b) { return std::abs(1 - (a + 1) / (b + 1)) < 0.1; };
  for (std::size_t i = 1; i < order.size(); ++i) {
    const TNShape& s = *job_.NestShapes[order[i]];
    for (std::size_t j = 0; j < i && !places[order[i]].placedManually; ++j) {
      const TNShape& t = *job_.NestShapes[order[j]];
      if (places[order[j]].placedManually || !alike(s.Width, t.Width) ||
          !alike(s.Height, t.Height) || !alike(s.Area, t.Area))
        continue;
      looksLike_[order[i]] = order[j];
      break;
    }
  }
}

bool PlainNesting::PlaceShape(int shape, int angleLimit, int& roundCost) {
  constexpr int kPass = 5;
  const TNestParameters& params = job_.NestParams;
  const auto& angles = job_.NestShapes[shape]->AnglesSRR;
  TNestPlacedShape& place = places[shape];
  place.placed = false;
  int startSheet = 0, startY = 1;
  for (std::size_t i = 0; HasTwin(shape) && i < places.size(); ++i) {
    const TNestPlacedShape& other = places[i];
    if (static_cast<int>(i) == shape || !other.placed || looksLike_[i] != looksLike_[shape])
      continue;
    if (other.sheetNo == startSheet)
      startY = std::max(startY, other.VeryMinY - Round(job_.NestShapes[i]->MaxSize()));
    if (other.sheetNo > startSheet) startY = other.VeryMinY;
    startSheet = std::max(startSheet, other.sheetNo);
  }

  const int last = static_cast<int>(sheets.size()) - (MayAddSheet() ? 0 : 1);
  for (int s = startSheet; s <= last && !place.placed; ++s) {
    if (s == static_cast<int>(sheets.size())) CreateSheet(params);
    if (!sheets[s].EnableToPlace) continue;
    const int xMax = sheets[s].NP.Media_W - 1;
    int yMax = sheets[s].NP.Media_H - 1, lastSample = -1;
    const int n = static_cast<int>(angles.size());
    for (int a = 0; a < n; ++a) {
      if (angleLimit < n) {
        const int sample = static_cast<int>(static_cast<double>(a) / n * angleLimit);
        if (sample == lastSample) continue;
        lastSample = sample;
      }
      RotateShapeNodes(shape, angles[a].Value);
      const TNestRectInt r = angles[a].Rect;
      const int colMin = 1 + std::abs(r.Left), colMax = xMax - r.Right;
      const int rowMin = (s == startSheet ? startY : 1) + std::abs(r.Bottom);
      int rowMax = yMax - r.Top;
      for (int col = params.Origin_point ? colMin : colMax; colMin <= col && col <= colMax;) {
        for (int row = rowMin; row < rowMax; row += kPass) {
          bool rejected = false;
          if (CentreIsFree(shape, col, row, s) && place.placed) {
            const TNestRectInt rb = angles[place.AngC].Rect;
            rejected = place.x + rb.Right < col + r.Right &&
                       yMax < row + rb.Top * (params.Align_Left_Percent + 100) / 100.0 + kPass;
          }
          if (!rejected && NodesAreFree(shape, col, row, s) && EdgesAreFree(shape, col, row, s)) {
            place.VeryMinY =
                place.placed ? std::min(place.VeryMinY, row + r.Bottom) : row + r.Bottom;
            place.x = col;
            place.y = row;
            place.AngC = a;
            place.a = job_.NestShapes[shape]->AsStored(angles[a].Value);
            yMax = place.TopY = row + r.Top;
            place.placed = true;
            place.placedDistance = params.Distance;
            place.sheetNo = s;
            rowMax = row;
            break;
          }
          for (; hit_.x >= 0 && hit_.y < rowMax && sheets[s].At(hit_.x, hit_.y + kPass);
               hit_.y += kPass)
            row += kPass;
        }
        if (params.Origin_point) {
          col += col >= colMax - 2 * kPass ? 1 : kPass;
        } else {
          col -= col <= colMin + 2 * kPass ? 1 : kPass;
        }
      }
    }
  }
  if (!place.placed) return false;

  RotateShapeNodes(shape, place.a);
  Settle(shape);
  place.x = Round(place.RealX);
  place.y = Round(place.RealY);
  roundCost =
      std::max(roundCost, place.sheetNo * params.Media_H + place.y + angles[place.AngC].Rect.Top);
  return true;
}

void PlainNesting::Settle(int shape) {
  const TNestParameters& params = job_.NestParams;
  TNestPlacedShape& place = places[shape];
  RefinePlacement(shape);
  if (params.Align_Left_Percent <= 30) CompactDown(shape);
  place.RealX = static_cast<float>(place.x);
  place.RealY = static_cast<float>(place.y);
  if (params.DistanceTolToProcess >= params.DistanceD) {
    SlideShape(1, shape);
    SlideShape(params.Origin_point ? 0 : 2, shape);
    SlideShape(1, shape);
  }
}

void PlainNesting::RefinePlacement(int shape) {
  TNestPlacedShape& place = places[shape];
  const Sheet& sheet = sheets[place.sheetNo];
  const TNestRectInt r = job_.NestShapes[shape]->AnglesSRR[place.AngC].Rect;
  const auto down = [&] {
    const int start = place.y;
    for (int y = std::max(1 + std::abs(r.Bottom), start - 5); y < start; ++y) {
      if (IsFree(shape, place.x, y, place.sheetNo)) {
        place.y = y;
        return;
      }
      for (; hit_.y < start && sheet.At(hit_.x, hit_.y + 1); ++hit_.y) ++y;
    }
  };
  down();
  const int start = place.x;
  if (job_.NestParams.Origin_point) {
    for (int x = std::max(1 + std::abs(r.Left), start - 5); x < start; ++x) {
      if (IsFree(shape, x, place.y, place.sheetNo)) {
        place.x = x;
        break;
      }
      for (; hit_.x < start && sheet.At(hit_.x + 1, hit_.y); ++hit_.x) ++x;
    }
  } else {
    for (int x = std::min(start + 5, sheet.NP.Media_W - 1 - r.Right); x > start; --x) {
      if (IsFree(shape, x, place.y, place.sheetNo)) {
        place.x = x;
        break;
      }
      for (; hit_.x > start && sheet.At(hit_.x - 1, hit_.y); --hit_.x) --x;
    }
  }
  down();
}

void PlainNesting::CompactDown(int shape) {
  TNestPlacedShape& place = places[shape];
  const TNestRectInt r = job_.NestShapes[shape]->AnglesSRR[place.AngC].Rect;
  const int w = r.Right - r.Left, h = r.Top - r.Bottom;
  const int xLo = std::max(1 + std::abs(r.Left), place.x - w);
  const int xHi = std::min(sheets[place.sheetNo].NP.Media_W - 1 - r.Right, place.x + w);
  const int yLo = std::max(1 + std::abs(r.Bottom), place.y - h);
  Cell best{place.x, place.y};
  for (int y = place.y - 3; y >= place.y - w; --y) {
    if (y < yLo) continue;
    bool found = false;
    for (int i = 0; i <= w && !found; ++i) {
      for (const int x : {place.x - i, place.x + i}) {
        if (found || x <= xLo || x >= xHi || !IsFree(shape, x, y, place.sheetNo)) continue;
        best = {x, y};
        found = true;
      }
    }
    if (!found) break;
  }
  if (std::abs(place.y - best.y) > 1.5 * std::abs(place.x - best.x)) {
    place.x = best.x;
    place.y = best.y;
  }
}

namespace {

struct Point {
  float x;
  float y;
};
struct Box {
  float left = std::numeric_limits<float>::infinity();
  float right = -std::numeric_limits<float>::infinity();
  float bottom = std::numeric_limits<float>::infinity();
  float top = -std::numeric_limits<float>::infinity();
};

std::vector<Point> Placed(const TNestNodeArr& nodes, const TNestPlacedShape& place) {
  std::vector<Point> points;
  for (const TNestNode n : nodes)
    points.push_back(
        {static_cast<float>(n.q * std::cos(n.a + static_cast<double>(place.a)) + place.RealX),
         static_cast<float>(n.q * std::sin(n.a + static_cast<double>(place.a)) + place.RealY)});
  return points;
}

Box BoxOf(const std::vector<Point>& points) {
  Box box;
  for (const Point p : points)
    box = {std::min(box.left, p.x), std::max(box.right, p.x), std::min(box.bottom, p.y),
           std::max(box.top, p.y)};
  return box;
}

bool PointGap(int direction, Point p, Point s1, Point s2, double& gap) {
  gap = std::numeric_limits<double>::max();
  if (direction == 1) {
    if (s1.x > s2.x) std::swap(s1, s2);
    if (p.x < s1.x || p.x > s2.x) return false;
    float y = std::abs(p.y - s1.y) < std::abs(p.y - s2.y) ? s1.y : s2.y;
    if (s1.x != s2.x)
      y = static_cast<float>(s1.y + (static_cast<double>(p.x) - s1.x) /
                                        (static_cast<double>(s2.x) - s1.x) *
                                        (static_cast<double>(s2.y) - s1.y));
    gap = static_cast<double>(p.y) - y;
    if (std::abs(gap) < 0.001) gap = 0;
  } else {
    if (s1.y > s2.y) std::swap(s1, s2);
    if (p.y < s1.y || p.y > s2.y) return false;
    float x = std::abs(p.x - s1.x) < std::abs(p.x - s2.x) ? s1.x : s2.x;
    if (s1.y != s2.y)
      x = static_cast<float>(s1.x + (static_cast<double>(p.y) - s1.y) /
                                        (static_cast<double>(s2.y) - s1.y) *
                                        (static_cast<double>(s2.x) - s1.x));
    gap = direction == 0 ? static_cast<double>(p.x) - x : static_cast<double>(x) - p.x;
    if (direction == 2 && std::abs(gap) < 0.001) gap = 0;
  }
  return true;
}

double SegmentGap(int direction, Point a1, Point a2, Point b1, Point b2) {
  double g = std::numeric_limits<double>::max(), x;
  for (const Point a : {a1, a2})
    if (PointGap(direction, a, b1, b2, x) && 0 <= x && x <= g) g = x;
  for (const Point b : {b1, b2})
    if (PointGap(direction, b, a1, a2, x) && x <= 0 && -x <= g) g = -x;
  return g;
}

}  // namespace

void PlainNesting::SlideShape(int direction, int shape) {
  TNestPlacedShape& place = places[shape];
  double gap = std::numeric_limits<double>::max();
  for (const TNestSbpOneRec& path : job_.NestShapes[shape]->Sbp) {
    const Box box = BoxOf(Placed(path.HighResNode, place));
    gap = std::min<double>(gap, direction == 0   ? box.left
                                : direction == 1 ? box.bottom
                                                 : sheets[place.sheetNo].NP.Media_W - box.right);
    for (std::size_t t = 0; t < places.size(); ++t) {
      if (static_cast<int>(t) == shape || !places[t].placed || places[t].sheetNo != place.sheetNo)
        continue;
      for (const TNestSbpOneRec& other : job_.NestShapes[t]->Sbp) {
        const std::vector<Point> b = Placed(other.HighResNode, places[t]);
        for (const TNestNodeArr& moving : path.HighResContour) {
          const std::vector<Point> a = Placed(moving, place);
          for (std::size_t i = 1; i < a.size(); ++i) {
            for (std::size_t k = 1; k < b.size(); ++k) {
              const Point a1 = a[i - 1], a2 = a[i], b1 = b[k - 1], b2 = b[k];
              const auto across = [&](Point p) { return direction == 1 ? p.x : p.y; };
              if (std::min(across(a1), across(a2)) < std::max(across(b1), across(b2)) &&
                  std::min(across(b1), across(b2)) < std::max(across(a1), across(a2)))
                gap = std::min(gap, SegmentGap(direction, a1, a2, b1, b2));
            }
          }
        }
      }
    }
  }
  if (direction == 0) place.RealX = static_cast<float>(place.RealX - gap);
  if (direction == 1) place.RealY = static_cast<float>(place.RealY - gap + 0.001);
  if (direction == 2) place.RealX = static_cast<float>(place.RealX + gap);
}

}  // namespace nesting
