#include "app/state/storage/storage_contents.h"

#include "app/l10n/app_localizations.h"
#include "app/l10n/byte_format.h"
#include "core/values/time_format_utils.h"

QString StoredItem::detail() const {
  const QString day = TimeFormatUtils::formatShortDate(date);
  return isMultitrack ? day + QStringLiteral(" · Multitrack") : day;
}

QString StoredItem::size() const { return ByteFormat::formatBytes(bytes); }

void StorageContents::componentComplete() {
  connect(session_, &CubitBase::stateChanged, this, &StorageContents::followSession);
  followSession();
}

void StorageContents::followSession() {
  const auto storage = session_->state().storage;
  if (storage == storage_) return;
  if (storage_) storage_->disconnect(this);
  storage_ = storage;
  if (storage_) {
    connect(storage_.get(), &CubitBase::stateChanged, this, &StorageContents::followStorage);
    refresh();
  }
  followStorage();
}

void StorageContents::followStorage() {
  static const auto nothing = std::make_shared<const PodcastStorageSnapshot>();
  const auto snapshot = storage_ ? storage_->state().snapshot : nothing;
  const QSet<QString> removing = storage_ ? storage_->state().removingIds : QSet<QString>();
  if (snapshot != snapshot_) {
    snapshot_ = snapshot;
    entries_ = snapshot->localEntries();
  }
  std::vector<StoredItem> items;
  items.reserve(entries_.size());
  for (const LocalStorageEntry& entry : std::as_const(entries_))
    items.push_back({.id = entry.id,
                     .title = entry.title,
                     .date = entry.date,
                     .bytes = entry.bytes,
                     .isMultitrack = entry.preparation.has_value(),
                     .isRemoving = removing.contains(entry.id)});
  items_.assign(std::move(items));
  version_++;
  Q_EMIT changed();
}

QString StorageContents::freeText() const {
  return snapshot_->volumeFreeBytes ? AppLocalizations::storageFreeBytes(
                                          ByteFormat::formatBytes(qint64(*snapshot_->volumeFreeBytes)))
                                    : QStringLiteral("Storage on this device");
}

QString StorageContents::totalText() const {
  return snapshot_->volumeTotalBytes
             ? AppLocalizations::storageTotalOnDevice(
                   ByteFormat::formatBytes(qint64(*snapshot_->volumeTotalBytes)), QStringLiteral("PC"))
             : QStringLiteral("Capacity unavailable");
}

QStringList StorageContents::legend() const {
  QString others = QStringLiteral("Other files"), unused = QStringLiteral("Free space");
  const qint64 total = qint64(snapshot_->volumeTotalBytes.value_or(0));
  const qint64 free = qint64(snapshot_->volumeFreeBytes.value_or(0));
  if (snapshot_->volumeTotalBytes)
    others += ' ' + ByteFormat::formatBytes(std::clamp<qint64>(total - free - snapshot_->appBytes, 0, total));
  if (snapshot_->volumeFreeBytes) unused += ' ' + ByteFormat::formatBytes(free);
  return {AppLocalizations::storageAppUsage(ByteFormat::formatBytes(snapshot_->appBytes)), others, unused};
}

QString StorageContents::countText() const {
  qint64 bytes = 0;
  for (const LocalStorageEntry& entry : entries_) bytes += entry.bytes;
  return AppLocalizations::storagePodcastCount(int(entries_.size())) + ", " + ByteFormat::formatBytes(bytes);
}

void StorageContents::refresh() {
  if (storage_) launch(storage_->refresh(), "Reading what is stored here");
}

void StorageContents::removeAll() { launch(actions_->confirmRemoveAllCopies(), "Removing local copies"); }

QVariant StorageContents::menuOf(const QString& id, int) const {
  const auto entry = std::ranges::find(entries_, id, &LocalStorageEntry::id);
  if (entry == entries_.end()) return {};
  const auto items = entry->recording ? actions_->removeLocalCopyActions(*entry->recording)
                                      : actions_->removeLocalCopyActions(*entry->preparation);
  return QVariant::fromValue(items.empty() ? ActionGroups() : ActionGroups{items});
}
