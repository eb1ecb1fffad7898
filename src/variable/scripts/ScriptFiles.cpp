#include "variable/scripts/ScriptFiles.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/TextFile.h"
#include "base/Utf8.h"
#include "variable/Lines.h"
#include "variable/scripts/Script.h"

namespace variable {

namespace {

constexpr const char* kExtension = ".zsc";

std::filesystem::path ScriptsFolder() { return ProductPath("C:/Zelk/Zelk/ini/TScripts"); }

std::string TwoDigits(int number) { return std::to_string(100 + number % 100).substr(1); }

}  // namespace

std::vector<TScript> LoadScriptList() {
  std::vector<TScript> scripts;
  for (const std::filesystem::path& file : FilesIn(ScriptsFolder())) {
    if (!SameName(file.extension().string(), kExtension)) continue;
    TScript& script = scripts.emplace_back(TScript{file.filename().string(), file});
    try {
      script.Name = ScriptName(ReadTextFile(file).text, script.Name);
    } catch (const std::runtime_error&) {
      // The user hears of it when this script is chosen.
    }
  }
  return scripts;
}

std::filesystem::path NewScriptFile() {
  const LocalTime now = Now();
  return ScriptsFolder() /
         (TwoDigits(now.year) + TwoDigits(now.month) + TwoDigits(now.day) + "-" +
          TwoDigits(now.hour) + TwoDigits(now.minute) + TwoDigits(now.second) + kExtension);
}

void SaveScript(const std::filesystem::path& file, std::string_view script) {
  std::string text;
  for (const std::string_view line : LinesOf(script)) text.append(line) += "\r\n";
  // A file without a mark is read in a code page, which may lack the letters of a caption.
  const bool plain = std::ranges::all_of(text, [](unsigned char byte) { return byte < 128; });
  WriteFileSafely(file, Encode(text, plain ? Encoding::kCodePage : Encoding::kUtf8WithMark));
}

}  // namespace variable
