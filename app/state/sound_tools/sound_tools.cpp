/*
 * Builds the tools around one shared cubit and looks after the effects' availability. The
 * session's soundChanged is passed on as effectsChanged, and a retry sends the same signal when it
 * starts and when it ends, so one notifier covers both the stored reason and the running retry.
 */
#include "app/state/sound_tools/sound_tools.h"

#include "app/state/editing/sound/effects.h"
#include "ui_kit/views/toasts/orvo_toast.h"

// The speakers are built before the mixer and the places, which are handed a reference to them.
// The members must stay declared in that order.
SoundTools::SoundTools(std::shared_ptr<TranscriptEditCubit> editing, TimelineDelegate& people)
    : editing_(std::move(editing)),
      speakers_(editing_, people),
      mixer_(editing_, speakers_),
      velmor_(editing_),
      places_(editing_, speakers_),
      breaths_(editing_),
      repair_(editing_),
      pauses_(editing_) {
  // These are members or belong to members, so the QML engine's garbage collector must not delete
  // them.
  for (QObject* each : std::initializer_list<QObject*>{this, &mixer_, &velmor_, &places_, &breaths_, &repair_,
                                                       &pauses_, mixer_.speakers(), mixer_.levels(),
                                                       places_.speakers(), places_.levels()})
    QJSEngine::setObjectOwnership(each, QJSEngine::CppOwnership);
  connect(&editing_->session(), &EditSession::soundChanged, this, &SoundTools::effectsChanged);
}

bool SoundTools::areEffectsUnavailable() const {
  return editing_->state().sound.effects.effectsUnavailableReason.has_value();
}

void SoundTools::retryEffectsSetup() {
  // The exchange marks the retry as running and tells whether one already was: the first call gets
  // false and goes on, and a second gets true and returns.
  if (std::exchange(retryingEffects_, true)) return;
  Q_EMIT effectsChanged();
  launch(retry(editing_, this), "trying the effects again");
}

Task<> SoundTools::retry(std::shared_ptr<TranscriptEditCubit> editing, QPointer<SoundTools> tools) {
  const bool works = co_await editing->effects().retryEffectsSetup(editing->scope());
  if (!tools) co_return;
  // Cleared before either signal, so that whoever hears them can start another retry at once.
  tools->retryingEffects_ = false;
  Q_EMIT tools->effectsChanged();
  if (!works) Q_EMIT tools->effectsRetryFailed();
}

void SoundTools::showEffectsUnavailable(bool afterRetry) {
  OrvoToast::show(afterRetry
                      ? QStringLiteral("It still isn't available. Please contact support if this keeps "
                                       "happening.")
                      : QStringLiteral("These controls can't change your audio right now. If trying again "
                                       "doesn't help, contact support."),
                  {.type = OrvoToastType::Error, .title = QStringLiteral("Audio processing is unavailable")});
}
