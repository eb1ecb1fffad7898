#include "shell/Tools.h"

static const ToolList tools{};
