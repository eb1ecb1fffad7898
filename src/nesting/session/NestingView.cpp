#include "nesting/session/NestingView.h"

namespace nesting {

namespace {

// The tint is light, so that outlines stay clear, and lighter still for a shape that has no fill.
Rgb Tint(Rgb color, bool filled) {
  const auto light = [&](int part) { return 255 - (255 - part) / (filled ? 2 : 5); };
  return {light(color.red), light(color.green), light(color.blue)};
}

}  // namespace

void NestingPicture::ShowLayout() {
  Shapes = MakeSheets();
  for (int i = 0; i < nesting_.Count(); ++i) Shapes.push_back(PictureOf(i, false));
  Refresh();
}

void NestingPicture::ShowShape(int shape, bool emphasized) {
  Shapes[FirstShape() + shape] = PictureOf(shape, emphasized);
  Refresh(FirstShape() + shape);
}

PreviewShape NestingPicture::Drawn(
    int index, const UserClick& options, const std::optional<Movement>& movement,
    const std::function<PreviewPen(const TZelkOnePath&)>& pen) const {
  const TZelkOneShape& shape = nesting_.RunShapes.Shape[index];
  PreviewShape picture;
  bool isArea = options.ProcessShape && !options.UseShapeAsContainer;
  for (const TZelkOnePath& path : shape.Curve.Path) {
    PreviewPath& drawn = picture.Path.emplace_back(PathForPreview(path, pen(path)));
    if (movement)
      for (TNodeSimple& node : drawn.Nodes) node = (*movement)(node);
    isArea = isArea && path.Closed();
  }
  if (isArea) picture.Fill = Tint(picture.Path.front().Pen.color, shape.Color.Fill >= 0);
  return picture;
}

}  // namespace nesting
