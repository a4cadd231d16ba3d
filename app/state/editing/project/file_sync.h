#pragma once

#include "app/attachments/transfers/download_tracker.h"
#include "app/state/editing/edit_controller.h"
#include "app/state/editing/project/sync_dependencies.h"

class AutoLoader;
class ProjectLoader;

/// Follows the recording's files on their way to this computer, and has the recording opened once all are
/// here.
class FileSync : public EditController {
 public:
  FileSync(EditSession& session, const SyncDependencies& sync, ProjectLoader& loader, AutoLoader& autoLoader);

  /// Begins to follow. Does nothing without an account, or, unless forced, while files already come.
  Task<> startSync(bool force = false);
  /// Ends when the recording is open with its newest sound, also if that was replaced only a moment ago.
  Task<> catchUp();
  /// catchUp() for who wants to hear the recording: sound that still has to be made ready isn't waited for.
  Task<> catchUpBriefly();
  /// The user tries again after a failure.
  void retry();
  /// The user tries again after the audio couldn't be made ready for the editor: it is made anew.
  Task<> retryNormalization();

  /// How many bytes have come, while files are downloaded.
  Observable<DownloadGroupProgress>& downloads() { return downloads_; }

 private:
  void watch();
  void apply(const RecordingAttachmentSyncSnapshot& files);

  const SyncDependencies& sync_;
  ProjectLoader& loader_;
  AutoLoader& autoLoader_;
  Observable<DownloadGroupProgress> downloads_;
  Subscription snapshots_, progress_, closing_;
};
