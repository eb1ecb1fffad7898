#include "cad/CadTest.h"

namespace cad {

namespace {

using Commands = CadTest;

const std::string kSteps = "M 0 0 L 10 0 L 10 10 L 20 10";
const std::string kWave = "M 0 0 C 0 10 10 20 20 20 C 40 20 50 10 50 0";

TEST_F(Commands, GiveTheirGeometryInOneUndoStep) {
  const struct {
    std::string curve, steps;
    Texts result;
  } cases[] = {
      {kSteps, "--answer 15 --tool 43:256", {"M 0 0 L 10 0 L 10 5", "M 10 5 L 10 10 L 20 10"}},
      {kSquare, "--answer 50 --tool 43:0", {"M 50 0 L 100 0 L 100 100 L 0 100 L 0 0 L 50 0"}},
      {kSteps, "--click 10,5 --click 10,5 --tool 43:2", {"M 0 0 L 10 0 M 10 10 L 20 10"}},
      {"M 0 0 L 9 0", "--click 5,0 --tool 43:2", {}},
      {kSteps, "--click 5,0 --tool 43:3", {"M 0 0 L 10 0", "M 10 0 L 10 10 L 20 10"}},
      {kSquare + kHole, "--click 30,20 --tool 43:4", {kHole.substr(1), kSquare + kHole}},
      {kSquare + kHole, "--click 30,20 --tool 43:5", {kSquare}},
      {kSquare + kHole, "--click 30,20 --tool 43:6", {kHole.substr(1), kSquare}},
      {kWave, "--nodes part=2 --tool 43:9", {"M 40 20 L 10 20", kWave}},
      {kWave, "--nodes part=2 --tool 43:10", {"M 20 40 L 20 10", kWave}},
      {kWave, "--nodes part=2 --tool 43:11", {"M 20 20 L 20 10", kWave}},
      {kSquare, "--nodes part=1 --tool 43:11", {"M 0 0 L 70.711 70.711", kSquare}},
      {kSquare, "--nodes part=4 --tool 43:11", {"M 0 100 L 70.711 29.289", kSquare}},
      {kSquare + kHole, "--nodes part=2,5 --tool 43:12", {"M 100 0 L 20 20", kSquare + kHole}},
      {kSquare + kHole, "--tool 43:19", {kSquare, kHole.substr(1)}},
      {kSquare, "--nodes part=3,4 --tool 43:24", {"M 100 100 L 0 100 L 0 0 L 100 0 Z"}},
      {kSquare + " " + kSteps, "--tool 43:25", {"M 0 0 L 0 100 L 100 100 L 100 0 Z " + kSteps}},
      {"M 0 0 L 30 40", "--click 15,20 --tool 43:17", {"M 22 -4 L 8 44"}},
      {kSteps,
       "--nodes part=1,2 --tool 43:13 --set N_PanelOffsetDY=-2.5 --press Apply --press Close",
       {"M 0 -2.5 L 10 -2.5 L 10 10 L 20 10"}},
      {kSquare + " " + kSteps,
       "--tool 43:32 --set 'Open curve=Top -> Bottom' --set 'Closed curve=clockwise' --press OK",
       {"M 0 0 L 0 100 L 100 100 L 100 0 Z M 20 10 L 10 10 L 10 0 L 0 0"}},
  };
  for (const auto& [curve, steps, result] : cases) {
    SCOPED_TRACE(steps);
    run.Do(HostTest::NewDocument);
    Draw(curve);
    Perform(steps);
    EXPECT_EQ(Drawn(), result);
    EXPECT_EQ(run.Steps().front(), "Zelk CAD tools");
    run.Undo();
    EXPECT_EQ(Drawn(), Texts{curve});
  }
}

TEST_F(Commands, RefuseInOneSentenceAndChangeNothing) {
  const struct {
    std::string curve, steps, message;
  } cases[] = {
      {kSquare + kHole, "--tool 43:0", "error: Select one simple path."},
      {kSteps, "--answer 31 --tool 43:0", "error: Offset is bigger then curve length."},
      {kSteps, "--answer many --tool 43:1", ""},
      {kSquare, "--answer 20000 --answer No --tool 43:1", "question: Shapes to create: 20000"},
      {kSteps, "--tool 43:5", ""},
      {kSteps, "--tool 43:9", "error: Select one node."},
      {kSteps, "--nodes part=2 --tool 43:9", "error: Cannot create tangent curve."},
      {kSteps, "--nodes part=2 --tool 43:10", "error: Cannot create perpenricular."},
      {kSteps, "--nodes part=4 --tool 43:11", "error: Cannot create bisector."},
      {kSteps, "--nodes part=1,2,3 --tool 43:12", "error: Select two nodes on curve."},
      {kSteps, "--tool 43:13 --press Apply --press Close", "error: Nothing was changed!"},
      {kSteps, "--click 50,50 --tool 43:17", "error: Cannot find shape at point."},
      {kSteps, "--tool 43:18", ""},
      {kSteps, "--click 50,50 --tool 43:18", "error: Cannot find mirror line at point."},
      {kSquare, "--click 50,0 --tool 43:18", "error: Select simple path with two nodes."},
      {kSteps, "--tool 51", "error: Bad shapes. All paths must be closed!"},
      {kSteps, "--tool 43:33", "error: Bad shapes. All paths must be closed!"},
      {kSquare + kHole, "--tool 43:31 --key Escape", ""},
      {kSteps, "--tool 43:40", ""},
  };
  for (const auto& [curve, steps, message] : cases) {
    SCOPED_TRACE(steps);
    run.Do(HostTest::NewDocument);
    Draw(curve);
    Perform(steps);
    Texts messages = run.Messages();
    std::erase_if(messages,
                  [](const std::string& text) { return text.find("Input") != text.npos; });
    const std::string last = messages.empty() ? "" : messages.back();
    EXPECT_EQ(last.substr(0, last.find_first_of("\r\n")), message);
    EXPECT_EQ(Drawn(), Texts{curve});
  }
}

TEST_F(Commands, EqualPartsAreEquallyLongAndAddUpToThePath) {
  Draw(kWave + " Z");
  const double whole = LengthOf(Curves().front());
  Perform("--answer 17 --tool 43:1");
  const std::vector<CurveData> parts = Curves();
  ASSERT_EQ(parts.size(), 17u);
  for (std::size_t i = 0; i < parts.size(); ++i) {
    EXPECT_NEAR(LengthOf(parts[i]), whole / 17, 1e-5);
    EXPECT_EQ(parts[i].paths[0].nodes.back().position,
              parts[(i + 1) % 17].paths[0].nodes.front().position);
  }
}

TEST_F(Commands, NumbersAreInTheUnitOfTheRulers) {
  Draw("M 11.5 0 L 41.5 40 L 90.06 40 L 90.06 50.05");
  run.Do([] { HostTest::SetRulerUnit(VGUnit::Centimetre); });
  Perform("--nodes part=1,2 --tool 43:8");
  EXPECT_EQ(run.Get("Units"), "Units: cm");
  EXPECT_EQ(run.Get("N_PanelNodeStatRichEdit"),
            "Two nodes info\n\ndX = 3.000\ndY = 4.000\na  = 53.130\nC  = 5.000\nL  = 5.000\n\n"
            "N1 ( 1.150 , 0.000 )\nN2 ( 4.150 , 4.000 )");
  Perform("--nodes part=1,3 --press Update");
  EXPECT_TRUE(run.Get("N_PanelNodeStatRichEdit").ends_with("Select two neighboring nodes."));
  Perform("--nodes part=2,3 --press Update");
  EXPECT_NE(run.Get("N_PanelNodeStatRichEdit").find("C  = 4.860"), std::string::npos);
  Perform("--nodes part=3,4 --press Update");
  EXPECT_NE(run.Get("N_PanelNodeStatRichEdit").find("C  = 1.000"), std::string::npos);
  Perform("--answer 2.5 --tool 43:0");
  EXPECT_EQ(Drawn().front(), "M 11.5 0 L 26.5 20");
}

TEST_F(Commands, MirroringTwiceGivesTheOriginal) {
  // The centre of the selection lies on the second line.
  for (const std::string line : {"M 120 -30 L 150 10", "M -10 -10 L 110 110"}) {
    run.Do(HostTest::NewDocument);
    Draw(kLetterL);
    Draw(line, "line");
    const std::vector<CurveNode> ends = CurveOf(line).paths[0].nodes;
    const auto mirror = [&] {
      run.ClickPage(ends[1].position.X, ends[1].position.Y);
      run.Tool(43, 18);
    };
    mirror();
    EXPECT_EQ(Curves().size(), 3u) << "The line is its own image.";
    const CurveData image = Curves()[0];
    const double side = SignedDistanceToLine(ends[0].position, ends[1].position, {100, 0});
    EXPECT_NEAR(
        SignedDistanceToLine(ends[0].position, ends[1].position, image.paths[0].nodes[1].position),
        -side, 1e-9);
    run.Do(HostTest::NewDocument);
    Draw(TextOf(image));
    Draw(line, "line");
    mirror();
    EXPECT_EQ(Drawn()[0], kLetterL);
  }
}

TEST_F(Commands, IsometricFacesHaveEqualEdgesAlongTheThreeAxes) {
  const TNodeSimple up{0, 81.65}, rising{70.711, 40.825}, falling{70.711, -40.825};
  for (const auto& [command, first, second] :
       {std::tuple{14, falling, up}, {15, falling, rising}, {16, rising, up}}) {
    run.Do(HostTest::NewDocument);
    Draw(kSquare);
    run.Tool(43, command);
    const std::vector<CurveNode> nodes = Curves()[0].paths[0].nodes;
    ExpectNear(nodes[1].position - nodes[0].position, first, 0.001);
    ExpectNear(nodes[3].position - nodes[0].position, second, 0.001);
  }
}

TEST_F(Commands, HolesAreRedAndIslandsBlue) {
  const std::string island = "M 30 30 L 40 30 L 40 40 Z";
  Draw(kSquare + kHole);
  Draw(island);
  Perform("--tool 43 --set 'PageControl1=Curves editor' --press C_ShowHoles");
  EXPECT_EQ(Drawn(), (Texts{kSquare, kHole.substr(1), island}));
  run.Do([] {
    Texts colors;
    for (const IVGShape& shape : ActiveDocument().Selection())
      colors.push_back(shape.Outline().Color().Hex());
    EXPECT_EQ(colors, (Texts{"#0000ff", "#ff0000", "#0000ff"}));
  });
}

TEST_F(Commands, ButtonTellsOfAFailureAndStaysUsable) {
  Draw(kSteps);
  Perform("--tool 43 --click 5,0 --fail Duplicate --press T_Mirror");
  EXPECT_EQ(run.Messages().size(), 1u);
  Perform("--click 5,0 --press T_Mirror");
  EXPECT_EQ(Curves().size(), 2u);
}

}  // namespace

}  // namespace cad
