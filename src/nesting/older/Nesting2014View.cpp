#include "nesting/older/Nesting2014View.h"

#include "ui/Form.h"

namespace nesting::older {

namespace {

constexpr Rgb kSheet{255, 153, 183};
constexpr Rgb kEmptySheet{255, 255, 255};

ColorRule RuleOf(ColorSource source) {
  if (source == ColorSource::kAuto) return ColorRule::kFillFirst;
  return source == ColorSource::kFill ? ColorRule::kFill : ColorRule::kOutline;
}

// The sheet's outline, a line at the used height, and a cross over what lies above it.
PreviewShape SheetPicture(const Nesting& nesting, int sheet) {
  const auto [left, top, right, bottom] = nesting.layout.Sheets[sheet].BoundBox;
  const std::vector<int> shapes = ShapesOn(nesting, sheet);
  double used = bottom;
  for (const int i : shapes)
    used = std::clamp(bottom + nesting.layout.Place[i].TopY + 1, used, top);
  const TNodeSimple corners[] = {{left, bottom}, {left, top},  {right, top},  {right, bottom},
                                 {left, bottom}, {left, used}, {right, used}, {left, top},
                                 {right, top},   {left, used}};
  return {.Path = {PathForPreview(PathThrough(corners), {shapes.empty() ? kEmptySheet : kSheet})}};
}

}  // namespace

ResultPicture::ResultPicture(TForm& form, Nesting2014& nesting)
    : NestingPicture(nesting), choices_(nesting.UserAttr) {
  SetOverlay([this](QPainter&) { PlaceSheetTexts(); });
  OnClick = [this, &form](const PreviewMouse& mouse) {
    constexpr int kReach = 10;  // pixels
    const PreviewHit hit = ShapeAt(mouse.point, kReach);
    if (hit.shape >= FirstShape() && !form.Busy()) OnMenu(hit.shape - FirstShape());
  };
}

std::vector<PreviewShape> ResultPicture::MakeSheets() {
  movements_.clear();
  for (int i = 0; i < nesting_.Count(); ++i) movements_.push_back(MovementOf(nesting_, i));
  std::vector<PreviewShape> sheets;
  if (std::ranges::any_of(nesting_.layout.Place, &TNestPlacedShape::placed)) {
    for (int i = 0; i < std::ssize(nesting_.layout.Sheets); ++i)
      sheets.push_back(SheetPicture(nesting_, i));
    LineUpUnplaced();
  }
  DrawNestingStatus2014(static_cast<int>(sheets.size()));
  return sheets;
}

void ResultPicture::LineUpUnplaced() {
  const int gap = nesting_.job.NestParams.Orientation_Dis;
  TRectDbl sheets = TRectDbl::Empty();
  for (const TBlockSingle& sheet : nesting_.layout.Sheets) sheets.Grow(sheet.BoundBox);
  TNodeSimple corner{sheets.Left, sheets.Top + gap};
  for (int i = 0; i < nesting_.Count(); ++i) {
    if (movements_[i]) continue;
    const TRectDbl box = nesting_.RunShapes.Shape[i].BoundBox();
    movements_[i] = Movement{{}, 0, corner - TNodeSimple{box.Left, box.Bottom}};
    corner.X += box.Width() + gap;
  }
}

PreviewShape ResultPicture::PictureOf(int shape, bool emphasized) const {
  const PreviewPen pen{
      PreviewColor(nesting_.RunShapes.Shape[shape].Color, RuleOf(nesting_.TakeColorFrom)),
      emphasized || choices_[shape].UseShapeAsContainer ? 3 : 1};
  return Drawn(shape, choices_[shape], movements_[shape], [&](const TZelkOnePath&) { return pen; });
}

// The texts are controls, "SheetText1" and so on, so that scripts can read them.
void ResultPicture::DrawNestingStatus2014(int sheets) {
  for (const TextLabel* label : std::exchange(sheetTexts_, {})) delete label;
  for (int i = 0; i < sheets; ++i) {
    auto* label = sheetTexts_.emplace_back(new TextLabel);
    label->setParent(this);
    label->setObjectName("SheetText" + QString::number(i + 1));
    label->setAttribute(Qt::WA_TransparentForMouseEvents);
    label->setStyleSheet("background: white; color: black");
    label->setWordWrap(true);
    label->lower();  // below the zoom buttons
    label->setAlignment(Qt::AlignHCenter);
    label->Show(SheetText(nesting_, i));
    label->show();
  }
}

// Each stands on its sheet's top edge, or as near to it as the picture allows. A text shrinks to
// nothing where its sheet is too narrow for it.
void ResultPicture::PlaceSheetTexts() {
  for (std::size_t i = 0; i < std::min(sheetTexts_.size(), nesting_.layout.Sheets.size()); ++i) {
    TextLabel& label = *sheetTexts_[i];
    const TRectDbl& sheet = nesting_.layout.Sheets[i].BoundBox;
    const QPointF corner = ToPixel({sheet.Left, sheet.Top});
    const int oneLine = label.fontMetrics().horizontalAdvance(label.text() + ' ');
    const int wide = static_cast<int>(std::min<double>(oneLine, sheet.Width() * Koeff()));
    const bool inSight = corner.y() >= 0 && corner.y() < height() && std::abs(corner.x()) < width();
    if (!inSight || 2 * wide < oneLine) {
      label.resize(0, 0);
      continue;
    }
    const int high = label.heightForWidth(wide);
    label.setGeometry(qRound(corner.x()), std::max(0, qRound(corner.y()) - high - 1), wide, high);
  }
}

}  // namespace nesting::older
