// The plug-in, loaded as the drawing application loads it: a library beside the program with two
// functions.
#pragma once

// Starts a tool. Returns when its window is closed, or stands open beside the drawing. Without a
// sub-index the tool starts as the user starts it; a negative tool opens the toolbar.
void StartTool(int id, int subIndex = -1);
