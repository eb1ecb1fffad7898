#include "desk/DeskForms.h"

#include <QRegularExpression>
#include <QTextCursor>

#include "base/Fields.h"
#include "base/Numbers.h"
#include "bridge/DocumentJob.h"
#include "desk/InMillimetres.h"
#include "drawing/binding/Desk.h"
#include "ui/Form.h"
#include "ui/Text.h"

namespace {

constexpr FormOptions kNoSettings{.saveOn = SaveOn::kNever};

class TextForm : public TForm {
 public:
  explicit TextForm(const IVGShape& shape) : TForm("Edit text", kNoSettings), shape_(shape) {
    text_ = shape.Text();
    memo_ = Memo("Text", {}, &text_, {.lines = 5});
    Note("Characters that you leave marked are those that a tool replaces.");
    Buttons(OK, Cancel);
    before_ = memo_->toPlainText();
    if (const std::optional<VGTextRange> mark = shape.TextSelection()) ShowMark(*mark);
  }

  bool Confirm() override {
    QString text = memo_->toPlainText();
    if (text.trimmed().isEmpty() && text != before_) {
      ShowError("Type a text, or delete the shape instead.");
      return false;
    }
    if (text != before_) {
      const DocumentJob job("Edit text");
      shape_.SetText(text.replace('\n', '\r').toStdString());
    }
    const QTextCursor cursor = memo_->textCursor();
    desk::SelectText(
        shape_, {CharactersUpTo(cursor.selectionStart()), CharactersUpTo(cursor.selectionEnd())});
    return true;
  }

 private:
  // Qt counts UTF-16 units, of which some characters take two.
  int CharactersUpTo(int position) const {
    return static_cast<int>(memo_->toPlainText().left(position).toUcs4().size());
  }
  int PositionOf(int character) const {
    const std::u32string before = memo_->toPlainText().toStdU32String().substr(0, character);
    return static_cast<int>(QString::fromStdU32String(before).size());
  }

  void ShowMark(VGTextRange mark) {
    QTextCursor cursor = memo_->textCursor();
    cursor.setPosition(PositionOf(mark.start));
    cursor.setPosition(PositionOf(mark.end), QTextCursor::KeepAnchor);
    memo_->setTextCursor(cursor);
  }

  IVGShape shape_;
  std::string text_;
  QString before_;
  QPlainTextEdit* memo_;
};

class GuidelinesForm : public TForm {
 public:
  GuidelinesForm() : TForm("Guidelines", kNoSettings) {
    const InMillimetres unit;
    for (const VGGuideline& guideline : ActiveDocument().Guidelines()) {
      (guideline.vertical ? vertical_ : horizontal_) += GeneralText(guideline.position) + '\n';
    }
    AddPositions("Vertical", "Vertical, mm from the left", &vertical_);
    AddPositions("Horizontal", "Horizontal, mm from the bottom", &horizontal_);
    Note("Write one position on each line. Delete a line to remove its guideline.");
    Buttons(OK, Cancel);
  }

  bool Confirm() override {
    std::vector<VGGuideline> guidelines;
    Read(vertical_, true, guidelines);
    Read(horizontal_, false, guidelines);
    desk::SetGuidelines(std::move(guidelines));
    return true;
  }

 private:
  // The cursor waits on the empty last line, so that typing adds a guideline and changes none.
  void AddPositions(const char* name, std::string_view caption, std::string* text) {
    Column().Group(caption).Memo(name, {}, text, {.lines = 6})->moveCursor(QTextCursor::End);
  }

  static void Read(const std::string& text, bool vertical, std::vector<VGGuideline>& guidelines) {
    // A blank before three digits may part thousands, and one before a letter a unit.
    static const QRegularExpression kSeparator("\\s*[\\n\\t;]\\s*|\\s++(?!\\d{3}(?!\\d)|\\pL)",
                                               QRegularExpression::UseUnicodePropertiesOption);
    for (const QString& part : FromUtf8(text).trimmed().split(kSeparator, Qt::SkipEmptyParts)) {
      const std::string number = part.toStdString();
      const std::optional<double> position = ReadNumber(number);
      // This window itself writes 1E-7, but 1e3 is a slip.
      const bool slip = number.find_first_of("eE") != number.npos && position > 1;
      if (!position || LooksGrouped(number) || slip) RefuseNumber(number);
      const VGGuideline guideline{vertical, *position};
      if (std::ranges::count(guidelines, guideline) == 0) guidelines.push_back(guideline);
    }
  }

  std::string vertical_, horizontal_;
};

}  // namespace

void EditText(const IVGShape& text) { TextForm(text).Run(); }

void EditGuidelines() { GuidelinesForm().Run(); }
