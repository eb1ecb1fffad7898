#include "variable/merge/CodePagesView.h"

#include "base/Translate.h"
#include "base/Utf8.h"
#include "bridge/DocumentJob.h"
#include "bridge/HostState.h"
#include "ui/QtValues.h"
#include "ui/Settings.h"
#include "ui/Text.h"
#include "variable/ReplaceAll.h"

namespace variable {

namespace {

const std::vector<std::string> kQuietZones{"0", "1", "2", "3", "4"};

void AddMethod(Rows rows, const char* name, CodeLook& look) {
  rows.Choice(name, "Method", {"Vector", "Bitmap"}, &look.method);
}

void AddColors(Rows rows, const std::string& stem, CodeLook& look) {
  SetStored(rows.Color((stem + "Light").c_str(), "Background", &look.light), false);
  SetStored(rows.Color((stem + "Dark").c_str(), "Color", &look.dark), false);
}

// The code lands in the middle of what the user sees. `thirds` are its sides, in thirds of the
// shorter side of that area.
void CreateInView(decltype(CreateQRCodeShape) create, std::string_view text,
                  const CodeSettings& codes, TNodeSimple thirds, FitMode fit) {
  if (!RequireDocument()) return;
  const DocumentJob job(VariablesStepName(), {.referencePoint = VGReferencePoint::Centre});
  const TRectDbl view = IVGApplication().VisibleArea();
  const TNodeSimple size = thirds * (std::min(view.Width(), view.Height()) / 3);
  IVGShapeRange({create(text, codes, {FittedBox(size, view, FitMode::kAsIs), fit})}).Select();
}

}  // namespace

// A text that can't be encoded leaves the last code in sight, pale, with the reason below it.
class CodePages::Preview : public QWidget {
 public:
  Preview(Rows rows, const std::string& name) {
    setMinimumSize(Scaled(240), Scaled(120));
    rows.Fill(name.c_str(), this);
    fault_ = rows.Status((name + "Fault").c_str());
    fault_->setMinimumHeight(2 * fontMetrics().lineSpacing());
  }

  void Show(const std::function<Code()>& encode) {
    try {
      code_ = encode();
      fault_->Show({});
    } catch (const CodeError& error) {
      fault_->Show(error.what());
    }
    update();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    if (!code_) return;
    // Modules look even only when each has a whole number of pixels.
    const double fitting = std::min(width() / code_->size.X, height() / code_->size.Y);
    const double scale = fitting < 1 ? fitting : std::floor(fitting);
    const QPointF origin(std::floor((width() - scale * code_->size.X) / 2),
                         std::floor((height() + scale * code_->size.Y) / 2));
    const auto place = [&](const TRectDbl& box) {
      return QRectF(origin + QPointF(box.Left, -box.Top) * scale,
                    QSizeF(box.Width(), box.Height()) * scale);
    };
    painter.setOpacity(fault_->text().isEmpty() ? 1 : 0.2);
    painter.fillRect(place(MakeRect({}, code_->size)), ColorOf(code_->look.light));
    for (const TRectDbl& box : code_->dark) painter.fillRect(place(box), ColorOf(code_->look.dark));
    QFont letters = font();
    letters.setPixelSize(std::max(1, static_cast<int>(code_->textBox.Height() * scale)));
    painter.setFont(letters);
    painter.setPen(ColorOf(code_->look.dark));
    painter.drawText(place(code_->textBox), Qt::AlignCenter | Qt::TextDontClip,
                     FromUtf8(code_->text));
  }

 private:
  std::optional<Code> code_;
  TextLabel* fault_;
};

CodePages::CodePages(TForm& form, QTabWidget* pages, MergeSettings& settings)
    : QObject(&form), form_(form), codes_(settings.codes) {
  AddQRCode(form.Page(pages, "QR code"));
  AddDataMatrix(form.Page(pages, "DataMatrix"));
  AddBarcode(form.Page(pages, "Barcode"), &settings.CodeFitSize);
}

void CodePages::RefreshCodePreviews() {
  QRCPaintBox->Show([this] { return EncodeQRCode(QRText, codes_.qr); });
  DMPaintBox->Show([this] { return EncodeDataMatrix(DMText, codes_.dataMatrix); });
  BarImage->Show([this] { return EncodeBarcode(BarText, codes_.barcode); });
}

void CodePages::AddMemo(Rows page, const char* name, std::string* text) {
  QWidget* field = page.Memo(name, {}, text, {.lines = 2})->viewport();
  texts_[field] = text;
  field->installEventFilter(this);
}

void CodePages::AddQRCode(Rows page) {
  QRSettings& qr = codes_.qr;
  Rows left = page.Column(), right = page.Column();
  AddMethod(left, "QRCVector", qr.look);
  left.Choice(
      "QRCEncoding", "Encoding",
      {"Auto", "Numeric", "Alphanumeric", "ISO-8859-1", "UTF-8 without BOM", "UTF-8 with BOM"},
      &qr.encoding);
  left.Choice("QRCQuiet", "Quiet zone", kQuietZones, &qr.quietZone);
  left.Choice("QRCErrorCorrection", "Correction", {"level L", "level M", "level Q", "level H"},
              &qr.errorLevel);
  AddColors(left, "QRC", qr.look);
  AddMemo(left, "QRCMemo", &QRText);
  QRCPaintBox = new Preview(right, "QRCPaintBox");
  right.Button("ButtonQRCreate", "Create QR shape", [this] {
    CreateInView(CreateQRCodeShape, QRText, codes_, {1, 1}, FitMode::kLongestEdge);
  });
}

void CodePages::AddDataMatrix(Rows page) {
  Rows left = page.Column(), right = page.Column();
  AddMethod(left, "DMVector", codes_.dataMatrix.look);
  left.Choice("DMQuiet", "Quiet zone", kQuietZones, &codes_.dataMatrix.quietZone);
  AddColors(left, "DM", codes_.dataMatrix.look);
  AddMemo(left, "DMMemo", &DMText);
  DMPaintBox = new Preview(right, "DMPaintBox");
  right.Button("ButtonDMCreate", "Create DataMatrix shape", [this] {
    CreateInView(CreateDataMatrixShape, DMText, codes_, {1, 1}, FitMode::kLongestEdge);
  });
}

void CodePages::AddBarcode(Rows page, bool* fitSize) {
  BarcodeSettings& bar = codes_.barcode;
  Rows left = page.Column(), right = page.Column();
  AddMethod(left, "BarVector", bar.look);
  left.Choice("BarEncoding", "Encoding", BarcodeNames(), &bar.symbology);
  left.Whole("BarGap", "Quiet zone,%", &bar.margin, {0, 20});
  left.Whole("BarModule", "Bar module (thicker lines)", &bar.module, {1, 30});
  left.Choice("BarQuality", "Quality", {"Normal", "High", "High with AA"}, &bar.quality);
  AddColors(left, "BCC", bar.look);
  Rows ticks = left.Tiles(2);
  form_.EnableWhen(ticks.Check("BarShowText", "Show text", &bar.showText),
                   [&bar] { return bar.look.method == CodeMethod::kBitmap && bar.module == 1; });
  ticks.Check("BarChecksum", "Checksum", &bar.checksum);
  ticks.Check("BarFitSize", "Fit width and height", fitSize);
  ticks.Check("BarRotate90", "90 deg.", &codes_.BarcodeRotate90);
  QWidget* field = right.Text("BarText", {}, &BarText);
  texts_[field] = &BarText;
  field->installEventFilter(this);
  BarImage = new Preview(right, "BarImage");
  right.Button("ButtonBarCreate", "Create Barcode", [this] {
    const TNodeSimple thirds = codes_.BarcodeRotate90 ? TNodeSimple{1, 2} : TNodeSimple{2, 1};
    CreateInView(CreateBarcodeShape, BarText, codes_, thirds, FitMode::kStretch);
  });
}

// The box has one line, so the breaks of a memo are written as \r there.
void CodePages::AskForText(std::string& text) {
  const bool isMemo = &text != &BarText;
  const auto answer =
      AskText(TranslateText("String"), isMemo ? ReplaceAll(Trim(text), "\n", "\\r") : text);
  if (!answer) return;
  text = isMemo ? ReplaceAll(Trim(*answer), "\\r", "\n") : *answer;
  form_.ShowVariables();
}

bool CodePages::eventFilter(QObject* object, QEvent* event) {
  if (event->type() != QEvent::MouseButtonDblClick) return false;
  Guarded([&] { AskForText(*texts_.at(object)); });
  return true;
}

}  // namespace variable
