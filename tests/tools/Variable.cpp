// The usual jobs of the tools in src/variable.
#include "Examples.h"
#include "tools/EveryTool.h"

// Each entry gives the command line of one job, cut in two: .prepare brings the drawing to the
// state the job starts from, and .steps does the job itself. Merge opens its table and ties two
// shapes to the columns Name and Web beforehand, so a single press is left for its steps. An
// answer stands before the press that asks for it. Single quotes hold a value with a space
// together, as in 'PageControl1=QR code'.
USUAL_JOBS(Variable,
           {.name = "Merge",
            .example = "name-plate.svg",
            .prepare = "--tool 50 --answer '" + Example("name-plates.csv") +
                       "' --press ButtonOpenBase --select name --set ColumnList=Name "
                       "--press ButtonAssignShape --select code --set ColumnList=Web "
                       "--press ButtonAssignShape --select all",
            .steps = "--press Apply",
            .reachesAllPages = true},
           {.name = "PageNumbering",
            .example = "name-plate.svg",
            .prepare = "--tool 50 --select room --answer 1 --press ButtonFindAndReplace",
            .steps = "--press ButtonPageNumbering",
            .reachesAllPages = true},
           {.name = "FindAndReplace",
            .example = "name-plate.svg",
            .prepare = "--select name",
            .steps = "--tool 50 --answer Ada --press ButtonFindAndReplace",
            .reachesAllPages = true},
           {.name = "QRCode",
            .steps = "--tool 50 --press ButtonResizeForm --set 'PageControl1=QR code' "
                     "--press ButtonQRCreate"},
           {.name = "Barcode",
            .steps = "--tool 50 --press ButtonResizeForm --set PageControl1=Barcode "
                     "--set BarText=400638133393 --press ButtonBarCreate"},
           {.name = "Scripts", .steps = "--tool 59 --press OK"});
