#include "ui/Dialogs.h"

#include <QColorDialog>
#include <QFileDialog>
#include <QFileInfo>
#include <QInputDialog>
#include <QMessageBox>
#include <QRegularExpression>
#include <algorithm>

#include "base/Message.h"
#include "base/ToolNames.h"
#include "base/Translate.h"
#include "model/Color.h"
#include "ui/Form.h"
#include "ui/Text.h"

namespace {

const QString kTitle = FromUtf8(ProductCaption);

QMessageBox::Icon IconOf(MessageKind kind) {
  switch (kind) {
    case MessageKind::kError:
      return QMessageBox::Critical;
    case MessageKind::kWarning:
      return QMessageBox::Warning;
    case MessageKind::kInformation:
      return QMessageBox::Information;
    case MessageKind::kQuestion:
      break;
  }
  return QMessageBox::Question;
}

QMessageBox::StandardButtons ButtonsOf(Buttons buttons) {
  switch (buttons) {
    case Buttons::kOk:
      return QMessageBox::Ok;
    case Buttons::kOkCancel:
      return QMessageBox::Ok | QMessageBox::Cancel;
    case Buttons::kYesNo:
    case Buttons::kNoYes:
      return QMessageBox::Yes | QMessageBox::No;
    case Buttons::kYesNoCancel:
    case Buttons::kNoYesCancel:
      break;
  }
  return QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
}

// The buttons of the tools' windows have no icons either.
void DropIcons(const QDialog& box) {
  for (QPushButton* button : box.findChildren<QPushButton*>()) button->setIcon({});
}

Answer ShowBox(MessageKind kind, std::string_view text, Buttons buttons) {
  // Lines of a message may end with a lone CR.
  const QString lines = FromUtf8(text).replace("\r\n", "\n").replace('\r', '\n');
  QMessageBox box(IconOf(kind), kTitle, lines, ButtonsOf(buttons), FrontOwner());
  box.setTextFormat(Qt::PlainText);
  // Without a default, Enter would press whatever button stands first on this desktop.
  const bool noFirst = buttons == Buttons::kNoYes || buttons == Buttons::kNoYesCancel;
  box.setDefaultButton(noFirst                        ? QMessageBox::No
                       : box.button(QMessageBox::Yes) ? QMessageBox::Yes
                                                      : QMessageBox::Ok);
  const std::pair<QMessageBox::StandardButton, const char*> captions[] = {
      {QMessageBox::Ok, "OK"},
      {QMessageBox::Cancel, "Cancel"},
      {QMessageBox::Yes, "Yes"},
      {QMessageBox::No, "No"}};
  for (const auto& [button, caption] : captions) {
    if (auto* shown = box.button(button)) shown->setText(Caption(caption));
  }
  DropIcons(box);
  switch (box.exec()) {
    case QMessageBox::Ok:
      return Answer::kOk;
    case QMessageBox::Yes:
      return Answer::kYes;
    case QMessageBox::No:
      return Answer::kNo;
    default:
      return Answer::kCancel;
  }
}

std::optional<std::string> AskForText(std::string_view prompt, std::string_view proposal) {
  QInputDialog box(FrontOwner());
  box.setWindowTitle(kTitle);
  box.setLabelText(FromUtf8(prompt));
  box.setTextValue(FromUtf8(proposal));
  box.setOkButtonText(Caption("OK"));
  box.setCancelButtonText(Caption("Cancel"));
  DropIcons(box);
  // The answer may be a file name with its folder.
  box.resize(60 * box.fontMetrics().averageCharWidth(), box.sizeHint().height());
  if (box.exec() != QDialog::Accepted) return std::nullopt;
  return box.textValue().toStdString();
}

// GTK's dialog tells capitals from small letters: beside "*.svg" it needs "*.[sS][vV][gG]".
// KDE's would make "sign.tap.cnc" of "sign.tap" if it found a plain "*.cnc".
QString WithCapitals(const QString& patterns, bool anyEnding) {
  QString both = anyEnding ? QString() : patterns + " ";
  for (const QChar letter : patterns) {
    both += letter.isLetter() ? QString("[") + letter + letter.toUpper() + "]" : QString(letter);
  }
  return both;
}

// "DXF files (*.dxf)|*.dxf|PLT files (*.plt)|*.plt": names and patterns take turns.
QStringList FiltersOf(const FileQuestion& question, bool isDesktops) {
  QStringList filters;
  const QStringList parts = FromUtf8(question.filter).split('|');
  for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
    const QString name = parts[i].section('(', 0, 0).trimmed();
    QString patterns = QString(parts[i + 1]).replace("*.*", "*").replace(';', ' ');
    if (isDesktops) patterns = WithCapitals(patterns, question.anyEnding);
    filters << name + " (" + patterns + ")";
  }
  return filters;
}

// The ending of the chosen file type, which a name without one gets.
QString EndingOf(const QString& filter) {
  static const QRegularExpression capitals(R"(\[|.\])");  // "[cC][nN][cC]" is "cnc"
  QString ending = filter.section("(*.", 1, 1).section(')', 0, 0).section(' ', 0, 0);
  return ending.contains('*') ? QString() : ending.remove(capitals);
}

// Whether a file is named as machines and other programs want it: "sign.tap", "plate.u00", "x.nc1",
// "O1234.001" or "1234.001". What follows the point in "Front 12.5" or "plate.v2" is no ending.
// A file that is there keeps any ending, and the program "O1234" its name, or a machine would go on
// with the former one. But "plate" means plate.cnc, also beside a file "plate" of another tool, and
// so does "4711" where 4711.cnc is there.
bool HasForeignEnding(const QString& file, const QString& ending, bool onlyLetters) {
  const auto fits = [&](const char* pattern) {
    return file.contains(QRegularExpression(pattern, QRegularExpression::CaseInsensitiveOption));
  };
  const bool isThere = QFileInfo::exists(file);
  if (onlyLetters) return fits(isThere ? R"([^/]\.\pL+$)" : R"([^/]\.\pL{1,5}$)");
  if (!isThere) return fits(R"([^/]\.(\pL{1,5}|(?!v)\pL[\pL\d]\d)$|[\pL/]\d*\.0\d\d$)");
  return fits(R"([^/]\.[^\s./]+$|/O\d+$)") ||
         (fits(R"(/\d+$)") && !QFileInfo::exists(file + "." + ending));
}

QString WithEnding(const QString& file, const QString& ending, const FileQuestion& question) {
  const bool complete = question.anyEnding ? HasForeignEnding(file, ending, question.onlyLetters)
                                           : file.endsWith("." + ending, Qt::CaseInsensitive);
  return complete || ending.isEmpty() ? file : file + "." + ending;
}

// A desktop's own dialog marks a proposed name up to its ending, so that "new.svg" typed over it
// becomes "new.svg.svg".
QString WithoutSecondEnding(const QString& file) {
  static const QRegularExpression twice(R"((\.\pL[^./]*)\1$)",
                                        QRegularExpression::CaseInsensitiveOption);
  return QFileInfo::exists(file) ? file : QString(file).replace(twice, "\\1");
}

bool MayWrite(const QString& file) {
  if (!QFileInfo::exists(file)) return true;
  const std::string question = TranslateText("A file of this name exists. Replace it?") + "\n" +
                               QFileInfo(file).fileName().toStdString();
  return ShowBox(MessageKind::kWarning, question, Buttons::kNoYes) == Answer::kYes;
}

// KDE's dialog also offers servers, whose files have no path. If it were told to leave them out,
// it would save a file here whose name was typed with the address of a server.
bool HavePaths(const QList<QUrl>& files) {
  if (std::ranges::all_of(files, &QUrl::isLocalFile)) return true;
  Warn("Files can be opened and saved only in folders of this computer: choose one of them.");
  return false;
}

std::vector<std::string> ChooseFiles(const FileQuestion& question, QFileDialog::AcceptMode mode) {
  QFileDialog dialog(FrontOwner(), FromUtf8(question.title), FromUtf8(question.folder));
  dialog.setAcceptMode(mode);
  const bool saves = mode == QFileDialog::AcceptSave;
  dialog.setFileMode(saves              ? QFileDialog::AnyFile
                     : question.several ? QFileDialog::ExistingFiles
                                        : QFileDialog::ExistingFile);
  const bool isDesktops = !dialog.layout();  // Qt's own dialog has its widgets by now.
  const QStringList filters = FiltersOf(question, isDesktops);
  if (!filters.isEmpty()) dialog.setNameFilters(filters);
  dialog.setOption(QFileDialog::DontConfirmOverwrite);  // It doesn't know the ending.
  if (!question.name.empty()) dialog.selectFile(FromUtf8(question.name));
  std::vector<std::string> files;
  while (files.empty() && dialog.exec() == QDialog::Accepted) {
    if (!HavePaths(dialog.selectedUrls())) continue;
    for (const QString& chosen : dialog.selectedFiles()) {
      const QString name = isDesktops ? WithoutSecondEnding(chosen) : chosen;
      const QString type = dialog.selectedNameFilter();  // can be cleared in KDE's dialog
      const QString ending = EndingOf(type.isEmpty() ? filters.value(0) : type);
      const QString file = saves ? WithEnding(name, ending, question) : name;
      if (!saves || MayWrite(file)) {
        files.push_back(file.toStdString());
      } else {  // GTK's dialog would begin again with the first folder, name and type.
        dialog.selectNameFilter(dialog.selectedNameFilter());
        dialog.setDirectory(QFileInfo(name).dir());
        dialog.selectFile(QFileInfo(name).fileName());
      }
    }
  }
  return files;
}

std::optional<std::string> ChooseSaveFile(const FileQuestion& question) {
  const auto files = ChooseFiles(question, QFileDialog::AcceptSave);
  return files.empty() ? std::nullopt : std::optional(files.front());
}

std::optional<int> ChooseColor(int packed) {
  const Rgb present = UnpackColor(packed);
  // In GTK's own dialog Enter would take its first colour, not the present one.
  const QColor color =
      QColorDialog::getColor({present.red, present.green, present.blue}, FrontOwner(), kTitle,
                             QColorDialog::DontUseNativeDialog);
  if (!color.isValid()) return std::nullopt;
  return PackColor({color.red(), color.green(), color.blue()});
}

}  // namespace

void InstallDialogs() {
  CurrentQuestioner() = {
      ShowBox,
      AskForText,
      [](const FileQuestion& question) { return ChooseFiles(question, QFileDialog::AcceptOpen); },
      ChooseSaveFile,
      ChooseColor,
      [](std::string_view text, Buttons buttons, Answer) {
        return ShowBox(MessageKind::kQuestion, text, buttons);
      }};
}
