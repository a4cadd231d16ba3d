/*
 * Turns the reported steps into labels and lets them through one per kLabelTime. A label shows at
 * once if no pace timer runs and otherwise waits in a short queue, from which the timer takes the
 * next. A second timer, started anew by each call of show during work, adds a label when no call
 * comes for kStallTime.
 */
#include "app/views/assistant/chat/thinking_labels.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kLabelTime = 800ms;
constexpr auto kStallTime = 15s;
constexpr size_t kMostWaiting = 3;

}  // namespace

void ThinkingLabels::show(ThinkingStep step, const QString& toolLabel) {
  const bool isWorking = step == ThinkingStep::Thinking || step == ThinkingStep::Executing;
  const bool wasStalled = std::exchange(isStalled_, false);
  // After a stall even the same step counts as new, so that its label replaces "Still working...".
  const bool isSame =
      step == step_ && (step != ThinkingStep::Executing || toolLabel == toolLabel_) && !wasStalled;
  step_ = step;
  toolLabel_ = toolLabel;
  stall_ = !isWorking ? nullptr : clock_.startTimer(kStallTime, [this] {
    isStalled_ = true;
    enqueue(QStringLiteral("Still working..."));
  });
  if (isSame) return;
  if (!isWorking) {
    pace_.reset();
    waiting_.clear();
    return showNow(step == ThinkingStep::Error ? QStringLiteral("Something went wrong") : QString());
  }
  enqueue(step == ThinkingStep::Thinking ? QStringLiteral("Thinking...")
          : toolLabel.isEmpty()          ? QStringLiteral("Working...")
                                         : toolLabel);
}

void ThinkingLabels::enqueue(const QString& label) {
  if (label == (waiting_.empty() ? label_ : waiting_.back())) return;
  if (!pace_) return showNow(label), void(pace_ = clock_.startTimer(kLabelTime, [this] { showNext(); }));
  // The oldest waiting label gives way, so the newest is never lost.
  if (waiting_.size() >= kMostWaiting) waiting_.pop_front();
  waiting_.push_back(label);
}

void ThinkingLabels::showNext() {
  pace_.reset();
  while (!waiting_.empty()) {
    const QString next = waiting_.front();
    waiting_.pop_front();
    // Dropping labels can bring the shown one to the front: with A shown and B, A, C waiting, a
    // new D drops B.
    if (next == label_) continue;
    showNow(next);
    pace_ = clock_.startTimer(kLabelTime, [this] { showNext(); });
    return;
  }
}

void ThinkingLabels::showNow(const QString& label) {
  label_ = label;
  Q_EMIT changed();
}
