#pragma once

#include <QQmlParserStatus>

#include "app/state/multitrack/multitrack_cubit.h"

/// Whether the files of a preparation are on this computer, and their download.
class PreparationDownload : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(PowerSyncCubit* session MEMBER session_ REQUIRED)
  Q_PROPERTY(MultitrackCubit* multitrack MEMBER multitrack_ REQUIRED)
  Q_PROPERTY(MultitrackPreparation preparation MEMBER preparation_ WRITE setPreparation REQUIRED)
  /// It was looked for them.
  Q_PROPERTY(bool isKnown READ isKnown NOTIFY changed)
  Q_PROPERTY(bool isHere READ isHere NOTIFY changed)
  Q_PROPERTY(bool downloading READ isDownloading NOTIFY changed)
  Q_PROPERTY(bool cancelling READ isCancelling NOTIFY changed)
  /// What failed last, for the user.
  Q_PROPERTY(QString failure READ failure NOTIFY changed)
  /// Not a number while nobody knows.
  Q_PROPERTY(double fraction READ fraction NOTIFY progressChanged)
  /// "1.5 MB", or "Progress" before anything came.
  Q_PROPERTY(QString received READ received NOTIFY progressChanged)

 public:
  void classBegin() override {}
  void componentComplete() override;
  void setPreparation(const MultitrackPreparation& preparation);

  bool isKnown() const { return isKnown_; }
  /// What a cancelled download has brought doesn't count.
  bool isHere() const { return isHere_ && !isCancelling_; }
  bool isDownloading() const { return isRequesting_ || isRequested_; }
  bool isCancelling() const { return isCancelling_; }
  const QString& failure() const { return failure_; }
  double fraction() const;
  QString received() const;

  Q_INVOKABLE void download() { launch(request(), "downloading a preparation"); }
  Q_INVOKABLE void cancel() { launch(cancelDownload(), "cancelling a download"); }

 Q_SIGNALS:
  void changed();
  void progressChanged();

 private:
  void followAccount();
  void follow();
  Task<> look();
  Task<> lookOnce();
  Task<> request();
  Task<> cancelDownload();

  PowerSyncCubit* session_ = nullptr;
  MultitrackCubit* multitrack_ = nullptr;
  MultitrackPreparation preparation_;
  std::shared_ptr<MultitrackAttachmentQueue> queue_;
  WatchQuery transfers_;
  Subscription downloads_;
  DownloadGroupProgress progress_;
  bool isLooking_ = false, looksAgain_ = false;
  bool isKnown_ = false, isHere_ = false;
  bool isRequested_ = false, isRequesting_ = false, isCancelling_ = false;
  QString failure_;
};
