/*
 * Turns chosen settings into sizes that a blank can be drawn from. ReadCassetteParameters works on
 * its own copy: it settles options that exclude each other, shrinks second passes that would meet,
 * and hands the result to Derive, which lays out the X and Y lines of the blank.
 * CassetteSampleParameters fills in a small example instead and ends with the same Derive. The
 * derived fields don't follow later changes, so whoever alters a width or DZA must do it before
 * that step.
 */
#include "cassette/methods/Parameters.h"

#include <algorithm>
#include <cmath>

namespace cassette {
namespace {

using enum Method;

constexpr double kSquare = 90;  // degrees

// Opposite flanges are folded behind the face, where they must not meet.
void ShrinkToFit(double& one, double& opposite, double face) {
  // For 60 and 60 behind a face of 80 the share is 2/3, so both become 40. Unequal widths keep
  // their ratio.
  if (one + opposite <= face) return;
  const double share = face / (one + opposite);
  one *= share;
  opposite *= share;
}

void Derive(CassetteParameters& p) {
  // Cleared before X1 and X5 are worked out, or the blank would keep room for these second passes.
  if (p.IsOneOf({kMounts, kMounts2, kOverlap2, kOverlapDouble, kOverlap3})) p.ZL = p.ZR = 0;
  // The computed tangent of 45 degrees is a little less than 1.
  p.HalfAngleTan = p.DZA == kSquare ? 1 : std::tan(Radians(p.DZA) / 2);
  p.HalfAngleCot = 1 / p.HalfAngleTan;
  p.X1 = p.ZL;
  p.X2 = p.X1 + p.PL;
  p.X3 = p.X2 + p.PW + (p.HasAdditionalFace() ? p.PW2 : 0);
  p.X4 = p.X3 + p.PR;
  p.X5 = p.X4 + p.ZR;
  p.Y1 = p.ZB;
  p.Y2 = p.Y1 + p.PB;
  p.Y3 = p.Y2 + p.PH;
  p.Y4 = p.Y3 + p.PT;
  p.Y5 = p.Y4 + p.ZT;
}

void KeepFineAdjustments(CassetteParameters& sample, const CassetteParameters& last) {
  using P = CassetteParameters;
  for (const auto length : {&P::DLocksGap, &P::NCTV, &P::NCCV1, &P::NCCV2, &P::NCCV3, &P::NCCV4,
                            &P::NSCT, &P::NSCB, &P::N2PHX, &P::N2PHY1, &P::N2PHY2}) {
    sample.*length = last.*length;
  }
  for (const auto tick : {&P::NSCE, &P::N2PE, &P::N2PEH, &P::N2PH}) sample.*tick = last.*tick;
}

}  // namespace

bool CassetteParameters::IsOneOf(std::initializer_list<Method> methods) const {
  return std::ranges::find(methods, MethodIndex) != methods.end();
}

bool CassetteParameters::HasPassAngle() const {
  return IsOneOf({kClassic, kHoleOnEdge}) && (PassAngleLeftCB || PassAngleRightCB);
}

bool CassetteParameters::HasAdditionalFace() const { return IsOneOf({kOverlapDouble, kOverlap3}); }

bool CassetteParameters::HasLeftFlange() const {
  return MethodIndex != kOverlap3 || PW2Style != FlangedSides::kRight;
}

bool CassetteParameters::HasRightFlange() const {
  return MethodIndex != kOverlap3 || PW2Style != FlangedSides::kLeft;
}

bool SecondPassIsTooWide(const CassetteParameters& p) {
  // Ask this of the sizes as typed: ReadCassetteParameters shrinks the second passes, and the
  // answer is lost.
  return p.MethodIndex != kCustomShape && (p.ZL + p.ZR > p.PW || p.ZT + p.ZB > p.PH);
}

CassetteParameters ReadCassetteParameters(CassetteParameters p) {
  if (p.D1Locks || p.D2Locks) p.DZA = kSquare;
  if (p.IsOneOf({kHoleOnEdge, kHoleOnEdgeX, kHoleOnEdgeV2, kCustomShape})) {
    // DrawHoleOnEdgeWithAngles relies on equal widths, as it takes PB for the depth of both sides.
    p.PL = p.PR = p.PT = p.PB = p.PV;
  }
  ShrinkToFit(p.ZL, p.ZR, p.PW);
  ShrinkToFit(p.ZT, p.ZB, p.PH);
  if (p.HasPassAngle()) {
    p.DOE = Holes::kNo;
    p.D1Locks = p.D2Locks = false;
    p.WMethod = WallMounts::kNo;
    p.DZA = kSquare;
  }
  Derive(p);
  return p;
}

CassetteParameters CassetteSampleParameters(Method method, const CassetteParameters& last) {
  CassetteParameters p;
  p.MethodIndex = method;
  p.PW = p.PW2 = 300;
  p.PH = 400;
  p.DOE = Holes::kTwo;
  p.Ushi_LT = p.Ushi_RT = p.Ushi_LB = p.Ushi_RB = true;
  p.PassAngleMPWidth = 2;
  p.PWTL = p.PWTR = 100;
  p.WMethod = WallMounts::kTwo;
  p.WLY1 = p.WRY1 = 150;
  p.WLY2 = p.WRY2 = 120;
  p.NMethod = FacadeMounts::kRoundNotches;
  p.NLY1 = p.NLY2 = p.NLY3 = p.NLY4 = 150;
  p.NRY1 = p.NRY2 = p.NRY3 = p.NRY4 = 150;
  KeepFineAdjustments(p, last);
  Derive(p);
  return p;
}

}  // namespace cassette
