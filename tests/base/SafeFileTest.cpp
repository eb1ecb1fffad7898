#include "base/SafeFile.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <future>
#include <utility>
#include <vector>

#include "ScratchFolder.h"

// The system's function, which the library asks too. It tells what lay under the file's old name
// when a file or folder was brought to the disk.
static std::string oldName;
static std::vector<std::string> seenUnderOldName;
extern "C" int fsync(int open) {
  struct stat what;
  if (oldName.empty() || fstat(open, &what) != 0) return 0;
  seenUnderOldName.push_back((S_ISDIR(what.st_mode) ? "folder with " : "file beside ") +
                             ScratchFolder::Read(oldName));
  return 0;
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

}  // namespace
