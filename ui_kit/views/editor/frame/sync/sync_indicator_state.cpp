/*
 * Derives one sync state and its tooltip from a source's online, unsaved and uploading flags.
 * Signals from the source lead to slots that note when a flag falls, keep a short "saving" hold
 * and the time of the last upload, and then announce a change. The visual and the tooltip are
 * worked out anew whenever they are read.
 */
#include "ui_kit/views/editor/frame/sync/sync_indicator_state.h"

#include <QLocale>

using namespace std::chrono_literals;

void SyncIndicatorState::setSource(SyncSource* source) {
  if (source_) source_->disconnect(this);
  source_ = source;
  recentlySaved_.reset();
  if (source_) {
    // Taken from the new source, so that its first signal is compared with its own state and not
    // the former source's.
    wasUploading_ = source_->isUploading();
    wasUnsaved_ = source_->isUnsaved();
    connect(source_, &SyncSource::onlineChanged, this, &SyncIndicatorState::changed);
    connect(source_, &SyncSource::uploadingChanged, this, &SyncIndicatorState::uploadingChanged);
    connect(source_, &SyncSource::unsavedChanged, this, &SyncIndicatorState::unsavedChanged);
  }
  Q_EMIT changed();
}

void SyncIndicatorState::uploadingChanged() {
  // exchange() returns the old value and stores the new one, so this is true only on the step from
  // uploading to not uploading.
  const bool ended = std::exchange(wasUploading_, source_->isUploading()) && !wasUploading_;
  if (ended) {
    // Nothing is left to wait for, so the six seconds are cut short.
    recentlySaved_.reset();
    if (source_->isOnline()) lastSynced_ = clock_.now();
  }
  Q_EMIT changed();
}

void SyncIndicatorState::unsavedChanged() {
  const bool saved = std::exchange(wasUnsaved_, source_->isUnsaved()) && !wasUnsaved_;
  if (saved)
    recentlySaved_ = clock_.startTimer(6s, [this] {
      // visual() tests this handle, so it must be emptied before the change is announced.
      recentlySaved_.reset();
      Q_EMIT changed();
    });
  Q_EMIT changed();
}

// The order is the priority: an unsaved edit shows as pending even during the hold of an earlier
// save.
SyncVisual SyncIndicatorState::visual() const {
  if (!source_) return SyncVisual::Saved;
  if (!source_->isOnline()) return SyncVisual::Offline;
  if (source_->isUnsaved()) return SyncVisual::Pending;
  if (recentlySaved_) return SyncVisual::Active;
  if (!source_->isUploading()) return SyncVisual::Saved;
  return uploadingCountsAsSaving_ ? SyncVisual::Active : SyncVisual::Pending;
}

QString SyncIndicatorState::tooltip() const {
  switch (visual()) {
    case SyncVisual::Offline:
      return offlineTooltip();
    case SyncVisual::Pending:
      return strings_.syncPending;
    case SyncVisual::Active:
      return strings_.syncSaving;
    case SyncVisual::Saved:
      return strings_.syncSaved;
  }
  return {};
}

QString SyncIndicatorState::offlineTooltip() const {
  // visual() has found a source before this is called. Without a running upload the last time
  // isn't mentioned, even if known.
  if (!source_->isUploading() || !lastSynced_) return strings_.offlineTooltipNoHistory;
  const QDateTime saved = lastSynced_->toLocalTime();
  // Counts calendar days in local time, not spans of 24 hours.
  const qint64 daysAgo = saved.date().daysTo(clock_.now().toLocalTime().date());
  const QString day = daysAgo == 0   ? strings_.today
                      : daysAgo == 1 ? strings_.yesterday
                                     : saved.toString(QStringLiteral("dd/MM/yyyy"));
  // The English locale keeps AM and PM whatever the system's language: 15:41 gives "03:41 PM".
  const QString time = QLocale(QLocale::English).toString(saved, QStringLiteral("hh:mm AP"));
  return strings_.offlineTooltip(day + QStringLiteral(", ") + time);
}
