#include "drawing/files/Files.h"

#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "base/SafeFile.h"

namespace {

constexpr std::size_t kLargest = 1'000'000'000;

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

std::size_t LargestSavedDrawing() {
  constexpr std::size_t kNeeds = 6;  // Opening a file takes so many times its size in memory.
  return std::max(kLargest, MemoryOfMachine() / kNeeds);
}

bool IsSavedDrawing(const std::filesystem::path& file) {
  std::string head(1000, '\0');
  std::ifstream(file, std::ios::binary).read(head.data(), std::ssize(head));
  return IsFromWriteSvg(head);
}

std::string ReadFileToOpen(const std::filesystem::path& file) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) throw HostError("There is no such file.");
  // After an error this is the largest number.
  const std::uintmax_t size = std::filesystem::file_size(file, error);
  if (size > kLargest && !(size < LargestSavedDrawing() && IsSavedDrawing(file))) {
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
