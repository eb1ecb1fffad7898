#include "ui/NumberEdit.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QKeyEvent>
#include <QLineEdit>

#include "ScratchFolder.h"
#include "base/Message.h"
#include "base/Numbers.h"
#include "desk/BesideWindows.h"

namespace {

// Answers the messages of a test, and counts them.
struct MessageCounter {
  MessageCounter() {
    CurrentQuestioner().message = [this](auto...) {
      ++count;
      return Answer::kOk;
    };
  }
  ~MessageCounter() { CurrentQuestioner().message = nullptr; }

  int count = 0;
};

void PressKeys(TZelkSpinEdit& edit, const char* keys) {
  for (const QChar sign : QString(keys)) {
    QKeyEvent key(QEvent::KeyPress, 0, Qt::NoModifier, sign);
    QApplication::sendEvent(&edit, &key);
  }
}

// Selects all, types, and tells what stands there before and after the field is left.
struct Typed {
  QString before, after;
  double value;
};

Typed Type(TZelkSpinEdit& edit, const char* keys) {
  auto* line = edit.findChild<QLineEdit*>();
  QFocusEvent in(QEvent::FocusIn, Qt::TabFocusReason), out(QEvent::FocusOut);
  QApplication::sendEvent(&edit, &in);
  PressKeys(edit, keys);
  const QString before = line->text();
  QApplication::sendEvent(&edit, &out);
  return {before, line->text(), edit.Value()};
}

TEST(NumberEdit, TypingKeepsToTheRange) {
  const struct {
    double least, most;
    const char *keys, *before, *after;
  } cases[] = {
      {10, 100, "150", "100.00", "100.00"},
      {10, 100, "5", "5", "10.00"},
      {-50, -10, "-60", "-50.00", "-50.00"},
      {-50, -10, "-5", "-5", "-10.00"},
      {0, 0, "-1e5x", "-15", "-15.00"},
      {0, 0, "1.0.05", "1.005", "1.01"},
      {0, 0, "-", "-", "7.00"},
      {0, 0, "12,5", "12.5", "12.50"},
  };
  InWindowsThread([&] {
    for (const auto& one : cases) {
      TZelkSpinEdit edit;
      edit.SetValue(7);
      edit.MinValue = one.least;
      edit.MaxValue = one.most;
      const Typed typed = Type(edit, one.keys);
      EXPECT_EQ(typed.before, one.before) << one.keys;
      EXPECT_EQ(typed.after, one.after) << one.keys;
      EXPECT_DOUBLE_EQ(typed.value, typed.after.toDouble()) << one.keys;
    }
  });
}

TEST(NumberEdit, RefusesThousandsInBothSpellings) {
  MessageCounter messages;
  InWindowsThread([] {
    for (const char separator : {'.', ','}) {
      SetDecimalSeparator(separator);
      for (const char* keys : {"1,000.5", "1.000,5"}) {
        TZelkSpinEdit edit;
        edit.SetValue(7);
        EXPECT_EQ(Type(edit, keys).value, 7) << keys << " where " << separator << " parts decimals";
      }
    }
    SetDecimalSeparator('.');
  });
  EXPECT_EQ(messages.count, 4);
}

TEST(NumberEdit, RefusesWhatIsMoreThanOneNumber) {
  const struct {
    const char* keys;
    double value;
    int messages;
  } cases[] = {{"3/4", 7, 1},
               {"3 1/2", 7, 1},
               {"4'6\"", 7, 1},
               {"4 ft 6", 7, 1},
               {"10x20", 7, 1},
               {"1m20", 7, 1},
               {"1-2", 7, 1},
               {"12\"", 12, 0},
               {"12mm", 12, 0},
               {"12/.5", 12.5, 0},
               {"1w5", 15, 0},
               {"1 000", 1000, 0},
               {"5/", 5, 0},
               {"/5", 5, 0},
               {"-0.5m", -0.5, 0},
               // The point's key on keyboards of other scripts.
               {"4ю5", 7, 1},
               {"ю5", 7, 1},
               {"4۔5", 7, 1},
               {"4ю.5", 4.5, 0}};
  MessageCounter messages;
  InWindowsThread([&] {
    for (const auto& one : cases) {
      TZelkSpinEdit edit;
      edit.SetValue(7);
      messages.count = 0;
      EXPECT_EQ(Type(edit, one.keys).value, one.value) << one.keys;
      EXPECT_EQ(messages.count, one.messages) << one.keys;
    }
  });
}

TEST(NumberEdit, TakesNumbersOfOtherScripts) {
  const struct {
    const char* text;
    double value;
  } cases[] = {{"۳۰", 30},        {"٤٫٥", 4.5}, {"४.५", 4.5},
               {"−４．５", -4.5}, {"4،5", 4.5}, {"۱٬۲۰۰", 7}};
  MessageCounter messages;
  InWindowsThread([&] {
    for (const auto& one : cases) {
      TZelkSpinEdit keys, written, pasted;
      for (TZelkSpinEdit* edit : {&keys, &written, &pasted}) {
        edit->SetValue(7);
        edit->selectAll();
      }
      PressKeys(keys, one.text);
      QInputMethodEvent event;
      event.setCommitString(one.text);
      QApplication::sendEvent(&written, &event);
      QApplication::clipboard()->setText(one.text);
      pasted.findChild<QLineEdit*>()->paste();
      for (const TZelkSpinEdit* edit : {&keys, &written, &pasted})
        EXPECT_EQ(edit->Value(), one.value) << one.text;
    }
  });
  EXPECT_EQ(messages.count, 3) << "about thousands";
}

TEST(NumberEdit, WhatIsPastedCountsAsTyped) {
  const struct {
    const char* text;
    double value;
    int messages;
  } cases[] = {{"85 mm", 85, 0},       {" 12,5\t\n", 12.5, 0}, {"1 200,5", 1200.5, 0},
               {"\u22123.5", -3.5, 0}, {"Width: 85", 85, 0},   {"wide", 7, 0},
               {"3/4", 7, 1},          {"12\t13", 7, 1},       {"1.5e3", 7, 1},
               {"1,234.5", 7, 1},      {"1,234", 7, 1},        {"عرض،50،", 50, 0}};
  MessageCounter messages;
  InWindowsThread([&] {
    for (const auto& one : cases) {
      TZelkSpinEdit edit;
      edit.SetValue(7);
      messages.count = 0;
      QApplication::clipboard()->setText(one.text);
      auto* line = edit.findChild<QLineEdit*>();
      line->selectAll();
      line->paste();
      EXPECT_EQ(edit.Value(), one.value) << one.text;
      EXPECT_EQ(messages.count, one.messages) << one.text;
      PressKeys(edit, "9");
      EXPECT_EQ(edit.Value(), one.value == 7 ? 9 : edit.Value()) << "after " << one.text;
    }
  });
}

TEST(NumberEdit, ADoubleClickMarksTheWholeNumber) {
  InWindowsThread([] {
    TZelkSpinEdit edit;
    edit.SetValue(50);
    edit.show();
    auto* line = edit.findChild<QLineEdit*>();
    for (const int x : {3, line->width() - 3}) {
      const QPointF place(x, line->height() / 2.0);
      for (const auto type : {QEvent::MouseButtonDblClick, QEvent::MouseMove}) {  // a shaking hand
        QMouseEvent event(type, place, line->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton,
                          Qt::NoModifier);
        QApplication::sendEvent(line, &event);
      }
      EXPECT_EQ(line->selectedText(), "50.00");
    }
  });
}

// The window is moved, or another one is looked at.
TEST(NumberEdit, TypingGoesOnAfterALookAtAnotherWindow) {
  InWindowsThread([] {
    const auto typed = [](const char* before, const char* after, double least = 0) {
      TZelkSpinEdit edit;
      edit.SetValue(50);
      edit.MinValue = least;
      edit.MaxValue = 1000;
      edit.selectAll();
      PressKeys(edit, before);
      QFocusEvent out(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
      QFocusEvent in(QEvent::FocusIn, Qt::ActiveWindowFocusReason);
      QApplication::sendEvent(&edit, &out);
      QApplication::sendEvent(&edit, &in);
      PressKeys(edit, after);
      return edit.Value();
    };
    EXPECT_EQ(typed("", "8"), 8);
    EXPECT_EQ(typed("1", "2"), 12);
    EXPECT_EQ(typed("1", "2.5"), 12.5);
    EXPECT_EQ(typed("1", "25", 10), 25) << "typed over the least number, which was shown instead";
  });
}

TEST(NumberEdit, APointStandsWhereItIsTyped) {
  const struct {
    double value;
    int from, marked;
    const char* keys;
    double typed;
  } cases[] = {{50, 2, 0, ".5", 50.5}, {50, 0, 2, "12.5", 12.5}, {50.25, 2, 0, ",5", 50.5},
               {50, 1, 0, ".5", 5.5},  {50, 1, 2, ".", 5},       {1000, 1, 0, ",", 1000}};
  MessageCounter messages;  // about thousands
  InWindowsThread([&] {
    for (const auto& one : cases) {
      TZelkSpinEdit edit;
      edit.SetValue(one.value);
      edit.findChild<QLineEdit*>()->setSelection(one.from, one.marked);
      PressKeys(edit, one.keys);
      EXPECT_EQ(edit.Value(), one.typed) << one.keys << " typed into " << one.value;
    }
  });
}

TEST(NumberEdit, EscapeTakesBackOnlyWhatWasTyped) {
  InWindowsThread([] {
    TZelkSpinEdit edit;
    edit.SetValue(1 / 3.0);
    edit.MaxValue = 200;
    for (const char* keys : {"12", "300"}) {   // The limit takes the place of the second number.
      for (const char* typed : {"1", keys}) {  // The first one was a slip.
        edit.selectAll();
        PressKeys(edit, typed);
      }
      for (const bool taken : {true, false}) {  // The second one is for the window.
        QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QApplication::sendEvent(&edit, &escape);
        EXPECT_EQ(escape.isAccepted(), taken) << keys;
        EXPECT_EQ(edit.Value(), 1 / 3.0) << keys;
      }
    }
  });
}

TEST(NumberEdit, TakesANewNumberAfterTheMessage) {
  InWindowsThread([] {
    TZelkSpinEdit edit;
    CurrentQuestioner().message = [&](auto...) {
      QFocusEvent out(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
      QApplication::sendEvent(&edit, &out);
      return Answer::kOk;
    };
    edit.SetValue(7);
    EXPECT_EQ(Type(edit, "3/45").value, 5);
    for (const char* word : {"3/45", "1,200.5"}) {  // An input method may write it at once.
      edit.SetValue(7);
      edit.selectAll();
      QInputMethodEvent event;
      event.setCommitString(word);
      QApplication::sendEvent(&edit, &event);
      EXPECT_EQ(edit.Value(), 7) << word;
    }
  });
  CurrentQuestioner().message = nullptr;
}

TEST(NumberEdit, HoldsMillimetresWhateverItShows) {
  InWindowsThread([] {
    TZelkSpinEdit edit;
    edit.Decimal = 2;
    edit.SetKoef(1 / 25.4);
    edit.SetValue(10);
    EXPECT_EQ(Type(edit, "").after, "0.39");
    EXPECT_EQ(edit.Value(), 10) << "passing a field must not change it";
    EXPECT_DOUBLE_EQ(Type(edit, "0.5").value, 12.7);
    edit.stepBy(1);
    EXPECT_DOUBLE_EQ(edit.Value(), 13.7);
    edit.SetValue(-5);
    EXPECT_DOUBLE_EQ(Type(edit, "-1").value, -25.4) << "typed over a selected negative number";
  });
}

TEST(NumberEdit, EnterTakesWhatIsShown) {  // the window may close with it
  InWindowsThread([] {
    TZelkSpinEdit edit;
    edit.findChild<QLineEdit*>()->selectAll();
    for (const char* key = "1.239\r"; *key; ++key) {
      QKeyEvent event(QEvent::KeyPress, *key == '\r' ? Qt::Key_Return : 0, Qt::NoModifier,
                      QString(QChar(*key)));
      QApplication::sendEvent(&edit, &event);
    }
    EXPECT_EQ(edit.Value(), 1.24);
  });
}

TEST(NumberEdit, TellsOfEveryChange) {
  InWindowsThread([] {
    TZelkSpinEdit edit;
    int changes = 0;
    QObject::connect(&edit, &TZelkSpinEdit::Changed, [&] { ++changes; });
    edit.SetValue(3);
    EXPECT_EQ(changes, 1);
    edit.MaxValue = 10;
    Type(edit, "50");  // 5, then 50 which becomes 10.00
    EXPECT_EQ(changes, 3);
  });
}

TEST(NumberEdit, OlderEditLogsWhatItCannotRead) {
  const ScratchFolder scratch;
  InWindowsThread([] {
    TZelkNumericEdit edit;
    edit.SetValue(4);
    EXPECT_EQ(Type(edit, "99999999999").after, "999999999");
  });
  EXPECT_NE(scratch.Read("C:\\Zelk\\log.txt")
                .find("  Crash TZelkNumericEdit.Change in  TZelkNumericEdit\r\n"),
            std::string::npos);
}

}  // namespace
