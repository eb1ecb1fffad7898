// The picture in a nesting window: the sheets with their shapes, and those without a place where
// the drawing has them. A shape that the user drags snaps to the free places under the mouse.
#pragma once

#include "nesting/current/Nesting.h"
#include "ui/Preview.h"

class TForm;

namespace nesting {

class NestingPicture : public TZelkPreviewImage {
 public:
  NestingPicture(TForm& form, Nesting& nesting);

  void ShowLayout(bool markLeftOut);  // marks the shapes that should have a place
  void ShowShape(int shape, bool emphasized = false);

  std::function<void()> OnDropped;
  std::function<void(int shape)> OnMenu;  // the right button, on a shape

 private:
  PreviewShape PictureOf(int shape) const;
  void WriteCaptions(QPainter& painter) const;
  int FirstShape() const { return static_cast<int>(nesting_.layout.Sheets.size()); }
  int Grabbed() const { return SelectedShape() - FirstShape(); }
  void Drag(TNodeSimple mouse);
  void Drop();

  TForm& form_;
  Nesting& nesting_;
  bool markLeftOut_ = false;
  struct SheetText {
    TRectDbl sheet;
    QStringList texts;  // the first one that is no wider than the sheet is shown
  };
  std::vector<SheetText> captions_;
  TNodeSimple pressed_;
  int dragged_ = -1;
  TNestPlacedShape lastPlace_;  // of the dragged shape
};

}  // namespace nesting
