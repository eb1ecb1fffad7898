#include "drawing/files/svg/LinkedPicture.h"

#include <QByteArray>
#include <algorithm>
#include <fstream>

#include "drawing/Pictures.h"
#include "drawing/files/Files.h"

namespace {

// A drawing may name any file, of which nobody else may learn anything.
bool IsPicture(const std::filesystem::path& file) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(file, error)) return false;
  char head[8] = {};
  std::ifstream(file, std::ios::binary).read(head, sizeof head);
  return !MediaTypeOf({head, sizeof head}).empty();
}

// What only begins like a picture lacks the end. Telephones add films behind it.
bool IsWhole(std::string_view picture) {
  const std::string_view type = MediaTypeOf(picture);
  const std::string_view end = type == "image/png"    ? "IEND\xAE\x42\x60\x82"
                               : type == "image/jpeg" ? "\xFF\xD9"
                                                      : "";
  return picture.rfind(end) != picture.npos;
}

// Returns nothing for what lies on the web, and for what is no name. What lies on another machine
// gets a name that begins in the folder of the drawing, so that nobody asks the network for it.
std::string PathFrom(std::string link) {
  constexpr std::size_t kLongest = 1000;
  const bool isFile = link.starts_with("file:");
  if (link.size() > kLongest) return {};
  if (!isFile && (link.starts_with("//") || link.find("://") != link.npos)) return {};
  if (isFile) link.erase(0, std::string_view("file:").size());
  std::ranges::replace(link, '\\', '/');
  for (const std::string_view here : {"//localhost/", "///"}) {
    if (isFile && link.starts_with(here)) link.erase(0, here.size() - 1);
  }
  if (link.starts_with("//")) link.erase(0, link.find_first_not_of('/'));
  return link;
}

}  // namespace

std::filesystem::path FindLinkedPicture(std::string_view link, std::string_view note,
                                        const std::filesystem::path& folder) {
  const QByteArray encoded(link.data(), static_cast<qsizetype>(link.size()));
  const std::string names[] = {PathFrom(QByteArray::fromPercentEncoding(encoded).toStdString()),
                               PathFrom(std::string(link)), PathFrom(std::string(note))};
  for (const std::string& name : names) {
    if (IsPicture(folder / name)) return folder / name;
  }
  // Drawing and photos may have come from another machine, in one folder. Inkscape finds them too.
  for (std::string name : names) {
    for (std::size_t end; (end = name.find('/')) != name.npos;) {
      name.erase(0, end + 1);
      if (!name.starts_with('/') && IsPicture(folder / name)) return folder / name;
    }
  }
  return {};
}

// Saved within the drawing they take a third more, and it must open again.
std::uintmax_t RoomForLinkedPictures() { return LargestSavedDrawing() / 10 * 7; }

std::string ReadLinkedPicture(const std::filesystem::path& file, std::uintmax_t& room) {
  std::error_code error;
  // After an error this is the largest number.
  const std::uintmax_t size = std::filesystem::file_size(file, error);
  if (size > room) return {};
  room -= size;
  try {
    std::string bytes = ReadFileToOpen(file);
    if (!IsWhole(bytes)) bytes.clear();
    return bytes;
  } catch (const std::runtime_error&) {
    return {};
  }
}
