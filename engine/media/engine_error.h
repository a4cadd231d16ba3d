#pragma once

#include <stdexcept>

namespace engine {

/// A failure that the caller shows or sorts by its text. The text names no file path.
class EngineError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

/// The work was stopped on request.
class CancelledError : public EngineError {
 public:
  using EngineError::EngineError;
};

}  // namespace engine
