#include "base/Csv.h"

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
