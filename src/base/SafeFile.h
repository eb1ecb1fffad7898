// Files as a whole: read at once, and either written completely or left as they were.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Throws std::runtime_error with a sentence for the user.
std::string ReadWholeFile(const std::filesystem::path& file);

// Writes beside the file, then renames. A file that may not be replaced, or would change its owner
// or rights, gets the bytes itself. Missing folders are made for settings only. Throws
// std::runtime_error with a sentence for the user. What is kept survives a power cut, for which the
// disk needs its time; a file that only hands something over needn't be kept.
void WriteFileSafely(const std::filesystem::path& file, std::string_view bytes, bool keep = true);

// Remembers what a file held when it was read or written here.
class KnownFile {
 public:
  KnownFile() = default;
  KnownFile(const std::filesystem::path& file, std::string_view bytes);

  // Whether somebody else has written something else to it since. It is only read when its time or
  // its size is another one.
  bool HasChanged() const;
  const std::filesystem::path& Path() const { return file_; }

 private:
  std::filesystem::path file_;
  std::filesystem::file_time_type time_;
  std::uintmax_t size_ = 0;
  std::size_t hash_ = 0;
};
