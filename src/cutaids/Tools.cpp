/*
 * Ties tool numbers to the functions that start the cutting aids, in one list built at program
 * start. Number 6 must stay equal to kWeedingTool, which names the undo step and picks the icon.
 */
#include "shell/Tools.h"

namespace cutaids {

void StartWeedingLines(int subIndex);    // weeding/WeedingForm.cpp
void StartCreateLines(int subIndex);     // StripsForm.cpp
void StartCreateGrid(int subIndex);      // GridForm.cpp
void StartCropMarks(int subIndex);       // CropMarksForm.cpp
void StartContourCutting(int subIndex);  // ContourCuttingForm.cpp
void StartCarrier(int subIndex);         // CarrierForm.cpp
void StartBridgesPanel(int subIndex);    // BridgesForm.cpp

static const ToolList tools{
    {6, StartWeedingLines},    {25, StartCreateLines}, {26, StartCreateGrid},  {27, StartCropMarks},
    {33, StartContourCutting}, {38, StartCarrier},     {49, StartBridgesPanel}};

}  // namespace cutaids
