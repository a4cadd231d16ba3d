/*
 * Reads language codes from AI metadata or from database columns and brings both to the same short
 * form. Whatever can't be read counts as absent, so broken JSON gives an empty result, not an
 * exception.
 */
#include "app/models/detected_languages.h"

#include <algorithm>

#include "core/values/json.h"

namespace {
Json parsed(const QString& text) {
  // With exceptions off, bad JSON gives a discarded value, which is neither object nor array, so
  // the callers' type checks turn it away.
  return text.isEmpty() ? Json() : Json::parse(text.toUtf8().toStdString(), nullptr, false);
}

std::optional<QString> codeFrom(const Json& value) {
  return value.is_string() ? normalizeLanguageCode(QString::fromStdString(value.get<std::string>()))
                           : std::nullopt;
}

// Skips entries that aren't codes and keeps the order: ["pt-BR", 5, "nb"] gives "pt" and "no".
QStringList codesFrom(const Json& list) {
  QStringList codes;
  if (list.is_array())
    for (const Json& value : list)
      if (const auto code = codeFrom(value)) codes << *code;
  return codes;
}
}  // namespace

// Keeps what stands before the first "-" or "_": " en_US " becomes "en". The rest must be two or
// three letters from a to z, so "english" gives nothing.
std::optional<QString> normalizeLanguageCode(const QString& tag) {
  QString code = tag.trimmed().toLower();
  const auto end =
      std::find_if(code.cbegin(), code.cend(), [](QChar letter) { return letter == u'-' || letter == u'_'; });
  code.truncate(end - code.cbegin());
  const bool isCode = (code.size() == 2 || code.size() == 3) &&
                      std::all_of(code.cbegin(), code.cend(), [](QChar c) { return c >= u'a' && c <= u'z'; });
  if (!isCode) return std::nullopt;
  // Both written forms of Norwegian share one code.
  return code == u"nb" || code == u"nn" ? QStringLiteral("no") : code;
}

DetectedLanguages DetectedLanguages::fromAiMetadata(const QString& json) {
  const Json metadata = parsed(json);
  // value() throws on anything but an object.
  if (!metadata.is_object()) return {};
  return {codeFrom(metadata.value("language", Json())), codesFrom(metadata.value("other_languages", Json()))};
}

DetectedLanguages DetectedLanguages::fromColumns(const std::optional<QString>& language,
                                                 const QString& othersJson) {
  return {language ? normalizeLanguageCode(*language) : std::nullopt, codesFrom(parsed(othersJson))};
}
