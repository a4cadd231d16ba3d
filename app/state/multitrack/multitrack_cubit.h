#pragma once

#include "app/state/multitrack/mix_publishing.h"
#include "app/state/multitrack/preparation_selection.h"

/// The account's multitrack preparations: the list, the one that is open, and all that can be done to it.
///
/// Follows the session: signed out, it is as at the beginning. What changes the engine or what is stored runs
/// one after another, in the order of the calls; each concern has a class of its own. No operation throws
/// unless it says so: failures stand in the state's `error`. Changes are saved 10 seconds after the last one;
/// a draft only when it becomes the recording's audio.
class MultitrackCubit : public MultitrackCore {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when an account is opened")
  Q_PROPERTY(QList<MultitrackPreparation> preparations READ preparations NOTIFY stateChanged)
  Q_PROPERTY(bool hasSelected READ hasSelected NOTIFY stateChanged)
  Q_PROPERTY(MultitrackPreparation selected READ selected NOTIFY stateChanged)
  Q_PROPERTY(QList<PreparationTrack> tracks READ tracks NOTIFY stateChanged)
  Q_PROPERTY(double duration READ duration NOTIFY stateChanged)
  Q_PROPERTY(bool playing READ isPlaying NOTIFY stateChanged)
  /// Empty: the mix plays.
  Q_PROPERTY(QString playbackTrackId READ playbackTrackId NOTIFY stateChanged)
  /// Empty: none is soloed.
  Q_PROPERTY(QString soloTrackId READ soloTrackId NOTIFY stateChanged)
  Q_PROPERTY(bool canUndo READ canUndo NOTIFY stateChanged)
  Q_PROPERTY(bool canRedo READ canRedo NOTIFY stateChanged)
  Q_PROPERTY(bool ready READ isReady NOTIFY stateChanged)
  Q_PROPERTY(bool busy READ isBusy NOTIFY stateChanged)
  Q_PROPERTY(bool waiting READ isWaiting NOTIFY stateChanged)
  Q_PROPERTY(bool saving READ isSaving NOTIFY stateChanged)
  Q_PROPERTY(bool unsavedChanges READ hasUnsavedChanges NOTIFY stateChanged)
  Q_PROPERTY(bool draft READ isDraft NOTIFY stateChanged)
  Q_PROPERTY(MultitrackTasks::Value task READ task NOTIFY stateChanged)
  Q_PROPERTY(QString message READ message NOTIFY stateChanged)
  Q_PROPERTY(QString error READ error NOTIFY stateChanged)
  /// The playhead, in seconds.
  Q_PROPERTY(double position READ position NOTIFY positionChanged)
  /// How far `task` is, 0 to 1. Below 0: nobody knows.
  Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
  /// The track whose reverb is being reduced, and how far that is, 0 to 1. Empty: none.
  Q_PROPERTY(QString dereverbTrackId READ dereverbTrackId NOTIFY dereverbProgressChanged)
  Q_PROPERTY(double dereverbFraction READ dereverbFraction NOTIFY dereverbProgressChanged)
  Q_PROPERTY(MultitrackPeaks* peaks READ peaks CONSTANT)

 public:
  /// The program's own services.
  static Services defaultServices();

  static std::shared_ptr<MultitrackCubit> create(std::shared_ptr<PowerSyncCubit> session,
                                                 Services services = defaultServices());
  /// What is unsaved is still saved; a draft is dropped.
  void close() override;

  // ---- The list

  /// The one of `all` that a recording was made of. Without an id when there is none.
  Q_INVOKABLE static MultitrackPreparation preparationOf(const QList<MultitrackPreparation>& all,
                                                         const QString& recordingId);
  /// Opens a preparation in the engine, as soon as its files are here. Ends when it is read, or must wait.
  Task<> select(MultitrackPreparation preparation) { return selection_.select(std::move(preparation)); }
  /// Of the selected one.
  Q_INVOKABLE void renamePreparation(const QString& title) { selection_.rename(title); }
  /// Into the trash. (`delete` is a word of the language.)
  Q_INVOKABLE void deletePreparation(const MultitrackPreparation& preparation);
  /// Also removes what was downloaded. Throws when it can't.
  Task<> cancelDownload(MultitrackPreparation preparation);

  // ---- The editor page

  /// Attaches every track of the selection. From now on reverb is reduced and `peaks` load.
  Task<> openEditor() { return selection_.openEditor(); }
  /// Whether the page may go away now. Tracks that are still read don't keep it.
  bool canCloseEditor() const { return !isBusy() || task() == MultitrackTask::Attaching; }
  /// Whether changes would go with a draft. Waits for those that were made a moment ago.
  Task<bool> wouldLoseChanges();
  /// The page goes away: saves, ends what it started, and drops a draft.
  void closeEditor() { selection_.closeEditor(); }

  // ---- Tracks. Each is one step of the history; `preview`, `toggleSolo` and `removeTrack` are none.

  /// Ends when the state shows it. A track of a recording keeps its start.
  Task<> edit(QString trackId, TrackChange change) { return edits_.edit(trackId, std::move(change)); }
  /// Lets the change be heard while the hand still moves. Nothing is stored.
  void preview(const QString& trackId, const TrackChange& change) { edits_.preview(trackId, change); }
  Q_INVOKABLE void resetPreview() { edits_.resetPreview(); }
  Q_INVOKABLE void setMuted(const QString& trackId, bool muted) {
    launch(edit(trackId, {.muted = muted}), "Muting a track");
  }
  Q_INVOKABLE void toggleSolo(const QString& trackId) { edits_.toggleSolo(trackId); }
  Q_INVOKABLE void renameTrack(const QString& trackId, const QString& name) { edits_.rename(trackId, name); }
  /// Stored at once, and clears the history.
  Task<> removeTrack(QString trackId);
  /// Volume, mute and start of all tracks, as imported.
  Q_INVOKABLE void resetAdjustments() { edits_.resetAdjustments(); }
  Q_INVOKABLE void undo(bool redo = false) { edits_.undo(redo); }

  // ---- Processing

  /// 0 (off) to 4, of one track or of all.
  void setDereverb(std::optional<QString> trackId, int level) { reverb_.set(trackId, level); }
  /// Ends when the tracks that still waited are off again.
  Task<> cancelDereverb() { return reverb_.cancel(); }
  /// Turns each microphone down while its person doesn't speak: by 20 dB, or wholly with `muteInactive`.
  Task<> autoMix(bool muteInactive, bool dropShortReactions) {
    return edits_.autoMix(muteInactive, dropShortReactions);
  }
  Q_INVOKABLE void cancelAutoMix() { edits_.cancelAutoMix(); }

  // ---- Playing

  /// One track alone, or the mix.
  Task<> play(std::optional<QString> trackId = {});
  /// `clearTrack`: what plays next is the mix, from its beginning if a track was heard alone.
  Task<> pause(bool clearTrack = false) { return playback_.pause(clearTrack); }
  Q_INVOKABLE void seek(double seconds) { playback_.seek(seconds); }
  /// Nothing while no preparation is open.
  Task<std::optional<MixMeterReading>> readMixMeter();
  Q_INVOKABLE void resetMixClip();

  // ---- Publishing

  /// Renders the stereo mix into a file that the caller deletes. Nothing when it failed or was cancelled.
  /// Throws when changes that wait can't be saved.
  Task<std::optional<QString>> render() { return publishing_.render(); }
  Q_INVOKABLE void cancelRender() { publishing_.cancelRender(); }
  /// The mix becomes the audio of the recording that the selection belongs to. Says whether it did.
  Task<bool> updatePodcastAudio(QString mixPath) { return publishing_.updatePodcastAudio(mixPath); }
  /// The preparation became this recording. Throws when that can't be stored.
  Task<> linkRecording(MultitrackPreparation preparation, QString recordingId) {
    return publishing_.linkRecording(std::move(preparation), recordingId);
  }

  // ---- What preparations are made of

  /// Makes a preparation of the files and selects it. After a cancellation or a failure the earlier selection
  /// is back. Gives the text of the failure, if there was one.
  Task<std::optional<QString>> importFiles(QStringList paths, Cancellation cancellation) {
    return selection_.importFiles(paths, cancellation);
  }
  /// A recording's audio file, or why there is none to be opened as a draft.
  struct PodcastAudio {
    std::optional<QString> path;
    QString failure;
  };
  Task<PodcastAudio> podcastAudio(QString recordingId);
  /// Opens a recording's audio as a preparation with one track. Says whether it did.
  Task<bool> openPodcastDraft(QString audioPath, QString recordingId, QString title) {
    return selection_.openPodcastDraft(audioPath, recordingId, title);
  }

  // ---- For views

  const QList<MultitrackPreparation>& preparations() const { return state().preparations; }
  bool hasSelected() const { return state().selected.has_value(); }
  MultitrackPreparation selected() const { return state().selected.value_or(MultitrackPreparation()); }
  const QList<PreparationTrack>& tracks() const { return state().tracks; }
  double duration() const { return state().duration; }
  bool isPlaying() const { return state().playing; }
  QString playbackTrackId() const { return state().playbackTrackId.value_or(QString()); }
  QString soloTrackId() const { return state().soloTrackId.value_or(QString()); }
  bool canUndo() const { return state().canUndo; }
  bool canRedo() const { return state().canRedo; }
  bool isReady() const { return state().isReady(); }
  bool isBusy() const { return state().busy; }
  bool isWaiting() const { return state().waiting; }
  bool isSaving() const { return state().saving; }
  bool hasUnsavedChanges() const { return state().unsavedChanges; }
  bool isDraft() const { return state().draft; }
  MultitrackTask task() const { return state().task; }
  QString message() const { return state().message.value_or(QString()); }
  QString error() const { return state().error.value_or(QString()); }
  QString dereverbTrackId() const { return reverb_.progress() ? reverb_.progress()->trackId : QString(); }
  double dereverbFraction() const { return reverb_.progress() ? reverb_.progress()->fraction : 0; }

 Q_SIGNALS:
  void dereverbProgressChanged();

 private:
  MultitrackCubit(std::shared_ptr<PowerSyncCubit> session, Services services);

  // ---- The account

  void followSession();
  Task<> connectTo(std::shared_ptr<MultitrackAttachmentQueue> queue, Generation::Ticket wanted);
  Task<> disconnectQueue();
  void installHooks();
  Task<> releasePreparation(QString id);
  Task<> removeLocalCopy(MultitrackPreparation preparation, std::function<Task<>()> removal);
  /// Ends what can be done again, so that nobody waits for it.
  void breakOff();
  Task<> saveBeforeQuit();
  Task<> trash(MultitrackPreparation preparation);

  std::shared_ptr<PowerSyncCubit> session_;
  QMetaObject::Connection sessionChanges_;
  std::shared_ptr<MultitrackAttachmentQueue> wantedQueue_;
  Generation wantedQueues_;
  WatchQuery list_;
  WatchQuery transfers_;

  MultitrackPlayback playback_{*this};
  ReverbReduction reverb_{*this};
  TrackEdits edits_{*this, playback_};
  MixPublishing publishing_{*this, playback_, session_};
  PreparationSelection selection_{*this, playback_, edits_, reverb_, session_};
};
