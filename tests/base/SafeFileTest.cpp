#include "base/SafeFile.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <utility>

#include "ScratchFolder.h"

// The system's function, which the library asks too. It tells what lay under the file's old name.
static std::string oldName, seenUnderOldName;
extern "C" int fsync(int) {
  if (!oldName.empty()) seenUnderOldName = ScratchFolder::Read(oldName);
  return 0;
}

namespace {

TEST(SafeFile, TheOldFileStaysUntilTheNewOneIsOnTheDisk) {
  const ScratchFolder folder;
  oldName = "C:/Zelk/drawing";
  ScratchFolder::Write(oldName, "old");
  WriteFileSafely(ProductPath(oldName), "new");
  EXPECT_EQ(seenUnderOldName, "old");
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

}  // namespace
