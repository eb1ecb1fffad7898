// Questions to the user from code that has no window: messages, text input, file names, colours.
// Texts are shown as they stand, so the caller translates them (see Translate.h).
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class MessageKind { kError, kWarning, kInformation, kQuestion };
// Enter presses the first.
enum class Buttons { kOk, kOkCancel, kYesNo, kNoYes, kYesNoCancel, kNoYesCancel };
enum class Answer { kOk, kCancel, kYes, kNo };

// The answer a message gets when nobody chooses: OK or Yes.
Answer DefaultAnswer(Buttons buttons);

struct FileQuestion {
  std::string title = {};
  std::string filter = {};  // "DXF files (*.dxf)|*.dxf|PLT files (*.plt)|*.plt"
  std::string folder = {};
  std::string name = {};
  bool several = false;  // only when opening
  // When saving. Without `anyEnding` the file always gets that of the chosen type.
  bool anyEnding = false;    // Machines and other programs read it, also as "x.tap" or "x.u00".
  bool onlyLetters = false;  // No machine reads it, so "2026.001" has no ending.
  std::string ending = {};   // Steps without a person may leave it out.
};

Answer ShowMessage(MessageKind kind, std::string_view text, Buttons buttons = Buttons::kOk);
inline void ShowError(std::string_view text) { ShowMessage(MessageKind::kError, text); }
// Asks before something is lost. Steps without a person mean what they do, so they go on with
// `unasked`, unless a fitting answer is laid down.
Answer AskPerson(std::string_view text, Buttons buttons, Answer unasked);
// Asks whether to save what has changed before another one is opened. False: the user stays.
bool AgreesToLeave(std::string_view name, const std::function<void()>& save,
                   std::string_view question = "Save the changes to",
                   Buttons buttons = Buttons::kYesNoCancel);
bool AgreesToDelete(std::string_view name);  // Delete "Oak 19"?
bool AgreesToReplace(std::string_view name);
bool AgreesToLoseResult();            // of much work by hand, when its window closes
void Warn(std::string_view english);  // It translates the text.
// Ends the work, whose window then stays open, with an error message. Translates the text.
[[noreturn]] void Refuse(std::string_view english);
std::optional<std::string> AskText(std::string_view prompt, std::string_view proposal);
std::vector<std::string> AskOpenFiles(const FileQuestion& question);  // empty when cancelled
std::optional<std::string> AskSaveFile(const FileQuestion& question);
std::optional<int> AskColor(int packed);  // red + 256 green + 65536 blue

// Who puts the questions: real boxes (installed by ui/), or the answers of a test or unattended
// run.
struct Questioner {
  std::function<Answer(MessageKind, std::string_view, Buttons)> message;
  std::function<std::optional<std::string>(std::string_view, std::string_view)> text;
  std::function<std::vector<std::string>(const FileQuestion&)> openFiles;
  std::function<std::optional<std::string>(const FileQuestion&)> saveFile;
  std::function<std::optional<int>(int)> color;
  std::function<Answer(std::string_view, Buttons, Answer)> person;
};
Questioner& CurrentQuestioner();
