/*
 * Publishes export requests in the shared state, numbered from 1 upwards, so that asking again
 * still gives a new number.
 */
#include "app/state/editing/export/export_requests.h"

void ExportRequests::requestExport(ExportRequest request) {
  request.nonce = ++requests_;
  session_.update([&](TranscriptEditState& next) { next.exports.exportRequest = std::move(request); });
}

OrvoEditorHandle ExportRequests::editor() const {
  if (!session_.isOpen()) throw std::runtime_error("Editor not initialized");
  return session_.engine(session_.scope());
}
