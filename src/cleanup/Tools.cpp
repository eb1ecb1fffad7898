#include "shell/Tools.h"

namespace cleanup {

void StartConnectOpenPaths(int subIndex);  // ConnectPathsForm.cpp
void StartSetSizePanel(int subIndex);      // SetSizeForm.cpp
void StartReferenceScale(int subIndex);    // ReferenceScaleForm.cpp

static const ToolList tools{
    {17, StartConnectOpenPaths}, {41, StartSetSizePanel}, {48, StartReferenceScale}};

}  // namespace cleanup
