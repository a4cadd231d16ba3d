/*
 * Makes two C++ text functions callable from SQL. SQLite calls a function with its values; textOf
 * reads the first, the C++ function does the work, and answer hands the result back. A NULL is
 * treated as an empty text, so bracketed_labels gives [] for it.
 */
#include "core/sqlite/text_functions.h"

#include <sqlite3.h>

#include <string>
#include <string_view>

#include "core/values/search_text.h"
#include "core/values/speaker_marker.h"

namespace {

using Function = void(sqlite3_context*, int, sqlite3_value**);

std::string_view textOf(sqlite3_value* value) {
  // The text is asked for before its length, since this call may convert the value to UTF-8, and
  // the bytes are counted in that form.
  const auto* utf8 = reinterpret_cast<const char*>(sqlite3_value_text(value));
  return {utf8 ? utf8 : "", utf8 ? size_t(sqlite3_value_bytes(value)) : 0};
}

void answer(sqlite3_context* context, std::string_view utf8) {
  // SQLITE_TRANSIENT makes SQLite copy the bytes at once: they belong to locals of the caller.
  sqlite3_result_text64(context, utf8.data(), utf8.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

void bracketedLabels(sqlite3_context* context, int, sqlite3_value** values) {
  std::string json = "[";
  for (const std::string_view label : speakerIdsIn(textOf(values[0]))) {
    // More than the opening bracket means that a label came before: A and B give ["A","B"].
    if (json.size() > 1) json += ',';
    json.append("\"").append(label).append("\"");
  }
  json += ']';
  answer(context, json);
}

void searchedText(sqlite3_context* context, int, sqlite3_value** values) {
  const QByteArray text = searchText(QString::fromUtf8(textOf(values[0]))).toUtf8();
  answer(context, {text.constData(), size_t(text.size())});
}

}  // namespace

void addTextFunctions(sqlite3* database) {
  const auto add = [=](const char* name, Function* function) {
    // Deterministic means that the same text must always give the same answer; SQLite may then use
    // the function in an index.
    sqlite3_create_function(database, name, 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC | SQLITE_INNOCUOUS, nullptr,
                            function, nullptr, nullptr);
  };
  add("bracketed_labels", bracketedLabels);
  add("search_text", searchedText);
}
