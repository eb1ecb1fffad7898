#include "shell/Tools.h"

namespace cleanup {

void StartSmartDivider(int subIndex);          // SmartDividerForm.cpp
void StartConnectOpenPaths(int subIndex);      // ConnectPathsForm.cpp
void StartShowIntersection(int subIndex);      // IntersectionsForm.cpp
void StartFindDuplicates(int subIndex);        // DuplicateCurvesForm.cpp
void StartSearchPanel(int action);             // search/SearchForm.cpp
void StartReduceNodes(int subIndex);           // ReduceNodesForm.cpp
void StartSeparateCurve(int subIndex);         // SeparateCurveForm.cpp
void StartRemoveDuplicateEdges(int subIndex);  // DuplicateEdgesForm.cpp
void StartSlice(int subIndex);                 // slice/SliceForm.cpp
void StartAlignPanel(int subIndex);            // AlignForm.cpp
void StartSetSizePanel(int subIndex);          // SetSizeForm.cpp
void StartReplacePanel(int subIndex);          // ReplaceForm.cpp
void StartReferenceScale(int subIndex);        // ReferenceScaleForm.cpp

static const ToolList tools{{15, StartSmartDivider},
                            {17, StartConnectOpenPaths},
                            {20, StartShowIntersection},
                            {21, StartFindDuplicates},
                            {22, StartSearchPanel},
                            {23, StartSearchPanel},
                            {28, StartReduceNodes},
                            {30, StartSearchPanel},
                            {34, StartSeparateCurve},
                            {35, StartRemoveDuplicateEdges},
                            {36, StartSlice},
                            {39, StartAlignPanel},
                            {40, StartSearchPanel},
                            {41, StartSetSizePanel},
                            {47, StartReplacePanel},
                            {48, StartReferenceScale}};

}  // namespace cleanup
