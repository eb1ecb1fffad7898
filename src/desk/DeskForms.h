// The desk's two small windows. Each is modal, and what it changes is one undo step.
#pragma once

#include "host/IVGShape.h"

void EditText(const IVGShape& text);  // changes its characters, and marks some of them for a tool
void EditGuidelines();
