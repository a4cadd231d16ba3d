#pragma once

#include <memory>
#include <vector>

#include "core/sqlite/row.h"

/// For watches of long lists: rows that are as they were in the last result keep their value, so that a new
/// list costs what changed. Copies share the rows; use it in one watch only.
///
///   database->watch([rows = RowCache<Recording>()](Reader& reader) {
///     return reader.all(sql, values, rows.reader(recordingFromRow));
///   }, ...);
template <class T>
class RowCache {
 public:
  using Value = std::shared_ptr<const T>;

  /// For one run of the query.
  template <class Make>
  auto reader(Make make) const {
    auto last = std::make_shared<std::vector<Entry>>(std::exchange(*entries_, {}));
    entries_->reserve(last->size() + 1);
    return [entries = entries_, last, next = size_t(0), make](const Row& row) mutable -> Value {
      const quint64 hash = row.hash();
      // Rows keep their order but for those that came, went or changed: a short look ahead finds them.
      for (size_t i = next; i < last->size() && i < next + 8; i++) {
        if ((*last)[i].hash != hash) continue;
        next = i + 1;
        return entries->emplace_back((*last)[i]).value;
      }
      return entries->emplace_back(Entry{hash, std::make_shared<const T>(make(row))}).value;
    };
  }

 private:
  struct Entry {
    quint64 hash = 0;
    Value value;
  };
  std::shared_ptr<std::vector<Entry>> entries_ = std::make_shared<std::vector<Entry>>();
};
