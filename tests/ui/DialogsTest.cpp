/*
 * Tests the save dialog and the message boxes with real Qt dialogs that are answered from the
 * test. A question is asked through InWindowsThread and is still open when the next call comes,
 * which finds it as the active modal widget and types, clicks or presses Enter. The answer is
 * therefore complete only after the last of these calls. Both tests replace the shared questioner
 * through InstallDialogs and put the former one back at the end.
 */
#include "ui/Dialogs.h"

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMessageBox>

#include "ScratchFolder.h"
#include "base/Message.h"
#include "desk/BesideWindows.h"

namespace {

// "Front 12.5" has no ending, but "sign.tap" has one, which the machine needs. The question is
// always about the file that will be written.
TEST(Dialogs, GiveEveryNewFileAnEnding) {
  const ScratchFolder scratch;
  // These files exist beforehand, and the expectations below depend on which do. 4710 stands
  // alone, while 4711 and meier also exist with .cnc.
  for (const std::string name :
       {"Schild 2.5.cnc", "O1234", "Panel 1200.600", "logo.png", "Fa. Meier", ".meier", "meier",
        "meier.cnc", "2026.001", "4710", "4711", "4711.cnc", "other/plate.cnc"})
    ScratchFolder::Write("C:/Zelk/" + name, "former");
  const std::filesystem::path folder = ProductPath("C:/Zelk");
  const Questioner usual = CurrentQuestioner();
  InstallDialogs();
  // It lives outside the lambdas because it is set when the dialog ends, which may be several
  // presses after ask() has returned.
  std::optional<std::string> answer;
  const auto press = [](QMessageBox::StandardButton button) {
    InWindowsThread([button] {
      auto* question = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
      // A failed ASSERT leaves just this lambda, so the test goes on after it without a click.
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
  const auto ask = [&](const char* name, bool anyEnding, bool onlyLetters = false) {
    InWindowsThread([&] {
      answer = AskSaveFile({.filter = "CNC files (*.cnc)|*.cnc",
                            .folder = folder.string(),
                            .anyEnding = anyEnding,
                            .onlyLetters = onlyLetters});
    });
    type(name);
  };
  // No question is expected for these names. Digits after the last dot count as an ending in
  // 1234.001 and O1234.001, but not in Front 1.025. "Fa. Meier" exists without .cnc and still gets
  // the ending, so the former file is not the one written.
  const std::pair<const char*, const char*> cases[] = {{"Front", "Front.cnc"},
                                                       {"Front 12.5", "Front 12.5.cnc"},
                                                       {"Front 1.025", "Front 1.025.cnc"},
                                                       {"a.b 12.5 front", "a.b 12.5 front.cnc"},
                                                       {"plate.v2", "plate.v2.cnc"},
                                                       {"sign.tap", "sign.tap"},
                                                       {"sign.1.NC", "sign.1.NC"},
                                                       {"plate.u00", "plate.u00"},
                                                       {"x.nc1", "x.nc1"},
                                                       {"Fa. Meier", "Fa. Meier.cnc"},
                                                       {".meier", ".meier.cnc"},
                                                       {"O1234.001", "O1234.001"},
                                                       {"1234.001", "1234.001"}};
  for (const auto& [typed, name] : cases) {
    ask(typed, true);
    EXPECT_EQ(answer, (folder / name).string());
  }
  // These names lead to a file that exists. 4710 stays as typed because there is no 4710.cnc, but
  // 4711 becomes 4711.cnc, which is there too.
  const std::pair<const char*, const char*> former[] = {{"Schild 2.5", "Schild 2.5.cnc"},
                                                        {"Schild 2.5.cnc", "Schild 2.5.cnc"},
                                                        {"O1234", "O1234"},
                                                        {"meier", "meier.cnc"},
                                                        {"4710", "4710"},
                                                        {"4711", "4711.cnc"},
                                                        {"Panel 1200.600", "Panel 1200.600"}};
  // No must lead back to the name dialog, where the same name is typed again, and only Yes lets
  // the answer through.
  for (const auto& [typed, name] : former) {
    ask(typed, true);
    press(QMessageBox::No);
    type(typed);
    press(QMessageBox::Yes);
    EXPECT_EQ(answer, (folder / name).string());
  }
  // With onlyLetters the digits of 2026.001 no longer count as an ending, though those of 1234.001
  // did above. The file 2026.001 exists, but 2026.001.cnc will be written, so there is no
  // question.
  for (const auto& [typed, name] : {std::pair("2026.001", "2026.001.cnc"), {"x.txt", "x.txt"}}) {
    ask(typed, true, /*onlyLetters=*/true);
    EXPECT_EQ(answer, (folder / name).string());
  }
  // Without anyEnding even .png is taken as part of the name.
  ask("logo.png", false);
  EXPECT_EQ(answer, (folder / "logo.png.cnc").string());
  ask("other/plate", false);
  press(QMessageBox::No);
  // After No the dialog stays in the folder that was typed, so a bare "new" lands in other.
  type("new");
  EXPECT_EQ(answer, (folder / "other/new.cnc").string());
  CurrentQuestioner() = usual;
}

// GNOME puts the buttons the other way round.
TEST(Dialogs, EnterGivesTheFirstAnswerOnEveryDesktop) {
  const Questioner usual = CurrentQuestioner();
  InstallDialogs();
  // The second value is the button named first in the set, so kNoYes must give No on Enter.
  const std::pair<Buttons, Answer> cases[] = {{Buttons::kOkCancel, Answer::kOk},
                                              {Buttons::kYesNo, Answer::kYes},
                                              {Buttons::kNoYes, Answer::kNo},
                                              {Buttons::kYesNoCancel, Answer::kYes},
                                              {Buttons::kNoYesCancel, Answer::kNo}};
  for (const auto layout : {QDialogButtonBox::KdeLayout, QDialogButtonBox::GnomeLayout}) {
    InWindowsThread([layout] {
      // The style sheet takes the layout as a number, so GnomeLayout arrives as "button-layout:
      // 3". This forces the order whatever desktop the test runs on.
      qApp->setStyleSheet(QString("QDialogButtonBox { button-layout: %1 }").arg(layout));
    });
    for (const auto& [buttons, first] : cases) {
      std::optional<Answer> answer;
      InWindowsThread([&] { answer = ShowMessage(MessageKind::kQuestion, "Save?", buttons); });
      InWindowsThread([] {
        // The key goes to the box itself and not to one of its buttons, so the default button of
        // the box decides.
        QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
        QApplication::sendEvent(QApplication::activeModalWidget(), &enter);
      });
      EXPECT_EQ(answer, first);
    }
  }
  // The style sheet belongs to the application and would otherwise reach the tests that follow.
  InWindowsThread([] { qApp->setStyleSheet({}); });
  CurrentQuestioner() = usual;
}

}  // namespace
