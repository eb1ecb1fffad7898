#include "ui/Playback.h"

#include <QPainter>

#include "ui/Form.h"

namespace {

void Append(std::vector<std::pair<int, int>>& runs, int first, int end) {
  if (!runs.empty() && runs.back().first <= first && first <= runs.back().second)
    runs.back().second = std::max(runs.back().second, end);
  else
    runs.emplace_back(first, end);
}

}  // namespace

Playback::Playback(TZelkPreviewImage* preview, PaintStep paint)
    : QObject(preview), preview_(preview), paint_(std::move(paint)) {
  preview->SetOverlay([this](QPainter& painter) { PaintTrail(painter); });
  connect(&timer_, &QTimer::timeout, this, &Playback::Tick);
}

void Playback::Add(int first, int end) {
  Append(trail_, first, end);
  Append(unpainted_, first, end);
  preview_->update();
}

void Playback::Clear() {
  trail_.clear();
  unpainted_.clear();
  picture_ = {};
  preview_->update();
}

void Playback::Play(std::chrono::milliseconds interval, std::function<void()> tick) {
  tick_ = std::move(tick);
  timer_.start(interval);
}

// The interval counts from the end of the painting, so that a slow one leaves time for the user.
void Playback::Tick() {
  Guarded(tick_);
  preview_->repaint();
  if (Playing()) timer_.start();
}

void Playback::PaintTrail(QPainter& painter) {
  if (trail_.empty()) return;
  const QSize size = preview_->size() * preview_->devicePixelRatio();
  const std::pair view(preview_->Koeff(), preview_->ToPixel({}));
  if (picture_.size() != size || view != view_) {
    picture_ = QPixmap(size);
    picture_.setDevicePixelRatio(preview_->devicePixelRatio());
    picture_.fill(Qt::transparent);
    view_ = view;
    unpainted_ = trail_;
  }
  QPainter onPicture(&picture_);
  onPicture.setRenderHint(QPainter::Antialiasing);
  for (const auto& [first, end] : std::exchange(unpainted_, {})) {
    for (int step = first; step < end; ++step) paint_(onPicture, step);
  }
  onPicture.end();
  painter.drawPixmap(0, 0, picture_);
}
