// Rounding and cutting the corners of a curve. Corners that can't be done are passed over: ends of
// open paths, smooth nodes, nodes whose cut doesn't fit beside that of their neighbour. If none of
// the given nodes could be done, HostError.
#pragma once

#include <cstdint>
#include <span>

#include "host/CurveData.h"

void FilletNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double radius);
void ScallopNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double radius);
void ChamferNodes(CurveData& curve, std::span<const std::uint32_t> nodes, double arriving,
                  double leaving);
