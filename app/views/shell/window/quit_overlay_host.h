#pragma once

#include "app/services/lifecycle/quit_sequence.h"
#include "app/views/shell/window/loading_cover.h"

/// Covers the window while the program is on its way to its end: at first unseen, so that no late edit is
/// lost, and with a word about it when it takes long.
class QuitOverlayHost {
 public:
  QuitOverlayHost(QQuickWindow* window, AppQuitSequence& sequence);

 private:
  std::unique_ptr<LoadingCover> cover_;
  Subscription blocksInput_;
  Subscription showsOverlay_;
};

/// Asks about an export that the program's end would break off. True when none runs, or none is wanted, and
/// as soon as its file is written. When it fails meanwhile the user stays, and reads so.
Task<bool> mayStopExports();

/// Asks what to do about edits that can't be saved.
Task<UnsavedChoice> askAboutUnsavedWork(std::vector<FailedSave> failed);
