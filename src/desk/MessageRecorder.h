// Stands in for the message boxes: answers them from one queue and keeps what they said.
#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Message.h"

class MessageRecorder {
 public:
  explicit MessageRecorder(std::function<void(const std::string&)> onMessage);
  ~MessageRecorder();  // the boxes from before are back
  MessageRecorder(const MessageRecorder&) = delete;
  MessageRecorder& operator=(const MessageRecorder&) = delete;

  // These may be called in any thread.
  void LayDown(std::string answer);
  void Tell(std::string message);
  std::vector<std::string> TakeMessages();

 private:
  std::optional<std::string> NextAnswer();
  Answer AnswerMessage(MessageKind kind, std::string_view text, Buttons buttons);
  Answer AnswerForPerson(std::string_view text, Buttons buttons, Answer unasked);
  std::optional<std::string> AnswerText(std::string_view prompt, std::string_view proposal);
  std::vector<std::string> AnswerFiles(std::string_view verb, const FileQuestion& question);
  std::optional<int> AnswerColor(int present);

  std::function<void(const std::string&)> onMessage_;
  Questioner former_;
  std::mutex mutex_;
  std::deque<std::string> answers_;
  std::vector<std::string> messages_;
};
