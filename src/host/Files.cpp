/*
 * Reads a drawing file whole into memory, then lets its leading bytes, not the file's extension,
 * choose the reader.
 */
#include "host/Files.h"

#include <fstream>

namespace {

// Whole, and only from a file that ends.
std::string BytesOf(const std::filesystem::path& file) {
  constexpr std::uintmax_t kLargest = 1'000'000'000;
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) throw HostError("There is no such file.");
  const std::uintmax_t size = std::filesystem::file_size(file, error);
  if (error || size > kLargest) throw HostError("The file is too large to be opened.");
  std::string bytes(static_cast<std::size_t>(size), '\0');
  std::ifstream in(file, std::ios::binary);
  in.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  // A file that can't be opened or ends early sets the fail state; an empty one passes here, so
  // the caller tests for that.
  if (!in) throw HostError("The file can't be read.");
  return bytes;
}

// XML in any encoding: the first character that counts is "<".
bool IsXml(std::string_view bytes) {
  // The explicit length keeps the zero byte in the set, so two-byte text starting FE FF 00 3C is
  // still recognised by its 3C.
  const std::size_t first =
      bytes.find_first_not_of(std::string_view("\xEF\xBB\xBF\xFE\xFF\0 \t\r\n", 10));
  return first != bytes.npos && bytes[first] == '<';
}

}  // namespace

ReadDrawing ReadDrawingFile(const std::filesystem::path& file) {
  const std::string bytes = BytesOf(file);
  if (bytes.empty()) throw HostError("The file is empty.");
  if (bytes.starts_with("\x1F\x8B")) {
    throw HostError("The file is compressed: save it as plain SVG to open it here.");
  }
  return IsXml(bytes) ? ReadSvg(bytes) : ReadCorelFile(bytes);
}
