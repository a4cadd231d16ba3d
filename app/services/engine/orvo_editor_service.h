#pragma once

#include <QStringList>
#include <functional>
#include <optional>
#include <stdexcept>

#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/engine/saved_files/saved_files_generation.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/waiting/async_mutex.h"

/// A later request to open something overtook this one before it ran. Nothing happened: callers drop it.
struct StaleEngineLoadException : std::runtime_error {
  StaleEngineLoadException()
      : std::runtime_error("StaleEngineLoadException: load superseded before it ran") {}
};

/// Gets what the detectors of the recording that was open before had found when it was closed. The result
/// names its recording, the generation belongs to it.
using DetectorResultHandler =
    std::function<Task<>(DetectorRunResult result, std::optional<SavedFilesGeneration> generation)>;

/// A saved project to open. All paths are files on this computer.
struct ProjectToLoad {
  QString recordingId;
  QString orvoprojPath;
  QString audioPath;
  QString projectDir;
  /// The sound of further audio versions and their units, equally long.
  QStringList sessionAudioPaths = {};
  QStringList sessionUnitsPaths = {};
  std::optional<QString> workingStatePath = {};
  std::optional<QString> namedStatesPath = {};
  std::optional<QString> detectorStatePath = {};
  std::optional<QString> musicModelPath = {};
  std::optional<QString> audioFileId = {};
  /// Loads anew what is open already.
  bool force = false;
  SavedFilesGeneration generation;
  DetectorResultHandler onDetectorResult = {};
};

/// A recording that was just transcribed, to make a project of.
struct RecordingToImport {
  QString recordingId;
  QString audioPath;
  QString transcriptPath;
  QString projectDir;
  std::optional<QString> musicModelPath = {};
  std::optional<QString> audioFileId = {};
  std::optional<PrecomputedMusic> precomputedMusic = {};
  SavedFilesGeneration generation;
  DetectorResultHandler onDetectorResult = {};
};

/// The two effects that the engine hosts.
struct VstChainBundles {
  QStringList paths;    ///< The exciter's and the compressor's, or none when either is missing.
  QStringList missing;  ///< The names that users know them by.

  static VstChainBundles resolve(const std::optional<QString>& exciter,
                                 const std::optional<QString>& compressor);
  bool isComplete() const { return missing.isEmpty(); }
};

/// Owns the one project that the engine has open, for the whole program. Everything that opens, closes or
/// asks for it by its recording runs one after another, in the order of the calls; only the newest of several
/// waiting requests to open something is carried out.
class OrvoEditorService {
 public:
  explicit OrvoEditorService(OrvoEditorRuntime& runtime = OrvoEditorRuntime::instance(),
                             PlatformAssets assets = PlatformAssets())
      : runtime_(runtime), assets_(std::move(assets)) {}
  static OrvoEditorService& instance();

  // ---- Opening. Both wait for a running export, and throw StaleEngineLoadException when overtaken.

  /// Gives the open project when it is this one already, or has changes that this file lacks.
  Task<OrvoEditorHandle> loadOrReloadProject(ProjectToLoad project);
  /// Also gives the files that the engine wrote, for the saved-files writer. When it fails, what was open
  /// stays open.
  Task<ImportedRecording> importOrReloadRecording(RecordingToImport recording);
  /// Whether any project is open.
  bool isInUse() const { return bool(handle_); }
  /// Whether opening this would wait for an export now.
  bool loadWaitsForExport(const QString& orvoprojPath, bool force) const;
  /// Keeps the open project open until `action` has ended: for exports. Several may hold it.
  template <class Action>
  std::invoke_result_t<Action> holdProjectDuring(Action action) {
    const ExportHold hold(*this);
    co_return co_await action();
  }

  // ---- Letting go

  Task<> disposeSharedHandle();
  /// What wasn't saved of the recording is given up: its next opening reads its file.
  void forgetChanges(const QString& recordingId);
  /// Of a recording that is reset.
  Task<> invalidateForRecording(QString recordingId);
  /// Of a recording whose files are about to go.
  Task<> disposeIfHoldsRecording(QString recordingId);

  // ---- Requests for a recording, for those who hold no handle

  Task<std::optional<QString>> currentlyLoadedRecordingId();
  Task<bool> hasPendingChangesForRecording(QString recordingId);
  /// Stops the detectors, two seconds at most.
  Task<> quiesceDetectorsForRecording(QString recordingId);
  /// The files that the engine wrote: none when nothing had changed and `onlyIfDirty`. Nothing at all when
  /// the recording isn't open. `before` runs first, when no other recording can be opened any more.
  Task<std::optional<QList<SavedFile>>> saveProjectForRecording(QString recordingId, bool onlyIfDirty = false,
                                                                std::function<Task<>()> before = {});
  /// Fails when the recording isn't open.
  Task<QString> assistantCommandForRecording(QString recordingId, QString commandJson);

  // ---- Effects and models

  /// Hands the effects to an opened project, once. Does nothing while one of them is missing.
  Task<> ensureVstInitialized(OrvoEditorHandle handle);
  std::optional<QString> resolveVelmorVstPluginPath() { return bundlePath(exciterPath_, "Brivel.vst3"); }
  std::optional<QString> resolveDravelorVstPluginPath() {
    return bundlePath(compressorPath_, "Marlisk.vst3");
  }
  /// Nothing when there is no such model. Throws when its file isn't the one that belongs to the program.
  Task<std::optional<QString>> resolveEnhancementModelPath();
  Task<std::optional<QString>> resolveMusicDetectModelPath();

 private:
  /// What the open project was opened with.
  struct Held {
    std::optional<QString> projectPath = {};  ///< None after an import.
    std::optional<QString> audioPath = {};
    std::optional<QString> projectDir = {};
    std::optional<QString> recordingId = {};
    std::optional<SavedFilesGeneration> generation = {};
    /// The ids of the project files that it was saved in since, the newest last.
    QStringList savedAs = {};

    void note(const QList<SavedFile>& files);
  };
  struct ExportHold {
    explicit ExportHold(OrvoEditorService& service);
    ~ExportHold();
    OrvoEditorService& service;
  };

  quint64 newRequest(const SavedFilesGeneration& generation, const QString& recordingId);
  void requireNewest(quint64 request, const SavedFilesGeneration& generation,
                     const QString& recordingId) const;
  /// Nothing when an export has begun meanwhile: the request waits and comes again.
  Task<std::optional<OrvoEditorHandle>> loadLocked(ProjectToLoad project, quint64 request);
  Task<std::optional<ImportedRecording>> importLocked(RecordingToImport recording, quint64 request);
  Task<bool> isOpen(ProjectToLoad project) const;
  Task<> reload(ProjectToLoad project);
  Task<> disposeLocked();
  Task<> forgetClosedEdits(std::optional<QString> recordingId) const;
  Task<bool> hasPendingChangesLocked(QString recordingId);
  Task<std::optional<QList<SavedFile>>> saveLocked(QString recordingId, bool onlyIfDirty,
                                                   std::function<Task<>()> before);
  Task<QString> assistantCommandLocked(QString recordingId, QString commandJson);
  void passOnDetectorResult(const DetectorResultHandler& handler,
                            const std::optional<DetectorRunResult>& result,
                            const std::optional<SavedFilesGeneration>& generation);
  bool holds(const QString& recordingId) const { return handle_ && held_.recordingId == recordingId; }

  Task<> initializeVst(OrvoEditorHandle handle);
  std::optional<QString> bundlePath(std::optional<QString>& known, const char* bundle);
  Task<std::optional<QString>> modelPath(QString id, QStringList candidates);

  OrvoEditorRuntime& runtime_;
  PlatformAssets assets_;
  AsyncMutex lock_{QStringLiteral("engineLock")};
  OrvoEditorHandle handle_;
  Held held_;
  quint64 newestRequest_ = 0;

  int exportHolds_ = 0;
  SharedResult<> exportsEnded_;

  AsyncMutex vstLock_{QStringLiteral("vst")};
  bool vstReady_ = false;
  std::optional<QString> exciterPath_, compressorPath_;
  QHash<QString, QString> modelPaths_;
};
