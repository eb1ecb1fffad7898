#include "ui/Dialogs.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QLineEdit>
#include <QMessageBox>

#include "ScratchFolder.h"
#include "base/Message.h"
#include "desk/BesideWindows.h"

namespace {

// "Front 12.5" has no ending, but "sign.tap" has one, which the machine needs.
TEST(Dialogs, GiveEveryFileAnEnding) {
  const ScratchFolder scratch;
  ScratchFolder::Write("C:/Zelk/Schild 2.5.cnc", "former");
  const std::filesystem::path folder = ProductPath("C:/Zelk");
  const Questioner former = CurrentQuestioner();
  InstallDialogs();
  std::optional<std::string> answer;
  const auto press = [](QMessageBox::StandardButton button) {
    InWindowsThread([button] {
      auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
      ASSERT_TRUE(question);
      question->button(button)->click();
    });
  };
  const auto type = [](const char* name) {
    InWindowsThread([name] {
      auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
      dialog->findChild<QLineEdit*>()->setText(name);
      dialog->accept();
    });
  };
  const auto ask = [&](const char* name) {
    InWindowsThread([&] {
      answer = AskSaveFile({.filter = "CNC files (*.cnc)|*.cnc", .folder = folder.string()});
    });
    type(name);
  };
  const std::pair<const char*, const char*> cases[] = {{"Front", "Front.cnc"},
                                                       {"Front 12.5", "Front 12.5.cnc"},
                                                       {"a.b 12.5 front", "a.b 12.5 front.cnc"},
                                                       {"sign.tap", "sign.tap"},
                                                       {"sign.1.NC", "sign.1.NC"}};
  for (const auto& [typed, name] : cases) {
    ask(typed);
    EXPECT_EQ(answer, (folder / name).string());
  }
  ask("Schild 2.5");
  press(QMessageBox::No);
  type("Schild 2.5");
  press(QMessageBox::Yes);
  EXPECT_EQ(answer, (folder / "Schild 2.5.cnc").string());
  ask("Schild 2.5.cnc");
  press(QMessageBox::Yes);  // Only the dialog itself asks.
  EXPECT_EQ(answer, (folder / "Schild 2.5.cnc").string());
  CurrentQuestioner() = former;
}

}  // namespace
