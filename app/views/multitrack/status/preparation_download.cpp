/*
 * Tells whether a preparation's tracks are here, and requests or cancels their download. Another
 * queue or preparation leads to `follow()`, which replaces the watches of the old one: transfers
 * start a `look()` at the queue, and the download tracker delivers progress. The flags of a
 * request or a cancellation bridge the time until an answer comes. What returns from a wait is
 * checked against the current preparation before it changes anything.
 */
#include "app/views/multitrack/status/preparation_download.h"

#include <QPointer>
#include <QScopeGuard>
#include <cmath>

#include "app/l10n/byte_format.h"
#include "core/waiting/best_effort.h"

void PreparationDownload::componentComplete() {
  // QML calls this once the properties are set, so `session_` can be used here.
  connect(session_, &CubitBase::stateChanged, this, &PreparationDownload::followAccount);
  followAccount();
}

void PreparationDownload::setPreparation(const MultitrackPreparation& preparation) {
  if (preparation == preparation_) return;
  const bool isOther = preparation.id != preparation_.id;
  preparation_ = preparation;
  // The same preparation with other content keeps its running request and its failure, but is
  // still followed anew below.
  if (isOther) {
    isKnown_ = isRequesting_ = isCancelling_ = false;
    failure_.clear();
  }
  // Before the component is complete there is no queue yet; `followAccount()` catches up on this.
  if (queue_) follow();
}

void PreparationDownload::followAccount() {
  const auto queue = session_->state().multitrackQueue;
  // The session's state also changes for other reasons. Without this the watches would be set up
  // again each time.
  if (queue == std::exchange(queue_, queue)) return;
  isKnown_ = false;
  follow();
}

void PreparationDownload::follow() {
  transfers_ = {};
  downloads_.reset();
  progress_ = {};
  Q_EMIT changed();
  Q_EMIT progressChanged();
  if (!queue_) return;
  transfers_ = queue_->repository().watchTransfers([this] { launch(look(), "looking for tracks"); });
  if (const auto& tracker = session_->state().downloadTracker)
    downloads_ = tracker->watchByTag(preparation_.id, [this](const DownloadGroupProgress& progress) {
      progress_ = progress;
      Q_EMIT progressChanged();
    });
}

Task<> PreparationDownload::look() {
  const QPointer self(this);
  // One after the other: an older answer must not come last.
  looksAgain_ = true;
  // While a look runs, further calls just leave `looksAgain_` set: three of them lead to one more
  // pass, not three.
  if (std::exchange(isLooking_, true)) co_return;
  // Runs also when a look throws. Otherwise `isLooking_` would stay set and block every later
  // look.
  const auto done = qScopeGuard([self] {
    if (self) self->isLooking_ = false;
  });
  while (self && queue_ && std::exchange(looksAgain_, false)) co_await lookOnce();
}

Task<> PreparationDownload::lookOnce() {
  const QPointer self(this);
  // Copies, since both members may be replaced during the waits; the comparison below then drops
  // the outdated answer.
  const auto queue = queue_;
  const MultitrackPreparation preparation = preparation_;
  const bool isHere = co_await queue->available(co_await queue->newestHere(preparation));
  const bool isRequested = (co_await queue->repository().downloadRequests()).value(preparation.id);
  if (!self || queue != queue_ || preparation != preparation_) co_return;
  isKnown_ = true;
  isHere_ = isHere;
  isRequested_ = isRequested;
  // With the files here the request is fulfilled. Until then the flag stays, so that
  // `isDownloading()` holds even before the request is listed.
  if (isHere) isRequesting_ = false;
  Q_EMIT changed();
}

double PreparationDownload::fraction() const {
  const auto known = progress_.fraction();
  return (known ? known : progress_.averageFraction).value_or(NAN);
}

QString PreparationDownload::received() const {
  return progress_ == DownloadGroupProgress() ? QStringLiteral("Progress")
                                              : ByteFormat::formatBytes(progress_.bytesDownloaded);
}

Task<> PreparationDownload::request() {
  const QPointer self(this);
  const QString id = preparation_.id;
  isRequesting_ = true;
  failure_.clear();
  Q_EMIT changed();
  // On success `isRequesting_` stays set, for `lookOnce()` or a cancellation to clear. A failure
  // is told only if the same preparation is still shown.
  if (co_await bestEffort(queue_->requestDownload(preparation_),
                          QStringLiteral("Tracks can't be downloaded")) ||
      !self || id != preparation_.id)
    co_return;
  isRequesting_ = false;
  failure_ = QStringLiteral("Unable to start the download. Please try again.");
  Q_EMIT changed();
}

Task<> PreparationDownload::cancelDownload() {
  const QPointer self(this);
  const QString id = preparation_.id;
  if (std::exchange(isCancelling_, true)) co_return;
  failure_.clear();
  Q_EMIT changed();
  const bool isCancelled = co_await bestEffort(multitrack_->cancelDownload(preparation_),
                                               QStringLiteral("A download can't be cancelled"));
  // `setPreparation()` has already reset the flags for another preparation, so this answer must
  // not touch them.
  if (!self || id != preparation_.id) co_return;
  isCancelling_ = false;
  if (isCancelled)
    isRequesting_ = isRequested_ = false;
  else
    failure_ = QStringLiteral("Unable to cancel the download. Please try again.");
  Q_EMIT changed();
}
