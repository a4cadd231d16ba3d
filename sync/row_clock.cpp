#include "sync/row_clock.h"

#include <algorithm>

#include "core/values/stored_after.h"

void RowClock::serve(Connection& writer) {
  behind_ = writer.number("SELECT behind FROM ps_clock");
  sqlite3_create_function(writer.handle(), "later_than", 1, SQLITE_UTF8, this, laterThan, nullptr, nullptr);
}

void RowClock::learn(Transaction& transaction, const QDateTime& asked, const QDateTime& told) {
  const qint64 least = own().msecsTo(told), most = asked.msecsTo(told.addSecs(1));
  if (!told.isValid() || least > most) return;  // The own clock was set meanwhile.
  const qint64 behind = std::clamp(behind_.load(), least, most);
  if (behind == behind_) return;
  transaction.run("UPDATE ps_clock SET behind = ?", {behind});
  behind_ = behind;
}

void RowClock::laterThan(sqlite3_context* context, int, sqlite3_value** values) {
  const auto& self = *static_cast<const RowClock*>(sqlite3_user_data(context));
  const auto* before = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
  const QByteArray time = storedAfter(QString::fromUtf8(before), self.shared(self.own())).toUtf8();
  sqlite3_result_text64(context, time.constData(), time.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}
