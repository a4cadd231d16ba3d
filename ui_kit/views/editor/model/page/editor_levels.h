#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <optional>

#include "core/state/edit_result.h"
#include "core/waiting/task.h"
#include "ui_kit/views/editor/model/level_target.h"

/// How loud speakers, clips and layers are.
class EditorLevels : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")

 public:
  using QObject::QObject;

  /// Nothing when it isn't known.
  virtual Task<std::optional<Decibels>> readLevel(LevelTarget target) = 0;
  /// Heard at once, kept by commitLevel().
  virtual void previewLevel(LevelTarget target, Decibels level) = 0;
  virtual Task<EditResult> commitLevel(LevelTarget target, Decibels level) = 0;

 Q_SIGNALS:
  void levelChanged(const LevelTarget& target);
};
