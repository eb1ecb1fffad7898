// Files as a whole: read at once, and either written completely or left as they were.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Throws std::runtime_error with a sentence for the user.
std::string ReadWholeFile(const std::filesystem::path& file);

// Writes beside the file, then renames; makes missing folders. Throws std::runtime_error with a
// sentence for the user. What is kept survives a power cut, for which the disk needs its time; a
// file that only hands something over needn't be kept.
void WriteFileSafely(const std::filesystem::path& file, std::string_view bytes, bool keep = true);
