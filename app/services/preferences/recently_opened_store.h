#pragma once

#include "app/models/recording.h"
#include "core/state/observable.h"
#include "core/state/preferences.h"
#include "core/state/shared_list.h"

/// The recordings that the user opened in the editor, the latest first.
class RecentlyOpenedStore {
 public:
  explicit RecentlyOpenedStore(Preferences& preferences) : preferences_(preferences) {}
  static RecentlyOpenedStore& instance();

  Observable<QStringList>& ids() { return ids_; }

  void load();
  void push(const QString& recordingId);
  void clear();

 private:
  Preferences& preferences_;
  Observable<QStringList> ids_;
  bool loaded_ = false;
};

/// The first five of these that the library holds and that aren't deleted.
QList<Recording> recentlyOpenedPodcasts(const QStringList& ids, const SharedList<Recording>& library);
/// Whether a menu of them would look the same.
bool sameRecentlyOpenedPodcasts(const QList<Recording>& a, const QList<Recording>& b);
