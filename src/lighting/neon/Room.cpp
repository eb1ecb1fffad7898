#include "lighting/neon/Room.h"

#include <algorithm>
#include <map>

#include "curves/IndexedPath.h"
#include "curves/ModelData.h"

namespace lighting {

namespace {

constexpr double kTouching = 0.01;  // mm

// The outlines of a word, which may be one curve. Each has its holes and the tubes in it.
class Outlines {
 public:
  explicit Outlines(const CurveData& letter) : curve_(letter), model_(ModelOf(letter)) {}

  // The number of the innermost one round the place.
  std::size_t At(TNodeSimple place) const {
    std::size_t found = curve_.Paths().size();
    double least = kNothing;
    for (const std::size_t i : curve_.PathsNear({place.X, place.Y, place.X, place.Y})) {
      const IndexedPath& path = curve_.Paths()[i];
      const double size = path.Box().Width() + path.Box().Height();
      if (model_.Path[i].Type_ != 1 || size >= least ||
          path.PlaceOf(place, kTouching) == VGPlace::Outside)
        continue;
      found = i;
      least = size;
    }
    return found;
  }

 private:
  IndexedCurve curve_;
  TZelkOneCurve model_;
};

struct Tubes {
  CurveRef curve;
  IndexedCurve index = IndexedCurve(*curve);
  double reach = 0;  // between the middles of two tubes that touch
};

// Which part of the line lies where one of the tubes is.
double HiddenShare(const CurvePath& line, const std::vector<Tubes>& drawn) {
  constexpr int kPlaces = 20;
  const double length = LengthOf(line);
  int hidden = 0;
  for (int i = 0; i < kPlaces; ++i) {
    const TNodeSimple place = PlaceAt(line, (i + 0.5) / kPlaces * length).point;
    hidden += std::ranges::any_of(drawn, [&](const Tubes& tubes) {
      const TRectDbl near{place.X - tubes.reach, place.Y + tubes.reach, place.X + tubes.reach,
                          place.Y - tubes.reach};
      return std::ranges::any_of(tubes.index.PathsNear(near), [&](std::size_t path) {
        return tubes.index.Paths()[path].NearestPlace(place, tubes.reach).has_value();
      });
    });
  }
  return static_cast<double>(hidden) / kPlaces;
}

struct Line {
  double length, hiddenShare;
};

// The lines of one outline stay or go together. One that lies under the new glass takes the others
// along, unless it is a scrap, such as the short end of a centre line.
bool HaveRoom(const std::vector<Line>& lines) {
  constexpr double kScrapShare = 0.1, kShortTube = 100;  // mm
  double length = 0, hidden = 0;
  for (const Line& line : lines) {
    length += line.length;
    hidden += line.length * line.hiddenShare;
  }
  const double longestScrap = std::min(kScrapShare * length, kShortTube);
  return hidden <= length / 2 && std::ranges::none_of(lines, [&](const Line& line) {
           return line.hiddenShare > 0.5 && line.length > longestScrap;
         });
}

}  // namespace

bool MakeRoom(LetterLights& earlier, const IVGShapeRange& drawn) {
  const IVGShape tube = earlier.shapes.Shape(1);
  const Outlines outlines(*earlier.letter.Curve().Data());
  std::vector<Tubes> glass;
  for (const IVGShape& shape : drawn) {
    glass.push_back({shape.Curve().Data()});
    glass.back().reach = (shape.Outline().Width() + tube.Outline().Width()) / 2 - kTouching;
  }
  const CurveRef lines = tube.Curve().Data();
  std::vector<std::size_t> outlineOf;
  std::map<std::size_t, std::vector<Line>> linesIn;
  for (const CurvePath& line : lines->paths) {
    outlineOf.push_back(outlines.At(line.nodes.front().position));
    linesIn[outlineOf.back()].push_back({LengthOf(line), HiddenShare(line, glass)});
  }
  std::map<std::size_t, bool> haveRoom;
  for (const auto& [outline, inIt] : linesIn) haveRoom[outline] = HaveRoom(inIt);
  CurveData rest;
  IVGShapeRange bars, hiddenBars;
  int bar = 0;
  for (std::size_t i = 0; i < lines->paths.size(); ++i) {
    const CurvePath& line = lines->paths[i];
    const bool stays = haveRoom[outlineOf[i]];
    if (stays) rest.paths.push_back(line);
    if (line.closed || earlier.bars.Count() == 0) continue;
    for (int end = 0; end < 2; ++end) (stays ? bars : hiddenBars).Add(earlier.bars.Shape(++bar));
  }
  if (rest.paths.size() == lines->paths.size()) return true;
  hiddenBars.Delete();
  earlier.bars = bars;
  if (rest.paths.empty())
    tube.Delete();
  else
    tube.SetCurve(IVGCurve::Create(rest));
  return !rest.paths.empty();
}

}  // namespace lighting
