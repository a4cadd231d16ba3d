/*
 * Reveals a reply with timers: a stage in which only the edits show, counted up one by one, and
 * then the text, typed out in steps. The getters read the state from which timers are held, so a
 * timer is reset before changed is emitted.
 */
#include "app/views/assistant/chat/reply_reveal.h"

using namespace std::chrono_literals;

namespace {

constexpr int kMostEdits = 5;
constexpr auto kBeforeEdits = 200ms, kBetweenEdits = 150ms, kTick = 15ms;
constexpr int kMostTicks = 166;  // Of a text however long.
constexpr int kTicksToFollow = 10;

}  // namespace

ReplyReveal::ReplyReveal(Clock& clock, std::optional<int> edits, qsizetype textLength)
    : clock_(clock), length_(textLength) {
  if (!edits) {
    type();
    return;
  }
  stage_ = clock.startTimer(std::min(500ms + 150ms * *edits, 3000ms), [this] {
    stage_.reset();
    if (isTypedOut_) type();
    Q_EMIT changed();
    Q_EMIT editsShown();
  });
  const int shown = std::min(*edits, kMostEdits);
  if (shown == 0) return;
  edits_ = clock.startTimer(kBeforeEdits, [this, shown] {
    edits_ = clock_.every(kBetweenEdits, [this, shown] {
      if (++shownEdits_ >= shown) edits_.reset();
      Q_EMIT changed();
    });
  });
}

void ReplyReveal::type() {
  if (length_ == 0) return;
  // Rounded up, so that no text takes more than 166 ticks: 1000 characters go 7 at a time and are
  // through after 143.
  const qsizetype perTick = (length_ + kMostTicks - 1) / kMostTicks;
  typing_ = clock_.every(kTick, [this, perTick] {
    characters_ += perTick;
    if (characters_ >= length_) typing_.reset();
    Q_EMIT changed();
    if (++ticks_ % kTicksToFollow == 0 || !typing_) Q_EMIT grown();
  });
}

void ReplyReveal::stopTyping() {
  // Also holds when typing has not begun: the end of the stage then skips type and the whole text
  // shows.
  isTypedOut_ = false;
  if (!std::exchange(typing_, nullptr)) return;
  Q_EMIT changed();
}
