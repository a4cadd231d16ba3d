#pragma once

#include "app/state/editing/project/sync_dependencies.h"
#include "app/state/editing/session/edit_session.h"

class AssistantAccess;
class AutoLoader;
class Breaths;
class Clips;
class Compositions;
class CopyPaste;
class Corrections;
class Effects;
class ExportRequests;
class FileSync;
class Levels;
class Meters;
class PauseRules;
class PendingEdits;
class Previews;
class ProjectLoader;
class ProjectSaver;
class Separation;
class Speakers;
class StagedAudio;
class Takes;
class TextEdits;
class Transport;
class Treatments;
class UndoRedo;
class Waveforms;
class WordTiming;

/// The editing state of one recording: what the editor shows of it, and all that can be done to it. It
/// forwards nothing; each concern has a controller of its own:
///
///   co_await editing.text().deleteAtIndices(editing.scope(), {12, 13});
///
/// Every operation takes the scope that it works in. What it gives back says what became of it; only reads
/// throw.
class TranscriptEditCubit : public std::enable_shared_from_this<TranscriptEditCubit> {
 public:
  /// Owned by whoever shows the recording, and by the tasks that it runs. Close it at the end.
  static std::shared_ptr<TranscriptEditCubit> create(QString recordingId,
                                                     EditSession::Services services = {});
  ~TranscriptEditCubit();
  /// Once the account is open: call `files().startSync()` next.
  void setSyncDependencies(SyncDependencies sync);
  const SyncDependencies& sync() const;

  const QString& recordingId() const { return session_->recordingId(); }
  const TranscriptEditState& state() const { return session_->state(); }
  /// Of the user, on what is open now.
  EditScope scope() const { return session_->scope(); }
  /// Publishes the state: its signals say what has changed.
  EditSession& session() const { return *session_; }

  // project/
  ProjectLoader& loader() const;
  FileSync& files() const;
  ProjectSaver& saver() const;
  // text/
  TextEdits& text() const;
  Corrections& corrections() const;
  CopyPaste& copyPaste() const;
  StagedAudio& stagedAudio() const;
  Takes& takes() const;
  WordTiming& wordTiming() const;
  Speakers& speakers() const;
  // history/
  UndoRedo& undoRedo() const;
  PendingEdits& pendingEdits() const;
  PauseRules& pauseRules() const;
  Compositions& compositions() const;
  // playback/
  Transport& transport() const;
  Meters& meters() const;
  Previews& previews() const;
  Waveforms& waveforms() const;
  // sound/
  Levels& levels() const;
  Clips& clips() const;
  Effects& effects() const;
  Treatments& treatments() const;
  Breaths& breaths() const;
  Separation& separation() const;
  // session/
  AssistantAccess& assistant() const;
  // export/
  ExportRequests& exports() const;

  /// Ends when what was edited is saved. Another recording may be opened meanwhile. Says "Couldn't save your
  /// changes" when that is so. Later calls join the first.
  Task<> close();

 private:
  struct Controllers;
  explicit TranscriptEditCubit(std::shared_ptr<EditSession> session);
  void quietEngine();
  void pauseStems();
  Task<> settle();
  Task<> endEdits();
  Task<> saveAtQuit();

  std::shared_ptr<EditSession> session_;
  std::unique_ptr<Controllers> controllers_;
  std::optional<SharedResult<>> closed_;
};
