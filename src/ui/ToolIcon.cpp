#include "ui/ToolIcon.h"

#include <QApplication>
#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

namespace {

// Sharp at every size, and readable also after the user has changed from light to dark.
class ToolPicture : public QIconEngine {
 public:
  explicit ToolPicture(QByteArray svg) : svg_(std::move(svg)) {}

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    QByteArray svg = svg_;
    svg.replace("currentColor",
                QApplication::palette().color(QPalette::WindowText).name().toUtf8());
    if (mode == QIcon::Disabled) painter->setOpacity(0.35);
    QSvgRenderer(svg).render(painter, rect);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    QPixmap picture(size);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    paint(&painter, picture.rect(), mode, state);
    return picture;
  }

  QIconEngine* clone() const override { return new ToolPicture(*this); }

 private:
  QByteArray svg_;
};

}  // namespace

QIcon ToolIcon(int tool, int subIndex) {
  const QString name =
      QString::number(tool) + (subIndex > 0 ? '-' + QString::number(subIndex) : "");
  QFile file(":/tools/" + name);
  return file.open(QIODevice::ReadOnly) ? QIcon(new ToolPicture(file.readAll())) : QIcon();
}
