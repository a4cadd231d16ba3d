/*
 * Keeps the set of collapsed recordings in step with a stored list of ids: load() adds the stored
 * ones to the state, setExpanded() changes the state first and then the list.
 */
#include "app/state/appearance/timeline_expanded_cubit.h"

#include "core/state/stored_preference.h"

namespace {

const QString key = QStringLiteral("timeline_collapsed_recordings");

}  // namespace

void TimelineExpandedCubit::load() {
  const auto stored = readPreference([this] { return preferences_.texts(key); },
                                     "Failed to load collapsed-timeline podcasts");
  if (!stored) return;
  update([&stored](TimelineExpandedState& state) {
    state.collapsedRecordingIds.unite(QSet<QString>(stored->begin(), stored->end()));
  });
}

void TimelineExpandedCubit::setExpanded(const QString& recordingId, bool expanded) {
  if (expanded == isExpanded(recordingId)) return;
  update([&](TimelineExpandedState& state) {
    if (expanded)
      state.collapsedRecordingIds.remove(recordingId);
    else
      state.collapsedRecordingIds.insert(recordingId);
  });
  try {
    // Read anew, not written from the state, so that stored ids which were not loaded here
    // survive. Removing first keeps an id from standing twice.
    QStringList stored = preferences_.texts(key).value_or(QStringList());
    stored.removeAll(recordingId);
    if (!expanded) stored.append(recordingId);
    preferences_.setTexts(key, stored);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to persist collapsed-timeline podcasts"), error);
  }
}
