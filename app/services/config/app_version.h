#pragma once

#include "core/values/semver.h"

/// The running build.
class AppVersion {
 public:
  /// For example "1.4.0".
  static QString ensure();
  /// The number of the build that made it, in decimal digits.
  static QString buildProvenance();
};
