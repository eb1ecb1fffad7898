#include "ui/Labels.h"

#include <QApplication>
#include <QEvent>
#include <QFontDatabase>
#include <QPainter>
#include <QStyle>

#include "ui/Settings.h"
#include "ui/Text.h"

namespace {

class PreviewCaption : public TextLabel {
 public:
  PreviewCaption(QWidget* preview, Qt::Alignment corner) : corner_(corner) {
    setParent(preview);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setAutoFillBackground(true);
    setMargin(Scaled(2));
    lower();  // below the zoom buttons
    hide();
    preview->installEventFilter(this);
  }

  void Show(std::string_view text) override {
    TextLabel::Show(text);
    setVisible(!text.empty());
    TakePlace();
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Resize) TakePlace();
    return false;
  }

 private:
  void TakePlace() {
    const int gap = Scaled(3);
    const QRect room = parentWidget()->rect().adjusted(gap, gap, -gap, -gap);
    setWordWrap(false);
    QSize size = sizeHint();
    if (size.width() > room.width()) {
      setWordWrap(true);
      size.setHeight(heightForWidth(room.width()));
    }
    setGeometry(QStyle::alignedRect(layoutDirection(), corner_, size.boundedTo(room.size()), room));
  }

  Qt::Alignment corner_;
};

}  // namespace

// TranslateLines parts its lines with CR, at which a label would not break.
void TextLabel::Show(std::string_view text) { setText(FromUtf8(text).replace('\r', '\n')); }

TextLabel* CaptionOver(QWidget* preview, const char* name, Qt::Alignment corner,
                       const QColor& ground) {
  auto* caption = new PreviewCaption(preview, corner);
  caption->setObjectName(name);
  QPalette paper;  // a preview is white in a dark window too
  paper.setColor(QPalette::Window, ground);
  paper.setColor(QPalette::WindowText, Qt::black);
  caption->setPalette(paper);
  return caption;
}

QColor WarningColor() {
  const bool dark = QApplication::palette().color(QPalette::Window).lightness() < 128;
  return dark ? QColor(255, 128, 128) : QColor(Qt::red);
}

QFont FixedWidthFont() {
  QFont letters;
  letters.setFamily(QFontDatabase::systemFont(QFontDatabase::FixedFont).family());
  return letters;
}

Illustration::Illustration(const QIcon& picture, QSize size) : picture_(picture) {
  setMinimumSize(Scaled(size.width()), Scaled(size.height()));
}

void Illustration::Show(const QIcon& picture) {
  picture_ = picture;
  update();
}

void Illustration::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  const QRect place =
      QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, minimumSize(), rect());
  picture_.paint(&painter, place, Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);
}
