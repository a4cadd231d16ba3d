/*
 * Holds the scroll time that the two views share and signals moved() after each write to it.
 */
#include "ui_kit/views/editor/model/editor_scroll_sync.h"

#include <cmath>

void EditorScrollSync::report(Origin origin, Seconds time) {
  if (origin != origin_ || !std::isfinite(time.count())) return;
  if (std::abs((time - time_).count()) < 0.005) return;
  time_ = time;
  Q_EMIT moved();
}

void EditorScrollSync::panPeerFromTranscript(Seconds time) {
  origin_ = Origin::Transcript;
  // Skips the 5 ms test of report(), so moved() goes out even when the time is unchanged.
  time_ = time;
  Q_EMIT moved();
}

void EditorScrollSync::resumePlaybackFollow() {
  followPaused_ = false;
  suppressedUntil_ = 0;
}
