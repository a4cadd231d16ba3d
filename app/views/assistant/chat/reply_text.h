#pragma once

#include <QString>
#include <QStringList>

/// A reply whose end lists what could be done next.
struct ReplyText {
  QString body;
  QStringList suggestions;

  /// Finds "Here are some ideas:", "Next steps:" and the like, with numbered lines behind it. Of a reply of
  /// megabytes only the beginning is shown.
  static ReplyText split(const QString& whole);
};

/// For comparing what was suggested with what was asked for: only lower-case letters, digits and single
/// blanks.
QString normalizeSuggestionLabel(const QString& label);
