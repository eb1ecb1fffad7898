// The window in which the table of variable data is edited.
#pragma once

#include "variable/table/VariableClass.h"

namespace variable {

// Every change takes effect at once. `filed` follows what is opened and saved; see TableEdits.h.
void EditVariableTable(TVariableBase& table, TVariableBase& filed);

}  // namespace variable
