#include "base/SafeFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "base/Paths.h"
#include "base/Translate.h"

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Refuse(const fs::path& file) {
  throw std::runtime_error(TranslateText("The file can't be written:") + " " + file.string());
}

// The file that a link stands for, also when that is missing.
fs::path BehindLinks(fs::path file) {
  constexpr int kMostLinks = 40;  // More lead in a circle.
  std::error_code error;
  for (int links = 0; links < kMostLinks && fs::is_symlink(file, error); ++links)
    file = file.parent_path() / fs::read_symlink(file);
  return file;
}

// Only these are made when they are missing. Somebody may have moved one of the user's own, and
// would look in vain for what is saved to a new one of its name.
bool IsOwnFolder(const fs::path& folder) {
  const auto holds = [&](const char* own) {
    const fs::path way = fs::absolute(folder).lexically_relative(fs::absolute(ProductPath(own)));
    return !way.empty() && *way.begin() != "..";
  };
  return holds("C:/Zelk/ini") || holds("C:/Zelk/Zelk/ini") || holds("C:/Zelk/temp");
}

// Renaming would replace a file that its owner has protected.
bool IsProtected(const fs::path& file) {
  std::error_code none;
  const auto status = fs::status(file, none);
  if (!fs::exists(status)) return false;
  const auto writers = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
  return !fs::is_regular_file(status) || (status.permissions() & writers) == fs::perms::none ||
         access(file.c_str(), W_OK) != 0;
}

// Some disks learn a new name before the bytes that it stands for. After a power cut the file would
// then be empty. Shared folders may not offer this, which is no reason to refuse.
bool BringToDisk(std::FILE* file) {
  return std::fflush(file) == 0 && (fsync(fileno(file)) == 0 || errno == EINVAL);
}

// Or a stick that is pulled out now still has the old file under the name. Where folders can't be
// brought to the disk, the new file is as safe as it gets.
void BringNamesToDisk(const fs::path& folder) {
  const int names = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (names < 0) return;
  fsync(names);
  close(names);
}

// The file must be new: whoever may write to the folder could have laid a link there, and
// containers that share it have the same process numbers.
std::FILE* NewFileBeside(const fs::path& file, fs::path& beside) {
  for (int number = getpid();; ++number) {
    beside = file;
    beside += "." + std::to_string(number) + ".new";
    std::FILE* out = std::fopen(beside.c_str(), "wbx");
    if (out || errno != EEXIST) return out;
  }
}

bool WriteAndClose(std::FILE* out, std::string_view bytes, bool keep) {
  const bool written = std::fwrite(bytes.data(), 1, bytes.size(), out) == bytes.size() &&
                       (!keep || BringToDisk(out));
  return std::fclose(out) == 0 && written;
}

}  // namespace

std::string ReadWholeFile(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  if (!in || fs::is_directory(file)) {
    throw std::runtime_error(TranslateText("The file can't be read:") + " " + file.string());
  }
  std::ostringstream bytes;
  bytes << in.rdbuf();
  return std::move(bytes).str();
}

void WriteFileSafely(const fs::path& given, std::string_view bytes, bool keep) {
  std::error_code error;
  const fs::path file = BehindLinks(given);
  const fs::path folder = fs::absolute(file).parent_path();
  const bool isOwn = IsOwnFolder(folder);
  if (isOwn) fs::create_directories(folder, error);
  if (fs::status(folder, error).type() == fs::file_type::not_found) {
    throw std::runtime_error(TranslateText("There is no such folder; save to another one:") + " " +
                             folder.lexically_normal().string());
  }
  if (IsProtected(file)) Refuse(given);

  fs::path beside;
  std::FILE* out = NewFileBeside(file, beside);
  if (!out) Refuse(given);
  const bool written = WriteAndClose(out, bytes, keep);
  if (written && fs::exists(file, error))
    fs::permissions(beside, fs::status(file).permissions(), error);
  if (written) fs::rename(beside, file, error);
  if (!written || error) {
    fs::remove(beside, error);
    Refuse(given);
  }
  // Closing a window shouldn't wait for this: after a power cut the old settings will do.
  if (keep && !isOwn) BringNamesToDisk(folder);
}

KnownFile::KnownFile(const fs::path& file, std::string_view bytes)
    : file_(file), size_(bytes.size()), hash_(std::hash<std::string_view>()(bytes)) {
  std::error_code error;
  time_ = fs::last_write_time(file, error);
}

bool KnownFile::HasChanged() const {
  std::error_code error;
  if (!fs::is_regular_file(file_, error)) return false;
  if (fs::last_write_time(file_, error) == time_ && fs::file_size(file_, error) == size_)
    return false;
  try {
    return std::hash<std::string>()(ReadWholeFile(file_)) != hash_;
  } catch (const std::runtime_error&) {
    return true;  // It has been closed to others.
  }
}
