#include "app/views/multitrack/page/mix_import.h"

#include <QFileInfo>
#include <QPointer>
#include <algorithm>

#include "core/reports/logger.h"
#include "core/waiting/shared_result.h"

namespace {

using Created = SharedResult<std::optional<QString>>;

/// As long as nobody names it, a preparation is called after one of its files.
bool isNamed(const MultitrackPreparation& preparation) {
  return std::ranges::none_of(preparation.sources, [&](const PreparationSource& source) {
    return QFileInfo(source.name).completeBaseName() == preparation.title;
  });
}

/// The back end may find a better name for a recording that nobody has named.
Task<> name(QPointer<RecordingCubit> recordings, QString recordingId, QString title) {
  co_await recordings->waitForPodcastInList(recordingId);
  if (recordings) co_await recordings->updateRecording(recordingId, {.title = title});
}

Task<> link(RecordingCubit* recordings, QPointer<MultitrackCubit> multitrack, MultitrackPreparation mixed,
            Created created, std::shared_ptr<bool> exists, QString recordingId) {
  *exists = true;
  if (isNamed(mixed)) launch(name(recordings, recordingId, mixed.title), "naming a recording");
  if (multitrack) co_await multitrack->linkRecording(mixed, recordingId);
  created.set(recordingId);
}

/// Goes on after the recording exists, until its sound is stored.
Task<> upload(RecordingCubit* recordings, QPointer<MultitrackCubit> multitrack, MultitrackPreparation mixed,
              QString mixPath, Created created) {
  const auto exists = std::make_shared<bool>(false);
  try {
    const auto stored = co_await recordings->createFromAudioFile(
        mixPath,
        {.onCreated = [=](QString id) { return link(recordings, multitrack, mixed, created, exists, id); },
         .title = isNamed(mixed) ? QString() : mixed.title});
    // A recording whose upload failed may still ask for its file.
    if (stored || !*exists) deleteTemporaryMix(mixPath);
    created.set(stored);
  } catch (const std::exception& error) {
    if (created.isReady()) AppLogger::error("Background podcast upload failed", error);
    created.fail(std::current_exception());
  }
}

}  // namespace

void deleteTemporaryMix(const QString& path) {
  QFile file(path);
  if (file.exists() && !file.remove())
    AppLogger::warning("Could not remove temporary mix: " + file.errorString());
}

Task<std::optional<QString>> importMix(RecordingCubit& recordings, MultitrackCubit& multitrack,
                                       MultitrackPreparation mixed, QString mixPath) {
  const Created created;
  launch(upload(&recordings, &multitrack, mixed, mixPath, created), "importing a mix");
  co_return co_await created;
}
