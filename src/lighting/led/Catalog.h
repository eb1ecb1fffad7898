// The user's own list of LED modules, and the names by which shapes in a drawing refer to it.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lighting {

inline constexpr int kLedTool = 11;

enum LEDType : int { kRectangleModule, kSingleDiode };

// A file may hold any number as colour, type or count of diodes. The entry keeps it as it was read.
struct TSingleLED {
  int ID = 0;
  std::string Name = {};
  double Width = 10;
  double Height = 10;
  int Cn = 1;     // diodes in a line
  int Rn = 1;     // lines of diodes
  int Color = 1;  // an index of LEDColors
  double Power = 0;
  LEDType type_ = kRectangleModule;
  double Diameter = 5;  // of each diode
  double Price = 0;

  friend bool operator==(const TSingleLED&, const TSingleLED&) = default;
};
inline constexpr int kMostDiodesInLine = 10;

struct TLedList {
  std::vector<TSingleLED> Item = {};
  int MaxID = 0;            // the highest that was read or handed out; deleting never lowers it
  bool ListLoaded = false;  // Without it the file is never overwritten.
};

// The colours are packed. The code 0 is that of the filter "All".
inline constexpr std::array LEDColors{0x000000, 0xFFFFFF, 0x0000FF, 0x00FF00,
                                      0xFF0000, 0x00FFFF, 0x0080FF, 0xA0A0A0};
inline constexpr int kWhiteLED = LEDColors[1];
int ColorOfLED(const TSingleLED& entry);  // white for a code that is no colour

// These throw std::runtime_error with a sentence for the user, and then leave the file as it was.
void LoadLEDCatalog(TLedList& list);
// `opened` is what was loaded. A list that still equals it leaves the file alone.
void SaveLEDCatalog(const TLedList& list, const std::vector<TSingleLED>& opened);

// The indexes of the entries of one colour; for the code 0, of all.
std::vector<int> FilterLEDCatalog(const TLedList& list, int color);
// The new entry is a copy of the model; without one, a usual module that passes the colour filter.
void AddLEDEntry(TLedList& list, std::optional<int> model, int color);

std::string LEDShapeName(int id);  // "LED-001A00" for 26
bool IsLEDName(std::string_view name);
int LEDIDFromShapeName(std::string_view name);                           // -1: none
int LEDIndexOfID(const TLedList& list, int id);                          // -1: none
int LEDIndexFromShapeName(const TLedList& list, std::string_view name);  // -1: none

}  // namespace lighting
