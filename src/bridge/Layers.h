// Writing onto another layer than the user's.
#pragma once

#include <string_view>

#include "host/IVGDocument.h"

// While it lives, new shapes land on the given layer. The user's layer is active again on every way
// out. Declare it after the DocumentJob, so that a new layer belongs to the job's step.
class ActiveLayer {
 public:
  explicit ActiveLayer(const IVGLayer& layer);
  // Takes the active page's layer of exactly this name, and makes it when there is none.
  explicit ActiveLayer(std::string_view name);
  ~ActiveLayer();
  ActiveLayer(const ActiveLayer&) = delete;
  ActiveLayer& operator=(const ActiveLayer&) = delete;

 private:
  IVGLayer usersLayer_;
};
