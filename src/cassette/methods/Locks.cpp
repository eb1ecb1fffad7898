#include "cassette/methods/Locks.h"

#include <numbers>

namespace cassette {
namespace {

constexpr const char* kLocksRefused = "Cannot create locks with this parameters.";

// Seven cubics: a round head of diameter 1 on a neck. The unit is a third of the flange's width.
constexpr TNodeSimple LockProfile[] = {
    {-0.5304, 0},      {-0.4664, 0},      {-0.4024, 0.0244}, {-0.3536, 0.0732}, {-0.256, 0.1709},
    {-0.256, 0.3291},  {-0.3536, 0.4268}, {-0.5488, 0.6221}, {-0.5488, 0.9388}, {-0.3536, 1.134},
    {-0.1584, 1.3292}, {0.1584, 1.3292},  {0.3536, 1.134},   {0.5488, 0.9388},  {0.5488, 0.6221},
    {0.3536, 0.4268},  {0.256, 0.3291},   {0.256, 0.1709},   {0.3536, 0.0732},  {0.4024, 0.0244},
    {0.4664, 0},       {0.5304, 0}};
constexpr double kPlaceOnEdge = 0.6;  // of its length, from the inner end

bool SecondPassTakesLocks(const CassetteParameters& p) {
  const bool equal = p.ZL == p.ZR && p.ZL == p.ZT && p.ZL == p.ZB;
  return equal && p.ZL > 0 && std::min(p.PW, p.PH) > 2 * p.HalfAngleTan * p.ZL;
}

// A top flap that is shortened too much ends before its knob does.
bool FlapsReachLocks(const CassetteParameters& p) {
  const double foot = LockProfile[0].X / 3 / std::numbers::sqrt2;
  return p.MethodIndex != Method::kMounts || p.NTY <= (1 - kPlaceOnEdge + foot) * p.PT;
}

}  // namespace

void MakeLockPath(Pattern& pattern, Pass pass) {
  CassetteParameters& p = pattern.Parameters;
  // Flanges wider than the face are refused also when no lock is wanted: their mitres would cross.
  if (p.PL + p.PR > p.PW || p.PB + p.PT > p.PH) return pattern.AddRefusal(kLocksRefused);
  bool& wanted = pass == Pass::kFirst ? p.D1Locks : p.D2Locks;
  if (!wanted) return;
  const bool room = pass == Pass::kFirst ? FlapsReachLocks(p) : SecondPassTakesLocks(p);
  wanted = p.FirstPassIsEqual() && room;
  if (!wanted) return pattern.AddRefusal(kLocksRefused);

  const double flange = pass == Pass::kFirst ? p.PL : p.ZL;
  if (flange == 0) return;
  TZelkOneCurve profile;
  profile.AddPathFromNodesArray(LockProfile, flange / 3);
  pattern.CornerLock = {profile.Path.front(), kPlaceOnEdge * flange * std::numbers::sqrt2};
}

}  // namespace cassette
