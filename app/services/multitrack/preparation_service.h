#pragma once

#include "app/attachments/multitrack/multitrack_attachment_queue.h"
#include "app/services/engine/waveform_cache_service.h"
#include "app/services/multitrack/preparation_track.h"
#include "bridge/handles/multitrack_session.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/single_flight.h"

struct AudioMetadata;

/// What the user reads of a failure.
QString failureText(const std::exception_ptr& failure);

/// What to change of a track. What is absent stays.
struct TrackChange {
  std::optional<double> gain = {};
  std::optional<double> offset = {};
  std::optional<bool> muted = {};
  std::optional<OrvoVolumePoints> points = {};
};

/// Owns the engine's session of the one preparation that is open, and the files that it works on. It knows no
/// order: its caller runs one operation at a time. Only the cancellations and `close` may come at any moment.
///
/// Every operation throws what went wrong, with a text for the user; "Preparation session ended" once the
/// service is closed.
class PreparationService : public std::enable_shared_from_this<PreparationService> {
 public:
  /// What the service asks of the engine beside its session.
  struct Engine {
    std::function<Task<MultitrackSession>()> newSession;
    std::function<Task<std::optional<AudioMetadata>>(QString path)> probe;
    std::function<std::optional<QString>()> compressor;
    /// The engine of the program.
    static Engine installed();
  };
  explicit PreparationService(
      std::shared_ptr<MultitrackAttachmentQueue> queue,
      std::shared_ptr<WaveformCacheService> waveforms = WaveformCacheService::instance(),
      Engine engine = Engine::installed());

  const std::shared_ptr<MultitrackAttachmentQueue>& queue() const { return queue_; }
  WaveformCacheService& waveforms() const { return *waveforms_; }
  /// Disposed while nothing is open.
  const MultitrackSession& session() const { return session_; }
  const std::optional<MultitrackPreparation>& current() const { return current_; }
  /// Takes over the open preparation as it was stored elsewhere.
  void setCurrent(MultitrackPreparation revision) { current_ = std::move(revision); }
  /// `current` was made of a recording's audio and isn't stored.
  bool isDraft() const { return isDraft_; }

  // ---- Opening

  Task<> open(MultitrackPreparation preparation);
  /// A draft with one track: the recording's audio, whose timing stays as it is.
  Task<MultitrackPreparation> openPodcast(QString audioPath, QString recordingId, QString name);
  /// Whether any track, or this one, has no audio in the engine yet.
  bool needsAudio(const std::optional<QString>& trackId = {}) const;
  /// Attaches what isn't attached yet: every track, or one. False when it was broken off. Throws "Track is
  /// still downloading".
  Task<bool> prepareAudio(std::optional<QString> trackId = {},
                          std::function<void(QString message)> progress = {});
  /// Breaks `prepareAudio` off. Tracks that are attached stay so.
  void cancelPreparing() { preparing_.cancel(); }
  /// Loads what the mix goes through.
  Task<> prepareProcessing();
  Task<> clear();
  /// For good.
  Task<> close();

  // ---- Importing

  /// Why these files can't be the tracks of one preparation. Nothing when they may.
  static std::optional<QString> validateFiles(const QStringList& paths);
  static bool supported(const QString& path);
  /// Stores the files as a new preparation and opens it. When that fails or is cancelled, nothing of it stays
  /// and nothing is open.
  Task<> importFiles(QStringList paths, std::function<void(QString message)> progress,
                     Cancellation cancellation);
  /// Ends the import as a cancellation by its caller does.
  void cancelImport() { import_.cancel(); }

  // ---- Changing tracks

  Task<PreparationSnapshot> snapshot();
  /// A track of a recording keeps its start.
  Task<> edit(QString trackId, TrackChange change);
  /// Heard at once, but neither a step of the history nor saved.
  Task<> preview(QString trackId, TrackChange change);
  Task<> renameTrack(QString trackId, QString name);
  /// Stores the preparation without the track at once. When that fails, the track is back.
  Task<> removeTrack(QString trackId);
  Task<> setDereverb(std::optional<QString> trackId, int level);
  /// False when it was cancelled.
  Task<bool> renderDereverb();
  /// False when it was cancelled.
  Task<bool> autoMix(std::function<bool()> isCancelled, bool muteInactive, bool dropShortReactions);

  // ---- Storing

  /// As a new revision that was edited then.
  Task<> save(QString editedAt);
  Task<> saveDraft();
  Task<> discardDraft();
  /// Mixes everything down into a new file, which the caller deletes.
  Task<QString> render();
  /// Breaks `render` off, whatever it is doing. It fails then, and leaves no file.
  void cancelRender() { render_.cancel(QStringLiteral("The mix was cancelled")); }
  /// `render` has all that it needs, and the engine tells how far it is.
  bool isMixing() const { return mixing_.isRunning(); }
  /// The preparation became this recording, whether it is still open or not.
  Task<> linkRecording(MultitrackPreparation preparation, QString recordingId);
  /// For good.
  Task<> remove(MultitrackPreparation preparation);

 private:
  void requireOpen() const;
  /// Throws also while no preparation is open.
  void requirePreparation() const;
  Task<> startSession();
  Task<> endSession();
  Task<> attach(PreparationSource source, Cancellation cancellation);
  Task<bool> attachWorkingCopy(PreparationSource source);
  void stopAttaching();
  Task<> validateCodecs(QStringList paths) const;
  Task<> importAll(QStringList paths, std::function<void(QString)> progress, Cancellation cancellation);
  Task<PreparationSource> importTrack(QString preparationId, QString path, Cancellation cancellation);
  Task<> discardImport(MultitrackPreparation unfinished);
  Task<> storeDraft();
  Task<> storeWithout(PreparationSource removed);
  /// The engine takes all settings of a track at once: those that stay, as they were last read.
  struct Settings {
    double offset = 0;
    bool muted = false;
    QString points;
    std::optional<float> gain;
  };
  Settings settingsOf(const QString& trackId, const TrackChange& change) const;
  QString fileOf(const QString& name) const { return queue_->localStorage()->path(name); }

  std::shared_ptr<MultitrackAttachmentQueue> queue_;
  std::shared_ptr<WaveformCacheService> waveforms_;
  Engine engine_;
  MultitrackSession session_;
  std::optional<MultitrackPreparation> current_;
  QList<PreparationTrack> tracks_;  ///< As the engine said last.
  QSet<QString> attached_;
  bool isProcessingReady_ = false;
  CancellationSource import_;
  CancellationSource preparing_;
  CancellationSource render_;
  bool isDraft_ = false;
  bool closed_ = false;
  SingleFlight<> mixing_;
};
