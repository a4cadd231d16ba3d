#pragma once

#include <stdexcept>

/// A file in the cloud isn't as long as it should be, though all of it came.
struct UnexpectedFileSize : std::runtime_error {
  using std::runtime_error::runtime_error;
};
