#include "base/IniFile.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/Utf8.h"

namespace {

std::string_view TakeLine(std::string_view& text) {
  const std::size_t end = text.find('\n');
  std::string_view line = text.substr(0, end);
  text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
  if (line.ends_with('\r')) line.remove_suffix(1);
  return line;
}

void WriteValue(std::string_view file, std::string_view section, std::string_view key,
                std::string_view value) {
  try {
    IniFile ini = IniFile::Read(ProductPath(file));
    ini.Set(section, key, value);
    ini.Write();
  } catch (const std::exception&) {
    // A setting that can't be kept stops no work.
  }
}

}  // namespace

std::string OneLine(std::string_view text) {
  std::string line(text);
  std::replace_if(
      line.begin(), line.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
  return line;
}

IniFile IniFile::Read(const std::filesystem::path& file) {
  IniFile ini;
  ini.file_ = file;
  ini.sections_.push_back({});
  if (!std::filesystem::exists(std::filesystem::symlink_status(file))) return ini;
  const TextFile read = ReadTextFile(file);
  ini.encoding_ = read.encoding;
  for (std::string_view rest = read.text; !rest.empty();) {
    const std::string_view line = TakeLine(rest), trimmed = Trim(line);
    const std::size_t equals = line.find('=');
    const bool comment = trimmed.starts_with(';') || equals == std::string_view::npos;
    const std::string_view key = comment ? std::string_view() : Trim(line.substr(0, equals));
    if (trimmed.size() > 1 && trimmed.front() == '[' && trimmed.back() == ']') {
      ini.sections_.push_back({std::string(trimmed.substr(1, trimmed.size() - 2)), {}});
    } else {
      ini.sections_.back().lines.push_back(
          {std::string(key), std::string(key.empty() ? line : line.substr(equals + 1))});
    }
  }
  return ini;
}

std::vector<std::string> IniFile::Sections() const {
  std::vector<std::string> names;
  for (const Section& section : sections_) {
    const bool known = std::any_of(names.begin(), names.end(), [&](const std::string& name) {
      return SameName(name, section.name);
    });
    if (!section.name.empty() && !known) names.push_back(section.name);
  }
  return names;
}

std::vector<std::pair<std::string, std::string>> IniFile::Entries(std::string_view name) const {
  std::vector<std::pair<std::string, std::string>> entries;
  for (const Section& section : sections_) {
    if (!SameName(section.name, name)) continue;
    for (const Line& line : section.lines) {
      if (!line.key.empty()) entries.emplace_back(line.key, line.value);
    }
  }
  return entries;
}

const IniFile::Line* IniFile::Find(std::string_view name, std::string_view key) const {
  for (const Section& section : sections_) {
    if (!SameName(section.name, name)) continue;
    for (const Line& line : section.lines) {
      if (!line.key.empty() && SameName(line.key, key)) return &line;
    }
  }
  return nullptr;
}

std::optional<std::string> IniFile::Get(std::string_view section, std::string_view key) const {
  const Line* line = Find(section, key);
  return line ? std::optional(line->value) : std::nullopt;
}

void IniFile::Set(std::string_view name, std::string_view key, std::string_view value) {
  if (const Line* line = Find(name, key)) {
    const_cast<Line*>(line)->value = OneLine(value);
    return;
  }
  auto section = std::find_if(sections_.begin(), sections_.end(), [&](const Section& candidate) {
    return SameName(candidate.name, name);
  });
  if (section == sections_.end()) section = sections_.insert(section, {OneLine(name), {}});
  auto end = section->lines.end();  // blank lines before the next section stay there
  while (end != section->lines.begin() && std::prev(end)->key.empty() &&
         Trim(std::prev(end)->value).empty())
    --end;
  section->lines.insert(end, {OneLine(key), OneLine(value)});
}

void IniFile::Rename(std::string_view name, std::string_view newName) {
  for (Section& section : sections_) {
    if (SameName(section.name, name)) section.name = OneLine(newName);
  }
}

void IniFile::Erase(std::string_view name) {
  std::erase_if(sections_, [&](const Section& section) { return SameName(section.name, name); });
}

void IniFile::Erase(std::string_view name, std::string_view key) {
  for (Section& section : sections_) {
    if (!SameName(section.name, name)) continue;
    std::erase_if(section.lines,
                  [&](const Line& line) { return !line.key.empty() && SameName(line.key, key); });
  }
}

void IniFile::Write() const {
  std::string text;
  for (const Section& section : sections_) {
    if (!section.name.empty()) text += "[" + section.name + "]\r\n";
    for (const Line& line : section.lines)
      text += (line.key.empty() ? line.value : line.key + "=" + line.value) + "\r\n";
  }
  std::string bytes = Encode(text, encoding_);
  if (DecodeText(bytes).text != text) bytes = text;  // the code page lacks a character: UTF-8
  // Most windows close with the settings that they opened with, and shouldn't wait for the disk.
  std::error_code none;
  if (std::filesystem::is_regular_file(file_, none) && ReadWholeFile(file_) == bytes) return;
  WriteFileSafely(file_, bytes);
}

int IniReadInteger(std::string_view file, std::string_view section, std::string_view key,
                   int otherwise) {
  const auto value = IniFile::Read(ProductPath(file)).Get(section, key);
  return value ? ReadInteger(*value).value_or(otherwise) : otherwise;
}

double IniReadFloat(std::string_view file, std::string_view section, std::string_view key,
                    double otherwise) {
  const auto value = IniFile::Read(ProductPath(file)).Get(section, key);
  return value ? ReadNumber(*value).value_or(otherwise) : otherwise;
}

std::string IniReadString(std::string_view file, std::string_view section, std::string_view key,
                          std::string_view otherwise) {
  return IniFile::Read(ProductPath(file)).Get(section, key).value_or(std::string(otherwise));
}

void IniWriteInteger(std::string_view file, std::string_view section, std::string_view key,
                     int value) {
  WriteValue(file, section, key, std::to_string(value));
}

void IniWriteString(std::string_view file, std::string_view section, std::string_view key,
                    std::string_view value) {
  WriteValue(file, section, key, value);
}
