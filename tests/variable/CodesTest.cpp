#include <gtest/gtest.h>

#include <set>

#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "variable/Scanner.h"
#include "variable/codes/CodeShapes.h"

namespace variable {

namespace {

const CodePlace kPlace{MakeRect({10, 10}, {90, 50})};

TEST(Codes, BarcodesScanToTheirText) {
  const std::tuple<TBarcodeType, bool, const char*, const char*> cases[] = {
      {bcCode_2_5_interleaved, false, "12345678", "12345678"},
      {bcCode_2_5_interleaved, true, "1234567", "12345670"},
      {bcCode39, false, "SIGN-42", "SIGN-42"},
      {bcCode39, true, "CODE39", "CODE39W"},
      {bcCode128A, true, "ROOM 7", "ROOM 7"},
      {bcCode128B, true, "Room #7", "Room #7"},
      {bcCode128C, true, "001234", "001234"},
      {bcCode93, true, "SIGN 93", "SIGN 93"},
      {bcCode93Extended, true, "Sign_93", "Sign_93"},
      {bcCodeCodabar, true, "40156", "A40156B"},
      {bcCodeEAN8, true, "9638507", "96385074"},
      {bcCodeEAN8, false, "96385074", "96385074"},
      {bcCodeEAN13, true, "400638133393", "4006381333931"},
      {bcCodeEAN13, true, "4006381333931", "4006381333931"},
      {bcCodeUPC_A, true, "03600029145", "036000291452"},
      {bcCodeUPC_E0, true, "425261", "04252614"},
      {bcCodeUPC_E0, false, "04252614", "04252614"},
      {bcCodeEAN128B, true, "10abc", "10abc"},
      {bcCodeEAN128C, true, "[01]04006381333931", "0104006381333931"}};
  ToolRun run;
  run.Do([&] {
    for (const auto& [type, checksum, text, read] : cases) {
      for (const CodeMethod method : {CodeMethod::kVector, CodeMethod::kBitmap}) {
        const CodeSettings settings{.barcode = {{method}, type, checksum}};
        EXPECT_EQ(Scanned(CreateBarcodeShape(text, settings, kPlace)), read) << type;
      }
    }
  });
}

TEST(Codes, MatrixCodesScanToTheirText) {
  ToolRun run;
  run.Do([] {
    for (const CodeMethod method : {CodeMethod::kVector, CodeMethod::kBitmap}) {
      CodeSettings settings{.qr = {.look = {method}, .errorLevel = 3}, .dataMatrix = {{method}}};
      EXPECT_EQ(Scanned(CreateQRCodeShape(" Zoë\\NИван \n", settings, kPlace)), "Zoë\r\nИван");
      settings.qr.encoding = QREncoding::kLatin1;
      EXPECT_EQ(Scanned(CreateQRCodeShape("Müller", settings, kPlace)), "Müller");
      EXPECT_EQ(Scanned(CreateDataMatrixShape("ü\\r\\nb ", settings, kPlace), true), "\xFC\rb");
    }
  });
}

TEST(Codes, WhatWouldScanToSomethingElseIsRefused) {
  const std::pair<TBarcodeType, const char*> cases[] = {{bcCodeEAN13, "12345"},
                                                        {bcCodeEAN13, "4006381333932"},
                                                        {bcCodeEAN13, "123456789+12"},
                                                        {bcCodeEAN8, "400638133393"},
                                                        {bcCodeUPC_E1, "04252614"},
                                                        {bcCodeUPC_Supp5, "12"},
                                                        {bcCode39, "small"},
                                                        {bcCode93, "small"},
                                                        {bcCode128A, "small"},
                                                        {bcCode128B, "é"},
                                                        {bcCode128C, "123"},
                                                        {bcCodeEAN128B, "a[10]b"},
                                                        {bcCode_2_5_interleaved, "1234"},
                                                        {bcCodeMSI, "12a"},
                                                        {bcCodeCodabar, ""}};
  for (const auto& [type, text] : cases) {
    EXPECT_THROW(EncodeBarcode(text, {.symbology = type}), CodeError) << text;
  }
  EXPECT_THROW(EncodeDataMatrix("Иван", {}), CodeError);
  EXPECT_THROW(EncodeQRCode("Иван", {.encoding = QREncoding::kLatin1}), CodeError);
  EXPECT_THROW(EncodeQRCode("12a", {.encoding = QREncoding::kNumeric}), CodeError);
  EXPECT_THROW(EncodeQRCode("a", {.encoding = QREncoding::kAlphanumeric}), CodeError);
  EXPECT_THROW(EncodeQRCode(std::string(4000, 'a'), {}), CodeError);
}

// The scanner does not know these.
TEST(Codes, TheRarerBarcodesHaveTheirNumberOfBars) {
  const std::tuple<TBarcodeType, const char*, std::size_t> cases[] = {
      {bcCode_2_5_industrial, "123", 3 + 4 * 5 + 3},
      {bcCode_2_5_matrix, "123", 3 + 4 * 3 + 3},
      {bcCode39Extended, "a", 5 * 5},
      {bcCodeMSI, "123", 1 + 4 * 4 + 2},
      {bcCodePostNet, "12345", 1 + 6 * 5 + 1},
      {bcCodeUPC_E1, "425261", 2 + 6 * 2 + 3},
      {bcCodeUPC_Supp2, "12", 2 + 2 * 2 + 1},
      {bcCodeUPC_Supp5, "12345", 2 + 5 * 2 + 4}};
  for (const auto& [type, text, bars] : cases) {
    const Code code = EncodeBarcode(text, {.look = {}, .symbology = type});
    EXPECT_EQ(code.dark.size(), bars) << type;
    std::set<double> heights;
    for (const TRectDbl& bar : code.dark) heights.insert(bar.Height());
    EXPECT_EQ(heights.size(), type == bcCodePostNet ? 2u : 1u) << type;
  }
}

TEST(Codes, TheButtonsPutACodeInTheMiddleOfTheView) {
  ToolRun run;
  const auto expectSize = [&](double width, double height) {
    run.Do([&] {
      const TRectDbl box = ActiveDocument().Selection().Box();
      EXPECT_LT(Distance(box.Centre(), IVGApplication().VisibleArea().Centre()), 1e-6);
      EXPECT_LT(Distance({box.Width(), box.Height()}, {width, height}), 0.05);
    });
  };
  PerformSteps(run,
               "--tool 50 --press ButtonResizeForm --set PageControl1=DataMatrix --set DMQuiet=0 "
               "--set DMMemo=12345678901234567890 --press ButtonDMCreate");
  expectSize(70, 70 * 8 / 32.0);
  PerformSteps(run, "--set PageControl1=Barcode --set BarText=123 --press ButtonBarCreate");
  EXPECT_EQ(run.Messages().at(0), "error: " + run.Get("BarImageFault"));
  PerformSteps(run, "--set BarText=400638133393 --set BarRotate90=1 --press ButtonBarCreate");
  expectSize(70, 140);
  EXPECT_EQ(run.Steps(), std::vector<std::string>(2, "Zelk Variables"));
}

}  // namespace

}  // namespace variable
