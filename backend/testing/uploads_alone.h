#pragma once

#include "backend/testing/any_user.h"
#include "backend/uploads/uploads_service.h"

/// The services of a back end that only takes and hands out files, for any user.
inline std::vector<std::unique_ptr<BackendService>> uploadsAlone(BackendContext& context) {
  context.tokens = std::make_shared<AnyUser>();
  const auto rows = std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"));
  const auto objects = std::make_shared<ObjectStore>(context.dataFolder.filePath("objects"));
  std::vector<std::unique_ptr<BackendService>> services;
  services.push_back(std::make_unique<UploadsService>(
      context, rows, objects,
      std::make_shared<IncomingRecordings>(context.dataFolder.filePath("uploads.db"), rows, objects)));
  return services;
}
