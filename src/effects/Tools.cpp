#include "shell/Tools.h"

namespace effects {

static const ToolList tools({});

}  // namespace effects
