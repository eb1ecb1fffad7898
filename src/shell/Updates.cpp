#include "shell/Updates.h"

#include <dlfcn.h>

#include <ctime>
#include <filesystem>
#include <optional>
#include <string>

#include "base/Clock.h"
#include "base/IniFile.h"
#include "base/Message.h"
#include "base/Random.h"
#include "base/SafeFile.h"
#include "base/Signature.h"
#include "base/System.h"
#include "base/TextFile.h"
#include "base/Translate.h"
#include "base/Utf8.h"
#include "ui/WaitForm.h"

namespace fs = std::filesystem;

const std::string_view PluginVersion = PLUGIN_VERSION;

namespace {

constexpr std::string_view kSettings = "C:/Zelk/Zelk/ini/TZelkAboutFm/config.ini";
constexpr std::size_t kLongestText = 64 * 1024;
constexpr std::size_t kLargestLibrary = 256 * 1024 * 1024;

std::string Setting(std::string_view key) { return IniReadString(kSettings, "Updates", key, ""); }

// ---- The installed library ---------------------------------------------------------------------

// The file from which the host has loaded this very code.
fs::path LibraryPath() {
  Dl_info library{};
  dladdr(reinterpret_cast<const void*>(&LibraryPath), &library);
  return library.dli_fname;
}

// An update moves the library there: the host still runs it.
fs::path FormerLibrary() { return LibraryPath() += "_"; }

bool RemoveFormerLibrary() {
  std::error_code failure;
  fs::remove(FormerLibrary(), failure);
  return !failure;
}

[[gnu::constructor]] void CleanUpAfterUpdate() { RemoveFormerLibrary(); }

bool ReplaceLibrary(std::string_view bytes) {
  std::error_code failure;
  fs::rename(LibraryPath(), FormerLibrary(), failure);
  if (failure) return false;
  try {
    WriteFileSafely(LibraryPath(), bytes);
    return true;
  } catch (const std::exception&) {
    fs::rename(FormerLibrary(), LibraryPath());
    return false;
  }
}

// ---- The update server -------------------------------------------------------------------------

// There is no result when the server doesn't answer.
std::optional<std::string> AskServer(std::string_view action = {}) {
  FormFields fields = {{"sft", "ZK7"}, {"ver", std::string(PluginVersion)}};
  if (!action.empty()) fields.emplace_back("action", action);
  const Reply reply =
      System().httpPost(Setting("Server") + "/zelk/updates.php", fields, kLongestText);
  if (!reply.answered) return std::nullopt;
  return std::string(Trim(DecodeText(reply.body).text));
}

// There is no result when the library didn't arrive whole, or isn't signed by the publisher.
std::optional<std::string> DownloadLibrary() {
  const std::string address =
      AskServer("getupdate").value_or("") + LibraryPath().filename().string();
  Reply signature, library;
  const WaitLook look{.title = "Update", .bar = true, .stop = "Cancel"};
  RunInWaitForm(look, [&](Progress& progress) {
    Progress beginning([&](int) { return progress.Step(0); });  // The bar is for the library.
    signature = System().httpGet(address + ".sig", kLongestText, beginning);
    if (signature.answered) library = System().httpGet(address, kLargestLibrary, progress);
  });
  if (!library.answered || !IsSignedBy(Setting("PublisherKey"), library.body, signature.body))
    return std::nullopt;
  return std::move(library.body);
}

// ---- The check ---------------------------------------------------------------------------------

bool CheckedLately(std::string_view day) {
  const LocalTime now = Now();
  for (int daysAgo = 0; daysAgo <= 5; ++daysAgo) {
    std::tm date{};
    date.tm_year = now.year - 1900;
    date.tm_mon = now.month - 1;
    date.tm_mday = now.day - daysAgo;
    date.tm_hour = 12;
    std::mktime(&date);  // into the month before
    if (DateText({date.tm_year + 1900, date.tm_mon + 1, date.tm_mday}) == day) return true;
  }
  return false;
}

// Notes the day of the check that follows.
bool IsDue() {
  if (CheckedLately(Setting("CheckDay"))) return false;
  const std::string today = DateText(Now());
  IniWriteString(kSettings, "Updates", "CheckDay", today);
  // Where the day can't be stored, only one start in a hundred waits for the server.
  return Setting("CheckDay") == today || Random(100) == 0;
}

void ShowFailure(std::string_view reason) {
  ShowError(TranslateText(reason) + "\r" +
            TranslateText("To update Zelk, download latest version from site and install."));
}

void Update() {
  constexpr std::string_view kNoAccess =
      "Cannot get access to plugin DLL, restart CorelDRAW and try again.";
  if (!RemoveFormerLibrary()) return ShowFailure(kNoAccess);
  const std::optional<std::string> library = DownloadLibrary();
  if (!library) return ShowFailure("Cannot download new version, check Internet connection.");
  if (!ReplaceLibrary(*library)) return ShowFailure(kNoAccess);
  ShowMessage(MessageKind::kInformation, TranslateText("Plugin is updated, restart CorelDRAW."));
}

void Check(UpdateCheck check) {
  const bool scheduled = check == UpdateCheck::kScheduled;
  if (!HasPublisher() || (!IsDue() && scheduled)) return;
  const std::optional<std::string> news = AskServer();
  if (scheduled && news.value_or("").empty()) return;
  if (!news) return ShowError(TranslateText("Bad internet connection. Cannot connect to server."));
  if (news->empty() && check != UpdateCheck::kOfferAnyway) {
    ShowMessage(MessageKind::kInformation, TranslateText("No updates."));
    return;
  }
  const std::string offer = TranslateText("New version is available!") + "\r" + *news + "\r" +
                            TranslateText("Do you want to update plugin now?");
  if (ShowMessage(MessageKind::kInformation, offer, Buttons::kYesNo) == Answer::kYes) Update();
}

}  // namespace

bool HasPublisher() { return !Setting("Server").empty() && !Setting("PublisherKey").empty(); }

void CheckForUpdates(UpdateCheck check) {
  try {
    Check(check);
  } catch (const std::exception&) {
    if (check != UpdateCheck::kScheduled) throw;  // else the tool starts all the same
  }
}
