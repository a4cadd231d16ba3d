#pragma once

#include <QSet>

#include "app/state/editing/edit_controller.h"
#include "app/state/editing/project/sync_dependencies.h"
#include "core/waiting/single_flight.h"

class ProjectLoader;
class ProjectSaver;

/// Opens the recording by itself when its files are here, again when another device replaced its audio, and
/// again a while after it failed. Fetches files that only the edit's history needs.
class AutoLoader : public EditController {
 public:
  AutoLoader(EditSession& session, const SyncDependencies& sync, ProjectLoader& loader, ProjectSaver& saver);

  /// Called often: does nothing while the recording is open as it is.
  void filesReady();
  /// Does what filesReady() does, and ends when it is done. Audio that is here may still have to be made
  /// ready.
  Task<> load();
  /// Files that couldn't be fetched may be tried again.
  void forgetHealing() { healed_.clear(); }

 private:
  bool hasFailedLately() const;
  void loadSoon();
  Task<> loadWhileWanted();
  Task<> loadOrTell();
  Task<> loadIfNeeded();
  Task<> heal(QString failure);
  Task<> replaceDamaged();
  Task<> fetch(QString audioId);
  void showError();

  const SyncDependencies& sync_;
  ProjectLoader& loader_;
  ProjectSaver& saver_;
  SingleFlight<> loading_;
  bool isWanted_ = false;  ///< Since the last look at the recording.
  Clock::Timer retry_;
  QSet<QString> healed_;
  Subscription filesMissing_, closing_;
};
