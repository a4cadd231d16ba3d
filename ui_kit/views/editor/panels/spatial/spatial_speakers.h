/*
 * Holds the radar's speakers as a list model of plain values with their ids as keys. Inserted,
 * removed, moved and changed rows all end in the one signal changed(), so a listener needs no
 * knowledge of rows and reads the list anew. The same signal announces firstId, which follows the
 * order of the rows.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/data/keyed_list_model.h"

/// One speaker on the radar.
struct SpatialSpeakerData {
  Q_GADGET
  QML_VALUE_TYPE(spatialSpeakerData)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QColor color MEMBER color)
  Q_PROPERTY(bool isUnlinked MEMBER isUnlinked)
  Q_PROPERTY(int angleDegrees MEMBER angleDegrees)
  Q_PROPERTY(bool isSpeaking MEMBER isSpeaking)

 public:
  QString id, name;
  QColor color;
  bool isUnlinked = false;  ///< Nobody is known for this voice.
  int angleDegrees = 0;
  bool isSpeaking = false;

  QString key() const { return id; }
  bool operator==(const SpatialSpeakerData&) const = default;
};

class SpatialSpeakers : public KeyedListModel<SpatialSpeakerData> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")
  Q_PROPERTY(QString firstId READ firstId NOTIFY changed)

 public:
  explicit SpatialSpeakers(QObject* parent = nullptr) : KeyedListModel(parent) {
    connect(this, &QAbstractItemModel::rowsInserted, this, &SpatialSpeakers::changed);
    connect(this, &QAbstractItemModel::rowsRemoved, this, &SpatialSpeakers::changed);
    // A move can put another speaker first although none came or went.
    connect(this, &QAbstractItemModel::rowsMoved, this, &SpatialSpeakers::changed);
    connect(this, &QAbstractItemModel::dataChanged, this, &SpatialSpeakers::changed);
  }
  // Empty when there are no speakers.
  QString firstId() const { return rows().empty() ? QString() : rows().front().id; }

 Q_SIGNALS:
  void changed();
};
