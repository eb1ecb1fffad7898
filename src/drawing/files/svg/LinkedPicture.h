// Photos that a drawing only names. Inkscape links them so, unless it is told to embed them.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

// Finds the photo from the folder of the drawing. `note` is where it lay on the machine of whoever
// drew it. Returns nothing for what is missing, lies on the web or is no picture.
std::filesystem::path FindLinkedPicture(std::string_view link, std::string_view note,
                                        const std::filesystem::path& folder);
std::string ReadLinkedPicture(const std::filesystem::path& file);  // empty when it is damaged
