// Prepares corners for cutting and routing: leads, loops, dog-bones, reliefs and fillets.
#pragma once

#include <array>

#include "base/Progress.h"

namespace cad {

enum class CornerFeature { kLeads, kLoops, kDogBones, kKerf, kFilletInner, kFilletOuter };
inline constexpr int kCornerFeatures = 6;

enum class LeadEnds { kBoth, kIn, kOut };
enum class LeadType { kArc, kLine };

struct CornerFeatureSettings {
  // Each kind of corner feature keeps its own set of these values.
  struct Own {
    double size = 1;       // the length of a lead or loop, a cut's diameter, a fillet's radius
    double leastTurn = 5;  // degrees; only a path that turns by more has a corner
    bool closeLeaf = false;
  };

  CornerFeature feature = CornerFeature::kLeads;
  std::array<Own, kCornerFeatures> own = {};
  LeadEnds leadEnds = LeadEnds::kBoth;
  LeadType leadType = LeadType::kArc;
  double leadAngle = 0;       // degrees by which straight leads are spread
  bool reverseLeads = false;  // The leads lie in the material.
  bool extendBones = false;   // Dog-bones are slots, so that the cutter gets into narrow corners.
  bool leaveOriginal = false;

  const Own& Chosen() const { return own[static_cast<std::size_t>(feature)]; }
};

// Changes the selected shapes, or copies beside them, in one undo step.
void ApplyCornerFeatures(const CornerFeatureSettings& settings, Progress& progress);

}  // namespace cad
