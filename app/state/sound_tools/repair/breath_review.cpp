#include "app/state/sound_tools/repair/breath_review.h"

BreathReview::BreathReview(QObject* parent) : QObject(parent) {
  connect(this, &BreathReview::inputsChanged, this, &BreathReview::follow);
}

void BreathReview::setTool(BreathTool* tool) {
  if (tool == tool_) return;
  if (tool_) tool_->disconnect(this);
  tool_ = tool;
  if (tool) connect(tool, &BreathTool::changed, this, &BreathReview::follow);
  Q_EMIT inputsChanged();
}

void BreathReview::follow() {
  if (!tool_ || unitId_.isEmpty()) return;
  auto now = tool_->find(unitId_, key_);
  // An edit may have moved the breath that is reviewed into another unit.
  const BreathState& state = tool_->breaths();
  if (!now && known_ && state.breathReviewOpen && state.selectedBreath &&
      sameBreathSource(*known_, *state.selectedBreath))
    now = state.selectedBreath;
  isFound_ = now.has_value();
  if (now) {
    const bool isOther = known_ && !known_->sameEvent(*now) && !sameBreathSource(*known_, *now);
    known_ = now;
    shown_ = ShownBreath(*now);
    if (isOther) Q_EMIT replaced();
  }
  Q_EMIT changed();
}

void BreathReview::select() const {
  if (isFound_ && !key_.startsWith(BreathTool::removedKey))
    tool_->editing()->breaths().selectBreath(*known_, false);
}

void BreathReview::preview() const {
  if (isEnabled()) tool_->preview(*known_);
}

void BreathReview::treat(const QString& action) const {
  if (isEnabled()) tool_->treat(*known_, action);
}
