// The left side of the G-code window: the table with the drawing or with the paths of one head, and
// the simulation of the cutter.
#include <QButtonGroup>

#include "output/gcode/GCodesForm.h"
#include "ui/Text.h"
#include "ui/ToolIcon.h"

namespace output {

namespace {

constexpr Rgb kTableColor{255, 255, 255}, kTableEdge{128, 128, 128}, kTravelColor{255, 170, 170};
constexpr Rgb kClockwiseColor{0, 0, 255}, kCounterclockwiseColor{0, 255, 0}, kOpenColor{0, 0, 0};
constexpr QColor kCuttingTrail(0, 0, 255), kTravelTrail(128, 128, 128);
constexpr double kPickPixels = 25;
constexpr std::chrono::milliseconds kTick{40};

// The tag keeps the true colour, which may be too bright to be shown.
PreviewPath InColor(const TZelkOnePath& path, Rgb color) {
  TShapeColor style;
  style.Outline = PackColor(color);
  PreviewPath shown = PathForPreview(path, {PreviewColor(style)});
  shown.Tag = style.Outline;
  return shown;
}

}  // namespace

void TGCodes2021Fm::AddPicture(Rows column) {
  PCC = column.Fill("PCC", new TZelkPreviewImage);
  PCC->OnClick = [this](const PreviewMouse& mouse) { PCCMouseDown(mouse); };
  playback_ = new Playback(
      PCC, [this](QPainter& painter, int node) { PaintSimulationNode(painter, node); });
  Rows simulation = column.Row();
  AddPlayButtons(simulation);
  SimulationScrollBar = simulation.Add("SimulationScrollBar", {}, new QScrollBar(Qt::Horizontal));
  SimulationScrollBar->setMaximum(1);
  AddViewButtons(simulation);
}

void TGCodes2021Fm::AddPlayButtons(Rows row) {
  const auto add = [&](const char* name, std::string_view hint, const std::string& lines,
                       std::function<void()> press) {
    return row.PictureButton(name, hint, Sketch("<path d='" + lines + "'/>"), std::move(press));
  };
  add("SimulationSpeedButton0", "Rewind", "M8 8v16M24 8v16L12 16z",
      [this] { SimulationScrollBar->setValue(0); });
  SimulationSpeedButton1 =
      add("SimulationSpeedButton1", "Pause", "M12 8v16M20 8v16", [this] { Pause(); });
  SimulationSpeedButton2 =
      add("SimulationSpeedButton2", "Play", "M10 8v16l14-8z", [this] { Play(1); });
  add("SimulationSpeedButton3", "Fast", "M6 9v14l10-7zM17 9v14l10-7z", [this] { Play(10); });
  PressOften(add("SimulationSpeedButton4", "Faster", "M3 10v12l8-6zM12 10v12l8-6zM21 10v12l8-6z",
                 [this] { Play((SimulationNodes.empty() ? 1 : SimulationStep) + 30); }));
  auto* oneDown = new QButtonGroup(this);
  for (QToolButton* button : {SimulationSpeedButton1, SimulationSpeedButton2}) {
    button->setCheckable(true);
    oneDown->addButton(button);
  }
  SimulationSpeedButton1->setChecked(true);
}

void TGCodes2021Fm::AddViewButtons(Rows row) {
  row.Add("", {}, new QLabel(Translated("Show path")))->setSizePolicy({});
  auto* oneDown = new QButtonGroup(this);
  const auto add = [&](const std::string& name, std::string_view caption) {
    auto* button = row.Add(name.c_str(), {}, new QToolButton);
    button->setText(Caption(caption));
    button->setCheckable(true);
    oneDown->addButton(button);
    On(button, [this] { FillPreviewImage(); });
    return button;
  };
  DrawOriginalShapes = add("DrawOriginalShapes", "Original");
  DrawOriginalShapes->setChecked(true);
  for (int head = 0; head < kHeads; ++head) {
    const std::string number = std::to_string(head + 1);
    DrawHead[head] = add("DrawHead" + number, number);
    ShowWhen(DrawHead[head], [=, this] { return head < machine_.edited.HeadCount; });
  }
}

void TGCodes2021Fm::FillPreviewImage() {
  const TCNC& machine = machine_.edited;
  PCC->Shapes.clear();
  PreviewPath table = InColor(TZelkOnePath::CreatePathRectangle(machine.TableSize), kTableColor);
  table.Pen.color = kTableEdge;  // It is the only sign that a job lies beyond the table.
  PCC->Shapes.push_back({.Path = {std::move(table)}, .ShapeIndex = -1});  // It is never hit.
  if (DrawOriginalShapes->isChecked()) {
    for (const TZelkOneShape& shape : source_.SourceShapes.Shape) {
      std::vector<PreviewPath> paths;
      for (const TZelkOnePath& path : shape.Curve.Path) {
        PreviewPath& shown = paths.emplace_back(InColor(path, UnpackColor(path.Color.Outline)));
        for (TNodeSimple& node : shown.Nodes) node = node + machine.Gap();
        const auto color = source_.FindColor(shown.Tag);
        shown.Enabled = !(HideUnUsedColors->isChecked() && color && ColorHead[*color] == kNoHead);
      }
      PCC->Shapes.push_back({.Path = std::move(paths)});
    }
  }
  for (int head = 0; head < kHeads; ++head) {
    if (generated_ && DrawHead[head]->isChecked()) AddHeadPaths(generated_->HeadPaths[head]);
  }
  PCC->Refresh();
  playback_->Clear();
}

void TGCodes2021Fm::AddHeadPaths(const TZelkShapes& shapes) {
  if (shapes.Shape.empty()) return;
  std::vector<PreviewPath> travel;
  TNodeSimple at;
  for (const TZelkOneShape& shape : shapes.Shape) {
    for (const TZelkOnePath& path : shape.Curve.Path) {
      const auto way = TZelkOnePath::CreatePathFromTwoPoints(at, path.Segment.front().StartNode);
      travel.push_back(InColor(way, kTravelColor));
      at = path.Segment.back().EndNode;
    }
  }
  PCC->Shapes.push_back({.Path = std::move(travel)});
  for (const TZelkOneShape& shape : shapes.Shape) {
    std::vector<PreviewPath> paths;
    for (const TZelkOnePath& path : shape.Curve.Path) {
      const Rgb closed = path.Area() > 0 ? kClockwiseColor : kCounterclockwiseColor;
      paths.push_back(InColor(path, path.Closed() ? closed : kOpenColor));
    }
    PCC->Shapes.push_back({.Path = std::move(paths)});
  }
}

void TGCodes2021Fm::Highlight(int color) {
  for (PreviewShape& shape : PCC->Shapes) {
    for (PreviewPath& path : shape.Path) {
      if (path.Tag == color) path.Pen.width = path.Pen.width == 1 ? 2 : 1;
    }
  }
  PCC->Refresh();
}

void TGCodes2021Fm::PCCMouseDown(const PreviewMouse& mouse) {
  if (mouse.button != Qt::RightButton || Busy()) return;
  const PreviewHit hit = PCC->ShapeAt(mouse.point, kPickPixels);
  const auto color =
      hit ? source_.FindColor(PCC->Shapes[hit.shape].Path[hit.path].Tag) : std::nullopt;
  if (!color) return;
  ColorListBox->Select(*color);
  ColorListBox->Menu()->OpenAtMouse();
}

void TGCodes2021Fm::Play(int nodesPerTick) {
  Pause();  // That is how it stays when nothing can be generated.
  if (!GenerateIfStale()) return;
  if (SimulationNodes.empty()) SimulationNodes = SimulationNodesOf(*generated_);
  SimulationScrollBar->setMaximum(std::max(static_cast<int>(SimulationNodes.size()) - 1, 1));
  SimulationStep = nodesPerTick;
  SimulationSpeedButton2->setChecked(true);
  playback_->Play(kTick, [this] { SimulationTimerTimer(); });
}

void TGCodes2021Fm::Pause() {
  playback_->Pause();
  SimulationSpeedButton1->setChecked(true);
}

// The trail starts anew when the position has wrapped, or was dragged back.
void TGCodes2021Fm::SimulationTimerTimer() {
  const int position = SimulationScrollBar->value(), first = position - SimulationStep;
  if (first <= 0 || SimulationLastPosition > position) playback_->Clear();
  playback_->Add(std::max(first, 0),
                 std::min(position + 1, static_cast<int>(SimulationNodes.size())));
  SimulationLastPosition = (position + SimulationStep) % SimulationScrollBar->maximum();
  SimulationScrollBar->setValue(SimulationLastPosition);
}

// A thin cutter is shown larger than it is, so that its trail can be seen on the whole table.
void TGCodes2021Fm::PaintSimulationNode(QPainter& painter, int index) const {
  constexpr double kLeastRadius = 1.5;  // pixels
  const TSimulationNode& node = SimulationNodes[index];
  const double radius = std::max(PCC->Koeff() * std::abs(node.D) / 2, kLeastRadius);
  painter.setPen(Qt::NoPen);
  painter.setBrush(node.D > 0 ? kCuttingTrail : kTravelTrail);
  painter.drawEllipse(PCC->ToPixel(node.position), radius, radius);
}

}  // namespace output
