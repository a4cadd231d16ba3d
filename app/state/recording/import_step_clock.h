#pragma once

#include <QDateTime>
#include <QHash>

#include "app/models/recording.h"
#include "core/state/shared_list.h"
#include "core/waiting/clock.h"

/// Remembers since when each recording in progress has been in its step: upload, transcoding or
/// transcription.
class ImportStepClock {
 public:
  explicit ImportStepClock(Clock& clock) : clock_(clock) {}

  /// Looks at the whole list, and forgets what is no longer in progress.
  QHash<QString, QDateTime> observe(const SharedList<Recording>& all);
  QHash<QString, QDateTime> observe(const Recording& one);

 private:
  struct Entry {
    QDateTime start;
    int step = 0;
  };
  /// False for a recording that isn't in progress.
  bool note(const Recording& recording, const QDateTime& now);
  QHash<QString, QDateTime> starts() const;

  Clock& clock_;
  QHash<QString, Entry> entries_;
};
