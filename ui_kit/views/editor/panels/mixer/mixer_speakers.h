/*
 * Holds the faders of the mixer as rows of a list model that QML can query. Each row is a plain
 * value whose `id` serves as its key.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/data/keyed_list_model.h"

/// One fader of the mixer.
struct MixerSpeakerData {
  Q_GADGET
  QML_VALUE_TYPE(mixerSpeakerData)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QColor color MEMBER color)
  Q_PROPERTY(bool isUnlinked MEMBER isUnlinked)
  Q_PROPERTY(double gainDb MEMBER gainDb)

 public:
  QString id, name;
  QColor color;
  bool isUnlinked = false;  ///< Nobody is known for this voice.
  double gainDb = 0;

  QString key() const { return id; }
  bool operator==(const MixerSpeakerData&) const = default;
};

class MixerSpeakers : public KeyedListModel<MixerSpeakerData> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")

 public:
  // Looks through the rows one by one, and is false when there are none.
  Q_INVOKABLE bool has(const QString& id) const {
    return std::ranges::find(rows(), id, &MixerSpeakerData::id) != rows().end();
  }
};
