#pragma once

#include <QHash>
#include <QStringList>
#include <functional>
#include <map>

#include "app/attachments/transfers/transfer_rate.h"
#include "core/state/event_stream.h"

/// How far the downloads of one tag are.
struct DownloadGroupProgress {
  qint64 expectedFiles = 0;
  qint64 completedFiles = 0;
  qint64 activeFiles = 0;
  qint64 bytesDownloaded = 0;
  qint64 bytesTotal = 0;  ///< At least: some files' sizes may not be known yet.
  bool totalsKnown = false;
  /// The mean of the files' own fractions, for as long as there is no `fraction`.
  std::optional<double> averageFraction;
  std::optional<double> bytesPerSecond;
  bool operator==(const DownloadGroupProgress&) const = default;

  std::optional<double> fraction() const;
};

class DownloadTracker;

/// One download that has begun. `complete` and `fail` act once; after either, nothing does anything, nor does
/// it once the same file was started anew.
class DownloadHandle {
 public:
  void update(qint64 receivedBytes, std::optional<qint64> totalBytes = {});
  void complete();
  void fail();
  bool isFinished() const { return finished_; }

 private:
  friend class DownloadTracker;
  DownloadHandle(std::weak_ptr<DownloadTracker*> tracker, QString tag, QString fileId, qint64 generation)
      : tracker_(std::move(tracker)),
        tag_(std::move(tag)),
        fileId_(std::move(fileId)),
        generation_(generation) {}
  DownloadTracker* tracker() const;

  std::weak_ptr<DownloadTracker*> tracker_;
  QString tag_;
  QString fileId_;
  qint64 generation_;
  bool finished_ = false;
};

/// Follows the downloads of files that belong together under a tag: a recording, a preparation. It tells each
/// tag's progress at most ten times a second, beside every start, end and failure.
class DownloadTracker {
 public:
  using Listener = std::function<void(const DownloadGroupProgress&)>;

  explicit DownloadTracker(Clock& clock = SystemClock::instance()) : clock_(clock) {}

  /// Throws std::logic_error after dispose().
  std::shared_ptr<DownloadHandle> start(QString fileId, QString tag, std::optional<qint64> totalBytes = {});
  /// Announces files that the tag will download.
  void expect(const QStringList& fileIds, const QString& tag);
  /// Hears what is now at once, then every change. Downloads that have all ended count as none. Nothing after
  /// dispose().
  [[nodiscard]] Subscription watchByTag(const QString& tag, Listener listener);
  /// What a new listener would hear.
  DownloadGroupProgress progressOf(const QString& tag) const;
  /// The tag's files were removed.
  void forgetTag(const QString& tag);
  void dispose();

 private:
  friend class DownloadHandle;

  enum class FileStatus { pending, active, done };
  struct FileRow {
    qint64 generation = 0;
    FileStatus status = FileStatus::pending;
    qint64 receivedBytes = 0;
    std::optional<qint64> totalBytes;
  };
  /// The files of one run of downloads. New work after its end begins a new one.
  struct Session {
    QHash<QString, FileRow> files;
    std::optional<TransferRate> rate;
    qint64 lastBytes = 0;  ///< When they came.
    bool dirty = false;
    Clock::Timer timer;

    bool isComplete() const;
    bool isActive() const;
  };

  Session& sessionForNewWork(const QString& tag, const QString& fileId);
  /// Null for a handle that no longer counts.
  FileRow* rowOf(const DownloadHandle& handle);
  void update(const DownloadHandle& handle, qint64 receivedBytes, std::optional<qint64> totalBytes);
  void complete(const DownloadHandle& handle);
  void fail(const DownloadHandle& handle);
  /// Publishes at once, and lets the timer go once nothing runs.
  void publish(const QString& tag);
  static DownloadGroupProgress snapshot(const Session& session);

  Clock& clock_;
  std::map<QString, Session> sessions_;
  std::map<QString, EventStream<DownloadGroupProgress>> listeners_;
  qint64 generation_ = 0;
  bool disposed_ = false;
  std::shared_ptr<DownloadTracker*> self_ = std::make_shared<DownloadTracker*>(this);
};
