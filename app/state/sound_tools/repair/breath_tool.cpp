#include "app/state/sound_tools/repair/breath_tool.h"

#include "core/waiting/finish.h"

BreathTool::BreathTool(std::shared_ptr<TranscriptEditCubit> editing)
    : editing_(std::move(editing)),
      scan_(editing_->breaths().scanProgress().listen([this](const auto&) { Q_EMIT scanMoved(); })) {
  connect(&editing_->session(), &EditSession::stateChanged, this, &BreathTool::follow);
  takeCustom();
  follow();
}

void BreathTool::follow() {
  const BreathState before = std::exchange(known_, breaths());
  const bool hasOthers = before.breaths != known_.breaths;
  if (hasOthers || visible_.isEmpty()) visible_ = known_.visibleBreaths();
  if (!isHeld_ && (hasOthers || before.breathPreset != known_.breathPreset)) takeCustom();
  Q_EMIT changed();
  Q_EMIT scanMoved();
  if (known_.breathPreset.level == BreathReductionLevel::Custom &&
      before.breathPreset.level != known_.breathPreset.level)
    Q_EMIT customChosen();
}

void BreathTool::takeCustom() {
  const BreathPreset& preset = breaths().breathPreset;
  custom_ = {firstBreathGainDb(preset), preset.minConfidence,
             breathSensitivityFor(breaths().breaths, preset.minConfidence)};
}

QString BreathTool::cancelLabel() const {
  if (progress().isFinalizing()) return QStringLiteral("Finalizing…");
  return isCancelling() ? QStringLiteral("Cancelling…") : QStringLiteral("Cancel");
}

int BreathTool::currentIndex() const {
  const auto& selected = breaths().selectedBreath;
  if (!selected) return 0;
  const auto found = std::ranges::find_if(visible_, std::bind_front(&BreathOccurrence::sameEvent, *selected));
  return found == visible_.end() ? 0 : int(found - visible_.begin());
}

void BreathTool::chooseStrength(BreathStrengths::Value strength) {
  const auto choose = [](std::shared_ptr<TranscriptEditCubit> editing, BreathReductionLevel level) -> Task<> {
    co_await editing->breaths().setBreathReduction(editing->scope(), level);
  };
  if (isEnabled()) launch(choose(editing_, BreathReductionLevel(strength)), "reducing breaths");
}

void BreathTool::previewSensitivity(double percent) {
  isHeld_ = true;
  custom_.sensitivity = percent / 100;
  custom_.minConfidence = breathMinConfidenceFor(breaths().breaths, custom_.sensitivity);
  Q_EMIT changed();
}

void BreathTool::previewReduction(double decibels) {
  isHeld_ = true;
  custom_.gainDb = -decibels;
  Q_EMIT changed();
}

void BreathTool::commitCustom() { launch(commit(editing_, custom_, this), "reducing breaths"); }

Task<> BreathTool::commit(std::shared_ptr<TranscriptEditCubit> editing, Custom custom,
                          QPointer<BreathTool> tool) {
  tool->isHeld_ = false;
  const EditResult result =
      co_await editing->breaths().setBreathCustom(editing->scope(), {custom.gainDb}, custom.minConfidence);
  if (!tool || tool->isHeld_ || result == EditResult::Applied) co_return;
  tool->takeCustom();
  Q_EMIT tool->changed();
}

void BreathTool::scan() {
  const auto scan = [](std::shared_ptr<TranscriptEditCubit> editing) -> Task<> {
    co_await editing->breaths().scanBreaths(editing->scope());
  };
  launch(scan(editing_), "scanning for breaths");
}

void BreathTool::showCurrent() {
  if (isEnabled() && !visible_.isEmpty()) editing_->breaths().selectBreath(visible_[currentIndex()]);
}

std::optional<BreathOccurrence> BreathTool::find(const QString& unitId, const QString& key) const {
  const quint64 unit = unitId.toULongLong();
  const bool isRemoved = key.startsWith(removedKey);
  const QString event = isRemoved ? key.mid(removedKey.size()) : key;
  for (const BreathOccurrence& breath : isRemoved ? breaths().removedBreaths : breaths().breaths)
    if (breath.unitId == unit && breath.eventId == event) return breath;
  return std::nullopt;
}

void BreathTool::preview(const BreathOccurrence& breath) {
  launch(editing_->breaths().previewBreath(editing_->scope(), breath), "playing a breath");
}

void BreathTool::treat(const BreathOccurrence& breath, const QString& action) {
  launch(finish(editing_->breaths().treatBreath(editing_->scope(), breath, action)), "treating a breath");
}
