#include "costing/catalog/Catalog.h"

#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/Translate.h"
#include "costing/PriceList.h"

namespace costing {

namespace {

namespace fs = std::filesystem;

// These name every stored field once, for reading and for writing.
void ForFields(TMaterial& material, const auto& visit) {
  visit("mIndex", material.mIndex);
  visit("mName", material.mName);
  visit("mPrice", material.mPrice);
  visit("mColor", material.mColor);
  visit("mTakeColorFrom", material.mTakeColorFrom);
  visit("mCalculateAs", material.mCalculateAs);
  visit("mMarkIfBiggerW", material.mMarkIfBigger.W);
  visit("mMarkIfBiggerH", material.mMarkIfBigger.H);
  visit("mMinimumSizeW", material.mMinimumSize.W);
  visit("mMinimumSizeH", material.mMinimumSize.H);
  visit("mAddToEachDimW", material.mAddToEachDim.W);
  visit("mAddToEachDimH", material.mAddToEachDim.H);
}

void ForFields(TService& service, const auto& visit) {
  visit("sIndex", service.sIndex);
  visit("sName", service.sName);
  visit("sPrice", service.sPrice);
  visit("sColor", service.sColor);
  visit("sTakeColorFrom", service.sTakeColorFrom);
  visit("sCalculateAs", service.sCalculateAs);
  visit("sAddToEachDimW", service.sAddToEachDim.W);
  visit("sAddToEachDimH", service.sAddToEachDim.H);
  visit("sTakeTime", service.sTakeTime);
  visit("sTimeCost", service.sTimeCost);
  visit("sEachPathCost", service.sEachPathCost);
}

int& IndexOf(TMaterial& material) { return material.mIndex; }
int& IndexOf(TService& service) { return service.sIndex; }

void ReadField(const std::string& text, std::string& field) { field = text; }
void ReadField(const std::string& text, double& field) { field = ReadNumber(text).value_or(field); }
template <class Whole>
void ReadField(const std::string& text, Whole& field) {
  if (const auto number = ReadInteger(text)) field = static_cast<Whole>(*number);
}

std::string FieldText(std::string field, char) {
  std::ranges::replace_if(
      field, [](char letter) { return letter == '\r' || letter == '\n'; }, ' ');
  return field;
}
std::string FieldText(double field, char separator) { return GeneralText(field, 15, separator); }
template <class Whole>
std::string FieldText(Whole field, char) {
  return std::to_string(static_cast<int>(field));
}

template <class Entry>
std::vector<Entry> ReadEntries(const fs::path& file) {
  const IniFile ini = IniFile::Read(file);
  std::vector<Entry> entries;
  for (const std::string& section : ini.Sections()) {
    Entry entry{0, std::to_string(entries.size())};
    ForFields(entry, [&](const char* key, auto& field) {
      if (const auto text = ini.Get(section, key)) ReadField(*text, field);
    });
    entries.push_back(std::move(entry));
  }
  return entries;
}

template <class Entry>
std::string TextOf(std::vector<Entry> entries, char separator) {
  std::string text;
  for (std::size_t position = 0; position < entries.size(); ++position) {
    text += "[" + std::to_string(position) + "]\r\n";
    ForFields(entries[position], [&](const std::string& key, const auto& field) {
      text += key + "=" + FieldText(field, separator) + "\r\n";
    });
  }
  return text;
}

template <class Entry>  // in the numbers of any locale
bool HoldsExactly(const std::string& text, const std::vector<Entry>& entries) {
  return text == TextOf(entries, '.') || text == TextOf(entries, ',');
}

// Imported entries choose black shapes.
void Import(const PriceEntry& line, std::vector<TMaterial>& materials) {
  materials.push_back({.mName = line.name, .mPrice = line.price.value_or(0), .mColor = 0});
}
void Import(const PriceEntry& line, std::vector<TService>& services) {
  services.push_back(
      {.sName = line.name, .sPrice = line.price.value_or(0), .sColor = 0, .sTimeCost = 0});
}

// Returns false after telling the user of an error.
bool Attempt(const std::function<void()>& work) {
  try {
    work();
    return true;
  } catch (const std::runtime_error& error) {
    ShowError(error.what());
    return false;
  }
}

template <class Entry>
void LoadList(const fs::path& file, std::string_view priceList, std::vector<Entry>& entries) {
  std::vector<Entry> read = ReadEntries<Entry>(file);
  if (!fs::exists(file)) {
    for (const PriceEntry& line : PriceEntries(ReadPriceList(priceList))) Import(line, read);
  }
  int position = 0;
  for (Entry& entry : read) IndexOf(entry) = position++;
  if (!read.empty()) entries = std::move(read);
}

void KeepCopy(const fs::path& file) {
  const std::string bytes = ReadWholeFile(file);
  for (int number = 1;; ++number) {
    const fs::path copy = file.string() + "." + std::to_string(number) + ".bak";
    if (!fs::exists(copy)) return WriteFileSafely(copy, bytes);
    if (ReadWholeFile(copy) == bytes) return;
  }
}

template <class Entry>
void SaveList(const fs::path& file, bool wasRead, const std::vector<Entry>& entries) {
  if (!wasRead)
    throw std::runtime_error(TranslateText("The file can't be written:") + " " + file.string());
  const TextFile old = fs::exists(file) ? ReadTextFile(file) : TextFile();
  if (HoldsExactly(old.text, entries))
    return;  // A protected file is no fault until it must change.
  if (!HoldsExactly(old.text, ReadEntries<Entry>(file))) KeepCopy(file);
  WriteFileSafely(file, EncodeUndamaged(TextOf(entries, DecimalSeparator()), old.encoding));
}

template <class Entry>
void AppendNew(std::vector<Entry>& entries) {
  int index = 0;
  for (Entry& entry : entries) index = std::max(index, IndexOf(entry) + 1);
  entries.push_back({index, std::to_string(entries.size() + 1), 0, 0});
}

template <class Entry>
const Entry& EntryAt(const std::vector<Entry>& entries, int index) {
  return entries[index >= 0 && index < std::ssize(entries) ? static_cast<std::size_t>(index) : 0];
}

fs::path MaterialsIn(std::string_view folder) {
  return ProductPath(std::string(folder) + "/materials.ini");
}
fs::path ServicesIn(std::string_view folder) {
  return ProductPath(std::string(folder) + "/services.ini");
}

}  // namespace

const TMaterial& TCatalog::GetMaterial(int index) const { return EntryAt(FMaterials, index); }
const TService& TCatalog::GetService(int index) const { return EntryAt(FServices, index); }

void TCatalog::LoadFromFile(std::string_view folder) {
  *this = {};
  materialsRead_ = Attempt([&] { LoadList(MaterialsIn(folder), kMaterialList, FMaterials); });
  servicesRead_ = Attempt([&] { LoadList(ServicesIn(folder), kServiceList, FServices); });
}

void TCatalog::SaveToFile(std::string_view folder) const {
  Attempt([&] { SaveList(MaterialsIn(folder), materialsRead_, FMaterials); });
  Attempt([&] { SaveList(ServicesIn(folder), servicesRead_, FServices); });
}

void AddNewEntry(std::vector<TMaterial>& materials) { AppendNew(materials); }
void AddNewEntry(std::vector<TService>& services) { AppendNew(services); }

}  // namespace costing
