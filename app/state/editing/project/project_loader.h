#pragma once

#include "app/models/orvo.h"
#include "app/models/recording.h"
#include "app/state/editing/edit_controller.h"
#include "app/state/editing/project/sync_dependencies.h"
#include "core/waiting/generation.h"
#include "core/waiting/single_flight.h"

class ProjectSaver;

/// Opens the recording in the engine: from its saved project, or, for the first time, from its audio and
/// transcript. What it can't do stands in the state as `projectInitError`.
class ProjectLoader : public EditController {
 public:
  ProjectLoader(EditSession& session, const SyncDependencies& sync, ProjectSaver& saver);

  /// Who asks while one runs joins it. Does nothing while the recording is open, unless it is forced: then it
  /// is loaded anew. Leaves the state as it is when files that belong to the recording haven't come yet.
  Task<> initializeForRecording(bool force = false);

  /// What the open project was made of. None before one was opened.
  const std::optional<QString>& loadedAudioKey() const { return loadedAudioKey_; }
  /// When the last load failed, by the clock's `elapsed()`. None after a successful one.
  const std::optional<qint64>& failedAt() const { return failedAt_; }
  void forgetFailure() { failedAt_.reset(); }
  /// Files that the project needs aren't here, or are damaged. With the engine's text, which may name them.
  EventStream<QString>& filesMissing() { return filesMissing_; }

  /// The id of the audio file that a key names. None for a key with a path.
  static std::optional<QString> audioFileIdFromKey(const std::optional<QString>& key);

 private:
  using Ticket = Generation::Ticket;
  Task<> load(bool force);
  Task<> openRecording(bool force, Ticket ticket);
  Task<> importRecording(Orvo original, Recording recording, Ticket ticket);
  Task<> loadProject(QList<Orvo> versions, Recording recording, bool force, Ticket ticket);
  Task<QString> workingAudioPath(Orvo version);
  Task<> show(OrvoEditorHandle engine, Ticket ticket);
  Task<bool> hasToAnalyze(EditScope scope);
  Task<> followDetectors(EditScope scope);
  DetectorResultHandler detectorResultHandler();

  bool isCurrent(const Ticket& ticket) const;
  void requireCurrent(const Ticket& ticket) const;
  void beginLoading();
  void sayExportComesFirst();
  Task<> dropUnneededSounds(EditScope scope, QString projectFileId);
  void failed(const std::exception& failure);

  const SyncDependencies& sync_;
  ProjectSaver& saver_;
  Generation loads_;
  SingleFlight<> loading_;
  std::optional<QString> loadedAudioKey_;
  std::optional<qint64> failedAt_;
  EventStream<QString> filesMissing_;
  Subscription closing_;
};
