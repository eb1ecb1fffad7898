#include "shell/Tools.h"

void StartCreateLines(int subIndex);  // LapshaForm.cpp
void StartCreateGrid(int subIndex);   // GridForm.cpp
void StartCropMarks(int subIndex);    // CropMarks2014Form.cpp

static const ToolList tools{{25, StartCreateLines}, {26, StartCreateGrid}, {27, StartCropMarks}};
