#include "app/state/editing/project/project_loader.h"

#include <QFile>
#include <QFileInfo>

#include "app/attachments/normalization/recording_attachment_sync_service.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/l10n/app_localizations.h"
#include "app/repositories/opened_recording.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/imports/early_music_detection_service.h"
#include "app/services/engine/saved_files/project_state_files.h"
#include "app/services/telemetry/performance_service.h"
#include "app/state/editing/project/project_saver.h"
#include "bridge/token_task.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

/// A load that something newer took the place of. It ends without a trace.
struct Overtaken : std::runtime_error {
  Overtaken() : std::runtime_error("The load was overtaken") {}
};

/// Without a token the engine speaks only with what it has.
Task<std::optional<QString>> tokenOrNothing(std::function<Task<QString>()> accessToken) {
  try {
    co_return co_await accessToken();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to get auth token: "), error);
  }
  co_return std::nullopt;
}

}  // namespace

ProjectLoader::ProjectLoader(EditSession& session, const SyncDependencies& sync, ProjectSaver& saver)
    : EditController(session),
      sync_(sync),
      saver_(saver),
      closing_(session.closing().listen([this](const EditScope&) { loads_.invalidate(); })) {}

std::optional<QString> ProjectLoader::audioFileIdFromKey(const std::optional<QString>& key) {
  if (!key || key->isEmpty() || key->contains(u'/')) return std::nullopt;
  return key;
}

bool ProjectLoader::isCurrent(const Ticket& ticket) const {
  return !session_.isClosing() && ticket.isCurrent() &&
         saver_.generation().isCurrentFor(session_.recordingId());
}

void ProjectLoader::requireCurrent(const Ticket& ticket) const {
  if (!isCurrent(ticket)) throw Overtaken();
}

Task<> ProjectLoader::initializeForRecording(bool force) {
  const auto self = alive();
  if (session_.isClosing()) co_return;
  if (force) {
    loads_.invalidate();
    co_await loading_.settled();
    if (session_.isClosing()) co_return;
  } else if (!loading_.isRunning() && session_.isOpen()) {
    co_return;
  }
  co_await loading_.run([=, this] { return load(force); });
}

Task<> ProjectLoader::load(bool force) {
  const auto self = alive();
  const auto ticket = loads_.next();
  const bool isColdStart = !session_.services().editor.isInUse();
  try {
    co_await PerformanceService::trackEditorOpen([&] { return openRecording(force, ticket); }, isColdStart);
  } catch (const Overtaken&) {
  } catch (const StaleEngineLoadException&) {
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    if (isCurrent(ticket)) failed(error);
  }
  // Also when it ended without a trace, or took the place of one that was loading.
  if (isCurrent(ticket) && session_.state().project.isLoading)
    session_.update([](TranscriptEditState& next) { next.project.endLoading(); });
}

Task<> ProjectLoader::openRecording(bool force, Ticket ticket) {
  if (!sync_) co_return;
  if (session_.isOpen()) {
    const Playhead place = session_.playhead().value();
    session_.playbackTaken().emit();
    co_await session_.engine(session_.scope()).stopAudio();
    session_.endLoad();
    session_.playhead().set(place);  // The stop may have taken it to the start.
  }
  // The rows name what an earlier editing state of the recording saved last only when it has ended.
  co_await ProjectSaver::settled(session_.recordingId());
  const auto recording = co_await RecordingRepository(sync_.database).getById(session_.recordingId());
  if (!recording) co_return;
  const QList<Orvo> versions =
      co_await OrvoRepository(sync_.database).getForRecording(recording->ownerId, recording->id);
  requireCurrent(ticket);
  if (versions.isEmpty() || !versions.first().audioKey) {
    AppLogger::warning(QStringLiteral("No audio to open for recording ") + recording->id);
    co_return;
  }
  saver_.setTitle(recording->title);
  co_await saver_.saveOthers();
  requireCurrent(ticket);
  co_await sync_.database->write([=](Transaction& transaction) { noteOpened(transaction, *recording); });
  requireCurrent(ticket);
  if (recording->orvoprojFileId)
    co_await loadProject(versions, *recording, force, ticket);
  else
    co_await importRecording(versions.first(), *recording, ticket);
  if (session_.isOpen()) loadedAudioKey_ = versions.first().audioKey;
}

void ProjectLoader::failed(const std::exception& failure) {
  const auto error = ProjectInitError::fromException(failure);
  AppLogger::error(QStringLiteral("Failed to open recording ") + session_.recordingId(), failure);
  failedAt_ = session_.clock().elapsed();
  session_.endLoad();  // It may be open, but not be shown: only what is closed is opened again.
  session_.update([&](TranscriptEditState& next) {
    next.project.endLoading();
    next.project.projectInitError = error;
  });
  if (error.kind == ProjectInitErrorKind::FilesMissing || error.kind == ProjectInitErrorKind::Damaged)
    filesMissing_.emit(QString::fromUtf8(failure.what()));
}

// The two ways into the engine.

Task<> ProjectLoader::importRecording(Orvo original, Recording recording, Ticket ticket) {
  const auto& queue = sync_.queue;
  const QString source = queue->getLocalAudioFileFromKey(*original.audioKey, original.audioExt);
  const QString transcript = queue->localStorage()->root() + QStringLiteral("/transcripts/") +
                             recording.transcriptFileId.value_or(recording.id) + QStringLiteral(".json");
  if (!QFile::exists(source) || !QFile::exists(transcript)) co_return;
  const QString audio = co_await workingAudioPath(original);
  const RecordingRepository recordings(sync_.database);
  const auto music = co_await recordings.getEarlyMusic(recording.id);
  requireCurrent(ticket);
  beginLoading();

  const auto musicModel = co_await session_.services().editor.resolveMusicDetectModelPath();
  requireCurrent(ticket);
  if (session_.services().editor.loadWaitsForExport({}, true)) sayExportComesFirst();
  const ImportedRecording imported = co_await session_.services().editor.importOrReloadRecording(
      {.recordingId = recording.id,
       .audioPath = audio,
       .transcriptPath = transcript,
       .projectDir = queue->getStorageDirectory(),
       .musicModelPath = musicModel,
       .audioFileId = audioFileIdFromKey(original.audioKey),
       .precomputedMusic = EarlyMusicDetectionService::toEngine(music, audio),
       .generation = saver_.generation(),
       .onDetectorResult = detectorResultHandler()});
  launch(recordings.deleteEarlyMusic(recording.id), "Failed to drop early music detection");
  // Also when the user has gone on: the recording's next opening is of this project.
  co_await saver_.keep(imported.savedFiles);
  co_await show(imported.handle, ticket);
}

Task<> ProjectLoader::loadProject(QList<Orvo> versions, Recording recording, bool force, Ticket ticket) {
  const auto& queue = sync_.queue;
  const auto localFile = [&](const QString& id) { return queue->getLocalFile(id); };
  saver_.rememberOwnOrvoprojFileId(*recording.orvoprojFileId);
  beginLoading();

  ProjectToLoad project{.recordingId = recording.id,
                        .orvoprojPath = localFile(*recording.orvoprojFileId),
                        .force = force,
                        .generation = saver_.generation(),
                        .onDetectorResult = detectorResultHandler()};
  project.projectDir = QFileInfo(project.orvoprojPath).path();
  project.audioFileId = audioFileIdFromKey(versions.first().audioKey);
  project.workingStatePath = ProjectStateFiles::resolve(recording.workingStateFileId, localFile,
                                                        QStringLiteral("Working state"), true);
  project.namedStatesPath = ProjectStateFiles::resolve(recording.namedStatesFileId, localFile,
                                                       QStringLiteral("Compositions"), true);
  project.detectorStatePath = ProjectStateFiles::resolve(recording.detectorStateFileId, localFile,
                                                         QStringLiteral("Detector state"), false);
  project.audioPath = co_await workingAudioPath(versions.first());
  for (const Orvo& version : versions.sliced(1)) {
    if (!version.audioKey || !version.unitsFileId) continue;
    const QString units = localFile(*version.unitsFileId);
    const QString audio = queue->getLocalAudioFileFromKey(*version.audioKey, version.audioExt);
    if (!QFile::exists(audio) || !QFile::exists(units)) continue;
    project.sessionAudioPaths += co_await workingAudioPath(version);
    project.sessionUnitsPaths += units;
  }
  OrvoEditorService& editor = session_.services().editor;
  project.musicModelPath = co_await editor.resolveMusicDetectModelPath();
  requireCurrent(ticket);
  if (editor.loadWaitsForExport(project.orvoprojPath, force)) sayExportComesFirst();
  const int sessionFiles = int(project.sessionAudioPaths.size());
  const OrvoEditorHandle engine = co_await PerformanceService::trackOpenProject(
      [&] { return editor.loadOrReloadProject(project); }, sessionFiles);
  co_await show(engine, ticket);
  // What waits since an earlier save is kept with the next one.
  if (co_await EditorSavedFilesWriter::hasPending(recording.id))
    session_.unsaved().emit();
  else
    launch(dropUnneededSounds(session_.scope(), *recording.orvoprojFileId),
           "Dropping sounds that were taken out again");
}

void ProjectLoader::beginLoading() {
  session_.update([](TranscriptEditState& next) {
    next.project.isLoading = true;
    next.project.waitsForExport = false;
    next.project.isAnalyzingAudio = false;  // What is analysed still belongs to the load before.
    next.project.projectInitError.reset();
  });
}

void ProjectLoader::sayExportComesFirst() {
  OrvoToast::show(AppLocalizations::openingAfterExport());
  session_.update([](TranscriptEditState& next) { next.project.waitsForExport = true; });
}

/// A sound that was added and taken out again goes from every computer once no undo brings it back. The cloud
/// keeps it: whoever still edits with it fetches it from there.
Task<> ProjectLoader::dropUnneededSounds(EditScope scope, QString projectFileId) {
  const auto self = alive();
  const WireList<QString> unneeded = co_await session_.engine(scope).getUnneededSounds();
  if (unneeded.isEmpty()) co_return;
  const PodcastFilesRepository files = sync_.queue->repository();
  QStringList sounds;
  for (const LocalPodcastFile& file : co_await files.getInventory(session_.recordingId()))
    if (file.remoteSafe && unneeded.contains(file.asset.id)) sounds << file.asset.id;
  co_await OrvoRepository(sync_.database)
      .deleteSounds(files.ownerId(), session_.recordingId(), projectFileId, sounds);
}

/// The audio in the form that the engine wants.
Task<QString> ProjectLoader::workingAudioPath(Orvo version) {
  const QString recordingId = session_.recordingId();
  if (const auto id = audioFileIdFromKey(version.audioKey)) {
    // Words that were spoken anew came only with the last save.
    if (!sync_.files->hasWorkingCopy(recordingId, *id)) co_await sync_.files->settled(recordingId);
    co_return co_await sync_.files->resolveWorkingAudioPath(*id, recordingId);
  }
  co_return sync_.queue->getLocalAudioFileFromKey(*version.audioKey, version.audioExt);
}

// From the engine's handle to the first state.

Task<> ProjectLoader::show(OrvoEditorHandle engine, Ticket ticket) {
  requireCurrent(ticket);
  const EditSession::Services& services = session_.services();
  co_await engine.setWaveformCache(co_await services.waveforms->handle());
  const auto enhancer = co_await services.editor.resolveEnhancementModelPath();
  requireCurrent(ticket);
  const EditScope scope = session_.open(engine);
  if (enhancer) {
    co_await session_.engine(scope).setEnhancementModelPath(*enhancer);
    launch(session_.engine(scope).preloadEnhancer(), "Preloading the enhancer");
  }
  const auto readToken = [accessToken = services.accessToken] { return tokenOrNothing(accessToken); };
  const auto token = co_await readToken();
  co_await session_.engine(scope).setTtsConfig(services.backend.toString(), token, tokenFrom(readToken),
                                               true);

  // Opened anew, with other sound, the recording goes on where it was.
  if (const Seconds place = session_.playhead().value().position; place > Seconds(0))
    co_await session_.engine(scope).seekAudio(place.count());
  const Seconds position(co_await session_.engine(scope).getPlaybackPosition());
  const bool isAnalyzing = co_await hasToAnalyze(scope);
  co_await session_.refresh(scope, [=](TranscriptEditState& next) {
    next.project.endLoading();
    next.project.isAnalyzingAudio = isAnalyzing;
    next.project.projectInitError.reset();
  });
  session_.playhead().set({position, session_.state().transcript.indexAt(position)});
  failedAt_.reset();
  session_.loaded().emit(scope);
  launch(followDetectors(scope), "awaitDetectors failed");
}

/// Music and noise are looked for in the background; until then no edit is accepted.
Task<bool> ProjectLoader::hasToAnalyze(EditScope scope) {
  try {
    co_return co_await session_.engine(scope).musicDetectionPending();
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("musicDetectionPending failed; assuming pending"), error);
  }
  co_return true;
}

Task<> ProjectLoader::followDetectors(EditScope scope) {
  const auto self = alive();
  try {
    const auto result = co_await PerformanceService::trackMusicDetection(
        [&] { return session_.engine(scope).awaitDetectors(); });
    if (result) co_await saver_.keepDetectorResult(*result);
    co_await session_.refresh(scope);
    if (co_await session_.engine(scope).hasUnsavedProjectChanges()) session_.unsaved().emit();
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("awaitDetectors failed for recording ") + session_.recordingId(), error);
  }
  if (scope.isOver()) co_return;  // What is analysed now belongs to another load.
  session_.update([](TranscriptEditState& next) { next.project.isAnalyzingAudio = false; });
  session_.analyzed().emit(scope);
}

DetectorResultHandler ProjectLoader::detectorResultHandler() {
  return [this, owner = std::weak_ptr(alive())](DetectorRunResult result,
                                                std::optional<SavedFilesGeneration> generation) -> Task<> {
    const auto self = owner.lock();
    if (self) co_await saver_.keepDetectorResult(result, generation);
  };
}
