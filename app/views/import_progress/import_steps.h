#pragma once

#include <QtQml/qqmlregistration.h>

#include <chrono>

#include "app/models/recording.h"
#include "ui_kit/views/progress_spinner/progress_types.h"

/// One of the four steps in which the back end makes a recording of a file.
struct ImportStep {
  Q_GADGET
  QML_VALUE_TYPE(importStep)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString hint MEMBER hint)
  Q_PROPERTY(QString description MEMBER description)
  Q_PROPERTY(QString errorDescription MEMBER errorDescription)
  Q_PROPERTY(int state MEMBER state)

 public:
  QString name;
  QString hint;              ///< For the list of steps.
  QString description;       ///< While it runs.
  QString errorDescription;  ///< When it failed.
  int state = PipelineStepState::Pending;
  bool operator==(const ImportStep&) const = default;
};

/// Where the import of a recording stands.
struct RecordingImportProgress {
  Q_GADGET
  QML_VALUE_TYPE(importProgress)
  Q_PROPERTY(QList<ImportStep> steps MEMBER steps)
  Q_PROPERTY(int step MEMBER step)
  Q_PROPERTY(ImportStep current READ current)
  Q_PROPERTY(QList<int> states READ states)
  /// "Step 2 of 4".
  Q_PROPERTY(QString stepOfTotal READ stepOfTotal)
  Q_PROPERTY(bool failed MEMBER failed)
  Q_PROPERTY(bool hasProcessingError MEMBER hasProcessingError)
  Q_PROPERTY(bool unsupported MEMBER unsupported)
  Q_PROPERTY(bool canRetry MEMBER canRetry)

 public:
  QList<ImportStep> steps;
  int step = 0;
  bool failed = false;
  bool hasProcessingError = false;  ///< It failed, or the back end has noted an error and still goes on.
  bool unsupported = false;         ///< The file is of a kind that can't be imported.
  bool canRetry = false;
  bool isUploadPhase = false;
  bool waitsForRoom = false;  ///< The back end's disk is full. It goes on by itself once there is room.

  ImportStep current() const { return steps.value(step); }
  QList<int> states() const;
  QString stepOfTotal() const;
  bool operator==(const RecordingImportProgress&) const = default;
};

/// The rules by which a recording's status becomes steps, a percentage and times.
class ImportSteps : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static RecordingImportProgress of(const Recording& recording);
  /// How long a step usually takes. Nothing for the upload, which nobody can know.
  static std::optional<std::chrono::seconds> expectedStepDuration(int step, double recordingSeconds);
};
