#include "shell/Tools.h"

void StartConnectOpenPaths(int subIndex);  // ConnectOpenedPaths2014Form.cpp
void StartSetSizePanel(int subIndex);      // SetSize2014Form.cpp
void StartReferenceScale(int subIndex);    // ReferenceScaleForm.cpp

static const ToolList tools{
    {17, StartConnectOpenPaths}, {41, StartSetSizePanel}, {48, StartReferenceScale}};
