#include "app/repositories/multitrack_repository.h"

#include <algorithm>

#include "core/reports/logger.h"
#include "core/values/time_format_utils.h"
#include "sync/attachment.h"

namespace {

struct Revision {
  MultitrackPreparation preparation;
  QDateTime editedAt;

  /// What is gone for good stays gone, and what became a recording stays linked to it.
  auto rank() const {
    return std::tuple(preparation.deleted, preparation.recordingId.has_value(), editedAt,
                      preparation.revisionId);
  }
};

std::optional<Revision> readRevision(const Row& row) {
  try {
    const auto preparation = MultitrackPreparation::fromRow(row);
    if (const auto editedAt = TimeFormatUtils::parseStored(preparation.editedAt))
      return Revision{preparation, *editedAt};
    AppLogger::warning("Left out a preparation without a time");
  } catch (const std::exception& error) {
    AppLogger::warning("Left out a preparation that can't be read", error);
  }
  return std::nullopt;
}

QList<MultitrackPreparation> readAll(Reader& reader, const QString& ownerId,
                                     MultitrackRepository::Include include) {
  QHash<QString, Revision> newest;
  reader.each(
      "SELECT * FROM multitrack_preparations WHERE owner_id = ?1 UNION ALL SELECT * FROM "
      "local_multitrack_preparations WHERE owner_id = ?1",
      {ownerId}, [&](const Row& row) {
        const auto revision = readRevision(row);
        if (!revision) return;
        const auto known = newest.find(revision->preparation.id);
        if (known == newest.end())
          newest.insert(revision->preparation.id, *revision);
        else if (known->rank() < revision->rank())
          *known = *revision;
      });
  newest.removeIf([&](const auto& entry) {
    const MultitrackPreparation& preparation = entry.value().preparation;
    return preparation.deleted || (include == MultitrackRepository::Present && preparation.isTrashed());
  });
  QList<Revision> revisions = newest.values();
  std::ranges::sort(revisions, std::ranges::greater(), [](const Revision& revision) {
    return std::pair(revision.editedAt, revision.preparation.revisionId);
  });
  QList<MultitrackPreparation> result;
  for (const Revision& revision : revisions) result.append(revision.preparation);
  return result;
}

}  // namespace

Task<QList<MultitrackPreparation>> MultitrackRepository::getAll(Include include) const {
  return database_->read([=, owner = ownerId_](Reader& reader) { return readAll(reader, owner, include); });
}

WatchQuery MultitrackRepository::watchAll(std::function<void(QList<MultitrackPreparation>)> changed,
                                          WatchFailed failed, Include include) const {
  return database_->watch([=, owner = ownerId_](Reader& reader) { return readAll(reader, owner, include); },
                          std::move(changed), {.failed = std::move(failed)});
}

Task<QSet<QString>> MultitrackRepository::getWaitingForUpload() const {
  return database_->read([owner = ownerId_](Reader& reader) {
    QSet<QString> ids;
    reader.each(
        "SELECT json_extract(meta_data, '$.preparation') FROM multitrack_attachments WHERE state = ? AND "
        "json_valid(meta_data) AND json_extract(meta_data, '$.owner') = ? UNION SELECT json_extract(data, "
        "'$.id') FROM ps_crud WHERE json_extract(data, '$.type') = 'multitrack_preparations'",
        {int(AttachmentState::QueuedForUpload), owner}, [&](const Row& row) { ids.insert(row.text(0)); });
    return ids;
  });
}

WatchQuery MultitrackRepository::watchFileStates(std::function<void()> changed, WatchFailed failed) const {
  // Other writes pass through the same queue: only what concerns preparations is news.
  return database_->watch(
      [](Reader& reader) {
        return reader.text(
            "SELECT group_concat(news) FROM (SELECT id || state || ifnull(has_synced, 0) || "
            "ifnull(local_uri, '') AS news FROM multitrack_attachments UNION ALL SELECT id FROM ps_crud "
            "WHERE json_extract(data, '$.type') = 'multitrack_preparations')");
      },
      [changed = std::move(changed), before = std::optional<QString>()](const QString& now) mutable {
        if (std::exchange(before, now) != now) changed();
      },
      {.failed = std::move(failed)});
}
