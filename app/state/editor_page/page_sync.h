/*
 * Declares the source that tells an editor whether it is online, unsaved or still uploading.
 */
#pragma once

#include "app/repositories/files/recording_uploads.h"
#include "app/services/online/connectivity_service.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/page/sync_source.h"

/// How far the edits of an open editor are on their way to the back end.
class PageSync : public SyncSource {
  Q_OBJECT

 public:
  PageSync(std::shared_ptr<TranscriptEditCubit> editing, PodcastFilesRepository files,
           ConnectivityService& connectivity = ConnectivityService::instance());

  bool isOnline() const override { return connectivity_.isConnected(); }
  bool isUploading() const override { return isUploading_; }
  bool isUnsaved() const override;

 private:
  void savedChanged(bool isUnsaved);
  void setUploading(bool isUploading);
  Task<> look();

  const std::shared_ptr<TranscriptEditCubit> editing_;
  const RecordingUploads uploads_;
  ConnectivityService& connectivity_;
  Generation looks_;
  // True until a look has found the uploads done, so nothing passes for uploaded before that is
  // known.
  bool isUploading_ = true;
  // The subscriptions and the watch come last: their callbacks use the members above, which are
  // destroyed after them.
  Subscription online_, unsaved_;
  WatchQuery changes_;
};
