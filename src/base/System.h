// What a tool asks of the machine beyond files. ui/ installs the real thing, tests their own.
#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Progress.h"

// A web server's answer. Only http and https addresses are asked, also after a redirection.
struct Reply {
  bool answered = false;
  std::string body;
};
using FormFields = std::vector<std::pair<std::string, std::string>>;

struct SystemServices {
  std::function<std::vector<std::string>()> printerNames;
  std::function<void(std::string_view printer, std::string_view job, std::string_view bytes)>
      printRaw;
  std::function<void(const std::filesystem::path&, const std::vector<std::string>&)> startProgram;
  std::function<void(std::string_view url)> openLink;
  std::function<Reply(std::string_view url, const FormFields&, std::size_t limit)> httpPost;
  std::function<Reply(std::string_view url, std::size_t limit, Progress&)> httpGet;
  std::function<void(std::string_view text)> setClipboard = {};
  // Of a text in the code page of the user's country. Nothing: it is in code page 1252.
  std::function<std::optional<std::string>(std::string_view bytes)> decodeLocalText = {};
};
SystemServices& System();
