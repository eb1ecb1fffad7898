#include "ui/ItemList.h"

#include <QStylePainter>

#include "ui/QtValues.h"
#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

constexpr int kGap = 5;  // round everything, at 100 percent

QFont Bold(QFont font, bool bold) {
  font.setBold(bold);
  return font;
}

QPainterPath PainterPathOf(const TZelkOnePath& path) {
  QPainterPath lines;
  for (const TZelkOneSegment& segment : path.Segment) {
    if (lines.elementCount() == 0) lines.moveTo(PointOf(segment.StartNode));
    if (segment.Type_ == 0) {
      lines.lineTo(PointOf(segment.EndNode));
    } else {
      lines.cubicTo(PointOf(segment.StartControlNode), PointOf(segment.EndControlNode),
                    PointOf(segment.EndNode));
    }
  }
  return lines;
}

void PaintSample(QPainter& painter, const TZelkOneCurve& curve, const QRectF& square) {
  QPainterPath lines;
  for (const TZelkOnePath& path : curve.Path) lines.addPath(PainterPathOf(path));
  const QRectF box = lines.boundingRect(), room = square.adjusted(1, 1, -1, -1);
  const double scale = room.width() / std::max(box.width(), box.height());
  QTransform fitted;
  fitted.translate(room.center().x(), room.center().y());
  fitted.scale(scale, -scale);
  fitted.translate(-box.center().x(), -box.center().y());
  painter.setRenderHint(QPainter::Antialiasing);
  for (const TZelkOnePath& path : curve.Path) {
    const QPainterPath shown = fitted.map(PainterPathOf(path));
    path.Color.Fill < 0 ? painter.drawPath(shown) : painter.fillPath(shown, painter.pen().brush());
  }
}

QString TextOf(const QModelIndex& index, int role) { return index.data(role).toString(); }

}  // namespace

ItemPainter::ItemPainter(ItemLook look, QObject* parent)
    : QStyledItemDelegate(parent), look_(std::move(look)) {}

std::vector<ItemPainter::Line> ItemPainter::LinesOf(const QModelIndex& index) const {
  std::vector<Line> lines;
  const bool titled = !look_.title.empty();
  if (titled) lines.push_back({Translated(look_.title), look_.boldTitle});
  // Without a title, the text itself stands first and takes the title's weight.
  lines.push_back({TextOf(index, Qt::DisplayRole), titled != look_.boldTitle});
  const QString second = TextOf(index, kSecondLineRole);
  if (!second.isEmpty()) lines.push_back({second, false});
  return lines;
}

QSize ItemPainter::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const {
  const int gap = Scaled(kGap), picture = Scaled(look_.picture);
  const QFontMetrics bold(Bold(option.font, true));
  const std::vector<Line> lines = LinesOf(index);
  int width = 0;
  for (const Line& line : lines) width = std::max(width, bold.horizontalAdvance(line.text));
  const QString value = TextOf(index, kValueRole);
  if (!value.isEmpty()) width += gap + bold.horizontalAdvance(value);
  return {width + 2 * gap + (picture ? picture + gap : 0),
          std::max(static_cast<int>(lines.size()) * bold.height(), picture) + gap};
}

void ItemPainter::paint(QPainter* painter, const QStyleOptionViewItem& given,
                        const QModelIndex& index) const {
  QStyleOptionViewItem option = given;
  initStyleOption(&option, index);
  const QWidget* view = option.widget;
  view->style()->drawPrimitive(QStyle::PE_PanelItemViewItem, &option, painter, view);
  const bool selected = option.state & QStyle::State_Selected;
  painter->setFont(option.font);
  PaintContent(*painter, option.rect, index, option.palette,
               selected ? QPalette::HighlightedText : QPalette::Text);
}

void ItemPainter::PaintPicture(QPainter& painter, const QRect& place,
                               const QModelIndex& index) const {
  const QVariant picture = index.data(Qt::DecorationRole);
  painter.save();
  painter.translate(place.topLeft());
  painter.scale(Scaled(100) / 100.0, Scaled(100) / 100.0);
  const QRect square(0, 0, look_.picture, look_.picture);
  if (look_.sample) {
    PaintSample(painter, look_.sample(index.row()), square);
  } else if (picture.userType() == QMetaType::QColor) {
    painter.fillRect(square, picture.value<QColor>());
    painter.drawRect(square.adjusted(0, 0, -1, -1));
  } else if (picture.userType() == QMetaType::QPixmap) {
    QIcon(picture.value<QPixmap>()).paint(&painter, square);
  } else {
    picture.value<QIcon>().paint(&painter, square);
  }
  painter.restore();
}

void ItemPainter::PaintContent(QPainter& painter, const QRect& rect, const QModelIndex& index,
                               const QPalette& palette, QPalette::ColorRole color) const {
  const int gap = Scaled(kGap), side = Scaled(look_.picture);
  QRect text = rect.adjusted(gap, 0, -gap, 0);
  painter.setPen(palette.color(color));
  if (side) {
    PaintPicture(painter, {text.left(), text.center().y() - side / 2, side, side}, index);
    text.setLeft(text.left() + side + gap);
  }

  const QFont font = painter.font();
  const auto write = [&](const QRect& line, const QString& words, bool bold, int align) {
    painter.setFont(Bold(font, bold));
    const QString fitting = painter.fontMetrics().elidedText(words, Qt::ElideRight, line.width());
    painter.drawText(line, align | Qt::AlignVCenter | Qt::TextSingleLine, fitting);
  };
  const QString value = TextOf(index, kValueRole);
  write(text, value, true, Qt::AlignRight);
  if (!value.isEmpty())
    text.setRight(text.right() - painter.fontMetrics().horizontalAdvance(value) - gap);

  const std::vector<Line> lines = LinesOf(index);
  const int height = QFontMetrics(Bold(font, true)).height();
  int top = text.center().y() - static_cast<int>(lines.size()) * height / 2 + 1;
  for (const Line& line : lines) {
    write({text.left(), top, text.width(), height}, line.text, line.bold, Qt::AlignLeft);
    top += height;
  }
  painter.setFont(font);
}

ItemList::ItemList(ItemLook look, QWidget* parent)
    : QComboBox(parent), items_(new ItemPainter(std::move(look), this)) {
  setItemDelegate(items_);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

QSize ItemList::sizeHint() const {
  QStyleOptionViewItem item;
  item.font = font();
  QSize content(0, items_->sizeHint(item, {}).height());
  for (int i = 0; i < count(); ++i)
    content = content.expandedTo(items_->sizeHint(item, model()->index(i, modelColumn())));
  const int longest = fontMetrics().averageCharWidth() * 40;  // of the names that users give
  content.setWidth(std::min(content.width(), longest));
  QStyleOptionComboBox option;
  initStyleOption(&option);
  return style()->sizeFromContents(QStyle::CT_ComboBox, &option, content, this);
}

void ItemList::paintEvent(QPaintEvent*) {
  QStylePainter painter(this);
  QStyleOptionComboBox option;
  initStyleOption(&option);
  painter.drawComplexControl(QStyle::CC_ComboBox, option);
  if (currentIndex() < 0) return;
  const QRect field =
      style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
  painter.setClipRect(field);
  items_->PaintContent(painter, field, model()->index(currentIndex(), modelColumn()), palette(),
                       QPalette::ButtonText);
}
