#include "app/state/editor_page/page_sync.h"

#include "app/models/schema.h"
#include "app/state/editing/project/project_saver.h"

PageSync::PageSync(std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<Database> database,
                   ConnectivityService& connectivity)
    : editing_(std::move(editing)),
      database_(std::move(database)),
      connectivity_(connectivity),
      isUploading_(database_->status().state().uploading),
      online_(connectivity.onConnectivityChange([this](bool) { Q_EMIT onlineChanged(); })),
      unsaved_(editing_->saver().unsaved().listen([this](bool) { Q_EMIT unsavedChanged(); })) {
  connect(&database_->status(), &CubitBase::stateChanged, this, [this] {
    const bool uploads = database_->status().state().uploading;
    if (uploads != std::exchange(isUploading_, uploads)) Q_EMIT uploadingChanged();
  });
}

bool PageSync::isUnsaved() const { return editing_->saver().hasUnsavedChanges(); }

Task<int> PageSync::countWaitingWrites() {
  const auto database = database_;
  co_return co_await database->countWaitingWrites(kUsageTables);
}
