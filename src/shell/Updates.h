// New versions of the plug-in: looked for every few days, and installed when they bear the
// publisher's signature.
//
// The settings name the publisher, in section Updates of TZelkAboutFm/config.ini; without both
// lines there are no updates:
//
//   Server=https://updates.example.org
//   PublisherKey=MCowBQYDK2VwAyEA...  (see base/Signature.h)
#pragma once

#include <string_view>

extern const std::string_view PluginVersion;

bool HasPublisher();

enum class UpdateCheck {
  kScheduled,  // when the last one was days ago; tells only of a new version
  kByUser,
  kOfferAnyway  // also the version that is installed
};
void CheckForUpdates(UpdateCheck check);
