// Starts tools by their numbers, for the host and for the toolbar.
#pragma once

// An error that leaves the tool is shown. Returns when the tool's window is closed, or stands open
// beside the drawing. -1: the tool as the user starts it.
void DispatchTool(int tool, int subIndex);
