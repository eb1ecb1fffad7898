// A file that hands work over, such as the selection to a tool that reads it. Such files have fixed
// names in a folder that all windows and runs of the program share.
#pragma once

#include <filesystem>

// While it is in use it lies where no other window or run touches it, afterwards under the given
// name. If nothing was written, the former file stays there.
class ExchangeFile {
 public:
  explicit ExchangeFile(const std::filesystem::path& file);
  ~ExchangeFile();
  ExchangeFile(const ExchangeFile&) = delete;
  ExchangeFile& operator=(const ExchangeFile&) = delete;

  const std::filesystem::path& Path() const { return own_; }

 private:
  std::filesystem::path file_, own_;
  int lock_;
};
