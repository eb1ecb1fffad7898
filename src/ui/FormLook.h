// What a window of rows still needs to look finished, done once before it opens.
#pragma once

#include <QDialogButtonBox>
#include <QGridLayout>
#include <QList>

// Lines up the controls of groups, and keeps rows together at the top.
void ArrangeRows(const QList<QGridLayout*>& grids);

// Gives each caption a key of its own, while letters last. The parts of a control have none.
void GiveKeys(QWidget& form, const QDialogButtonBox& bottom);

// Boxes, arrows and gaps as large as the scale factor asks for; letters grow with the font.
void Enlarge(QWidget& form);
