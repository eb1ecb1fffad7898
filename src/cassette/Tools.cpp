#include "shell/Tools.h"

namespace cassette {

namespace current {
bool RunCassette();  // Cassette2018Form.cpp; true when the user asks for the old version
}
namespace older {
void RunOldCassette();  // Cassette2Form.cpp
}

static void StartCassette(int) {
  const bool OldVersionRequested = current::RunCassette();
  if (OldVersionRequested) older::RunOldCassette();
}

static const ToolList tools{{24, StartCassette}};

}  // namespace cassette
