// What the edge roll windows with a preview share: the letters and their strips in the picture, the
// nodes that the user edits there, and the rows of the smooth edge.
#pragma once

#include "letters/strips/Face.h"
#include "letters/strips/ThickStrips.h"
#include "ui/Form.h"
#include "ui/PopupMenu.h"
#include "ui/PreviewNodes.h"

namespace letters {

class RollForm : public TForm {
 public:
  // The preview is the first column.
  RollForm(TZelkShapes selection, FormOptions options);

 protected:
  // Returns the fields of the two tool diameters.
  std::vector<TZelkSpinEdit*> AddSmoothEdge(Rows rows, const std::string& prefix,
                                            const char* depthName, double thinnest);
  EdgeRollResult SmoothStrips(Progress& progress) const;
  void AddBarAndApply(Rows column, std::function<void()> apply);
  // These return false when the user has stopped them, with the button "Apply".
  bool ShowStrips(const std::function<EdgeRollResult(Progress&)>& make);  // It tells of problems.
  bool Write(std::optional<FaceRule> face);
  virtual void FillEdgeRollPreview();

  void AddNodeItem(const char* name, std::string_view caption, RollNode mark,
                   std::function<bool()> offered);
  bool eventFilter(QObject* object, QEvent* event) override;

  TZelkShapes EdgeRollShapes;
  TEdgeRollThicknessParameters smooth_;
  bool createFace_ = false;
  TZelkPreviewImage* PreviewImage;

 private:
  void AddOrUnmarkNode();

  bool outlinesCross_ = false;
  EdgeRollResult result_;
  QPushButton* applyButton_;
  NodePick picked_;
  PopupMenu* PopupMenu1;
};

}  // namespace letters
