// The desk's own line icons, in the colour of the window's text.
#pragma once

#include <QColor>
#include <QIcon>

enum class DeskIcon { kOpen, kSave, kUndo, kRedo, kShapes, kNodes, kZoomIn, kZoomOut, kPage };

QIcon IconOf(DeskIcon icon, const QColor& color);
