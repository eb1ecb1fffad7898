// A product folder for one test, gone afterwards.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>

#include "base/Paths.h"

// Gives the program a fresh product folder in the system's temporary directory and deletes it with
// all its content at the end of the scope. Write and Read are static but go through ProductPath,
// so they need a living ScratchFolder.
class ScratchFolder {
 public:
  ScratchFolder() {
    std::filesystem::create_directories(folder_);
    SetProductFolder(folder_);
  }
  ~ScratchFolder() { std::filesystem::remove_all(folder_); }

  // Files by the names that the program gives them.
  static void Write(std::string_view file, std::string_view bytes) {
    const auto path = ProductPath(file);
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << bytes;
  }
  static std::string Read(std::string_view file) {
    std::ifstream in(ProductPath(file), std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }

 private:
  static inline int count_ = 0;
  // The process number keeps test programs that run side by side apart.
  std::filesystem::path folder_ =
      std::filesystem::temp_directory_path() /
      ("zelk-test-" + std::to_string(getpid()) + "-" + std::to_string(++count_));
};
