#pragma once

#include "app/services/online/connectivity_service.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "sync/database.h"
#include "ui_kit/views/editor/model/page/sync_source.h"

/// How far the edits of an open editor are on their way to the back end.
class PageSync : public SyncSource {
  Q_OBJECT

 public:
  PageSync(std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<Database> database,
           ConnectivityService& connectivity = ConnectivityService::instance());

  bool isOnline() const override { return connectivity_.isConnected(); }
  bool isUploading() const override { return isUploading_; }
  bool isUnsaved() const override;
  Task<int> countWaitingWrites() override;

 private:
  std::shared_ptr<TranscriptEditCubit> editing_;
  std::shared_ptr<Database> database_;
  ConnectivityService& connectivity_;
  bool isUploading_ = false;
  Subscription online_, unsaved_;
};
