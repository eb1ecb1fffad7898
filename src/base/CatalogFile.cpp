#include "base/CatalogFile.h"

#include "base/SafeFile.h"

namespace fs = std::filesystem;

bool HoldsNoEntries(const fs::path& file) {
  return fs::exists(file) && IniFile::Read(file).Sections().empty() &&
         ReadTextFile(file).text.find_first_not_of(" \t\r\n") != std::string::npos;
}

std::string EncodeUndamaged(std::string_view text, Encoding encoding) {
  const std::string bytes = Encode(text, encoding);
  return DecodeText(bytes).text == text ? bytes : Encode(text, Encoding::kUtf8WithMark);
}

void KeepCopy(const fs::path& file) {
  const std::string bytes = ReadWholeFile(file);
  for (int number = 1;; ++number) {
    const fs::path copy = file.string() + "." + std::to_string(number) + ".bak";
    if (!fs::exists(copy)) return WriteFileSafely(copy, bytes);
    if (ReadWholeFile(copy) == bytes) return;
  }
}

void ReplaceText(const fs::path& file, std::string_view text) {
  const Encoding encoding = fs::exists(file) ? ReadTextFile(file).encoding : Encoding::kUtf8;
  WriteFileSafely(file, EncodeUndamaged(text, encoding));
}
