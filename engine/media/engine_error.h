#pragma once

#include <string>

#include "bridge/wire/bridge_errors.h"
#include "core/files/disk_full.h"

namespace engine {

/// A failure that the caller shows or sorts by its text. The text names no file path.
class EngineError : public EngineException {
 public:
  explicit EngineError(const std::string& message) : EngineException(QString::fromStdString(message)) {}
};

/// There is no room for what was to be written.
class DiskFullError : public EngineError {
 public:
  explicit DiskFullError(const std::string& message) : EngineError(std::string(kDiskFull) + ". " + message) {}
};

/// The work was stopped on request.
class CancelledError : public EngineError {
 public:
  using EngineError::EngineError;
};

}  // namespace engine
