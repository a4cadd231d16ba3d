#pragma once

#include "app/state/recording/recording_cubit.h"
#include "ui_kit/data/keyed_list_model.h"

/// The recordings of the library, or of one folder, newest first, each row a `recording`. A change of one
/// recording changes one row.
class PodcastRows : public KeyedListModel<Recording> {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ WRITE setRecordings NOTIFY sourceChanged REQUIRED)
  /// Empty: all recordings.
  Q_PROPERTY(QString folderId MEMBER folderId_ WRITE setFolderId NOTIFY sourceChanged)
  Q_PROPERTY(int count READ count NOTIFY countChanged)

 public:
  void setRecordings(RecordingCubit* recordings);
  void setFolderId(const QString& folderId);
  int count() const { return int(rows().size()); }
  /// For a selection that reaches from one card to another.
  QStringList ids() const;

 Q_SIGNALS:
  void sourceChanged();
  void countChanged();

 private:
  void refresh();

  RecordingCubit* recordings_ = nullptr;
  QString folderId_;
  quint64 shownRevision_ = 0;
};
