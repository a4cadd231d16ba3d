/*
 * Carries the title, description and value of a macro to QML as one value; two are equal when all
 * three match.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QString>

/// One macro of the effects.
struct VelmorKnobData {
  Q_GADGET
  QML_VALUE_TYPE(velmorKnobData)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString description MEMBER description)
  Q_PROPERTY(double value MEMBER value)

 public:
  QString title;
  QString description;
  double value = 0;  ///< From 0 to 1.

  bool operator==(const VelmorKnobData&) const = default;
};
