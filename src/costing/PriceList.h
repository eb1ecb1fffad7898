// The plain lists of the price-list edition: a line for each entry, such as "Oracal 641 = 63". The
// catalogue starts from them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace costing {

inline constexpr std::string_view kMaterialList = "C:/Zelk/Zelk/ini/TCost2014Fm/material.ini";
inline constexpr std::string_view kServiceList = "C:/Zelk/Zelk/ini/TCost2014Fm/service.ini";

// The lines are parted by "\n". A missing file is empty, and one that exists keeps its encoding.
// Both throw std::runtime_error with a sentence for the user.
std::string ReadPriceList(std::string_view file);
void WritePriceList(std::string_view file, std::string_view lines);

struct PriceEntry {
  std::string name;             // with its blanks; empty for a line without "="
  std::optional<double> price;  // of the first line with this name; none when that is no number
};
std::vector<PriceEntry> PriceEntries(std::string_view lines);

// The lines, each ended, whose price is no number or may have a thousands separator.
std::string LinesWithUnclearPrice(std::string_view lines);

}  // namespace costing
