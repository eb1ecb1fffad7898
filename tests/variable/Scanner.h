// Reads codes off the drawing with programs that know nothing of our encoder.
#pragma once

#include <string>

#include "base/Paths.h"
#include "base/SafeFile.h"
#include "host/IVGDocument.h"

namespace variable {

// What the shape says to a scanner, which sees it on a white sheet.
inline std::string Scanned(const IVGShape& code, bool dataMatrix = false) {
  constexpr double kBorder = 4, kPixels = 900;
  const TRectDbl box = code.Box();
  const IVGShape sheet = code.Layer().CreateRectangle(box.Left - kBorder, box.Bottom - kBorder,
                                                      box.Right + kBorder, box.Top + kBorder);
  sheet.Outline().Remove();
  IVGShapeRange({code, sheet}).Select();
  const double ratio = sheet.Box().Height() / sheet.Box().Width();
  const std::string picture = ProductPath("C:/Zelk/scan.bmp"), text = picture + ".txt";
  ActiveDocument().ExportSelection(picture, VGFilter::Bmp, kPixels,
                                   static_cast<int>(kPixels * ratio));
  sheet.Delete();
  const std::string scanner =
      dataMatrix ? "dmtxread -N1 -n" : "zbarimg -q --raw --nodbus -Supca.enable -Supce.enable";
  if (std::system((scanner + " '" + picture + "' >'" + text + "'").c_str()) != 0) return "no code";
  std::string read = ReadWholeFile(text);
  read.pop_back();
  return read;
}

}  // namespace variable
