#pragma once

#include "app/migrations/account_migrations.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

/// An account's database in a folder of its own, with short ways to fill and to read it.
class AccountDatabase {
 public:
  const std::shared_ptr<Database>& database() const { return database_; }
  QString path(const QString& name) const { return folder_.path(name); }

  void run(const QString& sql, const SqlValues& values = {}) { resultOf(database_->execute(sql, values)); }
  /// Each row as one text, its columns joined with a blank; "-" stands for NULL.
  QStringList rows(const QString& sql, const SqlValues& values = {}) {
    return resultOf(database_->read([sql, values](Reader& reader) -> QStringList {
      return reader.all(sql, values, [](const Row& row) {
        QStringList columns;
        for (int i = 0; i < row.columnCount(); i++)
          columns << row.optionalText(i).value_or(QStringLiteral("-"));
        return columns.join(u' ');
      });
    }));
  }
  QString row(const QString& sql, const SqlValues& values = {}) { return rows(sql, values).join(u'|'); }

 private:
  TemporaryFolder folder_;
  std::shared_ptr<Database> database_ = resultOf(openAccountDatabase(folder_.path("account.db")));
};
