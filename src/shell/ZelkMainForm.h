// The toolbar: every tool, in eight menus.
#pragma once

void OpenToolbar();  // a new one, in place of one that is open
