/*
 * Paints the waveform around one word and tells the views above it where the word's boundaries and
 * the labels stand. Changes of the edit or its waveform arrive in change(), which feeds the
 * reveal, repaints and emits moved(), the signal on which those views read their positions again.
 * Positions go through scale(). While the strip pans, scale() and target() blend the former word
 * with the present one by the same progress, so that picture, handles and labels stay together.
 */
#include "ui_kit/views/editor/word_timing/timing_strip_area.h"

#include <QQuickWindow>
#include <algorithm>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/waveform/waveform_painting.h"

TimingStripArea::TimingStripArea(QQuickItem* parent) : PictureItem(parent) {
  // A step of the reveal or another theme shifts no boundary and no label, so these two repaint
  // without emitting moved().
  connect(&reveal_, &WaveformReveal::changed, this, &TimingStripArea::repaint);
  connect(&Theme::instance(), &Theme::changed, this, &TimingStripArea::repaint);
}

void TimingStripArea::setEdit(WordTimingEdit* edit) {
  if (edit == edit_) return;
  if (edit_) disconnect(edit_, nullptr, this, nullptr);
  edit_ = edit;
  if (edit_) {
    connect(edit_, &CubitBase::stateChanged, this, &TimingStripArea::change);
    connect(edit_, &WordTimingEdit::moved, this, &TimingStripArea::change);
    connect(&edit_->waveform(), &CubitBase::stateChanged, this, &TimingStripArea::change);
    // The item may have its width already, in which case no geometryChange() would follow to tell
    // the new edit, and its waveform would not be loaded.
    edit_->setStripWidth(width());
  }
  Q_EMIT editChanged();
  change();
}

void TimingStripArea::change() {
  if (edit_) reveal_.setSlots(edit_->waveform().state().slots);
  repaint();
  Q_EMIT moved();
}

void TimingStripArea::geometryChange(const QRectF& now, const QRectF& before) {
  PictureItem::geometryChange(now, before);
  // Positions depend on the width alone. moved() is emitted here because setStripWidth() drops
  // changes below half a pixel and has no signal of its own for the others.
  if (now.width() == before.width()) return;
  if (edit_) edit_->setStripWidth(now.width());
  Q_EMIT moved();
}

void TimingStripArea::itemChange(ItemChange change, const ItemChangeData& value) {
  if (change == ItemVisibleHasChanged) reveal_.setVisible(value.boolValue);
  PictureItem::itemChange(change, value);
}

TimingScale TimingStripArea::scale() const {
  if (!edit_) return {};
  // Without a pan the same window goes in twice, so the progress has nothing to blend.
  const TimingSpan now = edit_->state().strip.window();
  const auto& pan = edit_->pan();
  return TimingScale::between(pan ? pan->strip.window() : now, now, edit_->panProgress(), width());
}

TimingSpan TimingStripArea::target() const {
  if (!edit_) return {};
  const TimingSpan now = edit_->state().target;
  const auto& pan = edit_->pan();
  if (!pan) return now;
  // Halfway from a word at 1000 to 1400 to one at 1400 to 1900, this gives 1200 to 1650.
  const auto between = [progress = edit_->panProgress()](int from, int to) {
    return int(std::lround(std::lerp(double(from), double(to), progress)));
  };
  return {between(pan->target.start, now.start), between(pan->target.end, now.end)};
}

StripLabel TimingStripArea::place(const TimingLabel& label, double opacity) const {
  constexpr double gap = 4, narrow = 36;  // A label whose word has no room left is this wide.
  const bool previous = label.kind == TimingLabelKind::Previous, next = label.kind == TimingLabelKind::Next;
  const double left = scale().x(label.span.start), right = scale().x(label.span.end);
  const bool isTarget = !previous && !next;
  // A neighbour without room gets a fixed width outside the boundary: a previous one squeezed to x
  // = 100 stands from 60 to 96. An empty target goes on below and gets width 0.
  if (label.span.isEmpty() && !isTarget)
    return {previous ? left - gap - narrow : left + gap, narrow, label.text, false, opacity};
  const double from = next ? left + gap : left, to = previous ? right - gap : right;
  return {from, std::max(0., to - from), label.text, isTarget, opacity};
}

QList<StripLabel> TimingStripArea::labels() const {
  QList<StripLabel> labels;
  if (!edit_ || width() <= 0 || loading() || failed()) return labels;
  const double progress = edit_->panProgress();
  // The former labels fade out as the present ones fade in, both placed on the same blended scale.
  // Without a pan the progress is 1, and the present ones are opaque.
  if (const auto& pan = edit_->pan())
    for (const TimingLabel& label : pan->strip.labels(pan->target)) labels << place(label, 1 - progress);
  const WordTimingState& state = edit_->state();
  for (const TimingLabel& label : state.strip.labels(state.target)) labels << place(label, progress);
  return labels;
}

void TimingStripArea::focusHandle(bool start) {
  if (edit_) edit_->focusHandle(start ? TimingHandle::Start : TimingHandle::End);
}

// The position is kept within the strip before it becomes a time; the edit then applies the limits
// of the word itself. std::clamp needs a width that isn't negative.
void TimingStripArea::moveHandle(bool start, double x) {
  if (edit_ && width() > 0)
    edit_->moveHandle(start ? TimingHandle::Start : TimingHandle::End,
                      scale().ms(std::clamp(x, 0., width())));
}

void TimingStripArea::paint(QPainter& painter) const {
  if (!edit_ || width() <= 0 || height() <= 0) return;
  const Theme& theme = Theme::instance();
  const TimingScale scale = this->scale();
  const TimingSpan target = this->target();
  const WordTimingState& state = edit_->state();
  const std::optional<double> playhead = edit_->playheadMs();

  const double left = scale.x(target.start);
  paintWaveformHighlight(painter, {left, 0, scale.x(target.end) - left, height()}, theme.brandPrimary());

  // While the cut preview plays, only what has been heard of the word stands out.
  const auto colorOf = [&](double seconds) {
    const double ms = seconds * 1000;
    // With the playhead at 1100 in a word from 1000 to 1400, what lies after 1100 falls back to
    // the weaker colour. Without a playhead the whole word stands out.
    const bool inTarget = ms >= target.start && ms < target.end && !(playhead && ms > *playhead);
    return inTarget ? theme.textSecondary() : theme.textTertiary();
  };
  paintWaveformEnvelope(
      painter, size(), colorOf, reveal_.presentation(window()->effectiveDevicePixelRatio()),
      edit_->waveform().state().slots.items(), [&](double seconds) { return scale.x(seconds * 1000); }, 0.9);

  const auto guide = [&](int ms) {
    painter.fillRect(QRectF(std::round(scale.x(ms)), 0, 1, height()), theme.borderDefault());
  };
  // The guides mark the outer ends of the neighbours. They belong to the present word even during
  // a pan; a neighbour that has no span left gets none.
  if (const auto previous = state.strip.previousSpan(state.target)) guide(previous->start);
  if (const auto next = state.strip.nextSpan(state.target)) guide(next->end);
}
