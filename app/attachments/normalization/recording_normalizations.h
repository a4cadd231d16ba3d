#pragma once

#include <QHash>
#include <QSet>
#include <functional>
#include <map>
#include <memory>
#include <stdexcept>

#include "app/attachments/normalization/normalization_progress.h"
#include "app/attachments/normalization/normalization_trace.h"
#include "app/attachments/normalization/stall_watch.h"
#include "app/services/audio/local_audio_normalizer.h"
#include "core/state/event_stream.h"

/// An audio file and where it lies.
struct NormalizationSource {
  QString fileId;
  QString path;
};

/// A job of the engine hung and was cancelled.
struct NormalizationStalledException : std::runtime_error {
  NormalizationStalledException(QString recordingId, QString fileId, QString phase, QString reason,
                                qint64 elapsedSeconds);
  QString recordingId;
  QString fileId;
  QString phase;
  QString reason;
  qint64 elapsedSeconds;
};

/// Makes the audio of recordings ready for the editor: a run for each recording goes through its files and
/// lets the engine write the working copies that they need. A failed run is tried again after 2 s and after
/// 8 s; the third failure is final, as is a job that hung. Nothing of it outlives the program.
///
/// What overtakes a run (other audio, a reset) makes it stale: it stops at its next step and changes nothing
/// any more.
class RecordingNormalizations : public std::enable_shared_from_this<RecordingNormalizations> {
 public:
  RecordingNormalizations(std::shared_ptr<LocalAudioNormalizer> normalizer, Clock& clock)
      : normalizer_(std::move(normalizer)), clock_(clock), trace_(clock) {}

  /// Begins a run, unless one runs, is done, has to wait or may not begin now. Its progress is there at once.
  void start(const QString& recordingId, QList<NormalizationSource> audio);
  std::optional<NormalizationProgress> progress(const QString& recordingId) const;
  bool hasFailedForGood(const QString& recordingId) const;
  /// Ends with the run that was started last, whatever becomes of it.
  Task<> settled(QString recordingId) const;
  /// Changes with everything that makes a run stale.
  qint64 generation(const QString& recordingId) const;
  [[nodiscard]] Subscription onChange(std::function<void()> listener) {
    return changed_.listen(std::move(listener));
  }

  /// Empty while none is known. A file that is in the right form already is its own working copy.
  QString workingCopy(const QString& recordingId, const QString& fileId) const;
  /// The file is no longer there: makes everything ready anew.
  void forgetWorkingCopy(const QString& recordingId, const QString& fileId);

  /// Gives a failed recording new tries.
  void retry(const QString& recordingId);
  /// Forgets the recording, also on the disk, once nothing works on it any more.
  Task<> reset(QString recordingId);
  /// Resets it, and lets no run begin until the step has ended.
  Task<> parkFor(QString recordingId, std::function<Task<>()> step);

  /// The account's local files were wiped. No run begins until `allow`.
  void forgetAll();
  void allow() { isWiped_ = false; }

 private:
  struct Recording {
    Recording() { ended.set(); }

    std::optional<NormalizationProgress> progress;
    std::optional<QSet<QString>> audio;     ///< File ids of the last start.
    QHash<QString, QString> workingCopies;  ///< Path by file id.
    int attempts = 0;                       ///< Failed runs in a row.
    Clock::Timer retry;                     ///< No run begins while it runs.
    bool isInFlight = false;
    qint64 generation = 0;
    int parked = 0;
    QString job;           ///< The engine's job that runs now.
    SharedResult<> ended;  ///< Of the last run and all before it.
  };
  struct Run {
    QString recordingId;
    QList<NormalizationSource> audio;
    qint64 generation;
    qint64 startedAt;
  };
  struct Job;
  using Work = std::function<Task<QString>(QString jobId)>;

  Task<> run(std::shared_ptr<const Run> run, SharedResult<> before, SharedResult<> ended);
  /// Returns how many working copies were needed.
  Task<qint64> normalize(std::shared_ptr<const Run> run);
  Task<QList<NormalizationSource>> scan(std::shared_ptr<const Run> run);
  Task<> transcode(std::shared_ptr<const Run> run, QList<NormalizationSource> sources);
  /// Runs one job of the engine, which can't hang unnoticed.
  Task<QString> guarded(std::shared_ptr<const Run> run, NormalizationProgress progress, QString fileId,
                        Work work);
  void look(Job& job);
  void settleFailure(const Run& run, std::exception_ptr failure);

  bool isStale(const Run& run) const { return generation(run.recordingId) != run.generation; }
  void throwIfStale(const Run& run);
  void publish(const QString& recordingId, NormalizationProgress progress);
  void supersede(const QString& recordingId);
  void forgetOutcome(const QString& recordingId);
  void cancelJob(const QString& recordingId);

  std::shared_ptr<LocalAudioNormalizer> normalizer_;
  Clock& clock_;
  NormalizationTrace trace_;
  std::map<QString, Recording> recordings_;
  bool isWiped_ = false;
  qint64 wipes_ = 0;
  EventStream<> changed_;
};
