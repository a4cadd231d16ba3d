/*
 * Tells whether a recording has anything left to send, and when to ask again.
 */
#include "app/repositories/files/recording_uploads.h"

#include <algorithm>

Task<bool> RecordingUploads::areDone() const {
  // Copied into the coroutine's own frame, so that nothing after a co_await reads through `this`.
  const PodcastFilesRepository files = files_;
  const QString id = recordingId_;
  // Asked first because a waiting change settles the answer for every recording.
  if (co_await files.hasPendingChanges()) co_return false;
  co_return std::ranges::none_of(co_await files.recordingAttachments(id), [](const Attachment& file) {
    return file.state == AttachmentState::QueuedForUpload;
  });
}

WatchQuery RecordingUploads::watch(std::function<void()> changed) const {
  return files_.database()->watch(
      [](Reader& reader) {
        return reader.number(
            "SELECT EXISTS (SELECT 1 FROM ps_crud) + EXISTS (SELECT 1 FROM podcast_attachments)");
      },
      [changed = std::move(changed)](qint64) { changed(); });
}
