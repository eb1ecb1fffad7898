/*
 * Tests lookups in the [Language] section: case and outer blanks don't matter, and a text without
 * an entry comes back trimmed.
 */
#include "base/Translate.h"

#include <gtest/gtest.h>

#include "ScratchFolder.h"
#include "base/ToolNames.h"

namespace {

constexpr std::string_view kLanguageFile = "C:\\Zelk\\Zelk\\ini\\Language.ini";

TEST(Translate, LooksUpTrimmedTextsInAnyCase) {
  const ScratchFolder scratch;
  scratch.Write(kLanguageFile, "[Language]\r\nnesting=Verschachteln\r\nOff=\r\n");
  EXPECT_EQ(TranslateText("  Nesting "), "Verschachteln");
  EXPECT_EQ(UndoName(0), "Zelk Verschachteln");
  // An empty entry still counts as a translation.
  EXPECT_EQ(TranslateText("Off"), "");
  EXPECT_EQ(TranslateText(" Area "), "Area");
  EXPECT_EQ(TranslateText("   "), "");
}

TEST(Translate, CollectsMissingTexts) {
  const ScratchFolder scratch;
  SetCollectMode(true);
  TranslateText("Sheet width");
  // Not collected, as its "=" would end the key too early.
  TranslateText("a=b");
  SetCollectMode(false);
  EXPECT_EQ(scratch.Read(kLanguageFile), "[Language]\r\nSheet width=Sheet width\r\n");
}

}  // namespace
