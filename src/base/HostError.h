// The one exception of curves and of the drawing.
#pragma once

#include <stdexcept>

// Every refused operation of the drawing. The message is a sentence for the user, and the drawing
// is as it was before the call.
class HostError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};
