// Photos that a drawing only names. Inkscape links them so, unless it is told to embed them.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

// Finds the photo from the folder of the drawing. `note` is where it lay on the machine of whoever
// drew it. Returns nothing for what is missing, lies on the web or is no picture.
std::filesystem::path FindLinkedPicture(std::string_view link, std::string_view note,
                                        const std::filesystem::path& folder);
// Takes the size of the file off the room for photos. Returns nothing when that is used up, or when
// the photo is damaged.
std::string ReadLinkedPicture(const std::filesystem::path& file, std::uintmax_t& room);
std::uintmax_t RoomForLinkedPictures();  // in bytes
