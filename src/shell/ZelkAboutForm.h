// The settings that hold for all tools.
#pragma once

void ShowCommonSettings(int subIndex);
