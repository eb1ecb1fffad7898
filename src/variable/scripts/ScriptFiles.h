// The folder of the user's scripts.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace variable {

struct TScript {
  std::string Name;
  std::filesystem::path FileName;
};

std::vector<TScript> LoadScriptList();  // in the order of the files' names
std::filesystem::path NewScriptFile();  // It is named after the present second.

// A failure is thrown as a sentence for the user.
void SaveScript(const std::filesystem::path& file, std::string_view script);

}  // namespace variable
