// The window in which the table of variable data is edited.
#pragma once

#include "variable/table/VariableClass.h"

namespace variable {

void EditVariableTable(TVariableBase& table);  // Every change takes effect at once.

}  // namespace variable
