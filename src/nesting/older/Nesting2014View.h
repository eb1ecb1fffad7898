// The picture in the older nesting window: the shapes as the drawing has them, or a result with the
// unused part of each sheet crossed out and the shapes without a place in a row above.
#pragma once

#include "nesting/older/Nesting2014.h"
#include "nesting/session/NestingView.h"
#include "ui/Labels.h"

class TForm;

namespace nesting::older {

class ResultPicture : public NestingPicture {
 public:
  ResultPicture(TForm& form, Nesting2014& nesting);

 private:
  std::vector<PreviewShape> MakeSheets() override;
  PreviewShape PictureOf(int shape, bool emphasized) const override;
  void LineUpUnplaced();
  void DrawNestingStatus2014(int sheets);
  void PlaceSheetTexts();

  const UserClickArr& choices_;
  std::vector<std::optional<Movement>> movements_;  // of each shape
  std::vector<TextLabel*> sheetTexts_;
};

}  // namespace nesting::older
