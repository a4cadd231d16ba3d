#include "app/state/details/details_body.h"

#include "app/l10n/app_localizations.h"

namespace {

bool isPreparing(const RecordingAttachmentSyncSnapshot& files) {
  return files.isNormalizing ||
         (files.totalNormalizationCount > 0 && files.normalizedFileCount < files.totalNormalizationCount);
}
bool isDownloading(const RecordingAttachmentSyncSnapshot& files) {
  return files.totalFileCount > 0 && files.downloadedFileCount < files.totalFileCount;
}

}  // namespace

DetailsBody detailsBodyOf(const ProjectState& project) {
  const RecordingAttachmentSyncSnapshot& files = project.files;
  const bool isArriving = project.syncStatus == RecordingSyncStatus::Downloading;
  if (const auto& error = project.projectInitError) {
    if (error->kind == ProjectInitErrorKind::SchemaMismatch) return DetailsBody::OlderProject;
    if (error->kind == ProjectInitErrorKind::Unknown) return DetailsBody::OpeningFailed;
    if (error->kind == ProjectInitErrorKind::FilesMissing && !isArriving) return DetailsBody::FilesMissing;
  }
  switch (project.syncStatus) {
    case RecordingSyncStatus::Error:
      if (!files.normalizationFailed) return DetailsBody::DownloadFailed;
      return files.normalizationStalled ? DetailsBody::PreparationStalled : DetailsBody::PreparationFailed;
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
                                          std::optional<double> download) {
  const bool prepares = ::isPreparing(files) || !isDownloading(files);
  const qint64 total = prepares ? files.totalNormalizationCount : files.totalFileCount;
  const qint64 done = prepares ? files.normalizedFileCount : files.downloadedFileCount;
  const qint64 number = std::clamp(done + 1, qint64(1), std::max(qint64(1), total));
  LocalAudioProgress progress{.isPreparing = prepares};
  if (total < 2)
    progress.title = prepares ? QStringLiteral("Preparing audio") : QStringLiteral("Downloading audio");
  else
    progress.title = prepares ? AppLocalizations::localAudioPreparingFile(int(number), int(total))
                              : AppLocalizations::localAudioDownloadingFile(int(number), int(total));
  if (prepares)
    progress.fraction = files.normalizationFraction.value_or(0);
  else
    progress.fraction = download.value_or(total > 0 ? double(done) / double(total) : 0);
  progress.fraction = std::clamp(progress.fraction, 0., 1.);
  return progress;
}
