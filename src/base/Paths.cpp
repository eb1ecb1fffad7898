#include "base/Paths.h"

#include <algorithm>
#include <cstdlib>
#include <string>

#include "base/Utf8.h"

namespace fs = std::filesystem;

namespace {

constexpr std::string_view kRoot = "C:/Zelk";

fs::path UsersFolder() {
  const auto variable = [](const char* name) {
    const char* value = std::getenv(name);
    return fs::path(value ? value : "");
  };
  if (const fs::path home = variable("ZELK_HOME"); !home.empty()) return home;
  if (const fs::path data = variable("XDG_DATA_HOME"); data.is_absolute()) return data / "Zelk";
  return variable("HOME") / ".local/share/Zelk";
}

fs::path& ProductFolder() {
  static fs::path folder = UsersFolder();
  return folder;
}

// Returns the name as it is spelt on disk, or as it was asked for when there is no such file.
fs::path Find(const fs::path& folder, const std::string& name) {
  std::error_code error;
  if (fs::exists(folder / name, error)) return folder / name;
  for (const auto& entry : fs::directory_iterator(folder, error)) {
    if (SameName(entry.path().filename().string(), name)) return entry.path();
  }
  return folder / name;
}

}  // namespace

fs::path ProductPath(std::string_view given) {
  std::string path(given);
  std::replace(path.begin(), path.end(), '\\', '/');
  const std::string_view rest = std::string_view(path).substr(std::min(path.size(), kRoot.size()));
  const bool ours = SameName(std::string_view(path).substr(0, kRoot.size()), kRoot);
  if (!ours || (!rest.empty() && rest.front() != '/')) return fs::path(given);
  fs::path found = ProductFolder();
  for (const fs::path& part : fs::path(rest).relative_path()) {
    if (!part.empty()) found = Find(found, part.string());
  }
  return found;
}

void SetProductFolder(const fs::path& folder) { ProductFolder() = folder; }

std::vector<fs::path> FilesIn(const fs::path& folder) {
  std::vector<fs::path> files;
  std::error_code error;
  for (const auto& entry : fs::directory_iterator(folder, error)) {
    if (entry.is_regular_file(error)) files.push_back(entry.path());
  }
  std::sort(files.begin(), files.end(), [](const fs::path& a, const fs::path& b) {
    const std::string first = FoldCase(a.filename().string());
    const std::string second = FoldCase(b.filename().string());
    return first != second ? first < second : a < b;
  });
  return files;
}
