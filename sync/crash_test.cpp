#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>
#include <iostream>
#include <random>

#include "sync/database.h"
#include "sync/full_text.h"
#include "sync/migrations.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

const Schema kSchema = {{"talks", TableKind::Synced, {{"number", ColumnType::Integer}, {"words"}}, {}},
                        {"files", TableKind::LocalOnly, {{"number", ColumnType::Integer}}, {}}};

std::shared_ptr<Database> open(const QString& path) {
  auto database = resultOf(Database::open(path, kSchema));
  resultOf(runMigrations(database,
                         {{1, [](Transaction& transaction) {
                             for (const QString& sql : createFullTextSql(
                                      {.table = kSchema[0], .columns = {"words"}, .longTextLater = true}))
                               transaction.run(sql);
                           }}}));
  return database;
}

constexpr char kWritten[] = "written";

/// Writes until it is killed, and says when it has begun.
[[noreturn]] void writeForever(const QString& path) {
  const auto database = open(path);
  std::mt19937 random(std::random_device{}());
  for (bool isFirst = true;; isFirst = false) {
    resultOf(database->write([&](Transaction& transaction) {
      const qint64 number = transaction.number("SELECT ifnull(max(number), 0) + 1 FROM files");
      const QString id = "r" + QString::number(random() % 40);
      const QString words = QString("word%1 ").arg(number).repeated(random() % 5 ? 30 : 9000);
      transaction.run("INSERT OR REPLACE INTO talks(id, number, words) VALUES (?, ?, ?)",
                      {id, number, words});
      transaction.run("INSERT OR REPLACE INTO files(id, number) VALUES (?, ?)", {id, number});
    }));
    if (isFirst) std::cout << kWritten << std::endl;
  }
}

}  // namespace

TEST(Crash, ADatabaseKilledWhileItWritesIsWhole) {
  // The test starts itself again as the process that is killed.
  if (qEnvironmentVariableIsSet("CRASH_DATABASE")) writeForever(qEnvironmentVariable("CRASH_DATABASE"));
  const TemporaryFolder folder;
  const QString path = folder.path("account.db");
  std::mt19937 random(1);
  qint64 last = 0;
  for (int round = 0; round < 12; round++) {
    QProcess writer;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("CRASH_DATABASE", path);
    writer.setProcessEnvironment(environment);
    writer.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_filter=Crash.ADatabaseKilledWhileItWritesIsWhole"});
    QByteArray said;
    while (!said.contains(kWritten) && writer.waitForReadyRead()) said += writer.readAll();
    ASSERT_TRUE(said.contains(kWritten)) << said.toStdString();
    EXPECT_FALSE(writer.waitForFinished(50 + int(random() % 250))) << writer.readAll().toStdString();
    writer.kill();
    writer.waitForFinished();

    const auto database = open(path);
    const auto number = [&](const char* sql) {
      return resultOf(database->read([=](Reader& reader) { return reader.number(sql); }));
    };
    EXPECT_EQ(resultOf(database->read([](Reader& reader) { return reader.text("PRAGMA integrity_check"); })),
              "ok");
    EXPECT_EQ(
        number("SELECT count(*) FROM talks t LEFT JOIN files f USING (id) WHERE f.number IS NOT t.number"),
        0);
    EXPECT_EQ(number("SELECT count(*) FROM (SELECT count(*) n FROM ps_crud GROUP BY tx_id) WHERE n <> 1"), 0);
    EXPECT_EQ(
        number("SELECT count(*) FROM fts_talks f JOIN ps_data__talks t ON t.row = f.rowid WHERE f.words <> "
               "t.words AND t.row NOT IN (SELECT row FROM ps_late_text)"),
        0);
    const qint64 now = number("SELECT ifnull(max(number), 0) FROM files");
    EXPECT_GT(now, last);
    last = now;
    resultOf(database->close());
  }
}
