#pragma once

#include <list>

#include "app/services/analytics/analytics_service.h"
#include "app/services/lifecycle/quit_save_flusher.h"
#include "app/services/multitrack/podcast_audio_service.h"
#include "app/services/multitrack/preparation_service.h"
#include "app/state/multitrack/multitrack_peaks.h"
#include "app/state/multitrack/multitrack_state.h"
#include "app/state/powersync/power_sync_cubit.h"

/// The account's multitrack preparations: the list, the one that is open, and all that can be done to it.
///
/// Follows the session: signed out, it is as at the beginning. What changes the engine or what is stored runs
/// one after another, in the order of the calls. No operation throws unless it says so: failures stand in the
/// state's `error`. Changes are saved 10 seconds after the last one; a draft only when it becomes the
/// recording's audio.
class MultitrackCubit : public Cubit<MultitrackState> {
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
  struct Services {
    AnalyticsService& analytics;
    QuitSaveFlusher& saves;
    Clock& clock;
    std::function<std::shared_ptr<PreparationService>(std::shared_ptr<MultitrackAttachmentQueue>)>
        makePreparations;
  };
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
  Task<> select(MultitrackPreparation preparation);
  /// Of the selected one.
  Q_INVOKABLE void renamePreparation(const QString& title);
  /// Into the trash. (`delete` is a word of the language.)
  Q_INVOKABLE void deletePreparation(const MultitrackPreparation& preparation);
  /// Also removes what was downloaded. Throws when it can't.
  Task<> cancelDownload(MultitrackPreparation preparation);
  /// Throws "Multitrack changes could not be saved.".
  Task<> flushPendingChanges();

  // ---- The editor page

  /// Attaches every track of the selection. From now on reverb is reduced and `peaks` load.
  Task<> openEditor();
  /// The page goes away: saves, ends what it started, and drops a draft.
  void closeEditor();

  // ---- Tracks. Each is one step of the history; `preview`, `toggleSolo` and `removeTrack` are none.

  /// Ends when the state shows it. A track of a recording keeps its start.
  Task<> edit(QString trackId, TrackChange change);
  /// Lets the change be heard while the hand still moves. Nothing is stored.
  void preview(const QString& trackId, const TrackChange& change);
  Q_INVOKABLE void resetPreview();
  Q_INVOKABLE void setMuted(const QString& trackId, bool muted) {
    launch(edit(trackId, {.muted = muted}), "Muting a track");
  }
  Q_INVOKABLE void toggleSolo(const QString& trackId);
  Q_INVOKABLE void renameTrack(const QString& trackId, const QString& name);
  /// Stored at once, and clears the history.
  Task<> removeTrack(QString trackId);
  /// Volume, mute and start of all tracks, as imported.
  Q_INVOKABLE void resetAdjustments();
  Q_INVOKABLE void undo(bool redo = false);

  // ---- Processing

  /// 0 (off) to 4, of one track or of all.
  void setDereverb(std::optional<QString> trackId, int level);
  /// Ends when the tracks that still waited are off again.
  Task<> cancelDereverb();
  /// Turns each microphone down while its person doesn't speak: by 20 dB, or wholly with `muteInactive`.
  Task<> autoMix(bool muteInactive, bool dropShortReactions);
  Q_INVOKABLE void cancelAutoMix();

  // ---- Playing

  /// One track alone, or the mix.
  Task<> play(std::optional<QString> trackId = {});
  /// `clearTrack`: what plays next is the mix.
  Task<> pause(bool clearTrack = false);
  Q_INVOKABLE void seek(double seconds);
  /// Nothing while no preparation is open.
  Task<std::optional<MixMeterReading>> readMixMeter();
  Q_INVOKABLE void resetMixClip();

  // ---- Publishing

  /// Renders the stereo mix into a file that the caller deletes. Nothing when it failed or was cancelled.
  /// Throws when changes that wait can't be saved.
  Task<std::optional<QString>> render();
  Q_INVOKABLE void cancelRender();
  /// The mix becomes the audio of the recording that the selection belongs to. Says whether it did.
  Task<bool> updatePodcastAudio(QString mixPath);
  /// The preparation became this recording. Throws when that can't be stored.
  Task<> linkRecording(MultitrackPreparation preparation, QString recordingId);

  // ---- What preparations are made of

  /// Makes a preparation of the files and selects it. After a cancellation or a failure the earlier selection
  /// is back. Gives the text of the failure, if there was one.
  Task<std::optional<QString>> importFiles(QStringList paths, Cancellation cancellation);
  /// A recording's audio file, or why there is none to be opened as a draft.
  struct PodcastAudio {
    std::optional<QString> path;
    QString failure;
  };
  Task<PodcastAudio> podcastAudio(QString recordingId);
  /// Opens a recording's audio as a preparation with one track. Says whether it did.
  Task<bool> openPodcastDraft(QString audioPath, QString recordingId, QString title);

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
  /// A page mixes the selected preparation, since `openEditor()`.
  bool isEditorOpen() const { return isEditorOpen_; }
  MultitrackTask task() const { return state().task; }
  QString message() const { return state().message.value_or(QString()); }
  QString error() const { return state().error.value_or(QString()); }
  double position() const { return position_; }
  double progress() const { return progress_.value_or(-1); }
  QString dereverbTrackId() const { return dereverbProgress_ ? dereverbProgress_->trackId : QString(); }
  double dereverbFraction() const { return dereverbProgress_ ? dereverbProgress_->fraction : 0; }
  MultitrackPeaks* peaks() const { return peaks_.get(); }

 Q_SIGNALS:
  void positionChanged();
  void progressChanged();
  void dereverbProgressChanged();

 private:
  MultitrackCubit(std::shared_ptr<PowerSyncCubit> session, Services services);

  /// Something that runs, as the state shows it for as long as the mark lives.
  struct Work {
    MultitrackTask task = MultitrackTask::None;
    QString message = {};
    bool isBusy = false;
    bool isSaving = false;
  };
  class WorkMark {
   public:
    WorkMark(std::shared_ptr<MultitrackCubit> cubit, Work work);
    ~WorkMark();
    Q_DISABLE_COPY_MOVE(WorkMark)
    void say(const QString& message);

   private:
    std::shared_ptr<MultitrackCubit> cubit_;
    std::list<Work>::iterator place_;
  };
  void showWork();
  /// The selection can't be used before this has happened. None: it can.
  void waitFor(MultitrackTask task);

  // ---- The chain. Nothing that runs on it waits for it.

  using Step = std::function<Task<>()>;
  struct Outcome {
    std::exception_ptr failure;  ///< Null when the step succeeded.
  };
  /// Ends when the step has run, and keeps it until then. Its failure is shown, and given back. A step whose
  /// account was left doesn't run.
  Task<Outcome> run(Step step);
  Task<Outcome> runStep(Step step, Generation::Ticket connection);
  /// Logs a failure and shows it.
  void fail(std::exception_ptr failure);

  // ---- The account

  void followSession();
  Task<> connectTo(std::shared_ptr<MultitrackAttachmentQueue> queue, Generation::Ticket wanted);
  Task<> disconnectQueue();
  void installHooks();
  Task<> releasePreparation(QString id);
  Task<> removeLocalCopy(MultitrackPreparation preparation, Step removal);
  /// Ends what can be done again, so that nobody waits for it.
  void breakOff();
  Task<> saveBeforeQuit();
  Task<> trash(MultitrackPreparation preparation);

  // ---- Selection

  void preparationsChanged(QList<MultitrackPreparation> all);
  /// Opens what another device changed, unless something here would be lost or disturbed.
  void reconcile();
  Task<> selectNow(MultitrackPreparation preparation);
  /// Does what the selection, the editor and a wanted playback still need.
  Task<> tryOpen();
  Task<> openSelected(Generation::Ticket wish);
  Task<> clearSelection(std::optional<MultitrackPreparation> keep = {});
  Task<> clearIfSelected(QString id);
  void showSelection(std::optional<MultitrackPreparation> selection);
  void followDownload(const QString& id);
  /// Reads the engine after a change.
  Task<> refresh();
  /// After a revision was stored.
  void showCurrent();

  // ---- Saving

  void scheduleSave(const QString& editedAt);
  Task<> flushSave();

  // ---- Steps of the operations above

  Task<> renameNow(QString title);
  Task<> editNow(QString trackId, TrackChange change, QString editedAt);
  Task<> previewNow(QString trackId);
  Task<> soloNow(QString trackId);
  Task<> renameTrackNow(QString trackId, QString name);
  Task<> removeTrackNow(QString trackId);
  /// One step of the engine on all tracks.
  Task<> changeAll(std::function<Task<>(MultitrackSession)> change, QString editedAt);
  Task<> setDereverbNow(std::optional<QString> trackId, int level);
  /// Begins what the open editor's tracks still wait for.
  void reduceReverb();
  Task<> reduceReverbNow();
  Task<> dropPendingReverb();
  void showDereverbProgress(std::optional<DereverbProgress> progress);
  Task<> autoMixNow(bool muteInactive, bool dropShortReactions, Cancellation cancellation);
  Task<> startPlayback(std::optional<QString> trackId, Generation::Ticket playback);
  Task<> pollPlayback();
  Task<> seekNow(double target, bool wasPlaying, Generation::Ticket seek);
  Task<> afterEditor();
  Task<> renderNow(std::shared_ptr<std::optional<QString>> file);
  Task<> followRender(MultitrackSession session);
  Task<> updateAudioNow(QString recordingId, QString mixPath);
  Task<> linkNow(MultitrackPreparation preparation, QString recordingId);
  Task<> importNow(QStringList paths, Cancellation cancellation);
  Task<> restoreSelection(std::optional<MultitrackPreparation> before);
  Task<> openDraftNow(QString audioPath, QString recordingId, QString title);

  MultitrackSession engine() const { return service_ ? service_->session() : MultitrackSession(); }
  PodcastAudioService recordingAudio() const;
  void setPosition(double seconds);
  void setProgress(std::optional<double> fraction);
  /// Nothing that was loaded or asked for of the old selection counts any more.
  void forgetRequests();

  std::shared_ptr<PowerSyncCubit> session_;
  Services services_;
  QMetaObject::Connection sessionChanges_;

  AsyncMutex chain_{QStringLiteral("multitrack")};
  Generation connection_;  ///< Steps of an account that was left don't run.
  std::shared_ptr<MultitrackAttachmentQueue> wantedQueue_;
  Generation wantedQueues_;
  std::shared_ptr<PreparationService> service_;  ///< Null while no account is connected.
  WatchQuery list_;
  WatchQuery transfers_;
  Subscription downloads_;

  std::list<Work> works_;
  MultitrackTask waitingFor_ = MultitrackTask::None;
  QString openedRevision_;                     ///< That the selection asked to open.
  std::optional<SharedResult<>> waitingOpen_;  ///< On the chain, and not begun.
  Generation openings_;                        ///< Those that were broken off don't begin.
  bool isEditorOpen_ = false;
  Subscription waveformChanges_;
  std::shared_ptr<MultitrackPeaks> peaks_;

  std::optional<QString> pendingSave_;  ///< When the last unsaved change was made.
  Clock::Timer saveTimer_;
  QHash<QString, TrackChange> previews_;  ///< Those that wait for their turn, by track.

  struct PlayRequest {
    std::optional<QString> trackId;
  };
  std::optional<PlayRequest> playRequest_;
  Generation playback_;
  Generation seeks_;
  bool isSeeking_ = false;  ///< A seek waits for its turn: the engine's playhead is an old one.
  Clock::Timer playbackPoll_;
  bool isPolling_ = false;

  SingleFlight<> reverb_;
  bool isCancellingReverb_ = false;
  CancellationSource autoMix_;

  double position_ = 0;
  std::optional<double> progress_;
  std::optional<DereverbProgress> dereverbProgress_;
};
