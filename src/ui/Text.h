// Between the program's texts (UTF-8, English) and what Qt shows.
#pragma once

#include <QString>
#include <string>
#include <string_view>

inline QString FromUtf8(std::string_view text) {
  return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}

QString Translated(std::string_view english);
QString Caption(std::string_view english);  // translated, for controls in which "&" marks a key
