#include "costing/PriceList.h"

#include <map>

#include "base/CatalogFile.h"
#include "base/Numbers.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "base/Utf8.h"

namespace costing {

namespace {

TextFile ReadIfThere(std::string_view file) {
  const std::filesystem::path path = ProductPath(file);
  return std::filesystem::exists(path) ? ReadTextFile(path) : TextFile();
}

std::vector<std::string> LinesOf(std::string_view text) {
  std::vector<std::string> lines = SplitText(text, '\n');
  if (lines.back().empty()) lines.pop_back();
  return lines;
}

}  // namespace

std::string ReadPriceList(std::string_view file) {
  std::string text = ReadIfThere(file).text;
  std::erase(text, '\r');
  return text;
}

void WritePriceList(std::string_view file, std::string_view lines) {
  std::string text;
  for (const std::string& line : LinesOf(lines)) text += line + "\r\n";
  // Plain ASCII reads as UTF-8, but other programs take a file without a mark for the code page.
  const TextFile old = ReadIfThere(file);
  const bool plain =
      old.encoding == Encoding::kUtf8 && Encode(old.text, Encoding::kCodePage) == old.text;
  WriteFileSafely(ProductPath(file),
                  EncodeUndamaged(text, plain ? Encoding::kCodePage : old.encoding));
}

std::vector<PriceEntry> PriceEntries(std::string_view lines) {
  std::vector<PriceEntry> entries;
  std::map<std::string, std::optional<double>> prices;
  for (const std::string& line : LinesOf(lines)) {
    const std::size_t equals = line.find('=');
    const bool named = equals != std::string::npos;
    entries.push_back({named ? line.substr(0, equals) : "", {}});
    if (named) prices.emplace(FoldCase(entries.back().name), ReadNumber(line.substr(equals + 1)));
  }
  for (PriceEntry& entry : entries) entry.price = prices[FoldCase(entry.name)];
  return entries;
}

std::string LinesWithUnclearPrice(std::string_view lines) {
  std::string unclear;
  for (const std::string& line : LinesOf(lines)) {
    const std::string price = line.substr(std::min(line.find('='), line.size() - 1) + 1);
    if (!Trim(line).empty() && (!ReadNumber(price) || LooksGrouped(price))) unclear += line + "\n";
  }
  return unclear;
}

}  // namespace costing
