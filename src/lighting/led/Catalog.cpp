#include "lighting/led/Catalog.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <limits>
#include <stdexcept>

#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/Translate.h"

namespace lighting {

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

TSingleLED ReadEntry(const IniFile& file, const std::string& section, int nextID) {
  const auto whole = [&](std::string_view key, int otherwise) {
    return ReadInteger(file.Get(section, key).value_or("")).value_or(otherwise);
  };
  const auto number = [&](std::string_view key, double otherwise) {
    return ReadNumber(file.Get(section, key).value_or("")).value_or(otherwise);
  };
  const TSingleLED usual;
  const int id = whole("ID", nextID);
  return {.ID = id,
          .Name = file.Get(section, "Name").value_or("LED " + std::to_string(id)),
          .Width = number("Width", usual.Width),
          .Height = number("Height", usual.Height),
          .Cn = whole("Cn", usual.Cn),
          .Rn = whole("Rn", usual.Rn),
          .Color = whole("Color", usual.Color),
          .Power = number("Power", usual.Power),
          .type_ = static_cast<LEDType>(whole("Type", usual.type_)),
          .Diameter = number("Diameter", usual.Diameter),
          .Price = number("Price", usual.Price)};
}

void WriteEntry(IniFile& file, const std::string& section, const TSingleLED& entry) {
  file.Set(section, "ID", std::to_string(entry.ID));
  file.Set(section, "Name", entry.Name);
  file.Set(section, "Width", GeneralText(entry.Width));
  file.Set(section, "Height", GeneralText(entry.Height));
  file.Set(section, "Cn", std::to_string(entry.Cn));
  file.Set(section, "Rn", std::to_string(entry.Rn));
  file.Set(section, "Color", std::to_string(entry.Color));
  file.Set(section, "Type", std::to_string(entry.type_));
  file.Set(section, "Diameter", GeneralText(entry.Diameter));
  file.Set(section, "Power", GeneralText(entry.Power));
  file.Set(section, "Price", GeneralText(entry.Price));
}

}  // namespace

int ColorOfLED(const TSingleLED& entry) {
  const bool known = entry.Color >= 1 && entry.Color < std::ssize(LEDColors);
  return known ? LEDColors[entry.Color] : kWhiteLED;
}

void LoadLEDCatalog(TLedList& list) {
  list.ListLoaded = false;
  list.Item.clear();
  const IniFile file = IniFile::Read(CatalogFile());
  const std::vector<std::string> sections = file.Sections();
  // Text without a section is a damaged catalogue, which the user may still be able to mend.
  if (sections.empty() && std::filesystem::exists(CatalogFile()) &&
      ReadTextFile(CatalogFile()).text.find_first_not_of(" \t\r\n") != std::string::npos)
    RefuseUnreadFile();
  for (const std::string& section : sections) {
    list.Item.push_back(ReadEntry(file, section, std::min(list.MaxID, kHighestID - 1) + 1));
    list.MaxID = std::max(list.MaxID, list.Item.back().ID);
  }
  list.ListLoaded = true;
}

void SaveLEDCatalog(const TLedList& list) {
  if (!list.ListLoaded) RefuseUnreadFile();
  if (list.Item.empty()) {
    std::filesystem::remove(CatalogFile());
    return;
  }
  IniFile file = IniFile::Read(CatalogFile());
  for (const std::string& section : file.Sections()) file.Erase(section);
  for (std::size_t i = 0; i < list.Item.size(); ++i)
    WriteEntry(file, std::to_string(i), list.Item[i]);
  file.Write();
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
