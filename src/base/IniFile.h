// Settings files: sections of "key=value" lines. Names are found in any letter case; order,
// comments and unknown keys are kept.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/TextFile.h"

class IniFile {
 public:
  // A missing file is empty; one that exists but can't be read throws std::runtime_error.
  static IniFile Read(const std::filesystem::path& file);

  std::vector<std::string> Sections() const;
  std::vector<std::pair<std::string, std::string>> Entries(std::string_view section) const;
  std::optional<std::string> Get(std::string_view section, std::string_view key) const;
  void Set(std::string_view section, std::string_view key, std::string_view value);
  void Rename(std::string_view section, std::string_view name);
  void Erase(std::string_view section);
  void Erase(std::string_view section, std::string_view key);
  void Write() const;  // throws std::runtime_error

 private:
  struct Line {
    std::string key;    // empty for comments and blank lines
    std::string value;  // the whole line when there is no key
  };
  struct Section {
    std::string name;  // empty: the lines before the first section
    std::vector<Line> lines;
  };
  const Line* Find(std::string_view section, std::string_view key) const;

  std::filesystem::path file_;
  Encoding encoding_ = Encoding::kUtf8;
  std::vector<Section> sections_;
};

// A value ends with its line, so line breaks become spaces.
std::string OneLine(std::string_view text);

// One value at a time. `file` is a path as the program names it (see ProductPath).
int IniReadInteger(std::string_view file, std::string_view section, std::string_view key,
                   int otherwise);
double IniReadFloat(std::string_view file, std::string_view section, std::string_view key,
                    double otherwise);
std::string IniReadString(std::string_view file, std::string_view section, std::string_view key,
                          std::string_view otherwise);
void IniWriteInteger(std::string_view file, std::string_view section, std::string_view key,
                     int value);  // never throws: a setting that can't be kept stops no work
void IniWriteString(std::string_view file, std::string_view section, std::string_view key,
                    std::string_view value);  // as IniWriteInteger
