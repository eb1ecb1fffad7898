// Where the product's files lie.
#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

// Maps a path as the program names it ("C:\Zelk\Zelk\ini\Language.ini", in any letter case) to the
// file on this machine, below the product folder: $ZELK_HOME, or the user's data folder.
std::filesystem::path ProductPath(std::string_view given);

// For tests and `zelkdesk --home`.
void SetProductFolder(const std::filesystem::path& folder);

std::vector<std::filesystem::path> FilesIn(const std::filesystem::path& folder);  // sorted by name
