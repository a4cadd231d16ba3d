#pragma once

#include <memory>
#include <vector>

#include "core/shared_list.h"
#include "core/sqlite/transaction.h"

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
    hashes.reserve(last.hashes.size() + 1);
    items.reserve(last.hashes.size() + 1);
    size_t next = 0, known = 0;
    reader.each(sql, values, [&](const Row& row) {
      const quint64 hash = row.hash();
      hashes.push_back(hash);
      // Rows keep their order but for those that came, went or changed: a short look ahead finds them.
      for (size_t i = next; i < last.hashes.size() && i < next + 8; i++) {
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
  struct Result {
    std::vector<quint64> hashes;
    SharedList<T> items;
  };
  std::shared_ptr<Result> last_ = std::make_shared<Result>();
};
