// The shop's materials and services, with their prices and the colours that choose them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "costing/Common.h"

namespace costing {

inline constexpr std::string_view kCatalogFolder = "C:/Zelk/Zelk/ini/TCost2019Fm";

struct TSizeSimple {  // millimetres
  double W = 0;
  double H = 0;
  friend bool operator==(const TSizeSimple&, const TSizeSimple&) = default;
};

enum class ColorSource { kFill, kOutline };
enum class ServiceMeasure { kBoundbox, kArea, kPerimeter };

// Prices are per metre or inch, running or square. The colour -1 chooses shapes that have none.
struct TMaterial {
  int mIndex = 0;  // It is only stored: shapes know entries by their position.
  std::string mName = {};
  double mPrice = 0;
  int mColor = -1;
  ColorSource mTakeColorFrom = ColorSource::kFill;
  MaterialMeasure mCalculateAs = MaterialMeasure::kRunning;
  TSizeSimple mMarkIfBigger = {};  // A side of 0 has no limit.
  TSizeSimple mMinimumSize = {};
  TSizeSimple mAddToEachDim = {};
  friend bool operator==(const TMaterial&, const TMaterial&) = default;
};

struct TService {
  int sIndex = 0;
  std::string sName = {};
  double sPrice = 0;
  int sColor = -1;
  ColorSource sTakeColorFrom = ColorSource::kFill;
  ServiceMeasure sCalculateAs = ServiceMeasure::kBoundbox;
  TSizeSimple sAddToEachDim = {};
  bool sTakeTime = false;  // The cutting time is charged where it comes to more.
  double sTimeCost = 1;    // per hour
  double sEachPathCost = 0;
  friend bool operator==(const TService&, const TService&) = default;
};

template <class Entry>  // what a file held when it was read; nothing when that failed
using StoredList = std::optional<std::vector<Entry>>;

class TCatalog {
 public:
  // Neither list is ever empty.
  std::vector<TMaterial> FMaterials{{.mName = "default", .mPrice = 1}};
  std::vector<TService> FServices{{.sName = "default", .sPrice = 1}};

  // A position outside the list gives its first entry.
  const TMaterial& GetMaterial(int index) const;
  const TService& GetService(int index) const;

  // A list that has no file yet comes from the price lists. The user is told of a file that can't
  // be read, whose list is never saved over it, and of one without any entry. Both give the
  // built-in entry.
  void LoadFromFile(std::string_view folder);
  // A list that was not changed leaves its file alone. The user is told of a file that can't be
  // written, which stays as it was.
  void SaveToFile(std::string_view folder) const;

  friend bool operator==(const TCatalog&, const TCatalog&) = default;

 private:
  StoredList<TMaterial> materialsRead_{std::in_place};
  StoredList<TService> servicesRead_{std::in_place};
};

// These append an entry for black shapes that is named by its place and costs nothing yet.
void AddNewEntry(std::vector<TMaterial>& materials);
void AddNewEntry(std::vector<TService>& services);

}  // namespace costing
