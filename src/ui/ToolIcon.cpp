#include "ui/ToolIcon.h"

#include <QApplication>
#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

#include "ui/Text.h"

namespace {

// Sharp at every size, and readable also after the user has changed from light to dark.
class SvgPicture : public QIconEngine {
 public:
  explicit SvgPicture(QByteArray svg) : svg_(std::move(svg)) {}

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

  QIconEngine* clone() const override { return new SvgPicture(*this); }

 private:
  QByteArray svg_;
};

QIcon Load(const QString& name) {
  QFile file(name);
  return file.open(QIODevice::ReadOnly) ? SvgIcon(file.readAll()) : QIcon();
}

}  // namespace

QIcon ToolIcon(int tool, int subIndex) {
  const QString name = ":/tools/" + QString::number(tool);
  return Load(subIndex > 0 ? name + '-' + QString::number(subIndex) : name);
}

QIcon SvgIcon(const QByteArray& svg) { return QIcon(new SvgPicture(svg)); }

QIcon Picture(std::string_view item) { return Load(":/items/" + FromUtf8(item)); }

QIcon Sketch(std::string_view elements, QSize size) {
  const QString frame =
      "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 %1 %2' fill='none' "
      "stroke='currentColor' stroke-width='2' stroke-linecap='round' stroke-linejoin='round'>"
      "<style>.new { stroke: #e06000 }</style>%3</svg>";
  return SvgIcon(frame.arg(size.width()).arg(size.height()).arg(FromUtf8(elements)).toUtf8());
}
