#pragma once

#include "app/state/recording/podcast_actions.h"
#include "ui_kit/data/keyed_list_model.h"

/// One recording or preparation that takes room on this computer.
struct StoredItem {
  Q_GADGET
  QML_VALUE_TYPE(storedItem)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString detail READ detail)
  Q_PROPERTY(QString size READ size)
  Q_PROPERTY(bool isRemoving MEMBER isRemoving)

 public:
  QString id;
  QString title;
  QString date;
  qint64 bytes = 0;
  bool isMultitrack = false;  ///< A preparation of its own.
  bool isRemoving = false;

  QString detail() const;
  QString size() const;

  QString key() const { return id; }
  bool operator==(const StoredItem&) const = default;
};

/// What the open account keeps on this computer, as the storage page shows it.
class StorageContents : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(PowerSyncCubit* session MEMBER session_ REQUIRED)
  Q_PROPERTY(PodcastActions* actions MEMBER actions_ REQUIRED)
  /// The account's storage is open.
  Q_PROPERTY(bool available READ isAvailable NOTIFY changed)

  // ---- The disk. Sizes are 0 when nobody can tell them.
  Q_PROPERTY(double totalBytes READ totalBytes NOTIFY changed)
  Q_PROPERTY(double freeBytes READ freeBytes NOTIFY changed)
  Q_PROPERTY(double appBytes READ appBytes NOTIFY changed)
  Q_PROPERTY(QString freeText READ freeText NOTIFY changed)
  Q_PROPERTY(QString totalText READ totalText NOTIFY changed)
  /// Who uses it: this program, other files, nobody.
  Q_PROPERTY(QStringList legend READ legend NOTIFY changed)

  // ---- What is kept: rows of `storedItem`, newest first.
  Q_PROPERTY(QAbstractItemModel* items READ items CONSTANT)
  Q_PROPERTY(QString countText READ countText NOTIFY changed)
  Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)

  /// Rises with every change.
  Q_PROPERTY(int version MEMBER version_ NOTIFY changed)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
  Q_PROPERTY(bool removing READ isRemoving NOTIFY changed)
  Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY changed)

 public:
  void classBegin() override {}
  void componentComplete() override;

  bool isAvailable() const { return bool(storage_); }
  double totalBytes() const { return double(snapshot_->volumeTotalBytes.value_or(0)); }
  double freeBytes() const { return double(snapshot_->volumeFreeBytes.value_or(0)); }
  double appBytes() const { return double(snapshot_->appBytes); }
  QString freeText() const;
  QString totalText() const;
  QStringList legend() const;
  QAbstractItemModel* items() { return &items_; }
  QString countText() const;
  bool isEmpty() const { return items_.rows().empty(); }
  bool isBusy() const { return storage_ && storage_->isBusy(); }
  bool isRemoving() const { return storage_ && !storage_->state().removingIds.isEmpty(); }
  bool isRefreshing() const { return storage_ && storage_->isRefreshing(); }

  Q_INVOKABLE void refresh();
  Q_INVOKABLE void removeAll();
  /// The menu of an item: what of it can be removed now. A binding that names the version stays current.
  Q_INVOKABLE QVariant menuOf(const QString& id, int version) const;

 Q_SIGNALS:
  void changed();

 private:
  void followSession();
  void followStorage();

  PowerSyncCubit* session_ = nullptr;
  PodcastActions* actions_ = nullptr;
  std::shared_ptr<PodcastStorageCubit> storage_;
  std::shared_ptr<const PodcastStorageSnapshot> snapshot_ = std::make_shared<PodcastStorageSnapshot>();
  QList<LocalStorageEntry> entries_;
  KeyedListModel<StoredItem> items_;
  int version_ = 0;
};
