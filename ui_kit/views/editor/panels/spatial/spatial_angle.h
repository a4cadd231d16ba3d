#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QPointF>
#include <array>

/// Where a speaker sits around the listener: 0 degrees straight ahead, negative ones to the left.
class SpatialAngle : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// As a select box takes them.
  Q_PROPERTY(QVariantList choices READ choices CONSTANT)
  Q_PROPERTY(QStringList labels READ labels CONSTANT)

 public:
  static constexpr std::array presets{-45, -30, -15, 0, 15, 30, 45};

  /// Of two that are equally near, the one further left.
  Q_INVOKABLE static int nearestPreset(int degrees);
  /// The preset beside the nearest one, or that one at the end of the arc.
  Q_INVOKABLE static int neighbour(int degrees, int step);
  Q_INVOKABLE static QString formatLabel(int degrees) { return QString::number(degrees) + QChar(0xB0); }

  // Places on the radar, see SpatialRadarLayout.
  Q_INVOKABLE static QPointF positionForDegrees(int degrees);
  Q_INVOKABLE static int degreesFromPosition(QPointF position);

 private:
  static QVariantList choices();
  static QStringList labels();
};

/// The radar's measures. The listener sits at the centre.
struct SpatialRadarLayout {
  static constexpr double width = 300, height = 172, centre = 150, orbit = 120;
};
