// Tables that a spreadsheet saved in the code page of the user's country.
#pragma once

#include <QLocale>
#include <optional>
#include <string>
#include <string_view>

// Decodes a text that is no UTF-8, or nothing where it rather is one in code page 1252: tables also
// come from elsewhere.
std::optional<std::string> DecodeLocalText(std::string_view bytes, const QLocale& locale);
