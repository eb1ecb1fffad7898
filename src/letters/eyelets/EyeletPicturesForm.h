// The pictures in the lists of both eyelet windows.
#pragma once

#include <QComboBox>
#include <initializer_list>

#include "ui/ToolIcon.h"

namespace letters::pictures {

inline constexpr int kSide = 28;

inline constexpr const char* kOutside =
    "<path d='M9 10h14v12H9z'/><path class='new' d='M3 4h26v24H3z'/>";
inline constexpr const char* kInside =
    "<path d='M3 4h26v24H3z'/><path class='new' d='M9 10h14v12H9z'/>";
inline constexpr const char* kRollOver =
    "<path d='M9 10h14v12H9z'/><path class='new' d='M9 10V4h14v6h6v12h-6v6H9v-6H3V10z'/>";
inline constexpr const char* kCurve =
    "<ellipse cx='16' cy='16' rx='8' ry='6'/><ellipse class='new' cx='16' cy='16' rx='14' "
    "ry='12'/>";

inline constexpr const char* kDoubleLine = "<path class='new' d='M3 4h26v24H3zM9 10h14v12H9z'/>";
inline constexpr const char* kSingleLine = "<path class='new' d='M3 4h26v24H3z'/>";
inline constexpr const char* kNone = "<path stroke-dasharray='1 4' d='M3 4h26v24H3z'/>";

inline constexpr const char* kRegular =
    "<path class='new' stroke-width='4' d='M4 5h.1M16 5h.1M28 5h.1M4 16h.1M28 16h.1M4 27h.1M16 "
    "27h.1M28 27h.1'/>";
inline constexpr const char* kCorners =
    "<path class='new' stroke-width='4' d='M4 5h.1M28 5h.1M4 27h.1M28 27h.1'/>";

inline constexpr const char* kEyelet = "<circle class='new' cx='16' cy='16' r='8'/>";
inline constexpr const char* kCross = "<path class='new' d='M4 16h24M16 4v24'/>";
inline constexpr const char* kEyeletAndCross =
    "<circle class='new' cx='16' cy='16' r='8'/><path class='new' d='M4 16h24M16 4v24'/>";
inline constexpr const char* kRectangle = "<path class='new' d='M6 10h20v12H6z'/>";

inline QComboBox* With(std::initializer_list<const char*> sketches, QComboBox* list) {
  int item = 0;
  for (const char* sketch : sketches) list->setItemIcon(item++, Sketch(sketch));
  return list;
}

}  // namespace letters::pictures
