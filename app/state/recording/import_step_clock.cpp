/*
 * Keeps a start time for each recording in progress and hands the times out by recording id. An
 * entry stays as it is while the step is the same, and a new step gets a new start.
 */
#include "app/state/recording/import_step_clock.h"

#include "core/wire/upload_messages.h"

bool ImportStepClock::note(const Recording& recording, const QDateTime& now) {
  if (!isProcessing(recording.status)) return false;
  const int step = importStepOf(recording.status);
  Entry& entry = entries_[recording.id];
  // The lookup above makes an entry if there is none; its invalid start tells it from a real one
  // at step 0.
  if (entry.start.isValid() && entry.step == step) return true;
  // The row was last written when the step began, unless that is too long ago or this computer's clock is
  // behind.
  const auto written = parseNaiveUtcTimestamp(recording.lastModified);
  // A row written 2 hours ago gives that time; one written 25 hours ago gives `now`.
  const bool isUsable = written && *written <= now && written->msecsTo(now) < 24 * 3'600'000;
  entry = {isUsable ? *written : now, step};
  return true;
}

QHash<QString, QDateTime> ImportStepClock::starts() const {
  QHash<QString, QDateTime> starts;
  for (auto entry = entries_.begin(); entry != entries_.end(); ++entry)
    starts.insert(entry.key(), entry->start);
  return starts;
}

QHash<QString, QDateTime> ImportStepClock::observe(const SharedList<Recording>& all) {
  const QDateTime now = clock_.now();
  QHash<QString, Entry> live;
  for (const Recording& recording : all)
    if (note(recording, now)) live.insert(recording.id, entries_.value(recording.id));
  entries_ = std::move(live);
  return starts();
}

QHash<QString, QDateTime> ImportStepClock::observe(const Recording& one) {
  note(one, clock_.now());
  return starts();
}
