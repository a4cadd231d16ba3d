#pragma once

#include <QString>

/// The running build.
class AppVersion {
 public:
  /// For example "1.4.0".
  static QString ensure();
  /// The number of the build that made it, in decimal digits.
  static QString buildProvenance();
};

/// Orders two version texts: below 0 when `a` is older, 0 when they are equal, above 0 when it is newer.
/// "1.2" equals "v1.2.0+45", and a release is newer than its pre-releases.
int compareSemver(const QString& a, const QString& b);
