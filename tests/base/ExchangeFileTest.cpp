/*
 * Tests that each ExchangeFile has a path of its own to write to, and that its destructor brings
 * the text to the shared name, where the last to end wins.
 */
#include "base/ExchangeFile.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

#include "ScratchFolder.h"
#include "base/SafeFile.h"

namespace {

constexpr const char* kShared = "C:/Zelk/temp/temp.cmx";

void Write(const ExchangeFile& file, std::string_view text) { std::ofstream(file.Path()) << text; }

TEST(ExchangeFile, EachHasItsOwnAndTheLastOneStays) {
  const ScratchFolder folder;
  ScratchFolder::Write(kShared, "former");
  {
    const ExchangeFile first(ProductPath(kShared));
    Write(first, "first");
    {
      const ExchangeFile second(ProductPath(kShared));
      Write(second, "second");
      EXPECT_EQ(ReadWholeFile(first.Path()), "first");
      EXPECT_EQ(ScratchFolder::Read(kShared), "former");
    }
    // The inner object ends first, so its text arrives first, and the outer one replaces it below.
    EXPECT_EQ(ScratchFolder::Read(kShared), "second");
  }
  EXPECT_EQ(ScratchFolder::Read(kShared), "first");
  { const ExchangeFile unwritten(ProductPath(kShared)); }
  EXPECT_EQ(ScratchFolder::Read(kShared), "first");
}

TEST(ExchangeFile, AKilledRunLeavesNoHeap) {
  const ScratchFolder folder;
  for (int run = 0; run < 5; ++run) {
    const pid_t child = fork();
    if (child == 0) {
      const ExchangeFile file(ProductPath(kShared));
      Write(file, "half");
      // SIGKILL can't be caught, so no destructor runs in the child and its half-done exchange is
      // left for the next object to clear.
      raise(SIGKILL);
    }
    waitpid(child, nullptr, 0);
  }
  { const ExchangeFile file(ProductPath(kShared)); }
  // No temp.cmx either, since no run ended with a written file.
  const std::vector<std::filesystem::path> left = FilesIn(ProductPath("C:/Zelk/temp"));
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0].filename(), "exchange.lock");
  EXPECT_FALSE(exists(ProductPath("C:/Zelk/temp/exchange.1")));
}

}  // namespace
