#include "ui/FormLook.h"

#include <QAbstractButton>
#include <QLabel>
#include <QProxyStyle>
#include <QStyleOption>
#include <map>

#include "ui/Settings.h"

namespace {

// The controls of groups that stand in one column begin at the same place.
void AlignCaptions(const QList<QGridLayout*>& grids) {
  const auto column = [](const QGridLayout* grid) { return grid->parentWidget()->parentWidget(); };
  for (QGridLayout* grid : grids) {
    int width = 0;
    for (const QGridLayout* other : grids) {
      if (column(other) != column(grid)) continue;
      for (int row = 0; row < other->rowCount(); ++row) {
        const auto* item = other->itemAtPosition(row, 0);
        if (item && item != other->itemAtPosition(row, 1))
          width = std::max(width, item->sizeHint().width());
      }
    }
    grid->setColumnMinimumWidth(0, width);
  }
}

// Fields that stand side by side begin below those of the row above.
void AlignFields(const QGridLayout* grid) {
  std::map<int, std::vector<QLabel*>> captions;  // by their place in the row
  for (int row = 0; row < grid->rowCount(); ++row) {
    auto* item = grid->itemAtPosition(row, 1);
    auto* fields = item ? item->layout() : nullptr;
    for (int i = 0; fields && i < fields->count(); ++i) {
      if (auto* caption = qobject_cast<QLabel*>(fields->itemAt(i)->widget()))
        captions[i].push_back(caption);
    }
  }
  for (const auto& [place, column] : captions) {
    int width = 0;
    for (const QLabel* caption : column) width = std::max(width, caption->sizeHint().width());
    for (QLabel* caption : column) caption->setMinimumWidth(width);
  }
}

// Rows keep together at the top when there is more room.
void GatherRows(QGridLayout* grid) {
  for (int row = 0; row < grid->rowCount(); ++row) {
    if (grid->rowStretch(row) > 0) return;
  }
  grid->setRowStretch(grid->rowCount(), 1);
}

// "Width" becomes "&Width": every caption gets a key of its own while letters last.
QString WithKey(const QString& caption, QString& taken) {
  for (const bool wordStartsOnly : {true, false}) {
    for (qsizetype i = 0; i < caption.size(); ++i) {
      const QChar letter = caption[i].toLower();
      const bool starts = i == 0 || caption[i - 1] == ' ';
      if (!letter.isLetter() || taken.contains(letter) || (wordStartsOnly && !starts)) continue;
      taken += letter;
      return QString(caption).insert(i, '&');
    }
  }
  return caption;
}

// The user's larger windows have larger boxes, arrows and gaps too, not only larger letters.
class LargerStyle : public QProxyStyle {
 public:
  explicit LargerStyle(QObject* owner) { setParent(owner); }

  int pixelMetric(PixelMetric metric, const QStyleOption* option,
                  const QWidget* widget) const override {
    const int usual = QProxyStyle::pixelMetric(metric, option, widget);
    switch (metric) {
      case PM_IndicatorWidth:
      case PM_IndicatorHeight:
      case PM_ExclusiveIndicatorWidth:
      case PM_ExclusiveIndicatorHeight:
      case PM_CheckBoxLabelSpacing:
      case PM_RadioButtonLabelSpacing:
      case PM_ButtonMargin:
      case PM_ButtonIconSize:
      case PM_SmallIconSize:
      case PM_ScrollBarExtent:
      case PM_TabBarTabHSpace:
      case PM_TabBarTabVSpace:
      case PM_LayoutLeftMargin:
      case PM_LayoutTopMargin:
      case PM_LayoutRightMargin:
      case PM_LayoutBottomMargin:
      case PM_LayoutHorizontalSpacing:
      case PM_LayoutVerticalSpacing:
        return usual < 0 ? usual : Scaled(usual);
      default:
        return usual;
    }
  }

  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override {
    const QSize usual = QProxyStyle::sizeFromContents(type, option, contents, widget);
    const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
    const bool worded = type == CT_PushButton && button && !button->text.isEmpty();
    return worded ? usual.expandedTo({Scaled(80), 0}) : usual;
  }

  // Arrows that can be hit. Some styles place them side by side, large enough already.
  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override {
    const auto usual = [&](SubControl which) {
      return QProxyStyle::subControlRect(control, option, which, widget);
    };
    if (control != CC_SpinBox || option->direction == Qt::RightToLeft) return usual(part);
    const QRect up = usual(SC_SpinBoxUp);
    if (up.left() != usual(SC_SpinBoxDown).left()) return usual(part);
    const int more = Scaled(up.width()) - up.width();
    if (part == SC_SpinBoxUp || part == SC_SpinBoxDown) return usual(part).adjusted(-more, 0, 0, 0);
    if (part == SC_SpinBoxEditField) return usual(part).adjusted(0, 0, -more, 0);
    return usual(part);
  }
};

}  // namespace

void ArrangeRows(const QList<QGridLayout*>& grids) {
  AlignCaptions(grids);
  for (QGridLayout* grid : grids) {
    AlignFields(grid);
    GatherRows(grid);
  }
}

void GiveKeys(QWidget& form, const QDialogButtonBox& bottom) {
  QString taken;
  for (QAbstractButton* button : bottom.buttons()) {  // OK and Cancel have Enter and Escape
    if (bottom.buttonRole(button) == QDialogButtonBox::ActionRole)
      button->setText(WithKey(button->text(), taken));
  }
  for (QWidget* widget : form.findChildren<QWidget*>()) {
    auto* button = qobject_cast<QAbstractButton*>(widget);
    if (auto* label = qobject_cast<QLabel*>(widget); label && label->buddy())
      label->setText(WithKey(label->text(), taken));
    else if (button && button->parent() != &bottom && !button->objectName().isEmpty())
      button->setText(WithKey(button->text(), taken));
  }
}

void Enlarge(QWidget& form) {
  auto* larger = new LargerStyle(&form);
  for (QWidget* widget : form.findChildren<QWidget*>()) widget->setStyle(larger);
  form.setStyle(larger);
}
