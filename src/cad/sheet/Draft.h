// Makes a drawing sheet: a new A4 page with one or two pictures of the selection, to scale.
#pragma once

#include <array>
#include <string>

#include "cad/sheet/DraftCaptions.h"

namespace cad {

enum class SheetOrientation { kPortrait, kLandscape };
enum class SheetViews { kOne, kTwo };

// The box of a view is measured from the lower left corner of the page, and used in whole
// millimetres.
struct ViewBox {
  double left = 20, bottom = 20, width = 150, height = 100;
};

struct DraftSettings {
  SheetOrientation orientation = SheetOrientation::kPortrait;
  SheetViews views = SheetViews::kOne;
  int dpi = 360;
  std::array<ViewBox, 2> boxes = {ViewBox{}, ViewBox{.bottom = 170}};
  bool standardScales = true;
  bool withSizes = true;
  SizeFormat format = {};
  bool useBlank = false;
  std::string blankFile = {};  // a drawing with frame and title block
};

void CreateDraft(const DraftSettings& settings);

}  // namespace cad
