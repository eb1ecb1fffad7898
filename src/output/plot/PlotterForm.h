// The window in which the user describes a plotter: its media, its knife and its dialect of HPGL.
#pragma once

#include <string>

#include "base/Units.h"

namespace output {

// True when the user has pressed OK and the settings are stored.
bool EditPlotter(const std::string& plotter, const LengthUnit& unit);

}  // namespace output
