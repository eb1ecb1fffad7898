// The bytes of the two kinds of file, from a model whose arcs are fitted.
#pragma once

#include <string>

#include "output/export/DxfModel.h"

namespace output {

std::string DxfText(const TData& model, const ExportSettings& settings);  // release 12
std::string HpglText(const TData& model);

int NearestAciColor(int packed);  // the number of the DXF colour that looks most like it

}  // namespace output
