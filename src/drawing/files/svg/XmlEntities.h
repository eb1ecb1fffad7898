// Guards the XML reader against entities that multiply each other.
#pragma once

#include <string_view>

// Throws HostError when the document's entities refer to each other more than a few times. Qt
// limits the text that an entity expands to, but not the work: empty ones could keep it busy for
// years.
void RequireFewNestedEntities(std::string_view document);
