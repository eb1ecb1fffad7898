#include "drawing/files/Files.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QImage>
#include <random>

#include "ScratchFolder.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "bridge/Cmx.h"
#include "curves/CurveText.h"
#include "drawing/DrawingText.h"
#include "drawing/binding/HostTest.h"
#include "host/IVGDocument.h"

namespace {

// A red square with a hole, a curve without fill in a group, and a blue ellipse in front.
void MakeDrawing() {
  ReplaceDrawing(std::make_unique<Drawing>(TRectDbl{0, 80, 100, 0}));
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const auto add = [&](const char* path) {
    return layer.CreateCurve(IVGCurve::Create(CurveOf(path)));
  };
  const IVGShape square =
      add("M 10 10 L 10 60 L 60 60 L 60 10 Z M 20 20 L 30 20 L 30 30 L 20 30 Z");
  square.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  square.Outline().SetWidth(0.5);
  const IVGShape curve = add("M 0 0 C 0 20 30 20.5 30 0");
  curve.Outline().SetColor(IVGColor::Rgb(0, 128, 0));
  IVGShapeRange({curve}).Group();
  const IVGShape ellipse = layer.CreateEllipse(70, 50, 20, 10);
  ellipse.Fill().SetColor(IVGColor::Rgb(0, 0, 255));
  ellipse.Outline().Remove();
}

// Back to front: fill, outline, width and points in 1/100 mm.
std::string Outlines(const Drawing& drawing) {
  std::string text;
  for (const ShapeId page : drawing.Children(drawing.Root())) {
    for (const ShapeId layer : drawing.Children(page)) {
      std::vector<ShapeId> shapes = drawing.WithMembers(layer);
      std::reverse(shapes.begin(), shapes.end());
      for (const ShapeId id : shapes) {
        const ObjectState& state = drawing.State(id);
        if (!state.curve) continue;
        text += state.fill.type == VGFillType::None ? "none" : state.fill.color.Hex();
        text += state.outline.type == VGOutlineType::None
                    ? " none"
                    : " " + state.outline.color.Hex() + " " +
                          std::to_string(std::lround(state.outline.width * 100));
        for (const CurvePath& path : state.curve->paths) {
          text += path.closed ? " closed" : " open";
          for (const CurveNode& node : path.nodes) {
            for (const TNodeSimple point : {node.in, node.position, node.out}) {
              text += " " + std::to_string(std::lround(point.X * 100)) + "," +
                      std::to_string(std::lround(point.Y * 100));
            }
          }
        }
        text += "\n";
      }
    }
  }
  return text;
}

TEST(FilesTest, CmxComesBackThroughTheLibraryThatOthersUse) {
  MakeDrawing();
  const Drawing& drawing = OpenDrawing();
  const ReadDrawing read =
      ReadCorelFile(WriteCmx(drawing, drawing.Children(drawing.ActiveLayer())));
  EXPECT_EQ(Outlines(*read.drawing), Outlines(drawing));
  EXPECT_EQ(read.drawing->State(read.drawing->ActivePage()).page.Width(), 100);
}

TEST(FilesTest, AFilledPathOfACorelFileIsAnArea) {
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const IVGShape open = layer.CreateCurve(IVGCurve::Create(CurveOf("M 0 0 L 9 0 L 9 9")));
  open.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  open.Outline().Remove();
  ReplaceDrawing(ReadCorelFile(WriteCmx(OpenDrawing(), {{open.Id()}})).drawing);
  const IVGShape read = ActiveDocument().ActiveLayer().Shapes().Shape(1);
  EXPECT_TRUE(read.Curve().Data()->paths[0].closed);
}

// "fill/outline/width:" and the kinds of the points, back to front.
std::string CurvesIn(const std::string& cmx) {
  std::string text;
  WalkCmx(cmx, [&](const CmxCurve& curve) {
    text += std::to_string(curve.fill) + "/" + std::to_string(curve.outline) + "/" +
            std::to_string(std::lround(curve.width * 100)) + ":";
    for (const std::uint8_t kind : curve.kinds) text += "MLCH"[kind >> 6];
    text += " " + std::to_string(std::lround(curve.points[0].X)) + "\n";
  });
  return text;
}

TEST(FilesTest, TheSelectionIsHandedOverAsCurvesFromBackToFront) {
  const ScratchFolder folder;
  MakeDrawing();
  const IVGShapeRange all = ActiveDocument().ActiveLayer().Shapes();
  all.Select();
  const std::filesystem::path file = ProductPath("C:\\Zelk\\temp\\temp.cmx");
  ActiveDocument().ExportSelection(file, VGFilter::Cmx);
  EXPECT_EQ(CurvesIn(ScratchFolder::Read("C:\\Zelk\\temp\\temp.cmx")),
            "255/0/50:MLLLLMLLLL 100000\n-1/32768/20:MHHC 0\n");

  HostTest::Fail("ExportSelection");
  EXPECT_THROW(ActiveDocument().ExportSelection(file, VGFilter::Cmx), HostError);
}

// A command holds 7281 points at most.
TEST(FilesTest, LargeCurvesStayOneShapeThroughCmx) {
  const struct {
    int paths, nodes;
  } cases[] = {{1, 7281}, {1, 7282}, {5, 3000}, {2501, 5}, {2, 40'000}};
  for (const auto& [paths, nodes] : cases) {
    for (const bool curved : {false, true}) {
      ReplaceDrawing(std::make_unique<Drawing>());
      CurveData curve;
      std::string kinds;
      for (int path = 0; path < paths; ++path) {
        AddSubPath(curve, {0, static_cast<double>(path)});
        kinds += 'M';
        for (int i = 1; i < nodes; ++i) {
          const TNodeSimple end{i * 0.01, i % 2 + path * 1.0};
          curved ? AppendCurve(curve, path, end, end, end) : AppendLine(curve, path, end);
          kinds += curved ? "HHC" : "L";
        }
      }
      const IVGLayer layer = ActiveDocument().ActiveLayer();
      layer.CreateCurve(IVGCurve::Create(std::move(curve))).Outline().Remove();
      layer.CreateLine(1, 0, 2, 0).Outline().Remove();
      const std::string file = WriteCmx(OpenDrawing(), OpenDrawing().Children(layer.Id()));
      EXPECT_TRUE(CurvesIn(file) == "-1/-1/0:" + kinds + " 0\n-1/-1/0:ML 10000\n")
          << paths << " paths of " << nodes;
    }
  }
}

// The disc's rim alone needs two commands. An invisible shape lies behind it, and a line in front.
TEST(FilesTest, ALargeShapeOfASavedCmxFileOpensAsOneWithItsHoles) {
  constexpr int kRim = 8000, kHoles = 2000;
  CurveData disc;
  AddSubPath(disc, {900, 0});
  for (int i = 1; i < kRim; ++i) AppendLine(disc, 0, RotatePoint({}, {900, 0}, 6.28 * i / kRim));
  SetClosed(disc, 0, true);
  for (int i = 0; i < kHoles; ++i) {
    const TNodeSimple corner{i % 50 * 10.0, i / 50 * 10.0};
    const int hole = AddSubPath(disc, corner);
    AppendLine(disc, hole, corner + TNodeSimple{5, 0});
    AppendLine(disc, hole, corner + TNodeSimple{0, 5});
    SetClosed(disc, hole, true);
  }
  ReplaceDrawing(std::make_unique<Drawing>());
  const IVGLayer layer = ActiveDocument().ActiveLayer();
  const IVGShape behind = layer.CreateLine(1, 0, 2, 0);
  behind.Outline().Remove();
  const IVGShape large = layer.CreateCurve(IVGCurve::Create(std::move(disc)));
  large.Fill().SetColor(IVGColor::Rgb(255, 0, 0));
  const std::vector<ShapeId> all{behind.Id(), large.Id(), layer.CreateLine(3, 0, 4, 0).Id()};

  ReplaceDrawing(ReadCorelFile(WriteCmx(OpenDrawing(), all)).drawing);
  const IVGShapeRange opened = ActiveDocument().ActiveLayer().Shapes();
  ASSERT_EQ(opened.Count(), 3);
  const CurveRef curve = opened.Shape(2).Curve().Data();
  ASSERT_EQ(std::ssize(curve->paths), kHoles + 1);
  EXPECT_EQ(curve->paths[0].SegmentCount(), kRim);
  EXPECT_TRUE(std::ranges::all_of(curve->paths, &CurvePath::closed));
}

TEST(FilesTest, PngShowsThePage) {
  MakeDrawing();
  QImage halves(2, 2, QImage::Format_RGB32);
  halves.fill(Qt::green);
  halves.setPixel(0, 0, 0xFF00FFFF);
  QByteArray png;
  QBuffer buffer(&png);
  halves.save(&buffer, "png");
  const ReadDrawing picture = ReadSvg(
      "<svg width='10mm' height='10mm' viewBox='0 0 10 10'><image width='10' height='10' "
      "href='data:image/png;base64," +
      png.toBase64().toStdString() + "'/></svg>");
  const auto colors = [](const Drawing& drawing, std::vector<TNodeSimple> points) {
    QImage image;
    image.loadFromData(QByteArray::fromStdString(WritePng(drawing, drawing.ActivePage(), 10)));
    std::string text;
    for (const TNodeSimple point : points) {
      const QPoint pixel(static_cast<int>(point.X * 10),
                         image.height() - 1 - static_cast<int>(point.Y * 10));
      text += image.pixelColor(pixel).name().toStdString() + " ";
    }
    return text;
  };
  EXPECT_EQ(colors(OpenDrawing(), {{15, 50}, {25, 25}, {10.1, 40}, {70, 50}, {95, 75}}),
            "#ff0000 #ffffff #000000 #0000ff #ffffff ");
  EXPECT_EQ(colors(*picture.drawing, {{1, 9}, {9, 9}, {1, 1}}), "#00ffff #00ff00 #00ff00 ");
}

// A picture of few colours is packed with a palette.
TEST(FilesTest, PngKeepsFewAndManyColors) {
  for (const int squares : {0, 255, 256, 400}) {
    std::string svg = "<svg width='20mm' height='20mm' viewBox='0 0 20 20'>";
    for (int i = 0; i < squares; ++i) {
      svg += "<rect width='1' height='1' x='" + std::to_string(i % 20) + "' y='" +
             std::to_string(i / 20) + "' fill='rgb(" + std::to_string(i % 20 * 9) + "," +
             std::to_string(i / 20 * 9) + ",7)'/>";
    }
    const ReadDrawing read = ReadSvg(svg + "</svg>");
    const ShapeId page = read.drawing->ActivePage();
    const auto painted = [&](const char* format) {
      const TRectDbl box{0, 20, 20, 0};
      return QImage::fromData(QByteArray::fromStdString(
                                  WritePicture(*read.drawing, {&page, 1}, box, 40, 40, format)))
          .convertToFormat(QImage::Format_RGB32);
    };
    EXPECT_EQ(painted("png"), painted("bmp")) << squares;
  }
}

std::string Repeated(std::string_view text, int times) {
  std::string all;
  for (int i = 0; i < times; ++i) all += text;
  return all;
}

// Long outlines are painted in pieces, and those that reach far out are cropped first.
TEST(FilesTest, LongCurvesLookLikeShortOnes) {
  const auto picture = [](const std::string& before, const std::string& after) {
    const ReadDrawing read = ReadSvg(
        "<svg width='100mm' height='100mm' viewBox='0 0 100 100'><path fill='red' "
        "fill-rule='evenodd' stroke='blue' stroke-width='6' "
        "stroke-linecap='square' d='" +
        before + "M20 50l5-20 5 20 5-20 5 20 5-20 5 20 5-20 5 20 5-20 5 20C90 90 50 90 30 80" +
        after + "'/></svg>");
    return QImage::fromData(
        QByteArray::fromStdString(WritePng(*read.drawing, read.drawing->ActivePage(), 2)));
  };
  const std::string inSight = "M80 10H130V20H80Z",
                    farOut = "M80 10H9000C175000 0 175000 90000 9000 20H80Z";
  constexpr int kEdge = 128;  // where pieces overlap, a pixel on the edge gets up to half more ink
  const QImage plain = picture("", inSight);
  for (const QImage& other :
       {picture(Repeated("M0 120h9v9h-9z", 50), inSight), picture("", farOut)}) {
    int differing = 0;
    for (int y = 0; y < plain.height(); ++y) {
      for (int x = 0; x < plain.width(); ++x) {
        differing += std::abs(qBlue(plain.pixel(x, y)) - qBlue(other.pixel(x, y))) > kEdge ||
                     std::abs(qRed(plain.pixel(x, y)) - qRed(other.pixel(x, y))) > kEdge;
      }
    }
    EXPECT_EQ(differing, 0);
  }
}

std::filesystem::path FileWith(const std::string& bytes) {
  const std::filesystem::path file = ProductPath("C:\\Zelk\\drawing");
  WriteFileSafely(file, bytes);
  return file;
}

// Empty when the file opens.
std::string ErrorOf(const std::string& bytes) {
  try {
    const ReadDrawing read = ReadDrawingBytes(ReadFileToOpen(FileWith(bytes)));
    return read.drawing ? "" : "no drawing";
  } catch (const HostError& error) {
    return error.what();
  }
}

TEST(FilesTest, TheContentTellsTheFormat) {
  const ScratchFolder folder;
  MakeDrawing();
  const Drawing& drawing = OpenDrawing();
  EXPECT_EQ(ErrorOf(WriteSvg(drawing)), "");
  EXPECT_EQ(ErrorOf("\xEF\xBB\xBF <svg/>"), "");
  EXPECT_EQ(ErrorOf(std::string("\xFF\xFE<\0s\0v\0g\0/\0>\0", 14)), "");
  EXPECT_EQ(ErrorOf(WriteCmx(drawing, drawing.Children(drawing.ActiveLayer()))), "");
  EXPECT_TRUE(ErrorOf("%PDF-1.4").starts_with("Only SVG and CorelDRAW files open here"));
  EXPECT_TRUE(ErrorOf("PK\x03\x04 content/").starts_with("The file is damaged"));
  EXPECT_EQ(ErrorOf("<html/>"), "This file holds no drawing.");
  EXPECT_EQ(ErrorOf("<!-- <svg> --><html lang=en><br></html>"), "This file holds no drawing.");
  EXPECT_TRUE(ErrorOf("<!-- <html> --><svg><br></svg>").starts_with("The file is damaged"));
  EXPECT_EQ(ErrorOf(""), "The file is empty.");
  EXPECT_THROW(ReadFileToOpen("/dev/zero"), HostError);
}

TEST(FilesTest, HostileFilesEndInOneSentence) {
  const ScratchFolder folder;
  const auto entities = [](const std::string& kind, const std::string& mark,
                           const std::string& innermost) {
    std::string text = "<!DOCTYPE svg [<!ENTITY " + kind + "a0 '" + innermost + "'>";
    for (int i = 1; i < 30; ++i) {
      text += "<!ENTITY " + kind + "a" + std::to_string(i) + " '" +
              Repeated(mark + "a" + std::to_string(i - 1) + ";", 10) + "'>";
    }
    return text;
  };
  const auto copies = [](const std::string& innermost) {
    std::string text = "<svg><defs><g id='g0'>" + innermost + "</g>";
    for (int i = 1; i < 30; ++i) {
      text += "<g id='g" + std::to_string(i) + "'>" +
              Repeated("<use href='#g" + std::to_string(i - 1) + "'/>", 10) + "</g>";
    }
    return text + "</defs><use href='#g29'/></svg>";
  };
  const auto saved = [](std::string content) {  // as if this program had written it
    std::string text = WriteSvg(Drawing());
    return text.replace(text.rfind("</svg>"), 6, content.substr(content.find('>') + 1));
  };
  const std::string cases[] = {
      saved(copies("<path d='M0 0L1 1'/>")),
      saved(copies("<text>Hahaha</text>")),
      saved("<svg><text>" + std::string(MemoryOfMachine() / 10'000, 'x') + "</text></svg>"),
      entities("", "&", "hahahahaha") + "]><svg><text>&a29;</text></svg>",
      entities("", "&", "") + "]><svg><text>&a29;</text></svg>",
      entities("% ", "&#37;", "") + "%a29;]><svg/>",
      "<!DOCTYPE svg [<!ENTITY a '" + std::string(900, 'x') + "'>]><svg><text>" +
          Repeated("&a;", 100'000) + "</text></svg>",
      "<!DOCTYPE svg [<!ENTITY a '" + std::string(900, 'x') + "'>]><svg>" +
          Repeated("<text>&a;</text>", 10'000) + "</svg>",
      copies("<path d='M0 0L1 1'/>"),
      copies("<path d='" + Repeated("M0.00000 0.00000", 10'000) + "'/>"),
      copies("<path d='M0 0L1 1' id='" + std::string(100'000, 'x') + "'/>"),
      copies(Repeated("<desc/>", 10'000)),
      copies("<text>" + std::string(40'000, ' ') + "</text>"),
      Repeated("<g>", 100'000),
      "<svg>" + Repeated("<g>", 5000) + Repeated("</g>", 5000) + "</svg>",
      "<svg><path d='M0 0",
  };
  for (const std::string& bytes : cases) {
    const std::string error = ErrorOf(bytes);
    EXPECT_TRUE(error.ends_with('.') && error.find('.') + 1 == error.size())
        << error << bytes.substr(0, 100);
  }
}

TEST(FilesTest, ManyTextsOfOtherProgramsAreNoCopies) {
  HostTest::FixedFont(true);
  const std::string texts = Repeated("<text>" + std::string(1000, 'x') + "</text>", 400);
  const std::string hidden = "<g display='none'>" + Repeated(texts, 5) + "</g>";
  EXPECT_EQ(ReadSvg("<svg>" + texts + hidden + "</svg>").leftOut, "");
  HostTest::FixedFont(false);
}

// Such long texts of other programs are left out: most of them would only fill the memory.
TEST(FilesTest, ASavedDrawingOpensHoweverMuchTextItHolds) {
  HostTest::FixedFont(true);
  ReplaceDrawing(std::make_unique<Drawing>());
  const std::string line(1000, 'x');
  std::string text = line;
  for (int i = 1; i < 60; ++i) text += '\r' + line;
  for (int i = 0; i < 6; ++i) ActiveDocument().ActiveLayer().CreateText(0, i, text);
  const ReadDrawing read = ReadSvg(WriteSvg(OpenDrawing()));
  EXPECT_EQ(read.leftOut, "");
  EXPECT_EQ(Difference(*read.drawing, OpenDrawing()), "");
  HostTest::FixedFont(false);
}

std::string Damaged(std::string bytes, std::mt19937& random) {
  for (int left = 1 + static_cast<int>(random() % 4); left > 0; --left) {
    const std::size_t at = random() % bytes.size();
    switch (random() % 4) {
      case 0:
        bytes[at] = static_cast<char>(random());
        break;
      case 1:
        bytes.replace(at, 4, "\xFF\xFF\xFF\x7F");
        break;
      case 2:
        bytes.insert(at, "9e99");
        break;
      case 3:
        if (random() % 4 == 0) bytes.resize(at + 1);
        break;
    }
  }
  return bytes;
}

// Whatever happens to a file, it opens or is refused.
TEST(FilesTest, DamagedFilesDoNoHarm) {
  MakeDrawing();
  const Drawing& drawing = OpenDrawing();
  ActiveDocument().ActiveLayer().CreateText(10, 10, "Text", "DejaVu Sans", 10);
  const std::string svg = WriteSvg(drawing);
  const std::string cmx = WriteCmx(drawing, drawing.Children(drawing.ActiveLayer()));
  std::mt19937 random(1);
  int opened = 0, refused = 0;
  const auto open = [&](auto read, const std::string& bytes) {
    try {
      read(bytes);
      ++opened;
    } catch (const HostError&) {
      ++refused;
    }
  };
  const auto readSvg = [](const std::string& file) { return ReadSvg(file); };
  for (int i = 0; i < 3000; ++i) open(readSvg, Damaged(svg, random));
  for (int i = 0; i < 100; ++i) open(ReadCorelFile, Damaged(cmx, random));
  for (std::size_t i = 0; i < svg.size(); ++i) open(readSvg, svg.substr(0, i));
  EXPECT_GT(opened, 500);
  EXPECT_GT(refused, 500);
}

}  // namespace
