// What tests and unattended runs do to the drawing that no tool can.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "host/IVGDocument.h"

namespace HostTest {

// These queue the answers to the next calls of WaitForClick, in millimetres. When the queue is
// empty, WaitForClick returns as after Escape, so that no test hangs.
void Click(double x, double y);
void Drag(double x1, double y1, double x2, double y2);  // for the next WaitForDrag
void Escape();
void ForgetClicks();
int QueuedClicks();  // and drags

// The n-th next call of an operation ("Move", "Duplicate") throws HostError; "*" counts the
// calls of all operations.
void Fail(std::string_view operation, int n = 1);
int Calls(std::string_view operation);
void ResetCounters();

int TouchedStates();               // object states recorded by the last step
std::vector<std::string> Steps();  // newest first, empty ones included
void Redo(int steps = 1);

void SelectNodes(const IVGShape& shape, const std::vector<int>& nodes);
void SelectText(const IVGShape& shape, int start, int end);
void AddGuideline(bool vertical, double position);  // in mm; outside a group it is an undo step
void SetUserSettings(VGUnit unit, VGReferencePoint referencePoint);  // tools put them back
void SetRulerUnit(VGUnit unit);
void SetScale(double scale);
void SetFileName(std::string_view name);
void NewDocument();
void CloseDocument();
void RefuseConnection(bool refuse);
void FixedFont(bool on);  // every glyph a box of 0.6 x 0.7 of the size

// Tells what a tool forgot to put back: an open group, optimisation, a queued click, the unit or
// the reference point. The text is empty when all is in order.
std::string LeftBehind();

}  // namespace HostTest
