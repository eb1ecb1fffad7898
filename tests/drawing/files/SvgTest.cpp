#include <gtest/gtest.h>

#include <QBuffer>
#include <QColorSpace>
#include <QImage>
#include <QRegularExpression>
#include <cmath>
#include <cstring>
#include <functional>

#include "drawing/DrawingText.h"
#include "drawing/Outlines.h"
#include "drawing/Pictures.h"
#include "drawing/binding/HostTest.h"
#include "drawing/binding/NewShapes.h"
#include "drawing/files/Files.h"
#include "drawing/files/svg/PageRow.h"
#include "drawing/files/svg/SvgPaint.h"
#include "host/IVGDocument.h"

namespace {

std::string SmallPicture(const char* format) {
  QImage image(4, 2, QImage::Format_RGB32);
  image.fill(Qt::red);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  image.save(&buffer, format);
  return bytes.toStdString();
}

ShapeId AddPicture(ShapeId layer, std::shared_ptr<const ShapeSource> source, const Affine& place) {
  const auto& picture = std::get<PictureSource>(*source);
  const auto corner = [&](double x, double y) -> CurveNode {
    const TNodeSimple point = place({x, y});
    return {point, point, point};
  };
  CurveData frame;
  frame.paths.push_back({{corner(0, 0), corner(0, picture.height),
                          corner(picture.width, picture.height), corner(picture.width, 0)},
                         0,
                         true});
  ObjectState state;
  state.type = VGShapeType::Bitmap;
  state.curve = std::make_shared<CurveData>(std::move(frame));
  state.source = std::move(source);
  state.place = place;
  state.outline.type = VGOutlineType::None;
  const Operation operation("Add");
  return OpenDrawing().Add(std::move(state), layer);
}

const ObjectState& FirstShape(const Drawing& drawing) {
  return drawing.State(drawing.Children(drawing.ActiveLayer()).at(0));
}

const std::string& FirstPicture(const Drawing& drawing) {
  return std::get<PictureSource>(*FirstShape(drawing).source).bytes;
}

// Everything that a drawing can hold, at coordinates that no short number tells.
void MakeRichDrawing() {
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 297.1, 210.7, 0}));
  Drawing& drawing = OpenDrawing();
  drawing.rulerUnit = VGUnit::Inch;
  const IVGPage page = ActiveDocument().ActivePage();
  const IVGLayer layer = ActiveDocument().ActiveLayer();

  IVGCurve curve = IVGCurve::Create();
  IVGSubPath path = curve.AddSubPath(1.0 / 3, 10.1);
  path.AppendCurve({50.7, 20.3}, {10.9, 33.3}, {40.1, 1.0 / 7});
  path.AppendLine(70, 80.123456789012345);
  path.SetClosed(true);
  path = curve.AddSubPath(5, 5);
  path.AppendLine(6.6, 1e-7);
  const IVGShape shape = layer.CreateCurve(curve);
  shape.SetName("R&D <\"cut\"> \xC3\xA9\t1");
  shape.Fill().SetColor(IVGColor::Cmyk(0, 99.5, 100, 1.25).Named("Signal; red"));
  shape.Outline().SetColor(IVGColor::Rgb(1, 2, 3).Named("Cut"));
  shape.Outline().SetWidth(0.0762);
  shape.Outline().SetCap(VGCap::Round);
  shape.Outline().SetJoin(VGJoin::Round);
  IVGShape turned = layer.CreateCurve(curve);
  turned.Rotate(30);
  turned.Outline().Remove();

  const IVGShape rectangle = layer.CreateRectangle(10.1, 20.2, 30.3, 40.4);
  rectangle.Move(0.1, 0.7);
  layer.CreateRectangle(1.1, 2.2, 8.3, 4.4, 100).Rotate(33);
  layer.CreateEllipse(10.1, 20.2, 30.3, 40.4).Scale(-1.1, 1);
  layer.CreateEllipse(0.1, 0.2, 0.3).Outline().SetWidth(0);
  layer.CreateRectangle(3.3, 1.1, 20.2, 10.1, 51).Scale(1.7, 0.9);
  layer.CreateRectangle(3.3, 1.1, 20.2, 10.1).Scale(1.7, 0.9);
  layer.CreateEllipse(10.1, 20.2, 30.3, 40.4).Scale(1.7, 0.9);
  layer.CreateRectangle(3.3, 1.1, 20.2, 10.1).Skew(20);
  OutlineStyle pointed = rectangle.Outline().Style();
  pointed.mitreLimit = 4.4;
  rectangle.Outline().Assign(IVGOutline(pointed));

  const IVGShape text =
      layer.CreateText(12.3, 45.6, "Two  lines\r\r &\tmore ", "DejaVu Sans, serif", 17.3);
  text.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  layer.CreateText(0, 0, "");
  for (const TextAlign align : {TextAlign::kMiddle, TextAlign::kRight}) {
    const IVGShape aligned = text.Duplicate(0.1, 0.7);
    TextSource source = std::get<TextSource>(*drawing.State(aligned.Id()).source);
    source.align = align;
    source.weight = 300;
    source.stretch = "condensed";
    source.axes = "wght=333.3,wdth=80";
    source.features = "'liga' 0, \"lnum\"";
    source.spacing = 0.123;
    source.wordSpacing = -0.045;
    const Operation operation("Align");
    SetTextSource(drawing.Change(aligned.Id()), std::move(source));
    aligned.Rotate(33);
  }

  for (const TextRun run : {TextRun::kAsFirstWord, TextRun::kRight, TextRun::kLeft}) {
    const IVGShape aligned = layer.CreateText(1.2, 99.9, "PC!\r\u05D0 PC", "DejaVu Sans", 9);
    TextSource source = std::get<TextSource>(*drawing.State(aligned.Id()).source);
    source.align = run == TextRun::kLeft ? TextAlign::kLeft : TextAlign::kRight;
    source.run = run;
    const Operation operation("Align");
    SetTextSource(drawing.Change(aligned.Id()), std::move(source));
  }

  const IVGLayer second = page.EnsureLayer("Second layer");
  const auto picture =
      std::make_shared<ShapeSource>(PictureSource{SmallPicture("png"), 40.1, 20.05});
  const IVGShape member(AddPicture(second.Id(), picture, {0.6, 0.8, -0.8, 0.6, 100.1, 50.3}));
  AddPicture(second.Id(), picture, {1, 0, 0, 1, 7.7, 3.3});
  AddPicture(second.Id(),
             std::make_shared<ShapeSource>(PictureSource{SmallPicture("jpeg"), 10, 20}),
             {1, 0, 0, 1, 0.1, 0.2});
  const IVGShape inner = IVGShapeRange({member, second.CreateLine(1, 2, 3.3, 4.4)}).Group();
  const IVGShape outer = IVGShapeRange({inner}).Group();
  outer.SetName("Outer");
  outer.Rotate(12.5);

  const Operation operation("Pages");
  ObjectState state = drawing.State(page.Id());
  state.name = "Back";
  state.page = {0, 100.3, 50.1, 0};
  const ShapeId back = drawing.Add(state, drawing.Root());
  state = drawing.State(layer.Id());
  state.visible = false;
  state.locked = true;
  state.name = "Hidden";
  const IVGLayer hidden(drawing.Add(state, back));
  hidden.CreateLine(0.1, 0.2, 0.3, 0.4);
  state.name.clear();
  drawing.Add(state, back);
}

TEST(SvgTest, BringsBackTheSameDrawing) {
  MakeRichDrawing();
  const std::string file = WriteSvg(OpenDrawing());
  const ReadDrawing read = ReadSvg(file);
  EXPECT_EQ(read.leftOut, "");
  EXPECT_EQ(Difference(*read.drawing, OpenDrawing()), "");
  EXPECT_EQ(read.drawing->rulerUnit, VGUnit::Inch);
  EXPECT_TRUE(WriteSvg(*read.drawing) == file);
}

// As Inkscape saves it: with numbers for names, and with a rounded size of the first page.
TEST(SvgTest, BringsBackTheSameDrawingFromAnotherProgram) {
  MakeRichDrawing();
  std::string file = WriteSvg(OpenDrawing());
  file.replace(file.find("<svg"), 4, "<svg inkscape:version='1.2.2'");
  file.replace(file.find("width=\"210.7\"", file.find("<inkscape:page")), 13, "width='210.69999'");
  int number = 0;
  for (const std::string_view kind : {"path", "rect", "ellipse", "text", "image", "use", "g"}) {
    const std::string start = "<" + std::string(kind) + " ";
    for (std::size_t at = file.find(start); at != file.npos; at = file.find(start, at + 1)) {
      if (file.substr(at, file.find('>', at) - at).find(" id=") != file.npos) continue;
      file.insert(at + start.size(), "id='" + std::string(kind) + std::to_string(++number) + "' ");
    }
  }
  const ReadDrawing read = ReadSvg(file);
  EXPECT_EQ(read.leftOut, "");
  EXPECT_EQ(Difference(*read.drawing, OpenDrawing()), "");
  // Older versions wrote no line height.
  const std::string height = "line-height:1.2;";
  for (std::size_t at = 0; (at = file.find(height)) != file.npos;) file.erase(at, height.size());
  EXPECT_EQ(Difference(*ReadSvg(file).drawing, OpenDrawing()), "");
}

// A transform would stretch the outline, too.
TEST(SvgTest, StretchedShapesHaveAnEvenOutlineInAllPrograms) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  for (const IVGShape& shape :
       {layer.CreateRectangle(10, 10, 20, 20, 60), layer.CreateEllipse(50, 50, 9)}) {
    shape.Scale(2, 0.5);
    shape.Skew(20);
  }
  std::string file = WriteSvg(OpenDrawing());
  EXPECT_EQ(file.find("<rect"), file.npos);
  EXPECT_EQ(file.find("<ellipse"), file.npos);
  // Another program moves and turns them.
  for (std::size_t at = 0; (at = file.find("<path ", at)) != file.npos; ++at)
    file.insert(at + 6, "transform='rotate(30) translate(5)' ");
  const ReadDrawing read = ReadSvg(file);
  for (const ShapeId id : read.drawing->Children(read.drawing->ActiveLayer())) {
    const ObjectState& state = read.drawing->State(id);
    EXPECT_NE(state.type, VGShapeType::Curve);
    ASSERT_TRUE(state.source);
    EXPECT_LT(Distance(Mapped(OutlineOf(*state.source), state.place).paths[0].nodes[1].position,
                       state.curve->paths[0].nodes[1].position),
              1e-6);
  }
}

// Other programs leave the note beside the opacity as it was.
TEST(SvgTest, TakesTheOpacityThatAnotherProgramSet) {
  const auto transparencyOf = [](const Drawing& drawing) {
    return drawing.State(drawing.Children(drawing.ActiveLayer()).at(0)).transparency;
  };
  for (const double transparency : {50.0, 200.0 / 3, 100.0}) {
    ReplaceDrawing(std::make_unique<Drawing>());
    const IVGShape shape = ActiveDocument().ActiveLayer().CreateRectangle(0, 0, 9, 9);
    {
      const Operation operation("Fade");
      OpenDrawing().Change(shape.Id()).transparency = transparency;
    }
    std::string file = WriteSvg(OpenDrawing());
    EXPECT_EQ(transparencyOf(*ReadSvg(file).drawing), transparency);
    file.replace(file.find("opacity:"), 8, "opacity:0.8;was:");
    EXPECT_NEAR(transparencyOf(*ReadSvg(file).drawing), 20, 1e-9);
  }
}

std::string Replaced(const std::string& file, const char* before, const char* after) {
  return QString::fromStdString(file).replace(before, after).toStdString();
}

// Other programs leave out lines without a width. Lasers cut lines of up to 0.0254 mm.
TEST(SvgTest, SavesLinesWithoutAWidthAsLasersCutThem) {
  const auto widthOf = [](const std::string& file) {
    const ReadDrawing read = ReadSvg(file);
    const Drawing& drawing = *read.drawing;
    return drawing.State(drawing.Children(drawing.ActiveLayer()).back()).outline.width;
  };
  for (const double width : {0.0, 1e-9, 0.001, 0.003}) {
    for (const double stretch : {0.1, 1.0, 5.0}) {
      ReplaceDrawing(std::make_unique<Drawing>());
      const IVGShape text = ActiveDocument().ActiveLayer().CreateText(5, 5, "A");
      text.Scale(stretch, 1);
      text.Outline().SetWidth(width);
      const std::string file = WriteSvg(OpenDrawing());
      EXPECT_EQ(widthOf(file), width);
      const std::string unset = Replaced(file, "stroke-width:", "was:");
      EXPECT_GT(widthOf(Replaced(unset, "style=\"line", "style=\"stroke-width:0.05;line")), 0.01);
      const std::string wider = Replaced(Replaced(file, "stroke-width:", "stroke-width:0.5;was:"),
                                         " stroke-width=", " stroke-width='0.5' was=");
      EXPECT_GT(widthOf(wider), 0.1);
      // As older versions wrote it, and Inkscape scaled it.
      const std::string scaled =
          Replaced(unset, " stroke-width=", " id='text1' stroke-width='0.5' was=");
      EXPECT_EQ(widthOf(scaled) == width, width < 0.001);
      const std::string copied = Replaced(scaled, "</text>", "</text><use href='#text1'/>");
      EXPECT_EQ(widthOf(copied) == width, width < 0.001);
      const double elsewhere = widthOf(Replaced(file, " data-page=", " was="));
      EXPECT_TRUE(elsewhere > 0 && elsewhere < 0.0254) << elsewhere;
      const double seen = widthOf(Replaced(unset, " data-stroke-width=", " was="));
      const double widest = seen * std::sqrt(std::max(stretch, 1 / stretch));
      EXPECT_NEAR(width < 0.001 ? widest : seen, width < 0.001 ? 0.025 : width, 1e-9);
    }
  }
}

// Other programs take the size of a file for that of its first page. Older versions gave it the
// size of the whole row of pages.
TEST(SvgTest, AFileIsAsLargeAsItsFirstPage) {
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 100, 200, 0}));
  ActiveDocument().InsertPage(ActiveDocument().ActivePage(), 200, 150);
  HostTest::AddGuideline(false, 30);
  std::string file = WriteSvg(OpenDrawing());
  for (const auto& [now, before] :
       {std::pair("\"200mm\" height=\"100mm\"", "'420mm' height='150mm'"),
        std::pair("\"0 0 200 100\"", "'0 0 420 150'"), std::pair("\"0,30\"", "'0,80'")}) {
    ASSERT_NE(file.find(now), file.npos) << now;
    file.replace(file.find(now), std::strlen(now), before);
  }
  EXPECT_EQ(Difference(*ReadSvg(file).drawing, OpenDrawing()), "");
}

// The first page may have become so wide that it covers the second one.
TEST(SvgTest, TakesThePageSizeThatAnotherProgramSet) {
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 100, 200, 0}));
  ActiveDocument().InsertPage(ActiveDocument().ActivePage(), 200, 100);
  const std::string file = Replaced(WriteSvg(OpenDrawing()), "\"200mm\"", "\"500mm\"");
  const std::string wider = Replaced(file, "\"0 0 200 ", "\"0 0 500 ");
  const ReadDrawing read =
      ReadSvg(Replaced(wider, "x=\"0\" y=\"0\" width=\"200\"", "x=\"0\" y=\"0\" width=\"500\""));
  EXPECT_EQ(read.drawing->State(read.drawing->ActivePage()).page.Width(), 500);
}

// A BMP becomes a PNG with the same pixels, which stays as it is from then on.
TEST(SvgTest, PicturesAreSavedSmallAndWithoutLoss) {
  for (const QImage::Format format :
       {QImage::Format_Mono, QImage::Format_Indexed8, QImage::Format_RGB32}) {
    QImage image(300, 200, QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y) {
      for (int x = 0; x < image.width(); ++x) image.setPixel(x, y, qRgb(x, y, x / 9 * 9));
    }
    QByteArray bmp;
    QBuffer buffer(&bmp);
    image.convertToFormat(format).save(&buffer, "bmp");
    ReplaceDrawing(std::make_unique<Drawing>());
    AddPicture(OpenDrawing().ActiveLayer(),
               std::make_shared<ShapeSource>(PictureSource{bmp.toStdString(), 30, 20}), {});
    const std::string file = WriteSvg(OpenDrawing());
    const ReadDrawing read = ReadSvg(file);
    const std::string& bytes = FirstPicture(*read.drawing);
    EXPECT_TRUE(bytes.starts_with("\x89PNG"));
    const auto pixels = [](const QByteArray& picture) {
      return QImage::fromData(picture).convertToFormat(QImage::Format_RGB32);
    };
    EXPECT_EQ(pixels(QByteArray::fromStdString(bytes)), pixels(bmp));
    EXPECT_TRUE(WriteSvg(OpenDrawing()) == file && WriteSvg(*read.drawing) == file);
  }
}

// Some programs print a JPEG as it is: nobody turns it there, and CMYK comes out nearly black.
TEST(SvgTest, PhotosAreSavedUprightAndInRgb) {
  QImage image = QImage::fromData(QByteArray::fromStdString(SmallPicture("jpeg")));
  image.setColorSpace(QColorSpace::AdobeRgb);
  QByteArray plain;
  QBuffer buffer(&plain);
  image.save(&buffer, "jpeg");
  const auto held = [&](const QByteArray& way) {  // as cameras note it
    const QByteArray note = "ffe1002245786966000049492a000800000001001201030001000000" + way;
    constexpr int kAfterResolution = 20;
    return QByteArray(plain).insert(kAfterResolution, QByteArray::fromHex(note + "00000000000000"));
  };
  const QByteArray cmyk = QByteArray::fromBase64("/9j/7gAOQWRvYmUAZAAAAAAA/9sAQwA=") +
                          QByteArray(64, 1) +
                          QByteArray::fromBase64(
                              "/8AAFAgACAAIBEMRAE0RAFkRAEsRAP/EABUAAQEAAAAAAAAAAAAAAAAAAAoL/"
                              "8QAFBABAAAAAAAAAAAAAAAAAAAAAP/aAA4EQwBNAFkASwAAPwB/Cf8Ap/5/D//Z");
  const struct {
    QByteArray photo;
    QSize size;
    bool stays;
  } cases[] = {{plain, {4, 2}, true},
               {held("01"), {4, 2}, true},
               {held("06"), {2, 4}, false},
               {cmyk, {8, 8}, false}};
  for (const auto& [photo, size, stays] : cases) {
    ReplaceDrawing(std::make_unique<Drawing>());
    AddPicture(OpenDrawing().ActiveLayer(),
               std::make_shared<ShapeSource>(PictureSource{photo.toStdString(), 30, 20}), {});
    const std::string file = WriteSvg(OpenDrawing());
    const ReadDrawing read = ReadSvg(file);
    const QByteArray saved = QByteArray::fromStdString(FirstPicture(*read.drawing));
    EXPECT_EQ(saved == photo, stays);
    EXPECT_EQ(saved.mid(6, 4), "JFIF");             // never CMYK
    const QImage pixels = QImage::fromData(saved);  // not turned
    EXPECT_EQ(pixels.size(), size);
    EXPECT_GT(pixels.pixelColor(1, 1).red(), 250);
    EXPECT_EQ(pixels.colorSpace(), photo == cmyk ? QColorSpace() : QColorSpace::AdobeRgb);
    EXPECT_TRUE(WriteSvg(*read.drawing) == file);

    // One that no memory holds is told, unless it may stay as it came.
    constexpr std::size_t kHoldsAll = std::size_t{60} << 30;
    QByteArray vast = photo;
    vast.replace(vast.indexOf("\xFF\xC0") + 5, 4, "\xFF\xDC\xFF\xDC");
    const std::string told =
        ReadSvg("<svg><image width='9' height='9' href='data:image/jpeg;base64," +
                vast.toBase64().toStdString() + "'/></svg>")
            .leftOut;
    EXPECT_EQ(told.find("memory") == told.npos, stays || MemoryOfMachine() > kHoldsAll);
  }
}

// The missing rows must not hold whatever the memory held before.
TEST(SvgTest, WhatADamagedPictureLacksIsSavedBlack) {
  QImage image(30, 30, QImage::Format_RGB32);
  image.fill(Qt::white);
  QByteArray bmp;
  QBuffer buffer(&bmp);
  image.save(&buffer, "bmp");
  bmp.truncate(bmp.size() / 2);
  ReplaceDrawing(std::make_unique<Drawing>());
  AddPicture(OpenDrawing().ActiveLayer(),
             std::make_shared<ShapeSource>(PictureSource{bmp.toStdString(), 30, 30}), {});
  { const std::vector<std::string> before(100, std::string(image.sizeInBytes(), '\xFF')); }
  const ReadDrawing read = ReadSvg(WriteSvg(OpenDrawing()));
  const QImage saved = QImage::fromData(QByteArray::fromStdString(FirstPicture(*read.drawing)));
  for (int y = 0; y < 30; ++y) {
    if (y == 15) continue;  // where the file ends
    EXPECT_EQ(saved.pixelColor(15, y), y < 15 ? Qt::black : Qt::white);
  }
}

TEST(SvgTest, OnlyWhoNamesDingbatsGetsThem) {
  constexpr std::string_view kDingbats = "D050000L";
  const auto familyOf = [](const char* font) {
    return ShownFontOf({.text = "a", .font = font})->family;
  };
  for (const char* font : {"Impact", "fantasy", "Impact, Charcoal", "Impact, D050001L"}) {
    EXPECT_FALSE(familyOf(font).starts_with(kDingbats)) << font;
  }
  if (!familyOf("D050000L").starts_with(kDingbats)) GTEST_SKIP() << "This machine has none.";
  EXPECT_TRUE(familyOf("Zapf Dingbats").starts_with(kDingbats));
}

// Its file may know them only by the codes of letters. Then another font shows them.
TEST(SvgTest, ShowsTheSignsOfTheFontSymbol) {
  const CurveData box = TextOutline({.text = "\U0010FFFD", .font = "Symbol"});
  for (const char* sign : {"\u03B1", "\u2022", "\u2192"}) {
    const CurveData outline = TextOutline({.text = sign, .font = "Symbol"});
    EXPECT_FALSE(outline.paths.empty()) << sign;
    EXPECT_NE(BoxOf(outline), BoxOf(box)) << sign;
  }
}

// What a file shows, back to front, to 1/1000 mm. One page of 100 x 100 mm with one layer goes
// without saying.
std::string LookOf(const Drawing& drawing) {
  std::string look;
  const auto number = [&](double value) {
    char digits[32];
    std::snprintf(digits, sizeof digits, " %.4g", std::round(value * 1000) / 1000 + 0.0);
    look += digits;
  };
  const auto point = [&](TNodeSimple p) {
    number(p.X);
    number(p.Y);
  };
  const std::function<void(ShapeId)> add = [&](ShapeId id) {
    const ObjectState& state = drawing.State(id);
    const bool isGroup = state.kind == ObjectKind::kShape && state.type == VGShapeType::Group;
    if (state.kind == ObjectKind::kPage) {
      look += "page";
      point({state.page.Width(), state.page.Height()});
    } else if (state.kind == ObjectKind::kLayer) {
      look += state.visible ? state.locked ? "locked layer" : "layer" : "hidden layer";
    } else {
      look += isGroup                              ? "group"
              : state.type == VGShapeType::Ellipse ? "ellipse"
              : state.type == VGShapeType::Text    ? "text"
              : state.type == VGShapeType::Bitmap  ? "picture"
              : state.type == VGShapeType::Curve   ? "curve"
                                                   : "rectangle";
    }
    if (!state.name.empty()) look += " '" + state.name + "'";
    if (state.transparency > 0) look += " clear" + std::to_string(std::lround(state.transparency));
    if (state.curve) {
      if (state.fill.type == VGFillType::Uniform) look += " " + state.fill.color.Hex();
      if (state.outline.type == VGOutlineType::Plain && state.outline.width > 0) {
        look += " line " + state.outline.color.Hex();
        number(state.outline.width);
        if (state.outline.cap == VGCap::Square) look += " square";
        if (state.outline.join == VGJoin::Bevel) look += " bevel";
        if (state.outline.join == VGJoin::Mitre && state.outline.mitreLimit != 4) {
          look += " tip";
          number(state.outline.mitreLimit);
        }
      }
      for (const CurvePath& path : state.curve->paths) {
        look += " M";
        point(path.nodes[0].position);
        for (int i = 0; i < path.SegmentCount(); ++i) {
          const Bezier segment = SegmentOf(path, i);
          if (path.closed && segment.line && i + 1 == path.SegmentCount()) break;
          look += segment.line ? " L" : " C";
          if (!segment.line) point(segment.control1);
          if (!segment.line) point(segment.control2);
          point(segment.end);
        }
        if (path.closed) look += " Z";
      }
    }
    look += '\n';
    for (const ShapeId child : drawing.Children(id)) add(child);
    if (!state.curve) return;
    for (const ShapeId inside : drawing.ContentsOf(id)) {
      look += "holds ";
      add(inside);
    }
  };
  for (const ShapeId page : drawing.Children(drawing.Root())) add(page);
  const std::string_view usual = "page 100 100\nlayer 'Layer 1'\n";
  return look.starts_with(usual) ? look.substr(usual.size()) : look;
}

// Its lines have a colour but no width.
std::string Sheet(const std::string& content) {
  return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
         "xmlns:inkscape='http://www.inkscape.org/namespaces/inkscape' "
         "width='100mm' height='100mm' viewBox='0 0 100 100'>"
         "<style>line{stroke:red;stroke-width:0}</style>" +
         content + "</svg>";
}

struct Foreign {
  std::string file;
  std::string look;
  std::string leftOut = {};
};

void Check(const std::vector<Foreign>& files) {
  HostTest::FixedFont(true);
  for (const Foreign& foreign : files) {
    const ReadDrawing read = ReadSvg(foreign.file);
    EXPECT_EQ(LookOf(*read.drawing), foreign.look) << foreign.file;
    const std::string sentence =
        foreign.leftOut.empty() ? "" : "Not everything is shown as in the file: " + foreign.leftOut;
    EXPECT_EQ(read.leftOut, sentence) << foreign.file;
  }
  HostTest::FixedFont(false);
}

// Inkscape's path operations keep the style of a shape, and lose its attributes.
TEST(SvgTest, WhatInkscapeMakesOfAShapeKeepsItsLook) {
  for (const char* look : {"fill='#ff0' stroke='#f00' stroke-width='.5' opacity='.4'",
                           "fill='none' stroke='#00f' stroke-width='2' stroke-linecap='square' "
                           "stroke-linejoin='bevel'",
                           "fill='none' stroke='#f00' stroke-width='0'", "fill='#0f0'"}) {
    const ReadDrawing before = ReadSvg(Sheet("<path d='M0 0H9V9Z' " + std::string(look) + "/>"));
    QString file = QString::fromStdString(WriteSvg(*before.drawing));
    file.replace(QRegularExpression("<path (d=\"[^\"]*\").*( style=.*)/>"), "<path \\1\\2/>");
    EXPECT_EQ(LookOf(*ReadSvg(file.toStdString()).drawing), LookOf(*before.drawing)) << look;
  }
}

TEST(SvgTest, APhotoCanBeCopiedIntoAnotherDrawing) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const ShapeId layer = OpenDrawing().ActiveLayer();
  AddPicture(layer, std::make_shared<ShapeSource>(PictureSource{SmallPicture("png"), 8, 4}), {});
  const std::string file = WriteSvg(OpenDrawing());
  const std::string picture =
      file.substr(file.find("<image"), file.find("</g>") - file.find("<image"));
  EXPECT_EQ(FirstPicture(*ReadSvg(Sheet(picture)).drawing), SmallPicture("png"));
}

// Drawings that an older version saved keep the font which it showed.
TEST(SvgTest, ShowsATextWithoutAFontInSansSerif) {
  EXPECT_EQ(ShownFontOf({.text = "a", .font = ""})->family,
            ShownFontOf({.text = "a", .font = "sans-serif"})->family);
  const auto fontOf = [](const std::string& file) {
    return std::get<TextSource>(*FirstShape(*ReadSvg(file).drawing).source).font;
  };
  const std::string saved = WriteSvg(*ReadSvg(Sheet("<text>a</text>")).drawing);
  EXPECT_EQ(fontOf(saved), "");
  EXPECT_EQ(fontOf(Replaced(saved, " data-font=", " was=")), FirstFont());
}

// Inkscape selects the shapes of one layer, and draws into it.
TEST(SvgTest, NamesTheLayerToWorkOn) {
  const auto named = [](const std::string& layers) {
    const std::string file = WriteSvg(*ReadSvg(Sheet(layers)).drawing);
    EXPECT_EQ(file.find("current-layer=\"g-\"") == file.npos, file.find("id=\"g-\"") == file.npos);
    const QRegularExpression layer("id=\"g-\" inkscape:label=\"(.*?)\"");
    return layer.match(QString::fromStdString(file)).captured(1);
  };
  const auto layer = [](const char* name, const char* more, const char* content) {
    return std::string("<g inkscape:groupmode='layer' inkscape:label='") + name + "' " + more +
           ">" + content + "</g>";
  };
  const char *shape = "<path d='M0 0H9V9Z'/>", *hidden = "style='display:none'",
             *locked = "sodipodi:insensitive='true'";
  const std::string empty = layer("Empty", "", ""), cut = layer("Cut", "", shape);
  EXPECT_EQ(named(layer("Back", "", shape) + cut + empty), "Cut");
  EXPECT_EQ(named(cut + layer("Notes", hidden, shape) + layer("Template", locked, shape)), "Cut");
  EXPECT_EQ(named(empty + layer("Template", locked, shape)), "Empty");
  EXPECT_EQ(named(layer("Template", locked, shape)), "");
}

TEST(SvgTest, PlacesWhatOtherProgramsDraw) {
  Check({
      {"<svg width='1in' height='96'><rect x='48' width='12pt' height='1cm'/></svg>",
       "page 25.4 25.4\nlayer 'Layer 1'\n"
       "rectangle #000000 M 12.7 15.4 L 12.7 25.4 L 16.93 25.4 L 16.93 15.4 Z\n"},
      {"<svg width='100mm' viewBox='10 10 40 20'><line stroke='red' stroke-width='0' x1='10' "
       "y1='10' x2='50' y2='30'/></svg>",
       "page 100 50\nlayer 'Layer 1'\ncurve M 0 50 L 100 0\n"},
      {"<svg width='100mm' height='50mm' viewBox='10 10 20 20'>"
       "<line stroke='red' stroke-width='0' x1='10' y1='10' x2='30' y2='30'/></svg>",
       "page 100 50\nlayer 'Layer 1'\ncurve M 25 50 L 75 0\n"},
      {Sheet("<g transform='translate(10,20) rotate(90)'><path transform='scale(2)' stroke='#f00' "
             "fill='none' d='M0 0 5 0'/></g>"),
       "group\ncurve line #ff0000 2 M 10 80 L 10 70\n"},
      {Sheet("<svg x='10' y='10' width='50%' height='20' viewBox='0 0 5 5' "
             "preserveAspectRatio='xMinYMin'><rect width='100%' height='1'/></svg>"),
       "group\nrectangle #000000 M 10 86 L 10 90 L 30 90 L 30 86 Z\n"},
      // What lies in no window isn't seen, what sticks out of one is shown whole.
      {Sheet("<svg x='10' y='10' width='20' height='20'><line x2='50'/><line x1='30' x2='50'/>"
             "</svg>"),
       "group\ncurve M 10 90 L 60 90\n", "clips."},
      {"<svg><symbol id='s'><rect x='960' width='96' height='96'/></symbol>"
       "<use href='#s' transform='translate(-960)'/></svg>",
       "page 210 297\nlayer 'Layer 1'\ngroup\n"
       "rectangle #000000 M 0 271.6 L 0 297 L 25.4 297 L 25.4 271.6 Z\n"},
      {Sheet("<svg width='20' height='20' overflow='visible'><line x2='50'/></svg>"),
       "group\ncurve M 0 100 L 50 100\n"},
      {Sheet("<style>.a{transform:rotate(.25turn);transform-origin:center}</style><line class='a' "
             "x2='5'/>"
             "<line x2='5' transform='scale(3)' style='transform:translateX(10px) scale(2)'/>"),
       "curve M 100 100 L 100 95\ncurve M 10 100 L 20 100\n"},
      {Sheet("<line x2='5' style='transform:translate(50%)'/>"), "curve M 0 100 L 5 100\n",
       "the place of some shapes."},
      {Sheet("<defs><circle id='c' r='5'/><symbol id='s' viewBox='0 0 10 10'>"
             "<line x2='10'/></symbol></defs><use href='#c' x='10' y='10' fill='blue'/>"
             "<use id='two' xlink:href='#s' x='50' width='20' height='20'/>"),
       "ellipse #0000ff M 15 90 C 15 87.24 12.76 85 10 85 C 7.239 85 5 87.24 5 90 "
       "C 5 92.76 7.239 95 10 95 C 12.76 95 15 92.76 15 90 Z\n"
       "group 'two'\ncurve M 50 100 L 70 100\n"},
  });
}

TEST(SvgTest, LaysPicturesIntoTheirFrames) {
  QImage wide = ReadPicture(SmallPicture("png"));
  wide.setPixelColor(3, 1, Qt::blue);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  wide.save(&buffer, "png");
  const auto image = [&](const std::string& fit, const std::string& height = "20") {
    return Sheet("<image x='10' y='10' width='20' height='" + height + "' " + fit +
                 " xlink:href='data:image/png;base64," + bytes.toBase64().toStdString() + "'/>");
  };
  const std::string whole = "picture M 10 70 L 10 90 L 30 90 L 30 70 Z\n";
  Check({
      {image(""), "picture M 10 75 L 10 85 L 30 85 L 30 75 Z\n"},
      {image("preserveAspectRatio='xMaxYMin meet'"), "picture M 10 80 L 10 90 L 30 90 L 30 80 Z\n"},
      {image("preserveAspectRatio='none'"), whole},
      {image("preserveAspectRatio='xMaxYMid slice'"), whole},
      // Its first copy is scaled to nothing.
      {Replaced(image("id='i'"), "<image", "<use href='#i' transform='scale(0)'/><image"),
       "picture 'i' M 10 75 L 10 85 L 30 85 L 30 75 Z\n"},
  });
  const auto seenOf = [&](const std::string& file) {
    return ReadPicture(FirstPicture(*ReadSvg(file).drawing));
  };
  EXPECT_EQ(seenOf(image("preserveAspectRatio='xMaxYMid slice'")), wide.copy(2, 0, 2, 2));
  // This strip is lower than half a pixel.
  EXPECT_EQ(seenOf(image("preserveAspectRatio='xMidYMax slice'", "1")), wide.copy(0, 1, 4, 1));
}

TEST(SvgTest, ShowsAWholeSymbolWhereInkscapeDoes) {
  const auto file = [](const std::string& version, const std::string& box) {
    return "<svg xmlns:inkscape='http://www.inkscape.org/namespaces/inkscape' " + version +
           " width='50mm' height='50mm' viewBox='0 0 50 50'><symbol id='s' " + box +
           "><path d='M0 60H9V69'/></symbol><use href='#s' y='-40'/></svg>";
  };
  const std::string inkscape = "inkscape:version='1.3.2'";
  const std::string page = "page 50 50\nlayer 'Layer 1'\n";
  Check({
      {file(inkscape, ""), page + "group\ncurve #000000 M 0 30 L 9 30 L 9 21 Z\n"},
      {file("id='svg1' xmlns:svg='http://www.w3.org/2000/svg'", ""),
       page + "group\ncurve #000000 M 0 30 L 9 30 L 9 21 Z\n"},
      {file(inkscape, "viewBox='0 0 50 50'"), "page 50 50\nlayer 'Layer 1'\n"},
      {file("", ""), "page 50 50\nlayer 'Layer 1'\n"},
  });
}

TEST(SvgTest, TurnsAWholeDrawingWhereItStaysOnItsPage) {
  const auto file = [](const std::string& transform, const std::string& height) {
    return "<svg width='50mm' height='" + height + "mm' viewBox='0 0 50 " + height +
           "' transform='" + transform + "'><path d='M0 0H9V5'/></svg>";
  };
  const std::string square = "page 50 50\nlayer 'Layer 1'\ncurve #000000 ";
  const std::string oblong = "page 50 80\nlayer 'Layer 1'\ncurve #000000 ";
  const std::string told = "the turn of the whole drawing.";
  Check({
      {file("matrix(-1, 0, 0, 1, 0, 0)", "80"), oblong + "M 50 80 L 41 80 L 41 75 Z\n"},
      {file("rotateY(180deg)", "80"), oblong + "M 50 80 L 41 80 L 41 75 Z\n"},
      {file("translate(50) scale(-2 2)", "50"), square + "M 50 50 L 41 50 L 41 45 Z\n"},
      {file("rotate(90)", "50"), square + "M 50 50 L 50 41 L 45 41 Z\n"},
      {file("rotate(90)", "80"), oblong + "M 0 80 L 9 80 L 9 75 Z\n", told},
      {file("rotate(30)", "50"), square + "M 0 50 L 9 50 L 9 45 Z\n", told},
      {file("scale(2)", "50"), square + "M 0 50 L 9 50 L 9 45 Z\n"},
  });
}

// Each file is 360 pixels wide: 95.25 mm at 96 to the inch.
TEST(SvgTest, TakesPixelsForWhatTheLastProgramMeantByThem) {
  const std::string prolog = "<?xml version='1.0' standalone='no'?>", size = " width='360' ";
  const std::string box = " viewBox='0 0 360 360' ";
  const std::string adobe = "<!-- Generator: Adobe Illustrator 15.1.0, SVG Export Plug-In -->";
  const std::string inkscape =
      " xmlns:inkscape='http://www.inkscape.org/namespaces/inkscape' inkscape:version=";
  const struct {
    std::string file;
    double width;
  } cases[] = {
      {"<svg" + size + ">", 95.25},
      {adobe + "<svg" + size + ">", 127},
      {adobe + "<svg width='90mm' " + box + ">", 90},
      {"<svg id='Layer_1' " + box + ">" + adobe, 127},
      {"<svg width='100%' " + box + "><g id='Layer_1-2' data-name='Layer 1'/>", 127},
      {"<svg width='360px' style='enable-background:new 0 0 9 9'>", 127},
      {"<svg width='360px' x='0px'>", 95.25},
      {"<svg width='360px' x='0px' xmlns:xml='http://www.w3.org/XML/1998/namespace' "
       "xml:space='preserve'>",
       127},
      {"<svg" + size + inkscape + "'0.48.5 r10040'>", 101.6},
      {"<svg" + size + inkscape + "'0.92.4'>", 95.25},
      {"<svg" + size + inkscape + "'1.2.2 (b0a8486541, 2022-12-01)'>", 95.25},
      {"<svg width='90mm'" + inkscape + "'0.48'>", 90},
      // The last program counts.
      {prolog + adobe + "<svg id='Layer_1'" + size + inkscape + "'1.0'>", 95.25},
      {prolog + adobe + "<svg xmlns:svg='http://www.w3.org/2000/svg'" + size + ">", 95.25},
      {adobe + "<svg" + size + inkscape + "'0.48'>", 127},
      {"<!-- Generator: Another --><svg id='Layer_1' " + size + ">", 95.25},
      // Both sides of these pages are whole millimetres.
      {"<svg width='744.09448' height='1052.3622'>", 210},
      {"<svg viewBox='0 0 595.276 841.89'>", 210},
      {"<svg width='793.70079' height='1122.5197'>", 210},
      {"<!-- Created with Inkscape --><svg viewBox='0 0 561.26 793.70135'>", 148.5},
      {"<svg" + size + "><title>OpenSCAD Model</title>", 360},
  };
  for (const auto& [file, width] : cases) {
    const ReadDrawing read = ReadSvg(file + "</svg>");
    const ShapeId page = read.drawing->Children(read.drawing->Root())[0];
    EXPECT_NEAR(read.drawing->State(page).page.Width(), width, 1e-3) << file;
  }
}

TEST(SvgTest, ReadsEveryFormOfOutline) {
  Check({
      {Sheet("<path d='m10 10h10v10H10z m0-5.5.5.5'/>"),
       "curve #000000 M 10 90 L 20 90 L 20 80 L 10 80 Z M 10 95.5 L 10.5 95\n"},
      {Sheet("<path d='M0 0C0 10 10 10 10 0S20-10 20 0Q25 10 30 0T40 0A5 5 0 0150 0"
             "a5 5 0 100 10V9'/>"),
       "curve #000000 M 0 100 C 0 90 10 90 10 100 C 10 110 20 110 20 100 "
       "C 23.33 93.33 26.67 93.33 30 100 C 33.33 106.7 36.67 106.7 40 100 "
       "C 40 102.8 42.24 105 45 105 C 47.76 105 50 102.8 50 100 "
       "C 47.24 100 45 97.76 45 95 C 45 92.24 47.24 90 50 90 L 50 91 Z\n"},
      {Sheet("<polygon points='0,0 10,0 10,10 0,0'/><polyline points='0 0 5 5 1'/>"),
       "curve #000000 M 0 100 L 10 100 L 10 90 Z\ncurve #000000 M 0 100 L 5 95\n"},
      // Ends that nearly meet, a line there and back, a loop, and what leads nowhere.
      {Sheet("<path d='M0 0L9 0 9 9 0.0004 0z'/><path d='M0 0L9 0z'/>"
             "<path d='M5 5C9 9 1 9 5 5z'/><path d='M5 5'/><path d='junk'/>"
             "<path d='M5 5C5 5.0001 5.0001 5 5 5z'/><path d='M5 5C5 5.0001 5.0001 5 5 5'/>"
             "<path d='M0 0L1 1L2 x'/>"),
       "curve #000000 M 0 100 L 9 100 L 9 91 Z\ncurve #000000 M 0 100 L 9 100\n"
       "curve #000000 M 5 95 C 7 93 6 92 5 92 C 4 92 3 93 5 95 Z\n"
       "curve #000000 M 0 100 L 1 99\n"},
      {Sheet("<rect width='20' height='10' rx='2' ry='5'/>"),
       "curve #000000 M 2 100 L 18 100 C 19.11 100 20 97.76 20 95 C 20 92.24 19.11 90 18 90 "
       "L 2 90 C 0.895 90 0 92.24 0 95 C 0 97.76 0.895 100 2 100 Z\n"},
  });
}

TEST(SvgTest, ShowsWhatPathEffectsMakeOfAShape) {
  const std::string rectangle = "<rect width='9' height='9' d='M0 0H20V20' ";
  const std::string bare = "rectangle #000000 M 0 91 L 0 100 L 9 100 L 9 91 Z\n";
  const std::string changed = "curve #000000 M 0 100 L 20 100 L 20 80 Z\n";
  Check({
      {Sheet(rectangle + "/>"), bare},
      {Sheet(rectangle + "inkscape:path-effect=''/>"), bare},
      {Sheet("<rect width='9' height='9' d='' inkscape:path-effect='#e'/>"), bare},
      {Sheet("<polygon sodipodi:type='star' points='0,0 20,0 20,20'/>"), changed},
      {Sheet("<path sodipodi:type='rect' width='9' height='9'/>"), bare},  // It was removed.
      {Sheet(rectangle + "inkscape:path-effect='#e'/>"), changed},
      {Sheet("<circle r='5' d='M0 0H20V20' inkscape:path-effect='#e'/>"), changed},
      {Sheet("<defs><g inkscape:path-effect='#e'><g>" + rectangle +
             "id='r'/></g></g></defs><use href='#r'/>"),
       changed},
  });
}

// Other programs fill what a path winds around, here a curve fills even-odd.
TEST(SvgTest, FillsOverlappingPathsAsOthersDo) {
  const std::string square = "M0 0V40H40V0Z", beside = "M30 0V9H60V0Z", hole = "M9 9H29V29H9Z";
  const std::string island = "M15 15V19H19V15Z", inside = "M1 1V5H5V1Z";
  const auto curves = [](const std::string& path, const std::string& rule) {
    const ReadDrawing read = ReadSvg(Sheet("<path " + rule + " d='" + path + "'/>"));
    const std::string look = LookOf(*read.drawing);
    return std::count(look.begin(), look.end(), '#');
  };
  EXPECT_EQ(curves(square + hole + island, ""), 1);
  EXPECT_EQ(curves(square + beside, ""), 2);
  EXPECT_EQ(curves(square + beside, "fill-rule='evenodd'"), 1);
  EXPECT_EQ(curves(hole + square + inside, ""), 2);  // the hole stays with its square

  const std::string star = "<path d='M100 15l50 160-130-100h160l-130 100z' ";
  const std::string tips =
      "curve #000000 M 100 85 L 118.8 25 L 180 25 L 130.6 -12.98 L 150 -75 L 100 -36.54 L 50 -75 "
      "L 69.38 -12.98 L 20 25 L 81.25 25 Z\n";
  Check({
      {Sheet(star + "/>"), tips},
      {Sheet(star + "stroke='red' stroke-linecap='square' stroke-linejoin='bevel'/>"),
       "group\n" + tips +
           "curve line #ff0000 1 square bevel M 100 85 L 150 -75 L 20 25 L 180 25 L 50 -75 Z\n"},
      {Sheet("<path stroke='red' stroke-width='2' d='" + square + beside + "'/>"),
       "group\ncurve #000000 M 0 100 L 0 60 L 40 60 L 40 100 Z\n"
       "curve #000000 M 30 100 L 30 91 L 60 91 L 60 100 Z\n"
       "curve line #ff0000 2 M 0 100 L 0 60 L 40 60 L 40 100 Z M 30 100 L 30 91 L 60 91 L 60 100 "
       "Z\n"},
      // A machine follows this line, and does so once.
      {Sheet("<path stroke='red' d='" + square + beside + "'/>"),
       "group\ncurve #000000 line #ff0000 1 M 0 100 L 0 60 L 40 60 L 40 100 Z\n"
       "curve #000000 line #ff0000 1 M 30 100 L 30 91 L 60 91 L 60 100 Z\n"},
      {Sheet("<path stroke='red' d='M0 0V40H40M40 39V0H1'/>"),
       "curve #000000 line #ff0000 1 M 0 100 L 0 60 L 40 60 M 40 61 L 40 100 L 1 100\n"},
      {Sheet("<path stroke='#000' d='M0 0V40H40V0" + inside + "'/>"),
       "group\ncurve #000000 M 0 100 L 0 60 L 40 60 L 40 100 Z\n"
       "curve #000000 M 1 99 L 1 95 L 5 95 L 5 99 Z\n"
       "curve line #000000 1 M 0 100 L 0 60 L 40 60 L 40 100 M 1 99 L 1 95 L 5 95 L 5 99 Z\n"},
  });

  std::string grid;
  for (int i = 0; i < 90; ++i) {
    const std::string place = std::to_string(i);
    grid += "M" + place + " 0v90h.5v-90zM0 " + place + "h90v.5h-90z";
  }
  EXPECT_EQ(ReadSvg(Sheet("<path d='" + grid + "M0 0H9V9Z'/>")).leftOut,
            "Not everything is shown as in the file: the filling of paths that overlap.");
}

// Each marker is a triangle that points along its line, 2 long for a line of 1.
TEST(SvgTest, DrawsWhatLinesCarryAsMarkers) {
  const auto marker = [](const std::string& more, const std::string& inside) {
    return "<marker id='a' refY='1' " + more + "><path d='M0 0L2 1L0 2Z' " + inside + "/></marker>";
  };
  const std::string head = marker("orient='auto-start-reverse'", "fill='context-stroke'");
  const std::string line = "<path fill='none' stroke='red' ";
  Check({
      {Sheet(head + line + "id='arrow' stroke-width='2' style='marker:url(#a)' d='M20 20H40V40'/>"),
       "group 'arrow'\ncurve line #ff0000 2 M 20 80 L 40 80 L 40 60\n"
       "curve #ff0000 M 20 78 L 16 80 L 20 82 Z\n"
       "curve #ff0000 M 41.41 81.41 L 42.83 77.17 L 38.59 78.59 Z\n"
       "curve #ff0000 M 42 60 L 40 56 L 38 60 Z\n"},
      // Points alone, as for the stars of a flag. An arc has no nodes within.
      {Sheet(marker("", "") + "<path style='marker-mid:url(\"#a\")' d='M0 0m10 10m10 0z'/>" + line +
             "marker-mid='url(#a)' d='M10 10A9 9 0 1 1 9 10'/>"),
       "group\ncurve #000000 M 10 91 L 12 90 L 10 89 Z\n"
       "curve line #ff0000 1 M 10 90 C 14.87 89.73 18.63 85.64 18.5 80.76 C 18.36 75.89 14.37 "
       "72.01 "
       "9.5 72.01 C 4.627 72.01 0.639 75.89 0.503 80.76 C 0.368 85.64 4.134 89.73 9 90\n"},
      // A marker ends at its edge, and has none itself.
      {Sheet(marker("markerWidth='1' refX='center' orient='1.5707963267948966rad'",
                    "marker-end='url(#a)'") +
             line + "marker-end='url(#a)' d='M10 10H20'/>"),
       "group\ncurve line #ff0000 1 M 10 90 L 20 90\n"
       "curve #000000 M 21 90.5 L 20.5 89.5 L 19.5 89.5 L 19 90.5 Z\n"},
      // Nobody sees the head of a hairline.
      {Sheet(head + line + "stroke-width='.0254' marker-end='url(#a)' d='M10 10H20'/>"),
       "curve line #ff0000 0.025 M 10 90 L 20 90\n"},
      // Nothing is seen through the arrowhead of a clip.
      {Sheet(head + "<clipPath id='c'><path d='M0 0H9V9Z' marker-end='url(#a)'/></clipPath>"
                    "<path clip-path='url(#c)' d='M20 20H5V5Z'/>"),
       ""},
  });
  const std::string large = marker("", "class='" + std::string(1'000'000, 'x') + "'");
  const std::string points = "M0 0h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9h9v9";
  EXPECT_EQ(ReadSvg(Sheet(large + line + "style='marker:url(#a)' d='" + points + "'/>")).leftOut,
            "Not everything is shown as in the file: arrowheads.");
}

TEST(SvgTest, KeepsNoLineThatTheFillHides) {
  const std::string loop = "<path d='M2 6H10V2H6V10H7V3H9V5H2Z' fill='blue' stroke='";
  const std::string disc = "<path d='M9 5A4 4 0 1 1 1 5A4 4 0 1 1 9 5L5 5z' ";
  const auto look = [](const std::string& path) {
    const std::string all = LookOf(*ReadSvg(Sheet(path)).drawing);
    return std::pair(std::ranges::count(all, '\n'), all.find("L 5 95") != all.npos);
  };
  const std::string arc = "sodipodi:type='arc' ";
  EXPECT_EQ(look(loop + "blue'/>").first, 1);
  EXPECT_EQ(look(loop + "red'/>").first, 3);
  EXPECT_EQ(look(loop + "blue' stroke-opacity='.5'/>").first, 3);
  EXPECT_FALSE(look(disc + arc + "/>").second);
  EXPECT_TRUE(look(disc + "/>").second);
  EXPECT_TRUE(look(disc + arc + "stroke='red'/>").second);
  EXPECT_TRUE(look("<path d='M9 5A4 4 0 1 1 5 1L5 5z' " + arc + "/>").second);
}

// An open path is a line to the tools.
TEST(SvgTest, ClosesWhatOthersFillUnlessTheOutlineShowsAGap) {
  const std::string half = "M0 0H9V9", met = "H0V0";
  Check({
      {Sheet("<path d='" + half + met + "m20 0h5v5'/>"),
       "curve #000000 M 0 100 L 9 100 L 9 91 L 0 91 Z M 20 100 L 25 100 L 25 95 Z\n"},
      {Sheet("<path stroke='red' d='" + half + met + "m20 0h5v5'/>"),
       "curve #000000 line #ff0000 1 M 0 100 L 9 100 L 9 91 L 0 91 Z M 20 100 L 25 100 L 25 95\n"},
      {Sheet("<path fill='none' stroke='red' d='" + half + met + "'/>"),
       "curve line #ff0000 1 M 0 100 L 9 100 L 9 91 L 0 91 Z\n"},
      {Sheet("<path fill='none' stroke='red' marker-end='url(#a)' d='" + half + met + "'/>"),
       "curve line #ff0000 1 M 0 100 L 9 100 L 9 91 L 0 91 L 0 100\n"},
      {Sheet("<path stroke='red' d='" + half + "H0V.1'/>"),
       "curve #000000 line #ff0000 1 M 0 100 L 9 100 L 9 91 L 0 91 Z\n"},
  });
}

// Each page is 200 wide and 100 high.
TEST(SvgTest, LaysPagesApartFromWhatLiesBesideThem) {
  const struct {
    const char* what;
    TRectDbl first, second;  // a shape of each page
    double left;             // of the second page
  } cases[] = {{"nothing beside", {10, 90, 20, 10}, {10, 90, 20, 10}, 220},
               {"a bleed", {-3, 103, 203, -3}, {-3, 103, 203, -3}, 220},
               {"a template on the right", {230, 90, 300, 10}, {10, 90, 20, 10}, 320},
               {"notes on the left", {10, 90, 20, 10}, {-90, 90, -30, 10}, 310},
               {"both", {230, 90, 300, 10}, {-90, 90, -30, 10}, 410},
               {"above the pages", {230, 190, 300, 110}, {10, 90, 20, 10}, 220},
               {"far away", {9000, 90, 9100, 10}, {10, 90, 20, 10}, 220},
               {"without an end", {0, 90, 1e8, 10}, {10, 90, 20, 10}, 220}};
  for (const auto& [what, first, second, left] : cases) {
    Drawing drawing({0, 100, 200, 0});
    const Operation operation(drawing, "Draw");
    drawing.AddPage({0, 100, 200, 0});
    for (const auto& [page, box] : {std::pair(0, first), std::pair(1, second)}) {
      ObjectState state;
      state.curve = std::make_shared<CurveData>(RectangleOutline(box, 0));
      drawing.Add(std::move(state), drawing.Children(drawing.Children(drawing.Root())[page])[0]);
    }
    EXPECT_EQ(LeftsOfPages(drawing), (std::vector<double>{0, left})) << what;
  }
}

TEST(SvgTest, BringsNothingThatNobodySees) {
  const std::string seen = "<path d='M0 0H9V9'/>";
  const std::string look = "curve #000000 M 0 100 L 9 100 L 9 91 Z\n";
  const std::string clips =
      "<clipPath id='c'><rect x='-1' y='-1' width='11' height='11' fill='none'/></clipPath>"
      "<clipPath id='d' transform='scale(2)'><use href='#r'/></clipPath>"
      "<defs><circle id='r' r='9'/></defs>";
  Check({
      {Sheet("<style>@font-face{font-family:A}</style>" + seen +
             "<rect width='50' height='50' fill='none'/><rect width='50' height='50' "
             "fill='none' stroke='red' stroke-opacity='0'/><g fill='none'>" +
             seen + "<polyline points='0 0 5 5'/></g>"),
       look},
      {Sheet("<rect x='-10' y='-10' width='120' height='120' fill='white'/><g><rect x='-1' y='-1' "
             "width='102' height='102' fill='#fff'/></g>" +
             seen),
       look},
      // White plates are parts, also one that fills its page.
      {Sheet("<rect width='100' height='100' fill='white'/>" + seen),
       "rectangle #ffffff M 0 0 L 0 100 L 100 100 L 100 0 Z\n" + look},
      {Sheet("<rect width='20' height='20' fill='white'/>" + seen),
       "rectangle #ffffff M 0 80 L 0 100 L 20 100 L 20 80 Z\n" + look},
      // What a live Boolean operation takes.
      {Sheet("<g style='filter:url(#selectable_hidder_filter)'>" + seen + "</g>" + seen), look},
      {Sheet("<g inkscape:groupmode='layer' opacity='0'>" + seen + "</g>" + seen),
       "page 100 100\nlayer\nlayer 'Layer 2'\n" + look},
      // Clips that take nothing off, all, and a part.
      {Sheet(clips + "<g clip-path='url(#c)'>" + seen + "</g><g clip-path='url(#d)'>" + seen +
             "</g><g clip-path='url(#none)'>" + seen + "</g>"),
       "group\n" + look + "group\n" + look + "group\n" + look},
      {Sheet(clips + "<path clip-path='url(#c)' d='M0 0H9V9'/>"
                     "<path clip-path='url(#c)' d='M0 0H9V9' transform='translate(50)'/>"),
       look + "curve #000000 M 50 100 L 59 100 L 59 91 Z\n"},
      {Sheet(clips +
             "<g clip-path='url(#c)'><rect x='16' width='5' height='5' "
             "clip-path='url(#d)'/>" +
             seen + "</g>"),
       "group\n" + look},
      {Sheet(clips + "<g clip-path='url(#c)' transform='scale(.5)'><line x2='18'/></g>"),
       "group\ncurve M 0 100 L 9 100\n", "clips."},
      {Sheet("<symbol id='s' viewBox='0 0 20 20'><rect x='1' y='1' width='18' height='18'/>"
             "</symbol><use href='#s' width='20' height='20' "
             "transform='translate(50 50) rotate(45)'/>"),
       "group\nrectangle #000000 M 37.27 35.86 L 50 48.59 L 62.73 35.86 L 50 23.13 Z\n"},
  });
}

TEST(SvgTest, TellsOfWindowsThatAClipCuts) {
  const std::string clockwise = "M20 20H30V30H20Z", counter = "M20 20V30H30V20Z";
  const std::string face = "<path d='M10 10H40V40H10Z' stroke='red' clip-path='url(#c)' ";
  const std::string square = "M 10 90 L 40 90 L 40 60 L 10 60 Z";
  const auto clip = [](const std::string& window) {
    return "<clipPath id='c'><path d='M0 0H50V50H0Z" + window + "'/></clipPath>";
  };
  const std::string whole = "curve #000000 line #ff0000 1 " + square + "\n";
  std::string sieve;
  for (int i = 0; i < 1000; ++i) {
    sieve += "M" + std::to_string(5 + i % 40) + " " + std::to_string(10 + i / 40) + "v.5h.5v-.5z";
  }
  const std::string bars =
      "<clipPath id='c'><rect width='20' height='50'/><rect x='30' width='20' height='50'/>"
      "<rect width='50' height='20'/><rect y='30' width='50' height='20'/></clipPath>";
  Check({
      {Sheet(clip(counter) + face + "/>"), whole, "clips."},
      {Sheet("<defs clip-rule='evenodd'>" + clip(clockwise) + "</defs>" + face + "/>"), whole,
       "clips."},
      {Sheet(bars + face + "/>"), whole, "clips."},
      {Sheet(clip(counter + "M15 15H25V25H15Z") + face + "/>"), whole, "clips."},
      {Sheet(clip(sieve) + face + "/>"), whole, "clips."},
      {Sheet(clip(counter) + "<path d='M10 10H40V40H10' stroke='red' clip-path='url(#c)'/>"),
       "curve #000000 line #ff0000 1 M 10 90 L 40 90 L 40 60 L 10 60\n", "clips."},
      {Sheet(clip("M21 20V30H22V20Z") +
             "<line x1='1' y1='25' x2='49' y2='25' clip-path='url(#c)'/>"),
       "curve M 1 75 L 49 75\n", "clips."},
      // These hide nothing.
      {Sheet(clip(clockwise) + face + "/>"), whole},
      {Sheet("<clipPath id='c'><rect width='50' height='50'/><rect x='20' y='20' width='9' "
             "height='9'/></clipPath>" +
             face + "/>"),
       whole},
      {Sheet(clip(counter) + face + "fill='none'/>"), "curve line #ff0000 1 " + square + "\n"},
      {Sheet(clip(counter) + "<path d='M10 10H40V40H10ZM20 20V30H30V20Z' clip-path='url(#c)'/>"),
       "curve #000000 " + square + " M 20 80 L 20 70 L 30 70 L 30 80 Z\n"},
  });
}

// Flags are drawn so.
TEST(SvgTest, ShowsBroadLinesAsAreasWhereNoLineLooksLikeThem) {
  const std::string clip = "<clipPath id='c'><rect width='100' height='50'/></clipPath>";
  const auto line = [](const char* width, const std::string& more) {
    return "<path fill='none' stroke='red' stroke-width='" + std::string(width) + "' " + more +
           "/>";
  };
  const auto icon = [](const std::string& content) {
    return "<svg width='24' height='24'><clipPath id='c'><rect width='24' "
           "height='12'/></clipPath>" +
           content + "</svg>";
  };
  const std::string along = "clip-path='url(#c)' d='M10 50H60'";
  const std::string stretched = "transform='scale(1 2)' d='M10 10H60'";
  Check({
      {Sheet(clip + line("8", along)), "curve #ff0000 M 60 50 L 60 54 L 10 54 L 10 50 Z\n"},
      // The clip hides the middle of this line.
      {Sheet(clip + line("8", "clip-path='url(#c)' d='M10 52H60'")),
       "curve #ff0000 M 60 50 L 60 52 L 10 52 L 10 50 Z\n"},
      {Sheet(clip + line("8", along + " stroke-dasharray='20 10'")),
       "curve #ff0000 M 30 50 L 30 54 L 10 54 L 10 50 Z M 60 50 L 60 54 L 40 54 L 40 50 Z\n"},
      // So sharp a corner has no tip.
      {Sheet(clip + line("4", "clip-path='url(#c)' d='M10 60L15 20L20 60'")),
       "curve #ff0000 M 13.27 50 L 15 63.88 L 16.73 50 L 20.77 50 L 16.98 80.25 L 13.02 80.25 "
       "L 9.234 50 Z\n"},
      {Sheet(clip + "<path id='a' clip-path='url(#c)' fill='blue' stroke='red' stroke-width='4' "
                    "paint-order='stroke' d='M10 40H30V60H10Z'/>"),
       "group 'a'\ncurve #ff0000 M 12 58 L 28 58 L 28 50 L 32 50 L 32 62 L 8 62 L 8 50 L 12 50 Z\n"
       "curve #0000ff M 10 60 L 30 60 L 30 50 L 10 50 Z\n"},
      // In one colour, fill and line are one area.
      {Sheet(clip + "<path clip-path='url(#c)' fill='red' stroke='red' stroke-width='4' "
                    "d='M10 40H30V60H10'/>"),
       "curve #ff0000 M 10 62 L 32 62 L 32 50 L 10 50 Z\n"},
      // An icon of 24 pixels is shown at any size.
      {icon(line("2", "clip-path='url(#c)' d='M0 12H20'")),
       "page 6.35 6.35\nlayer 'Layer 1'\n"
       "curve #ff0000 M 5.292 3.175 L 5.292 3.44 L 0 3.44 L 0 3.175 Z\n"},
      {Sheet(line("4", stretched)), "curve #ff0000 M 10 84 L 60 84 L 60 76 L 10 76 Z\n"},
      // These stay lines.
      {Sheet(clip + line("8", "clip-path='url(#c)' d='M10 40H60'")),
       "curve line #ff0000 8 M 10 60 L 60 60\n"},
      {Sheet(clip + line("0.7", "clip-path='url(#c)' d='M10 40V60'")),
       "curve line #ff0000 0.7 M 10 60 L 10 40\n", "clips."},
      {"<svg width='420mm' height='297mm' viewBox='0 0 420 297'>" + clip +
           line("2.1", "clip-path='url(#c)' d='M10 40V60'") + "</svg>",
       "page 420 297\nlayer 'Layer 1'\ncurve line #ff0000 2.1 M 10 257 L 10 237\n", "clips."},
      {icon(line("1", "clip-path='url(#c)' d='M0 12H20'")),
       "page 6.35 6.35\nlayer 'Layer 1'\ncurve line #ff0000 0.265 M 0 3.175 L 5.292 3.175\n"},
      {Sheet(line("8", stretched + " vector-effect='non-scaling-stroke'")),
       "curve line #ff0000 2.117 M 10 80 L 60 80\n"},
      {Sheet(line("0.5", stretched)), "curve line #ff0000 0.707 M 10 80 L 60 80\n"},
      {Sheet(line("8", "transform='scale(1 1.01)' d='M10 10H60'")),
       "curve line #ff0000 8.04 M 10 89.9 L 60 89.9\n"},
  });
}

// Many PDF files paint a rectangle, and clip it to a letter.
TEST(SvgTest, EndsPaintedAreasWhereTheirClipsEnd) {
  const auto clip = [](const std::string& id, const std::string& parts, const char* more = "") {
    return "<clipPath id='" + id + "' " + more + ">" + parts + "</clipPath>";
  };
  const std::string page = clip("p", "<rect width='100' height='100'/>"),
                    letter = clip("c", "<path d='M10 10C10 40 40 40 40 10ZM20 15H30V20H20Z'/>"),
                    halves = clip("c",
                                  "<rect x='10' y='10' width='10' height='20'/>"
                                  "<rect x='15' y='10' width='15' height='20'/>");
  const auto block = [](const char* place, const char* more = "") {
    return "<rect " + std::string(place) + " clip-path='url(#c)' " + more + "/>";
  };
  const std::string shown =
      "curve #000000 M 10 90 C 10 60 40 60 40 90 Z M 20 85 L 30 85 L 30 80 L 20 80 Z\n";
  const std::string square = "curve #000000 M 10 70 L 10 90 L 30 90 L 30 70 Z\n";
  Check({
      {Sheet(letter + block("width='60' height='60'")), shown},
      {Sheet(page + letter +
             "<g clip-path='url(#c)'><rect x='-9' y='-9' width='200' height='200' "
             "clip-path='url(#p)'/></g>"),
       "group\n" + shown},
      {Sheet(halves + block("width='60' height='60'")), square},
      {Sheet(halves + block("x='25' width='60' height='60'")),
       "curve #000000 M 25 70 L 25 90 L 30 90 L 30 70 Z\n"},
      {Sheet(clip("d", "<rect width='30' height='30'/>") +
             clip("c", "<rect x='10' y='10' width='60' height='60'/>", "clip-path='url(#d)'") +
             block("width='60' height='60'")),
       square},
      // Where the edges are the same but for rounding, the shape stays, or nothing of it does.
      {Sheet(halves + block("x='9.97' y='10' width='20' height='20.02'")),
       "rectangle #000000 M 9.97 69.98 L 9.97 90 L 29.97 90 L 29.97 69.98 Z\n"},
      {Sheet(halves + block("x='30' y='10' width='20' height='20'")), ""},
      {Sheet(clip("c", "<path d='M10 10H40M10 20H40V20Z'/>") + block("width='60' height='60'")),
       ""},
      // An outline that lies twice in its path counts once.
      {Sheet(clip("c", "<path d='M10 10H40V30H10ZM10 10H40V30H10Z'/>") +
             "<path d='M0 0H30V60H0ZM0 0H30V60H0Z' clip-path='url(#c)'/>"),
       "curve #000000 M 30 90 L 30 70 L 10 70 L 10 90 Z\n"},
      // What bleeds over the edge of the page stays.
      {Sheet(page + "<rect x='-3' width='20' height='20' clip-path='url(#p)'/>"),
       "rectangle #000000 M -3 80 L -3 100 L 17 100 L 17 80 Z\n", "clips."},
      {Sheet(letter + block("width='60' height='60'", "stroke='red'")),
       "rectangle #000000 line #ff0000 1 M 0 40 L 0 100 L 60 100 L 60 40 Z\n", "clips."},
  });
}

// The clipper would take a minute.
TEST(SvgTest, LeavesAScribbleWholeThatCrossesItselfTooOften) {
  std::string scribble = "M0 0";
  for (int i = 0; i < 3000; ++i) {
    scribble += "L" + std::to_string(i * 577 % 1000) + " " + std::to_string(i * 787 % 1009);
  }
  const std::string file =
      "<svg><clipPath id='c'><circle r='600'/></clipPath>"
      "<path fill-rule='evenodd' clip-path='url(#c)' d='" +
      scribble + "'/></svg>";
  EXPECT_TRUE(ReadSvg(file).leftOut.ends_with("clips."));
}

TEST(SvgTest, PassesOnTheClipAndLockOfALayer) {
  const auto layer = [](const std::string& name, const std::string& content,
                        const std::string& more = {}) {
    return "<g inkscape:groupmode='layer' inkscape:label='" + name + "' " + more + ">" + content +
           "</g>";
  };
  const std::string lines = "<line x2='5'/><line x1='30' x2='35'/>",
                    locked = "sodipodi:insensitive='true'";
  const std::string seen = "curve M 0 100 L 5 100\n", beyond = "curve M 30 100 L 35 100\n";
  Check({
      {Sheet("<clipPath id='c'><rect width='20' height='20'/></clipPath>" +
             layer("A", layer("B", lines) + layer("C", lines), "clip-path='url(#c)'") +
             layer("D", lines)),
       "page 100 100\nlayer 'B'\n" + seen + "layer 'C'\n" + seen + "layer 'D'\n" + seen + beyond},
      {Sheet(layer("A", layer("B", lines) + layer("C", lines), locked) +
             layer("D", layer("E", lines, locked) + layer("F", lines))),
       "page 100 100\nlocked layer 'B'\n" + seen + beyond + "locked layer 'C'\n" + seen + beyond +
           "locked layer 'E'\n" + seen + beyond + "layer 'F'\n" + seen + beyond},
      {Sheet(layer("A", lines + layer("B", lines, locked) + lines)),
       "page 100 100\nlayer 'A'\n" + seen + beyond + "locked layer 'B'\n" + seen + beyond +
           "layer 'A'\n" + seen + beyond},
  });
}

// Returns the names of the shapes by page and layer.
std::string PlacesOf(const Drawing& drawing) {
  std::string places;
  const std::function<void(ShapeId)> add = [&](ShapeId id) {
    const ObjectState& state = drawing.State(id);
    places += (state.visible ? "" : "hidden ") + state.name;
    if (state.curve) return;
    places += '(';
    for (const ShapeId child : drawing.Children(id)) {
      if (!places.ends_with('(')) places += ' ';
      add(child);
    }
    places += ')';
  };
  for (const ShapeId page : drawing.Children(drawing.Root())) add(page);
  return places;
}

std::string Part(const std::string& name, int x, int y, int width = 10) {
  return "<rect id='" + name + "' x='" + std::to_string(x) + "' y='" + std::to_string(y) +
         "' width='" + std::to_string(width) + "' height='10' fill='red'/>";
}

// The pages are 100 mm wide.
std::string SheetOfPages(int count, const std::string& content, int gap = 20) {
  std::string pages;
  for (int i = 0; i < count; ++i)
    pages +=
        "<inkscape:page x='" + std::to_string((100 + gap) * i) + "' width='100' height='100'/>";
  return Sheet("<sodipodi:namedview>" + pages + "</sodipodi:namedview>" + content);
}

TEST(SvgTest, SavesShapesWhereInkscapeDrawsThem) {
  const std::string file =
      WriteSvg(*ReadSvg(SheetOfPages(2,
                                     "<path d='M10.1 20.2H30V40Z'/>"
                                     "<path style='fill:none;stroke:red' "
                                     "d='M130 20.2H150V40Z M140 30.1L142 25H146Z'/>"))
                    .drawing);
  const std::size_t first = file.find("d=\"M10.1 20.2L30 20.2L30 40Z\"");
  // The hole, which touches its outline, turns against it: Inkscape may fill by winding.
  const std::size_t second =
      file.find("data-turned=\"holes\" d=\"M130 20.2L150 20.2L150 40ZM140 30.1L146 25L142 25Z\"");
  ASSERT_LT(second, first);  // What is drawn into the layers of page 1 must cover the others.
  ASSERT_NE(first, file.npos);
  // The layers of page 2 take back what tells where it lies.
  EXPECT_EQ(file.find("matrix(1 0 0 1 120 0)"), file.find("matrix("));
  EXPECT_LT(file.find("matrix(1 0 0 1 -120 0)"), second);
  // Combined with others, only shapes without holes may cover them.
  const std::string evenOdd = "style=\"fill-rule:evenodd";
  EXPECT_LT(file.find(evenOdd, second), first);
  EXPECT_EQ(file.find(evenOdd, first), file.npos);
  EXPECT_EQ(file.substr(0, file.find("<g")).find("fill-rule"), file.npos);
  EXPECT_EQ(WriteSvg(*ReadSvg(file).drawing), file);
}

TEST(SvgTest, TellsOnlyWhatInkscapeNeedsOfAPageAndAllOfALine) {
  const std::string file =
      WriteSvg(*ReadSvg(Sheet("<text x='50' y='50' text-anchor='middle'>Engraved</text>")).drawing);
  EXPECT_EQ(file.find("<inkscape:page"), file.npos);  // Its PDF files would be stretched.
  EXPECT_NE(file.find("y=\"0\" style=\"text-anchor:middle\">Engraved"), file.npos);
}

TEST(SvgTest, BringsShapesToThePagesOnWhichTheyAreSeen) {
  const auto layer = [](const std::string& name, const std::string& content) {
    return "<g inkscape:groupmode='layer' inkscape:label='" + name + "'>" + content + "</g>";
  };
  // Those of the next page touch them, or lie behind them.
  const auto cropMarks = [&](int length) {
    std::string groups;
    for (const int x : {0, 120, 240}) {
      groups += "<g id='marks'>" + Part("a", x - 10, -10) + Part("b", x + 90, 100) +
                Part("c", x + 100, 40, length) + "</g>";
    }
    return layer("A", groups);
  };
  const std::string marked = "(A(marks(a b c)))";
  const std::string hidden = "<g inkscape:groupmode='layer' style='display:none'>";
  const struct {
    std::string content, places;
  } cases[] = {
      {hidden + layer("Cut", Part("a", 10, 10) + Part("b", 130, 10)) + "</g>" +
           layer("New", layer("Cut", Part("c", 10, 10) + Part("d", 130, 10))),
       "(hidden Cut(a) Cut(c))(hidden Cut(b) Cut(d))(Layer 1())"},
      {layer("A", Part("a", 10, 10) + layer("B", Part("b", 10, 10) + Part("c", 250, 10)) +
                      Part("d", 250, 10)) +
           layer("C", Part("e", 250, 10)),
       "(A(a B(b)) C())(Layer 1())(A(B(c) d) C(e))"},
      // What lies beside the pages.
      {layer("A", Part("a", 130, 110) + Part("long", 10, 150, 210) + Part("b", 250, 110) +
                      Part("plate", 90, 110, 25) + Part("hole", 112, 110, 1)),
       "(A(plate hole))(A(a long))(A(b))"},
      {layer("A", Part("sheet", 70, 10, 48) + Part("hole", 116, 12, 1)) +
           layer("B", "<g id='g'>" + Part("a", 10, 10) + Part("b", 290, 10) + "</g>"),
       "(A(sheet hole) B(g(a b)))(Layer 1())(Layer 1())"},
      {cropMarks(10), marked + marked + marked},
      {cropMarks(42), marked + marked + marked},
      // Stickers lie 2 mm apart, and so do the marks of two pages.
      {layer("A", Part("a", 40, 130, 40) + Part("b", 82, 130, 40) + Part("c", 124, 130, 40) +
                      Part("mark", 102, 40, 7) + Part("mark", 111, 40, 7)),
       "(A(a b c mark))(A(mark))(Layer 1())"},
  };
  for (const auto& [content, places] : cases)
    EXPECT_EQ(PlacesOf(*ReadSvg(SheetOfPages(3, content)).drawing), places);
  // Back sides with a bleed lie below the pages, and marks of both pages overlap between them. A
  // cross in the middle stays whole, though its lines are rounded.
  const std::string own =
      layer("A", Part("a", -4, 120, 108) + Part("b", 106, 120, 108) + Part("mark", 102, 40, 5) +
                     Part("mark", 103, 40, 5) + Part("dot", 103, 60, 1) + Part("dot", 106, 60, 1) +
                     Part("cross", 103, 80, 4) + "<g id='upright' transform='translate(.001)'>" +
                     Part("", 104, 80, 2) + "</g>");
  EXPECT_EQ(PlacesOf(*ReadSvg(SheetOfPages(2, own, 10)).drawing),
            "(A(a mark dot cross upright()))(A(b mark dot))");
}

// The drawing has a template on the left of its first page.
TEST(SvgTest, FindsOurShapesWhereAnotherProgramPutThem) {
  const auto page = [](const std::string& number, const std::string& left,
                       const std::string& content, const std::string& more = {}) {
    return "<g inkscape:groupmode='layer' data-page='" + number + "' transform='matrix(1 0 0 -1 " +
           left + " 100)'" + more + "><g inkscape:groupmode='layer' inkscape:label='A'>" + content +
           "</g></g>";
  };
  const std::string plate = Part("plate", -90, 10, 70), drawn = " y='12' width='5' height='5'/>";
  const struct {
    std::string file, places;
  } cases[] = {
      // A part of page 1 was moved to page 3, and holes were drawn into its layer.
      {SheetOfPages(3, page("1", "0", plate + Part("a", 250, 10) + Part("b", 10, 10)) +
                           page("2", "120", Part("c", 10, 10), " style='display:none'") +
                           page("3", "240",
                                Part("d", 10, 10) + "<rect id='hole' x='-300'" + drawn +
                                    "<rect id='dot' x='-230'" + drawn)),
       "(A(plate b) A(hole dot))(hidden A(c))(A(a) A(d))"},
      // Page 1 was deleted with its parts.
      {SheetOfPages(2, page("1", "-120.00001", plate) + page("2", "-0.00001", Part("c", 10, 10)) +
                           page("3", "119.99999", Part("d", 10, 10))),
       "(A(plate) A(c))(A(d))"},
  };
  for (const auto& [file, places] : cases) EXPECT_EQ(PlacesOf(*ReadSvg(file).drawing), places);
}

TEST(SvgTest, FindsWhatALinkNamesWithEscapes) {
  const auto look = [](const std::string& id, const std::string& link) {
    return PlacesOf(*ReadSvg(Sheet("<defs><g id='" + id + "'>" + Part("", 0, 0) +
                                   "</g></defs><use id='u' xlink:href='#" + link + "'/>"))
                         .drawing);
  };
  for (const auto& [id, link] :
       {std::pair("*U1", "%2AU1"), {"\xC3\x98 5", "%C3%98%205"}, {"a%2Ab", "a%2Ab"}})
    EXPECT_EQ(look(id, link), "(Layer 1(u()))") << id;
}

TEST(SvgTest, KeepsLinesWithAColourHoweverWideTheyAre) {
  const struct {
    std::string line;
    double width;
  } cases[] = {{"stroke='red' stroke-width='0'", 0},
               {"stroke='red' stroke-width='0.5%'", 0.5},
               {"style='fill:tan;stroke:red;stroke-width:8;-inkscape-stroke:hairline'", 0},
               {"stroke='currentcolor' color='red'", 1}};
  for (const auto& [line, width] : cases) {
    const ReadDrawing read = ReadSvg(Sheet("<path fill='none' d='M0 0H9V9' " + line + "/>"));
    const ShapeId page = read.drawing->Children(read.drawing->Root())[0];
    const ObjectState& shape = read.drawing->State(read.drawing->WithMembers(page).back());
    EXPECT_EQ(shape.outline.type, VGOutlineType::Plain) << line;
    EXPECT_EQ(shape.outline.color.Hex(), "#ff0000") << line;
    EXPECT_NEAR(shape.outline.width, width, 1e-9) << line;
  }
}

TEST(SvgTest, EndsLinesAsTheFileTells) {
  const auto line = [](const std::string& path, const std::string& ends) {
    return Sheet("<path d='" + path + "' fill='none' stroke='red' stroke-width='2' " + ends + "/>");
  };
  const std::string corner = "M0 0H9V9";
  const std::string dot = "rectangle #ff0000 M 9 89 L 9 91 L 11 91 L 11 89 Z\n";
  Check({
      {line(corner, ""), "curve line #ff0000 2 M 0 100 L 9 100 L 9 91\n"},
      {line(corner, "stroke-miterlimit='10'"),
       "curve line #ff0000 2 tip 10 M 0 100 L 9 100 L 9 91\n"},
      // A line of no length is seen by its ends, unless it is so thin that a machine would prick
      // it.
      {line("M10 10z", "stroke-linecap='square'"), dot},
      {line("M0 0H9M10 10h0", "stroke-linecap='square'"),
       "group\ncurve line #ff0000 2 square M 0 100 L 9 100\n" + dot},
      // Nobody sees one on the line itself, or in a fill of its colour.
      {line("M0 0H9M5 0h0", "stroke-linecap='square'"),
       "curve line #ff0000 2 square M 0 100 L 9 100\n"},
      {line("M0 0H9V9ZM6 3z", "stroke-linecap='square' style='fill:red'"),
       "curve #ff0000 line #ff0000 2 square M 0 100 L 9 100 L 9 91 Z\n"},
      {line("M10 10z", ""), ""},
      {line("M10 10", "stroke-linecap='square'"), ""},
      {line("M10 10z", "stroke-linecap='square' transform='scale(.5)'"), ""},
  });
}

TEST(SvgTest, TheWholeDrawingMayBeFadedAndClipped) {
  const auto drawing = [](const std::string& look) {
    return "<svg width='100mm' height='100mm' viewBox='0 0 100 100' " + look +
           "><clipPath id='c'><rect width='5' height='5' opacity='0'/></clipPath>"
           "<rect width='9' height='9'/></svg>";
  };
  const std::string whole = "rectangle #000000 M 0 91 L 0 100 L 9 100 L 9 91 Z\n";
  Check({
      {drawing("opacity='0.6'"), "rectangle clear40 #000000 M 0 91 L 0 100 L 9 100 L 9 91 Z\n"},
      {drawing("opacity='0'"), whole},  // A web page may let it fade in.
      {drawing("clip-path='url(#c)'"), "curve #000000 M 0 95 L 0 100 L 5 100 L 5 95 Z\n"},
      {drawing("filter='url(#f)'"), whole, "filters."},
  });
}

// Newer programs write a colour plainly, and then in a form that older ones pass over.
TEST(SvgTest, KeepsTheColourBeforeOneThatItCantRead) {
  const std::string wide = "color(display-p3 0.1 0.2 0.6)", clear = "color(srgb 0 0 0 / 0)";
  const struct {
    std::string path, look;
  } cases[] = {
      {"style='fill:#1E40AF;fill:" + wide + "'", "#1e40af"},
      {"class='wide' fill='#1E40AF'", "#1e40af"},
      {"stroke='red' style='stroke:oklch(0.6 0.2 30)'", "line #ff0000 1"},
      {"stroke='red' fill='blue' style='fill:" + clear + "'", "line #ff0000 1"},
      {"stroke='red' fill='blue' style='fill:none'", "line #ff0000 1"},
      {"stroke='red' fill='var(--unknown)'", "line #ff0000 1"},
      {"fill='var(--unknown, rgb(0, 0, 255))'", "#0000ff"},
      {"style='fill:var( --unknown , var(--other,blue) )'", "#0000ff"},
      {"fill='var(--unknown, blue)' style='fill:var(--unknown, " + wide + ")'", "#0000ff"},
      {"fill='var(--brand, red)'", "#0000ff"},
      {"style='--brand:lime;fill:var(--brand)'", "#00ff00"},
      {"fill='url(#fade)'", "#1e40af"},
      {"fill='currentColor' color='currentColor'", "#000000"},
  };
  std::vector<Foreign> files;
  for (const auto& [path, look] : cases) {
    const bool isLine = look.starts_with("line");
    files.push_back(
        {Sheet("<style>:root{--brand:blue}.wide{fill:" + wide +
               "}</style><linearGradient id='fade'><stop style='stop-color:#1E40AF;"
               "stop-color:" +
               wide + "'/></linearGradient><g fill='none'><path d='M0 0H9V9' " + path + "/></g>"),
         "group\ncurve " + look + " M 0 100 L 9 100 L 9 91" + (isLine ? "\n" : " Z\n")});
  }
  // Where there is no other colour, black stands in.
  const std::string variable = "<style>:root{--wide:" + wide + "}</style>";
  files.push_back({Sheet("<g fill='none'><path d='M0 0H9V9' fill='" + wide + "'/></g>"),
                   "group\ncurve #000000 M 0 100 L 9 100 L 9 91 Z\n", "some colours."});
  files.push_back({Sheet(variable + "<path d='M0 0H9V9' fill='none' stroke='var(--wide)'/>"),
                   "curve line #000000 1 M 0 100 L 9 100 L 9 91\n", "some colours."});
  files.push_back({Sheet("<style>.theme{--main:red}</style><path class='theme' d='M0 0H9V9' "
                         "fill='var(--main)'/>"),
                   "curve #000000 M 0 100 L 9 100 L 9 91 Z\n", "some colours."});
  Check(files);
}

TEST(SvgTest, FindsStylesAndNames) {
  Check({
      {Sheet("<style>/* a */ .a,.b{fill:red} .b{fill:#00f;stroke:lime} #x{fill:white} "
             "line{stroke:gray;stroke-width:1}</style><g class='a'><path d='M0 0H9V9'/></g>"
             "<path class='b a' d='M0 0H9V9'/><path id='x' class='a' d='M0 0H9V9'/>"
             "<path class='a' style='fill:rgb(50%,0%,100%)' d='M0 0H9V9'/>"
             "<line stroke='red' x2='1'/>"),
       "group\ncurve #ff0000 M 0 100 L 9 100 L 9 91 Z\n"
       "curve #0000ff line #00ff00 1 M 0 100 L 9 100 L 9 91\n"
       "curve 'x' #ffffff M 0 100 L 9 100 L 9 91 Z\n"
       "curve #8000ff M 0 100 L 9 100 L 9 91 Z\ncurve line #808080 1 M 0 100 L 1 100\n"},
      {Sheet("<style>@import url('a/font?a;b');.a  line,svg .d{stroke:lime}.c{stroke:red}"
             ".a .b line{stroke:gray}line{stroke-width:1}.c:hover{fill:red}</style><g "
             "class='a'><line x2='1' class='c'/>"
             "<g class='x b'><line x2='1' class='c'/></g></g><line x2='1' class='c'/>"
             "<rect fill='none' width='9' height='9'/>"),
       "group\ncurve line #00ff00 1 M 0 100 L 1 100\ngroup\n"
       "curve line #808080 1 M 0 100 L 1 100\ncurve line #ff0000 1 M 0 100 L 1 100\n"},
      {Sheet("<style>.a line{stroke:red}</style><g class='" + std::string(3000, 'b') +
             " a'><line x2='1'/></g>"),  // Each line would have to look through such a class.
       "group\ncurve M 0 100 L 1 100\n"},
      // What is important wins, and comments hide nothing.
      {Sheet("<style>/*<![CDATA[*/*{stroke:none}.a{fill:red ! IMPORTANT}.a{fill:white}"
             "#x{fill:blue!important}/* ]]> */</style>"
             "<path class='a' style='fill:gray' d='M0 0H9V9'/>"
             "<path id='x' class='a' style='fill:lime!important' d='M0 0H9V9'/>"
             "<path style='/*face;*/fill:blue;/**/stroke:none' d='M0 0H9V9'/>"),
       "curve #ff0000 M 0 100 L 9 100 L 9 91 Z\ncurve 'x' #00ff00 M 0 100 L 9 100 L 9 91 Z\n"
       "curve #0000ff M 0 100 L 9 100 L 9 91 Z\n"},
      {Sheet("<g inkscape:groupmode='layer' inkscape:label='Cut'><line x2='1'/></g>"
             "<g inkscape:groupmode='layer' id='l' style='display:none'><line x2='1'/>"
             "<line x2='1' display='none'/></g><line id='i' inkscape:label='Name' x2='2'/>"),
       "page 100 100\nlayer 'Cut'\ncurve M 0 100 L 1 100\nhidden layer 'l'\n"
       "curve M 0 100 L 1 100\nlayer 'Layer 3'\ncurve 'Name' M 0 100 L 2 100\n"},
      {Sheet("<g id='Layer_x0020_1'><metadata id='CorelCorpID_0Corel-Layer'/>"
             "<line id='_x41_x_x' x2='1'/></g>"),
       "curve 'Ax_x' M 0 100 L 1 100\n"},
      {"<s:svg xmlns:s='http://www.w3.org/2000/svg' xmlns:i="
       "'http://www.inkscape.org/namespaces/inkscape' width='10mm' viewBox='0 0 10 20'>"
       "<s:g i:groupmode='layer' i:label='L'><s:line x2='1' i:label='n' stroke='red' "
       "stroke-width='0'/></s:g></s:svg>",
       "page 10 20\nlayer 'L'\ncurve 'n' M 0 20 L 1 20\n"},
      {Sheet("<sodipodi:namedview><inkscape:page width='40' height='30'/>"
             "<inkscape:page x='50' width='50' height='60' inkscape:label='P2'/>"
             "</sodipodi:namedview><g inkscape:groupmode='layer' inkscape:label='L'>"
             "<line x1='1' x2='3'/><line x1='51' x2='53'/></g>"),
       "page 40 30\nlayer 'L'\ncurve M 1 30 L 3 30\n"
       "page 50 60 'P2'\nlayer 'L'\ncurve M 1 60 L 3 60\n"},
  });
}

TEST(SvgTest, SetsTexts) {
  Check({
      {Sheet("<text x='50' y='50' font-size='10' text-anchor='middle'>\n a  b\n"
             "<tspan font-weight='bold'>c</tspan></text>"),
       "group\ntext #000000 M 35 57 L 41 57 L 41 50 L 35 50 Z M 47 57 L 53 57 L 53 50 L 47 50 Z\n"
       "text #000000 M 59 57 L 65 57 L 65 50 L 59 50 Z\n"},
      {Sheet("<text id='t' style='font-size:10px'><tspan x='0' y='20'>A</tspan>"
             "<tspan x='0' dy='12'>B</tspan></text><text> <tspan> </tspan></text>"),
       "text 't' #000000 M 0 87 L 6 87 L 6 80 L 0 80 Z M 0 75 L 6 75 L 6 68 L 0 68 Z\n"},
  });
}

TEST(SvgTest, TakesBackWhatInkscapeHasSaved) {
  const auto saved = [](const std::string& shape) {
    return Sheet(
        "<g inkscape:groupmode='layer' data-page='1'><g inkscape:groupmode='layer' "
        "inkscape:label='Layer 1'>" +
        shape + "</g></g>");
  };
  Check({
      // It numbers what has no name.
      {saved("<path id='path18' d='M0 0H9'/><path id='cut' d='m0 0h9'/>"),
       "curve #000000 M 0 100 L 9 100\ncurve 'cut' #000000 M 0 100 L 9 100\n"},
      // It rounds the size and the lines of a text that it moves.
      {saved("<text data-points='10' font-size='3.52778px' y='50'>"
             "<tspan sodipodi:role='line' x='0' y='50'>A</tspan>"
             "<tspan sodipodi:role='line' x='0' y='54.23333'>B</tspan></text>"),
       "text #000000 M 0 52.47 L 2.117 52.47 L 2.117 50 L 0 50 Z "
       "M 0 48.24 L 2.117 48.24 L 2.117 45.77 L 0 45.77 Z\n"},
      // Lines without a width were once written so.
      {saved("<text font-size='10' y='50' stroke='red' stroke-width='1' "
             "vector-effect='non-scaling-stroke'><tspan>A</tspan></text>"),
       "text #000000 M 0 57 L 6 57 L 6 50 L 0 50 Z\n"},
  });
}

// Other programs may add texts to a saved drawing, or change ours.
TEST(SvgTest, ReadsTheTextsOfOthersAsInTheirOwnFiles) {
  const auto saved = [](const std::string& text, const char* page) {
    const std::string layer = "<g inkscape:groupmode='layer' " + std::string(page) +
                              "><g inkscape:groupmode='layer' inkscape:label='Layer 1'>";
    const std::string file = Sheet(layer + "<path id='p' d='M9 50H90'/>" + text + "</g></g>");
    return WriteSvg(*ReadSvg(Replaced(file, "<svg", "<svg inkscape:version='1.2'")).drawing);
  };
  HostTest::FixedFont(true);
  for (const char* text :
       {"<text xml:space='preserve' x='50' y='50' style='font-size:10px;text-anchor:middle'>"
        "<tspan sodipodi:role='line' id='l' x='53' y='50'>Open </tspan></text>",
        "<text xml:space='preserve' data-points='20' style='font-size:10px'>"
        "<textPath xlink:href='#p'><tspan sodipodi:role='line'>A B</tspan></textPath></text>",
        "<text xml:space='preserve' data-points='20' x='50' font-family='a' "
        "style='font-size:10px;text-anchor:end'>"
        "<tspan sodipodi:role='line' id='l' x='0' y='50'>Open </tspan></text>",
        "<text xml:space='preserve' data-points='20' font-family='a' style='font-size:10px'>"
        "<tspan sodipodi:role='line'><tspan style='fill:red'>A</tspan></tspan></text>"}) {
    EXPECT_EQ(saved(text, "data-page='1'"), saved(text, "")) << text;
  }
  HostTest::FixedFont(false);
}

TEST(SvgTest, OtherLettersKeepTheAlignmentOfTheirText) {
  const struct {
    std::string text;
    double left;
  } cases[] = {
      {"<text x='50' y='50'>AB</text>", 50},
      {"<g text-anchor='middle'><text x='50' y='50'>AB </text></g>", 38},
      {"<text><tspan x='50' y='50' text-anchor='end'><tspan fill='red'>AB</tspan></tspan></text>",
       26},
      {"<text x='50' y='50' text-anchor='end' xml:space='preserve'>AB </text>", 20},
      {"<text text-anchor='middle'><tspan x='50' y='50'>ABC</tspan>"
       "<tspan x='50' dy='12'>A</tspan></text>",
       38},
      {"<text x='50' y='50' text-anchor='middle' letter-spacing='4'>AB</text>", 30},
      {"<text style='shape-inside:url(#f);text-align:center'><tspan x='50' "
       "y='50'>AB</tspan></text>",
       44},
  };
  HostTest::FixedFont(true);
  for (const auto& [text, left] : cases) {
    ReplaceDrawing(ReadSvg(Sheet("<g font-size='10'>" + text + "</g>")).drawing);
    for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes()) {
      if (shape.Type() != VGShapeType::Text) continue;
      shape.SetText("ABCD");
      EXPECT_NEAR(shape.Box().Left, left, 1e-9) << text;
    }
  }
  HostTest::FixedFont(false);
}

// The place of such a text is where it begins, at the right.
TEST(SvgTest, SetsTextsThatRunToTheLeft) {
  const auto text = [](const std::string& attributes, const std::string& content = "AB") {
    return Sheet("<text x='50' y='50' font-size='10' " + attributes + ">" + content + "</text>");
  };
  const std::string left = "text #000000 M 38 57 L 50 57 L 50 50 L 38 50 Z\n";
  const std::string middle = "text #000000 M 44 57 L 56 57 L 56 50 L 44 50 Z\n";
  const std::string right = "text #000000 M 50 57 L 62 57 L 62 50 L 50 50 Z\n";
  const std::string parts =
      "group\ntext #000000 M 50 57 L 56 57 L 56 50 L 50 50 Z\n"
      "text #ff0000 M 56 57 L 62 57 L 62 50 L 56 50 Z\n";
  Check({
      {text("direction='rtl'"), left},
      {text("direction='rtl' text-anchor='middle'"), middle},
      {text("style='direction:rtl;unicode-bidi:embed;text-anchor:end'"), right},
      {text("", "\u05D0\u05D1"), right},
      {text("direction='rtl' unicode-bidi='bidi-override'"), left, "the direction of text."},
      {text("", "A<tspan fill='red'>B</tspan>"), parts},
      {text("", "A<tspan fill='red'>\u05D0</tspan>"), parts, "the direction of text."},
      {text("direction='rtl'", "\u05D0\u05D1<tspan fill='red'>\u05D2</tspan>"),
       "group\ntext #000000 M 38 57 L 50 57 L 50 50 L 38 50 Z\n"
       "text #ff0000 M 32 57 L 38 57 L 38 50 L 32 50 Z\n",
       "the direction of text."},
  });
}

TEST(SvgTest, OthersSetOurTextsAsWeDo) {
  const auto lettersOf = [](const Drawing& drawing) {  // however they are grouped
    return QString::fromStdString(LookOf(drawing))
        .remove("group\n")
        .remove("text #000000")
        .remove('\n')
        .toStdString();
  };
  for (const TextRun run : {TextRun::kAsFirstWord, TextRun::kRight, TextRun::kLeft}) {
    for (const TextAlign align : {TextAlign::kLeft, TextAlign::kMiddle, TextAlign::kRight}) {
      ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 100, 100, 0}));
      const IVGShape text = ActiveDocument().ActiveLayer().CreateText(
          50, 50, "PC \u05D0!\r\u05D0 PC \r1", "DejaVu Sans", 20);
      TextSource source = std::get<TextSource>(*OpenDrawing().State(text.Id()).source);
      source.align = align;
      source.run = run;
      const Operation operation("Align");
      SetTextSource(OpenDrawing().Change(text.Id()), std::move(source));
      const ReadDrawing read = ReadSvg(Replaced(WriteSvg(OpenDrawing()), "data-points", "data-of"));
      EXPECT_EQ(lettersOf(*read.drawing), lettersOf(OpenDrawing()));
    }
  }
}

// Of name plates, the first may bear the name that stands in the template.
TEST(SvgTest, TypedTextsRunAsTheirFirstWord) {
  for (const char* direction : {"ltr", "rtl"}) {
    for (const char* typed : {"PC \u05D0", "\u05D0 PC"}) {
      ReplaceDrawing(
          ReadSvg(Sheet("<text direction='" + std::string(direction) + "'>PC \u05D0</text>"))
              .drawing);
      const IVGShape text = *ActiveDocument().SelectableShapes().AllShapes().begin();
      text.SetText(typed);
      EXPECT_EQ(std::get<TextSource>(*OpenDrawing().State(text.Id()).source).run,
                TextRun::kAsFirstWord);
    }
  }
}

// Other programs keep the direction that our text had.
TEST(SvgTest, TextsThatWereTypedAnewElsewhereRunAsThere) {
  const struct {
    const char *typed, *anew;
    TextRun run;
  } cases[] = {{"PC \u05D0", "\u05D0 PC", TextRun::kRight},
               {"\u05D0 PC", "PC \u05D0", TextRun::kLeft}};
  for (const auto& [typed, anew, run] : cases) {
    ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 100, 100, 0}));
    ActiveDocument().ActiveLayer().CreateText(0, 0, typed);
    ReplaceDrawing(ReadSvg(Replaced(WriteSvg(OpenDrawing()), typed, anew)).drawing);
    const IVGShape text = *ActiveDocument().SelectableShapes().AllShapes().begin();
    EXPECT_EQ(std::get<TextSource>(*OpenDrawing().State(text.Id()).source).run, run);
  }
}

// Inkscape leaves the places of before in the lines of a text that was changed.
TEST(SvgTest, SetsTextsAsInkscapeDoes) {
  const std::string is = "inkscape:version='1.2'", was = "inkscape:version='0.92'";
  // Its plain files tell no version.
  const std::string plain = "xmlns:svg='http://www.w3.org/2000/svg'", named = plain + " id='svg1'";
  const std::string other = "<!-- Created with SVG-edit -->";
  const std::string kept = " xml:space='preserve'", ours = "<text data-points='28.3' ";
  const auto text = [](const std::string& style, const std::string& first,
                       const std::string& second) {
    const std::string line = "<tspan sodipodi:role='line' id='l' ";
    return "<text x='50' y='20' style='font-size:10px;" + style + "'>" + line + first + "</tspan>" +
           line + second + "</tspan></text>";
  };
  const std::string old = "x='9' y='9'>A", next = "x='9' y='12'>BC";
  const auto wrapped = [](const std::string& style, const std::string& content) {
    return "<text x='50' y='20' style='font-size:10px;white-space:pre;inline-size:40;" + style +
           "'>" + content + "</text>";
  };
  const auto lines = [](const std::string& place, const std::string& first,
                        const std::string& second) {
    const std::string line = "<tspan sodipodi:role='line' x='9' y='9'>";
    return "<text style='font-size:10px;white-space:pre' " + place + ">" + line + first +
           "</tspan>" + line + second + "</tspan></text>";
  };
  const auto spaced = [](const std::string& x) {
    return "<text x='50' y='20' style='font-size:10px;letter-spacing:4px;text-anchor:middle'>"
           "<tspan x='" +
           x + "'>AB</tspan></text>";
  };
  const std::string feed = "<text style='font-size:10px;white-space:pre'>A\nB</text>";
  const struct {
    std::string root, content, places;  // of each text from front to back: left, right and bottom
  } cases[] = {
      {is, text("", old, next), "50 62 32.5, 50 56 20"},
      {was, text("", old, next), "9 21 12, 9 15 9"},
      {"", text("", old, next), "9 21 12, 9 15 9"},
      {is, text("line-height:150%;text-anchor:middle", old, next), "44 56 35, 47 53 20"},
      {is, text("", old, "><tspan style='font-size:20px'>B</tspan>"), "50 62 41.05, 50 56 20"},
      // Older texts of ours stay whole until Inkscape has set their lines further apart.
      {is, ours + text("", "x='50' y='20'>A", "x='50' y='32'>B").substr(6), "50 56 32"},
      {is, ours + text("", "x='50' y='20'>A", "x='50' y='32.5'>B").substr(6),
       "50 56 32.5, 50 56 20"},
      // Places for each letter hold, and a last blank isn't aligned.
      {is, text("", old, "x='1 9' y='70'>BC"), "9 15 70, 1 7 70, 50 56 20"},
      {is + kept, text("text-anchor:end", old, "x='9'>BC "), "38 50 32.5, 44 50 20"},
      // Lines go on from the first letter, which may have its place from any part.
      {is, lines("", "<tspan x='50' y='20'>A</tspan>", "BC"), "50 62 32.5, 50 56 20"},
      {is, lines("x='50' y='20'", "A<tspan x='7' y='7'>B</tspan>", "C"),
       "50 56 32.5, 7 13 7, 50 56 20"},
      {is, lines("x='50' y='20'", "A<tspan x='7' y='7'>B\nC</tspan>", "D"),
       "50 56 45, 50 56 19.5, 7 13 7, 50 56 20"},
      {is, lines("x='50 60 70' y='20'", "A", "B\nC"), "50 56 45, 70 76 32.5, 50 56 20"},
      {is, lines("", "A", "B\n<tspan style='font-size:20px'>C</tspan>"),
       "0 12 33.55, 0 6 12.5, 0 6 0"},
      // A text that wraps at a width of 40 is aligned within it, and has line feeds of its own.
      {is, wrapped("", "<tspan style='text-anchor:middle'>AB\nC</tspan>"), "67 73 32.5, 64 76 20"},
      {is, wrapped("text-anchor:end;", "A"), "44 50 20"},
      // In a frame, letters are moved for other programs only.
      {is,
       "<text style='font-size:10px;shape-inside:url(#f)'><tspan x='50' y='20'>"
       "<tspan dx='0 9'>AB</tspan></tspan></text>",
       "50 62 20"},
      {is, feed, "0 6 12.5, 0 6 0"},
      {plain, feed, "0 6 12.5, 0 6 0"},
      {plain, other + feed, "0 18 0"},
      {named, other + feed, "0 6 12.5, 0 6 0"},
      {plain, spaced("50"), "42 58 20"},
      {plain, spaced("52"), "42 58 20"},
      {is, spaced("52"), "44 60 20"},
      // The size of letters for which nobody chose one.
      {is, "<text>A</text>", "0 7.2 0"},
      {"", "<text>A</text>", "0 9.6 0"},
      // Blanks.
      {kept, "<text font-size='10'>A   B</text>", "0 30 0"},
      {kept, "<text x='50' font-size='10' text-anchor='end'>A B </text>", "32 50 0"},
      {kept, "<text font-size='10' style='white-space:nowrap'>A   B</text>", "0 18 0"},
      {"", "<text font-size='10'><tspan style='white-space:pre'>A   B</tspan></text>", "0 30 0"},
  };
  HostTest::FixedFont(true);
  for (const auto& [root, content, places] : cases) {
    std::string file = Sheet(content);
    ReplaceDrawing(ReadSvg(file.insert(5, root + " ")).drawing);
    std::ostringstream came;
    for (const IVGShape& shape : ActiveDocument().SelectableShapes().AllShapes()) {
      if (shape.Type() != VGShapeType::Text) continue;
      const TRectDbl box = shape.Box();
      came << (came.str().empty() ? "" : ", ") << box.Left << ' ' << box.Right << ' '
           << 100 - box.Bottom;
    }
    EXPECT_EQ(came.str(), places) << root << content;
  }
  HostTest::FixedFont(false);
}

TEST(SvgTest, SetsSingleLetters) {
  const auto text = [](const std::string& attributes, const std::string& content) {
    return Sheet("<defs><path id='p' d='M0 20H12V35'/></defs><text y='20' font-size='10' " +
                 attributes + ">" + content + "</text>");
  };
  const std::string first = "group\ntext #000000 M 0 87 L 6 87 L 6 80 L 0 80 Z\n";
  const std::string spaced =
      "text #000000 M 0 87 L 6 87 L 6 80 L 0 80 Z M 20 87 L 26 87 L 26 80 L 20 80 Z\n";
  const std::string at20 = "text #000000 M 20 87 L 26 87 L 26 80 L 20 80 Z\n";
  Check({
      {text("x='0 20'", "AB"), first + at20},
      {text("x='0 20%'", "AB"), first + at20},
      {text("", "A<tspan x='10%' dx='10%' y='10%' dy='10%'>B</tspan>"), first + at20},
      {text("dx='0 14'", "A<tspan>B</tspan>"), first + at20},
      {text("letter-spacing='14'", "AB"), spaced},
      {text("textLength='26'", " AB "), spaced},
      {text("rotate='0 90'", "AB"), first + "text #000000 M 13 80 L 13 74 L 6 74 L 6 80 Z\n"},
      {text("textLength='9' lengthAdjust='spacingAndGlyphs'", "A"),
       "text #000000 M 0 87 L 9 87 L 9 80 L 0 80 Z\n"},
      {text("style='font:bold 20px/2 Any'", "A"), "text #000000 M 0 94 L 12 94 L 12 80 L 0 80 Z\n"},
      {text("", "<textPath href='#p'>A B  CD</textPath>"),
       first + "text #000000 M 19 80 L 19 74 L 12 74 L 12 80 Z\n",
       "letters beyond the end of their path."},
      {text("style='font:large Any'", "<tspan font-size='larger'>A</tspan>"),
       "text #000000 M 0 95.12 L 12.96 95.12 L 12.96 80 L 0 80 Z\n"},
      {Sheet("<style>.a{font-size:larger}</style>"
             "<text class='a' y='20'><tspan class='a'>A</tspan></text>"),
       "text #000000 M 0 96.13 L 13.82 96.13 L 13.82 80 L 0 80 Z\n"},
      {text("text-anchor='middle'",
            "<textPath href='#p' startOffset='6' x='50' dy='50' font-size='-5'>A</textPath>"),
       "text #000000 M 3 87 L 9 87 L 9 80 L 3 80 Z\n"},
      {text("", "<textPath href='#p'><tspan x='6' y='50'>A</tspan></textPath>"),
       "text #000000 M 6 87 L 12 87 L 12 80 L 6 80 Z\n"},
      {text("",
            "<textPath href='#p'>A<textPath href='#p'>B</textPath> <textPath href='#p'/>"
            "</textPath>"),
       first + "text #000000 M 6 87 L 12 87 L 12 80 L 6 80 Z\n"},
      {text("writing-mode='tb'", "A"), "text #000000 M 0 87 L 6 87 L 6 80 L 0 80 Z\n",
       "the direction of text."},
  });
}

// Each of these once read outside of a list, or kept the drawing from being saved.
TEST(SvgTest, OddTextsDoNoHarm) {
  const std::string line = "<tspan sodipodi:role='line' x='0' y='";
  const std::string texts[] = {
      "<text style='white-space:pre;font-size:10px'>" + line + "20'>A</tspan>" + line +
          "33'>B</tspan><textPath href='#p' startOffset='100'>c\nd\ne\nf</textPath>" + line +
          "46'>G</tspan></text>",
      "<sodipodi:namedview><inkscape:page width='9' height='9'/><inkscape:page y='20' width='9' "
      "height='9'/></sodipodi:namedview><g><path d='M0 0H5V5Z'/><text x='1e19'>&#8203;</text></g>"
      "<g><path d='M0 20H5V25Z'/><text x='1e19' y='20'>&#8203;</text></g>"};
  for (const std::string& text : texts) {
    std::string file = Sheet("<path id='p' d='M0 0H5'/>" + text);
    file.insert(5, "inkscape:version='1.2' ");
    EXPECT_TRUE(ReadSvg(WriteSvg(*ReadSvg(file).drawing)).drawing) << text;
  }
}

// Arabic ones have another form beside their neighbours, and Latin ones another distance.
TEST(SvgTest, LettersOnAPathLookAsInTheirLine) {
  const auto boxOf = [](const std::string& text) {
    const ReadDrawing read = ReadSvg(Sheet("<defs><path id='p' d='M0 50H90'/></defs>" + text));
    EXPECT_EQ(read.leftOut, "");
    return read.drawing->BoxOf(read.drawing->Children(read.drawing->ActiveLayer()).at(0));
  };
  for (const std::string letters : {"\u0645\u0631\u062D\u0628\u0627", "AVATAR"}) {
    const std::string style = "style='font:10px DejaVu Sans;letter-spacing:2px'>";
    const TRectDbl line = boxOf("<text y='50' " + style + letters + "</text>");
    const TRectDbl path =
        boxOf("<text " + style + "<textPath href='#p'>" + letters + "</textPath></text>");
    EXPECT_NEAR(path.Left, line.Left, 1e-6);
    EXPECT_NEAR(path.Right, line.Right, 1e-6);
    EXPECT_NEAR(path.Top, line.Top, 1e-6);
  }
}

// As in Inkscape, they begin at the right end of an ellipse and the upper left of a rectangle.
TEST(SvgTest, SetsTextsAlongAnyShape) {
  const auto along = [](const std::string& shape, const std::string& offset = "3") {
    return Sheet("<defs>" + shape +
                 "</defs><text font-size='10' text-anchor='middle'><textPath "
                 "href='#s' startOffset='" +
                 offset + "'>A</textPath></text>");
  };
  const std::string corner = "text #000000 M 20 87 L 26 87 L 26 80 L 20 80 Z\n";
  Check({
      {along("<rect id='s' x='20' y='20' width='30' height='9'/>"), corner},
      {along("<rect id='s' x='18' y='20' width='30' height='9' rx='2'/>"), corner},
      {along("<polygon id='s' points='20,20 50,20 9,50'/>"), corner},
      {along("<line id='s' x1='20' y1='20' x2='50' y2='20'/>"), corner},
      {along("<circle id='s' d='M20 20H50' inkscape:path-effect='#e'/>"), corner},
      {along("<circle id='s' cx='23' cy='30' r='10'/>", "75%"), corner},
      {along("<ellipse id='s' cx='23' cy='30' rx='10' ry='9' transform='rotate(-90 23 30)'/>", "0"),
       corner},
      {along("<g id='s'/>"), "", "text along a shape that is no path."},
  });
}

TEST(SvgTest, SetsTextsInAFrameAsInkscapeDoes) {
  const auto framed = [](const std::string& style, const std::string& lines) {
    return Sheet(
        "<defs><circle id='f' r='50'/><rect id='g' x='60' width='30' height='30'/></defs>"
        "<text xml:space='preserve' "
        "style='font-size:10px;shape-inside:url(#f);" +
        style + "'>" + lines + "</text>");
  };
  const std::string line = "text #000000 M 20 87 L 26 87 L 26 80 L 20 80 Z\n";
  const std::string a = "<tspan x='20' y='20'><tspan style='text-anchor:end'>A</tspan></tspan>";
  const std::string below = "text #000000 M 0 67 L 6 67 L 6 60 L 0 60 Z\n";
  Check({
      {framed("", a), line},
      // Lines below the last frame are hidden.
      {framed("", a + "<tspan x='0' y='60'><tspan dx='0 6'>fi</tspan></tspan>"
                      "<tspan x='0' y='72'>D</tspan>"),
       line},
      {framed("shape-inside:url(#f) url(#g)",
              "<tspan x='0' y='40'>A</tspan><tspan x='60' y='40'>B</tspan>"),
       below},
      {framed("shape-inside:url(#f) url(#lost)", "<tspan x='20' y='60'>B</tspan>"),
       "text #000000 M 20 47 L 26 47 L 26 40 L 20 40 Z\n"},
      {framed("",
              "<tspan x='8' y='20'><tspan style='letter-spacing:6px'> </tspan>"
              "<tspan dx='6'>A</tspan></tspan>"),
       line},
      // In shown ones, letters may be moved as well.
      {framed("", "<tspan x='0' y='40'><tspan dx='0 14'>AB</tspan></tspan>"),
       "group\n" + below + "text #000000 M 20 67 L 26 67 L 26 60 L 20 60 Z\n"},
  });
  // A frame with many corners is read once, and not for each short line.
  std::string steps, letters;
  for (int i = 0; i < 12'000; ++i) steps += "h1v1";
  for (int i = 0; i < 1'100; ++i) letters += "<tspan x='0' y='9'>A</tspan>";
  EXPECT_NO_THROW(ReadSvg(Sheet("<defs><path id='f' d='M0 0" + steps + "'/></defs><text " +
                                "style='shape-inside:url(#f)'>" + letters + "</text>")));
}

// The files are Inkscape's, and the sides are those of its own outlines.
TEST(SvgTest, LinesStayInTheirFrameWhereverTheyRun) {
  const struct {
    const char *style, *line;
    double left, right;
  } cases[] = {
      {"", "<tspan x='20.815'>\u05D7\u05D3\u05E8 <tspan dx='14.458'>101</tspan></tspan>", 3.6, 39},
      {"",
       "<tspan x='37.417'>\u05E7\u05E4\u05D4 <tspan fill='red'>\u05D8\u05E8\u05D9</tspan></tspan>",
       0.7, 36.7},
      {"direction:rtl", "<tspan x='87.275'>12 \u05D7\u05D3\u05E8</tspan>", 66.9, 99},
      {"direction:rtl", "<tspan x='50.82'>Dr. Cohen</tspan>", 51.8, 99.2},
      {"direction:rtl", "<tspan x='47.656'>Open <tspan fill='red'>24/7</tspan></tspan>", 48.2,
       99.2},
      {"direction:rtl;text-align:justify",
       "<tspan x='100'><tspan dx='0 0 0 0 0 0 -11.685'>\u05D7\u05D5\u05DE\u05D5\u05E1 "
       "\u05E7\u05E4\u05D4 </tspan></tspan>",
       40.9, 99.1},
  };
  for (const auto& [style, line, left, right] : cases) {
    const std::string file = Sheet(
        "<defs><rect id='f' width='100' height='30'/></defs><text xml:space='preserve' "
        "style='font:10px DejaVu Sans;white-space:pre;shape-inside:url(#f);" +
        std::string(style) + "'>" + line + "</text>");
    ReplaceDrawing(ReadSvg(Replaced(file, "<svg", "<svg inkscape:version='1.2'")).drawing);
    const TRectDbl box = ActiveDocument().SelectableShapes().Box();
    EXPECT_NEAR(box.Left, left, 0.1) << line;
    EXPECT_NEAR(box.Right, right, 0.1) << line;
  }
}

TEST(SvgTest, TellsWhereTheShapesOfFadedGroupsShineThrough) {
  const std::string angle = "<path d='M10 10H90V30H30V90H10Z'/>";
  const std::string inside = "<path d='M30 30H80V80H30Z'/>", above = "<path d='M20 20H80V80H20Z'/>";
  const auto faded = [](const std::string& content, const std::string& opacity = "50%") {
    return "<g style='opacity:" + opacity + "'>" + content + "</g>";
  };
  const struct {
    std::string content;
    bool isTold;
  } cases[] = {
      {faded(angle + above), true},
      {faded(angle + inside), false},  // Only their boxes overlap.
      {faded(angle) + faded(above), false},
      {faded(angle + above, "0.999"), false},
      {faded(faded(angle + above), "0.9"), true},
      {"<g inkscape:groupmode='layer' opacity='.5'><g>" + angle + "</g>" + above + "</g>", true},
      {faded("<path stroke='red' stroke-width='9' d='M50 0L80 90L5 35H95L20 90Z'/>"), false},
  };
  for (const auto& [content, isTold] : cases) {
    EXPECT_EQ(ReadSvg(Sheet(content)).leftOut,
              isTold ? "Not everything is shown as in the file: overlaps in faded groups." : "")
        << content;
  }
}

TEST(SvgTest, NamesFontsThatMayDiffer) {
  const struct {
    std::string family, letters, note;
  } cases[] = {
      {"dejavu serif, serif", "A", ""},
      {"Lost Grotesque, DejaVu Serif", "A",
       "the font \"Lost Grotesque\" (shown in \"DejaVu Serif\")."},
      {"sans-serif", "A", ""},
      {"DejaVu Serif' font-weight='600", "A", ""},  // bold is its nearest face
      {"DejaVu Serif' font-weight='300", "A", ""},
      {"DejaVu Serif", "\u4E2D", "letters that the font \"DejaVu Serif\" lacks."},
      {"DejaVu Serif", "A\u3000\U000E0101\U000E0020", ""},  // a blank, a mark and an unseen sign
  };
  for (const auto& [family, letters, note] : cases) {
    const std::string told =
        ReadSvg(Sheet("<text font-family='" + family + "'>" + letters + "</text>")).leftOut;
    EXPECT_EQ(told, note.empty() ? "" : "Not everything is shown as in the file: " + note);
  }
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 100, 100, 0}));
  ActiveDocument().ActiveLayer().CreateText(0, 0, "1", "Arial", 12);  // as the tools number parts
  EXPECT_EQ(ReadSvg(WriteSvg(OpenDrawing())).leftOut, "");
}

// Curves fill even-odd, but the letters of a script run over one another. Inkscape lays out the
// lines anew by their height.
TEST(SvgTest, SavesHowATextFillsAndHowHighItsLinesAre) {
  ReplaceDrawing(std::make_unique<Drawing>());
  ActiveDocument().ActiveLayer().CreateText(0, 0, "Elfe\rElfe");
  const std::string file = WriteSvg(OpenDrawing());
  const std::string text = file.substr(file.find("<text"));
  EXPECT_NE(text.find("fill-rule=\"nonzero\""), text.npos);
  EXPECT_NE(text.find("line-height:1.2"), text.npos);
}

// Other programs would choose another font, in which a name may not fit its plate.
TEST(SvgTest, ANewTextNamesTheFontInWhichItIsShown) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  for (const IVGShape& shape :
       {layer.CreateText(0, 0, "Name"), layer.CreateParagraphText({0, 20, 90, 0}, "Name")}) {
    TextSource text = std::get<TextSource>(*OpenDrawing().State(shape.Id()).source);
    EXPECT_NE(text.font, "");
    const TRectDbl box = BoxOf(TextOutline(text));
    text.font.clear();
    EXPECT_EQ(BoxOf(TextOutline(text)), box);
  }
}

// Inkscape writes some, and opens its file again.
TEST(SvgTest, PassesOverCharactersThatXmlForbids) {
  const auto textIn = [](const std::string& file) {
    return std::get<TextSource>(*FirstShape(*ReadSvg(file).drawing).source).text;
  };
  const std::pair<std::string, std::string> cases[] = {
      {"A\x01\x1FZ", "AZ"},
      {"A&#3;&#x1f;B&#65;", "ABA"},
      {"A\uFFFE\uFFFF\xED\xA0\xBDZ&#xFFFF;&#55357;", "AZ"},
      {"\u2022\x02 \u20AC\tB", "\u2022 \u20AC B"},
  };
  for (const auto& [written, read] : cases) {
    EXPECT_EQ(textIn(Sheet("<text aria-label='" + written + "'>" + written + "</text>")), read);
  }
  const std::string latin = "<?xml version='1.0' encoding='ISO-8859-1'?>";
  EXPECT_EQ(textIn(latin + Sheet("<text>\x03\xED\xB3\xBF</text>")), "\u00ED\u00B3\u00BF");
  EXPECT_THROW(ReadSvg(Sheet("<text>\x03 & </text>")), HostError);
}

TEST(SvgTest, TellsInOneSentenceWhatItLeavesOut) {
  Check({
      {Sheet("<linearGradient id='a'><stop stop-color='#ff0000'/><stop style='stop-color:#0000ff'/>"
             "</linearGradient><linearGradient id='b' xlink:href='#a'/>"
             "<clipPath id='q'><path d='M0 0h5v5'/></clipPath>"
             "<path fill='url(#b)' stroke='red' clip-path='url(#q)' d='M0 0h9v9' "
             "filter='url(#f)'/>"),
       "curve #7f007f line #ff0000 1 M 0 100 L 9 100 L 9 91\n", "filters, gradients and clips."},
      {Sheet("<text y='50' font-size='10' font-stretch='condensed' font-weight='300'>x</text>"),
       "text #000000 M 0 57 L 6 57 L 6 50 L 0 50 Z\n"},
      {Sheet("<linearGradient id='a'><stop stop-color='red'/><stop "
             "stop-opacity='0'/></linearGradient>"
             "<path fill='url(#a)' d='M0 0h9v9'/><g opacity='.5'><path fill='rgba(0,0,255,.5)' "
             "d='M0 0h9v9'/></g>"),
       "curve clear50 #ff0000 M 0 100 L 9 100 L 9 91 Z\n"
       "group\ncurve clear75 #0000ff M 0 100 L 9 100 L 9 91 Z\n",
       "gradients."},
      // Nothing that lies outside the document is looked at.
      {"<!DOCTYPE svg [<!ENTITY e SYSTEM 'file:///etc/hostname'>]>" +
           Sheet("<image width='5' height='5' href='file:///etc/hostname'/>"
                 "<use href='other.svg#a'/><text y='50' font-size='10'>&e;x</text>"),
       "text #000000 M 0 57 L 6 57 L 6 50 L 0 50 Z\n",
       "pictures in other files that are missing or of unknown kinds and parts of other files."},
      {Sheet("<g id='r'><use href='#r'/><line x2='1'/></g><path d='M0 0L1e30 0'/>"
             "<path d='M0 0L1e999 0'/><path transform='scale(0)' d='M0 0L1 0'/>"),
       "group 'r'\ncurve M 0 100 L 1 100\n",
       "parts that hold themselves and shapes that lie too far away."},
  });
}

}  // namespace
