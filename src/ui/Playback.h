// A simulation over a preview: numbered steps are painted one after the other and stay, as the
// trail of a tool does. A tick costs only its new steps; zooming and panning paint the trail anew.
//
//   playback = new Playback(preview, [&](QPainter& painter, int step) { ... in pixels ... });
//   playback->Play(40ms, [&] { playback->Add(next, next + 1); ++next; });
#pragma once

#include <QTimer>
#include <chrono>
#include <functional>
#include <utility>
#include <vector>

#include "ui/Preview.h"

class Playback : public QObject {
 public:
  using PaintStep = std::function<void(QPainter&, int step)>;
  Playback(TZelkPreviewImage* preview, PaintStep paint);  // It takes the preview's overlay.

  void Add(int first, int end);  // the steps from `first` to the one before `end`
  void Clear();

  void Play(std::chrono::milliseconds interval, std::function<void()> tick);
  void Pause() { timer_.stop(); }
  bool Playing() const { return timer_.isActive(); }

 private:
  using Steps = std::pair<int, int>;

  void Tick();
  void PaintTrail(QPainter& painter);

  TZelkPreviewImage* preview_;
  PaintStep paint_;
  std::function<void()> tick_;
  QTimer timer_;
  std::vector<Steps> trail_;
  std::vector<Steps> unpainted_;  // what of the trail the picture lacks
  QPixmap picture_;
  std::pair<double, QPointF> view_;  // the scale and origin of the picture
};
