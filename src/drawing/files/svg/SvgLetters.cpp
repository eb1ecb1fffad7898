#include "drawing/files/svg/SvgLetters.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <unordered_map>
#include <utility>

#include "curves/CurveEdit.h"
#include "curves/CurveMeasure.h"
#include "drawing/Outlines.h"

namespace {

// Returns the outline of letters as if they stood at the beginning of the line.
CurveData LookOf(const SetLine& line, const SetCluster& letters) {
  const auto paths = line.letters.paths.begin();
  return Mapped({{paths + static_cast<std::ptrdiff_t>(letters.firstPath),
                  paths + static_cast<std::ptrdiff_t>(letters.endPath)}},
                {1, 0, 0, 1, -letters.start, 0});
}

bool LookAlike(const CurveData& letters, const CurveData& others) {
  constexpr double kRounding = 1e-6;  // in sizes of the font
  const auto isSame = [](const CurveNode& a, const CurveNode& b) {
    return std::max({Distance(a.position, b.position), Distance(a.in, b.in),
                     Distance(a.out, b.out)}) < kRounding;
  };
  return std::ranges::equal(letters.paths, others.paths,
                            [&](const CurvePath& a, const CurvePath& b) {
                              return std::ranges::equal(a.nodes, b.nodes, isSame);
                            });
}

}  // namespace

std::vector<SvgLetter> LettersOf(const SvgTextPiece& piece) {
  TextSource font = TextSourceOf(piece, 1);
  const SetLine spaced = LineOfText(font, piece.text);
  font.spacing = font.wordSpacing = 0;
  const SetLine line = LineOfText(font, piece.text);
  const double size = piece.style.fontSize * piece.stretch;
  std::unordered_map<std::string, CurveData> alone;
  std::vector<SvgLetter> letters;
  SvgTextPiece letter = piece;
  letter.spacing = 0;
  for (std::size_t i = 0; i < line.clusters.size(); ++i) {
    const SetCluster& cluster = line.clusters[i];
    letter.text = piece.text.substr(cluster.first, cluster.end - cluster.first);
    letter.start.X = piece.start.X + spaced.clusters[i].start * size;
    const auto [own, isNew] = alone.try_emplace(letter.text);
    if (isNew) own->second = LineOfText(font, letter.text).letters;
    CurveData look = LookOf(line, cluster);
    const bool isSame = LookAlike(look, own->second);
    letter.look = isSame ? nullptr : std::make_shared<CurveData>(std::move(look));
    letters.push_back({letter, cluster.width * size});
  }
  return letters;
}

SvgTrack::SvgTrack(const CurveData& curve) {
  if (!IsWithinReach(curve)) return;
  for (const CurvePath& path : curve.paths) {
    for (int i = 0; i < path.SegmentCount(); ++i) {
      paths_.push_back(&path - curve.paths.data());
      segments_.push_back(SegmentOf(path, i));
      starts_.push_back(Length() + LengthOf(segments_.back()));
    }
  }
}

SvgTrack::Place SvgTrack::At(double distance) const {
  const auto next = std::ranges::upper_bound(starts_, distance) - starts_.begin();
  const std::size_t index = std::min(static_cast<std::size_t>(next), segments_.size()) - 1;
  return {index, ParameterAt(segments_[index], distance - starts_[index])};
}

// As in Inkscape, a letter lies along the line between the places of its two ends. Where there is
// no such line, it follows the path in its middle.
bool SvgTrack::Take(SvgLetter& letter, double offset) const {
  SvgTextPiece& piece = letter.piece;
  const double start = offset + piece.start.X, end = start + letter.width;
  const double middle = (start + end) / 2;
  if (!(middle >= 0 && middle < Length())) return false;
  const Place place = At(middle);
  const Bezier& segment = segments_[place.segment];
  TNodeSimple way = DirectionOf(segment, place.parameter);
  if (std::min(start, end) >= 0 && std::max(start, end) <= Length()) {
    const Place first = At(start), last = At(end);
    const TNodeSimple line = PointOf(segments_[last.segment], last.parameter) -
                             PointOf(segments_[first.segment], first.parameter);
    const double length = std::hypot(line.X, line.Y);
    if (length > 0 && paths_[first.segment] == paths_[last.segment]) way = line * (1 / length);
  }
  piece.start =
      PointOf(segment, place.parameter) - way * (letter.width / 2) + LeftOf(way) * piece.start.Y;
  piece.turn += std::atan2(way.Y, way.X);
  return true;
}
