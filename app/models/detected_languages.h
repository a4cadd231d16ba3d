#pragma once

#include <QString>
#include <QStringList>
#include <optional>

/// The code that a language tag stands for ("en-US" gives "en"), or nothing when it is none.
std::optional<QString> normalizeLanguageCode(const QString& tag);

/// The languages that the back end's analysis found in a recording, as normalised codes.
/// Both readers take what the database holds: malformed metadata gives the empty value.
struct DetectedLanguages {
  std::optional<QString> languageCode;
  QStringList otherLanguageCodes;

  /// The analysis result as the row stores it.
  static DetectedLanguages fromAiMetadata(const QString& json);
  /// The main code and the JSON list of the others, as a list query takes them out of the metadata.
  static DetectedLanguages fromColumns(const std::optional<QString>& language, const QString& othersJson);

  bool operator==(const DetectedLanguages&) const = default;
};
