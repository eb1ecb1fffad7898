// Rounding and cutting the corners of a curve. Ends of open paths and smooth nodes are no corners
// and are passed over, and so are corners whose cut doesn't fit beside that of their neighbour.
// When some cuts don't fit and none does, these functions throw HostError.
#pragma once

#include <cstdint>
#include <span>

#include "curves/CurveData.h"

void FilletNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double radius);
void ScallopNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double radius);
void ChamferNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double arriving,
                  double leaving);
