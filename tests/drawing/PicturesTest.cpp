#include "drawing/Pictures.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QImage>
#include <QtEndian>
#include <algorithm>

#include "ScratchFolder.h"
#include "drawing/Drawing.h"
#include "drawing/files/Files.h"
#include "drawing/files/svg/LinkedPicture.h"

namespace {

std::string Packed(const QImage& image, const char* format) {
  QByteArray bytes;
  QBuffer buffer(&bytes);
  image.save(&buffer, format);
  return bytes.toStdString();
}

std::string SmallPhoto(const char* format) {
  QImage image(4, 2, QImage::Format_RGB32);
  image.fill(Qt::red);
  return Packed(image, format);
}

TEST(PicturesTest, PhotosThatADrawingNamesComeAlong) {
  const ScratchFolder scratch;
  const std::string photo = SmallPhoto("jpeg"), png = SmallPhoto("png");
  ScratchFolder::Write("C:/Zelk/job/summer é.jpg", photo);
  ScratchFolder::Write("C:/Zelk/job/50%.png", png);
  std::string vast = photo;  // More pixels than most computers hold
  vast.replace(vast.find("\xFF\xC0") + 5, 4, "\xFF\xDC\xFF\xDC");
  ScratchFolder::Write("C:/Zelk/job/vast.jpg", vast);
  ScratchFolder::Write("C:/Zelk/far/away.jpg", photo);
  ScratchFolder::Write("C:/Zelk/job/cut.jpg", photo.substr(0, photo.size() / 2));
  ScratchFolder::Write("C:/Zelk/job/secret.png", png.substr(0, 40) + "secret of a FRIEND");
  ScratchFolder::Write("C:/Zelk/job/secret.bmp", "BMW " + std::string(200, '7'));
  const std::filesystem::path folder = ProductPath("C:/Zelk/job");
  const std::string far = ProductPath("C:/Zelk/far/away.jpg").string();
  const std::tuple<std::string, std::string, std::string> cases[] = {
      {"summer%20%C3%A9.jpg", "", photo},
      {"50%.png", "", png},
      {"vast.jpg", "", vast},
      {"../far/away.jpg", "", photo},
      {"file://" + far, "", photo},
      {"gone.jpg", far, photo},
      {"file:///D:/Ann's%20jobs/summer%20%C3%A9.jpg", "", photo},
      {"", "D:\\Ann's jobs\\summer é.jpg", photo},
      {"\\\\server\\jobs\\summer é.jpg", "", photo},
      {"https://example.org/summer%20%C3%A9.jpg", "", ""},
      {"//example.org/summer%20%C3%A9.jpg", "", ""},
      {"gone.jpg", "", ""},
      {"cut.jpg", "", ""},
      {"secret.png", "", ""},
      {"secret.bmp", "", ""},
      {"/dev/zero", "", ""}};
  for (const auto& [link, note, bytes] : cases) {
    const ReadDrawing read = ReadSvg("<svg><image width='9' height='9' href=\"" + link +
                                         "\" sodipodi:absref=\"" + note + "\"/></svg>",
                                     folder);
    const std::vector<ShapeId> shapes = read.drawing->Children(read.drawing->ActiveLayer());
    ASSERT_EQ(shapes.size(), bytes.empty() ? 0 : 1) << link;
    EXPECT_EQ(read.leftOut.empty(), !bytes.empty()) << link;
    if (bytes.empty()) continue;
    EXPECT_EQ(std::get<PictureSource>(*read.drawing->State(shapes[0]).source).bytes, bytes) << link;
  }
}

TEST(PicturesTest, PhotosThatNameOneFileShareIt) {
  const ScratchFolder scratch;
  ScratchFolder::Write("C:/Zelk/a.png", SmallPhoto("png"));
  const ReadDrawing read = ReadSvg(
      "<svg width='100mm' height='100mm' viewBox='0 0 100 100'><image width='40' height='20' "
      "href='a.png'/><image x='50' y='50' width='20' height='10' href='a.png'/></svg>",
      ProductPath("C:/Zelk"));
  const Drawing& drawing = *read.drawing;
  const std::vector<ShapeId> shapes = drawing.Children(drawing.ActiveLayer());
  ASSERT_EQ(shapes.size(), 2);
  EXPECT_EQ(drawing.State(shapes[0]).source, drawing.State(shapes[1]).source);
  EXPECT_NEAR(drawing.BoxOf(shapes[0]).Width(), 40, 1e-9);
  EXPECT_NEAR(drawing.BoxOf(shapes[1]).Width(), 20, 1e-9);
  EXPECT_NEAR(drawing.BoxOf(shapes[1]).Top, 50, 1e-9);
}

// Else the saved drawing would be too large to be opened.
TEST(PicturesTest, LinkedPhotosHaveOnlySoMuchRoom) {
  const ScratchFolder scratch;
  const std::string png = SmallPhoto("png");
  ScratchFolder::Write("C:/Zelk/a.png", png);
  const std::filesystem::path file = ProductPath("C:/Zelk/a.png");
  std::uintmax_t room = 2 * png.size() - 1;
  EXPECT_EQ(ReadLinkedPicture(file, room), png);
  EXPECT_EQ(ReadLinkedPicture(file, room), "");
}

TEST(PicturesTest, LargePhotosArePaintedFromASmallerCopy) {
  QImage large(8001, 8001, QImage::Format_Grayscale8);
  large.fill(Qt::black);
  for (int y = 0; y < 4000; ++y) std::fill_n(large.scanLine(y), 4000, uchar{255});
  const auto file = std::make_shared<const std::string>(Packed(large, "jpeg"));
  const QImage painted = UnpackedPicture(file);
  EXPECT_EQ(painted.size(), QSize(4001, 4001));
  EXPECT_GT(qRed(painted.pixel(1990, 1990)), 250);
  EXPECT_LT(qRed(painted.pixel(2010, 1990)), 5);
  EXPECT_EQ(UnpackedPicture(file, 3).size(), QSize(1001, 1001));
  QImage wall(11811, 7875, QImage::Format_Grayscale8);
  wall.fill(Qt::black);
  const auto wide = std::make_shared<const std::string>(Packed(wall, "jpeg"));
  EXPECT_EQ(UnpackedPicture(wide).size(), QSize(5906, 3938));
}

TEST(PicturesTest, WhatNoMemoryHoldsStaysAsItCame) {
  constexpr char kMillionPixelsSquare[] =
      "\x00\x0F\x42\x40\x00\x0F\x42\x40\x08\x02\x00\x00\x00\xD3\x0F\xAF\x2A";
  std::string png = SmallPhoto("png");
  png.replace(16, sizeof kMillionPixelsSquare - 1, kMillionPixelsSquare,
              sizeof kMillionPixelsSquare - 1);
  const std::string link = QByteArray::fromStdString(png).toBase64().toStdString();
  const ReadDrawing read =
      ReadSvg("<svg><image width='9' height='9' href='data:image/png;base64," + link + "'/></svg>");
  EXPECT_NE(read.leftOut.find("memory"), std::string::npos);
  EXPECT_NE(WriteSvg(*read.drawing).find(link), std::string::npos);
  EXPECT_THROW(WritePng(*read.drawing, read.drawing->ActivePage(), 1), HostError);
}

TEST(PicturesTest, AnAbsurdSizeIsNoPicture) {
  const auto isPicture = [](qint32 side) {
    constexpr int kWidth = 18, kHeight = 22;  // in the header
    std::string bmp = SmallPhoto("bmp");
    qToLittleEndian(side, &bmp[kWidth]);
    qToLittleEndian(side, &bmp[kHeight]);
    return SizeOfPicture(bmp).has_value();
  };
  EXPECT_TRUE(isPicture(9000));
  EXPECT_FALSE(isPicture(2'000'000));
}

}  // namespace
