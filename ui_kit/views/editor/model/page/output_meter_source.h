#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <optional>

#include "bridge/records/playback_records.h"
#include "core/waiting/task.h"

/// The level of what leaves the program, for OutputLevelMeter.
class OutputMeterSource : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  using QObject::QObject;

  /// Nothing when there is none now. Asked up to 60 times a second while it plays.
  virtual Task<std::optional<ApiOutputMeter>> readOutputMeter() = 0;
  /// Forgets that it was too loud.
  virtual Task<> resetOutputClip() = 0;
};
