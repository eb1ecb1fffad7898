/*
 * Reading of CMX files is tested on small files that CmxFile puts together in memory. Add and
 * AddLong collect the page's commands, Curve and Style supply their data, and Bytes wraps the
 * commands in header, tables and index. The flags tagged and narrow switch the layout and the
 * width of coordinates throughout, so they must be set before a command is built. The tests then
 * check shapes and report, or damage the bytes and require that reading ends.
 */
#include "bridge/Cmx.h"

#include <gtest/gtest.h>

#include <cstring>
#include <map>
#include <string>

namespace {

// The bytes are copied as they lie in memory, so the file gets the byte order of the machine that
// runs the test.
template <class Number>
std::string Raw(Number number) {
  std::string bytes(sizeof number, '\0');
  std::memcpy(bytes.data(), &number, sizeof number);
  return bytes;
}
std::string Byte(int value) { return std::string(1, static_cast<char>(value)); }
// The cast lets -1 through as 0xFFFF, which AddLong uses as its mark.
std::string Short(int value) { return Raw(static_cast<std::uint16_t>(value)); }
std::string Long(std::int64_t value) { return Raw(static_cast<std::int32_t>(value)); }
const std::string kEnd = Byte(255);

// Small files of both versions: 2 wraps everything in tags, 1 nothing.
struct CmxFile {
  bool tagged = true;
  bool narrow = false;
  std::string commands;

  std::string Tag(int number, const std::string& data) const {
    // The size counts the number and itself, 3 bytes, besides the data: two bytes of data give a
    // size of 5.
    return tagged ? Byte(number) + Short(static_cast<int>(data.size()) + 3) + data : data;
  }
  std::string Record(const std::string& data) const { return tagged ? Tag(1, data) + kEnd : data; }
  std::string Value(int value) const { return narrow ? Short(value) : Long(value); }

  void Add(int code, const std::string& data = {}) {
    // The size includes its own two bytes and the two of the code.
    commands += Short(static_cast<int>(data.size()) + 4) + Short(code) + data;
  }
  void AddLong(int code, const std::string& data) {
    // The mark -1 in place of the short size says that a long one follows; mark, long size and
    // code make up the 8 bytes added.
    commands += Short(-1) + Long(static_cast<int>(data.size()) + 8) + Short(code) + data;
  }

  // Filled red, outlined blue with 0.5 mm.
  std::string Style() const {
    const std::string uniform = tagged ? Tag(1, Short(1) + Short(0)) + kEnd : Short(1) + Short(0);
    return Tag(1, Byte(3) + Record(Short(1) + uniform) + Record(Short(1)));
  }
  std::string Curve(const std::vector<std::pair<int, int>>& points,
                    const std::string& kinds) const {
    std::string nodes = Short(static_cast<int>(points.size()));
    // The bounds start from the wrong side, so that the first point replaces them. This holds for
    // coordinates between -16384 and 16384, which also fit the narrow form.
    int left = 1 << 14, right = -left, bottom = left, top = -left;
    for (const auto& [x, y] : points) {
      nodes += Value(x) + Value(y);
      left = std::min(left, x), right = std::max(right, x);
      bottom = std::min(bottom, y), top = std::max(top, y);
    }
    return Style() + Tag(2, nodes + kinds) +
           Tag(3, Value(left) + Value(top) + Value(right) + Value(bottom)) + (tagged ? kEnd : "");
  }

  // The commands are read at the time of the call, so a file can be extended and written again.
  // Offsets are noted while the string grows, and the header is filled in last, when the index has
  // its place.
  std::string Bytes() const {
    // The header takes 108 bytes and the page's name and size 8 more, so the first command stands
    // at 116. The tests with jumps count on that.
    std::string file(108, '\0');
    const auto put = [&](std::size_t at, const std::string& bytes) {
      file.replace(at, bytes.size(), bytes);
    };
    std::map<int, std::int64_t> where;
    const auto table = [&](int number, const std::string& entry) {
      where[number] = static_cast<std::int64_t>(file.size());
      file += "name" + Long(0) + Short(1) + entry;
    };
    const auto page = static_cast<std::int64_t>(file.size());
    file += "page" + Long(static_cast<std::int64_t>(commands.size())) + commands;
    table(2, (tagged ? Short(16) : "") + Long(page) + std::string(12, '\0'));
    const std::string red = Byte(255) + Byte(0) + Byte(0);
    table(21, tagged ? Tag(1, Byte(5) + Byte(0)) + Tag(2, red) + kEnd : Byte(5) + Byte(0) + red);
    // Both are about half a millimetre: 5000 units of 0.0001 mm, or 20 units of 0.0254 mm, which
    // is 0.508.
    const std::string wide = Value(narrow ? 20 : 5000);
    table(19, Record(wide + Short(100) + Long(0) + Short(1)));
    table(15, Record(Short(1) + Short(1) + Short(1) + Short(0) + Short(1) + Short(0)));
    const auto index = static_cast<std::int64_t>(file.size());
    // Each entry of the index takes 6 bytes, a short number and a long offset; the map puts them
    // out in rising order.
    file += "ixmr" + Long(0) + Short(1) + Short(6) + Short(static_cast<int>(where.size()));
    for (const auto& [number, offset] : where) file += Short(number) + Long(offset);
    put(0, "RIFF");
    put(8, "CMX1");
    put(74, tagged ? "2" : "1");
    put(82, Short(narrow ? 64 : 35));
    put(104, Long(index));
    return file;
  }
};

// One byte per point: 0 starts a path and @ draws a line. The zero is added separately because a
// literal that begins with it would end there.
const std::string kSquare = std::string(1, '\0') + "@@@@";
const std::vector<std::pair<int, int>> kCorners = {{0, 0}, {0, 100}, {100, 100}, {100, 0}, {0, 0}};

}  // namespace

TEST(Cmx, ReadsCurvesOfBothVersions) {
  for (const bool tagged : {true, false}) {
    for (const bool narrow : {false, true}) {
      CmxFile file{tagged, narrow, {}};
      file.Add(67, file.Curve(kCorners, kSquare));
      // The first path is a curve, with two control points marked C0 and its end marked 80; the
      // second is a line. The length 6 is given since the text contains zeros.
      file.AddLong(67, file.Curve({{0, 0}, {0, 50}, {50, 100}, {100, 100}, {7, 7}, {9, 9}},
                                  std::string("\0\xC0\xC0\x80\0@", 6)));
      TZelkShapes shapes;
      const CmxReport report = AddShapesFromCmx(file.Bytes(), shapes);
      SCOPED_TRACE(std::string(tagged ? "tagged" : "plain") + (narrow ? ", narrow" : ""));
      EXPECT_FALSE(report.damaged);
      ASSERT_EQ(shapes.ShapeCount(), 2);
      // 100 units are 2.54 mm in the narrow files and 0.01 mm in the others.
      const double side = narrow ? 2.54 : 0.01;
      const TZelkOneShape& square = shapes.Shape[0];
      EXPECT_TRUE(square.Curve.Path[0].Closed());
      EXPECT_NEAR(square.Curve.Path[0].Area(), side * side, 1e-9);
      EXPECT_NEAR(square.OriginalPointerPosition.X, side / 2, 1e-9);
      EXPECT_EQ(square.Color.Fill, -1);
      EXPECT_EQ(square.Color.Outline, 255);
      EXPECT_NEAR(square.Color.Width, narrow ? 0.508 : 0.5, 1e-9);
      const TZelkOneCurve& curve = shapes.Shape[1].Curve;
      ASSERT_EQ(curve.PathCount(), 2);
      EXPECT_EQ(curve.Path[0].Segment[0].Type_, 1);
      EXPECT_EQ(curve.Path[1].Segment[0].Type_, 0);
    }
  }
}

TEST(Cmx, PlacesClipsAndJumps) {
  CmxFile file;
  const std::string curve = file.Curve(kCorners, kSquare);
  // The matrix doubles x and moves by 100.7 and -50, and the fraction of the shift is dropped: the
  // right corner comes to 10 * 2 + 100 = 120 units, or 0.012 mm.
  file.Add(94, file.Tag(1, Short(2) + Raw(2.0) + Raw(0.0) + Raw(0.0) + Raw(1.0) + Raw(100.7) +
                               Raw(-50.0)) +
                   kEnd);
  const std::string corners = Long(0) + Long(100) + Long(10) + Long(0);
  file.Add(68, file.Style() + file.Tag(2, std::string(24, 'x') + corners) + kEnd);
  file.Add(95);
  file.Add(88);
  // A curve between 88 and 89 belongs to a clip region, so it is counted in the report and gives
  // no shape.
  file.Add(67, curve);
  file.Add(89);
  const auto at = static_cast<std::int64_t>(116 + file.commands.size());
  // The jump command itself is 12 bytes long: size and code 4, the tag 7 and the end mark 1.
  file.Add(111, file.Tag(1, Long(at + 12 + 7)) + kEnd);  // over the seven bytes that follow
  file.commands += "garbage";
  file.Add(67, curve);
  TZelkShapes shapes;
  const CmxReport report = AddShapesFromCmx(file.Bytes(), shapes);
  EXPECT_FALSE(report.damaged);
  EXPECT_EQ(report.clipRegions, 1);
  ASSERT_EQ(shapes.ShapeCount(), 2);
  const TRectDbl box = shapes.Shape[0].BoundBox();
  EXPECT_NEAR(box.Left, 0.01, 1e-12);
  EXPECT_NEAR(box.Right, 0.012, 1e-12);
  EXPECT_NEAR(box.Bottom, -0.005, 1e-12);
  EXPECT_EQ(shapes.Shape[0].Color.Fill, 255);
  // The curve after the jump is back at 0, so the matrix must have ended with command 95.
  EXPECT_NEAR(shapes.Shape[1].BoundBox().Left, 0, 1e-12);
}

TEST(Cmx, DamagedFilesEnd) {
  CmxFile file;
  const std::string curve = file.Curve(kCorners, kSquare);
  file.Add(67, curve);
  CmxFile still = file, back = file;
  // A command of size 0 would never lead on to the next one, and the jump to 116 goes back to the
  // first command. Both must end as damaged, with the curve read just once.
  still.commands += Short(0) + Short(67);
  back.Add(111, back.Tag(1, Long(116)) + kEnd);
  for (const CmxFile& broken : {still, back}) {
    TZelkShapes shapes;
    EXPECT_TRUE(AddShapesFromCmx(broken.Bytes(), shapes).damaged);
    EXPECT_EQ(shapes.ShapeCount(), 1);
  }
  // Every byte turned over once, and every length: whatever comes, it ends.
  const std::string whole = file.Bytes();
  for (std::size_t i = 0; i < whole.size(); ++i) {
    std::string bytes = whole;
    bytes[i] = static_cast<char>(~bytes[i]);
    for (const std::string& broken : {bytes, whole.substr(0, i)}) {
      TZelkShapes shapes;
      try {
        AddShapesFromCmx(broken, shapes);
      } catch (const std::runtime_error&) {
      }
    }
  }
  EXPECT_THROW(WalkCmx("RIFF", [](const CmxCurve&) {}), std::runtime_error);
}
