// Thins out round things that lie too near to each other, such as LEDs and drill holes.
#pragma once

#include <span>
#include <utility>
#include <vector>

#include "model/ZelkMath.h"

struct Disc {
  TNodeSimple centre;
  double radius = 0;
};

// Tells for each disc whether it stays. It goes when it is less than `gap` away from an earlier one
// that stays; discs that just touch both stay.
std::vector<bool> WhichStayApart(std::span<const Disc> discs, double gap = 0);

// Removes the items that go, and keeps the order of the others. discOf(item) gives a Disc.
template <class Item, class DiscOf>
void KeepApart(std::vector<Item>& items, DiscOf discOf, double gap = 0) {
  std::vector<Disc> discs;
  discs.reserve(items.size());
  for (const Item& item : items) discs.push_back(discOf(item));
  const std::vector<bool> stays = WhichStayApart(discs, gap);
  std::vector<Item> kept;
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (stays[i]) kept.push_back(std::move(items[i]));
  }
  items = std::move(kept);
}
