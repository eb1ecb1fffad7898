#include "base/Csv.h"

#include "base/Utf8.h"

namespace {

std::string Quoted(const std::string& cell) {
  std::string quoted = "\"";
  for (const char letter : cell) {
    if (letter == '"') quoted += '"';
    quoted += letter;
  }
  return quoted + '"';
}

}  // namespace

std::string CsvLine(std::span<const std::string> cells) {
  std::string line;
  for (const std::string& cell : cells) {
    line += cell.find_first_of(";\"\r\n") == std::string::npos ? cell : Quoted(cell);
    line += ';';
  }
  return line;
}

std::string AsPlainText(const std::string& name) {
  return Trim(name).find_first_of("=+-@") == 0 ? "'" + name : name;
}
