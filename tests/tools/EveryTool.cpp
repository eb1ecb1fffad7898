#include "tools/EveryTool.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include "Examples.h"
#include "base/Clock.h"
#include "base/Paths.h"
#include "base/SafeFile.h"
#include "bridge/DocumentJob.h"
#include "desk/Steps.h"
#include "desk/ToolRun.h"
#include "drawing/DrawingText.h"
#include "drawing/binding/HostTest.h"

namespace {

// The drawing and its undo list, in a form in which two runs can be compared.
struct State {
  std::string drawing;
  std::vector<std::string> steps;
  friend bool operator==(const State&, const State&) = default;
};

// One run of a job, up to its first step. The user's unit and reference point are unusual ones;
// ToolRun tells at its end when they were not put back.
class Trial {
 public:
  explicit Trial(const UsualJob& job) : job_(job) {
    std::filesystem::create_directories(folder_);
    SetClock([] { return LocalTime{}; });
    if (!job.example.empty()) run.Open(Example(job.example));
    run.Seed(1);
    PerformSteps(run, WithFolder(job.prepare));
    run.Do([] {
      HostTest::SetUserSettings(VGUnit::Inch, VGReferencePoint::TopRight);
      HostTest::ResetCounters();
    });
    run.Messages();
  }
  ~Trial() { SetClock({}); }

  // Gives up at the first error message, as a user would, and returns it.
  std::string PerformJob() {
    for (const PlannedStep& step : ReadSteps(WithFolder(job_.steps))) {
      step.Perform(run);
      for (const std::string& message : run.Messages()) {
        if (message.starts_with("error")) return message;
      }
    }
    return {};
  }

  State Now() {
    State state{{}, run.Steps()};
    run.Do([&] {
      state.drawing = DrawingWriter(OpenDrawing()).Write();
      if (job_.selects) state.drawing += std::to_string(OpenDrawing().Selection().size());
    });
    return state;
  }

  int Calls() {
    int calls = 0;
    run.Do([&] { calls = HostTest::Calls("*"); });
    return calls;
  }

  std::string Written() const {
    const std::filesystem::path file = folder_ / job_.writes;
    return std::filesystem::is_regular_file(file) ? ReadWholeFile(file) : "";
  }

  std::string Shown() {
    if (!run.IsTable(job_.shows)) return run.Get(job_.shows);
    std::string text;
    for (const std::string& row : run.Table(job_.shows)) text += row + '\n';
    return text;
  }

  ToolRun run;

 private:
  std::string WithFolder(std::string steps) const {
    constexpr std::string_view kMark = "{folder}";
    for (std::size_t at; (at = steps.find(kMark)) != std::string::npos;) {
      steps.replace(at, kMark.size(), folder_.string());
    }
    return steps;
  }

  const UsualJob& job_;
  const std::filesystem::path folder_ = ProductPath("C:\\Zelk\\files");
};

TEST_P(EveryTool, DoesItsJobAndUndoTakesItBack) {
  const UsualJob& job = GetParam();
  Trial trial(job);
  const State first = trial.Now();
  ASSERT_EQ(trial.PerformJob(), "");
  if (!job.shows.empty()) {
    EXPECT_NE(trial.Shown().find_first_of("123456789"), std::string::npos) << trial.Shown();
  } else if (!job.writes.empty()) {
    EXPECT_TRUE(!trial.Written().empty());
  } else {
    EXPECT_TRUE(trial.Now().drawing != first.drawing);
  }
  trial.run.CloseWindows();
  trial.run.Undo(static_cast<int>(trial.Now().steps.size() - first.steps.size()));
  EXPECT_TRUE(trial.Now() == first);
}

// Copies of all shapes lie at the same places on another page, where those of the selected ones are
// selected too, and on a hidden and a locked layer.
void AddShapesOutOfSight() {
  const IVGDocument document;
  const DocumentJob job("Prepare");
  const IVGPage page = document.ActivePage();
  const IVGPage next = document.InsertPage(page, page.Box().Width(), page.Box().Height());
  const IVGShapeRange shapes = page.SelectableShapes();
  IVGShapeRange selected = document.Selection();
  for (const IVGLayer& layer : {next.EnsureLayer("unseen page"), page.EnsureLayer("unseen hidden"),
                                page.EnsureLayer("unseen locked")}) {
    for (int i = shapes.Count(); i > 0; --i) {
      const IVGShape copy = shapes.Shape(i).Duplicate();
      copy.MoveToLayer(layer);
      if (layer.Page() == next && shapes.Shape(i).Selected()) selected.Add(copy);
    }
  }
  const Operation operation("Hide");
  for (const IVGLayer& layer : page.Layers()) {
    OpenDrawing().Change(layer.Id()).visible = layer.Name() != "unseen hidden";
    OpenDrawing().Change(layer.Id()).locked = layer.Name() == "unseen locked";
  }
  selected.Select();
}

std::string Without(std::string shape, std::initializer_list<const char*> fields) {
  for (const char* field : fields) {
    const std::size_t at = shape.find('"' + std::string(field) + '"');
    if (at != std::string::npos) shape.erase(at, shape.find_first_of(",}", at) - at);
  }
  return shape;
}

struct Shapes {
  std::string inSight, outOfSight;
};

Shapes ShapesOf(ToolRun& run) {
  Shapes shapes;
  for (const std::string& shape : run.Shapes()) {
    if (shape.find("\"layer\":\"unseen ") != std::string::npos) {
      shapes.outOfSight += Without(shape, {"page", "selected"}) + '\n';
    } else {
      shapes.inSight +=
          Without(shape, {"id", "parent", "effect", "container", "page", "selected"}) + '\n';
    }
  }
  return shapes;
}

std::string ResultOf(const UsualJob& job) {
  Trial trial(job);
  trial.PerformJob();
  const std::string result = ShapesOf(trial.run).inSight + trial.Written();
  trial.run.CloseWindows();
  return result;
}

TEST_P(EveryTool, LeavesAloneWhatIsOutOfSight) {
  const std::string result = ResultOf(GetParam());
  Trial trial(GetParam());
  trial.run.Do(AddShapesOutOfSight);
  const State first = trial.Now();
  const std::string unseen = ShapesOf(trial.run).outOfSight;
  EXPECT_EQ(trial.PerformJob(), "");
  if (!GetParam().reachesAllPages) {
    EXPECT_EQ(ShapesOf(trial.run).outOfSight, unseen);
    EXPECT_EQ(ShapesOf(trial.run).inSight + trial.Written(), result);
  }
  trial.run.CloseWindows();
  trial.run.Undo(static_cast<int>(trial.Now().steps.size() - first.steps.size()));
  EXPECT_TRUE(trial.Now() == first);
}

// The states that a whole job passes through, one for each undo step, the finished one first.
struct WholeJob {
  std::vector<State> states;
  int calls = 0;
  std::string shown;
};

WholeJob RunWhole(const UsualJob& job) {
  Trial trial(job);
  const std::size_t earlierSteps = trial.Now().steps.size();
  trial.PerformJob();
  WholeJob whole{{}, trial.Calls(), job.shows.empty() ? "" : trial.Shown()};
  trial.run.CloseWindows();
  whole.states.push_back(trial.Now());
  while (whole.states.back().steps.size() > earlierSteps) {
    trial.run.Undo(1);
    whole.states.push_back(trial.Now());
  }
  return whole;
}

// Steps that were finished before the failure may stay, such as a conversion to curves. A tool that
// finds another way says nothing, and must then come to the same result.
TEST_P(EveryTool, TellsOfAFailureAndLeavesNothingHalfDone) {
  const UsualJob& job = GetParam();
  const WholeJob whole = RunWhole(job);
  for (const int call : std::set{job.exportsFirst ? 2 : 1, (whole.calls + 1) / 2, whole.calls}) {
    if (call < 1 || call > whole.calls) continue;
    SCOPED_TRACE("call " + std::to_string(call) + " of " + std::to_string(whole.calls) + " fails");
    Trial trial(job);
    trial.run.Fail("*", call);
    const std::string error = trial.PerformJob();
    if (error.empty()) {
      EXPECT_TRUE(job.writes.empty() || !trial.Written().empty()) << "The user was not told.";
      EXPECT_TRUE(job.shows.empty() || trial.Shown() == whole.shown) << "The user was not told.";
    }
    trial.run.Do(HostTest::ForgetClicks);
    trial.run.CloseWindows();
    const State left = trial.Now();
    if (error.empty()) {
      EXPECT_TRUE(left == whole.states.front()) << "The user was not told.";
    } else {
      EXPECT_TRUE(std::ranges::count(whole.states, left) > 0) << "Half a job stays after " << error;
    }
  }
}

}  // namespace
