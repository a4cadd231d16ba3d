#pragma once

#include <QQmlParserStatus>

#include "app/state/recording/recording_cubit.h"

/// One recording as it is now, whatever is selected. Begins with `initial` and stays as it was last when the
/// recording is gone.
class WatchedRecording : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ REQUIRED)
  Q_PROPERTY(Recording initial READ recording WRITE setInitial REQUIRED)
  Q_PROPERTY(Recording recording READ recording NOTIFY changed)
  /// When it entered its step of the import. Invalid outside of one.
  Q_PROPERTY(QDateTime stepStartedAt READ stepStartedAt NOTIFY changed)
  /// How far its upload is, if it runs in this program.
  Q_PROPERTY(bool isUploading READ isUploading NOTIFY uploadChanged)
  Q_PROPERTY(double uploadFraction READ uploadFraction NOTIFY uploadChanged)
  Q_PROPERTY(double uploadedBytes READ uploadedBytes NOTIFY uploadChanged)
  Q_PROPERTY(double uploadTotal READ uploadTotal NOTIFY uploadChanged)
  /// Bytes in a second. 0: unknown.
  Q_PROPERTY(double uploadSpeed READ uploadSpeed NOTIFY uploadChanged)

 public:
  void classBegin() override {}
  void componentComplete() override { follow(); }

  const Recording& recording() const { return recording_; }
  void setInitial(const Recording& recording) {
    const bool isOther = recording.id != recording_.id;
    if (!isOther) return;
    recording_ = recording;
    if (recordings_) follow();
    Q_EMIT changed();
  }
  QDateTime stepStartedAt() const { return recordings_->state().importStepStartedAt.value(recording_.id); }
  bool isUploading() const { return upload_.has_value(); }
  double uploadFraction() const { return upload_ ? upload_->fraction() : 0; }
  double uploadedBytes() const { return upload_ ? double(upload_->sentBytes) : 0; }
  double uploadTotal() const { return upload_ ? double(upload_->totalBytes) : 0; }
  double uploadSpeed() const { return upload_ ? upload_->bytesPerSecond.value_or(0) : 0; }

 Q_SIGNALS:
  void changed();
  void uploadChanged();

 private:
  void follow() {
    row_ = recordings_->watchOne(recording_.id, [this](std::optional<Recording> now) {
      if (!now || *now == recording_) return;
      recording_ = std::move(*now);
      Q_EMIT changed();
    });
    UploadProgressTracker& uploads = recordings_->uploadProgress();
    showUpload(uploads.progressOf(recording_.id));
    uploads_ = uploads.watch(recording_.id, [this](const auto& upload) { showUpload(upload); });
  }
  void showUpload(std::optional<UploadBytes> upload) {
    if (upload == std::exchange(upload_, upload)) return;
    Q_EMIT uploadChanged();
  }

  RecordingCubit* recordings_ = nullptr;
  Recording recording_;
  WatchQuery row_;
  Subscription uploads_;
  std::optional<UploadBytes> upload_;
};
