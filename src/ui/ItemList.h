// Lists whose items say more than one line of text: a picture or colour, a small title, the text, a
// second line, a value on the right.
#pragma once

#include <QComboBox>
#include <QStyledItemDelegate>
#include <functional>
#include <string>
#include <vector>

#include "model/ShapesClass.h"

struct ItemLook {
  std::string title = {};  // stands over every text, translated: "Method"
  bool boldTitle = false;  // the text is bold otherwise
  int picture = 0;         // its side in pixels at 100 percent
  // What the picture shows: lines as the tool draws them, fitted into the square; paths with a fill
  // are areas. Else it is the item's Qt::DecorationRole: a QIcon, QPixmap or QColor.
  std::function<TZelkOneCurve(int item)> sample = {};
};

// What an item may have beyond its text.
enum ItemRole { kSecondLineRole = Qt::UserRole + 100, kValueRole };

// Also for list views: view->setItemDelegate(new ItemPainter(look, view)).
class ItemPainter : public QStyledItemDelegate {
  Q_OBJECT
 public:
  ItemPainter(ItemLook look, QObject* parent);

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override;
  QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;
  void PaintContent(QPainter& painter, const QRect& rect, const QModelIndex& index,
                    const QPalette& palette, QPalette::ColorRole color) const;

 private:
  struct Line {
    QString text;
    bool bold;
  };
  std::vector<Line> LinesOf(const QModelIndex& index) const;
  void PaintPicture(QPainter& painter, const QRect& place, const QModelIndex& index) const;

  ItemLook look_;
};

// The drop-down list. Closed, it shows the chosen item the same way.
class ItemList : public QComboBox {
  Q_OBJECT
 public:
  explicit ItemList(ItemLook look, QWidget* parent = nullptr);

  QSize sizeHint() const override;
  QSize minimumSizeHint() const override { return sizeHint(); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  ItemPainter* items_;
};
