// The usual jobs of the tools in src/cassette.
#include "tools/EveryTool.h"

USUAL_JOBS(Cassette,
           {.name = "Cassette",
            .steps = "--tool 24 --set Method=Classic --set WMethod=two --press OK"},
           {.name = "OldCassette",
            .steps = "--tool 24 --press Button1 --set Method=Classic --set DOE=one --press OK"});
