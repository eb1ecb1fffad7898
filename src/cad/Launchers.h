// Each of these opens the window of one CAD tool, or tells the user what is missing for it.
#pragma once

namespace cad {

void StartCadTools(int subIndex);  // A sub-index of 0 or more runs that command without the window.
void StartCreateDraft();
void StartFilletCurve();
void RunForceFilletTool();
void RunNodeExtensionTool();
void RunHotWireTool();
void RunCreateDimensionsTool();
void RunSandwichGroup();
void RunSetCurveDirectionTool();
void RunFlangeTool();
void RunShapeBuilder();
void StartCenterOfMass();
void StartCombinePages();
void StartNumbering();

enum class NodesPage { kInformation, kMove };
void ShowNodesTool(NodesPage page);

}  // namespace cad
