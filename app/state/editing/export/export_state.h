/*
 * Holds the export request that was published last, empty before the first.
 */
#pragma once

#include "app/state/editing/export/export_request.h"

struct ExportState {
  std::optional<ExportRequest> exportRequest;
  bool operator==(const ExportState&) const = default;
};
