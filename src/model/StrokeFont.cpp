// The built-in font of single strokes, which a pen or a knife can follow.
#include <algorithm>
#include <array>

#include "model/ShapesClass.h"

namespace {

// AddPathText divides the wanted size by this, so a size of 18 gives a scale of 2 and a stroke
// that ends at y 9 ends 18 above the bottom of the text.
constexpr double kCapitalHeight = 9;  // in grid units

// A stroke is a row of grid points, each written as a digit for x and a digit for y. The y may have
// a minus sign.
struct Glyph {
  char character;
  // From the left edge of this character to that of the next, in grid units. The space between the
  // two is part of it: 'H' is drawn from x 1 to 6 and advances by 7.
  int advance;
  // Entries that a glyph does not need stay empty and give no points.
  std::array<std::string_view, 3> strokes;
};

// The strokes of a glyph are separate lines. 'A' has one through (1,0), (1,6), (3,9), (6,9) and
// (6,0), and a bar from (1,4) to (6,4). A single digit limits x to 0 to 9 and y to -9 to 9.
constexpr Glyph kGlyphs[] = {
    {'0', 7, {"201118295968615020"}},
    {'1', 5, {"163930"}},
    {'2', 7, {"1718295968651060"}},
    {'3', 7, {"17182959686645646150201112"}},
    {'4', 7, {"391262", "5055"}},
    {'5', 7, {"12112050616455151969"}},
    {'6', 7, {"685929181120506164552514"}},
    {'7', 7, {"20691918"}},
    {'8', 7, {"25556461502011142516182959686655"}},
    {'9', 7, {"112050616859291815245465"}},
    {'A', 7, {"1016396960", "1464"}},
    {'B', 7, {"1555646150101959686655"}},
    {'C', 7, {"6150201118295968"}},
    {'D', 7, {"10195968615010"}},
    {'E', 7, {"60101969", "1555"}},
    {'F', 7, {"101969", "1555"}},
    {'G', 7, {"68592918112050616343"}},
    {'H', 7, {"1019", "6069", "1565"}},
    {'I', 6, {"1050", "1959", "3039"}},
    {'J', 7, {"2969", "1120304149"}},
    {'K', 6, {"1019", "501559"}},
    {'L', 6, {"191050"}},
    {'M', 8, {"1019457970"}},
    {'N', 7, {"10196069"}},
    {'O', 7, {"201118295968615020"}},
    {'P', 7, {"10195968655414"}},
    {'Q', 7, {"201118295968615020", "4260"}},
    {'R', 7, {"10195968655414", "4460"}},
    {'S', 7, {"685929181625556461502011"}},
    {'T', 6, {"1959", "3039"}},
    {'U', 7, {"191120506169"}},
    {'V', 6, {"193059"}},
    {'W', 8, {"1930445079"}},
    {'X', 6, {"1059", "1950"}},
    {'Y', 6, {"193459", "3034"}},
    {'Z', 7, {"19691060"}},
    {'a', 6, {"1526465550", "5140201113244453"}},
    {'b', 6, {"1910", "1120405155462615"}},
    {'c', 6, {"5546261511204051"}},
    {'d', 6, {"5546261511204051", "5950"}},
    {'e', 6, {"13535546261511204051"}},
    {'f', 6, {"2028394958", "1636"}},
    {'g', 6, {"5546261511204051", "565-24-32-31-2"}},
    {'h', 6, {"1910", "1526465550"}},
    {'i', 5, {"1819", "1611203041"}},
    {'j', 5, {"4948", "474-13-22-21-1"}},
    {'k', 6, {"1910", "361450"}},
    {'l', 5, {"1911203041"}},
    {'m', 8, {"1610", "15263645", "404556667570"}},
    {'n', 6, {"1610", "1526465550"}},
    {'o', 6, {"112040515546261511"}},
    {'p', 6, {"1120405155462615161-2"}},
    {'q', 7, {"51402011152646555-26-1"}},
    {'r', 5, {"1610", "15263546"}},
    {'s', 6, {"554626151423435251402011"}},
    {'t', 6, {"2921304051", "1636"}},
    {'u', 6, {"1611204051", "5650"}},
    {'v', 6, {"163056"}},
    {'w', 8, {"1630435076"}},
    {'x', 6, {"1650", "1056"}},
    {'y', 6, {"1611204051", "565-24-32-31-2"}},
    {'z', 6, {"16561050"}},
    {'.', 3, {"1011"}},
    {'!', 3, {"1011", "1319"}},
    {' ', 5, {}},
    {',', 3, {"101-1"}},
    {'=', 6, {"1555", "1353"}},
    {'+', 6, {"1454", "3236"}},
    {'-', 6, {"1454"}},
    {'/', 6, {"1059"}},
    {'*', 6, {"1256", "1652"}},
    {'%', 8, {"1178", "171829394847362617", "414253637271605041"}},
};

// Reads "565-2" as (5,6) and (5,-2). An empty stroke gives an empty row, and a single character
// left at the end is passed over.
TNodeSimpleArr PointsOf(std::string_view stroke) {
  TNodeSimpleArr points;
  for (std::size_t i = 0; i + 1 < stroke.size(); i += 2) {
    const double x = stroke[i] - '0';
    const bool below = stroke[i + 1] == '-';
    // Steps over the sign, so that such a point takes three characters. A digit has to follow the
    // sign, since the loop has only made sure of one character after x.
    if (below) ++i;
    const double y = stroke[i + 1] - '0';
    points.push_back({x, below ? -y : y});
  }
  return points;
}

}  // namespace

void TZelkOneCurve::AddPathText(std::string_view text, double size, double left, double bottom) {
  const double scale = size / kCapitalHeight;
  for (const char character : text) {
    const Glyph* glyph = std::ranges::find(kGlyphs, character, &Glyph::character);
    // An unknown character takes no room either; the next one moves into its place. A space
    // therefore needs its own entry, with an advance but no strokes.
    if (glyph == std::end(kGlyphs)) continue;
    for (const std::string_view stroke : glyph->strokes) {
      TNodeSimpleArr points = PointsOf(stroke);
      // Scaling comes before the shift, so that the grid's origin lands on `left` and `bottom`.
      // Points with a negative y come to lie below `bottom`.
      for (TNodeSimple& point : points) point = TNodeSimple{left, bottom} + point * scale;
      AddPolyLineFromNodesArray(points);
    }
    left += glyph->advance * scale;
  }
}
