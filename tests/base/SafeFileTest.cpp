#include "base/SafeFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <functional>
#include <future>
#include <utility>
#include <vector>

#include "ScratchFolder.h"

// The system's function, which the library asks too. It tells what lay under the file's old name
// when a file or folder was brought to the disk.
static std::string oldName;
static std::vector<std::string> seenUnderOldName;
static int syncsUntilFull = 0;
static std::function<void(int)> watcher;  // Another program that sees the copy.
extern "C" int fsync(int open) {
  if (watcher) watcher(open);
  if (syncsUntilFull > 0 && --syncsUntilFull == 0) return -1;
  struct stat what;
  if (oldName.empty() || fstat(open, &what) != 0) return 0;
  seenUnderOldName.push_back((S_ISDIR(what.st_mode) ? "folder with " : "file beside ") +
                             ScratchFolder::Read(oldName));
  return 0;
}

// Some shares let people write new files, but neither delete them nor give them a length.
static bool isStrictShare = false;
extern "C" int unlink(const char* file) noexcept {
  const bool isBarred = isStrictShare && access(file, F_OK) == 0;
  if (isBarred) errno = EACCES;
  return isBarred ? -1 : unlinkat(AT_FDCWD, file, 0);
}
extern "C" int rename(const char* file, const char* name) noexcept {
  if (isStrictShare) errno = EACCES;
  return isStrictShare ? -1 : renameat(AT_FDCWD, file, AT_FDCWD, name);
}
extern "C" int ftruncate(int open, off_t size) noexcept {
  if (isStrictShare) errno = EOPNOTSUPP;
  return isStrictShare ? -1 : static_cast<int>(syscall(SYS_ftruncate, open, size));
}

// A full disk takes no new files, but may still take bytes into old ones.
static std::string fullFolder;
static std::atomic<int> newFiles = 0;
extern "C" std::FILE* fopen(const char* file, const char* mode) {
  if (std::string_view(mode).ends_with('x')) {
    ++newFiles;
    if (!fullFolder.empty() && std::string_view(file).starts_with(fullFolder)) {
      errno = ENOSPC;
      return nullptr;
    }
  }
  return fopen64(file, mode);
}

namespace {

TEST(SafeFile, TheOldFileStaysUntilTheNewOneIsOnTheDiskAndThenTheNameFollows) {
  const ScratchFolder folder;
  oldName = "C:/Zelk/drawing";
  ScratchFolder::Write(oldName, "old");
  seenUnderOldName.clear();
  WriteFileSafely(ProductPath(oldName), "new");
  EXPECT_EQ(seenUnderOldName, (std::vector<std::string>{"file beside old", "folder with new"}));
  EXPECT_EQ(ScratchFolder::Read(std::exchange(oldName, "")), "new");
}

TEST(SafeFile, SavingFollowsNoLinkThatWasLaidInItsWay) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/victim", "precious");
  const std::filesystem::path file = ProductPath("C:/Zelk/drawing");
  std::filesystem::path beside = file;
  beside += "." + std::to_string(getpid()) + ".new";
  std::filesystem::create_symlink(ProductPath("C:/Zelk/victim"), beside);
  WriteFileSafely(file, "new");
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/victim"), "precious");
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/drawing"), "new");
  EXPECT_FALSE(std::filesystem::is_symlink(file));
}

// So do containers that share the folder.
TEST(SafeFile, WritersWithTheSameProcessNumberDontDisturbEachOther) {
  const ScratchFolder folder;
  const std::string text(100'000, 'x');
  std::vector<std::future<void>> writers;
  for (int writer = 0; writer < 4; ++writer) {
    writers.push_back(std::async(std::launch::async, [&] {
      for (int i = 0; i < 50; ++i) WriteFileSafely(ProductPath("C:/Zelk/shared"), text, false);
    }));
  }
  for (std::future<void>& writer : writers) EXPECT_NO_THROW(writer.get());
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/shared"), text);
  EXPECT_EQ(FilesIn(ProductPath("C:/Zelk")).size(), 1u);
}

// A new one would lock out colleagues. Root may replace any file, so the test goes on as nobody.
TEST(SafeFile, AFileThatMayNotBeReplacedGetsTheBytesOrStaysAsItWas) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/jobs/drawing", "the old one");
  const std::filesystem::path home = ProductPath("C:/Zelk"), jobs = home / "jobs",
                              file = jobs / "drawing";
  const uid_t user = geteuid(), nobody = 65534;
  chmod(home.c_str(), 0777);
  chmod(file.c_str(), 0666);
  EXPECT_EQ(seteuid(user == 0 ? nobody : user), 0);
  const bool isInReach = eaccess(file.c_str(), W_OK) == 0;
  EXPECT_EQ(seteuid(user), 0);
  if (!isInReach) GTEST_SKIP() << "Scratch files are for root alone.";
  for (const mode_t rights : {0777, 0555}) {
    chmod(jobs.c_str(), rights);
    EXPECT_EQ(seteuid(user == 0 ? nobody : user), 0);
    EXPECT_NO_THROW(WriteFileSafely(file, "new"));
    if (rights == 0555) {
      syncsUntilFull = 3;  // There is room for the copy only, whose name is on the disk, too.
      EXPECT_THROW(WriteFileSafely(file, "much newer"), std::runtime_error);
    }
    EXPECT_EQ(seteuid(user), 0);
    EXPECT_EQ(ReadWholeFile(file), "new");
    struct stat now;
    EXPECT_EQ(stat(file.c_str(), &now), 0);
    EXPECT_EQ(now.st_uid, user);
    EXPECT_EQ(FilesIn(jobs).size() + FilesIn(home / "temp").size(), 1u);
  }
  chmod(jobs.c_str(), 0777);
}

// Prices are shared by links. The common folder isn't the program's, however a link names it.
TEST(SafeFile, NoFolderIsMadeForALinkFromTheSettings) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/Zelk/ini/costs/config.ini", "");
  const std::filesystem::path prices = ProductPath("C:/Zelk/Zelk/ini/costs") / "materials.ini";
  std::filesystem::create_symlink("../../../common/materials.ini", prices);
  EXPECT_THROW(WriteFileSafely(prices, "new"), std::runtime_error);
  EXPECT_FALSE(std::filesystem::exists(ProductPath("C:/Zelk/common")));
}

TEST(SafeFile, ANewFileComesToAShareThatLetsPeopleOnlyWrite) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/jobs/old.cnc", "");
  isStrictShare = true;
  EXPECT_NO_THROW(WriteFileSafely(ProductPath("C:/Zelk/jobs/part.cnc"), "G0"));
  const std::size_t files = FilesIn(ProductPath("C:/Zelk/jobs")).size();
  EXPECT_NO_THROW(WriteFileSafely(ProductPath("C:/Zelk/jobs/next.cnc"), "G1"));
  isStrictShare = false;
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/jobs/part.cnc"), "G0");
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/jobs/next.cnc"), "G1");
  EXPECT_EQ(FilesIn(ProductPath("C:/Zelk/jobs")).size(), files + 1);  // Copies don't pile up.
}

TEST(SafeFile, AFullDiskKeepsTheOldFile) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/jobs/drawing", "old");
  fullFolder = ProductPath("C:/Zelk/jobs").string();
  EXPECT_THROW(WriteFileSafely(ProductPath("C:/Zelk/jobs/drawing"), "new"), std::runtime_error);
  fullFolder.clear();
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/jobs/drawing"), "old");
}

// Programs of plotters and clouds watch a folder, and may take whatever comes there.
TEST(SafeFile, AJobThatIsTakenBeforeItHasItsNameIsNotWrittenTwice) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/jobs/old.cnc", "");
  const std::filesystem::path jobs = ProductPath("C:/Zelk/jobs"), job = jobs / "part.cnc";
  newFiles = 0;
  WriteFileSafely(job, "G0");
  EXPECT_EQ(newFiles, 1);
  std::filesystem::remove(job);
  watcher = [&](int) {
    for (const std::filesystem::path& file : FilesIn(jobs)) std::filesystem::remove(file);
  };
  EXPECT_THROW(WriteFileSafely(job, "G0"), std::runtime_error);
  watcher = {};
  EXPECT_TRUE(FilesIn(jobs).empty());
}

TEST(SafeFile, TheNewFileHasTheTagsOfTheOldOneAndNoOthers) {
  const ScratchFolder folder;
  ScratchFolder::Write("C:/Zelk/drawing", "old");
  const std::filesystem::path file = ProductPath("C:/Zelk/drawing");
  if (setxattr(file.c_str(), "user.tag", "cafe", 4, 0) != 0) GTEST_SKIP() << "no tags here";
  struct stat old, now;
  EXPECT_EQ(stat(file.c_str(), &old), 0);
  // Some folders hand theirs down.
  watcher = [](int open) { fsetxattr(open, "user.folder", "x", 1, 0); };
  WriteFileSafely(file, "new");
  watcher = {};
  EXPECT_EQ(stat(file.c_str(), &now), 0);
  EXPECT_NE(now.st_ino, old.st_ino);  // Readers of the old one never see half a file.
  std::string names(100, '\0');
  names.resize(std::max<ssize_t>(0, listxattr(file.c_str(), names.data(), names.size())));
  EXPECT_EQ(names, std::string("user.tag") + '\0');
}

}  // namespace
