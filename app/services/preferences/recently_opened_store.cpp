/*
 * Keeps the ids of opened recordings and turns them into the entries of a short menu. `push()` and
 * `clear()` change the list in memory and write it only after a successful `load()`. The free
 * functions hold no state: one matches ids with the library, the other compares two of its
 * results.
 */
#include "app/services/preferences/recently_opened_store.h"

#include <QHash>
#include <algorithm>

#include "app/services/preferences/app_preferences.h"
#include "core/reports/logger.h"

namespace {

const QString key = QStringLiteral("recently_opened_podcast_ids");
constexpr qsizetype shown = 5;

}  // namespace

RecentlyOpenedStore& RecentlyOpenedStore::instance() {
  static RecentlyOpenedStore store(appPreferences());
  return store;
}

void RecentlyOpenedStore::load() {
  if (loaded_) return;
  try {
    ids_.set(preferences_.texts(key).value_or(QStringList()));
    loaded_ = true;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to read recently opened podcasts"), error);
  }
}

void RecentlyOpenedStore::push(const QString& recordingId) {
  if (recordingId.isEmpty()) return;
  load();
  QStringList next = ids_.value();
  // The old place is removed before the id goes to the front, so each push leaves it in the list
  // once. The list isn't cut to five here: older ids can move up when newer ones are deleted.
  next.removeAll(recordingId);
  next.prepend(recordingId);
  // Opening the recording that is already first causes neither a notification nor a write.
  if (next == ids_.value()) return;
  ids_.set(next);
  if (loaded_) preferences_.setTexts(key, next);  // Never over a list that couldn't be read.
}

void RecentlyOpenedStore::clear() {
  if (ids_.value().isEmpty()) return;
  ids_.set({});
  if (loaded_) preferences_.setTexts(key, {});
}

QList<Recording> recentlyOpenedPodcasts(const QStringList& ids, const SharedList<Recording>& library) {
  // Holds pointers into the library, which must stay unchanged during this call; the result holds
  // copies.
  QHash<QString, const Recording*> byId;
  for (const Recording& recording : library) byId.insert(recording.id, &recording);
  QList<Recording> result;
  for (const QString& id : ids) {
    const Recording* recording = byId.value(id);
    // Unknown and deleted recordings are skipped without counting towards the limit.
    if (recording && !recording->deletedAt) result.append(*recording);
    if (result.size() == shown) break;
  }
  return result;
}

bool sameRecentlyOpenedPodcasts(const QList<Recording>& a, const QList<Recording>& b) {
  // Order and length count, but of each recording only id and title. A change in another field
  // leaves the two lists the same.
  return std::ranges::equal(
      a, b, [](const Recording& x, const Recording& y) { return x.id == y.id && x.title == y.title; });
}
