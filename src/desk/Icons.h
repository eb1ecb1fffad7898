// The desk's own line icons.
#pragma once

#include <QIcon>

enum class DeskIcon { kOpen, kSave, kUndo, kRedo, kShapes, kNodes, kZoomIn, kZoomOut, kPage };

QIcon IconOf(DeskIcon icon);
