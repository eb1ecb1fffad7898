#include "drawing/files/Files.h"

#include <unistd.h>

#include <fstream>

#include "base/SafeFile.h"

namespace {

// In any encoding, XML begins with "<" after its byte order mark and blanks.
bool IsXml(std::string_view bytes) {
  const std::size_t first =
      bytes.find_first_not_of(std::string_view("\xEF\xBB\xBF\xFE\xFF\0 \t\r\n", 10));
  return first != bytes.npos && bytes[first] == '<';
}

}  // namespace

std::size_t MemoryOfMachine() {
  return static_cast<std::size_t>(sysconf(_SC_PHYS_PAGES)) *
         static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
}

bool IsSavedDrawing(const std::filesystem::path& file) {
  std::string head(1000, '\0');
  std::ifstream(file, std::ios::binary).read(head.data(), std::ssize(head));
  return IsFromWriteSvg(head);
}

std::string ReadFileToOpen(const std::filesystem::path& file) {
  constexpr std::size_t kLargest = 1'000'000'000;
  constexpr std::size_t kNeeds = 6;  // Opening a file takes so many times its size in memory.
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) throw HostError("There is no such file.");
  // After an error this is the largest number.
  const std::uintmax_t size = std::filesystem::file_size(file, error);
  if (size > kLargest && !(size < MemoryOfMachine() / kNeeds && IsSavedDrawing(file))) {
    throw HostError("The file is too large to be opened.");
  }
  std::string bytes = ReadWholeFile(file);
  if (bytes.empty()) throw HostError("The file is empty.");
  return bytes;
}

ReadDrawing ReadDrawingBytes(std::string_view bytes, const std::filesystem::path& folder) {
  if (bytes.starts_with("\x1F\x8B")) {
    throw HostError("The file is compressed: save it as plain SVG to open it here.");
  }
  return IsXml(bytes) ? ReadSvg(bytes, folder) : ReadCorelFile(bytes);
}
