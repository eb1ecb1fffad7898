#include "lighting/led/Catalog.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <limits>
#include <stdexcept>

#include "base/CatalogFile.h"
#include "base/Message.h"
#include "base/Paths.h"
#include "base/Translate.h"

namespace lighting {

static void ForFields(TSingleLED& entry, const auto& visit) {
  visit("ID", entry.ID);
  visit("Name", entry.Name);
  visit("Width", entry.Width);
  visit("Height", entry.Height);
  visit("Cn", entry.Cn);
  visit("Rn", entry.Rn);
  visit("Color", entry.Color);
  visit("Type", entry.type_);
  visit("Diameter", entry.Diameter);
  visit("Power", entry.Power);
  visit("Price", entry.Price);
}

namespace {

constexpr int kHighestID = std::numeric_limits<int>::max();
constexpr std::string_view kLEDPrefix = "LED-";

std::filesystem::path CatalogFile() {
  return ProductPath("C:/Zelk/Zelk/ini/TLED2014Fm/Catalog.ini");
}

[[noreturn]] void RefuseUnreadFile() {
  throw std::runtime_error(TranslateText("The LED catalog cannot be read, and is left as it is:") +
                           " " + CatalogFile().string());
}

// An entry without a number has the one after the highest before it.
TSingleLED UsualEntry(const std::vector<TSingleLED>& before, const std::optional<std::string>& id) {
  int highest = 0;
  for (const TSingleLED& entry : before) highest = std::max(highest, entry.ID);
  const int next = std::min(highest, kHighestID - 1) + 1;
  const int own = ReadInteger(id.value_or("")).value_or(next);
  return {.ID = own, .Name = "LED " + std::to_string(own)};
}

}  // namespace

int ColorOfLED(const TSingleLED& entry) {
  const bool known = entry.Color >= 1 && entry.Color < std::ssize(LEDColors);
  return known ? LEDColors[entry.Color] : kWhiteLED;
}

void LoadLEDCatalog(TLedList& list) {
  list.ListLoaded = false;
  // The user may still be able to mend a damaged catalogue.
  if (HoldsNoEntries(CatalogFile())) RefuseUnreadFile();
  list.Item = ReadCatalog<TSingleLED>(CatalogFile(), UsualEntry);
  for (const TSingleLED& entry : list.Item) list.MaxID = std::max(list.MaxID, entry.ID);
  list.ListLoaded = true;
}

void SaveLEDCatalog(const TLedList& list, const std::vector<TSingleLED>& opened) {
  if (!list.ListLoaded) RefuseUnreadFile();
  if (list.Item != opened) WriteCatalog(CatalogFile(), list.Item, opened);
}

std::vector<int> FilterLEDCatalog(const TLedList& list, int color) {
  std::vector<int> rows;
  for (int i = 0; i < std::ssize(list.Item); ++i) {
    if (color == 0 || list.Item[i].Color == color) rows.push_back(i);
  }
  return rows;
}

void AddLEDEntry(TLedList& list, std::optional<int> model, int color) {
  if (list.MaxID == kHighestID) Refuse("The LED catalog has no number left for a new module.");
  TSingleLED entry{
      .Width = 30, .Height = 20, .Cn = 2, .Rn = 2, .Color = std::max(color, 1), .Power = 1};
  if (model) entry = list.Item[*model];
  entry.ID = ++list.MaxID;
  entry.Name = model ? entry.Name + " (New)" : "New LED " + std::to_string(entry.ID);
  list.Item.push_back(std::move(entry));
}

std::string LEDShapeName(int id) {
  char digits[16];
  std::snprintf(digits, sizeof digits, "%04X00", static_cast<unsigned>(id));
  return std::string(kLEDPrefix) + digits;
}

bool IsLEDName(std::string_view name) { return name.size() == 10 && name.starts_with(kLEDPrefix); }

int LEDIDFromShapeName(std::string_view name) {
  if (!IsLEDName(name)) return -1;
  const char *first = name.data() + kLEDPrefix.size(), *end = first + 4;
  unsigned id = 0;
  return std::from_chars(first, end, id, 16).ptr == end ? static_cast<int>(id) : -1;
}

int LEDIndexOfID(const TLedList& list, int id) {
  const auto found = std::ranges::find(list.Item, id, &TSingleLED::ID);
  return id < 0 || found == list.Item.end() ? -1 : static_cast<int>(found - list.Item.begin());
}

int LEDIndexFromShapeName(const TLedList& list, std::string_view name) {
  return LEDIndexOfID(list, LEDIDFromShapeName(name));
}

}  // namespace lighting
