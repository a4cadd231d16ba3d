/*
 * Condenses a row into one number and finds its columns by name. Both ask the current statement;
 * the names are fetched at the first search and then kept for the row.
 */
#include "core/sqlite/row.h"

#include <bit>
#include <stdexcept>
#include <string>

quint64 Row::hash() const {
  quint64 result = 0;
  const auto mix = [&](quint64 part) {
    result = (result ^ part) * 0x9E3779B97F4A7C15u;
    // A multiplication carries only upwards, so the high half is folded back into the low one.
    result ^= result >> 32;
  };
  for (int i = 0, count = columnCount(); i < count; i++) {
    sqlite3_value* value = valueOf(i);
    const int type = sqlite3_value_type(value);
    // The type goes in first: NULL and an empty text add nothing more, and still give different
    // hashes.
    mix(quint64(type));
    // Numbers not as texts: that takes longer than all the rest.
    if (type == SQLITE_INTEGER)
      mix(quint64(sqlite3_value_int64(value)));
    else if (type == SQLITE_FLOAT)
      mix(std::bit_cast<quint64>(sqlite3_value_double(value)));
    else if (const QByteArrayView bytes = type == SQLITE_NULL ? QByteArrayView() : bytesOf(value);
             !bytes.isEmpty())
      mix(std::hash<std::string_view>()({bytes.data(), size_t(bytes.size())}));
  }
  return result;
}

int Row::column(std::string_view name) const {
  const int found = findColumn(name);
  if (found < 0) throw std::logic_error("the query has no column " + std::string(name));
  return found;
}

int Row::findColumn(std::string_view name) const {
  if (names_.empty())
    for (int i = 0; i < columnCount(); i++) names_.emplace_back(sqlite3_column_name(statement_, i));
  // Of two columns with the same name, the first is found.
  for (size_t i = 0; i < names_.size(); i++)
    if (names_[i] == name) return int(i);
  return -1;
}
