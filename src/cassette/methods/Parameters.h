// What a cassette is built from. A cassette is a face with flanges folded back on every side: the
// first pass stands square on the face, the second pass is folded once more. Lengths are in
// millimetres, angles in degrees. The fields are named after their controls, as presets keep them.
#pragma once

#include <initializer_list>

#include "model/ZelkMath.h"

namespace cassette {

enum class Method {
  kGrid,
  kClassic,
  kHoleOnEdge,
  kHoleOnEdgeX,
  kHoleOnEdgeV2,
  kClassic3Tools,
  kOverlapClassic,
  kOverlapHoleOnEdge,
  kMounts,
  kMounts2,
  kTriangle,
  kOverlap2,
  kOverlapDouble,
  kOverlap3,
  kTCorner,
  kCustomShape
};
inline constexpr const char* kMethodNames[] = {"Grid",
                                               "Classic",
                                               "Hole on edge",
                                               "Hole on edge (non asymmetric by X)",
                                               "Hole on edge V2",
                                               "Classic (3 tools)",
                                               "Facade with overlap (classic)",
                                               "Facade with overlap (hole on edge)",
                                               "Facade with mounts",
                                               "Facade with mounts 2",
                                               "Facade triangle",
                                               "Facade with overlap 2 (hole on edge)",
                                               "Facade with overlap double (hole on edge)",
                                               "Facade with overlap 3",
                                               "Facade T-corner",
                                               "Custom shape from document"};

enum class Holes { kNo, kOne, kTwo };
enum class WallMounts { kNo, kOnlyTop, kTwo };
enum class FacadeMounts { kNone, kScrewHoles, kRoundNotches, kSquareNotches };
enum class FlangedSides { kFull, kLeft, kRight };
enum class Unit { kMillimetre, kMetre, kInch, kCentimetre };

struct CassetteParameters {
  Method MethodIndex = Method::kGrid;
  double PW = 1000, PH = 1000;  // the face
  double DCW = 4;               // the thickness of the sheet

  // The widths of the flanges: left, top, right, bottom, and all alike.
  double PL = 50, PT = 50, PR = 50, PB = 50, PV = 50;  // first pass
  double ZL = 50, ZT = 50, ZR = 50, ZB = 50, ZV = 50;  // second pass
  double CustomThirdPass = 0;

  // The corners.
  double DZA = 90;  // the angle that is cut out
  double DOD = 3;   // the diameter of the rivet holes
  Holes DOE = Holes::kNo;
  bool D1Locks = false, D2Locks = false;  // in the first pass, in the second
  double DLocksGap = 0.5;
  bool Ushi_LT = false, Ushi_RT = false, Ushi_LB = false, Ushi_RB = false;  // ears

  // Sides that don't stand square on the face, and the V tool that cuts their grooves.
  bool PassAngleLeftCB = false, PassAngleRightCB = false;
  double PassAngleLeft = 45, PassAngleRight = 45;
  bool PassAngleMPCB = false;  // several grooves side by side
  double PassAngleMPAngle = 120;
  double PassAngleMPWidth = 1;

  // The additional face, which lies left of the main one.
  double PW2 = 1000;
  bool PW2MC = false;  // its second pass leaves room for the thickness of the other's
  FlangedSides PW2Style = FlangedSides::kFull;

  // What a T-shaped face lacks at its lower corners.
  double PWTL = 200, PWTR = 200;    // widths
  double PWTBL = 200, PWTBR = 200;  // heights

  // Slots for hanging on a wall.
  WallMounts WMethod = WallMounts::kNo;
  double WLY1 = 100, WRY1 = 100;  // from the lower edge of the face to the lower slot
  double WLY2 = 200, WRY2 = 200;  // from there to the upper one
  double WD = 5;                  // the width at the ends
  double WW = 10;                 // the width in the middle, where the screw's head passes
  double WH = 30;                 // the length
  double WX = 15;                 // from the edge of the blank

  // Up to four facade mounts in each side flange, each measured from the one below.
  FacadeMounts NMethod = FacadeMounts::kNone;
  double NLY1 = 100, NLY2 = 200, NLY3 = 200, NLY4 = 200;
  double NRY1 = 100, NRY2 = 200, NRY3 = 200, NRY4 = 200;
  bool NLY3E = false, NLY4E = false, NRY3E = false, NRY4E = false;
  double NID = 5, NIY = 30, NIX = 20;  // screw holes: diameter, spacing, distance from the edge
  double NSR = 10, NSX = 20;           // notches: width of the slot, its distance from the face
  bool NSCE = false;                   // the next two replace the usual size of a notch
  double NSCT = 20, NSCB = 20;         // the length of the slot, the height of the entry

  // The two openings in the top flange by which a facade cassette hangs.
  double NTW = 10, NTD = 5;     // length and height
  double NTLX = 20, NTRX = 20;  // from the sides of the face
  bool NTM = false;             // the right one is a slot too
  bool NCTE = false;            // they lie NCTV above the fold, not in the middle of the flange
  double NCTV = 20;

  // The corners of facade cassettes.
  double NTY = 0;      // the top flaps are so much shorter
  double NBExtra = 3;  // the play beside the bottom second pass
  bool NCCE = false;   // the rivet holes lie as the next four say
  double NCCV1 = 20, NCCV2 = 20, NCCV3 = 20, NCCV4 = 20;
  bool N2PE = false, N2PEH = false;  // ears in the first pass, and holes in them
  bool N2PH = false;                 // holes in the first pass, where the next three say
  double N2PHX = 20, N2PHY1 = 20, N2PHY2 = 20;

  bool AddLegend = false;
  Unit ecUnits = Unit::kMillimetre;  // of the legend

  // These follow from the rest. The blank reaches from (0, 0) to (X5, Y5), the face from (X2, Y2)
  // to (X3, Y3); the folds of the second pass lie at X1, X4, Y1 and Y4.
  double X1 = 0, X2 = 0, X3 = 0, X4 = 0, X5 = 0;
  double Y1 = 0, Y2 = 0, Y3 = 0, Y4 = 0, Y5 = 0;
  double HalfAngleTan = 1, HalfAngleCot = 1;  // of DZA

  bool IsOneOf(std::initializer_list<Method> methods) const;
  bool HasPassAngle() const;
  bool HasAdditionalFace() const;
  bool HasLeftFlange() const;
  bool HasRightFlange() const;
  bool FirstPassIsEqual() const { return PL == PR && PL == PT && PL == PB; }
};

// What the user typed, as the method can build it: for instance with a second pass that is no
// wider than the face.
CassetteParameters ReadCassetteParameters(CassetteParameters typed);
bool SecondPassIsTooWide(const CassetteParameters& typed);

// A small cassette that shows what the method can do. Fine adjustments stay as in `last`.
CassetteParameters CassetteSampleParameters(Method method, const CassetteParameters& last = {});

}  // namespace cassette
