#pragma once

#include "app/models/recording.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/open_recording/editor_assistant.h"
#include "app/state/powersync/power_sync_cubit.h"

/// A recording that somebody looks at. It owns the editing state, has the recording opened in the engine as
/// soon as the account's files are there, and follows its row: what was reset, or edited on another device,
/// is opened anew. The details page and the editor share it.
///
/// While an editor is open no other recording is opened: the engine holds only one.
class OpenRecording : public QObject, public std::enable_shared_from_this<OpenRecording> {
  Q_OBJECT

 public:
  static std::shared_ptr<OpenRecording> create(std::shared_ptr<PowerSyncCubit> session,
                                               const Recording& recording,
                                               EditSession::Services services = {});
  ~OpenRecording() override;

  /// Another one once the recording is opened anew.
  const std::shared_ptr<TranscriptEditCubit>& editing() const { return editing_; }
  /// Closed with the recording, or when another takes its place. Null while nobody made one.
  const std::shared_ptr<EditorAssistant>& assistant() const { return assistant_; }
  void setAssistant(std::shared_ptr<EditorAssistant> assistant);
  const QString& title() const { return title_; }

  /// An editor shows the recording for as long as the result lives. Null while another one is open.
  [[nodiscard]] std::shared_ptr<void> enterEditor();

 Q_SIGNALS:
  /// It is opened anew: there is another editing state.
  void editingReplaced();
  void titleChanged(const QString& title);
  /// Its row was read, for the first time too.
  void read(const Recording& row);
  /// For good, here or on another device.
  void deleted();
  /// The open editor shows what is no longer there.
  void editorOutdated();

 private:
  OpenRecording(std::shared_ptr<PowerSyncCubit> session, const Recording& recording,
                EditSession::Services services);
  void makeEditing();
  void start();
  void rowChanged(const std::optional<Recording>& row, bool isOnlyOpened);
  void replaceEditing();
  /// Saves what was edited here before the row named a project from elsewhere: both stay.
  Task<> saveBeside();
  enum class Elsewhere { Edited, Reset, Deleted };
  static Task<> tell(Elsewhere what);

  const std::shared_ptr<PowerSyncCubit> session_;
  const EditSession::Services services_;
  const QString id_;
  QString title_;
  std::shared_ptr<TranscriptEditCubit> editing_;
  std::shared_ptr<EditorAssistant> assistant_;
  bool isStarted_ = false;

  std::weak_ptr<void> editor_;
  Subscription editorClosed_;
  /// As the row named it last. None before the row was read.
  std::optional<QString> projectFile_;
  bool isFollowed_ = false;
  WatchQuery row_;
};
