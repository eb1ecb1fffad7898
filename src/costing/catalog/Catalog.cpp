#include "costing/catalog/Catalog.h"

#include "base/CatalogFile.h"
#include "base/Message.h"
#include "base/Paths.h"
#include "base/Translate.h"
#include "costing/PriceList.h"

namespace costing {

static void ForFields(TMaterial& material, const auto& visit) {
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

static void ForFields(TService& service, const auto& visit) {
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

namespace {

namespace fs = std::filesystem;

int& IndexOf(TMaterial& material) { return material.mIndex; }
int& IndexOf(TService& service) { return service.sIndex; }

// Imported entries choose black shapes.
void Import(const PriceEntry& line, std::vector<TMaterial>& materials) {
  materials.push_back({.mName = line.name, .mPrice = line.price.value_or(0), .mColor = 0});
}
void Import(const PriceEntry& line, std::vector<TService>& services) {
  services.push_back(
      {.sName = line.name, .sPrice = line.price.value_or(0), .sColor = 0, .sTimeCost = 0});
}

void Attempt(const std::function<void()>& work) {
  try {
    work();
  } catch (const std::runtime_error& error) {
    ShowError(error.what());
  }
}

template <class Entry>
std::vector<Entry> ReadEntries(const fs::path& file) {
  return ReadCatalog<Entry>(file, [](const std::vector<Entry>& before, const auto&) {
    return Entry{0, std::to_string(before.size())};
  });
}

// A list that was stored empty, or is damaged, holds the built-in entry.
template <class Entry>
std::vector<Entry> InUse(std::vector<Entry> read, const std::vector<Entry>& builtIn) {
  int position = 0;
  for (Entry& entry : read) IndexOf(entry) = position++;
  return read.empty() ? builtIn : read;
}

template <class Entry>
void LoadList(const fs::path& file, std::string_view priceList, StoredList<Entry>& stored,
              std::vector<Entry>& entries) {
  stored.reset();
  const std::vector<Entry> read = ReadEntries<Entry>(file);
  std::vector<Entry> list = read;
  if (!fs::exists(file)) {
    for (const PriceEntry& line : PriceEntries(ReadPriceList(priceList))) Import(line, list);
  }
  entries = InUse(std::move(list), entries);
  stored = read;
  if (HoldsNoEntries(file))
    ShowError(TranslateText("This file holds no prices. Enter them anew, or mend the file:") + " " +
              file.string());
}

template <class Entry>
void SaveList(const fs::path& file, const StoredList<Entry>& stored,
              const std::vector<Entry>& entries, const std::vector<Entry>& builtIn) {
  if (!stored)
    throw std::runtime_error(TranslateText("The file can't be written:") + " " + file.string());
  if (!fs::exists(file) || entries != InUse(*stored, builtIn)) WriteCatalog(file, entries, *stored);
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
  Attempt([&] { LoadList(MaterialsIn(folder), kMaterialList, materialsRead_, FMaterials); });
  Attempt([&] { LoadList(ServicesIn(folder), kServiceList, servicesRead_, FServices); });
}

void TCatalog::SaveToFile(std::string_view folder) const {
  const TCatalog builtIn;
  Attempt([&] { SaveList(MaterialsIn(folder), materialsRead_, FMaterials, builtIn.FMaterials); });
  Attempt([&] { SaveList(ServicesIn(folder), servicesRead_, FServices, builtIn.FServices); });
}

void AddNewEntry(std::vector<TMaterial>& materials) { AppendNew(materials); }
void AddNewEntry(std::vector<TService>& services) { AppendNew(services); }

}  // namespace costing
