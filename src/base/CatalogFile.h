// Lists that a shop keeps for good, such as its materials: a settings file with a section for each
// entry. People also write these files by hand, so what was only looked at stays as it is, and what
// was not understood is kept in a copy.
#pragma once

#include <vector>

#include "base/IniFields.h"

// Whether the file holds text but no section, so that it must be damaged.
bool HoldsNoEntries(const std::filesystem::path& file);

// The bytes of the text in this encoding or, where that would damage it, in UTF-8 with a mark.
std::string EncodeUndamaged(std::string_view text, Encoding encoding);

// Copies the file to "materials.ini.1.bak" or the like, unless such a copy exists.
void KeepCopy(const std::filesystem::path& file);

void ReplaceText(const std::filesystem::path& file, std::string_view text);  // keeps its encoding

// `usual` gives the entry of a section before its fields are read, from the entries before it and
// the text of its "ID", if it has one.
template <class Entry>
std::vector<Entry> ReadCatalog(const std::filesystem::path& file, const auto& usual) {
  const IniFile ini = IniFile::Read(file);
  std::vector<Entry> entries;
  for (const std::string& section : ini.Sections())
    entries.push_back(ReadFields<Entry>(ini, section, usual(entries, ini.Get(section, "ID"))));
  return entries;
}

template <class Entry>
std::string CatalogText(std::vector<Entry> entries, char separator) {
  std::string text;
  for (std::size_t position = 0; position < entries.size(); ++position) {
    text += "[" + std::to_string(position) + "]\r\n";
    ForFields(entries[position], [&](const std::string& key, const auto& field) {
      text += key + "=" + FieldText(field, separator) + "\r\n";
    });
  }
  return text;
}

// `read` is what the file held when it was opened. If it holds anything else now, it was not quite
// understood, or somebody has changed it meanwhile. No entries leave no file, but a link to one
// that several people share stays.
template <class Entry>
void WriteCatalog(const std::filesystem::path& file, const std::vector<Entry>& entries,
                  const std::vector<Entry>& read) {
  const bool exists = std::filesystem::exists(file);
  const std::string old = exists ? ReadTextFile(file).text : "";
  const auto isOld = [&](const std::vector<Entry>& list) {  // in the numbers of any locale
    return old == CatalogText(list, '.') || old == CatalogText(list, ',');
  };
  if (isOld(entries)) return;  // A protected file is no fault until it must change.
  if (exists && !isOld(read)) KeepCopy(file);
  if (entries.empty() && !std::filesystem::is_symlink(file))
    std::filesystem::remove(file);
  else
    ReplaceText(file, CatalogText(entries, DecimalSeparator()));
}
