#pragma once

#include <QtQml/qqmlregistration.h>

#include <QDateTime>

#include "app/state/editing/transcript_edit_cubit.h"

/// A composition in the list of a recording's page.
struct DetailsComposition {
  Q_GADGET
  QML_VALUE_TYPE(detailsComposition)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(double durationSeconds MEMBER durationSeconds)
  Q_PROPERTY(bool isOriginal MEMBER isOriginal)
  Q_PROPERTY(QDateTime createdAt MEMBER createdAt)

 public:
  QString id;
  QString name;
  double durationSeconds = 0;
  bool isOriginal = false;
  QDateTime createdAt;  ///< Invalid: when the recording was made.

  bool operator==(const DetailsComposition&) const = default;
};

/// The compositions of a recording that is open, the newest first, and which of them plays.
class DetailsCompositions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the recording's page")
  Q_PROPERTY(QList<DetailsComposition> list READ list NOTIFY listChanged)
  Q_PROPERTY(bool loading READ isLoading NOTIFY loadingChanged)
  /// What that waits for. Empty: nothing.
  Q_PROPERTY(QString loadingHint READ loadingHint NOTIFY loadingHintChanged)
  /// Empty while none plays.
  Q_PROPERTY(QString playingId READ playingId NOTIFY playingChanged)
  /// Whole ones.
  Q_PROPERTY(int playedSeconds READ playedSeconds NOTIFY playedSecondsChanged)

 public:
  /// Another editing state takes the place of the one before.
  void setEditing(std::shared_ptr<TranscriptEditCubit> editing);

  const QList<DetailsComposition>& list() const { return list_; }
  bool isLoading() const { return isLoading_; }
  const QString& loadingHint() const { return loadingHint_; }
  const QString& playingId() const { return playingId_; }
  int playedSeconds() const { return playedSeconds_; }

  /// Calls `act` for a composition of the list, or for the active one (no id): at once, unless another
  /// computer's edit is just arriving. Then when it is here, if it has that composition, too.
  void with(const QString& id, std::function<void()> act);

  /// From the start, or stops it.
  Q_INVOKABLE void togglePlayback(const QString& id);
  Q_INVOKABLE void rename(const QString& id, const QString& name);
  Q_INVOKABLE void duplicate(const QString& id);
  /// Asks first.
  Q_INVOKABLE void remove(const QString& id);

 Q_SIGNALS:
  void listChanged();
  void loadingChanged();
  void loadingHintChanged();
  void playingChanged();
  void playedSecondsChanged();

 private:
  void follow();
  static Task<> play(std::shared_ptr<TranscriptEditCubit> editing, quint64 id);
  Task<> askAndRemove(std::shared_ptr<TranscriptEditCubit> editing, QString id, QString name);
  const DetailsComposition* find(const QString& id) const;

  std::shared_ptr<TranscriptEditCubit> editing_;
  QList<DetailsComposition> list_;
  bool isOutdated_ = false;  ///< The list is that of the editing state before.
  std::function<void()> next_;
  bool isLoading_ = true;
  QString loadingHint_;
  QString playingId_;
  int playedSeconds_ = 0;
  Subscription playhead_;
};
