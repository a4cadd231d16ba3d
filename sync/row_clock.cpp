#include "sync/row_clock.h"

#include "core/values/stored_after.h"

namespace {
/// A told time lacks up to a second, and was on its way.
constexpr qint64 kUnsure = 2000;
}  // namespace

void RowClock::serve(Connection& writer) {
  behind_ = writer.number("SELECT behind FROM ps_clock");
  sqlite3_create_function(writer.handle(), "later_than", 1, SQLITE_UTF8, this, laterThan, nullptr, nullptr);
}

void RowClock::learn(Transaction& transaction, const QDateTime& told) {
  const qint64 behind = clock_.now().msecsTo(told.addMSecs(500));
  if (!told.isValid() || qAbs(behind - behind_) < kUnsure) return;
  transaction.run("UPDATE ps_clock SET behind = ?", {behind});
  behind_ = behind;
}

void RowClock::laterThan(sqlite3_context* context, int, sqlite3_value** values) {
  const auto& self = *static_cast<const RowClock*>(sqlite3_user_data(context));
  const auto* before = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
  const QByteArray time = storedAfter(QString::fromUtf8(before), self.shared(self.clock_.now())).toUtf8();
  sqlite3_result_text64(context, time.constData(), time.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}
