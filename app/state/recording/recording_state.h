#pragma once

#include <QDateTime>
#include <QHash>
#include <QStringList>
#include <optional>

#include "app/models/recording.h"
#include "core/state/shared_list.h"

/// The library of the signed-in user. The bytes of running uploads are not in here: see
/// RecordingCubit::uploadProgress().
struct RecordingState {
  bool isLoading = false;                 ///< An action or an import runs.
  bool isImportStarting = false;          ///< An import has begun, and its recording isn't in the list yet.
  SharedList<Recording> watchedPodcasts;  ///< All that aren't deleted, newest first.
  std::optional<Recording> selectedPodcast;       ///< Shown in the details pane. It may be a deleted one.
  QStringList additionalSelectedPodcastIds;       ///< Selected besides `selectedPodcast`.
  QHash<QString, QDateTime> importStepStartedAt;  ///< When each recording in progress entered its step.
  std::optional<QString> error;                   ///< The last failure, until the next action or change.

  const Recording* find(const QString& id) const {
    for (const Recording& recording : watchedPodcasts)
      if (recording.id == id) return &recording;
    return nullptr;
  }

  bool operator==(const RecordingState&) const = default;
};
