#pragma once

#include <QString>

/// A text that LIKE, with ESCAPE '\', matches as it stands.
inline QString escapeLikePattern(QString text) {
  return text.replace(u'\\', QLatin1String("\\\\"))
      .replace(u'%', QLatin1String("\\%"))
      .replace(u'_', QLatin1String("\\_"));
}
