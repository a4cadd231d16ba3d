// Failed transfers, and when a download is tried again.
#include "app/repositories/files/podcast_files_repository.h"

namespace {
// Records why transfers failed and decides when a download may be tried again. Download failures
// live in the recording's row of podcast_sync_intent: noteMissingRemote sets the time of the next
// try, heldDownloads and nextDownloadRetry read it, and releaseDueDownloadRetries or
// clearDownloadErrors take it away. Upload errors are kept per file, in local_podcast_files or in
// the metadata of an avatar. The three durations are milliseconds, as they are added to and
// compared with times since the epoch.
constexpr qint64 kGoneAfter = 300'000;
constexpr qint64 kRetryDelay = 30'000;
constexpr qint64 kRetryDelayWhenGone = 120'000;
}  // namespace

Task<> PodcastFilesRepository::latchDownloadFailure(QString recordingId) const {
  // COALESCE keeps the first error, so 'missing_remote' isn't overwritten by 'unreachable'. No
  // retry time is set here.
  return execute(
      "UPDATE podcast_sync_intent SET download_error = COALESCE(download_error, 'unreachable') WHERE id = ? "
      "AND enabled = 1 AND owner_id = ?",
      {recordingId});
}

Task<bool> PodcastFilesRepository::noteMissingRemote(QString recordingId, QDateTime time) const {
  return database_->write([recordingId, owner = ownerId_,
                           now = time.toMSecsSinceEpoch()](Transaction& transaction) {
    struct Failure {
      bool isLatched;
      std::optional<qint64> missingSince;
    };
    const auto before = transaction.first(
        "SELECT download_error, download_missing_since FROM podcast_sync_intent WHERE id = ? AND owner_id = "
        "? AND enabled = 1",
        {recordingId, owner}, [](const Row& row) { return Failure{!row.isNull(0), row.optionalInteger(1)}; });
    // Without an enabled intent nobody waits for the download, so nothing is written.
    if (!before) return false;
    // The first miss starts the clock and later ones keep its start. First missed at 0: the next
    // try is at 30'000 and the answer is false. Missed again at 300'000: the error is latched, the
    // next try is at 420'000 and the answer is true. An error latched earlier, for whatever
    // reason, gives true and the long delay at once.
    const qint64 missingSince = before->missingSince.value_or(now);
    const bool isLatched = before->isLatched || now - missingSince >= kGoneAfter;
    transaction.run(
        "UPDATE podcast_sync_intent SET download_missing_since = ?, download_error = "
        "COALESCE(download_error, ?), download_retry_at = ? WHERE id = ? AND owner_id = ?",
        {missingSince, isLatched ? SqlValue("missing_remote") : SqlValue(),
         now + (isLatched ? kRetryDelayWhenGone : kRetryDelay), recordingId, owner});
    return isLatched;
  });
}

Task<> PodcastFilesRepository::clearDownloadErrors(QString recordingId) const {
  return execute(
      "UPDATE podcast_sync_intent SET download_error = NULL, download_missing_since = NULL, "
      "download_retry_at = NULL WHERE id = ? AND owner_id = ?",
      {recordingId});
}

Task<QSet<QString>> PodcastFilesRepository::heldDownloads(QDateTime now) const {
  // A download due exactly now is no longer held, which agrees with releaseDueDownloadRetries.
  // Rows without a retry time don't match.
  const QStringList ids = co_await texts(
      "SELECT id FROM podcast_sync_intent WHERE enabled = 1 AND download_retry_at > ? AND owner_id = ?",
      {now.toMSecsSinceEpoch()});
  co_return QSet<QString>(ids.begin(), ids.end());
}

Task<std::optional<QDateTime>> PodcastFilesRepository::nextDownloadRetry() const {
  return database_->read([owner = ownerId_](Reader& reader) -> std::optional<QDateTime> {
    const qint64 due = reader.number(
        "SELECT MIN(download_retry_at) FROM podcast_sync_intent WHERE owner_id = ? AND enabled = 1", {owner});
    // 0 stands for no retry at all, which is the case when MIN has no time to choose from.
    return due ? std::optional(QDateTime::fromMSecsSinceEpoch(due)) : std::nullopt;
  });
}

Task<> PodcastFilesRepository::releaseDueDownloadRetries(QDateTime now) const {
  // Besides the times that have passed, this clears those further ahead than the longest delay,
  // which can arise when the clock is set back. With now at 1'000'000, the times from 1'000'001 to
  // 1'120'000 stay, while 1'500'000 is cleared.
  return execute(
      "UPDATE podcast_sync_intent SET download_retry_at = NULL WHERE download_retry_at NOT BETWEEN ? AND ? "
      "AND owner_id = ?",
      {now.toMSecsSinceEpoch() + 1, now.toMSecsSinceEpoch() + kRetryDelayWhenGone});
}

Task<> PodcastFilesRepository::setUploadError(QString fileId, QString error) const {
  return database_->write([=, owner = ownerId_](Transaction& transaction) {
    transaction.run("UPDATE local_podcast_files SET upload_error = ? WHERE id = ? AND owner_id = ?",
                    {error, fileId, owner});
    // The id may belong to a recording's file or to an avatar, so both tables are tried. json_set
    // needs an object to write into, hence '{}' in place of NULL or an empty string.
    transaction.run(
        "UPDATE avatar_attachments SET meta_data = json_set(coalesce(nullif(meta_data, ''), '{}'), "
        "'$.uploadError', ?) WHERE id = ?",
        {error, fileId});
  });
}

Task<std::optional<QString>> PodcastFilesRepository::uploadError(QString fileId) const {
  return database_->read([fileId, owner = ownerId_](Reader& reader) {
    // The recording's file is asked before the avatar. This SELECT has no FROM and yields one row
    // even for an unknown id, so value_or mainly serves to flatten the nested optional.
    return reader
        .first(
            "SELECT coalesce((SELECT upload_error FROM local_podcast_files WHERE id = ?1 AND owner_id = ?2), "
            "(SELECT json_extract(nullif(meta_data, ''), '$.uploadError') FROM avatar_attachments WHERE id = "
            "?1))",
            {fileId, owner}, [](const Row& row) { return row.optionalText(0); })
        .value_or(std::nullopt);
  });
}

Task<> PodcastFilesRepository::clearUploadErrors(QString recordingId) const {
  // Only files of the recording are reached; an error in the metadata of an avatar stays.
  return execute("UPDATE local_podcast_files SET upload_error = NULL WHERE recording_id = ? AND owner_id = ?",
                 {recordingId});
}
