// The plain numbers in this file place things in their picture.
#include "cassette/window/Drawings.h"

#include "cassette/methods/Blanks.h"
#include "cassette/methods/Holes.h"
#include "cassette/methods/Mounts.h"

namespace cassette {
namespace {

constexpr double kMargin = 4;
constexpr double kField = 84;  // the width of a field with some room beside it

CassetteParameters Sized(Method method, TNodeSimple face, double firstPass, double secondPass) {
  CassetteParameters p;
  p.MethodIndex = method;
  p.PW = face.X;
  p.PH = face.Y;
  p.PL = p.PT = p.PR = p.PB = firstPass;
  p.ZL = p.ZT = p.ZR = p.ZB = secondPass;
  return p;
}

// Fills in the fold lines of `p`.
DimensionDrawing Drawn(CassetteParameters& p, std::initializer_list<void (*)(Pattern&)> steps) {
  p = ReadCassetteParameters(p);
  Pattern pattern(p);
  for (const auto step : steps) step(pattern);
  return {.view = Widened({0, p.Y5, p.X5, 0}, kMargin),
          .shapes = std::move(pattern.CassetteShapes),
          .face = {p.X2, p.Y3, p.X3, p.Y2}};
}

// A picture is too small for real notches, so these are cut without the test for room.
void CutNotches(Pattern& pattern) { pattern.Notched = true; }

void MakeRoomForFields(DimensionDrawing& drawing) {
  drawing.view.Left -= kField;
  drawing.view.Right += kField;
}

// A length along x at the height `y`, and one along y at `x`. The arrows lie `aside` from there.
Dimension Across(std::string_view control, double left, double right, double y, double aside = 0,
                 std::optional<TNodeSimple> place = {}) {
  return {control, {left, y}, {right, y}, {0, aside}, place};
}

Dimension Upright(std::string_view control, double x, double bottom, double top, double aside = 0,
                  std::optional<TNodeSimple> place = {}) {
  return {control, {x, bottom}, {x, top}, {aside, 0}, place};
}

// The field lies on its own arrows.
Dimension Height(std::string_view control, double x, double bottom, double top, double lineX) {
  return Upright(control, x, bottom, top, lineX - x, TNodeSimple{lineX, (bottom + top) / 2});
}

Dimension Spot(std::string_view control, TNodeSimple place) {
  return {control, place, place, {}, place};
}

CassetteParameters Thumbnail() { return Sized(Method::kClassic, {54, 42}, 17, 15); }

void AddMountHeights(DimensionDrawing& drawing, const CassetteParameters& p, int count) {
  const std::string_view left[] = {"NLY1", "NLY2", "NLY3", "NLY4"};
  const std::string_view right[] = {"NRY1", "NRY2", "NRY3", "NRY4"};
  const std::string_view ticks[][2] = {{"NLY3E", "NRY3E"}, {"NLY4E", "NRY4E"}};
  double below = p.Y2;
  for (int i = 0; i < count; ++i) {
    const double y = below + (i == 0 ? p.NLY1 : p.NLY2), middle = (below + y) / 2;
    drawing.dimensions.push_back(Height(left[i], p.X2 - p.NSX, below, y, p.X2 + 44));
    drawing.dimensions.push_back(Height(right[i], p.X5 - p.NIX, below, y, p.X3 - 44));
    if (i >= 2) {
      drawing.dimensions.push_back(Spot(ticks[i - 2][0], {p.X2 + 98, middle}));
      drawing.dimensions.push_back(Spot(ticks[i - 2][1], {p.X3 - 93, middle}));
    }
    below = y;
  }
}

void AddOpeningDimensions(DimensionDrawing& drawing, const CassetteParameters& p) {
  const double y = p.Y5 - p.ZT / 2, up = p.ZT / 2 + 9, row = p.Y5 + 34;
  const TRectDbl left = LeftOpening(p, y), right = RightOpening(p, y, false);
  drawing.view.Top = row + 14;
  drawing.dimensions.insert(
      drawing.dimensions.end(),
      {Across("NTLX", p.X2, left.Left, y, up, {{p.X2 - 18, row}}),
       Across("NTW", left.Left, left.Right, y, up, {{p.X2 + 64, row}}),
       Upright("NTD", right.Centre().X, right.Bottom, right.Top, -20, {{p.X3 - 66, row}}),
       Across("NTRX", right.Right, p.X3, y, up, {{p.X3 + 16, row}}),
       Spot("NTM", {p.X3 + 84, row})});
}

}  // namespace

DimensionDrawing SizeDrawing() {
  CassetteParameters p = Sized(Method::kClassic, {76, 56}, 9, 9);
  DimensionDrawing drawing = Drawn(p, {DrawClassic});
  drawing.marked = {drawing.face};
  drawing.dimensions = {Across("PW", p.X2, p.X3, p.Y3 - 16), Upright("PH", p.X2 + 20, p.Y2, p.Y3)};
  return drawing;
}

DimensionDrawing FirstPassDrawing() {
  CassetteParameters p = Thumbnail();
  DimensionDrawing drawing = Drawn(p, {DrawClassic});
  const auto [x, y] = drawing.face.Centre();
  drawing.marked = {{p.X1, p.Y3, p.X2, p.Y2},
                    {p.X2, p.Y4, p.X3, p.Y3},
                    {p.X3, p.Y3, p.X4, p.Y2},
                    {p.X2, p.Y2, p.X3, p.Y1}};
  drawing.dimensions = {Across("PL", p.X1, p.X2, y), Upright("PT", x, p.Y3, p.Y4),
                        Across("PR", p.X3, p.X4, y), Upright("PB", x, p.Y1, p.Y2)};
  return drawing;
}

DimensionDrawing SecondPassDrawing() {
  CassetteParameters p = Thumbnail();
  DimensionDrawing drawing = Drawn(p, {DrawClassic});
  const auto [x, y] = drawing.face.Centre();
  drawing.marked = {{0, p.Y3, p.X1, p.Y2},
                    {p.X2, p.Y5, p.X3, p.Y4},
                    {p.X4, p.Y3, p.X5, p.Y2},
                    {p.X2, p.Y1, p.X3, 0}};
  drawing.dimensions = {Across("ZL", 0, p.X1, y), Upright("ZT", x, p.Y4, p.Y5),
                        Across("ZR", p.X4, p.X5, y), Upright("ZB", x, 0, p.Y1)};
  return drawing;
}

DimensionDrawing CornerAngleDrawing() {
  CassetteParameters p = Sized(Method::kOverlapHoleOnEdge, {300, 300}, 42, 0);
  p.DOE = Holes::kOne;
  p.DOD = 7;
  DimensionDrawing drawing = Drawn(p, {DrawOverlapHoleOnEdge, AddHolesOverlap});
  drawing.view = {p.X2 - 84, p.Y4 + 2, p.X2 + 28, p.Y3 - 48};
  const TNodeSimple corner{p.X2, p.Y3};
  TZelkOneShape arc;
  arc.Curve.Path.emplace_back().AddSegment(TZelkOneSegment::MakeARC(
      corner + Towards(Radians(135)) * 30, corner + Towards(Radians(225)) * 30, Radians(90)));
  arc.ColorSet(-1, kMarkColor, kLineWidth);
  drawing.shapes.AddShape(arc);
  drawing.dimensions = {Spot("DZA", {p.X2 - 56, p.Y3 + 10})};
  return drawing;
}

DimensionDrawing WallMountDrawing() {
  CassetteParameters p = Sized(Method::kGrid, {230, 340}, 20, kField);
  p.ZT = p.ZB = 20;
  p.WMethod = WallMounts::kTwo;
  p.WLY1 = p.WRY1 = 130;
  p.WLY2 = p.WRY2 = 130;
  p.WD = 18;
  p.WW = 34;
  p.WH = 76;
  p.WX = kField / 2;
  DimensionDrawing drawing = Drawn(p, {DrawGrid, AddWallMounts});
  const double left = p.WX, right = p.X5 - p.WX, low = p.Y2 + p.WLY1, high = low + p.WLY2;
  const double top = low + p.WD / 2, bottom = top - p.WH, head = (top + bottom) / 2;
  drawing.dimensions = {
      Height("WLY1", left, p.Y2, low, p.X2 + 50),
      Height("WLY2", left, low, high, p.X2 + 50),
      Height("WRY1", right, p.Y2, low, p.X3 - 50),
      Height("WRY2", right, low, high, p.X3 - 50),
      Across("WX", 0, left, high, 24, {{left, high + 52}}),
      Across("WD", right - p.WD / 2, right + p.WD / 2, high, 24, {{right, high + 52}}),
      Upright("WH", left, bottom, top, -30, {{left, bottom - 38}}),
      Across("WW", right - p.WW / 2, right + p.WW / 2, head, -50, {{right, bottom - 38}})};
  return drawing;
}

// Notches on the left, screw holes on the right.
DimensionDrawing FacadeMountDrawing(Generation generation) {
  const bool current = generation == Generation::kCurrent;
  CassetteParameters p = Sized(Method::kMounts, {220, current ? 316.0 : 240.0}, 30, 26);
  p.PL = p.PR = 46;
  p.PB = p.ZB = 16;
  p.NTY = current ? 12 : 0;
  p.NBExtra = 16;
  p.NLY1 = p.NRY1 = 92;
  p.NLY2 = p.NLY3 = p.NLY4 = p.NRY2 = p.NRY3 = p.NRY4 = current ? 56 : 80;
  p.NLY3E = p.NLY4E = p.NRY3E = p.NRY4E = current;
  p.NSR = 10;
  p.NSCE = true;
  p.NSCT = 20;
  p.NSCB = 16;
  p.NID = 10;
  p.NIY = p.NSX = p.NIX = 22;
  p.NTLX = p.NTRX = p.NTW = 34;
  p.NTD = 14;
  p.NMethod = FacadeMounts::kRoundNotches;
  DimensionDrawing drawing = Drawn(p, {CutNotches, DrawFacadeMounts, AddHolesFirstPass});
  drawing.rightHalf = Drawn(p, {DrawFacadeMounts, AddHolesFirstPass}).shapes;
  TZelkOneShape holes = ScrewHoles(p);
  holes.ColorSet(-1, kCutColor, kLineWidth);
  drawing.rightHalf->AddShape(holes);

  MakeRoomForFields(drawing);
  AddMountHeights(drawing, p, current ? 4 : 2);
  AddOpeningDimensions(drawing, p);
  const double first = p.Y2 + p.NLY1, second = first + p.NLY2, r = p.NSR / 2;
  const double slot = p.X2 - p.NSX, screw = p.X5 - p.NIX, pair = p.NIY / 2;
  const double left = -kField / 2 - kMargin, right = p.X5 - left;
  const double slotMark = current ? slot : slot + r;  // The old generator measures to its side.
  drawing.dimensions.insert(
      drawing.dimensions.end(),
      {Across("NSR", slot - r, slot + r, second, 12, {{left, second + 12}}),
       Across("NSX", slotMark, p.X2, first, 12, {{left, first + 12}}),
       Across("NID", screw - p.NID / 2, screw + p.NID / 2, second + pair, 12,
              {{right, second + pair + 12}}),
       Upright("NIY", screw, first - pair, first + pair, 14, {{right, first}}),
       Across("NIX", screw, p.X5, first - pair, -22, {{right, first - pair - 22}}),
       Upright("NTY", p.X2, p.Y4 - p.NTY, p.Y4, -24, {{left, p.Y4 - p.NTY / 2}}),
       Across("NBExtra", p.X2 + p.DCW, p.X2 + p.DCW + p.NBExtra, p.Y1, -9, {{left, 10}})});
  return drawing;
}

DimensionDrawing CornerHoleDrawing() {
  CassetteParameters p = Sized(Method::kMounts, {170, 400}, 70, 50);
  p.DOE = Holes::kOne;
  p.DOD = p.NTD = 10;
  p.NTW = 24;
  p.NCCE = p.NCTE = true;
  p.NCCV1 = p.NCCV4 = 26;
  p.NCCV2 = p.NCCV3 = 52;
  p.NCTV = 30;
  DimensionDrawing drawing = Drawn(p, {DrawFacadeMounts, AddHolesOverlap});
  drawing.view.Bottom = p.Y3 - 90;
  MakeRoomForFields(drawing);
  const TNodeSimple flap{p.X2 - p.NCCV1, p.Y3 + p.NCCV2}, side{p.X3 + p.NCCV4, p.Y3 - p.NCCV3};
  drawing.dimensions = {
      Across("NCCV1", flap.X, p.X2, flap.Y, 32, {{-20, flap.Y + 32}}),
      Height("NCCV2", flap.X, p.Y3, flap.Y, p.X2 + 50),
      Height("NCCV3", side.X, side.Y, p.Y3, p.X3 - 50),
      Across("NCCV4", p.X3, side.X, side.Y, -24, {{p.X5 + kField / 2, side.Y - 24}}),
      Upright("NCTV", p.X3 - p.NTRX, p.Y4, p.Y4 + p.NCTV, 36, {{p.X5 + 10, p.Y4 + p.NCTV / 2}})};
  return drawing;
}

DimensionDrawing NotchDrawing() {
  CassetteParameters p = Sized(Method::kMounts2, {400, 800}, 100, 0);
  p.NMethod = FacadeMounts::kRoundNotches;
  p.NLY1 = p.NRY1 = 200;
  p.NSR = 24;
  p.NSX = 36;
  p.NSCE = true;
  p.NSCT = p.NSCB = 48;
  DimensionDrawing drawing = Drawn(p, {CutNotches, DrawFacadeMounts2});
  const double top = p.Y2 + p.NLY1 + p.NSR / 2, entry = top - p.NSCT, bottom = entry - p.NSCB;
  drawing.view = {-kMargin, top + 10, p.X2 + 130, bottom - 10};
  drawing.dimensions = {Height("NSCT", p.X2 - p.NSX, entry, top, p.X2 + 56),
                        Height("NSCB", p.X2 - p.NSX - p.NSR, bottom, entry, p.X2 + 56)};
  return drawing;
}

DimensionDrawing FirstPassHoleDrawing() {
  CassetteParameters p = Sized(Method::kMounts2, {400, 400}, 80, 20);
  p.PT = 120;
  p.PL = 120;
  p.NTD = p.ZT;  // Without room for them there are no openings.
  p.DCW = 8;
  p.NID = 10;
  p.N2PE = p.N2PEH = p.N2PH = true;
  p.N2PHX = 110;
  p.N2PHY1 = p.N2PHY2 = 46;
  DimensionDrawing drawing = Drawn(p, {DrawFacadeMounts2, AddHolesFirstPass});
  drawing.view = {-kMargin, p.Y5 + kMargin, p.X2 + 240, p.Y3 - 72};
  const double x = p.X2 + p.N2PHX, low = p.Y3 + p.N2PHY1;
  drawing.dimensions = {Across("N2PHX", p.X2, x, low, -76, {{(p.X2 + x) / 2, low - 76}}),
                        Height("N2PHY1", x, p.Y3, low, x + 64),
                        Height("N2PHY2", x, p.Y4 - p.N2PHY2, p.Y4, x + 64)};
  return drawing;
}

DimensionDrawing EarDrawing() {
  CassetteParameters p = Sized(Method::kOverlapClassic, {110, 110}, 26, 26);
  p.Ushi_LT = p.Ushi_RT = p.Ushi_LB = p.Ushi_RB = true;
  DimensionDrawing drawing = Drawn(p, {DrawOverlapClassic});
  MakeRoomForFields(drawing);
  const double left = p.X2 - p.ZL, right = p.X3 + p.ZR, top = p.Y4 + p.ZT / 2, bottom = p.ZB / 2;
  drawing.marked = {{left, p.Y5, p.X2, p.Y4},
                    {p.X3, p.Y5, right, p.Y4},
                    {p.X3, p.Y1, right, 0},
                    {left, p.Y1, p.X2, 0}};
  drawing.dimensions = {Spot("Ushi_LT", {left - 66, top}), Spot("Ushi_RT", {right + 66, top}),
                        Spot("Ushi_RB", {right + 66, bottom}),
                        Spot("Ushi_LB", {left - 66, bottom})};
  return drawing;
}

DimensionDrawing AdditionalFaceDrawing() {
  CassetteParameters p = Sized(Method::kOverlapDouble, {170, 100}, 20, 16);
  p.PW2 = 120;
  DimensionDrawing drawing = Drawn(p, {DrawOverlapDouble});
  const double y = drawing.face.Centre().Y;
  drawing.marked = {{p.X2, p.Y3, p.X2 + p.PW2, p.Y2}};
  drawing.dimensions = {Across("PW2", p.X2, p.X2 + p.PW2, y, 0, {{p.X2 + p.PW2 / 2, y + 11}})};
  return drawing;
}

DimensionDrawing TCornerDrawing() {
  CassetteParameters p = Sized(Method::kTCorner, {390, 220}, 16, 16);
  p.ZL = 0;
  p.PWTL = p.PWTR = 150;
  p.PWTBL = p.PWTBR = 120;
  DimensionDrawing drawing = Drawn(p, {DrawTCorner});
  const double arm = p.Y2 + p.PWTBL, left = p.X2 + p.PWTL, right = p.X3 - p.PWTR;
  const double y = p.Y2 + p.PWTBL / 2 - 10;
  drawing.view.Right = p.X4 + kMargin;
  drawing.face = {};
  drawing.dimensions = {Across("PWTL", p.X2, left, arm, 16, {{(p.X2 + left) / 2, arm + 27}}),
                        Across("PWTR", right, p.X3, arm, 16, {{(right + p.X3) / 2, arm + 27}}),
                        Upright("PWTBL", left, p.Y2, arm, -32, {{left - 92, y}}),
                        Upright("PWTBR", right, p.Y2, arm, 32, {{right + 96, y}})};
  return drawing;
}

DimensionDrawing DrawingOf(TZelkShapes blank, double side) {
  const TRectDbl box = blank.BoundBox();
  const double scale = (side - 2 * kMargin) / std::max(box.Width(), box.Height());
  for (TZelkOneShape& shape : blank.Shape) {
    shape.SetWidth(shape.Width() * scale, box.Centre(), true);
  }
  return {.view = Widened(MakeRect(box.Centre(), box.Centre()), side / 2),
          .shapes = std::move(blank)};
}

}  // namespace cassette
