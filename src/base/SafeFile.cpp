#include "base/SafeFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <tuple>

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
    std::error_code error;
    const fs::path place = fs::absolute(ProductPath(own), error).lexically_normal();
    const fs::path way = folder.lexically_normal().lexically_relative(place);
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

bool IsForbidden(int reason) { return reason == EACCES || reason == EPERM; }
bool IsFull(int reason) { return reason == ENOSPC || reason == EDQUOT; }

// Some folders let people write but not delete. There an empty copy stays from the first save, and
// this file, by which the next ones know.
fs::path SignOfCopies(const fs::path& folder) { return folder / ".zelk-copies-stay"; }

void RemoveCopy(const fs::path& copy) {
  if (unlink(copy.c_str()) == 0 || !IsForbidden(errno)) return;
  std::error_code error;
  fs::resize_file(copy, 0, error);  // Nobody should take it for one more job.
  if (std::FILE* sign = std::fopen(SignOfCopies(copy.parent_path()).c_str(), "wbx"))
    std::fclose(sign);
}

// Beside the file, whose place it will take, or among our own files if no new one may be there.
std::FILE* NewCopyFor(const fs::path& file, fs::path& copy) {
  const fs::path folder = file.parent_path(), elsewhere = ProductPath("C:/Zelk/temp");
  const bool keepsCopies = unlink(SignOfCopies(folder).c_str()) != 0 && IsForbidden(errno);
  std::FILE* out = keepsCopies ? nullptr : NewFileBeside(file, copy);
  if (out || (!keepsCopies && IsFull(errno))) return out;
  std::error_code error;
  fs::create_directories(elsewhere, error);
  return NewFileBeside(elsewhere / file.filename(), copy);
}

// Access lists, labels and tags.
std::map<std::string, std::string> AttributesOf(const fs::path& file) {
  std::string names(XATTR_LIST_MAX, '\0'), value(XATTR_SIZE_MAX, '\0');
  std::map<std::string, std::string> attributes;
  if (listxattr(file.c_str(), names.data(), names.size()) <= 0) return attributes;
  for (const char* name = names.c_str(); *name; name += std::strlen(name) + 1) {
    const ssize_t size = getxattr(file.c_str(), name, value.data(), value.size());
    attributes[name] = value.substr(0, size < 0 ? 0 : static_cast<std::size_t>(size));
  }
  return attributes;
}

// Gives the copy the file's owner, group, rights and attributes. Returns whether it has them now.
bool MakeAlike(const fs::path& copy, const fs::path& file) {
  struct stat old, now;
  if (stat(file.c_str(), &old) != 0) return true;
  std::ignore = chown(copy.c_str(), old.st_uid, old.st_gid);
  std::ignore = chmod(copy.c_str(), old.st_mode & 07777);
  const auto attributes = AttributesOf(file), given = AttributesOf(copy);
  if (given != attributes) {
    for (const auto& [name, value] : given) removexattr(copy.c_str(), name.c_str());
    for (const auto& [name, value] : attributes)
      setxattr(copy.c_str(), name.c_str(), value.data(), value.size(), 0);
  }
  return stat(copy.c_str(), &now) == 0 && now.st_uid == old.st_uid && now.st_gid == old.st_gid &&
         now.st_mode == old.st_mode && AttributesOf(copy) == attributes;
}

// Where the disk is nearly full, a file could be spoilt, and its old bytes would not fit again.
bool HasRoomFor(const fs::path& file, std::uintmax_t bytes) {
  std::error_code error;
  const fs::space_info disk = fs::space(file, error);
  return error || disk.capacity == 0 || disk.available > bytes;
}

// Whether a server deletes the file once another program closes it. The system may lend us that
// program's open file if we ask with the same flags, so these are unusual.
bool IsDoomed(const fs::path& file) {
  const int there = open(file.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
  if (there < 0) return errno == ENOENT;
  close(there);
  return false;
}

[[noreturn]] void LeaveCopy(const fs::path& copy) {
  throw std::runtime_error(
      TranslateText("Only a part of the file could be written; use this copy:") + " " +
      copy.string());
}

// Writes into the file itself, which gets its old bytes again if the disk is full.
bool WriteInto(const fs::path& file, std::string_view bytes, bool keep, const fs::path& copy) {
  if (keep) BringNamesToDisk(copy.parent_path());  // A power cut half way leaves only the copy.
  std::error_code error;
  const auto write = [&](std::FILE* out, std::string_view content) {
    const bool fits = fs::file_size(file, error) <= content.size() ||
                      ftruncate(fileno(out), std::ssize(content)) == 0;
    return WriteAndClose(out, content, keep) && fits;
  };
  const bool isNew = access(file.c_str(), F_OK) != 0;
  if (!isNew && access(file.c_str(), R_OK) != 0) return false;
  if (!isNew && IsDoomed(file)) LeaveCopy(copy);
  // Some shares let nobody read or lengthen a new file while it is written.
  const std::string old = isNew ? "" : ReadWholeFile(file);
  if (!isNew && !HasRoomFor(file, bytes.size() + old.size())) return false;
  std::FILE* out = std::fopen(file.c_str(), isNew ? "wbx" : "r+b");
  if (!out) return false;
  if (write(out, bytes)) return true;
  out = std::fopen(file.c_str(), "r+b");
  if (!out || !write(out, old)) LeaveCopy(copy);
  if (isNew) unlink(file.c_str());
  return false;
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
  const fs::path folder = fs::absolute(file, error).parent_path();  // "" in a deleted one.
  const bool isOwn = IsOwnFolder(folder);
  if (isOwn) fs::create_directories(folder, error);
  if (fs::status(folder, error).type() == fs::file_type::not_found) {
    throw std::runtime_error(TranslateText("Save to another folder, since this one is missing:") +
                             " " + folder.lexically_normal().string());
  }
  if (IsProtected(file)) Refuse(given);

  fs::path copy;
  std::FILE* out = NewCopyFor(file, copy);
  if (!out) Refuse(given);
  bool written = WriteAndClose(out, bytes, keep);
  const bool isBeside = copy.parent_path() == file.parent_path();
  errno = 0;
  if (!written || !isBeside || !MakeAlike(copy, file) ||
      std::rename(copy.c_str(), file.c_str()) != 0) {
    // A copy that is gone may have been taken for the file.
    written =
        written && !IsFull(errno) && fs::exists(copy, error) && WriteInto(file, bytes, keep, copy);
    RemoveCopy(copy);
  }
  if (!written) Refuse(given);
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
