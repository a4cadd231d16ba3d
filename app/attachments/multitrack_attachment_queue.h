#pragma once

#include "app/models/multitrack_preparation.h"
#include "core/waiting/task.h"

/// The files of the account's multitrack preparations.
class MultitrackAttachmentQueue {
 public:
  virtual ~MultitrackAttachmentQueue() = default;

  /// The files can be downloaded again. Throws LocalCopyRemovalBlocked while any waits for its upload.
  virtual Task<> removeLocalCopy(MultitrackPreparation preparation) = 0;
};
