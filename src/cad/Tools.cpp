#include "shell/Tools.h"

#include "cad/Launchers.h"

namespace cad {

static const ToolList tools{{13, [](int) { StartCreateDraft(); }},
                            {16, StartCadTools},
                            {18, [](int) { StartFilletCurve(); }},
                            {19, StartCadTools},
                            {29, StartCadTools},
                            {42, StartCadTools},
                            {43, StartCadTools},
                            {44, StartCadTools},
                            {45, StartCadTools},
                            {51, [](int) { RunHotWireTool(); }}};

}  // namespace cad
