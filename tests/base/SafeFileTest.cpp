#include "base/SafeFile.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "ScratchFolder.h"

namespace {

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
