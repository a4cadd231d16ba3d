/*
 * Turns what the user does to the repair controls into edits on the shared cubit, and launches
 * each as a coroutine. What the getters show comes from the session's state, so a stateChanged is
 * passed on as changed. A level that is let go is held under its control's key, its edit runs, and
 * finish then hands back the number of that hold.
 */
#include "app/state/sound_tools/repair/repair_tool.h"

#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/text/staged_audio.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

// In percent, while the state keeps a fraction. It is only shown, and only while no amount is
// stored.
constexpr double kUsualWordPercent = 70;

/// With what went wrong told to the user, unless the edit does that itself.
Task<> tell(Task<EditResult> edit, QString failure = {}) {
  // An empty failure text means that a failed edit stays silent here.
  if (co_await edit == EditResult::Failed && !failure.isEmpty())
    OrvoToast::show(failure, {.type = OrvoToastType::Error});
}

// Takes the pointer by value, so the cubit lives in the coroutine until the separation ends, even
// when the tool is gone.
Task<> separateAll(std::shared_ptr<TranscriptEditCubit> editing) {
  co_await editing->separation().applySeparation(editing->scope(), true, true);
}

}  // namespace

RepairTool::RepairTool(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::stateChanged, this, [this] {
    Q_EMIT changed();
    // The exchange stores the new answer and returns the old one, so the signal comes on the step
    // from no amount to some, not on later changes of it.
    if (!std::exchange(hadWordAmount_, hasWordAmount()) && hasWordAmount()) Q_EMIT wordAmountChosen();
  });
}

int RepairTool::wordPercent() const {
  const auto amount = sound().treatments.wordVolumeCorrectionAmount;
  // Rounded, not cut off: a product of 28.9999 shows as 29, where a bare cast would give 28.
  return int(std::lround(held_.shown(words, amount ? *amount * 100 : kUsualWordPercent)));
}

void RepairTool::repairPlosives(bool repaired) {
  if (isRepairingPlosives()) return;
  launch(tell(editing_->treatments().setPlosiveRepairEnabled(editing_->scope(), repaired),
              QStringLiteral("Couldn't apply plosive repair")),
         "repairing plosives");
}

void RepairTool::levelWords(bool levelled) {
  // Asking for what already holds starts no edit.
  if (canLevelWords() && levelled != areWordsLevelled())
    launch(tell(editing_->treatments().setWordVolumeCorrectionEnabled(editing_->scope(), levelled)),
           "levelling words");
}

void RepairTool::separate() {
  if (canSeparate()) launch(separateAll(editing_), "separating music and noise");
}

void RepairTool::importMusic() {
  if (canImport())
    launch(tell(editing_->stagedAudio().pickAndImportBackgroundMusic(editing_->scope())),
           "importing background music");
}

void RepairTool::hold(const QString& control, double value) {
  held_.hold(control, value);
  Q_EMIT changed();
}

void RepairTool::commit(const QString& control, double value, Task<EditResult> edit) {
  // Held before the edit is launched, so the control doesn't jump back to the stored level
  // meanwhile.
  const quint64 change = held_.hold(control, value);
  Q_EMIT changed();
  launch(finish(std::move(edit), this, control, change), "setting a level");
}

Task<> RepairTool::finish(Task<EditResult> edit, QPointer<RepairTool> tool, QString control, quint64 change) {
  co_await edit;
  // The tool may have been destroyed while the edit ran.
  if (!tool) co_return;
  // The result isn't looked at: a failed edit is answered like an applied one.
  tool->held_.answered(control, change);
  Q_EMIT tool->changed();
}

void RepairTool::commitWordPercent(double percent) {
  // The reverse of wordPercent: 70 is stored as 0.7.
  commit(words, percent,
         editing_->treatments().setWordVolumeCorrectionAmount(editing_->scope(), percent / 100));
}

void RepairTool::commitNoise(double decibels) {
  commit(noise, decibels, editing_->levels().setBackgroundNoiseGlobalDb(editing_->scope(), {decibels}));
}

void RepairTool::previewMusic(double decibels) {
  hold(music, decibels);
  // Unlike words and noise, music also reaches the levels while its control still moves.
  editing_->levels().setBackgroundMusicGlobalDbLive(editing_->scope(), {decibels});
}

void RepairTool::commitMusic(double decibels) {
  commit(music, decibels, editing_->levels().setBackgroundMusicGlobalDb(editing_->scope(), {decibels}));
}
