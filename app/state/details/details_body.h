#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "app/state/editing/project/project_state.h"

namespace DetailsBodies {
Q_NAMESPACE
QML_NAMED_ELEMENT(DetailsBody)
enum class Value {
  Loading,
  Editable,
  LocalAudio,  ///< Its files arrive, or are made ready.
  CloudOnly,
  OlderProject,
  OpeningFailed,
  FilesMissing,
  PreparationStalled,
  PreparationFailed,
  DownloadFailed,
};
Q_ENUM_NS(Value)
}  // namespace DetailsBodies
/// What a recording's page shows below its description.
using DetailsBody = DetailsBodies::Value;

DetailsBody detailsBodyOf(const ProjectState& project);

/// How far the files are while the body is `LocalAudio`.
struct LocalAudioProgress {
  Q_GADGET
  QML_VALUE_TYPE(localAudioProgress)
  Q_PROPERTY(bool isPreparing MEMBER isPreparing)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(double fraction MEMBER fraction)

 public:
  bool isPreparing = false;  ///< They have arrived.
  QString title;
  double fraction = 0;  ///< From 0 to 1.

  static LocalAudioProgress of(const RecordingAttachmentSyncSnapshot& files, std::optional<double> download);
  bool operator==(const LocalAudioProgress&) const = default;
};
