#pragma once

#include <QString>

/// Orders two version texts: below 0 when `a` is older, 0 when they are equal, above 0 when it is newer.
/// "1.2" equals "v1.2.0+45", and a release is newer than its pre-releases.
int compareSemver(const QString& a, const QString& b);
