// Which of the open windows the steps work on.
#pragma once

#include <QString>
#include <QWidget>

void WatchWindows();  // once, before the first window opens

// The window that takes the user's input: an open menu, the modal window, or the one used last.
QWidget* FrontWindow();  // null: none is open

// "Zelk - " may be left out of the caption; "#2" after it means the second such window, in the
// order of opening. Throws StepError when a user couldn't reach it.
void RaiseWindow(const QString& caption);
