// How a folded sheet is drawn. Costing knows the sheet from the other lines on it by these.
#pragma once

namespace cassette {

// The router tells its tools apart by colour.
inline constexpr int kCutColor = 0x000000;
inline constexpr int kFoldColor = 0x0000FF;   // red
inline constexpr int kThirdColor = 0x00FF00;  // green: a third tool, and the legend
inline constexpr double kLineWidth = 0.003;   // mm

}  // namespace cassette
