// The tools' pictures: black is what the user has drawn, orange what the tool does with it.
#pragma once

#include <QByteArray>
#include <QIcon>
#include <string_view>

// Null where there is none. The sub-indices of some tools have pictures of their own.
QIcon ToolIcon(int tool, int subIndex = -1);

// Of a list item by its English text; for buttons also "Add", "Delete", "Lock", "Options" and
// "Undo". A trade adds its own by a .qrc file with the prefix "/items".
QIcon Picture(std::string_view item);

// A small drawing in the look of the others, from SVG elements whose lines are 2 wide:
// Sketch("<path d='M4 16h24'/><circle class='new' cx='16' cy='16' r='6'/>"). The class "new" is
// orange.
QIcon Sketch(std::string_view elements, QSize size = {32, 32});

// Any other drawing. What is "currentColor" in it has the colour of texts, also in a dark window.
QIcon SvgIcon(const QByteArray& svg);
