/*
 * Runs the database on a real file in a temporary folder and checks the upload queue, what watches
 * deliver and, for deleted text, the raw bytes of the files. The fixture opens the file before
 * each test, and resultOf turns the asynchronous calls into a plain sequence. What happens later
 * by itself, such as deliveries and idle indexing, is awaited with waitFor. Some tests close the
 * database and open the same file again, with another schema or to see that work goes on after a
 * restart.
 */
#include "sync/database.h"

#include <gtest/gtest.h>

#include <QTest>

#include "core/files/files.h"
#include "sync/full_text.h"
#include "sync/migrations.h"
#include "sync/row_cache.h"
#include "sync/upload_order.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

// The order of the columns is also the order of the keys in the queued JSON that the tests
// compare.
const Table kTalks{"talks",
                   TableKind::Synced,
                   {{"title"}, {"progress", ColumnType::Integer}, {"length", ColumnType::Real}, {"words"}},
                   {{"title", {"title"}}}};
const Table kLocal{"local_files", TableKind::LocalOnly, {{"bytes", ColumnType::Integer}, {"note"}}, {}};
const Table kEvents{"events", TableKind::InsertOnly, {{"name"}, {"count", ColumnType::Integer}}, {}};

class DatabaseTest : public testing::Test {
 protected:
  // Opens the same file each time, so a second call finds the rows of the first.
  std::shared_ptr<Database> open(const Schema& schema = {kTalks, kLocal, kEvents}) {
    return resultOf(Database::open(folder_.path("account.db"), schema));
  }
  // Each call is a transaction of its own, and so an upload of its own.
  void run(const QString& sql, const SqlValues& values = {}) { resultOf(database_->execute(sql, values)); }
  // The statement is captured by value because the query runs on a thread of the database.
  QStringList texts(const QString& sql) {
    return resultOf(database_->read(
        [sql](Reader& reader) { return reader.all(sql, {}, [](const Row& row) { return row.text(0); }); }));
  }
  QStringList queue() { return texts("SELECT data FROM ps_crud ORDER BY id"); }

  // Must stay before database_, whose initializer already asks it for the path.
  TemporaryFolder folder_;
  std::shared_ptr<Database> database_ = open();
};

// Eight statements leave five entries: those that change nothing and the one to a local table
// aren't queued.
TEST_F(DatabaseTest, AWriteIsQueuedOnceWithWhatItChanged) {
  run("INSERT INTO talks(id, title, progress, length) VALUES ('t', 'One', 5, 12)");
  // progress is 5 already, so the entry names the title alone.
  run("UPDATE talks SET title = 'Two', progress = 5 WHERE id = 't'");
  run("UPDATE talks SET title = 'Two' WHERE id = 't'");
  // The id is taken, so the insert is dropped and must not be queued either.
  run("INSERT OR IGNORE INTO talks(id, title) VALUES ('t', 'ignored')");
  // Replacing counts as a full PUT: columns that aren't named go up as null. The JSON value has to
  // arrive as a quoted text, not as a nested object.
  run("INSERT OR REPLACE INTO talks(id, words) VALUES ('t', json_object('a', 1))");
  run("DELETE FROM talks WHERE id = 't'");
  run("INSERT INTO local_files(id, bytes) VALUES ('f', 1)");
  run("INSERT INTO events(id, name, count) VALUES ('e', json_object('a', 1), 2)");
  // length was written as 12 and comes back as 12.0 because its column is Real.
  EXPECT_EQ(
      queue(),
      QStringList(
          {R"({"op":"PUT","type":"talks","id":"t","data":{"title":"One","progress":5,"length":12.0,"words":null}})",
           R"({"op":"PATCH","type":"talks","id":"t","data":{"title":"Two"}})",
           R"({"op":"PUT","type":"talks","id":"t","data":{"title":null,"progress":null,"length":null,"words":"{\"a\":1}"}})",
           R"({"op":"DELETE","type":"talks","id":"t"})",
           R"({"op":"PUT","type":"events","id":"e","data":{"name":"{\"a\":1}","count":2}})"}));
  // Rows of an insert-only table exist in the queue and nowhere else.
  EXPECT_TRUE(texts("SELECT id FROM events").isEmpty());
}

// The listener owns the database that runs it, a circle that only the end of the watch can break.
// Both ends are tried: cancelling the watch and closing the database.
TEST_F(DatabaseTest, AWatchThatHoldsTheDatabaseLetsGoOfItAtTheEnd) {
  for (const bool closes : {false, true}) {
    // The round before gave up its reference, so the second one opens the file again.
    if (!database_) database_ = open();
    const std::weak_ptr<Database> held = database_;
    int results = 0;
    WatchQuery watch =
        database_->watch([](Reader& reader) { return reader.number("SELECT count(*) FROM talks"); },
                         [&results, database = database_](qint64) { results++; });
    // A first result proves that the watch is running before it is ended.
    ASSERT_TRUE(waitFor([&] { return results > 0; }));
    if (closes) {
      resultOf(database_->close());
    } else {
      watch.cancel();
      run("DELETE FROM talks WHERE id = 't'");
    }
    database_.reset();
    // The watch object is still in scope here, so it must not keep the listener alive either. The
    // wait allows for references that other threads drop a little later.
    EXPECT_TRUE(waitFor([&] { return held.expired(); })) << closes;
  }
}

TEST_F(DatabaseTest, ATransactionIsUploadedAsOneAndAFailedOneLeavesNothing) {
  // The row is gone in the end, yet both writes are queued: a transaction goes up as it was made,
  // not as its sum.
  resultOf(database_->write([](Transaction& transaction) {
    transaction.run("INSERT INTO talks(id, title) VALUES ('a', 'x')");
    transaction.run("DELETE FROM talks WHERE id = 'a'");
  }));
  // The second insert fails on the duplicate id, which must undo the first one and its queue
  // entry.
  EXPECT_THROW(resultOf(database_->write([](Transaction& transaction) {
                 transaction.run("INSERT INTO talks(id) VALUES ('b')");
                 transaction.run("INSERT INTO talks(id) VALUES ('b')");
               })),
               DatabaseError);
  run("INSERT INTO talks(id) VALUES ('c')");

  const auto first = resultOf(database_->nextTransaction()).value();
  ASSERT_EQ(first.writes.size(), 2);
  EXPECT_EQ(first.writes[0].values["title"], "x");
  EXPECT_EQ(first.writes[1].kind, WriteKind::Delete);
  // Until it is completed, nextTransaction() would return the same transaction again.
  resultOf(database_->complete(first));
  // That 'c' comes next shows that nothing of 'b' was queued.
  const auto second = resultOf(database_->nextTransaction()).value();
  EXPECT_EQ(second.writes.first().id, "c");
  resultOf(database_->complete(second));
  EXPECT_FALSE(resultOf(database_->nextTransaction()));
}

// Edits wait for their files one by one: one whose files are there may pass an older one that
// still waits.
TEST_F(DatabaseTest, AnEditGoesUpAfterItsFilesAndIsOvertakenByTheRest) {
  resultOf(database_->close());
  database_ = open({kTalks, {"files", TableKind::LocalOnly, attachmentColumns(), {}}});
  // Both edits name "sound", and OR IGNORE keeps the state that an existing file row has. The
  // update has no WHERE, as there is just the one talk.
  const auto edit = [&](const QString& title, const QStringList& files) {
    resultOf(database_->write([=](Transaction& transaction) {
      for (const QString& file : files)
        transaction.run("INSERT OR IGNORE INTO files(id, state) VALUES (?, 1)", {file});
      transaction.run("UPDATE talks SET title = ?", {title});
      sendAfterFiles(transaction, files);
    }));
  };
  const auto arrives = [&](const char* file) { run("UPDATE files SET state = 3 WHERE id = ?", {file}); };
  // Completes whatever is ready and stops at the first empty answer, though edits that wait for
  // files may still be in the queue.
  const auto sent = [&] {
    QStringList titles;
    while (const auto next = resultOf(database_->nextTransaction())) {
      titles << next->writes.first().values["title"].get<QString>();
      resultOf(database_->complete(*next));
    }
    return titles;
  };
  run("INSERT INTO talks(id, title) VALUES ('t', 'made')");
  edit("older", {"sound", "old"});
  edit("newer", {"sound", "new"});
  edit("renamed", {});
  // The insert and the edit without files go up, "older" and "newer" stay behind.
  EXPECT_EQ(sent(), QStringList({"made", "renamed"}));
  arrives("new");
  // "newer" still waits for "sound".
  EXPECT_EQ(sent(), QStringList());
  arrives("sound");
  // Now both files of "newer" are there, while "older" lacks "old".
  EXPECT_EQ(sent(), QStringList("newer"));
  // A file without a row is no longer waited for, or the edit would stay in the queue for good.
  run("DELETE FROM files");  // The other one was lost.
  EXPECT_EQ(sent(), QStringList("older"));
}

TEST_F(DatabaseTest, AWatchDeliversAtOnceAndAfterEveryChangeOfWhatItReads) {
  QList<qint64> counts;
  auto watch = database_->watch([](Reader& reader) { return reader.number("SELECT count(*) FROM talks"); },
                                [&](qint64 count) { counts.append(count); }, {.throttle = 0});
  // Waits for a number of results, so each change is seen before the next is made and two can't be
  // merged into one delivery.
  const auto next = [&](qsizetype size) { return waitFor([&] { return counts.size() >= size; }); };
  ASSERT_TRUE(next(1));
  run("INSERT INTO talks(id) VALUES ('a')");
  ASSERT_TRUE(next(2));
  run("UPDATE talks SET title = 'equal results are delivered too' WHERE id = 'a'");
  ASSERT_TRUE(next(3));
  // If this caused a delivery, the expected list would have another 1 before its last 0.
  run("INSERT INTO local_files(id) VALUES ('not read by it')");
  resultOf(database_->disconnectAndClear());
  ASSERT_TRUE(next(4));
  EXPECT_EQ(counts, QList<qint64>({0, 1, 1, 0}));
  watch.cancel();
  run("INSERT INTO talks(id) VALUES ('b')");
  // Gives a delivery that should no longer come the time to show up.
  QTest::qWait(20);
  EXPECT_EQ(counts.size(), 4);
}

TEST_F(DatabaseTest, AListKeepsTheValuesOfRowsThatDidNotChange) {
  run("INSERT INTO talks(id, title, length) VALUES ('a', 'A', 0.5), ('b', 'B', 1), ('c', 'C', NULL)");
  const RowCache<QString> rows;
  int made = 0;
  // Capturing by reference works here because resultOf returns only after the read has ended.
  const auto list = [&] {
    return resultOf(database_->read([&](Reader& reader) {
      return rows.read(reader, "SELECT id, title, length FROM talks ORDER BY id", {}, [&](const Row& row) {
        made++;
        return row.text(1);
      });
    }));
  };
  const auto before = list();
  EXPECT_EQ(list(), before);
  run("UPDATE talks SET title = 'X' WHERE id = 'b'");
  // 'aa' sorts between 'a' and 'b' and moves the later rows down, so a cache that went by position
  // would fail here.
  run("INSERT INTO talks(id, title) VALUES ('aa', 'AA')");
  const auto after = list();
  ASSERT_EQ(after.size(), 4);
  // The titles in order are A, AA, X and C.
  EXPECT_EQ(after[0] + after[1] + after[2] + after[3], "AAAXC");
  // Three rows were made for the first list, none for the second, and two for the third: the
  // changed one and the new one.
  EXPECT_EQ(made, 3 + 2);
}

TEST_F(DatabaseTest, AWatchTellsOfItsFailureAndGoesOn) {
  int failures = 0;
  QStringList delivered;
  // The counter is shared because the lambda is const and may be copied.
  const auto query = [runs = std::make_shared<int>()](Reader& reader) {
    // The first run fails before it has read a table, so the watch can't know yet which changes
    // concern it. The insert below must wake it all the same.
    if (++*runs == 1) throw std::runtime_error("before anything was read");
    if (reader.number("SELECT count(*) FROM local_files WHERE note = 'bad'")) throw std::runtime_error("bad");
    return reader.text("SELECT note FROM local_files");
  };
  const auto watch = database_->watch(query, [&](const QString& note) { delivered.append(note); },
                                      {.throttle = 0, .failed = [&](std::exception_ptr) { failures++; }});
  ASSERT_TRUE(waitFor([&] { return failures >= 1; }));
  run("INSERT INTO local_files(id, note) VALUES ('a', 'bad')");
  ASSERT_TRUE(waitFor([&] { return failures == 2; }));
  run("UPDATE local_files SET note = 'good'");
  // The exact list also shows that the failed runs delivered nothing.
  ASSERT_TRUE(waitFor([&] { return delivered == QStringList("good"); }));
}

TEST_F(DatabaseTest, LongTextsAreFoundOnceTheDatabaseWasIdle) {
  resultOf(runMigrations(
      database_, {{1, [](Transaction& transaction) {
                     for (const QString& sql : createFullTextSql(
                              {.table = kTalks, .columns = {"title", "words"}, .longTextLater = true}))
                       transaction.run(sql);
                   }}}));
  // 5 + 6 * 5,000 = 30,005 characters, more than the 20,000 up to which a row is indexed at once.
  const QString lions = "lion " + QString("zebra ").repeated(5000);
  run("INSERT INTO talks(id, title, words) VALUES ('short', 'Short', 'lion')");
  run("INSERT INTO talks(id, title, words) VALUES ('long', 'Long', ?)", {lions});
  run("INSERT INTO talks(id, title, words) VALUES ('gone', 'Gone', ?)", {lions});
  // Its note for later stays behind, and the indexing has to cope with a row that is gone.
  run("DELETE FROM talks WHERE id = 'gone'");
  // The long row is already noted, so this must not lead to a second note.
  run("UPDATE talks SET title = 'Renamed' WHERE id = 'long'");
  QStringList found;
  const auto watch = database_->watch(
      [](Reader& reader) {
        return reader.all("SELECT id FROM fts_talks WHERE fts_talks MATCH 'lion' ORDER BY id", {},
                          [](const Row& row) { return row.text(0); });
      },
      [&](const QStringList& ids) { found = ids; });
  // "short" is indexed by its insert, "long" only once the database is idle, and "gone" must not
  // turn up.
  ASSERT_TRUE(waitFor([&] { return found == QStringList({"long", "short"}); }));
  // Late indexing takes the row as it is by then, with the new title.
  EXPECT_EQ(texts("SELECT id FROM fts_talks WHERE fts_talks MATCH 'Renamed'"), QStringList("long"));

  QTest::qWait(500);  // Until it has found that nothing waits any more.
  run("INSERT INTO talks(id, title, words) VALUES ('next', 'Next', ?)", {lions});
  ASSERT_TRUE(waitFor([&] { return found.contains("next"); }));

  resultOf(database_->disconnectAndClear());
  for (const char* file : {"account.db", "account.db-wal"})
    EXPECT_FALSE(readFile(folder_.path(file)).contains("zebra")) << file;
  // The index and its triggers must have outlived the clearing, and the old rows must not be
  // found.
  run("INSERT INTO talks(id, words) VALUES ('new', 'lion')");
  EXPECT_EQ(texts("SELECT id FROM fts_talks WHERE fts_talks MATCH 'lion'"), QStringList("new"));
}

TEST_F(DatabaseTest, WhatIsDeletedIsntLeftInTheFiles) {
  resultOf(runMigrations(database_, {{1, [](Transaction& transaction) {
                                        for (const QString& sql :
                                             createFullTextSql({kTalks, {"title", "words"}}))
                                          transaction.run(sql);
                                      }}}));
  // Looks into the write-ahead log too, since a page may be in either file.
  const auto isInFiles = [&](const QByteArray& text) {
    return readFile(folder_.path("account.db")).contains(text) ||
           readFile(folder_.path("account.db-wal")).contains(text);
  };
  // This row stays throughout and shows that the deleted text was removed without harming its
  // neighbours.
  run("INSERT INTO talks(id, title, words) VALUES ('a', 'kept words', 'short')");
  for (const bool restarts : {false, true}) {
    SCOPED_TRACE(restarts);
    run("INSERT INTO talks(id, title, words) VALUES ('b', 'quiet guest', ?)",
        {QStringLiteral("between you and me jqz ").repeated(5000)});
    // Without this check, a text that never reached the files would pass as removed.
    EXPECT_TRUE(isInFiles("you and me"));
    run("DELETE FROM talks WHERE id = 'b'");
    // The queue holds the inserted values as well, so the text can't vanish before these uploads
    // are completed.
    while (const auto uploaded = resultOf(database_->nextTransaction()))
      resultOf(database_->complete(*uploaded));
    // In the second round the removal has to go on after the file was closed and opened again.
    if (restarts) {
      resultOf(database_->close());
      database_ = open();
    }
    // The full-text index knows where which three letters were.
    for (const char* text : {"you and me", "quiet guest", "jqz"})
      EXPECT_TRUE(waitFor([&] { return !isInFiles(text); })) << text;
    EXPECT_TRUE(isInFiles("kept words"));
  }
}

TEST_F(DatabaseTest, AFileOfAnOlderSchemaGainsWhatIsNew) {
  run("INSERT INTO talks(id, title) VALUES ('a', 'kept')");
  resultOf(database_->close());
  EXPECT_THROW(texts("SELECT 1"), DatabaseError);
  Table talks = kTalks;
  // The new column goes between old ones, so columns that were matched by position would be mixed
  // up.
  talks.columns.insert(1, {"color"});
  // The index needs the new column, which must therefore be added first.
  talks.indexes = {{"color", {"color"}}};
  database_ = open({talks, kLocal});
  run("UPDATE talks SET color = 'red'");
  // In SQL, NULL || 'red' is NULL, so this shows the old value and the new one together.
  EXPECT_EQ(texts("SELECT title || color FROM talks"), QStringList("keptred"));
  EXPECT_EQ(queue().last(), R"({"op":"PATCH","type":"talks","id":"a","data":{"color":"red"}})");
}

TEST_F(DatabaseTest, AFailedMigrationLeavesTheDatabaseAsItWas) {
  const Migration one{1, [](Transaction& transaction) { transaction.run("CREATE TABLE one(a)"); }};
  const Migration two{2, [](Transaction& transaction) { transaction.run("CREATE TABLE two(a)"); }};
  const Migration broken{3, [](Transaction& transaction) { transaction.run("nonsense"); }};
  resultOf(runMigrations(database_, {one}));
  // The first is skipped as done, the second works and the third fails. Table two has to vanish
  // with it, so all that are pending form one transaction.
  EXPECT_THROW(resultOf(runMigrations(database_, {one, two, broken})), DatabaseError);
  EXPECT_EQ(texts("SELECT name FROM sqlite_master WHERE name IN ('one', 'two')"), QStringList("one"));
  // CREATE TABLE two would fail here if the failed attempt had left the table.
  resultOf(runMigrations(database_, {one, two}));
  EXPECT_EQ(texts("SELECT id FROM _migrations ORDER BY id"), QStringList({"1", "2"}));
  // The file has migration 2, which this list doesn't know, and that is refused.
  EXPECT_THROW(resultOf(runMigrations(database_, {one})), DatabaseError);
}

}  // namespace
