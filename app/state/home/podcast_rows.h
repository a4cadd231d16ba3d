#pragma once

#include <QQmlParserStatus>

#include "app/state/recording/recording_cubit.h"
#include "ui_kit/data/keyed_list_model.h"

/// The recordings of the library, or of one folder, newest first. Each has the roles `row`, a `recording`,
/// and `inSelection`. A change of one recording changes one row.
class PodcastRows : public KeyedListModel<Recording>, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(RecordingCubit* recordings MEMBER recordings_ REQUIRED)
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
  /// For a selection that reaches from one card to another.
  QStringList ids() const;

 Q_SIGNALS:
  void isEmptyChanged();
  /// Another recording is the selected one now, and stands in this row.
  void selected(int row);

 private:
  void followLibrary();
  void showRecordings();
  void showSelection();

  RecordingCubit* recordings_ = nullptr;
  QString folderId_;
  quint64 shownRevision_ = 0;
  QStringList selectedIds_;
  QSet<QString> selected_;
};
