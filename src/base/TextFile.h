// Text files of other programs and other times: the encoding is found, kept and written back.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Other programs, and machines too, expect lines to end so.
inline constexpr std::string_view kLineEnd = "\r\n";

enum class Encoding { kUtf8, kUtf8WithMark, kUtf16LittleEndian, kUtf16BigEndian, kCodePage };

struct TextFile {
  std::string text;  // UTF-8
  Encoding encoding = Encoding::kUtf8;
};

// By its mark, else as UTF-8 when it is valid, else in code page 1252. Throws std::runtime_error
// when the file can't be read.
TextFile ReadTextFile(const std::filesystem::path& file);
TextFile DecodeText(std::string_view bytes);
// Spreadsheets save tables in the code page of the user's country, which may be another than 1252.
std::string ReadTableText(const std::filesystem::path& file);
std::string Encode(std::string_view utf8, Encoding encoding);
// A new log keeps all letters. One that was begun in the code page goes on in it. Never throws.
void AppendText(const std::filesystem::path& file, std::string_view text);
