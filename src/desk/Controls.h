// Finds and works the controls of a window as a user does: by name or caption, with keys and mouse.
// Everything here throws StepError when a user couldn't do it.
#pragma once

#include <QString>
#include <QWidget>
#include <string>
#include <vector>

// The window that takes the user's input: an open menu, the modal window, or the one used last.
QWidget* FrontWindow();  // null: none is open
void WatchWindows();     // once, before the first window opens

// `name` is a control's object name, else its caption.
void SetControl(QWidget& window, const QString& name, const QString& value);
QString ControlValue(QWidget& window, const QString& name);
void PressControl(QWidget& window, const QString& name);  // also a menu item

void PressKey(const QString& name);  // "Escape", "Ctrl+A"

// Name, kind, value and state of every control, separated by tabs.
std::vector<std::string> ListControls(QWidget& window);
