#include "base/SafeFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <future>
#include <utility>
#include <vector>

#include "ScratchFolder.h"

// The system's function, which the library asks too. It tells what lay under the file's old name
// when a file or folder was brought to the disk.
static std::string oldName;
static std::vector<std::string> seenUnderOldName;
static int syncsUntilFull = 0;
extern "C" int fsync(int open) {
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
  if (isStrictShare) errno = EACCES;
  return isStrictShare ? -1 : unlinkat(AT_FDCWD, file, 0);
}
extern "C" int ftruncate(int open, off_t size) noexcept {
  if (isStrictShare) errno = EOPNOTSUPP;
  return isStrictShare ? -1 : static_cast<int>(syscall(SYS_ftruncate, open, size));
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
  isStrictShare = true;
  EXPECT_NO_THROW(WriteFileSafely(ProductPath("C:/Zelk/part.cnc"), "G0"));
  isStrictShare = false;
  EXPECT_EQ(ScratchFolder::Read("C:/Zelk/part.cnc"), "G0");
}

}  // namespace
