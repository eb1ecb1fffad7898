#include "base/TextFile.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <sstream>

#include "base/SafeFile.h"
#include "base/System.h"
#include "base/Utf8.h"

namespace {

constexpr char32_t kReplacement = 0xFFFD;
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
constexpr std::string_view kLittleEndianMark = "\xFF\xFE";
constexpr std::string_view kBigEndianMark = "\xFE\xFF";

// What code page 1252 has in place of the control characters 0x80 to 0x9F.
constexpr std::array<char32_t, 32> kCodePage = {
    0x20AC, 0x81,   0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160,
    0x2039, 0x0152, 0x8D,   0x017D, 0x8F,   0x90,   0x2018, 0x2019, 0x201C, 0x201D, 0x2022,
    0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x9D,   0x017E, 0x0178};

bool IsUtf8(std::string_view bytes) {
  while (!bytes.empty()) {
    if (!TakeCharacter(bytes)) return false;
  }
  return true;
}

std::string FromCodePage(std::string_view bytes) {
  std::string text;
  for (const char c : bytes) {
    const auto byte = static_cast<unsigned char>(c);
    AppendUtf8(text, byte >= 0x80 && byte < 0xA0 ? kCodePage[byte - 0x80u] : byte);
  }
  return text;
}

char ToCodePage(char32_t character) {
  if (character < 0x80 || (character >= 0xA0 && character < 0x100))
    return static_cast<char>(character);
  const auto found = std::find(kCodePage.begin(), kCodePage.end(), character);
  return found == kCodePage.end() ? '?' : static_cast<char>(0x80 + (found - kCodePage.begin()));
}

std::string FromUtf16(std::string_view bytes, bool bigEndian) {
  std::string text;
  const auto unit = [&](std::size_t i) -> char32_t {
    if (i + 1 >= bytes.size()) return 0;
    const auto first = static_cast<unsigned char>(bytes[i]);
    const auto second = static_cast<unsigned char>(bytes[i + 1]);
    return bigEndian ? first << 8 | second : second << 8 | first;
  };
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
    char32_t character = unit(i);
    if (character >= 0xD800 && character < 0xE000) {
      const char32_t low = unit(i + 2);
      const bool pair = character < 0xDC00 && low >= 0xDC00 && low < 0xE000;
      character = pair ? 0x10000 + ((character - 0xD800) << 10) + (low - 0xDC00) : kReplacement;
      if (pair) i += 2;
    }
    AppendUtf8(text, character);
  }
  return text;
}

void AppendUtf16(std::string& bytes, char32_t character, bool bigEndian) {
  if (character >= 0x10000) {
    AppendUtf16(bytes, 0xD800 + ((character - 0x10000) >> 10), bigEndian);
    character = 0xDC00 + ((character - 0x10000) & 0x3FF);
  }
  const char high = static_cast<char>(character >> 8), low = static_cast<char>(character);
  bytes += bigEndian ? high : low;
  bytes += bigEndian ? low : high;
}

}  // namespace

TextFile ReadTextFile(const std::filesystem::path& file) { return DecodeText(ReadWholeFile(file)); }

TextFile DecodeText(std::string_view bytes) {
  if (bytes.starts_with(kUtf8Mark)) {
    const auto text = bytes.substr(kUtf8Mark.size());
    return {IsUtf8(text) ? std::string(text) : FromCodePage(text), Encoding::kUtf8WithMark};
  }
  if (bytes.starts_with(kLittleEndianMark))
    return {FromUtf16(bytes.substr(2), false), Encoding::kUtf16LittleEndian};
  if (bytes.starts_with(kBigEndianMark))
    return {FromUtf16(bytes.substr(2), true), Encoding::kUtf16BigEndian};
  if (IsUtf8(bytes)) return {std::string(bytes), Encoding::kUtf8};
  return {FromCodePage(bytes), Encoding::kCodePage};
}

std::string ReadTableText(const std::filesystem::path& file) {
  const std::string bytes = ReadWholeFile(file);
  TextFile read = DecodeText(bytes);
  const bool isLocal = read.encoding == Encoding::kCodePage && System().decodeLocalText;
  std::optional<std::string> local = isLocal ? System().decodeLocalText(bytes) : std::nullopt;
  return std::move(local ? *local : read.text);
}

std::string Encode(std::string_view utf8, Encoding encoding) {
  if (encoding == Encoding::kUtf8) return std::string(utf8);
  if (encoding == Encoding::kUtf8WithMark) return std::string(kUtf8Mark) + std::string(utf8);
  const bool codePage = encoding == Encoding::kCodePage;
  const auto isAscii = [](unsigned char byte) { return byte < 128; };
  if (codePage && std::ranges::all_of(utf8, isAscii)) return std::string(utf8);
  const bool bigEndian = encoding == Encoding::kUtf16BigEndian;
  std::string bytes(codePage ? "" : bigEndian ? kBigEndianMark : kLittleEndianMark);
  while (!utf8.empty()) {
    const auto character = TakeCharacter(utf8);
    if (!character) utf8.remove_prefix(1);
    if (codePage) {
      bytes += ToCodePage(character.value_or(kReplacement));
    } else {
      AppendUtf16(bytes, character.value_or(kReplacement), bigEndian);
    }
  }
  return bytes;
}

void AppendText(const std::filesystem::path& file, std::string_view text) {
  std::ostringstream begun;
  begun << std::ifstream(file, std::ios::binary).rdbuf();
  const bool inCodePage =
      Encode(DecodeText(begun.view()).text, Encoding::kCodePage) == begun.view();
  std::ofstream(file, std::ios::binary | std::ios::app)
      << Encode(text, begun.view().empty() ? Encoding::kUtf8WithMark
                      : inCodePage         ? Encoding::kCodePage
                                           : Encoding::kUtf8);
}
