// The window in which weeding lines or boxes are tried before they are drawn.
#pragma once

namespace cutaids {

void StartAutoWeeding();

}  // namespace cutaids
