// The program zelkdesk as scripts call it.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <QCoreApplication>
#include <cstdio>
#include <fstream>

#include "ScratchFolder.h"

namespace {

struct Result {
  int code;
  std::string output;  // errors included
};

Result ZelkDesk(const std::string& arguments,
                const std::string& program = QCoreApplication::applicationDirPath().toStdString() +
                                             "/zelkdesk") {
  // Without a UTF-8 locale, as on a minimal machine, Qt would add remarks of its own.
  FILE* pipe = popen(("LC_ALL=C \"" + program + "\" " + arguments + " 2>&1").c_str(), "r");
  std::string output;
  for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
  return {WEXITSTATUS(pclose(pipe)), output};
}

class CommandLineTest : public testing::Test {
 protected:
  void SetUp() override {
    ScratchFolder::Write(
        "C:\\Zelk\\plate.svg",
        "<svg xmlns='http://www.w3.org/2000/svg' width='100mm' height='50mm' "
        "viewBox='0 0 100 50'><rect id='plate' x='10' y='5' width='30' height='20' "
        "fill='#ff0000'/><path id='cut' d='M50,10 L70,10' fill='none' "
        "stroke='#0000ff' stroke-width='0.5'/></svg>");
  }
  std::string File(const std::string& name) { return ProductPath("C:\\Zelk\\" + name).string(); }

  // The program without its plug-in.
  void CopyProgram() {
    std::filesystem::copy_file(bin / "zelkdesk", File("zelkdesk"));
    for (const char* library : {"libzelkcore.so", "libdesk.so"})
      std::filesystem::create_symlink(bin / library, File(library));
  }

  const std::filesystem::path bin = QCoreApplication::applicationDirPath().toStdString();
  ScratchFolder folder;
};

TEST_F(CommandLineTest, PrintsTheDrawing) {
  const Result result = ZelkDesk(File("plate.svg") + " --select plate --shapes");
  EXPECT_EQ(result.code, 0);
  const auto id = [](const std::string& line) { return line.substr(6, line.find(',') - 6); };
  const std::size_t second = result.output.find('\n') + 1;
  ASSERT_NE(second, 0u) << result.output;
  EXPECT_EQ(
      result.output,
      "{\"id\":" + id(result.output) +
          ",\"name\":\"cut\",\"kind\":\"curve\",\"parent\":null,\"page\":1,\"layer\":\"Layer 1\","
          "\"box\":[50,40,70,40],\"fill\":null,\"outline\":\"#0000ff\",\"width\":0.5,"
          "\"selected\":false,\"paths\":[{\"closed\":false,\"nodes\":[[\"M\",50,40],"
          "[\"L\",70,40]]}]}\n"
          "{\"id\":" +
          id(result.output.substr(second)) +
          ",\"name\":\"plate\",\"kind\":\"rectangle\",\"parent\":null,\"page\":1,"
          "\"layer\":\"Layer 1\",\"box\":[10,25,40,45],\"fill\":\"#ff0000\",\"outline\":null,"
          "\"width\":0,\"selected\":true}\n");
}

TEST_F(CommandLineTest, SavesAndNamesTheStepThatFails) {
  const Result saved = ZelkDesk(File("plate.svg") + " --save " + File("a.png") + " --save " +
                                File("a.cmx") + " --shot " + File("desk.png") + " --steps");
  EXPECT_EQ(saved.code, 0) << saved.output;
  EXPECT_EQ(saved.output, "");
  for (const char* file : {"a.png", "a.cmx", "desk.png"}) {
    EXPECT_GT(std::filesystem::file_size(File(file)), 100u) << file;
  }
  const struct {
    std::string arguments, says;
  } failures[] = {
      {File("none.svg") + " --steps", "none.svg"},
      {File("plate.svg") + " --select plate,lid", "--select plate,lid: There is no shape \"lid\"."},
      {"--press OK", "--press OK: No window is open."},
      {"--undo some", "--undo some: \"some\" is no whole number."},
      {"--click 10,20", "--click 10,20: A click on the page was not used."},
      {"--wobble", "There is no step --wobble"},
      {"--set", "--set needs a value."},
  };
  for (const auto& one : failures) {
    const Result result = ZelkDesk(one.arguments);
    EXPECT_EQ(result.code, 1) << one.arguments;
    EXPECT_NE(result.output.find("error: "), std::string::npos) << result.output;
    EXPECT_NE(result.output.find(one.says), std::string::npos) << result.output;
  }
}

TEST_F(CommandLineTest, StartsAsADesktopRestoresItsPrograms) {
  EXPECT_EQ(ZelkDesk("-session 10ab_17 --steps").code, 0);
}

TEST_F(CommandLineTest, SavesUnderNamesWithoutTheirEnding) {
  for (const std::string name : {"out", "Front 12.5"}) {
    const Result saved =
        ZelkDesk(File("plate.svg") + " --answer '" + File(name) + "' --do 'Save as...'");
    EXPECT_EQ(saved.output, "message save: Save\n");
    EXPECT_TRUE(std::filesystem::exists(File(name + ".svg"))) << name;
  }
}

// An update replaces the plug-in alone. What it needs may be missing in the installed core, and
// must not be missed amid the work.
TEST_F(CommandLineTest, RefusesAPlugInThatIsNewerThanItsCore) {
  std::ifstream in(bin / "libZelk25x64.so", std::ios::binary);
  std::string plugIn{std::istreambuf_iterator<char>(in), {}};
  const std::size_t function = plugIn.find("_Z7AskText");
  ASSERT_NE(function, std::string::npos);
  plugIn[function + 3] = 'a';
  ScratchFolder::Write("C:/Zelk/libZelk25x64.so", plugIn);
  CopyProgram();
  EXPECT_EQ(ZelkDesk("--tool 8", File("zelkdesk")).output,
            "message error: The tools do not fit the rest of Zelk, so install all of it anew.\n");
}

// Drawings are saved as new files, and pictures of windows over the old ones.
TEST_F(CommandLineTest, KeepsItsToolsWhenTheyAreReplacedMeanwhile) {
  CopyProgram();
  std::filesystem::copy_file(bin / "libZelk25x64.so", File("libZelk25x64.so"));
  for (const char* name : {"new.svg", "new.png"})
    std::filesystem::create_symlink("libZelk25x64.so", File(name));
  const std::string replace = "--save " + File("new.svg"), writeOver = "--shot " + File("new.png");
  EXPECT_EQ(ZelkDesk(replace + " --tool 8 --press OK", File("zelkdesk")).output, "");
  EXPECT_EQ(ZelkDesk(writeOver + " --tool 8", File("zelkdesk")).output,
            "message error: Zelk has been updated. Save the drawing, and start Zelk again.\n");
}

TEST_F(CommandLineTest, UsesTheCommandsOfTheDesk) {
  const std::string plate = File("plate.svg");
  EXPECT_EQ(ZelkDesk(plate + " --page 1 --select all --do Group --do Ungroup --do Combine"
                             " --do 'Break apart' --do Undo --guide x=10 --steps")
                .output,
            "Guidelines\nCombine\nUngroup\nGroup\n");
  ScratchFolder::Write("C:\\Zelk\\text.svg",
                       "<svg xmlns='http://www.w3.org/2000/svg'><text id='t'>Hello</text></svg>");
  const Result text = ZelkDesk(File("text.svg") +
                               " --text t=1,5 --do 'Edit text' --key Delete --press OK --shapes");
  EXPECT_NE(text.output.find("\"text\":\"H\""), std::string::npos) << text.output;
  for (const char* wrong :
       {"--do Ungroup", "--do Fly", "--page 2", "--guide z=1", "--text cut=0,1"}) {
    EXPECT_EQ(ZelkDesk(plate + ' ' + wrong).code, 1) << wrong;
  }
}

}  // namespace
