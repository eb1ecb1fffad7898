// The plug-in, loaded as the drawing application loads it: a library beside the program with two
// functions.
#pragma once

// Keeps hold of the plug-in as it is now, so that a desk that is open goes on with tools that fit
// it when Zelk is updated. It is loaded with the first tool.
void KeepTools();

// Starts a tool. Returns when its window is closed, or stands open beside the drawing. Without a
// sub-index the tool starts as the user starts it; a negative tool opens the toolbar.
void StartTool(int id, int subIndex = -1);
