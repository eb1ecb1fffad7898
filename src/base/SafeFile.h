// Files that are either written whole or left as they were.
#pragma once

#include <filesystem>
#include <string_view>

// Writes beside the file, then renames; makes missing folders. Throws std::runtime_error with a
// sentence for the user.
void WriteFileSafely(const std::filesystem::path& file, std::string_view bytes);
