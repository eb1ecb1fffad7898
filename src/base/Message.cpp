#include "base/Message.h"

#include <stdexcept>

#include "base/Translate.h"

Answer DefaultAnswer(Buttons buttons) {
  return buttons == Buttons::kOk || buttons == Buttons::kOkCancel ? Answer::kOk : Answer::kYes;
}

Questioner& CurrentQuestioner() {
  static Questioner questioner;
  return questioner;
}

Answer ShowMessage(MessageKind kind, std::string_view text, Buttons buttons) {
  const auto& show = CurrentQuestioner().message;
  return show ? show(kind, text, buttons) : DefaultAnswer(buttons);
}

Answer AskPerson(std::string_view text, Buttons buttons, Answer unasked) {
  const auto& ask = CurrentQuestioner().person;
  return ask ? ask(text, buttons, unasked) : unasked;
}

bool AgreesToLeave(std::string_view name, const std::function<void()>& save,
                   std::string_view question, Buttons buttons) {
  const Answer answer =
      AskPerson(TranslateText(question) + " \"" + std::string(name) + "\"?", buttons, Answer::kNo);
  if (answer == Answer::kYes) save();
  return answer != Answer::kCancel;
}

static bool Agrees(const std::string& question) {
  return AskPerson(question, Buttons::kYesNo, Answer::kYes) == Answer::kYes;
}

bool AgreesToDelete(std::string_view name) {
  return Agrees(TranslateText("Delete") + " \"" + std::string(name) + "\"?");
}

bool AgreesToReplace(std::string_view name) {
  return Agrees(TranslateText("Replace") + " \"" + std::string(name) + "\"?");
}

bool AgreesToLoseResult() { return Agrees(TranslateText("Close without drawing the result?")); }

void Warn(std::string_view english) { ShowMessage(MessageKind::kWarning, TranslateText(english)); }

void Refuse(std::string_view english) { throw std::runtime_error(TranslateText(english)); }

std::optional<std::string> AskText(std::string_view prompt, std::string_view proposal) {
  const auto& ask = CurrentQuestioner().text;
  return ask ? ask(prompt, proposal) : std::nullopt;
}

std::vector<std::string> AskOpenFiles(const FileQuestion& question) {
  const auto& ask = CurrentQuestioner().openFiles;
  return ask ? ask(question) : std::vector<std::string>{};
}

std::optional<std::string> AskSaveFile(const FileQuestion& question) {
  const auto& ask = CurrentQuestioner().saveFile;
  return ask ? ask(question) : std::nullopt;
}

std::optional<int> AskColor(int packed) {
  const auto& ask = CurrentQuestioner().color;
  return ask ? ask(packed) : std::nullopt;
}
