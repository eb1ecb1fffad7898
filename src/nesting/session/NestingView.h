// The picture in a nesting window: the sheets, and in front of them every shape of the selection.
#pragma once

#include "nesting/session/Result.h"
#include "ui/Preview.h"

namespace nesting {

class NestingPicture : public TZelkPreviewImage {
 public:
  void ShowLayout();
  void ShowShape(int shape, bool emphasized = false);

  std::function<void(int shape)> OnMenu;  // the user asks for a shape's menu

 protected:
  explicit NestingPicture(Nesting& nesting) : nesting_(nesting) {}

  virtual std::vector<PreviewShape> MakeSheets() = 0;  // called before the shapes are asked for
  virtual PreviewShape PictureOf(int shape, bool emphasized) const = 0;

  // The shape where `movement` takes it, or where the drawing has it. One that is nested is filled.
  PreviewShape Drawn(int shape, const UserClick& options, const std::optional<Movement>& movement,
                     const std::function<PreviewPen(const TZelkOnePath&)>& pen) const;
  int FirstShape() const { return static_cast<int>(Shapes.size()) - nesting_.Count(); }

  Nesting& nesting_;
};

}  // namespace nesting
