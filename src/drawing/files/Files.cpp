#include "drawing/files/Files.h"

#include "base/SafeFile.h"

namespace {

// In any encoding, XML begins with "<" after its byte order mark and blanks.
bool IsXml(std::string_view bytes) {
  const std::size_t first =
      bytes.find_first_not_of(std::string_view("\xEF\xBB\xBF\xFE\xFF\0 \t\r\n", 10));
  return first != bytes.npos && bytes[first] == '<';
}

}  // namespace

std::string ReadFileToOpen(const std::filesystem::path& file) {
  constexpr std::uintmax_t kLargest = 1'000'000'000;
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) throw HostError("There is no such file.");
  if (std::filesystem::file_size(file, error) > kLargest) {  // an error gives the largest size
    throw HostError("The file is too large to be opened.");
  }
  std::string bytes = ReadWholeFile(file);
  if (bytes.empty()) throw HostError("The file is empty.");
  return bytes;
}

ReadDrawing ReadDrawingFile(const std::filesystem::path& file) {
  return ReadDrawingBytes(ReadFileToOpen(file));
}

ReadDrawing ReadDrawingBytes(std::string_view bytes) {
  if (bytes.starts_with("\x1F\x8B")) {
    throw HostError("The file is compressed: save it as plain SVG to open it here.");
  }
  return IsXml(bytes) ? ReadSvg(bytes) : ReadCorelFile(bytes);
}
