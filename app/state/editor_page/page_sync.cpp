/*
 * Brings three sources together for the editor's sync state: connectivity, the saver's unsaved
 * flag and a watch on the uploads. The end of a save counts as uploading at once, and a look at
 * the uploads then settles whether that still holds.
 */
#include "app/state/editor_page/page_sync.h"

#include "app/state/editing/project/project_saver.h"

PageSync::PageSync(std::shared_ptr<TranscriptEditCubit> editing, PodcastFilesRepository files,
                   ConnectivityService& connectivity)
    : editing_(std::move(editing)),
      uploads_(std::move(files), editing_->recordingId()),
      connectivity_(connectivity),
      online_(connectivity.onConnectivityChange([this](bool) { Q_EMIT onlineChanged(); })),
      unsaved_(editing_->saver().unsaved().listen([this](bool isUnsaved) { savedChanged(isUnsaved); })),
      changes_(uploads_.watch([this] { launch(look(), "looking for uploads"); })) {}

bool PageSync::isUnsaved() const { return editing_->saver().hasUnsavedChanges(); }

void PageSync::savedChanged(bool isUnsaved) {
  // What was saved just now has to go up, whatever an earlier look finds.
  if (!isUnsaved) {
    setUploading(true);
    launch(look(), "looking for uploads");
  }
  Q_EMIT unsavedChanged();
}

void PageSync::setUploading(bool isUploading) {
  if (isUploading != std::exchange(isUploading_, isUploading)) Q_EMIT uploadingChanged();
}

Task<> PageSync::look() {
  // Saves and watched changes can start looks that overlap. An answer counts only if no later look
  // has begun meanwhile, so a slow old one can't overwrite a newer one.
  const auto newest = looks_.next();
  const bool areDone = co_await uploads_.areDone();
  if (newest.isCurrent()) setUploading(!areDone);
}
