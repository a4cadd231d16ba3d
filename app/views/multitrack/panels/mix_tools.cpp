/*
 * Runs the automatic mix and the cancelling of a reverb reduction through the multitrack cubit,
 * and turns the cubit's state into values to show. A mix lasts from setting `mixingSince_` to its
 * reset; meanwhile a ticker emits `mixChanged` every second, so that the elapsed time is read
 * anew. The volume points of all tracks are taken before and after the mix, to count the changed
 * tracks and to notice later edits. Both coroutines hold a `QPointer`, because the object may be
 * gone when they resume.
 */
#include "app/views/multitrack/panels/mix_tools.h"

#include <QPointer>
#include <algorithm>

#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;

void MixTools::setMultitrack(MultitrackCubit* multitrack) {
  multitrack_ = multitrack;
  connect(multitrack, &CubitBase::stateChanged, this, &MixTools::tracksChanged);
  connect(multitrack, &MultitrackCubit::dereverbProgressChanged, this, &MixTools::followDereverb);
}

// ---- The automatic mix

QString MixTools::elapsed() const {
  return mixingSince_ ? formatElapsed(mixingSince_->secsTo(clock_.now())) : QString();
}

int MixTools::audibleTracks() const {
  return int(std::ranges::count_if(multitrack_->state().tracks, [](const PreparationTrack& track) {
    return !track.muted && track.gain > 0;
  }));
}

bool MixTools::hasVolumePoints() const {
  return std::ranges::any_of(multitrack_->state().tracks,
                             [](const PreparationTrack& track) { return !track.points.isEmpty(); });
}

// Any later change of the points, or a track added or removed, makes the comparison fail and gives
// 0. Going back to the same points brings the count back.
int MixTools::appliedTracks() const {
  return changedTracks_ > 0 && !isMixing() && envelopes() == mixed_ ? changedTracks_ : 0;
}

MixTools::Envelopes MixTools::envelopes() const {
  Envelopes all;
  for (const PreparationTrack& track : multitrack_->state().tracks) all.insert(track.id, track.points);
  return all;
}

Task<> MixTools::mix(bool muteInactive, bool keepShortReactions) {
  const QPointer self(this);
  if (isMixing() || !multitrack_->isReady() || multitrack_->isSaving()) co_return;
  mixingSince_ = clock_.now();
  isCancellingMix_ = false;
  ticker_ = clock_.every(1s, [this] { Q_EMIT mixChanged(); });
  Q_EMIT mixChanged();
  const Envelopes before = envelopes();
  co_await multitrack_->autoMix(muteInactive, !keepShortReactions);
  if (!self) co_return;
  ticker_.reset();
  mixingSince_.reset();
  // After a cancelled or failed mix `mixed_` and the count stay those of the mix before.
  if (!isCancellingMix_ && multitrack_->error().isEmpty()) {
    mixed_ = envelopes();
    changedTracks_ = 0;
    // Each comparison adds 0 or 1. A track that wasn't there before is compared with empty points,
    // so it counts once it has some.
    for (const auto& [id, points] : mixed_.asKeyValueRange()) changedTracks_ += points != before.value(id);
  }
  Q_EMIT mixChanged();
  // `appliedTracks` also depends on the end of the mix and on `mixed_`, which the cubit's own
  // signal doesn't cover.
  Q_EMIT tracksChanged();
}

void MixTools::cancelAutoMix() {
  // Set before the cubit is told, so that `mix()` sees it however soon it resumes.
  isCancellingMix_ = true;
  Q_EMIT mixChanged();
  multitrack_->cancelAutoMix();
}

// ---- Room reverb

void MixTools::setDereverb(const QString& trackId, int level) {
  multitrack_->setDereverb(trackId.isEmpty() ? std::nullopt : std::optional(trackId), level);
}

QVariantMap MixTools::dereverbFailures() const {
  QVariantMap failures;
  for (const auto& [id, reason] : multitrack_->state().dereverbFailed.asKeyValueRange())
    failures.insert(id, reason);
  return failures;
}

void MixTools::followDereverb() {
  const QString id = multitrack_->dereverbTrackId();
  if (id.isEmpty()) timeLeft_ = {};  // The same track may come again later.
  dereverbTimeLeft_ =
      id.isEmpty() ? QString() : timeLeft_.update(id, multitrack_->dereverbFraction(), clock_.now());
  Q_EMIT dereverbChanged();
}

Task<> MixTools::endDereverb() {
  const QPointer self(this);
  // A second call while the first still waits ends here.
  if (std::exchange(isCancellingDereverb_, true)) co_return;
  Q_EMIT dereverbChanged();
  co_await bestEffort(multitrack_->cancelDereverb(),
                      QStringLiteral("Reverb reduction couldn't be cancelled"));
  if (!self) co_return;
  isCancellingDereverb_ = false;
  Q_EMIT dereverbChanged();
}
