/*
 * Turns sideways movement into a new length for a pause. begin() sets pending_, move() changes it,
 * and end() or resize() sends it; pending_ stays set until send() is through, so length() goes on
 * showing the wanted value meanwhile.
 */
#include "ui_kit/views/selectable/pause_drag.h"

#include <QPointer>
#include <algorithm>
#include <cmath>

#include "core/waiting/failure.h"

namespace {
constexpr double kMillisecondsPerPixel = 20;
constexpr Milliseconds kLongest{5000};
constexpr Milliseconds kSmallestChange{50};
}  // namespace

void PauseDrag::begin(int word, const TranscriptWord& pause) {
  word_ = word;
  unit_ = pause.unitId;
  length_ = pause.silence;
  pending_ = length_;
  isDragging_ = true;
  Q_EMIT changed();
}

bool PauseDrag::follow(int word, const TranscriptWord& pause) {
  word_ = word;
  return canResize(pause) && pause.silence == length_;
}

void PauseDrag::move(double distance) {
  if (!isDragging_) return;
  // A pause that is longer than the limit doesn't jump down to it.
  const Milliseconds wanted = length_ + Milliseconds(std::llround(distance * kMillisecondsPerPixel));
  // From 1000 ms, 40 pixels to the right give 1800 ms. A pause of 7000 ms has 7000 as its limit,
  // not 5000.
  const Milliseconds length = std::clamp(wanted, Milliseconds(0), std::max(kLongest, length_));
  if (length == pending_) return;
  pending_ = length;
  Q_EMIT changed();
}

void PauseDrag::end() {
  if (!isDragging_) return;
  if (std::chrono::abs(*pending_ - length_) < kSmallestChange || !actions_) return cancel();
  isDragging_ = false;
  launch(send(word_, *pending_), "resizing a pause");
}

void PauseDrag::cancel() {
  isDragging_ = false;
  if (!pending_) return;
  pending_.reset();
  Q_EMIT changed();
}

void PauseDrag::resize(int word, const TranscriptWord& pause, Milliseconds length) {
  if (length == pause.silence || !actions_) return;
  begin(word, pause);
  pending_ = length;
  isDragging_ = false;
  Q_EMIT changed();
  launch(send(word, length), "resizing a pause");
}

Task<> PauseDrag::send(int word, Milliseconds length) {
  // The wait can outlive this object, and a drag of another pause can begin meanwhile: self and
  // unit keep the end of this one from touching either.
  const QPointer<PauseDrag> self = this;
  const UnitId unit = unit_;
  const auto failure = co_await failureOf(actions_->resizeSilence(word, length));
  // By now the transcript shows what came of it.
  if (self && unit_ == unit && !isDragging_) cancel();
  // Thrown only after the true length is shown again, so the failure still gets out.
  if (failure) std::rethrow_exception(failure);
}
