#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// How the numbers of a track are shown, typed and stepped.
class TrackValues : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// The place of a gain on its slider, 0 to 1: from -20 dB to +20 dB.
  Q_INVOKABLE static double sliderOf(double gain);
  Q_INVOKABLE static double gainAt(double slider);
  Q_INVOKABLE static QString gainText(double gain);

  /// How far the room's reverb is reduced: "Light". An unknown level counts as off.
  Q_INVOKABLE static QString dereverbName(int level);

  /// What is wrong with a start time as it was typed. Empty: nothing.
  Q_INVOKABLE static QString startProblem(const QString& typed);
  /// What was typed, in seconds; with a decimal comma, too.
  Q_INVOKABLE static double startOf(const QString& typed);
  /// "1.250".
  Q_INVOKABLE static QString startText(double seconds) { return QString::number(seconds, 'f', 3); }
  /// Steps a start by 10 ms, with Shift held by 100 ms, to whole milliseconds.
  Q_INVOKABLE static double nudged(double seconds, int direction);
  /// Starts that are this close are the same.
  Q_INVOKABLE static bool isSameStart(double one, double other) { return std::abs(one - other) <= 0.0005; }
};
