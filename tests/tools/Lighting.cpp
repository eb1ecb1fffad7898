// The usual jobs of the neon tool and of the LED tool.
#include "tools/EveryTool.h"

namespace {

const std::string kTubes =
    "--select Rye --tool 12 --set NeonMethodCB=#2 --press Apply "
    "--set PageControl1=Tools --select zelk12";
const std::string kFirstModule =
    "--select panel --tool 11 --press Button1 --press ButtonAddLED --press Close";

}  // namespace

USUAL_JOBS(Lighting,
           {.name = "Neon",
            .example = "shop-sign.svg",
            .prepare = "--select Linden,Rye",
            .steps = "--tool 12 --set nnCreateBack=1 --set nnRoundCorner=1 --set nnAutoSeparate=1 "
                     "--press Apply"},
           {.name = "NeonFill",
            .example = "shop-sign.svg",
            .prepare = "--select panel",
            .steps = "--tool 12 --set NeonMethodCB=#3 --set nnClearence=10 --press Apply"},
           {.name = "NeonSupports",
            .example = "shop-sign.svg",
            .prepare = kTubes,
            .steps = "--press Button5"},
           {.name = "NeonDivision",
            .example = "shop-sign.svg",
            .prepare = kTubes,
            .steps = "--press Button4 --press Button8"},
           {.name = "LedsOnCurve",
            .example = "shop-sign.svg",
            .prepare = kFirstModule,
            .steps = "--press ACF_CreateLEDs"},
           {.name = "LedFill",
            .example = "shop-sign.svg",
            .prepare = kFirstModule,
            .steps = "--set FunctionPageControl=Fill --press FLF_CreateLEDs"});
