/*
 * Registers an SQL function on a connection; it collects the labels with speakerIdsIn() and joins
 * them by hand into a JSON list.
 */
#include "core/sqlite/bracketed_labels.h"

#include <sqlite3.h>

#include <string>
#include <string_view>

#include "core/values/speaker_marker.h"

namespace {

void bracketedLabels(sqlite3_context* context, int, sqlite3_value** values) {
  const auto* utf8 = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
  // SQL NULL counts as an empty text and gives []. The length is asked for after the text, because
  // fetching the text may convert the value.
  const std::string_view text(utf8 ? utf8 : "", utf8 ? size_t(sqlite3_value_bytes(values[0])) : 0);
  std::string json = "[";
  for (const std::string_view label : speakerIdsIn(text)) {
    if (json.size() > 1) json += ',';
    json.append("\"").append(label).append("\"");
  }
  json += ']';
  // TRANSIENT makes SQLite copy the text, which dies with this function.
  sqlite3_result_text64(context, json.data(), json.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

}  // namespace

void addBracketedLabels(sqlite3* database) {
  sqlite3_create_function(database, "bracketed_labels", 1,
                          SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr, bracketedLabels,
                          nullptr, nullptr);
}
