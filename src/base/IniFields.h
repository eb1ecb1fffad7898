// Records in settings files: a section for each record, and a key for each of its fields.
//
// ForFields(record, visit) calls visit(key, field) for every stored field, in the order of the
// file. It stands in the record's own namespace, where the functions below look for it, and
// serves reading and writing.
#pragma once

#include <cmath>
#include <limits>
#include <type_traits>

#include "base/IniFile.h"
#include "base/Numbers.h"

// A key that is missing, or whose text makes no sense, leaves the field as it is.
template <class Field>
void ReadField(const IniFile& file, std::string_view section, std::string_view key, Field& field) {
  const auto text = file.Get(section, key);
  if (!text) return;
  if constexpr (std::is_same_v<Field, std::string>) {
    field = *text;
  } else if constexpr (std::is_floating_point_v<Field>) {
    const auto number = ReadNumber(*text);
    if (number && std::abs(*number) <= std::numeric_limits<int>::max())
      field = static_cast<Field>(*number);
  } else if (const auto number = ReadInteger(*text)) {
    field = static_cast<Field>(*number);
  }
}

// Numbers have all the digits that their type holds.
template <class Field>
std::string FieldText(const Field& field, char separator = DecimalSeparator()) {
  if constexpr (std::is_same_v<Field, std::string>)
    return OneLine(field);
  else if constexpr (std::is_floating_point_v<Field>)
    return GeneralText(field, std::is_same_v<Field, float> ? 7 : 15, separator);
  else
    return std::to_string(static_cast<int>(field));
}

template <class Record>
Record ReadFields(const IniFile& file, std::string_view section, Record record = {}) {
  ForFields(record,
            [&](std::string_view key, auto& field) { ReadField(file, section, key, field); });
  return record;
}

template <class Record>
void SetFields(IniFile& file, std::string_view section, Record record) {
  ForFields(record, [&](std::string_view key, const auto& field) {
    file.Set(section, key, FieldText(field));
  });
}
