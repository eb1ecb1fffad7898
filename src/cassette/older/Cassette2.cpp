/*
 * Builds a cassette from a table of methods and writes it into the drawing. BuildOldCassette picks
 * the row of the chosen method and runs its steps on one Pattern: the blank first, then wall
 * mounts, holes and facade mounts where the method has them. The list of shapes is emptied after
 * the blank, wall mount and hole steps, so that their results can be told apart, while outlines,
 * cuts and refusals stay in the Pattern for later steps. WriteOldCassette draws the parts and
 * selects them as one group.
 */
#include "cassette/older/Cassette2.h"

#include <array>

#include "bridge/DocumentJob.h"
#include "bridge/WriteShapes.h"
#include "cassette/methods/Blanks.h"
#include "cassette/methods/Fit.h"
#include "cassette/methods/Holes.h"
#include "cassette/methods/Mounts.h"
#include "curves/Areas.h"
#include "curves/Corners.h"
#include "curves/ModelData.h"

namespace cassette::older {
namespace {

// Closes the polygon and fillets all its corners with one radius. The node ids are gathered before
// FilletNodes changes the curve that they come from.
CurveData Rounded(const TNodeSimpleArr& corners, double radius) {
  TZelkOneCurve polygon;
  polygon.AddPolyLineFromNodesArray(corners);
  polygon.Path.front().ClosePath();
  CurveData curve = DataOf(polygon);
  std::vector<std::uint32_t> nodes;
  for (const CurveNode& node : curve.paths.front().nodes) nodes.push_back(node.id);
  FilletNodes(curve, nodes, radius);
  return curve;
}

void AddOldWallMounts(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.WMethod == WallMounts::kNo) return;
  const double bevel = p.MethodIndex == Method::kGrid ? 0 : std::max(p.ZL, p.ZR);
  // WLY2 and WRY2 are measured from the lower slot, so the sum is the height of the upper one.
  const bool tooHigh = std::max(p.WLY1 + p.WLY2, p.WRY1 + p.WRY2) > p.PH;
  // This matters only with two slots, as the lower one is then cut. With second flanges of 30, a
  // slot height of 40 and WH of 15, 30 is more than 25 and the mounts are refused.
  const bool tooLow = p.WMethod == WallMounts::kTwo && bevel > std::min(p.WLY1, p.WRY1) - p.WH;
  if (p.WD >= p.WW || !WallSlotFitsFlange(p) || tooHigh || tooLow) {
    return pattern.AddRefusal(kMountsRefused);
  }
  pattern.AddShape(WithRoom(pattern, WallSlots(p), kMountsRefused));
}

// When the first pass is unequal and the second too narrow, the user is told of the first.
void AddOldHolesClassic(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.DOE != Holes::kNo && HasAllFlanges(p) && !p.FirstPassIsEqual()) {
    return RefuseUnequalFirstPass(pattern);
  }
  AddHolesClassic(pattern);
}

void AddSlot(TZelkOneShape& shape, const TRectDbl& box) {
  const TNodeSimpleArr corners{
      {box.Left, box.Bottom}, {box.Right, box.Bottom}, {box.Right, box.Top}, {box.Left, box.Top}};
  // Half the shorter side turns the short ends into half circles: a box of 20 by 8 gets a radius
  // of 4 and keeps 12 of straight edge.
  const double radius = std::min(box.Width(), box.Height()) / 2;
  shape.AddPath(ModelOf(Rounded(corners, radius).paths.front()));
}

// The slots in the top flange have round ends.
void AddOldOpenings(Pattern& pattern, TZelkOneShape& shape, bool twoSlots) {
  const CassetteParameters& p = pattern.Parameters;
  // The middle of the top second flange, half its width below Y5.
  const double y = p.Y5 - p.ZT / 2;
  const TRectDbl right = RightOpening(p, y, twoSlots);
  TZelkOneShape openings;
  if (twoSlots) {
    AddSlot(openings, right);
  } else {
    openings.Curve.AddPathCircle(right.Centre(), p.NTD / 2);
  }
  AddSlot(openings, LeftOpening(p, y));
  for (TZelkOnePath& path : WithRoom(pattern, std::move(openings), kMountsRefused).Curve.Path) {
    shape.AddPath(std::move(path));
  }
}

void AddOldHolesOverlap(Pattern& pattern) {
  std::optional<TZelkOneShape> holes = OverlapHoles(pattern);
  if (!holes) return;
  // The openings join the shape of the holes instead of forming a second one, because ShapeMadeBy
  // passes on just the first shape that a step makes.
  if (pattern.Parameters.MethodIndex == Method::kMounts) AddOldOpenings(pattern, *holes, false);
  pattern.AddShape(std::move(*holes));
}

void AddOldTopMountOpenings(Pattern& pattern) {
  const CassetteParameters& p = pattern.Parameters;
  // A flange no wider than the opening gets no openings, and no refusal is added here.
  if (p.ZT <= p.NTD) return;
  TZelkOneShape openings;
  AddOldOpenings(pattern, openings, p.NTM);
  pattern.AddShape(std::move(openings));
}

// The slot begins NSX from the fold at `x`. `outward` is 1 on the right and -1 on the left.
struct NotchPlace {
  double x, outward, y;
};

// Two notches on each side, with heights counted from Y2. NRY2 and NLY2 start at the notch below:
// 100 and 300 give notches at 100 and 400 above Y2.
std::vector<NotchPlace> NotchPlaces(const CassetteParameters& p) {
  return {{p.X3, 1, p.Y2 + p.NRY1},
          {p.X3, 1, p.Y2 + p.NRY1 + p.NRY2},
          {p.X2, -1, p.Y2 + p.NLY1},
          {p.X2, -1, p.Y2 + p.NLY1 + p.NLY2}};
}

// The slot and its entry, which runs on past the edge of the flange.
CurveData NotchCutter(const CassetteParameters& p, const NotchPlace& notch) {
  const auto [x, outward, y] = notch;
  // With x = 0, outward = 1, NSX = 10 and NSR = 8, the radius is 4, the axis lies at 14 and the
  // slot runs from 10 to 18.
  const double r = p.NSR / 2, axis = x + outward * (p.NSX + r);
  const double inner = axis - outward * r, outer = axis + outward * r;
  // The wider of the two flanges is added to the axis, so the entry passes the edge on either
  // side.
  const double end = axis + outward * std::max(p.PL, p.PR);
  const double top = y - kEntryTop * p.NSR, bottom = y - kEntryBottom * p.NSR;
  return Rounded(
      {{inner, y + r}, {outer, y + r}, {outer, top}, {end, top}, {end, bottom}, {inner, bottom}},
      r);
}

// The material round a notch: beside the slot all along the face, and above the entry.
TZelkOnePath NotchSeat(const CassetteParameters& p, const NotchPlace& notch) {
  const auto [x, outward, y] = notch;
  const double inner = x + outward * p.NSX, outer = inner + outward * p.NSR, top = y + p.NSR / 2;
  // The entry is left out, since it runs off the material on purpose and would fail a test for
  // room. The first corner comes again at the end to close the path.
  const TNodeSimple corners[] = {{inner, y - kEntryBottom * p.NSR},
                                 {outer, y - kEntryTop * p.NSR},
                                 {outer, top},
                                 {inner, top},
                                 {inner, y - kEntryBottom * p.NSR}};
  return PathThrough(corners);
}

// Cuts the mounts into the given outline instead of adding a shape. On a refusal the outline stays
// as it was.
void AddOldFacadeMounts(Pattern& pattern, TZelkOneShape& outline) {
  const CassetteParameters& p = pattern.Parameters;
  if (p.NMethod == FacadeMounts::kNone) return;
  const double mitre = p.MethodIndex == Method::kMounts ? std::max(p.PL, p.PR) : 0;
  // With NLY1 = 100, NLY2 = 450 and a mitre of 60, the sum of 610 is too high for a PH of 600.
  const bool tooHigh = std::max(p.NLY1 + p.NLY2, p.NRY1 + p.NRY2) + mitre > p.PH;
  if (tooHigh || MountReach(p) + 2 * p.DCW > std::min(p.PL, p.PR)) {
    // The openings in the top flange may already have been refused with this same message, hence
    // RefuseOnce.
    return pattern.RefuseOnce(kMountsRefused);
  }
  TZelkOneShape mounts, seats;  // What is cut away, and what must lie in the material.
  if (p.NMethod == FacadeMounts::kScrewHoles) {
    mounts = seats = ScrewHoles(p);
  } else {
    for (const NotchPlace& notch : NotchPlaces(p)) {
      mounts.AddPath(ModelOf(NotchCutter(p, notch).paths.front()));
      seats.AddPath(NotchSeat(p, notch));
    }
  }
  // Room is tested with the seats, but clashes with earlier cuts are tested with the full cutters,
  // so that an entry may not run through a hole either.
  if (!HasRoomFor(pattern, seats) || !KeepsClearOfCuts(pattern, mounts)) {
    return pattern.RefuseOnce(kMountsRefused);
  }
  std::vector<CurveData> curves;
  for (const TZelkOnePath& mount : mounts.Curve.Path) curves.push_back(DataOf(mount));
  std::vector<const CurveData*> cutters;
  // Pointers are taken after the vector is complete, because a growing vector would move its
  // curves and leave them dangling.
  for (const CurveData& curve : curves) cutters.push_back(&curve);
  outline.Curve = ModelOf(Trimmed(DataOf(outline.Curve), cutters));
}

using Step = void (*)(Pattern&);
enum class Mounted { kNot, kOnWall, kOnFacade };

// One row of the table below. Without a hole step, `holes` stays null and BuildOldCassette skips
// it.
struct OldMethod {
  Step blank;
  Mounted mounted;
  Step holes = nullptr;
};

// The value of Method is the index, so the rows must keep the order of that enum, and a new last
// method needs a row of its own.
constexpr std::array<OldMethod, static_cast<int>(kLastMethod) + 1> kOldMethods{{
    {DrawGrid, Mounted::kOnWall},
    {DrawClassic, Mounted::kOnWall, AddOldHolesClassic},
    {DrawHoleOnEdge, Mounted::kOnWall, AddHolesHoleOnEdge},
    {DrawHoleOnEdgeX, Mounted::kOnWall, AddHolesHoleOnEdgeX},
    {DrawHoleOnEdgeV2, Mounted::kOnWall, AddHolesHoleOnEdgeV2},
    {DrawClassic3Tools, Mounted::kOnWall, AddOldHolesClassic},
    {DrawOverlapClassic, Mounted::kNot, AddHolesOverlapClassic},
    {DrawOverlapHoleOnEdge, Mounted::kNot, AddOldHolesOverlap},
    {DrawFacadeMounts, Mounted::kOnFacade, AddOldHolesOverlap},
    {DrawFacadeMounts2, Mounted::kOnFacade, AddOldTopMountOpenings},
    {DrawTriangle, Mounted::kNot},
    {DrawOverlap2, Mounted::kOnFacade},
    {DrawOverlapDouble, Mounted::kOnFacade},
}};

// Expects an empty list of shapes, runs the step and takes its shapes out again, leaving the list
// empty for the next one. A step that made nothing, for example after a refusal, gives no value.
std::optional<TZelkOneShape> ShapeMadeBy(Step step, Pattern& pattern) {
  step(pattern);
  std::vector<TZelkOneShape> made = std::exchange(pattern.CassetteShapes.Shape, {});
  if (made.empty()) return std::nullopt;
  return std::move(made.front());
}

// Folds stay open, also where one ends at its start. They form a group of their own.
std::optional<IVGShape> WriteOldFolds(const std::vector<TZelkOneShape>& folds) {
  IVGShapeRange written;
  for (const TZelkOneShape& lines : folds) {
    const std::optional<IVGShape> shape = CreateIDrawShape(lines.Curve);
    if (!shape) continue;
    shape->Outline().SetWidth(lines.Color.Width);
    shape->Outline().SetColor(IVGColor::FromPacked(lines.Color.Outline));
    written.Add(*shape);
  }
  // With no fold written there is nothing to group.
  if (written.Count() == 0) return std::nullopt;
  return written.Group();
}

}  // namespace

OldCassette BuildOldCassette(const CassetteParameters& parameters) {
  // A method after kLastMethod has no row, and at() throws for it.
  const OldMethod& method = kOldMethods.at(static_cast<std::size_t>(parameters.MethodIndex));
  Pattern pattern(parameters);
  pattern.CornersClockwise = true;
  method.blank(pattern);
  const std::vector<TZelkOneShape> blank = std::exchange(pattern.CassetteShapes.Shape, {});

  OldCassette cassette;
  cassette.outline = blank.front();
  // The first shape of a blank is its outline and the rest are its folds, so a blank step must
  // make the outline first.
  cassette.folds.assign(blank.begin() + 1, blank.end());
  if (method.mounted == Mounted::kOnWall) {
    cassette.wallMounts = ShapeMadeBy(AddOldWallMounts, pattern);
  }
  if (method.holes) cassette.holes = ShapeMadeBy(method.holes, pattern);
  // Facade mounts come after the holes, since they must keep clear of the cuts made so far.
  if (method.mounted == Mounted::kOnFacade) AddOldFacadeMounts(pattern, cassette.outline);
  CheckOutline(pattern);
  // Copied at the end, when the steps above have added their refusals.
  cassette.refusals = pattern.Refusals;
  return cassette;
}

void WriteOldCassette(const OldCassette& cassette) {
  // Declared first and therefore destroyed last, so it spans all the changes to the drawing below.
  const DocumentJob job;
  IVGShapeRange written;
  const auto keep = [&written](const std::optional<IVGShape>& shape) {
    if (shape) written.Add(*shape);
  };
  keep(CreateShapeInDocument(cassette.outline));
  keep(WriteOldFolds(cassette.folds));
  if (cassette.wallMounts) keep(CreateShapeInDocument(*cassette.wallMounts));
  // The holes keep the style that the drawing gives to new shapes.
  const CurveData holes = cassette.holes ? DataOf(cassette.holes->Curve) : CurveData{};
  if (!holes.paths.empty())
    keep(ActiveDocument().ActiveLayer().CreateCurve(IVGCurve::Create(holes)));
  IVGShapeRange({written.Group()}).Select();
}

}  // namespace cassette::older
