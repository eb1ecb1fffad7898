/*
 * Checks that AppendText follows the encoding a log already has, begins a new or empty one as
 * marked UTF-8, and writes "?" where single bytes lack a letter.
 */
#include "base/TextFile.h"

#include <gtest/gtest.h>

#include "ScratchFolder.h"

TEST(TextFile, ALogGoesOnAsItWasBegun) {
  const ScratchFolder folder;
  const struct {
    const char *begun, *after;
  } cases[] = {{nullptr, "\xEF\xBB\xBFé Я\n"},
               {"", "\xEF\xBB\xBFé Я\n"},  // emptied by hand
               {"old\n", "old\n\xE9 ?\n"},
               {"\xE4\n", "\xE4\n\xE9 ?\n"},
               {"\xEF\xBB\xBFold\n", "\xEF\xBB\xBFold\né Я\n"},
               {"ä\n", "ä\né Я\n"}};
  for (const auto& [begun, after] : cases) {
    const std::string log = "C:/Zelk/log.csv";
    // A null begun stands for a log that doesn't exist yet.
    if (begun) ScratchFolder::Write(log, begun);
    AppendText(ProductPath(log), "é Я\n");
    EXPECT_EQ(ScratchFolder::Read(log), after);
    std::filesystem::remove(ProductPath(log));
  }
}
