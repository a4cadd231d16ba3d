/*
 * Sorts a failure into a kind by the words in its message alone; a text that matches none of them
 * stays Unknown.
 */
#include "app/state/editing/project/project_state.h"

#include <QString>
#include <initializer_list>

#include "bridge/wire/engine_failures.h"

ProjectInitError ProjectInitError::fromException(const std::exception& failure) {
  const QString text = QString::fromUtf8(failure.what()).toLower();
  // The text is in lower case, so a word with a capital would never match.
  const auto says = [&](std::initializer_list<const char*> words) {
    return std::ranges::any_of(words, [&](const char* word) { return text.contains(QLatin1String(word)); });
  };
  if (says({"magic", "deserialize"})) return {ProjectInitErrorKind::Damaged};
  // Order decides: "schema not found" is SchemaMismatch, not FilesMissing.
  if (says({"schema", "version mismatch", "unsupported version"}))
    return {ProjectInitErrorKind::SchemaMismatch};
  if (says({"no such file", "not found", "failed to open", kStillSyncing, "pathnotfoundexception",
            "filesystemexception"}))
    return {ProjectInitErrorKind::FilesMissing};
  return {ProjectInitErrorKind::Unknown};
}
