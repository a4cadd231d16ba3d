#pragma once

#include "app/state/recording/recording_cubit.h"

/// How far the import of one recording is.
struct ImportStanding {
  Recording recording;
  QDateTime stepStartedAt = {};            ///< Invalid outside of a step.
  std::optional<UploadBytes> upload = {};  ///< While the upload runs in this program.
};

/// One recording as the library has it now, whatever is selected. It begins with `initial`, and stays as it
/// was last when the recording is gone.
class WatchedRecording : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ WRITE setRecordings REQUIRED)
  /// Only the first one counts: a page never turns into another recording's.
  Q_PROPERTY(Recording initial READ recording WRITE setInitial REQUIRED)
  Q_PROPERTY(Recording recording READ recording NOTIFY recordingChanged)

 public:
  void setRecordings(RecordingCubit* recordings);
  void setInitial(const Recording& recording);

  const Recording& recording() const { return standing_.recording; }
  const ImportStanding& standing() const { return standing_; }

 Q_SIGNALS:
  void recordingChanged();
  /// Also with every step of its upload.
  void standingChanged();

 private:
  /// Once both inputs are there, and so before any view inside the page is made.
  void start();
  void followLibrary();

  RecordingCubit* recordings_ = nullptr;
  ImportStanding standing_;
  Subscription uploads_;
};
