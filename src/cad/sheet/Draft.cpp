#include "cad/sheet/Draft.h"

#include <filesystem>
#include <limits>

#include "base/Message.h"
#include "base/Rounding.h"
#include "base/Texts.h"
#include "bridge/DocumentJob.h"

namespace cad {

namespace {

struct DrawingScale {
  std::string_view caption;
  double factor;  // the size on the sheet divided by the real one
};

constexpr DrawingScale StandardScales[] = {
    {"M100:1", 100},     {"M50:1", 50},       {"M40:1", 40},     {"M20:1", 20},
    {"M10:1", 10},       {"M5:1", 5},         {"M4:1", 4},       {"M2.5:1", 2.5},
    {"M2:1", 2},         {"M1:1", 1},         {"M1:2", 0.5},     {"M1:2.5", 0.4},
    {"M1:4", 0.25},      {"M1:5", 0.2},       {"M1:10", 0.1},    {"M1:15", 1.0 / 15},
    {"M1:20", 0.05},     {"M1:25", 0.04},     {"M1:40", 0.025},  {"M1:50", 0.02},
    {"M1:75", 1.0 / 75}, {"M1:100", 0.01},    {"M1:200", 0.005}, {"M1:400", 0.0025},
    {"M1:500", 0.002},   {"M1:800", 0.00125}, {"M1:1000", 0.001}};

TRectDbl InWholeMillimetres(const ViewBox& box) {
  const auto whole = [](double length) { return static_cast<double>(Round(length)); };
  const TNodeSimple corner{whole(box.left), whole(box.bottom)};
  return MakeRect(corner, corner + TNodeSimple{whole(box.width), whole(box.height)});
}

// A straight line has one side only that must fit.
DrawingScale ScaleToFit(const TRectDbl& real, const TRectDbl& room, bool standard) {
  double fit = std::numeric_limits<double>::infinity();
  if (real.Width() > 0) fit = room.Width() / real.Width();
  if (real.Height() > 0) fit = std::min(fit, room.Height() / real.Height());
  if (fit == 0 || std::isinf(fit)) Refuse(texts::kCannotProcess);
  for (const DrawingScale& scale : StandardScales) {
    if (standard && Fits(real.Width(), room.Width() / scale.factor) &&
        Fits(real.Height(), room.Height() / scale.factor))
      return scale;
  }
  return {"n/a", fit};
}

// The picture is made at the real size. It must have pixels, but not more than can be shown.
double ResolutionFor(const TRectDbl& real, double wanted) {
  constexpr double kMostPixels = 32e6, kLongestSide = 16000;
  const double width = real.Width() / kInch, height = real.Height() / kInch;
  const double most =
      std::min(std::sqrt(kMostPixels / (width * height)), kLongestSide / std::max(width, height));
  return std::max(1.0, std::min(std::nearbyint(wanted), std::floor(most)));
}

IVGLayer AddSheet(SheetOrientation orientation) {
  constexpr double kShortSide = 210, kLongSide = 297;
  const bool upright = orientation == SheetOrientation::kPortrait;
  const IVGDocument document = ActiveDocument();
  const IVGPage page = document.InsertPage(document.ActivePage(), upright ? kShortSide : kLongSide,
                                           upright ? kLongSide : kShortSide);
  const IVGLayer layer = page.EnsureLayer(ProductCaption);
  page.Activate();
  page.SetName(ProductCaption);
  return layer;
}

void ImportBlank(const std::filesystem::path& file, const IVGLayer& layer) {
  std::error_code unreadable;  // Such a file counts as missing, and the sheet is made without it.
  if (!std::filesystem::is_regular_file(file, unreadable)) return;
  std::string leftOut;
  layer.Import(file, &leftOut);
  if (!leftOut.empty()) ShowMessage(MessageKind::kWarning, leftOut);
}

void PlaceView(IVGShape view, const TRectDbl& real, const TRectDbl& room,
               const DraftSettings& settings) {
  const DrawingScale scale = ScaleToFit(real, room, settings.standardScales);
  const TRectDbl page = ActiveDocument().ActivePage().Box();
  view.Scale(scale.factor, scale.factor);
  view.SetPosition(page.Left + room.Centre().X, page.Bottom + room.Centre().Y);
  if (!settings.withSizes) return;
  view = AddDraftDimensions(view, real, settings.format);
  if (settings.standardScales) view = AddDraftScaleCaption(view, scale.caption);
  IVGShapeRange({view}).Select();
}

}  // namespace

void CreateDraft(const DraftSettings& settings) {
  const DocumentJob job(UndoName(), {.referencePoint = VGReferencePoint::Centre});
  const IVGShapeRange selection = ActiveDocument().Selection();
  const TRectDbl real = selection.Box(), firstRoom = InWholeMillimetres(settings.boxes[0]);
  const double factor = ScaleToFit(real, firstRoom, settings.standardScales).factor;
  const IVGShape copies = selection.Duplicate().Group();
  const IVGLayer layer = AddSheet(settings.orientation);
  if (settings.useBlank) ImportBlank(settings.blankFile, layer);
  copies.MoveToLayer(layer);
  const IVGShape first = copies.ConvertToBitmap(ResolutionFor(real, settings.dpi * factor));
  const IVGShape second = settings.views == SheetViews::kTwo ? first.Duplicate() : IVGShape();
  PlaceView(first, real, firstRoom, settings);
  if (second) PlaceView(second, real, InWholeMillimetres(settings.boxes[1]), settings);
}

}  // namespace cad
