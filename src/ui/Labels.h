// What a window only shows: figures, status lines, captions over a preview, explaining pictures.
//
//   total = results.Figure("TotalCount", "Total count");
//   hint = CaptionOver(preview, "Hint", Qt::AlignTop, Qt::yellow);
//   ...
//   total->Show(std::to_string(count));
//   hint->Show(TranslateText("Pick node on source path"));
#pragma once

#include <QIcon>
#include <QLabel>
#include <string_view>

class TextLabel : public QLabel {
 public:
  TextLabel() { setTextFormat(Qt::PlainText); }  // names that users give may look like HTML
  virtual void Show(std::string_view text);      // as it stands: the caller translates
};

// Lies on the preview at the top or bottom, on the left unless told otherwise, and lets the mouse
// through. Without a text it is not seen.
TextLabel* CaptionOver(QWidget* preview, const char* name, Qt::Alignment corner,
                       const QColor& ground = Qt::white);

// A picture in the middle of its row. Rows::Image makes it.
class Illustration : public QWidget {
 public:
  Illustration(const QIcon& picture, QSize size);
  void Show(const QIcon& picture);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QIcon picture_;
};

// The red of a text that warns, readable in a dark window too.
QColor WarningColor();

// Letters of one width, as large as the others in the window.
QFont FixedWidthFont();
