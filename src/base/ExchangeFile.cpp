// Each file in use has a numbered folder, and the folder a byte of a common lock file. The lock
// ends with the process, also with a killed one, and the next one clears the folder. So nobody
// waits, and no more is ever left behind than there were files in use at once. Process numbers
// wouldn't do: containers and machines that share the files have the same ones.
#include "base/ExchangeFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <string>

namespace fs = std::filesystem;

namespace {

enum class Lock { kOurs, kTaken, kUnknown };  // Some shared folders know no locks.

// The lock belongs to this opening of the file, so it also holds within one process.
Lock LockByte(int file, int number) {
  struct flock byte = {};
  byte.l_type = F_WRLCK;
  byte.l_whence = SEEK_SET;
  byte.l_start = number;
  byte.l_len = 1;
  if (fcntl(file, F_OFD_SETLK, &byte) == 0) return Lock::kOurs;
  return errno == EAGAIN || errno == EACCES ? Lock::kTaken : Lock::kUnknown;
}

}  // namespace

ExchangeFile::ExchangeFile(const fs::path& file) : file_(file), own_(file) {
  const fs::path shared = file.parent_path();
  std::error_code error, ignored;
  fs::create_directories(shared, error);
  lock_ = open((shared / "exchange.lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
  for (int number = 1; !error && own_ == file_; ++number) {
    const Lock lock = LockByte(lock_, number);
    if (lock == Lock::kTaken) continue;
    const fs::path folder = shared / ("exchange." + std::to_string(number));
    bool made = fs::create_directory(folder, error);
    if (!made && lock == Lock::kOurs) {  // left by a killed run
      fs::remove_all(folder, ignored);
      made = fs::create_directory(folder, error);
    }
    // Without locks, another run may have removed its folder just when this one asked for it.
    if (error == std::errc::file_exists) error.clear();
    if (made) own_ = folder / file.filename();
  }
}

ExchangeFile::~ExchangeFile() {
  std::error_code ignored;
  if (own_ != file_) {
    fs::rename(own_, file_, ignored);
    fs::remove(own_.parent_path(), ignored);
  }
  if (lock_ >= 0) close(lock_);
}
