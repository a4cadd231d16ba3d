#pragma once

#include <QMap>
#include <condition_variable>
#include <mutex>

#include "backend/rows/account_rows.h"
#include "backend/uploads/object_store.h"
#include "core/values/new_id.h"
#include "core/wire/upload_messages.h"

/// The percentage in the row of a recording that has entered a step. Neither 0 nor 100: so it says that the
/// step's progress is measured.
inline constexpr int kStepBegun = 1;

/// One new recording on its way up. Its id is also that of the recording and of its file.
struct IncomingRecording {
  QString id;
  QString owner;
  QString title;  ///< That it was given at its start: its file's name.
  QString key;
  QString uploadId;     ///< Empty for a file that comes in one piece.
  qint64 partSize = 0;  ///< Only for one in parts, as the total.
  qint64 totalBytes = 0;
  UploadSessionStatus status = UploadSessionStatus::inProgress;
  QDateTime createdAt;

  qint64 partCount() const { return uploadId.isEmpty() ? 1 : (totalBytes + partSize - 1) / partSize; }
};

/// Follows new recordings from their first byte until they are processed, over restarts too, and shows in
/// their rows how far they are. Called from many threads.
class IncomingRecordings {
 public:
  IncomingRecordings(const QString& file, std::shared_ptr<AccountRows> rows,
                     std::shared_ptr<ObjectStore> objects);

  /// Makes the recording. With `totalBytes` it comes in parts. Whoever asks again with the id that he chose,
  /// because an answer was lost, gets the same one. Nothing when the id belongs to something else, or to what
  /// was deleted.
  std::optional<IncomingRecording> begin(const QString& owner, const QString& extension, const QString& title,
                                         qint64 totalBytes = 0, qint64 partSize = 0,
                                         const QString& id = newId());
  std::optional<IncomingRecording> find(const QString& owner, const QString& id);
  /// By its key, as requests about parts name it.
  std::optional<IncomingRecording> findByKey(const QString& owner, const QString& key);

  // ---- Requests overtake each other: these do nothing for an upload that has ended meanwhile.

  /// Bytes of its file come. False when it has ended.
  bool started(const IncomingRecording& upload);
  /// False when it has ended.
  bool partArrived(const IncomingRecording& upload, qint64 number, const QByteArray& eTag);
  /// Its file is whole: it moves into the object store from where it was collected, and waits to be
  /// processed. False when the upload was given up.
  bool completed(const IncomingRecording& upload, const QString& incomingName, const QByteArray& eTag);
  /// Its file will never be whole.
  void aborted(const IncomingRecording& upload);

  /// The ETags of those that have arrived, by number.
  QMap<qint64, QByteArray> parts(const IncomingRecording& upload);

  // ---- Processing

  /// Waits for the next recording to process, and gives each out once. Nothing once stopped.
  std::optional<IncomingRecording> nextToProcess();
  /// Changes columns of its row, if that is still there.
  void show(const IncomingRecording& upload, Json columns);
  void processed(const IncomingRecording& upload);
  void stop();

  void forget(const QString& owner);
  /// The recording was deleted: what has arrived of its file goes, and what is still on its way is refused.
  void forget(const QString& owner, const QString& id);

 private:
  std::optional<IncomingRecording> first(const QString& condition, const SqlValues& values);
  /// One that was forgotten counts as given up. With the mutex held, as for `first`.
  UploadSessionStatus statusOf(const IncomingRecording& upload);
  void setStatus(const IncomingRecording& upload, UploadSessionStatus status);
  void drop(const QString& condition, const SqlValues& values);

  std::shared_ptr<AccountRows> rows_;
  std::shared_ptr<ObjectStore> objects_;
  std::mutex mutex_;  ///< Held for the rows, too: else one request could undo what another shows.
  std::condition_variable completed_;
  bool stopped_ = false;
  Connection connection_;
};
