/*
 * Carries a breath to QML as a plain value: finished texts and flags, copied once from an
 * occurrence. It has no link back, so a changed breath needs a new value, and comparing two values
 * tells whether anything shown differs.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "app/services/editor/breath_occurrence.h"

/// A breath as its marker and its popover show it.
struct ShownBreath {
  // A gadget has no signals, so its properties can't notify by themselves.
  Q_GADGET
  QML_VALUE_TYPE(shownBreath)
  Q_PROPERTY(bool isKnown MEMBER isKnown)
  /// For people who can't see the marker.
  Q_PROPERTY(QString description MEMBER description)
  Q_PROPERTY(bool isKept MEMBER isKept)
  Q_PROPERTY(bool isRemoved MEMBER isRemoved)
  /// What was changed, in short: "-40 ms", "-6 dB".
  Q_PROPERTY(QString lengthChange MEMBER lengthChange)
  Q_PROPERTY(QString volumeChange MEMBER volumeChange)
  Q_PROPERTY(bool showsKept MEMBER showsKept)

  Q_PROPERTY(QString volume MEMBER volume)
  Q_PROPERTY(QString length MEMBER length)
  Q_PROPERTY(bool canKeep MEMBER canKeep)
  Q_PROPERTY(bool canRemove MEMBER canRemove)
  Q_PROPERTY(QString removeReason MEMBER removeReason)
  Q_PROPERTY(bool canQuieten MEMBER canQuieten)
  Q_PROPERTY(bool canRaise MEMBER canRaise)
  Q_PROPERTY(bool canResetVolume MEMBER canResetVolume)
  Q_PROPERTY(QString quietestReason MEMBER quietestReason)
  Q_PROPERTY(bool canShorten MEMBER canShorten)
  Q_PROPERTY(bool canLengthen MEMBER canLengthen)
  Q_PROPERTY(bool canResetLength MEMBER canResetLength)
  Q_PROPERTY(QString shortestReason MEMBER shortestReason)

 public:
  ShownBreath() = default;
  explicit ShownBreath(const BreathOccurrence& breath);

  // Stays false in a default value, which tells "no breath" from a breath with nothing to offer.
  bool isKnown = false;
  QString description;
  bool isKept = false, isRemoved = false;
  // Empty when there is nothing to tell; the marker then leaves out that chip.
  QString lengthChange, volumeChange;
  bool showsKept = false;

  QString volume, length;
  bool canKeep = false, canRemove = false;
  // Empty whenever the breath can be removed, and also when no reason was given.
  QString removeReason;
  bool canQuieten = false, canRaise = false, canResetVolume = false;
  // Filled even while the breath can still be made quieter, so look at canQuieten first.
  QString quietestReason;
  bool canShorten = false, canLengthen = false, canResetLength = false;
  QString shortestReason;

  /// Of its marker.
  float width() const;
  // Compares every member, so a new one is included by itself.
  bool operator==(const ShownBreath&) const = default;
};
