// What the reader of drawings must know of our own CMX files.
#pragma once

#include <string_view>
#include <vector>

#include "host/CmxNode.h"

// Tells for each curve command of a file from WriteCmx how its shape goes on. The library that
// opens drawings passes over that tag. In files of other programs no shape goes on.
std::vector<CmxSequel> SequelsIn(std::string_view file);
