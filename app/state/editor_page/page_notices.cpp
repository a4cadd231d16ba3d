/*
 * Turns the editing state into what the editor shows while it is busy: a notice, a progress and a
 * failure text. Three session signals and two progress streams all lead to follow(), which works
 * out the three values afresh and signals those that differ from the last. cancel() goes the other
 * way and picks the part to ask by the busy reason.
 */
#include "app/state/editor_page/page_notices.h"

#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/text/corrections.h"

namespace {

QString labelOf(BusyReason reason) {
  // There is no default, so a compiler that warns of unhandled enum values can point to a new
  // reason. At run time such a reason would get an empty label.
  switch (reason) {
    case BusyReason::applyingEdits:
    case BusyReason::applyingGroup:
      return QStringLiteral("Applying edits…");
    case BusyReason::discardingEdits:
    case BusyReason::discardingGroup:
      return QStringLiteral("Discarding edits…");
    case BusyReason::removingFillerWords:
      return QStringLiteral("Removing filler words…");
    case BusyReason::removingProfanity:
      return QStringLiteral("Removing profanity…");
    case BusyReason::preparingPlosiveRepair:
      return QStringLiteral("Applying plosive repair");
    case BusyReason::separatingMusic:
      return QStringLiteral("Separating music from speech");
    case BusyReason::separatingNoise:
      return QStringLiteral("Separating background noise");
    case BusyReason::correctingWordVolume:
      return QStringLiteral("Balancing word volume");
    case BusyReason::autoLeveling:
      return QStringLiteral("Balancing speakers");
    case BusyReason::regeneratingAudio:
      return QStringLiteral("Regenerating audio…");
    case BusyReason::pasting:
      return QStringLiteral("Pasting…");
    case BusyReason::scanningBreaths:
      return QStringLiteral("Detecting breaths");
    case BusyReason::treatingBreaths:
      return QStringLiteral("Applying breath treatment…");
    case BusyReason::applyingCorrection:
      return QStringLiteral("Applying correction…");
  }
  return {};
}

/// One edits on while speech is made or the sound is only listened to: what comes of it finds its words
/// again. It can be cancelled.
bool letsEditOn(BusyReason reason) {
  // A reason that isn't listed blocks input, unless notice() exempts it, and can't be cancelled.
  // Listing one makes notice() offer a cancel, so cancel() then has to reach the part that does
  // the work.
  switch (reason) {
    case BusyReason::applyingCorrection:
    case BusyReason::regeneratingAudio:
    case BusyReason::preparingPlosiveRepair:
    case BusyReason::scanningBreaths:
      return true;
    default:
      return false;
  }
}

}  // namespace

PageNotices::PageNotices(std::shared_ptr<TranscriptEditCubit> editing)
    : editing_(std::move(editing)),
      notice_(notice()),
      scan_(editing_->breaths().scanProgress().listen([this](const auto&) { follow(); })),
      work_(editing_->session().busy().progress().listen([this](const auto&) { follow(); })) {
  connect(&editing_->session(), &EditSession::busyChanged, this, &PageNotices::follow);
  connect(&editing_->session(), &EditSession::soundChanged, this, &PageNotices::follow);
  connect(&editing_->session(), &EditSession::textChanged, this, &PageNotices::follow);
}

BusyNotice PageNotices::notice() const {
  const TranscriptEditState& state = editing_->state();
  BusyNotice notice{.shown = state.busy.showBusyOverlay || state.text.isImporting};
  // An import goes before a busy reason: when both are set, the import's label is shown and the
  // reason isn't looked at.
  if (state.text.isImporting) {
    notice.label = QStringLiteral("Importing audio…");
    notice.blocksInput = false;  // It finds its place when it comes.
    return notice;
  }
  // The overlay can be asked for without a reason; the notice is then shown with no label of its
  // own.
  if (!state.busy.busyReason) return notice;
  const BusyReason reason = *state.busy.busyReason;
  notice.label = labelOf(reason);
  // This takes a moment, for which edits wait.
  const bool isSeparation = reason == BusyReason::separatingNoise || reason == BusyReason::separatingMusic;
  // Three outcomes: pasting blocks input and can't be cancelled, regenerating audio leaves input
  // free and can be cancelled, and separating noise leaves it free but can't be cancelled.
  notice.blocksInput = !letsEditOn(reason) && !isSeparation;
  notice.canCancel = letsEditOn(reason);
  if (reason == BusyReason::scanningBreaths) {
    const BreathScanProgress& scan = editing_->breaths().scanProgress().value();
    const bool isCancelling = state.sound.breaths.breathScanCancelling;
    notice.label = breathScanOverlayLabel(isCancelling, scan);
    // Replaces the general answer from above: no cancel is offered once one is under way or when
    // the scan is finalizing.
    notice.canCancel = !isCancelling && !scan.isFinalizing();
  }
  return notice;
}

double PageNotices::currentProgress() const {
  const auto reason = editing_->state().busy.busyReason;
  // A search for breaths tells the time that is left; how far it is stands in its own section.
  const bool isKnown =
      reason == BusyReason::preparingPlosiveRepair || reason == BusyReason::correctingWordVolume;
  // Without a reason both comparisons are false and the result is 0. It is also 0 for work with no
  // known progress, whatever the stream holds, and for known work that has reported nothing yet.
  return isKnown ? editing_->session().busy().progress().value().value_or(0) : 0;
}

void PageNotices::follow() {
  // Each value is stored before its signal goes out, so a listener that reads busy() or progress()
  // at once gets the new one.
  if (const BusyNotice now = notice(); now != std::exchange(notice_, now)) Q_EMIT busyChanged();
  if (const double now = currentProgress(); now != std::exchange(progress_, now)) Q_EMIT progressChanged();
  if (const QString now = failure(); now != std::exchange(failure_, now)) Q_EMIT failureChanged();
}

void PageNotices::cancel() {
  // Asked of the state rather than of notice_, as the label and flags there no longer tell the
  // reason. The last branch serves corrections and regenerated audio, and also takes whatever else
  // is running, or nothing.
  const auto reason = editing_->state().busy.busyReason;
  if (reason == BusyReason::scanningBreaths)
    editing_->breaths().requestBreathScanCancel();
  else if (reason == BusyReason::preparingPlosiveRepair)
    editing_->treatments().requestPlosiveRepairCancel();
  else
    editing_->corrections().requestCorrectionCancel();
}

void PageNotices::dismissFailure() { editing_->corrections().dismissCorrectionFailure(); }
