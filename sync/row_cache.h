#pragma once

#include <memory>
#include <vector>

#include "core/sqlite/transaction.h"
#include "core/state/shared_list.h"

/// For watches of long lists: a row that is as it was in the last result isn't read again, and a result in
/// which nothing changed is the last one itself. Copies share what they remember; use it in one watch only.
///
///   database->watch([rows = RowCache<Recording>()](Reader& reader) {
///     return rows.read(reader, sql, values, RecordingReader());
///   }, ...);
template <class T>
class RowCache {
 public:
  template <class Make>
  SharedList<T> read(Reader& reader, const QString& sql, const SqlValues& values, Make make) const {
    const Result last = std::exchange(*last_, {});
    std::vector<quint64> hashes;
    std::vector<T> items;
    // Counting costs less than a list that grows: each step moves all rows to memory that is yet to be
    // mapped.
    const size_t expected = last.hashes.empty()
                                ? size_t(reader.number("SELECT count(*) FROM (" + sql + ")", values))
                                : last.hashes.size() + kLookAhead;
    hashes.reserve(expected);
    items.reserve(expected);
    size_t next = 0, known = 0;
    reader.each(sql, values, [&](const Row& row) {
      const quint64 hash = row.hash();
      hashes.push_back(hash);
      // Rows keep their order but for those that came, went or changed: a short look ahead finds them.
      for (size_t i = next; i < last.hashes.size() && i < next + kLookAhead; i++) {
        if (last.hashes[i] != hash) continue;
        next = i + 1;
        known++;
        return items.push_back(last.items[i]);
      }
      items.push_back(make(row));
    });
    const bool isSame = known == items.size() && known == last.hashes.size() && last.items.revision() != 0;
    *last_ = {std::move(hashes), isSame ? last.items : SharedList<T>(std::move(items))};
    return last_->items;
  }

 private:
  static constexpr size_t kLookAhead = 8;

  struct Result {
    std::vector<quint64> hashes;
    SharedList<T> items;
  };
  std::shared_ptr<Result> last_ = std::make_shared<Result>();
};
