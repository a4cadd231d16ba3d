#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <cmath>

#include "app/attachments/transfers/download_tracker.h"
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
  DamagedProject,
  OpeningFailed,
  FilesMissing,
  PreparationCancelled,
  PreparationStalled,
  PreparationLacksRoom,
  PreparationFailed,
  DownloadFailed,
  ProjectFailed,  ///< The files are here, and yet nothing could be opened.
  Corrupt,        ///< It can't be opened ever again.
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
  Q_PROPERTY(double fraction READ shownFraction)
  Q_PROPERTY(QString bytes MEMBER bytes)
  Q_PROPERTY(QString speed MEMBER speed)

 public:
  bool isPreparing = false;  ///< They have arrived.
  QString title;
  std::optional<double> fraction;  ///< From 0 to 1, over all files.
  std::optional<double> running;   ///< From 0 to 1, of what is fetched or made ready now.
  QString bytes;                   ///< "0.5 of 2.0 MB". These two are empty while nobody knows.
  QString speed;

  /// Not a number while nobody knows.
  double shownFraction() const { return fraction.value_or(std::nan("")); }
  static LocalAudioProgress of(const RecordingAttachmentSyncSnapshot& files,
                               const DownloadGroupProgress& downloads);
  bool operator==(const LocalAudioProgress&) const = default;
};
