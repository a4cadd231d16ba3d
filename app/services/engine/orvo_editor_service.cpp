/*
 * Keeps at most one project open in the engine and lets loads, imports, saves and closing take
 * turns through `lock_`. `handle_` is the open project, and `held_` tells which files and
 * recording it came from. A load or import draws a number, waits for exports that it would
 * disturb, and checks under the lock that nothing newer has overtaken it before it reuses,
 * replaces or creates the project. Methods that end in `Locked`, and `reload`, count on being run
 * inside `lock_`. The effects have a lock of their own, `vstLock_`, which closing a project also
 * waits for.
 */
#include "app/services/engine/orvo_editor_service.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>

#include "app/services/engine/bundled_models.h"
#include "bridge/engine_functions.h"
#include "bridge/wire/bridge_errors.h"

namespace {

constexpr quint32 kDetectorPatienceMs = 2000;

// Run through a lock, it does no more than wait until the steps ahead of it are done.
Task<> nothing() { co_return; }

/// For steps on the way out: the next one comes whatever becomes of this one.
template <class T>
Task<> inAnyCase(Task<T> step) {
  try {
    co_await step;
  } catch (const std::exception&) {  // The project goes all the same.
  }
}

// Compares whole parts of the path: `C:\work\ab12\x` names the folder `ab12`, but not `ab1`.
bool namesFolder(const QString& path, const QString& name) {
  return QString(path).replace(u'\\', u'/').split(u'/').contains(name);
}

}  // namespace

OrvoEditorService& OrvoEditorService::instance() {
  static OrvoEditorService service;
  return service;
}

// ---- Opening

void OrvoEditorService::requireNewest(quint64 request, const SavedFilesGeneration& generation,
                                      const QString& recordingId) const {
  // Asked again after each wait for exports or for the lock, as a newer load or import may have
  // drawn a number meanwhile, or the recording's files may have moved on.
  if (request != newestRequest_ || !generation.isCurrentFor(recordingId)) throw StaleEngineLoadException();
}

/// A request counts from its call: one that waits for an export is overtaken like any other.
quint64 OrvoEditorService::newRequest(const SavedFilesGeneration& generation, const QString& recordingId) {
  // Refused before a number is drawn, so that an outdated request doesn't overtake a good one.
  if (!generation.isCurrentFor(recordingId)) throw StaleEngineLoadException();
  return ++newestRequest_;
}

Task<OrvoEditorHandle> OrvoEditorService::loadOrReloadProject(ProjectToLoad project) {
  const quint64 request = newRequest(project.generation, project.recordingId);
  while (true) {
    // Asked again after each wake, as another export may have begun. One may also begin while this
    // waits for the lock; `loadLocked` then gives nothing, and the outer loop waits once more.
    while (loadWaitsForExport(project.orvoprojPath, project.force || held_.audioPath != project.audioPath))
      co_await exportsEnded_;
    requireNewest(request, project.generation, project.recordingId);
    if (auto handle = co_await lock_.run([&] { return loadLocked(project, request); })) co_return *handle;
  }
}

Task<std::optional<OrvoEditorHandle>> OrvoEditorService::loadLocked(ProjectToLoad project, quint64 request) {
  requireNewest(request, project.generation, project.recordingId);
  co_await runtime_.ensureInitialized();
  // From here on a newer request doesn't stop this one: it waits for the lock and then reuses or
  // replaces what this one opens. Outdated files still stop it.
  if (!project.generation.isCurrentFor(project.recordingId)) throw StaleEngineLoadException();
  if (co_await isOpen(project)) co_return std::as_const(handle_);  // `co_return handle_` would move it away.
  // Asked only after `isOpen`, because handing out the project that is open disturbs no export,
  // while replacing it would.
  if (exportHolds_ > 0) co_return std::nullopt;

  if (handle_) {
    co_await reload(project);
  } else {
    handle_ = co_await OrvoEditorHandle::loadProject(
        project.orvoprojPath, project.audioPath, project.projectDir, project.sessionAudioPaths,
        project.sessionUnitsPaths, project.workingStatePath, project.namedStatesPath,
        project.detectorStatePath, project.musicModelPath, project.audioFileId, project.recordingId);
  }
  // Set only after success, and with an empty `savedAs`, since the names noted before belong to
  // the project that was replaced.
  held_ = {project.orvoprojPath, project.audioPath, project.projectDir, project.recordingId,
           project.generation};
  co_return std::as_const(handle_);
}

Task<bool> OrvoEditorService::isOpen(ProjectToLoad project) const {
  if (!handle_ || project.force || held_.audioPath != project.audioPath) co_return false;
  // `projectPath` is the file that was loaded. Saves don't change it; they add their names to
  // `savedAs`.
  if (held_.projectPath == project.orvoprojPath) co_return true;
  // A file that the open project itself wrote is older than it is when a later save has failed.
  const auto file = held_.savedAs.indexOf(QFileInfo(project.orvoprojPath).completeBaseName());
  if (file < 0 || !holds(project.recordingId)) co_return false;
  // After saves as A and then B, a request for A finds the open project, since 0 + 1 < 2. One for
  // B finds it only if there are unsaved changes, which loading B would lose; otherwise B is
  // loaded.
  co_return file + 1 < held_.savedAs.size() || co_await handle_.hasUnsavedProjectChanges();
}

// Keeps the order of the saves, from which `isOpen` tells whether a file is the latest one.
void OrvoEditorService::Held::note(const QList<SavedFile>& files) {
  for (const SavedFile& file : files)
    if (file.fileType == SavedFileType::orvoProject) savedAs << file.uuid;
}

// The project stays open, but `isOpen` can't match it by its path or a saved name any more. The
// next load therefore reads the file in place of it, unless a save comes first.
void OrvoEditorService::forgetChanges(const QString& recordingId) {
  if (!holds(recordingId)) return;
  held_.projectPath.reset();
  held_.savedAs.clear();
}

/// Puts the project in place of the open one.
Task<> OrvoEditorService::reload(ProjectToLoad project) {
  const auto before = held_.generation;
  // While the engine swaps the projects, `held_` names neither. `loadLocked` fills it in after
  // success; after a failure the project is closed.
  held_ = {.generation = before};
  std::exception_ptr failure;
  try {
    const auto detected = co_await handle_.reloadProject(
        project.orvoprojPath, project.audioPath, project.projectDir, project.sessionAudioPaths,
        project.sessionUnitsPaths, project.workingStatePath, project.namedStatesPath,
        project.detectorStatePath, project.audioFileId, project.recordingId);
    // The result is that of the project which was open until now, so the earlier generation goes
    // with it.
    passOnDetectorResult(project.onDetectorResult, detected, before);
    co_return;
  } catch (...) {
    // A catch block can't contain co_await, so the failure is carried out of it and thrown again
    // after closing.
    failure = std::current_exception();
  }
  co_await disposeLocked();
  std::rethrow_exception(failure);
}

Task<ImportedRecording> OrvoEditorService::importOrReloadRecording(RecordingToImport recording) {
  const quint64 request = newRequest(recording.generation, recording.recordingId);
  // An import replaces whatever is open, so unlike a load it waits for every export.
  while (true) {
    while (exportHolds_ > 0) co_await exportsEnded_;
    requireNewest(request, recording.generation, recording.recordingId);
    if (auto imported = co_await lock_.run([&] { return importLocked(recording, request); }))
      co_return *imported;
  }
}

Task<std::optional<ImportedRecording>> OrvoEditorService::importLocked(RecordingToImport recording,
                                                                       quint64 request) {
  requireNewest(request, recording.generation, recording.recordingId);
  co_await runtime_.ensureInitialized();
  if (!recording.generation.isCurrentFor(recording.recordingId)) throw StaleEngineLoadException();
  if (exportHolds_ > 0) co_return std::nullopt;

  // Without a `projectPath`, since no project file was loaded: `isOpen` knows an import by the
  // names of the files it saved. It becomes `held_` only when the import has succeeded.
  Held imported{.audioPath = recording.audioPath,
                .projectDir = recording.projectDir,
                .recordingId = recording.recordingId,
                .generation = recording.generation};
  if (!handle_) {
    const ImportedRecording made = co_await OrvoEditorHandle::importRecording(
        recording.audioPath, recording.transcriptPath, recording.projectDir, recording.musicModelPath,
        recording.audioFileId, recording.recordingId, recording.precomputedMusic);
    handle_ = made.handle;
    imported.note(made.savedFiles);
    held_ = imported;
    co_return made;
  }
  // The engine makes the new project beside the open one and swaps them last: a refusal leaves the open one
  // as it was. After a breakdown nobody knows what is open.
  std::exception_ptr breakdown;
  try {
    const ReloadedRecording made = co_await handle_.reloadFromImport(
        recording.audioPath, recording.transcriptPath, recording.projectDir, recording.musicModelPath,
        recording.audioFileId, recording.recordingId, recording.precomputedMusic);
    // Must come before `held_` is replaced, because the result belongs to the generation of the
    // project that was open.
    passOnDetectorResult(recording.onDetectorResult, made.detectorResult, held_.generation);
    imported.note(made.savedFiles);
    held_ = imported;
    co_return ImportedRecording{handle_, made.savedFiles};
  } catch (const EngineException&) {
    throw;
  } catch (...) {
    breakdown = std::current_exception();
  }
  co_await disposeLocked();
  std::rethrow_exception(breakdown);
}

void OrvoEditorService::passOnDetectorResult(const DetectorResultHandler& handler,
                                             const std::optional<DetectorRunResult>& result,
                                             const std::optional<SavedFilesGeneration>& generation) {
  // Not awaited, so the project is opened without waiting for the handler.
  if (result && handler) launch(handler(*result, generation), "Keeping what the detectors found failed");
}

// ---- Exports

OrvoEditorService::ExportHold::ExportHold(OrvoEditorService& service) : service(service) {
  // The first of several exports puts a fresh result in place of the one that the last round has
  // set. Otherwise loads that wait for `exportsEnded_` would be let through at once.
  if (service.exportHolds_++ == 0) service.exportsEnded_ = {};
}

OrvoEditorService::ExportHold::~ExportHold() {
  // With two exports only the end of the second wakes those who wait, and the count is 0 by then.
  // The result is set through a copy, as someone woken may begin an export, which replaces the
  // member.
  if (--service.exportHolds_ == 0) SharedResult(service.exportsEnded_).set();
}

bool OrvoEditorService::loadWaitsForExport(const QString& orvoprojPath, bool force) const {
  // A load of the project that is already open needn't wait, unless it is forced.
  return exportHolds_ > 0 && (force || held_.projectPath != orvoprojPath);
}

// ---- Letting go

Task<> OrvoEditorService::disposeLocked() {
  if (!handle_) co_return;
  try {
    handle_.cancelBreathScan(handle_.getBreathScanGeneration());
  } catch (const std::exception&) {  // None runs.
  }
  co_await inAnyCase(handle_.stopAudio());
  co_await inAnyCase(handle_.quiesceDetectors(kDetectorPatienceMs));
  co_await inAnyCase(handle_.stopStemWorkerAndClose());
  // This waits for `vstLock_` while `lock_` is held, so nothing that runs under `vstLock_` may
  // wait for `lock_`: each would wait for the other.
  co_await vstLock_.run(nothing);  // Its effects may still load.
  handle_ = {};
  held_ = {};
  // Effects are set up for one handle, so the next project has to start them again.
  vstReady_ = false;
}

Task<> OrvoEditorService::disposeSharedHandle() {
  return lock_.run([this]() -> Task<> {
    co_await disposeLocked();
    co_await forgetClosedEdits({});
  });
}

/// The sounds that only an undo in them would bring back go, too.
Task<> OrvoEditorService::forgetClosedEdits(std::optional<QString> recordingId) const {
  // Without the `::` this method would call itself. An engine that hasn't been started isn't
  // called.
  if (runtime_.isInitialized()) co_await inAnyCase(::forgetClosedEdits(recordingId));
}

Task<> OrvoEditorService::invalidateForRecording(QString recordingId) {
  return lock_.run([=, this]() -> Task<> {
    // A project that was opened without a recording's id is known by its folder: one in
    // `/data/r1/project` matches `r1`.
    const bool matches = held_.recordingId ? held_.recordingId == recordingId
                                           : namesFolder(held_.projectDir.value_or(QString()), recordingId);
    if (matches) co_await disposeLocked();
    // Done even when another recording is open, and after closing when it is this one.
    co_await forgetClosedEdits(recordingId);
  });
}

Task<> OrvoEditorService::disposeIfHoldsRecording(QString recordingId) {
  return lock_.run([=, this]() -> Task<> {
    if (holds(recordingId)) co_await disposeLocked();
    co_await forgetClosedEdits(recordingId);
  });
}

// ---- Requests for a recording

Task<std::optional<QString>> OrvoEditorService::currentlyLoadedRecordingId() {
  // Lets a load or import that is under way finish first, so the answer isn't taken from the
  // middle of it.
  co_await lock_.run(nothing);
  co_return std::as_const(held_.recordingId);
}

Task<bool> OrvoEditorService::hasPendingChangesForRecording(QString recordingId) {
  // Captures by value, as this function returns its task at once and its parameters may be gone
  // when the turn comes.
  return lock_.run([=, this] { return hasPendingChangesLocked(recordingId); });
}

Task<bool> OrvoEditorService::hasPendingChangesLocked(QString recordingId) {
  co_return holds(recordingId) && co_await handle_.hasUnsavedProjectChanges();
}

Task<> OrvoEditorService::quiesceDetectorsForRecording(QString recordingId) {
  return lock_.run([=, this] {
    // A project without a known recording counts as a match, while one that is known to be of
    // another is left alone.
    const bool matches = handle_ && held_.recordingId.value_or(recordingId) == recordingId;
    return matches ? inAnyCase(handle_.quiesceDetectors(0)) : nothing();  // The next recording doesn't wait.
  });
}

Task<std::optional<QList<SavedFile>>> OrvoEditorService::saveProjectForRecording(
    QString recordingId, bool onlyIfDirty, std::function<Task<>()> before) {
  return lock_.run([=, this] { return saveLocked(recordingId, onlyIfDirty, before); });
}

Task<std::optional<QList<SavedFile>>> OrvoEditorService::saveLocked(QString recordingId, bool onlyIfDirty,
                                                                    std::function<Task<>()> before) {
  // Runs inside the lock and before the check, so it runs even if the recording isn't open. If it
  // throws, nothing is saved.
  if (before) co_await before();
  // Nothing means that the recording isn't open, and an empty list that there was nothing to save.
  if (!holds(recordingId)) co_return std::nullopt;
  if (onlyIfDirty && !co_await handle_.hasUnsavedProjectChanges()) co_return QList<SavedFile>();
  const QList<SavedFile> files = co_await handle_.saveProject();
  // Lets `isOpen` recognise these files later as written by the open project.
  held_.note(files);
  co_return files;
}

Task<QString> OrvoEditorService::assistantCommandForRecording(QString recordingId, QString commandJson) {
  return lock_.run([=, this] { return assistantCommandLocked(recordingId, commandJson); });
}

Task<QString> OrvoEditorService::assistantCommandLocked(QString recordingId, QString commandJson) {
  if (!holds(recordingId)) throw std::runtime_error("The assistant recording is not loaded");
  co_return co_await handle_.assistantCommand(commandJson);
}

// ---- Effects and models

VstChainBundles VstChainBundles::resolve(const std::optional<QString>& exciter,
                                         const std::optional<QString>& compressor) {
  // An absent path and an empty one both count as missing. `paths` holds both bundles or none, the
  // exciter first.
  VstChainBundles bundles;
  if (exciter.value_or(QString()).isEmpty()) bundles.missing << QStringLiteral("VELMOR");
  if (compressor.value_or(QString()).isEmpty()) bundles.missing << QStringLiteral("Dravelor");
  if (bundles.isComplete()) bundles.paths = {*exciter, *compressor};
  return bundles;
}

Task<> OrvoEditorService::ensureVstInitialized(OrvoEditorHandle handle) {
  // Who comes while it runs finds it done.
  co_await vstLock_.run([this, handle] { return initializeVst(handle); });
}

Task<> OrvoEditorService::initializeVst(OrvoEditorHandle handle) {
  if (vstReady_ && handle == handle_) co_return;
  const auto bundles = VstChainBundles::resolve(resolveVelmorVstPluginPath(), resolveDravelorVstPluginPath());
  // Not an error: `vstReady_` stays false, so the next call looks for the bundles again.
  if (!bundles.isComplete()) co_return;
  co_await handle.initVstHostsManaged(bundles.paths);
  // `vstReady_` speaks only for the open project, and the caller's handle may be another one.
  if (handle == handle_) vstReady_ = true;
}

// Only a find is remembered in `known`, so a bundle that is installed later is still found.
std::optional<QString> OrvoEditorService::bundlePath(std::optional<QString>& known, const char* bundle) {
  if (known) return known;
  for (const QString& candidate : assets_.vstPluginCandidates(QLatin1String(bundle)))
    if (QDir(candidate).exists() && QDir(candidate).isReadable()) return known = candidate;
  return std::nullopt;
}

Task<std::optional<QString>> OrvoEditorService::resolveEnhancementModelPath() {
  return modelPath(QStringLiteral("denoise"), assets_.enhancementModelCandidates());
}

Task<std::optional<QString>> OrvoEditorService::resolveMusicDetectModelPath() {
  return modelPath(QStringLiteral("music"), assets_.musicDetectModelCandidates());
}

Task<std::optional<QString>> OrvoEditorService::modelPath(QString id, QStringList candidates) {
  if (modelPaths_.contains(id)) co_return modelPaths_.value(id);
  for (const QString& candidate : candidates) {
    if (!QFile::exists(candidate)) continue;
    // Checked before it is remembered, so each path in `modelPaths_` has passed once and isn't
    // checked again. A failure ends the search without trying the other candidates.
    co_await verifyBundledModel(id, candidate, assets_);
    modelPaths_[id] = candidate;
    co_return candidate;
  }
  co_return std::nullopt;
}
