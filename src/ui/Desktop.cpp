#include "ui/Desktop.h"

#include <QClipboard>
#include <QDeadlineTimer>
#include <QDesktopServices>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QPrinterInfo>
#include <QProcess>
#include <QThread>
#include <QUrlQuery>

#include "base/Clock.h"
#include "base/Numbers.h"
#include "base/System.h"
#include "ui/LocalText.h"
#include "ui/Text.h"

namespace {

constexpr int kAnswerWithin = 10000;  // milliseconds

std::vector<std::string> PrinterNames() {
  std::vector<std::string> names;
  for (const QString& name : QPrinterInfo::availablePrinterNames())
    names.push_back(name.toStdString());
  return names;
}

[[noreturn]] void CannotStart(const std::string& program) {
  throw std::runtime_error(Translated("The program can't be started:").toStdString() + " " +
                           program);
}

// The plotter gets the bytes as they are: the spooler must not look at them.
void PrintRaw(std::string_view printer, std::string_view job, std::string_view bytes) {
  QProcess spooler;
  spooler.start("lp", {"-d", FromUtf8(printer), "-t", FromUtf8(job), "-o", "raw"});
  if (!spooler.waitForStarted()) CannotStart("lp");
  spooler.write(bytes.data(), static_cast<qint64>(bytes.size()));
  spooler.closeWriteChannel();
  spooler.waitForFinished();
  if (spooler.exitStatus() == QProcess::NormalExit && spooler.exitCode() == 0 &&
      spooler.error() == QProcess::UnknownError)
    return;
  const QString reason = QString::fromLocal8Bit(spooler.readAllStandardError()).trimmed();
  throw std::runtime_error((reason.isEmpty() ? spooler.errorString() : reason).toStdString());
}

void StartProgram(const std::filesystem::path& program, const std::vector<std::string>& arguments) {
  QStringList list;
  for (const std::string& argument : arguments) list << FromUtf8(argument);
  if (!QProcess::startDetached(FromUtf8(program.string()), list)) CannotStart(program.string());
}

// Waits for the whole reply, or gives up when it grows beyond the limit. Not in an event loop of
// its own: an unattended run would take the tool that asks for one that waits for the user.
Reply Finish(QNetworkReply* reply, std::size_t limit, Progress& progress,
             QDeadlineTimer deadline = QDeadlineTimer::Forever) {
  const std::unique_ptr<QNetworkReply> owner(reply);
  const double most = static_cast<double>(limit);
  QByteArray body;
  for (bool finished = false; !finished;) {
    QThread::msleep(1);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    finished = reply->isFinished();
    if (reply->error() != QNetworkReply::NoError || deadline.hasExpired()) return {};
    body += reply->readAll();
    const double length = reply->header(QNetworkRequest::ContentLengthHeader).toDouble();
    const double read = static_cast<double>(body.size());
    if (read > most || !progress.Step(read / (length > 0 ? length : most))) return {};
  }
  return {true, body.toStdString()};
}

QNetworkRequest RequestTo(std::string_view url) {
  const QUrl address(FromUtf8(url));
  const bool web = address.scheme() == "http" || address.scheme() == "https";
  QNetworkRequest request(web ? address : QUrl());  // Qt would read files too
  request.setTransferTimeout(kAnswerWithin);
  return request;
}

Reply HttpPost(std::string_view url, const FormFields& fields, std::size_t limit) {
  QByteArray form;
  for (const auto& [name, value] : fields) {
    if (!form.isEmpty()) form += '&';
    form +=
        QUrl::toPercentEncoding(FromUtf8(name)) + '=' + QUrl::toPercentEncoding(FromUtf8(value));
  }
  QNetworkRequest request = RequestTo(url);
  request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
  QNetworkAccessManager network;
  Progress unwatched;
  return Finish(network.post(request, form), limit, unwatched, QDeadlineTimer(kAnswerWithin));
}

Reply HttpGet(std::string_view url, std::size_t limit, Progress& progress) {
  QNetworkAccessManager network;
  return Finish(network.get(RequestTo(url)), limit, progress);
}

}  // namespace

void InstallDesktop(const QLocale& locale) {
  QLocale::setDefault(locale);
  const QString point = locale.decimalPoint();
  SetDecimalSeparator(point == "," ? ',' : '.');
  QString date = locale.dateFormat(QLocale::ShortFormat);
  if (!date.contains("yyyy")) date.replace("yy", "yyyy");  // dates are read again later
  const QString time = locale.timeFormat(QLocale::LongFormat).remove('t').trimmed();  // no zone
  SetDateForms(
      {[=](const LocalTime& now) {
         return locale.toString(QDate(now.year, now.month, now.day), date).toStdString();
       },
       [=](const LocalTime& now) {
         return locale.toString(QTime(now.hour, now.minute, now.second), time).toStdString();
       }});
  System() = {
      PrinterNames, PrintRaw,
      StartProgram, [](std::string_view url) { QDesktopServices::openUrl(QUrl(FromUtf8(url))); },
      HttpPost,     HttpGet};
  System().decodeLocalText = [=](std::string_view bytes) { return DecodeLocalText(bytes, locale); };
  InstallClipboard();
}

void InstallClipboard() {
  System().setClipboard = [](std::string_view text) {
    QGuiApplication::clipboard()->setText(FromUtf8(text));
  };
}
