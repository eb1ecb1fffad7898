// The usual jobs of the tools in src/cad.
#include "tools/EveryTool.h"

namespace {

UsualJob OnLetters(std::string name, std::string steps, std::string prepare = "--select E,R,O") {
  return {name, "letters-to-cut.svg", prepare, steps};
}

UsualJob OnLines(std::string name, std::string steps, std::string prepare = "--select all") {
  return {name, "loose-lines.svg", prepare, steps};
}

}  // namespace

USUAL_JOBS(
    Cad, OnLetters("Draft", "--tool 13 --set DPI=72 --press OK"),
    OnLetters("Fillet", "--tool 18 --set nnTubeRoundD=2 --press OK"),
    // In whole millimetres the export and the direct reading that stands in for it agree exactly.
    {.name = "HotWire",
     .prepare = "--tool 43:34 --set PageControl1=Rectangles --set 'RectMemo=90\t60\t1' --press OK "
                "--select all",
     .steps = "--tool 51 --mouse PreviewImage=0,30 --mouse PreviewImage=-1,-1 --press Apply"},
    OnLetters("CutFromCurve", "--answer 20 --tool 43:0", "--select E"),
    OnLetters("EqualParts", "--answer 5 --tool 43:1", "--select E"),
    OnLines("ExtractSegment", "--click 100,20 --tool 43:3"),
    OnLines("ExtractPath", "--click 100,20 --tool 43:6"), OnLetters("ShowHoles", "--tool 43:7"),
    OnLetters("Bisector", "--tool 43:11", "--nodes E=2"),
    OnLetters("MoveNodes", "--tool 43:13 --set 'X offset=1' --press Apply", "--nodes E=2,3"),
    OnLetters("Isometric", "--tool 43:14"), OnLines("PickAngle", "--click 20,70 --tool 43:17"),
    OnLines("Mirror", "--click 100,20 --tool 43:18", "--select all --tool 43:19"),
    OnLetters("BreakApart", "--tool 43:19"),
    OnLetters("ForceFillet", "--tool 43:20 --set Radius=1 --press OK"),
    OnLetters("DogBones", "--tool 43:22 --set Features=#3 --set FLeaveOriginal=1 --press OK"),
    OnLetters("FirstPoint", "--tool 43:24", "--nodes E=3"), OnLetters("Reverse", "--tool 43:25"),
    OnLetters("Dimensions", "--tool 43:29 --press OK"),
    {"Sandwich", "shop-sign.svg", "--select all", "--tool 43:31 --press OK"},
    OnLines("Direction", "--tool 43:32 --set OpenCurveMethod=#2 --press OK"),
    OnLetters("Flange", "--tool 43:33 --press Apply --press OK"),
    {.name = "Rectangles", .steps = "--tool 43:34 --set PageControl1=Rectangles --press OK"},
    OnLetters("CenterOfMass", "--tool 43:35 --press OK"),
    {.name = "PageCombiner",
     .example = "letters-to-cut.svg",
     .steps = "--tool 43:36 --set Distribute=1 --press OK",
     .reachesAllPages = true},
    OnLetters("Numbering", "--tool 43:37 --set NumGroup=1 --press OK"));
