// Brings the layers of all pages onto the active page.
#pragma once

namespace cad {

struct PageCombinerSettings {
  bool groupLayers = false;
  bool distribute = false;   // The contents of the pages come to lie side by side, from x = 0.
  bool deletePages = false;  // Only pages that this work has emptied are deleted.
};

void CombinePages(const PageCombinerSettings& settings);

}  // namespace cad
