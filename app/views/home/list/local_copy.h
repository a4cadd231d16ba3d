#pragma once

#include <QQmlParserStatus>
#include <cmath>

#include "app/models/recording.h"
#include "app/state/powersync/power_sync_cubit.h"

/// What this computer holds of one recording, for its card. It tells of changes of this recording only.
class LocalCopy : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(PowerSyncCubit* session MEMBER session_ REQUIRED)
  Q_PROPERTY(Recording recording MEMBER recording_ WRITE setRecording REQUIRED)
  /// Its files are here or on their way.
  Q_PROPERTY(bool isWanted READ isWanted NOTIFY changed)
  Q_PROPERTY(bool isComplete READ isComplete NOTIFY changed)
  Q_PROPERTY(bool downloadFailed READ downloadFailed NOTIFY changed)
  Q_PROPERTY(bool restoring READ isRestoring NOTIFY changed)
  /// How much of the download is here. Not a number while nobody knows.
  Q_PROPERTY(double fraction READ fraction NOTIFY downloadChanged)

 public:
  void classBegin() override {}
  void componentComplete() override;
  void setRecording(const Recording& recording);

  bool isWanted() const { return copy_.enabled; }
  bool isComplete() const { return copy_.isComplete() || (copy_.restoring() && !isDownloading_); }
  bool downloadFailed() const { return copy_.downloadFailed; }
  bool isRestoring() const { return isDownloading_; }
  double fraction() const { return fraction_; }

 Q_SIGNALS:
  void changed();
  void downloadChanged();

 private:
  void followStorage();
  PodcastLocalCopy current() const;
  void look();
  /// An edit of another computer that arrives is no download of the recording: its page says so, too.
  Task<> lookCloser();
  void followDownload();

  PowerSyncCubit* session_ = nullptr;
  Recording recording_;
  std::shared_ptr<PodcastStorageCubit> storage_;
  QMetaObject::Connection storageChanges_;
  PodcastLocalCopy copy_;
  bool isDownloading_ = false;
  Subscription download_;
  double fraction_ = NAN;
};
