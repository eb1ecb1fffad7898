#include "cad/PageCombiner.h"

#include "base/Texts.h"
#include "bridge/DocumentJob.h"
#include "cad/Common.h"

namespace cad {

namespace {

struct PageContent {
  IVGPage page;
  std::vector<IVGLayer> layers = {};  // those that hold shapes
  TRectDbl box = TRectDbl::Empty();
};

// All pages are looked at before any layer moves, or a layer would be found again on its new page.
std::vector<PageContent> PagesWithShapes() {
  std::vector<PageContent> contents;
  for (const IVGPage& page : ActiveDocument().Pages()) {
    PageContent content{page};
    for (const IVGLayer& layer : page.Layers()) {
      const IVGShapeRange shapes = layer.Shapes();
      if (shapes.Count() == 0) continue;
      content.layers.push_back(layer);
      content.box.Grow(shapes.Box());
    }
    if (!content.layers.empty()) contents.push_back(std::move(content));
  }
  return contents;
}

}  // namespace

void CombinePages(const PageCombinerSettings& settings) try {
  const DocumentJob job(CadStepName());
  // The other pages come to lie in front of the open one, whose layers stay as they are.
  const IVGPage targetPage = ActiveDocument().ActivePage();
  const IVGLayer front = targetPage.Layers()(1);
  double x = 0;
  for (const auto& [page, layers, box] : PagesWithShapes()) {
    const double shift = box.Width() > 0 ? x - box.Left : 0;
    x += box.Width();
    for (const IVGLayer& layer : layers) {
      if (page != targetPage) layer.MoveTo(front);
      if (settings.distribute) layer.Shapes().Move(shift, 0);
      if (settings.groupLayers) layer.Shapes().Group();
    }
    if (settings.deletePages && page != targetPage) page.Delete();
  }
} catch (const HostError&) {
  throw HostError(TranslateLines({texts::kHostError, texts::kCheckResult}));
}

}  // namespace cad
