// Small CorelDRAW files, each with what the library that reads them misunderstands.
#include <gtest/gtest.h>

#include <QByteArray>
#include <bit>
#include <cmath>
#include <random>

#include "curves/CurveMeasure.h"
#include "drawing/binding/HostTest.h"
#include "drawing/files/Files.h"

namespace {

std::string InBytes(std::initializer_list<std::int64_t> numbers, std::size_t size = 4) {
  std::string bytes;
  for (std::int64_t number : numbers) {
    for (std::size_t i = 0; i < size; ++i, number >>= 8) bytes += static_cast<char>(number);
  }
  return bytes;
}

std::string CdrRecord(const std::string& name, const std::string& content) {
  return name + InBytes({std::ssize(content)}) + content;
}

std::string CdrList(const std::string& kind, const std::string& records) {
  return CdrRecord("LIST", kind + records);
}

std::string ZipOf(const std::vector<std::pair<std::string, std::string>>& parts) {
  std::string zip, directory;
  for (const auto& [name, content] : parts) {
    const std::string entry =  // stored as it is
        InBytes({20, 0, 0, 0, 0}, 2) + InBytes({0, std::ssize(content), std::ssize(content)}) +
        InBytes({std::ssize(name), 0}, 2);
    directory += "PK\1\2" + InBytes({20}, 2) + entry + InBytes({0, 0, 0}, 2) +
                 InBytes({0, std::ssize(zip)}) + name;
    zip += "PK\3\4" + entry + name + content;
  }
  const auto count = std::ssize(parts);
  return zip + directory + "PK\5\6" + InBytes({0, 0, count, count}, 2) +
         InBytes({std::ssize(directory), std::ssize(zip)}) + InBytes({0}, 2);
}

constexpr int kMillimetre = 10'000;  // in the numbers of the file
constexpr int kOfCurve = 3, kOfPicture = 5, kOfText = 4;
constexpr int kLine = 0x0A, kFill = 0x14, kPlace = 0x1E;  // what an object has

std::string CdrObject(int kind, const std::vector<std::pair<int, std::string>>& parts) {
  const std::int64_t count = std::ssize(parts), head = 20;
  std::string places, kinds, contents;
  for (const auto& [part, content] : parts) {
    places += InBytes({head + 8 * count + std::ssize(contents)});
    kinds = InBytes({part}) + kinds;
    contents += content;
  }
  const std::int64_t size = head + 8 * count + std::ssize(contents);
  return CdrRecord(
      "loda", InBytes({size, count, head, head + 4 * count, kind}) + places + kinds + contents);
}

// The points of a path in millimetres.
std::string CdrPath(std::initializer_list<std::pair<int, int>> points, bool isClosed) {
  std::string bytes = InBytes({std::ssize(points), 0}, 2), kinds(points.size(), '\x40');
  for (const auto& [x, y] : points) bytes += InBytes({x * kMillimetre, y * kMillimetre});
  kinds.front() = 0;
  if (isClosed) kinds.back() |= 8;
  return bytes + kinds;
}

const std::string kSquare = CdrPath({{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 0}}, true);

// Fill 1 is red.
std::string FillRecord(const std::string& before = {}) {
  const std::string color = InBytes({5, 5, 0, 0}, 2) + InBytes({0xFF0000});
  const std::string fill = InBytes({1}, 2) + std::string(13, '\0') + color;
  return InBytes({1}) + before + InBytes({1300, std::ssize(fill)}) + fill;
}

// Line 1 is black and 1 mm wide.
std::string LineRecord() {
  const std::string line =
      InBytes({2, 0, 0}, 2) + InBytes({kMillimetre, 100}) + std::string(150, '\0');
  return CdrRecord("outl", InBytes({1, 1, std::ssize(line)}) + line);
}

// Picture 1 has one black pixel, and may have a mask.
std::string OnePixel(int kind, char value) {
  return "RI" + InBytes({79, 0, 78, kind, 0, 1, 1, 0, 8, 1, 1}) + std::string(32, '\0') + value;
}
std::string PictureRecord(const std::string& mask = {}) {
  return CdrRecord("bmp ", InBytes({1}) + std::string(36, '\0') + OnePixel(5, '\0') + mask);
}

// A file with a page of 100 x 80 mm. Its objects are given from front to back.
std::string CdrRecords(int version, const std::string& fill,
                       const std::vector<std::string>& objects) {
  const std::string size = InBytes({100 * kMillimetre, 80 * kMillimetre}),
                    setup = std::string(12, '\0') + size + std::string(8, '\0') + size;
  std::string page = CdrRecord("flgs", InBytes({0}));
  for (const std::string& object : objects) page += CdrList("obj ", CdrList("lgob", object));
  const std::string records =
      CdrRecord("vrsn", InBytes({version}, 2)) +
      CdrList("doc ", CdrRecord("mcfg", setup) + CdrList("filt", CdrRecord("fild", fill)) +
                          CdrList("otlt", LineRecord())) +
      CdrList("page", page);
  const char letter = "0123456789ABCDEFGHIJKLMNOPQ"[version / 100];
  return CdrRecord("RIFF", std::string("CDR") + letter + records);
}

const std::string kOne = InBytes({1});

// Kind, colours and box in millimetres from the middle of the page, back to front.
std::string ShapesIn(const Drawing& drawing) {
  std::string text;
  const ShapeId layer = drawing.Children(drawing.Children(drawing.Root())[0])[0];
  for (const ShapeId id : drawing.Children(layer)) {
    const ObjectState& state = drawing.State(id);
    const TRectDbl box = BoxOf(*state.curve);
    text += state.type == VGShapeType::Curve  ? "curve"
            : state.type == VGShapeType::Text ? "text"
                                              : "picture";
    if (state.fill.type != VGFillType::None) text += " " + state.fill.color.Hex();
    if (state.outline.type != VGOutlineType::None) text += " line";
    for (const double side : {box.Left - 50, box.Bottom - 40, box.Width(), box.Height()}) {
      text += " " + std::to_string(std::lround(side * 10) / 10);
    }
    text += "\n";
  }
  return text;
}

std::string ShapesIn(const std::string& file) { return ShapesIn(*ReadCorelFile(file).drawing); }

// In new files the fill comes after another property, and the records lie in several parts.
std::string NewFile(const std::vector<std::string>& objects) {
  const std::string fill = FillRecord(InBytes({2400, 16, 2, 3, 4, 5}));
  const std::string reference = InBytes({0, std::ssize(fill), 3, 0});
  return ZipOf({{"content/root.dat", CdrRecords(2500, reference, objects)},
                {"content/dataFileList.dat", "data1.dat"},
                {"content/data/data1.dat", "..." + fill}});
}

TEST(CdrTest, FillsOfNewFilesAreShownInClosedPaths) {
  const std::string open = CdrPath({{0, 0}, {20, 0}, {20, 20}, {0, 0}}, false);
  const std::pair<int, std::string> fill{kFill, kOne}, line{kLine, kOne};
  const ReadDrawing read =
      ReadCorelFile(NewFile({CdrObject(kOfCurve, {fill, {kPlace, kSquare}}),
                             CdrObject(kOfCurve, {{kPlace, open}, fill, line})}));
  EXPECT_EQ(ShapesIn(*read.drawing), "curve line 0 0 20 20\ncurve #ff0000 0 0 10 10\n");
  EXPECT_EQ(read.leftOut, "");
}

TEST(CdrTest, OnlyWhatIsSeenIsOpened) {
  const std::string open = CdrPath({{0, 0}, {20, 0}, {20, 20}}, false);
  const std::string meeting = CdrPath({{0, 0}, {20, 0}, {20, 20}, {0, 0}}, false);
  const std::pair<int, std::string> fill{kFill, kOne}, line{kLine, kOne};
  EXPECT_EQ(ShapesIn(CdrRecords(1300, FillRecord(),
                                {CdrObject(kOfCurve, {fill, line, {kPlace, open}}),
                                 CdrObject(kOfCurve, {fill, {kPlace, open}}),
                                 CdrObject(kOfCurve, {fill, {kPlace, meeting}}),
                                 CdrObject(kOfCurve, {line, {kPlace, kSquare}}),
                                 CdrObject(kOfCurve, {{kPlace, kSquare}}),
                                 CdrObject(kOfCurve, {fill, {kPlace, kSquare}})})),
            "curve #ff0000 0 0 10 10\n"
            "curve line 0 0 10 10\n"
            "curve line 0 0 20 20\n");
}

TEST(CdrTest, AFileOfX4WithAGradientIsOpened) {
  const std::string red = InBytes({5, 5, 0, 0}, 2) + InBytes({0xFF0000}) + std::string(12, '\0');
  const std::string fill =
      InBytes({2}, 2) + std::string(48, '\0') + InBytes({2}) + std::string(3, '\0') + red + red;
  const std::string gradient = InBytes({1, 1300, std::ssize(fill)}) + fill;
  const std::string square = CdrObject(kOfCurve, {{kFill, kOne}, {kPlace, kSquare}});
  const ReadDrawing read = ReadCorelFile(CdrRecords(1400, gradient, {square}));
  EXPECT_EQ(ShapesIn(*read.drawing), "curve #ff0000 0 0 10 10\n");
  EXPECT_EQ(read.leftOut, "Not everything is shown as in the file: gradients.");
}

const std::string kPlaceOfPicture = InBytes({0, 0, 10 * kMillimetre, 10 * kMillimetre}) +
                                    std::string(32, '\0') + kOne + std::string(20, '\0');

// The path to which a picture is trimmed comes with it.
TEST(CdrTest, APictureBringsNoFrameOfItsOwn) {
  const std::string triangle = CdrPath({{0, 0}, {10, 0}, {0, 10}, {0, 0}}, true);
  const std::pair<int, std::string> line{kLine, kOne};
  const struct {
    std::vector<std::pair<int, std::string>> parts;
    std::string shapes, leftOut;
  } cases[] = {
      {{{kPlace, kPlaceOfPicture + kSquare}}, "picture 0 0 10 10\n", ""},
      {{line, {kPlace, kPlaceOfPicture + kSquare}},
       "curve line 0 0 10 10\npicture 0 0 10 10\n",
       ""},
      {{{kPlace, kPlaceOfPicture + triangle}},
       "picture 0 0 10 10\n",
       "Not everything is shown as in the file: the trimming of pictures."},
  };
  for (const auto& [parts, shapes, leftOut] : cases) {
    const ReadDrawing read = ReadCorelFile(
        CdrRecords(1300, FillRecord(), {PictureRecord() + CdrObject(kOfPicture, parts)}));
    EXPECT_EQ(ShapesIn(*read.drawing), shapes);
    EXPECT_EQ(read.leftOut, leftOut);
  }
}

// The library reports no fill for a shape that is filled with a picture, and no sides of a body.
TEST(CdrTest, WhatCannotBeShownIsNamed) {
  constexpr int kOfExtrusion = 8;
  const std::string fill = InBytes({1, 1300, 100}) + InBytes({10}, 2) + std::string(98, '\0');
  const ReadDrawing read = ReadCorelFile(CdrRecords(
      1300, fill,
      {PictureRecord() + CdrObject(kOfPicture, {{kPlace, kPlaceOfPicture + kSquare}}),
       CdrObject(kOfCurve, {{kFill, kOne}, {kPlace, kSquare}}), CdrObject(kOfExtrusion, {}),
       CdrList("clpt", CdrList("obj ", CdrObject(kOfCurve, {{kPlace, kSquare}})))}));
  EXPECT_EQ(ShapesIn(*read.drawing), "curve 0 0 10 10\npicture 0 0 10 10\n");
  EXPECT_EQ(read.leftOut,
            "Not everything is shown as in the file: extrusions, patterns and the contents of "
            "PowerClips.");
}

TEST(CdrTest, WhereAPictureIsTransparentItIsWhite) {
  const std::string picture = CdrObject(kOfPicture, {{kPlace, kPlaceOfPicture + kSquare}});
  const ReadDrawing read = ReadCorelFile(NewFile({PictureRecord(OnePixel(0x63, '\0')) + picture}));
  const ShapeId layer = read.drawing->ActiveLayer();
  const ObjectState& state = read.drawing->State(read.drawing->Children(layer)[0]);
  const std::string& bytes = std::get<PictureSource>(*state.source).bytes;
  EXPECT_EQ(bytes.substr(bytes.size() - 4, 3), "\xFF\xFF\xFF");
  EXPECT_EQ(read.leftOut, "Not everything is shown as in the file: transparency.");
}

// The library tells the box of the letters. Here each is 60 mm wide and 70 mm high, at 100 mm.
TEST(CdrTest, ATextStandsWhereItsLettersWere) {
  HostTest::FixedFont(true);
  const std::string style = InBytes({4, 0, 0, 100 * kMillimetre}) + std::string(44, '\0');
  std::string letters;
  for (const char letter : {'A', 'B'}) letters += InBytes({0, letter, 0});
  const std::string text =
      CdrRecord("spnd", kOne) +
      CdrRecord("txsm", std::string(32, '\0') + kOne + kOne + std::string(56, '\0') +
                            InBytes({1, 0, 1}) + style + InBytes({2}) + letters);
  const struct {
    int width, height;
    std::string shapes, leftOut;
  } cases[] = {
      {120, 70, "text #000000 -60 10 120 70\n", ""},
      {70, 120, "text #000000 -85 35 120 70\n",
       "Not everything is shown as in the file: the place, turn and width of texts."},
  };
  for (const auto& [width, height, shapes, leftOut] : cases) {
    const std::string box = InBytes({-60 * kMillimetre, 10 * kMillimetre,
                                     (width - 60) * kMillimetre, (height + 10) * kMillimetre});
    const std::string object = CdrObject(kOfText, {{kPlace, InBytes({0, 0})}});
    const ReadDrawing read =
        ReadCorelFile(CdrRecords(600, InBytes({1, 0}), {text + CdrRecord("bbox", box) + object}));
    EXPECT_EQ(ShapesIn(*read.drawing), shapes);
    EXPECT_EQ(read.leftOut, leftOut);
  }
  HostTest::FixedFont(false);
}

// The boxes of the round corners stay inside, however the rectangle was mirrored.
TEST(CdrTest, TheCornersOfAMirroredRectanglePointInwards) {
  const auto inBytes = [](double number) {
    return InBytes({std::bit_cast<std::int64_t>(number)}, 8);
  };
  for (const double across : {1, -1}) {
    for (const double along : {1, -1}) {
      std::string place = inBytes(254'000) + inBytes(-254'000) + inBytes(across) + inBytes(along) +
                          std::string(8, '\0');
      for (int corner = 0; corner < 4; ++corner) place += inBytes(0.5) + std::string(16, '\0');
      const std::string rectangle = CdrObject(1, {{kLine, kOne}, {kPlace, place}});
      EXPECT_EQ(ShapesIn(CdrRecords(2000, FillRecord(), {rectangle})), "curve line 0 -25 25 25\n");
    }
  }
}

// Since version X6 the styles of a text are written out. The library can't read one with a link.
std::string TextRecord(bool followsPath, bool hasLink) {
  const std::string style = R"({"character": {"latin": {"size": "254000"}}})",
                    path(followsPath ? 64 : 0, '\0'), link = hasLink ? InBytes({1, 'x'}) : "";
  return CdrRecord("spnd", kOne) +
         CdrRecord("txsm", InBytes({-1}) + std::string(37, '\0') + kOne + kOne +
                               std::string(60, '\0') + kOne + kOne + InBytes({0, followsPath}, 1) +
                               path + InBytes({std::ssize(style)}) + style + InBytes({1, 1 << 16}) +
                               InBytes({hasLink, 0}, 1) + link + InBytes({2}) + "{}" +
                               InBytes({2}) + std::string(16, '\0') + InBytes({2}) + "AB" + '\0');
}

TEST(CdrTest, TextsThatAreShownOtherwiseAreNamed) {
  HostTest::FixedFont(true);
  const std::string start = "Not everything is shown as in the file: ";
  const std::string gradient = InBytes({1, 1300, 100}) + InBytes({2}, 2) + std::string(98, '\0');
  const struct {
    bool followsPath, hasLink;
    std::string fill, shapes, leftOut;
  } cases[] = {
      {false, false, FillRecord(), "text #000000 0 0 30 17\n", ""},
      {true, false, FillRecord(), "text #000000 0 0 30 17\n",
       start + "the place, turn and width of texts."},
      {false, true, FillRecord(), "", start + "some texts."},
      {false, false, gradient, "text #000000 0 0 30 17\n", start + "gradients."},
  };
  const std::string box = InBytes({0, 0, 304'800, 177'800, 0});
  for (const auto& [followsPath, hasLink, fill, shapes, leftOut] : cases) {
    const std::string object = CdrObject(kOfText, {{kPlace, InBytes({0, 0})}, {kFill, kOne}});
    const ReadDrawing read = ReadCorelFile(CdrRecords(
        2000, fill, {TextRecord(followsPath, hasLink) + CdrRecord("bbox", box) + object}));
    EXPECT_EQ(ShapesIn(*read.drawing), shapes);
    EXPECT_EQ(read.leftOut, leftOut);
  }
  HostTest::FixedFont(false);
}

// What a packed list says that it becomes need not be true.
std::string PackedList(const std::string& records, std::int64_t size) {
  const auto packed = [](const std::string& bytes) {
    return qCompress(QByteArray::fromStdString(bytes)).mid(4).toStdString();
  };
  const std::string content = packed(records), lengths = packed({});
  return CdrList("cmpr", InBytes({std::ssize(content), size, std::ssize(lengths), 0}) + "CPng" +
                             InBytes({1, 4}, 2) + content + lengths);
}

TEST(CdrTest, PackedListsAreOpenedUnlessTheyFillTheMemory) {
  const auto pack = [](const std::string& records, std::int64_t size) {
    return CdrRecord("RIFF",
                     "CDRD" + CdrRecord("vrsn", InBytes({1300}, 2)) + PackedList(records, size));
  };
  const std::string square = CdrObject(kOfCurve, {{kLine, kOne}, {kPlace, kSquare}}),
                    records = CdrRecords(1300, FillRecord(), {square}).substr(12);
  const auto nested = [&](int depth) {
    std::string lists = CdrRecord("none", std::string(2'000'000, '\0'));
    for (int i = 0; i < depth; ++i) lists = CdrList("none", lists);
    return pack(lists + records, std::ssize(lists + records));
  };
  EXPECT_EQ(ShapesIn(nested(100)), "curve line 0 0 10 10\n");

  const std::string tooLarge[] = {pack(std::string(1'000'000, '\0'), 1), pack({}, 400'000'000),
                                  nested(600)};
  for (const std::string& file : tooLarge) {
    try {
      ReadCorelFile(file);
      ADD_FAILURE();
    } catch (const HostError& error) {
      EXPECT_EQ(error.what(), std::string("The file is too large to be opened."));
    }
  }
}

TEST(CdrTest, ADamagedFileIsOpenedOrRefused) {
  const std::string file = NewFile({CdrObject(kOfCurve, {{kFill, kOne}, {kPlace, kSquare}})});
  std::mt19937 random(1);
  int refused = 0;
  for (int i = 0; i < 100; ++i) {
    std::string damaged = file;
    damaged.replace(random() % (file.size() - 4), 4,
                    i % 2 ? "\xFF\xFF\xFF\x7F" : "\xFF\xFF\xFF\xFF");
    try {
      ReadCorelFile(damaged);
    } catch (const HostError&) {
      ++refused;
    }
  }
  EXPECT_GT(refused, 10);
  EXPECT_LT(refused, 90);
}

}  // namespace
