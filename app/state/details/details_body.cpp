/*
 * Turns snapshots of a recording's state into what its page shows, without keeping anything
 * between calls. `detailsBodyOf()` picks the body: errors of opening the project are looked at
 * first, then the sync status. While that gives `LocalAudio`, `LocalAudioProgress::of()` works out
 * title, shares, bytes and speed, either for the download or for the preparation that follows it.
 * Both use `isPreparing()`, so they agree on when preparation is under way.
 */
#include "app/state/details/details_body.h"

#include "app/l10n/app_localizations.h"
#include "app/l10n/byte_format.h"

namespace {

bool isPreparing(const RecordingAttachmentSyncSnapshot& files) {
  return files.isNormalizing ||
         (files.totalNormalizationCount > 0 && files.normalizedFileCount < files.totalNormalizationCount);
}
bool isDownloading(const RecordingAttachmentSyncSnapshot& files) {
  return files.totalFileCount > 0 && files.downloadedFileCount < files.totalFileCount;
}

/// Files that had come before count as done.
std::optional<double> shareOfAll(const RecordingAttachmentSyncSnapshot& files,
                                 const DownloadGroupProgress& downloads) {
  // Without a file count the tracker's own share is all there is, and it may be empty. Without a
  // tracker share, whole files are counted. With both, files outside the current group count as
  // done: of 10 files with 4 expected and a quarter of those fetched, (10 - 4 + 0.25 * 4) / 10 =
  // 0.7. The clamp keeps the group from being larger than the whole.
  const auto now = downloads.fraction();
  if (files.totalFileCount == 0) return now;
  const double all = double(files.totalFileCount);
  if (!now) return double(files.downloadedFileCount) / all;
  const double fetched = double(std::clamp(downloads.expectedFiles, qint64(0), files.totalFileCount));
  return (all - fetched + *now * fetched) / all;
}

QString bytesOf(const DownloadGroupProgress& downloads) {
  const qint64 done = downloads.bytesDownloaded, total = downloads.bytesTotal;
  if (done <= 0) return {};
  if (downloads.totalsKnown && total > 0) return ByteFormat::formatBytePair(done, total);
  // Until the totals are known, `total` is only a lower bound, hence the sign. Once `done` has
  // reached it, it says nothing more and is left out.
  return done < total ? ByteFormat::formatBytePair(done, total, QStringLiteral("≥"))
                      : ByteFormat::formatBytes(done);
}

}  // namespace

DetailsBody detailsBodyOf(const ProjectState& project) {
  const RecordingAttachmentSyncSnapshot& files = project.files;
  const bool isArriving = project.syncStatus == RecordingSyncStatus::Downloading;
  // Comes before the sync status, because a synced recording would otherwise show as `Editable`
  // though its project didn't open. `Damaged` and `FilesMissing` are passed over while files still
  // arrive, and kinds not named here fall through to the status.
  if (const auto& error = project.projectInitError) {
    if (error->kind == ProjectInitErrorKind::SchemaMismatch) return DetailsBody::OlderProject;
    if (error->kind == ProjectInitErrorKind::Lost) return DetailsBody::DamagedProject;
    if (error->kind == ProjectInitErrorKind::Unknown) return DetailsBody::OpeningFailed;
    if (error->kind == ProjectInitErrorKind::Damaged && !isArriving) return DetailsBody::OpeningFailed;
    if (error->kind == ProjectInitErrorKind::FilesMissing && !isArriving) return DetailsBody::FilesMissing;
  }
  switch (project.syncStatus) {
    case RecordingSyncStatus::Error:
      // The order decides when several flags are set: cancelled comes before lack of room, and
      // that before stalled.
      if (files.normalizationFailed) {
        if (project.normalizationCancelled) return DetailsBody::PreparationCancelled;
        if (files.normalizationLacksRoom) return DetailsBody::PreparationLacksRoom;
        return files.normalizationStalled ? DetailsBody::PreparationStalled : DetailsBody::PreparationFailed;
      }
      if (project.isCorruptRecording) return DetailsBody::Corrupt;
      return files.downloadFailed ? DetailsBody::DownloadFailed : DetailsBody::ProjectFailed;
    case RecordingSyncStatus::NotDownloaded:
      return DetailsBody::CloudOnly;
    case RecordingSyncStatus::Synced:
      return DetailsBody::Editable;
    case RecordingSyncStatus::Downloading:
      return files.totalFileCount > 0 || isPreparing(files) ? DetailsBody::LocalAudio : DetailsBody::Loading;
    case RecordingSyncStatus::Idle:
      break;
  }
  return DetailsBody::Loading;
}

LocalAudioProgress LocalAudioProgress::of(const RecordingAttachmentSyncSnapshot& files,
                                          const DownloadGroupProgress& downloads) {
  // With nothing left to download the next step is preparation, even if it hasn't begun. The `::`
  // is needed because the member `isPreparing` hides the function.
  const bool prepares = ::isPreparing(files) || !isDownloading(files);
  const qint64 total = prepares ? files.totalNormalizationCount : files.totalFileCount;
  const qint64 done = prepares ? files.normalizedFileCount : files.downloadedFileCount;
  // The file being worked on, counted from 1: 2 done of 4 gives 3, and 4 done of 4 stays at 4.
  const qint64 number = std::clamp(done + 1, qint64(1), std::max(qint64(1), total));
  LocalAudioProgress progress{.isPreparing = prepares};
  if (total < 2)
    progress.title = prepares ? QStringLiteral("Preparing audio") : QStringLiteral("Downloading audio");
  else
    progress.title = prepares ? AppLocalizations::localAudioPreparingFile(int(number), int(total))
                              : AppLocalizations::localAudioDownloadingFile(int(number), int(total));
  if (prepares) {
    progress.running = files.normalizationFraction;
    // Zero while preparation is yet to begin. Once it runs, an unknown share stays empty and
    // `shownFraction()` gives NaN.
    progress.fraction = ::isPreparing(files) ? progress.running : 0;
    return progress;
  }
  progress.fraction = shareOfAll(files, downloads);
  progress.running = downloads.fraction() ? downloads.fraction() : progress.fraction;
  progress.bytes = bytesOf(downloads);
  if (!progress.bytes.isEmpty() && downloads.bytesPerSecond)
    progress.speed =
        AppLocalizations::transferSpeed(ByteFormat::formatBytes(std::llround(*downloads.bytesPerSecond)));
  return progress;
}
