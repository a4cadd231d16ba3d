#pragma once

#include <QtQml/qqmlregistration.h>

#include <QMap>
#include <QSet>
#include <optional>

#include "app/models/multitrack_preparation.h"
#include "app/services/multitrack/preparation_track.h"

namespace MultitrackTasks {
Q_NAMESPACE
QML_NAMED_ELEMENT(MultitrackTask)
/// The long step that runs or is waited for.
enum class Value {
  None,
  Opening,             ///< The selected preparation's details are read.
  Downloading,         ///< Its tracks come from the cloud.
  PreparingRecording,  ///< A recording's audio becomes a draft.
  Attaching,           ///< The engine takes up the tracks.
  Importing,
  RemovingTrack,
  AutoMix,
  Rendering,        ///< The stereo mix. `cancelRender` ends it.
  SavingRecording,  ///< The mix becomes the recording's audio.
};
Q_ENUM_NS(Value)
}  // namespace MultitrackTasks
using MultitrackTask = MultitrackTasks::Value;

/// The account's preparations and the one that is open. What changes many times a second stands beside it, in
/// MultitrackCubit.
struct MultitrackState {
  QList<MultitrackPreparation> preparations;  ///< Those that are listed, latest edit first.
  std::optional<MultitrackPreparation> selected;

  // ---- The open preparation, as the engine has it. No tracks while it isn't open.
  QList<PreparationTrack> tracks;
  double duration = 0;  ///< Of the mix, in seconds.
  bool playing = false;
  std::optional<QString> playbackTrackId;  ///< The track that plays alone. None: the mix.
  std::optional<QString> soloTrackId;
  bool canUndo = false;
  bool canRedo = false;
  QSet<QString> dereverbPending;          ///< Tracks whose reverb is still to be reduced.
  QMap<QString, QString> dereverbFailed;  ///< Why that failed, by track.
  bool draft = false;                     ///< Made of a recording, and not stored yet.

  // ---- What goes on
  bool busy = false;            ///< A long step runs.
  bool waiting = false;         ///< The selected preparation isn't open yet.
  bool saving = false;          ///< A save runs, or an edit that will be saved.
  bool unsavedChanges = false;  ///< Changes wait to be saved.
  MultitrackTask task = MultitrackTask::None;
  std::optional<QString> message;  ///< What `task` does, for the user.
  std::optional<QString> error;    ///< What failed last, for the user.

  /// Its tracks are there to be edited.
  bool isReady() const { return !tracks.isEmpty() && !busy && !waiting; }
  const PreparationTrack* track(const QString& id) const;
  /// Of what plays: a track alone, or the mix.
  double playbackDuration() const;

  bool operator==(const MultitrackState&) const = default;
};
