#pragma once

#include <QQmlParserStatus>

#include "app/state/multitrack/multitrack_cubit.h"
#include "app/state/recording/recording_cubit.h"
#include "ui_kit/data/keyed_list_model.h"

/// One item of the library: a recording, or a preparation that hasn't become one.
struct LibraryItem {
  Recording recording = {};
  MultitrackPreparation preparation = {};
  /// Made of several tracks.
  bool isMultitrack = false;

  bool isPreparation() const { return recording.id.isEmpty(); }
  QString key() const { return isPreparation() ? preparation.id : recording.id; }
  bool operator==(const LibraryItem&) const = default;
};

/// The recordings and preparations of the library, or the recordings of one folder, newest first. Each has
/// the roles `row`, a `recording`, or else `preparation`, and `isPreparation`, `isMultitrack` and
/// `inSelection`. A change of one item changes one row.
class PodcastRows : public KeyedListModel<LibraryItem>, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ REQUIRED)
  Q_PROPERTY(MultitrackCubit* multitrack MEMBER multitrack_)
  /// Empty: all recordings. It stays as it was at the beginning.
  Q_PROPERTY(QString folderId MEMBER folderId_)
  /// The library has been read, and holds nothing for this list.
  Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY isEmptyChanged)

 public:
  void classBegin() override {}
  void componentComplete() override;
  QVariant data(const QModelIndex& index, int role) const override;
  QHash<int, QByteArray> roleNames() const override;

  bool isEmpty() const { return shownRevision_ != 0 && rows().empty(); }
  /// Of the recordings, for a selection that reaches from one card to another.
  QStringList ids() const;
  /// Of all items, as they stand.
  QStringList keys() const;

 Q_SIGNALS:
  void isEmptyChanged();
  /// Another recording is the selected one now, and stands in this row.
  void selected(int row);

 private:
  void followLibrary();
  void showItems();
  void showSelection();

  RecordingCubit* recordings_ = nullptr;
  MultitrackCubit* multitrack_ = nullptr;
  QString folderId_;
  quint64 shownRevision_ = 0;
  QList<MultitrackPreparation> shownPreparations_;
  QStringList selectedIds_;
  QSet<QString> selected_;
};
