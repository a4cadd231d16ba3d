#pragma once

#include <QtQml/qqmlregistration.h>

#include <QUrl>

#include "app/services/preferences/picker_directory_store.h"
#include "app/services/storage/video_source_store.h"
#include "core/state/cubit.h"
#include "core/waiting/generation.h"
#include "core/waiting/shared_result.h"

struct SourceVideoState {
  QString path;
  double frameRate = 30;  ///< Of a video that tells none.
  bool isDetecting = false;

  bool operator==(const SourceVideoState&) const = default;
};

/// The original video that an exported timeline refers to. It is remembered for each recording.
class SourceVideo : public Cubit<SourceVideoState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the export dialog")
  Q_PROPERTY(bool chosen READ isChosen NOTIFY stateChanged)
  Q_PROPERTY(QString name READ name NOTIFY stateChanged)
  /// "29.97 fps".
  Q_PROPERTY(QString frameRate READ frameRate NOTIFY stateChanged)

 public:
  SourceVideo(QString recordingId, Preferences& preferences)
      : recordingId_(std::move(recordingId)), stored_(preferences), folders_(preferences) {}

  /// Takes the one that was used last, if it is still there.
  Task<> restore();
  Q_INVOKABLE void choose() { launch(pick(), "choosing a video"); }
  Q_INVOKABLE void drop(const QList<QUrl>& files);
  Q_INVOKABLE void detach();
  /// Ends when the frame rate of the present video is known, or can't be.
  Task<> settled();
  void close() override;

  bool isChosen() const { return !state().path.isEmpty(); }
  QString name() const;
  QString frameRate() const;

  /// The rate that video editors use for one that was measured.
  static double nearestStandardFps(double measured);

 private:
  Task<> pick();
  void accept(const QString& path);
  Task<> detect(QString path);

  const QString recordingId_;
  VideoSourceStore stored_;
  PickerDirectoryStore folders_;
  Generation videos_;
  SharedResult<> detected_;
};
