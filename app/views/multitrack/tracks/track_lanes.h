#pragma once

#include <QColor>
#include <QHash>

#include "app/state/multitrack/multitrack_cubit.h"
#include "app/state/sound_tools/held_values.h"
#include "ui_kit/data/keyed_list_model.h"

/// One track of the open preparation as its lane shows it: what a hand still moves, or what is being stored,
/// comes before what the engine has.
struct TrackLane {
  Q_GADGET
  QML_VALUE_TYPE(trackLane)
  Q_PROPERTY(PreparationTrack track MEMBER track)
  Q_PROPERTY(QColor color MEMBER color)
  Q_PROPERTY(double gain MEMBER gain)
  Q_PROPERTY(double offset MEMBER offset)
  Q_PROPERTY(bool storesPoints MEMBER storesPoints)

 public:
  PreparationTrack track;
  QColor color;
  double gain = 1;
  double offset = 0;
  bool storesPoints = false;

  QString key() const { return track.id; }
  bool operator==(const TrackLane&) const = default;
};

/// The lanes of the open preparation, and what a hand does to their tracks.
class TrackLanes : public KeyedListModel<TrackLane> {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(MultitrackCubit* multitrack MEMBER multitrack_ WRITE setMultitrack REQUIRED)
  /// The track that the panels are about: the one chosen last, or the first. Empty without tracks.
  Q_PROPERTY(QString activeId READ activeId NOTIFY activeChanged)
  Q_PROPERTY(TrackLane active READ active NOTIFY activeChanged)
  /// The track whose start is under the hand. Empty: none.
  Q_PROPERTY(QString slidingId READ slidingId NOTIFY slidingChanged)
  Q_PROPERTY(double slidingOffset READ slidingOffset NOTIFY slidingChanged)
  /// Starts that the engine doesn't have yet.
  Q_PROPERTY(bool movesTracks READ movesTracks NOTIFY slidingChanged)
  Q_PROPERTY(int count READ rowCount NOTIFY activeChanged)
  /// A start was typed that can't be: the tracks don't stand where the user wants them.
  Q_PROPERTY(bool hasProblem READ hasProblem NOTIFY problemsChanged)

 public:
  void setMultitrack(MultitrackCubit* multitrack);

  QString activeId() const;
  TrackLane active() const;
  QString slidingId() const { return slidingId_; }
  double slidingOffset() const;
  bool movesTracks() const;
  Q_INVOKABLE void select(const QString& id);
  /// The ids of the lanes from one place in the list to another.
  Q_INVOKABLE QStringList idsIn(int first, int last) const;

  // ---- Volume

  Q_INVOKABLE void previewGain(const QString& id, double gain);
  Q_INVOKABLE void commitGain(const QString& id, double gain);
  Q_INVOKABLE void previewPoints(const QString& id, const QList<OrvoVolumePoint>& points);
  Q_INVOKABLE void commitPoints(const QString& id, const QList<OrvoVolumePoint>& points);

  // ---- Where tracks start

  Q_INVOKABLE void beginSlide(const QString& id);
  Q_INVOKABLE void slide(const QString& id, double seconds);
  Q_INVOKABLE void endSlide(const QString& id);
  Q_INVOKABLE void cancelSlide(const QString& id);
  Q_INVOKABLE void moveTo(const QString& id, double offset);
  Q_INVOKABLE void noteProblem(const QString& id, bool hasOne);
  bool hasProblem() const { return !problems_.isEmpty(); }

  /// Volume, mute and start of all tracks, as imported.
  Q_INVOKABLE void reset();
  /// Asks first.
  Q_INVOKABLE void remove(const QString& id) { launch(confirmRemoval(id), "removing a track"); }

  /// The colour of a place in the list.
  Q_INVOKABLE static QColor colorAt(qsizetype place);

 Q_SIGNALS:
  void activeChanged();
  void slidingChanged();
  void problemsChanged();

 private:
  void update();
  void moved();
  Task<> storeGain(QString id, double gain);
  Task<> storeOffset(QString id, double offset);
  Task<> storePoints(QString id, OrvoVolumePoints points);
  Task<> confirmRemoval(QString id);

  MultitrackCubit* multitrack_ = nullptr;
  QString selectedId_, slidingId_;
  HeldValues<double> gains_, offsets_;
  quint64 slide_ = 0;            ///< The last change of `offsets_` by the hand.
  QSet<QString> problems_;       ///< Tracks whose typed start can't be.
  QHash<QString, int> storing_;  ///< How many changes of a track's points are on their way.
};
