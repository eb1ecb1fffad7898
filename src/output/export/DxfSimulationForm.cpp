/*
 * Replays an export in a preview: the source curves lie below in red, and the arcs and lines of
 * the file are laid over them in green, in their order in the model. The elements of all shapes
 * are first gathered in one list, and drawn_ counts how many of them the picture shows. Each tick
 * adds the next few; a click pauses or resumes, and a double click draws the rest at once.
 */
#include "output/export/DxfSimulationForm.h"

#include <numbers>

#include "ui/Form.h"
#include "ui/Playback.h"

namespace output {

namespace {

constexpr Rgb kSourceColor{160, 0, 0};
constexpr QColor kElementColor(0, 160, 0);
constexpr int kReplay = 3000;      // milliseconds
constexpr int kShortestTick = 15;  // A quicker replay draws several elements at each tick.
constexpr int kBarSteps = 1000;

PreviewShape SourceOf(const TShape& shape) {
  PreviewShape preview;
  for (const TSubPath& source : shape.Sbp) {
    PreviewPath& path = preview.Path.emplace_back();
    path.Pen.color = kSourceColor;
    for (const TSegment& segment : source.Seg) {
      // Each segment starts where the one before ended, so only the first gives its start: n
      // segments make 3n + 1 nodes.
      if (path.Nodes.empty()) path.Nodes.push_back(segment.p1);
      path.Nodes.insert(path.Nodes.end(), {segment.p2, segment.p3, segment.p4});
    }
  }
  return preview;
}

TArcLines ElementsOf(const TData& model) {
  TArcLines elements;
  for (const TShape& shape : model.Shape) {
    for (const TSubPath& path : shape.Sbp)
      elements.insert(elements.end(), path.ArcLine.begin(), path.ArcLine.end());
  }
  return elements;
}

// An arc is drawn as short chords: Qt's own arcs are inexact where the radius is large.
QPolygonF PixelsOf(const TOneArcLine& element, const TZelkPreviewImage& preview) {
  // A chord turns by at most 2 degrees, so a sweep of 1 radian takes 29 chords. A line has no
  // sweep and keeps just its two ends.
  constexpr double kChordTurn = std::numbers::pi / 90;
  const int chords = static_cast<int>(std::ceil(std::abs(element.da) / kChordTurn));
  QPolygonF line{preview.ToPixel(element.p1)};
  for (int i = 1; i < chords; ++i)
    line << preview.ToPixel(RotatePoint(element.c, element.p1, element.da * i / chords));
  return line << preview.ToPixel(element.p2);
}

}  // namespace

class TDXFSimFm : public TForm {
 public:
  TDXFSimFm(const TData& model, TArcLines elements)
      : TForm({}, {.saveOn = SaveOn::kNever, .size = {800, 600}, .scales = false}),
        elements_(std::move(elements)) {
    Image1 = Fill("Image1", new TZelkPreviewImage);
    ProgressBar1 = Bar("ProgressBar1");
    ProgressBar1->setRange(0, kBarSteps);
    for (const TShape& shape : model.Shape) Image1->Shapes.push_back(SourceOf(shape));
    Image1->Refresh();

    playback_ = new Playback(Image1, [this](QPainter& painter, int step) {
      painter.setPen(QPen(kElementColor, 2, Qt::SolidLine, Qt::RoundCap));
      painter.drawPolyline(PixelsOf(elements_[step], *Image1));
    });
    Image1->OnClick = [this](const PreviewMouse&) {
      playback_->Playing() ? playback_->Pause() : Play();
    };
    Image1->OnDoubleClick = [this](const PreviewMouse&) {
      playback_->Pause();
      DrawUpTo(SimStepsTotal());
    };
    Play();
  }

 private:
  int SimStepsTotal() const { return static_cast<int>(elements_.size()); }

  void Play() {
    // 100 elements come singly every 30 ms. For 1000 the 3 ms are raised to 15, which leaves 200
    // ticks of 5 elements each. The list must not be empty, as its size is a divisor here.
    const int interval = std::max(kReplay / SimStepsTotal(), kShortestTick);
    const int atOnce = std::max(SimStepsTotal() / (kReplay / interval), 1);
    playback_->Play(std::chrono::milliseconds(interval), [=, this] { DrawSimulationStep(atOnce); });
  }

  // The tick after the last element clears the picture.
  void DrawSimulationStep(int count) {
    if (drawn_ < SimStepsTotal()) return DrawUpTo(std::min(drawn_ + count, SimStepsTotal()));
    playback_->Clear();
    drawn_ = 0;
    ProgressBar1->setValue(0);
  }

  void DrawUpTo(int end) {
    // The exchange moves the count on and yields the old one: from 10 to 15, elements 10 to 14 are
    // added.
    playback_->Add(std::exchange(drawn_, end), end);
    // In 64 bits the product cannot overflow, as it would in an int beyond about two million
    // elements.
    ProgressBar1->setValue(static_cast<int>(std::int64_t{kBarSteps} * end / SimStepsTotal()));
  }

  TArcLines elements_;
  int drawn_ = 0;
  TZelkPreviewImage* Image1;
  QProgressBar* ProgressBar1;
  Playback* playback_;
};

// The window is opened only with at least one element, because its constructor starts the replay
// and divides by their number.
void ShowExportSimulation(const TData& model) {
  TArcLines elements = ElementsOf(model);
  if (!elements.empty()) TDXFSimFm(model, std::move(elements)).Run();
}

}  // namespace output
