#include "output/export/Writers.h"

#include <map>
#include <set>

#include "base/Numbers.h"
#include "base/Parallel.h"
#include "base/Rounding.h"
#include "base/TextFile.h"
#include "base/Utf8.h"
#include "model/Color.h"

namespace output {

namespace {

std::string DotDecimal(double value) { return GeneralText(value, 15, '.'); }

// Numbers take most of the time, so the shapes are written on all cores.
template <class WritePath>
void AppendPaths(std::string& text, const TData& model, const WritePath& write) {
  std::vector<std::string> parts(model.Shape.size());
  ForAll(std::ssize(parts), [&](int i) {
    for (const TSubPath& path : model.Shape[i].Sbp) write(parts[i], model.Shape[i], path);
  });
  std::size_t size = text.size();
  for (const std::string& part : parts) size += part.size();
  text.reserve(size + size / 100);  // There is room for what ends the file.
  for (const std::string& part : parts) text += part;
}

// ---- DXF: a file of groups, each a line with its code and a line with its value.

struct DxfGroup {
  std::string_view code, value;
};

void Add(std::string& text, std::initializer_list<DxfGroup> groups) {
  for (const auto& [code, value] : groups)
    text.append(code).append(kLineEnd).append(value).append(kLineEnd);
}

// Readers refuse names with some signs, and empty ones. What the code page lacks becomes "?", which
// is one of those signs.
std::string AllowedName(const std::string& name) {
  constexpr std::string_view kBarred = "<>/\\\":;?*|=,'`";
  std::string allowed = Encode(name, Encoding::kCodePage);
  const auto isBarred = [&](char sign) {
    return static_cast<unsigned char>(sign) <= ' ' || kBarred.find(sign) != kBarred.npos;
  };
  std::ranges::replace_if(allowed, isBarred, '_');
  return allowed.empty() ? "_" : allowed;
}

using LayerNames = std::map<std::string, std::string>;  // in the file, by those in the drawing

// Names that become the same are numbered, and so are those that differ in letter case only. The
// names that can stay as they are get their turn first.
LayerNames NamesInFile(const TData& model) {
  LayerNames names;
  std::set<std::string> taken;
  for (const bool unchanged : {true, false}) {
    for (const TShape& shape : model.Shape) {
      if (names.contains(shape.LayerName)) continue;
      const std::string allowed = AllowedName(shape.LayerName);
      std::string name = allowed;
      const auto take = [&] { return taken.insert(FoldCase(DecodeText(name).text)).second; };
      if (unchanged) {
        if (allowed != Encode(shape.LayerName, Encoding::kCodePage) || !take()) continue;
      } else {
        for (int i = 2; !take(); ++i) name = allowed + "_" + std::to_string(i);
      }
      names[shape.LayerName] = name;
    }
  }
  return names;
}

void WriteLayerTable(std::string& text, const TData& model, const LayerNames& layers,
                     bool byLayer) {
  Add(text, {{"0", "SECTION"}, {"2", "TABLES"}, {"0", "TABLE"}, {"2", "LAYER"}});
  Add(text, {{"70", byLayer ? "3" : "1"}});  // Readers take this count as a hint only.
  const auto addLayer = [&](std::string_view name, std::string_view flags, std::string_view color) {
    Add(text, {{"0", "LAYER"}, {"2", name}, {"70", flags}, {"62", color}, {"6", "CONTINUOUS"}});
  };
  if (byLayer) {
    std::set<std::string> written;
    for (const TShape& shape : model.Shape) {
      const std::string& name = layers.at(shape.LayerName);
      if (written.insert(name).second) addLayer(name, "64", "7");
    }
  } else {
    addLayer("Zelk_DXF_layer", "0", "1");
  }
  Add(text, {{"0", "ENDTAB"}, {"0", "ENDSEC"}});
}

void WriteDxfVertex(std::string& text, TNodeSimple point, double bulge) {
  Add(text,
      {{"0", "VERTEX"}, {"8", "0"}, {"10", DotDecimal(point.X)}, {"20", DotDecimal(point.Y)}});
  if (bulge != 0) Add(text, {{"42", DotDecimal(bulge)}});
}

void WritePolyline(std::string& text, std::string_view layer, const TSubPath& path,
                   const ExportSettings& settings) {
  Add(text, {{"0", "POLYLINE"}, {"8", layer}});
  if (settings.DxfWithColors) Add(text, {{"62", std::to_string(NearestAciColor(path.Color))}});
  Add(text, {{"66", "1"}, {"39", "0"}, {"70", path.Closed ? "1" : "0"}});
  for (const TOneArcLine& element : path.ArcLine) WriteDxfVertex(text, element.p1, element.b);
  if (!path.ArcLine.empty()) WriteDxfVertex(text, path.ArcLine.back().p2, 0);
  Add(text, {{"0", "SEQEND"}});
}

// A hue in steps of 15 degrees from red, at full brightness; no channel is darker than `darkest`.
Rgb HueOf(int step, int darkest) {
  const auto channel = [&](int peak) {
    const int away = std::min((step - peak + 24) % 24, (peak - step + 24) % 24);
    return darkest + (255 - darkest) * std::clamp(8 - away, 0, 4) / 4;
  };
  return {channel(0), channel(8), channel(16)};
}

std::vector<Rgb> AciPalette() {
  constexpr int kPale = 170;
  std::vector<Rgb> palette{{0, 0, 0},     {255, 0, 0},    {255, 255, 0}, {0, 255, 0},
                           {0, 255, 255}, {0, 0, 255},    {255, 0, 255}, {255, 255, 255},
                           {65, 65, 65},  {128, 128, 128}};
  for (int step = 0; step < 24; ++step) {
    for (const int brightness : {255, 189, 129, 104, 79}) {
      const auto dimmed = [&](int channel) {
        return channel == kPale ? (2 * brightness + 1) / 3 : channel * brightness / 255;
      };
      for (const Rgb hue : {HueOf(step, 0), HueOf(step, kPale)})
        palette.push_back({dimmed(hue.red), dimmed(hue.green), dimmed(hue.blue)});
    }
  }
  for (const int grey : {51, 80, 105, 130, 190, 255}) palette.push_back({grey, grey, grey});
  return palette;
}

// ---- HPGL

constexpr double kPlotterUnits = 40;  // in a millimetre

std::string PlotterPoint(TNodeSimple point) {
  return std::to_string(Trunc(point.X * kPlotterUnits)) + "," +
         std::to_string(Trunc(point.Y * kPlotterUnits));
}

// The centre of an almost straight arc lies beyond the numbers that a plotter can read. Of an arc
// below one degree it would draw the chord anyway.
std::string HpglCommand(const TOneArcLine& element) {
  constexpr double kFarthestCentre = (1 << 23) / kPlotterUnits;
  const double degrees = Degrees(element.da);
  const bool flat = std::abs(degrees) < 1 && Distance({}, element.c) > kFarthestCentre;
  if (element.b == 0 || flat) return "PD " + PlotterPoint(element.p2) + ";";
  return "AA " + PlotterPoint(element.c) + "," + DotDecimal(degrees) + ",1;";
}

}  // namespace

// The weights are those with which the eye sees the brightness of the channels.
int NearestAciColor(int packed) {
  static const std::vector<Rgb> palette = AciPalette();
  const Rgb color = UnpackColor(packed);
  const auto difference = [&](Rgb other) {
    const int red = other.red - color.red, green = other.green - color.green;
    const int blue = other.blue - color.blue;
    return 30 * red * red + 59 * green * green + 11 * blue * blue;
  };
  return static_cast<int>(std::ranges::min_element(palette, {}, difference) - palette.begin());
}

std::string DxfText(const TData& model, const ExportSettings& settings) {
  std::string text;
  Add(text, {{"0", "SECTION"}, {"2", "HEADER"}, {"9", "$ACADVER"}, {"1", "AC1009"}});
  Add(text, {{"9", "$INSUNITS"}, {"70", settings.InInches() ? "1" : "4"}, {"0", "ENDSEC"}});
  const LayerNames layers = NamesInFile(model);
  WriteLayerTable(text, model, layers, settings.DxfByLayer);
  Add(text, {{"0", "SECTION"}, {"2", "ENTITIES"}});
  AppendPaths(text, model, [&](std::string& part, const TShape& shape, const TSubPath& path) {
    WritePolyline(part, settings.DxfByLayer ? layers.at(shape.LayerName) : "0", path, settings);
  });
  Add(text, {{"0", "ENDSEC"}, {"0", "EOF"}});
  return text;
}

std::string HpglText(const TData& model) {
  std::string text = "IN;" + std::string(kLineEnd);
  AppendPaths(text, model, [](std::string& part, const TShape&, const TSubPath& path) {
    if (path.ArcLine.empty()) return;
    const auto line = [&](const std::string& commands) { part.append(commands).append(kLineEnd); };
    line("PU " + PlotterPoint(path.ArcLine.front().p1) + ";PD;");
    for (const TOneArcLine& element : path.ArcLine) line(HpglCommand(element));
    line("PD " + PlotterPoint(path.ArcLine.back().p2) + ";PU;");
  });
  return text;
}

}  // namespace output
