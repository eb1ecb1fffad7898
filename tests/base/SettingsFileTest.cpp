/*
 * Writes settings into real files of a scratch folder and compares the bytes left behind. A write
 * replaces the line of its key or adds what is lacking, and the other lines keep their text and
 * order.
 */
#include <gtest/gtest.h>

#include "ScratchFolder.h"
#include "base/IniFile.h"
#include "base/SafeFile.h"

namespace {

constexpr std::string_view kFile = "C:\\Zelk\\Zelk\\ini\\TGridFm\\config.ini";

TEST(SettingsFile, NamesInAnyCaseAndWhatItDoesNotKnowStays) {
  const ScratchFolder scratch;
  scratch.Write(kFile,
                "; mine\r\n[Form]\r\nCellWidth = 12,5\r\nother=1\r\n\r\n[Größe]\r\na=b=c\r\n");
  EXPECT_EQ(IniReadFloat("c:/ZELK/zelk/INI/tgridfm/CONFIG.ini", "form", "cellwidth", 0), 12.5);
  IniWriteInteger(kFile, "FORM", "CELLWIDTH", 7);
  // Each CR or LF in a name or value becomes a space; otherwise "[y]" would begin a section of its
  // own.
  IniWriteString(kFile, "GRÖSSE", "new\n[x]", "1\r\n[y]");
  // Case folding doesn't turn ß into SS: this finds [Größe], while GRÖSSE above got a new section.
  IniWriteString(kFile, "GRÖßE", "A", "ü");
  EXPECT_EQ(scratch.Read(kFile),
            "; mine\r\n[Form]\r\nCellWidth=7\r\nother=1\r\n\r\n[Größe]\r\na=ü\r\n"
            "[GRÖSSE]\r\nnew [x]=1  [y]\r\n");
}

TEST(SettingsFile, KeepsTheEncodingWhileItCan) {
  const ScratchFolder scratch;
  const struct {
    // UTF-16 text holds zero bytes, which would end a plain literal, so its views carry a length:
    // the mark and "[A]" make 2 + 3 * 2 = 8 bytes.
    std::string_view before, after;
  } cases[] = {
      {"[A]\r\nx=\xFC\r\n", "[A]\r\nx=\xFC\r\ny=\xE4\r\n"},
      {"\xEF\xBB\xBF[A]\r\nx=1\r\n", "\xEF\xBB\xBF[A]\r\nx=1\r\ny=ä\r\n"},
      {std::string_view("\xFF\xFE[\0A\0]\0", 8),
       std::string_view("\xFF\xFE[\0A\0]\0\r\0\n\0y\0=\0\xE4\0\r\0\n\0", 22)},
  };
  for (const auto& [before, after] : cases) {
    scratch.Write(kFile, before);
    IniWriteString(kFile, "A", "y", "ä");
    EXPECT_EQ(scratch.Read(kFile), after);
    // The first file's single bytes have no place for these letters, so only the text read back is
    // compared, not the encoding.
    IniWriteString(kFile, "A", "y", "Ж€😀");
    EXPECT_EQ(IniReadString(kFile, "A", "y", ""), "Ж€😀");
  }
}

TEST(SettingsFile, ProtectedOrUnreadableFilesAreLeftAlone) {
  const ScratchFolder scratch;
  scratch.Write(kFile, "[Form]\r\na=1\r\n");
  std::filesystem::permissions(ProductPath(kFile), std::filesystem::perms::owner_read);
  // A setting that can't be saved is dropped without an exception, whereas WriteFileSafely throws
  // for the same file.
  IniWriteInteger(kFile, "Form", "a", 2);
  EXPECT_EQ(IniReadInteger(kFile, "Form", "a", 0), 1);
  EXPECT_THROW(WriteFileSafely(ProductPath(kFile), "x"), std::runtime_error);

  std::filesystem::create_directories(ProductPath("C:\\Zelk\\folder.ini"));
  // Something unreadable under the name throws, so the caller doesn't mistake the default for a
  // stored value.
  EXPECT_THROW(IniReadInteger("C:\\Zelk\\folder.ini", "Form", "a", 0), std::runtime_error);
  const auto folder = ProductPath(kFile).parent_path();
  EXPECT_EQ(FilesIn(folder).size(), 1u) << "nothing half written lies beside it";
}

}  // namespace
