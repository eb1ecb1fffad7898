/*
 * Each check takes a fresh snapshot of application, document and selection, and tells the user
 * what is missing.
 */
#include "host/HostState.h"

#include "base/Translate.h"
#include "host/IVGDocument.h"

THostState GetHostState() {
  THostState state;
  const std::optional<IVGApplication> application = HostApplication();
  state.Connected = application.has_value();
  state.HasDocument = application && application->ActiveDocument();
  // ActiveDocument() throws without a document, so the selection is read only past this point and
  // the counts otherwise stay 0.
  if (!state.HasDocument) return state;
  state.SelectionCount = ActiveDocument().Selection().Count();
  state.SelectionRangeCount = state.SelectionCount;
  state.HasSelection = state.SelectionCount != 0;
  return state;
}

bool RequireSelection(const SelectionRule& rule) {
  // Without a document the count is 0, which fails the default rule of 1 but passes a rule of 0.
  if (GetHostState().SelectionCount >= rule.least) return true;
  ShowMessage(rule.kind, TranslateText("Select shapes."));
  return false;
}

bool RequireDocument() {
  if (GetHostState().HasDocument) return true;
  ShowError(TranslateText("Create document"));
  return false;
}

void CheckDocumentScale() {
  if (!GetHostState().HasDocument || ActiveDocument().Scale() == 1.0) return;
  ShowError(
      TranslateText("Document is scaled! Function can show wrong result. To get proper result set "
                    "document scale to 1:1."));
}
