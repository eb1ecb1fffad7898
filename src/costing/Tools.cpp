#include "shell/Tools.h"

void StartPerimeter(int subIndex);  // Perimeter2014Form.cpp
void StartArea(int subIndex);       // Area2014Form.cpp

static const ToolList tools{{2, StartPerimeter}, {3, StartArea}};
