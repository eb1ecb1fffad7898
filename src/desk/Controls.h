// Finds and works the controls of a window as a user does: by name or caption, with keys and mouse.
// Everything here throws StepError when a user couldn't do it.
#pragma once

#include <QString>
#include <QWidget>
#include <string>
#include <vector>

#include "desk/ToolRun.h"

// `name` is a control's object name, else its caption; "Table[2,3]" is a cell.
void SetControl(QWidget& window, const QString& name, const QString& value);
QString ControlValue(QWidget& window, const QString& name);
void PressControl(QWidget& window, const QString& name);  // also a menu item

bool IsTable(QWidget& window, const QString& name);
std::vector<std::string> TableRows(QWidget& window, const QString& name);

void MouseOnCell(QWidget& window, const QString& name, const MouseUse& use);
void MouseInPreview(QWidget& window, const QString& name, TNodeSimple at, const MouseUse& use);
void PressKey(const QString& name);  // "Escape", "Ctrl+A"

// Name, kind, value and state of every control, separated by tabs.
std::vector<std::string> ListControls(QWidget& window);
