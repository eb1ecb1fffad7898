// The mouse on a widget, with the events that Qt sends for a real one.
#pragma once

#include <QPointF>
#include <QWidget>

#include "desk/ToolRun.h"

// `to` is where a drag ends. Places are fractions of pixels, so that millimetres arrive unrounded.
void UseMouseOn(QWidget& widget, QPointF at, QPointF to, const MouseUse& use);
