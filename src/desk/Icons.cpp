#include "desk/Icons.h"

#include "ui/ToolIcon.h"

namespace {

// On a grid of 24 x 24.
const char* DrawingOf(DeskIcon icon) {
  switch (icon) {
    case DeskIcon::kOpen:
      return "<path d='M3.5 18.5v-13h6l2 2.5h7v3'/><path d='M3.5 18.5l3-7.5h14.5l-3 7.5z'/>";
    case DeskIcon::kSave:
      return "<path d='M4.5 4.5h12l3 3v12h-15z'/><path d='M8 4.5v5h7.5v-5'/>"
             "<path d='M7.5 19.5v-6h9v6'/>";
    case DeskIcon::kUndo:
      return "<path d='M9 5l-4.5 4.5 4.5 4.5'/>"
             "<path d='M4.5 9.5h9.5a5 5 0 0 1 0 10h-5'/>";
    case DeskIcon::kRedo:
      return "<path d='M15 5l4.5 4.5-4.5 4.5'/>"
             "<path d='M19.5 9.5h-9.5a5 5 0 0 0 0 10h5'/>";
    case DeskIcon::kShapes:
      return "<path d='M6.5 3.5v15l4-3.5 2.5 5.5 2.5-1.200-2.5-5.300h5z'/>";
    case DeskIcon::kNodes:
      return "<path d='M5.5 18c0-8 4-12 12.5-12'/>"
             "<path d='M3.5 16h4v4h-4zM16 4h4v4h-4z' fill='currentColor'/>";
    case DeskIcon::kZoomIn:
      return "<circle cx='10.5' cy='10.5' r='6'/><path d='M15 15l5 5M8 10.5h5M10.5 8v5'/>";
    case DeskIcon::kZoomOut:
      return "<circle cx='10.5' cy='10.5' r='6'/><path d='M15 15l5 5M8 10.5h5'/>";
    case DeskIcon::kPage:
      return "<path d='M7.5 6.5h9v11h-9z'/>"
             "<path d='M3.5 7v-3.5h3.5M17 3.5h3.5v3.5M20.5 17v3.5h-3.5M7 20.5h-3.5v-3.5'/>";
  }
  return "";
}

}  // namespace

QIcon IconOf(DeskIcon icon) {
  return SvgIcon(QByteArray("<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24'>"
                            "<g fill='none' stroke='currentColor' stroke-width='1.5'"
                            " stroke-linejoin='round' stroke-linecap='round'>") +
                 DrawingOf(icon) + "</g></svg>");
}
