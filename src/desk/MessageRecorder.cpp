#include "desk/MessageRecorder.h"

#include <QColor>
#include <filesystem>

#include "base/Utf8.h"
#include "desk/BesideWindows.h"
#include "desk/ToolRun.h"
#include "model/Color.h"
#include "ui/Text.h"

namespace fs = std::filesystem;

namespace {

bool Offers(Buttons buttons, Answer answer) {
  switch (answer) {
    case Answer::kOk:
      return buttons == Buttons::kOk || buttons == Buttons::kOkCancel;
    case Answer::kCancel:
      return buttons != Buttons::kOk && buttons != Buttons::kYesNo && buttons != Buttons::kNoYes;
    case Answer::kYes:
    case Answer::kNo:
      return buttons != Buttons::kOk && buttons != Buttons::kOkCancel;
  }
  return false;
}

std::optional<Answer> ReadAnswer(std::string_view text) {
  if (text == "OK") return Answer::kOk;
  if (text == "Cancel") return Answer::kCancel;
  if (text == "Yes") return Answer::kYes;
  if (text == "No") return Answer::kNo;
  return std::nullopt;
}

std::string_view KindName(MessageKind kind) {
  switch (kind) {
    case MessageKind::kError:
      return "error";
    case MessageKind::kWarning:
      return "warning";
    case MessageKind::kInformation:
      return "information";
    case MessageKind::kQuestion:
      return "question";
  }
  return "";
}

std::optional<int> ReadColor(std::string_view text) {
  const QColor color(FromUtf8(text));
  if (!color.isValid()) return std::nullopt;
  return PackColor({color.red(), color.green(), color.blue()});
}

// The step fails without a throw: inside the tool that asks, that would look like the tool's fault.
void Misfit(const std::string& answer, const std::string& question) {
  FailStep(std::make_exception_ptr(
      StepError("The answer \"" + answer + "\" doesn't fit \"" + question + "\".")));
}

}  // namespace

MessageRecorder::MessageRecorder(std::function<void(const std::string&)> onMessage)
    : onMessage_(std::move(onMessage)), former_(CurrentQuestioner()) {
  CurrentQuestioner() = {
      .message = [this](auto kind, auto text,
                        auto buttons) { return AnswerMessage(kind, text, buttons); },
      .text = [this](auto prompt, auto proposal) { return AnswerText(prompt, proposal); },
      .openFiles = [this](const auto& question) { return AnswerFiles("open", question); },
      .saveFile = [this](const auto& question) -> std::optional<std::string> {
        const auto files = AnswerFiles("save", question);
        if (files.empty()) return std::nullopt;
        const std::string& file = files.front();
        return file.empty() || fs::path(file).has_extension() ? file : file + question.ending;
      },
      .color = [this](int present) { return AnswerColor(present); },
      .person = [this](auto text, auto buttons,
                       auto unasked) { return AnswerForPerson(text, buttons, unasked); },
  };
}

MessageRecorder::~MessageRecorder() { CurrentQuestioner() = std::move(former_); }

void MessageRecorder::LayDown(std::string answer) {
  const std::lock_guard lock(mutex_);
  answers_.push_back(std::move(answer));
}

void MessageRecorder::Tell(std::string message) {
  onMessage_(message);
  const std::lock_guard lock(mutex_);
  messages_.push_back(std::move(message));
}

std::vector<std::string> MessageRecorder::TakeMessages() {
  const std::lock_guard lock(mutex_);
  return std::exchange(messages_, {});
}

std::optional<std::string> MessageRecorder::NextAnswer() {
  const std::lock_guard lock(mutex_);
  if (answers_.empty()) return std::nullopt;
  std::string answer = std::move(answers_.front());
  answers_.pop_front();
  return answer;
}

Answer MessageRecorder::AnswerMessage(MessageKind kind, std::string_view text, Buttons buttons) {
  const std::string message = std::string(KindName(kind)) + ": " + std::string(text);
  Tell(message);
  const std::optional<std::string> given = NextAnswer();
  if (!given) return DefaultAnswer(buttons);
  const std::optional<Answer> answer = ReadAnswer(*given);
  if (answer && Offers(buttons, *answer)) return *answer;
  Misfit(*given, message);
  return DefaultAnswer(buttons);
}

Answer MessageRecorder::AnswerForPerson(std::string_view text, Buttons buttons, Answer unasked) {
  {
    const std::lock_guard lock(mutex_);
    const auto next = answers_.empty() ? std::nullopt : ReadAnswer(answers_.front());
    if (!next || !Offers(buttons, *next)) return unasked;
  }
  return AnswerMessage(MessageKind::kQuestion, text, buttons);
}

std::optional<std::string> MessageRecorder::AnswerText(std::string_view prompt,
                                                       std::string_view proposal) {
  Tell("input: " + std::string(prompt));
  const std::string answer = NextAnswer().value_or("OK");
  if (answer == "Cancel") return std::nullopt;
  return answer == "OK" ? std::string(proposal) : answer;
}

std::vector<std::string> MessageRecorder::AnswerFiles(std::string_view verb,
                                                      const FileQuestion& question) {
  const std::string message = std::string(verb) + ": " + question.title;
  Tell(message);
  const std::string answer = NextAnswer().value_or("Cancel");
  if (answer == "Cancel") return {};
  if (answer == "OK") return {(fs::path(question.folder) / question.name).string()};
  std::vector<std::string> files = SplitText(answer, '|');
  for (std::string& file : files) file = fs::absolute(file).string();
  if (files.size() > 1 && !question.several) Misfit(answer, message);
  return files;
}

std::optional<int> MessageRecorder::AnswerColor(int present) {
  Tell("colour");
  const std::string answer = NextAnswer().value_or("OK");
  if (answer == "Cancel") return std::nullopt;
  if (answer == "OK") return present;
  const std::optional<int> color = ReadColor(answer);
  if (!color) Misfit(answer, "colour");
  return color;
}
