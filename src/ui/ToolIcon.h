// The tools' pictures: black is what the user has drawn, orange what the tool does with it.
#pragma once

#include <QByteArray>
#include <QIcon>
#include <string_view>

// Null where there is none. The sub-indices of some tools have pictures of their own.
QIcon ToolIcon(int tool, int subIndex = -1);

QIcon Picture(std::string_view item);  // of a list, by its English text

// Any other drawing. What is "currentColor" in it has the colour of texts, also in a dark window.
QIcon SvgIcon(const QByteArray& svg);
