// The picture in the current nesting window: the sheets with their shapes, and those without a
// place where the drawing has them. A shape that the user drags snaps to the free places under the
// mouse.
#pragma once

#include "nesting/current/Nesting2021.h"
#include "nesting/session/NestingView.h"

class TForm;

namespace nesting {

class DragPicture : public NestingPicture {
 public:
  DragPicture(TForm& form, Nesting& nesting);

  std::function<void()> OnDropped;

 private:
  std::vector<PreviewShape> MakeSheets() override;
  PreviewShape PictureOf(int shape, bool emphasized) const override;
  void WriteCaptions(QPainter& painter) const;
  int Grabbed() const { return SelectedShape() - FirstShape(); }
  void Drag(TNodeSimple mouse);
  void Drop();

  TForm& form_;
  struct SheetText {
    TRectDbl sheet;
    QStringList texts;  // the first one that is no wider than the sheet is shown
  };
  std::vector<SheetText> captions_;
  TNodeSimple pressed_;
  std::optional<HeldShape> held_;  // the dragged shape
  TNestPlacedShape lastPlace_;     // where it was free
};

}  // namespace nesting
