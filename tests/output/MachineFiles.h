// Reads HPGL, DXF and G-code as a machine would.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "ScratchFolder.h"
#include "model/ZelkMath.h"

namespace output {

using Strokes = std::vector<TNodeSimpleArr>;

// The strokes that hp2xx draws, in millimetres. It moves its picture to the origin, so a dot is
// added there.
inline Strokes DrawnByHp2xx(const std::string& plot) {
  ScratchFolder::Write("C:/Zelk/read.plt", plot + "PU0,0;PD1,0;PU;");
  const std::string folder = ProductPath("C:/Zelk").string();
  const std::string command = "cd '" + folder + "' && hp2xx -q -t -m hpgl -f drawn.plt read.plt";
  EXPECT_EQ(std::system(command.c_str()), 0);
  Strokes strokes;
  std::ifstream drawn(folder + "/drawn.plt");
  for (std::string line; std::getline(drawn, line, ';');) {
    char pen = 0;
    TNodeSimple point;
    if (std::sscanf(line.c_str(), "P%c%lf,%lf", &pen, &point.X, &point.Y) != 3) continue;
    point = point * (1.0 / 40);
    // It writes a long stroke in pieces.
    if (pen == 'U' && (strokes.empty() || strokes.back().back() != point)) strokes.emplace_back();
    strokes.back().push_back(point);
  }
  if (!strokes.empty()) strokes.pop_back();
  return strokes;
}

// The polylines of a DXF file as points, with some on every arc.
inline Strokes ReadDxf(const std::string& file, double unit) {
  Strokes lines;
  std::istringstream groups(file);
  double x = 0, bulge = 0;
  for (std::string code, value; groups >> code >> value;) {
    if (value == "POLYLINE") lines.emplace_back();
    if (code == "10") x = std::stod(value) * unit;
    if (code == "42") bulge = std::stod(value);
    if (code != "20") continue;
    const TNodeSimple end{x, std::stod(value) * unit};
    if (!lines.back().empty() && bulge != 0) {
      const TNodeSimple start = lines.back().back();
      const TNodeSimple centre =
          Between(start, end, 0.5) + LeftOf(end - start) * ((1 - bulge * bulge) / (4 * bulge));
      const double sweep = 4 * std::atan(bulge), pieces = 10 + std::ceil(std::abs(sweep) * 100);
      for (int i = 1; i < pieces; ++i)
        lines.back().push_back(RotatePoint(centre, start, sweep * i / pieces));
    }
    lines.back().push_back(end);
    bulge = 0;
  }
  return lines;
}

struct Move {
  TNodeSimple from, to;
  double fromZ, toZ;
  bool rapid;
  double feed = 0;  // that in force
  bool InMaterial() const { return std::min(fromZ, toZ) < 0; }
};

// What a machine does with the program.
inline std::vector<Move> ReadGCode(const std::string& program) {
  std::vector<Move> moves;
  Move move{{}, {}, 50, 50, true};
  std::istringstream lines(program);
  for (std::string line; std::getline(lines, line);) {
    std::istringstream words(line);
    for (std::string word; words >> word;) {
      if (word == "G0" || word == "G1") move.rapid = word == "G0";
      if (word[0] == 'X') move.to.X = std::stod(word.substr(1));
      if (word[0] == 'Y') move.to.Y = std::stod(word.substr(1));
      if (word[0] == 'Z') move.toZ = std::stod(word.substr(1));
      if (word[0] == 'F') move.feed = std::stod(word.substr(1));
    }
    if (move.from != move.to || move.fromZ != move.toZ) moves.push_back(move);
    move.from = move.to;
    move.fromZ = move.toZ;
  }
  return moves;
}

}  // namespace output
