#include "effects/MagicTrim.h"

#include <algorithm>

#include "base/Message.h"
#include "base/Texts.h"
#include "bridge/Stacking.h"
#include "effects/EffectJob.h"

namespace effects {

namespace {

struct Stacked {
  IVGShape shape;
  TRectDbl box;  // before any cut
};

bool HasPath(const IVGShape& shape, bool closed) {
  return shape.Type() == VGShapeType::Curve &&
         std::ranges::any_of(shape.Curve().View().paths,
                             [&](const CurvePath& path) { return path.closed == closed; });
}

bool IsOpenArea(const IVGShape& shape) {
  return HasPath(shape, false) && shape.Fill().Type() != VGFillType::None;
}

// One that lies apart from all others does no harm.
void RefuseOpenAreas(const std::vector<Stacked>& stack, double offset) {
  for (const Stacked& open : stack) {
    if (!IsOpenArea(open.shape)) continue;
    for (const Stacked& other : stack) {
      if (other.shape != open.shape && RectsOverlap(open.box, other.box, offset))
        Refuse(texts::kPathsMustBeClosed);
    }
  }
}

// There is none for a mere line, nor when an inside contour vanishes.
std::optional<IVGShape> CutterOf(const IVGShape& shape, const TrimSettings& settings) {
  if (HasPath(shape, false) && !HasPath(shape, true)) return std::nullopt;
  if (settings.offset == 0) return shape.Duplicate();
  const VGSide side = settings.method == TrimMethod::kOutside ? VGSide::Outside : VGSide::Inside;
  return shape.Contour(side, settings.offset, settings.corner);
}

void CutOutOfThoseBehind(IVGShape front, std::vector<Stacked>& stack,
                         const TrimSettings& settings) {
  const std::optional<IVGShape> cutter = CutterOf(front, settings);
  if (!cutter) return;
  const TRectDbl reach = cutter->Box();
  for (auto& [shape, box] : stack) {
    if (shape == front || !RectsOverlap(reach, box) || !front.IsInFrontOf(shape)) continue;
    const std::optional<IVGShape> rest = shape.Trim(*cutter, VGKeep::Both);
    if (!rest) continue;
    rest->PlaceBehind(shape);
    shape.Delete();
    shape = *rest;
  }
  cutter->Delete();
}

}  // namespace

void MagicTrim(const TrimSettings& settings, Progress& progress) {
  try {
    EffectJob job;
    std::vector<Stacked> stack;
    // From back to front, so that each shape cuts with its outline as it was drawn.
    for (const IVGShape& shape : BackToFront(ActiveDocument().Selection())) {
      stack.push_back({shape, shape.Box()});
    }
    RefuseOpenAreas(stack, settings.offset);
    for (std::size_t i = 0; i < stack.size(); ++i) {
      if (!progress.Step(static_cast<double>(i) / stack.size())) return job.TakeBack();
      CutOutOfThoseBehind(stack[i].shape, stack, settings);
    }
  } catch (const HostError&) {
    Refuse(texts::kConvertToCurves);
  }
}

}  // namespace effects
