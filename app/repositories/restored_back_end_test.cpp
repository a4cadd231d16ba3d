// Two computers of one person, whose clocks are hours off, and a back end that writes, too, is started anew,
// restored from backups or loses everything between their edits.
#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>
#include <random>

#include "app/migrations/account_migrations.h"
#include "app/models/schema.h"
#include "app/repositories/assignments.h"
#include "app/repositories/opened_recording.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/recording_repository.h"
#include "backend/rows/account_rows.h"
#include "core/files/files.h"
#include "core/sqlite/in_transaction.h"
#include "sync/row_clock.h"
#include "sync/row_store.h"
#include "sync/schema_sql.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {

const QString kAccount = QStringLiteral("ada");
const QString kTranscript = QStringLiteral("SELECT transcript_text FROM recordings WHERE id = 'r'");

/// Makes the database that was dumped as SQL.
void restoreDump(const char* dump, const QString& file) {
  // The connection is closed at the end of this function, before anything else opens the file. A
  // failed ASSERT leaves only this function, not the test that called it.
  const Connection connection(file, Connection::Role::Writer);
  const QByteArray sql = readFile(dump);
  ASSERT_EQ(sqlite3_exec(connection.handle(), sql.constData(), nullptr, nullptr, nullptr), SQLITE_OK);
}

// A store in a file, and the `AccountRows` that work on it. What happens to the back end is played
// by closing the rows, changing the files and opening them again. The object in `rows` is replaced
// by that, so callers take `*backEnd.rows` anew for each call and keep no reference to it.
class BackEnd {
 public:
  explicit BackEnd(const Clock& clock) : clock_(clock) { start(); }
  /// With the store of an earlier version.
  BackEnd(const Clock& clock, const char* dump) : clock_(clock) {
    // The dump has to be in the file before `start`, so that the rows open an existing store
    // instead of making a new one.
    restoreDump(dump, file_);
    start();
  }

  void backUp() {
    // VACUUM INTO refuses a target that already has content, so the previous backup goes first.
    QFile::remove(backup_);
    // Copies through SQLite, over a second connection while the rows stay open. This takes in what
    // is still in the write-ahead log, which a copy of the file alone would miss.
    Connection(file_, Connection::Role::Writer).run("VACUUM INTO ?", {backup_});
  }
  void restart() {
    rows.reset();
    start();
  }
  void lose() {
    rows.reset();
    // The files beside the database go with it: a log left behind belongs to the old database, not
    // to the new one. The rows were closed before, so nothing holds the files any more.
    for (const char* suffix : {"", "-wal", "-shm"}) QFile::remove(file_ + suffix);
    start();
  }
  void restore() {
    rows.reset();
    for (const char* suffix : {"", "-wal", "-shm"}) QFile::remove(file_ + suffix);
    // `QFile::copy` doesn't overwrite, so it depends on the removal above. It also needs an
    // earlier `backUp`.
    QFile::copy(backup_, file_);
    start();
  }

  std::optional<AccountRows> rows;

 private:
  void start() { rows.emplace(file_, clock_); }

  const Clock& clock_;
  const QTemporaryDir folder_{"/dev/shm/restored"};  // Thousands of writes would wait for a disk.
  // Both paths are made from `folder_`, which therefore has to be declared first.
  const QString file_ = folder_.filePath("rows.db"), backup_ = folder_.filePath("backup.db");
};

// Follows the right clock at a fixed distance, and a negative one means that it is slow. At 12:00,
// 2h ahead gives 14:00 and -3h gives 09:00. It keeps a reference, so advancing the test's clock
// moves this one too.
struct WrongClock : TestClock {
  WrongClock(const Clock& right, std::chrono::seconds ahead) : right(right), ahead(ahead) {}
  QDateTime now() const override { return right.now().addSecs(ahead.count()); }

  const Clock& right;
  const std::chrono::seconds ahead;
};

// One client with a database of its own, without network or threads. `write` makes a change as the
// app does and leaves it in `ps_crud`, `upload` hands the queue to the back end, and `listen`
// takes in its answers. Tests call these one by one to break off between them, or `sync` for all
// of it.
class Computer {
 public:
  Computer(const Clock& right, std::chrono::seconds ahead)
      : time_(right, ahead), connection_(":memory:", Connection::Role::Writer) {
    // Just the tables that the test edits or that opening a project needs. The same `schema_` is
    // handed on later, when uploads are completed and answers applied.
    for (const Table& table : accountSchema())
      if (QStringList({"recordings", "orvos", "user_settings", "opened_projects"}).contains(table.name))
        schema_ << table;
    for (const QString& sql : ownTablesSql() + laterTablesSql()) connection_.run(sql);
    for (const Table& table : schema_)
      for (const QString& sql : storageSql(table) + viewSql(table)) connection_.run(sql);
    rowClock_.serve(connection_);
  }
  /// With an account's database.
  Computer(const Clock& right, const QString& file)
      : time_(right, 0s), connection_(file, Connection::Role::Writer) {
    schema_ = accountSchema();
    rowClock_.serve(connection_);
  }

  // Raises the number in `ps_tx` within the same transaction as the change, so that what it queues
  // can be told from other changes. `upload` sends and completes the queue by these numbers.
  void write(const std::function<void(Transaction&)>& change) {
    inTransaction(connection_, [&] {
      connection_.run("UPDATE ps_tx SET number = number + 1");
      Transaction transaction(connection_);
      change(transaction);
    });
  }
  /// Sends what waits.
  void upload(AccountRows& rows) {
    // Goes through the waiting transactions from the oldest on. The minimum of an empty queue is
    // NULL, which reads as 0 and ends the loop, so this relies on no transaction having the number
    // 0.
    while (const qint64 number = connection_.number("SELECT min(tx_id) FROM ps_crud")) {
      // The order of the ids is the order of the edits, which has to be kept when one transaction
      // changes the same row twice.
      Reader(connection_)
          .each("SELECT data FROM ps_crud WHERE tx_id = ? ORDER BY id", {number}, [&](const Row& row) {
            const Json write = parseJson(row.rawText(0).toByteArray());
            const RowKey key{requiredString(write, "type"), requiredString(write, "id")};
            try {
              if (write["op"] == "DELETE")
                rows.remove(kAccount, key);
              else
                (rows.*(write["op"] == "PUT" ? &AccountRows::put : &AccountRows::patch))(kAccount, key,
                                                                                         write["data"]);
            } catch (const RowRefused&) {  // It is gone already.
            }
          });
      // Comes after the back end has been handed all entries of this transaction. It has to take
      // them off the queue, or the loop above would find the same number again.
      inTransaction(connection_, [&] {
        Transaction transaction(connection_);
        completeUpload(transaction, schema_, number);
      });
    }
  }
  /// Takes in all that the back end tells.
  void listen(AccountRows& rows) {
    // Asks until `applyAnswer` says that there is no more. The question is read from the database
    // in each round, so it builds on what the previous answer has stored.
    for (bool more = true; more;) {
      Reader reader(connection_);
      const SyncQuestion question = nextQuestion(reader);
      const SyncAnswer answer = rows.answer(kAccount, question.request, [] { return true; });
      inTransaction(connection_, [&] {
        Transaction transaction(connection_);
        more = applyAnswer(transaction, schema_, question, answer);
        // Hands the row clock this computer's time beside that of the back end, in the transaction
        // that stores the answer. The two differ by the error of this computer's clock.
        rowClock_.learn(transaction, time_.now(), rows.now());
      });
    }
  }
  // Taking in an answer may itself leave something to upload, so this repeats until the queue is
  // empty after listening.
  void sync(AccountRows& rows) {
    do {
      upload(rows);
      listen(rows);
    } while (connection_.number("SELECT count(*) FROM ps_crud"));
  }

  QString text(const QString& sql) { return connection_.text(sql); }
  // Gives the synced tables as one flat list, ordered by id, so that two computers can be compared
  // with a single check. Tables that aren't synced may differ and are left out.
  QStringList everything() {
    QStringList rows;
    for (const Table& table : schema_)
      if (table.kind == TableKind::Synced)
        Reader(connection_).each("SELECT * FROM " + table.name + " ORDER BY id", {}, [&](const Row& row) {
          for (const Column& column : table.columns) rows << row.text(column.name.toUtf8().constData());
        });
    return rows;
  }

 private:
  Schema schema_;
  WrongClock time_;
  RowClock rowClock_{time_};
  Connection connection_;
};

/// What can be edited on its own.
struct Thing {
  // What follows SELECT, with its FROM and WHERE. The test also uses it as the key under which it
  // remembers the last value.
  const char* column;
  void (*edit)(Transaction& transaction, const QString& value);
};
// The name of the column is a template argument, so that each instance is a plain function that
// fits into `Thing::edit`. A string literal can't be such an argument, which is why the names
// below are arrays.
template <const auto& column>
void setColumn(Transaction& transaction, const QString& value) {
  const auto row = Assignments().set(column, value);
  transaction.run(row.sql("recordings"), row.values("r"));
}
constexpr char kTitle[] = "title", kFolder[] = "folder_id", kTrash[] = "deleted_at";
// The same text as in the fourth entry of `kThings`, by which the test recognizes edits of the
// project.
const QString kProject = QStringLiteral("orvoproj_file_id FROM recordings WHERE id = 'r'");
const Thing kThings[] = {
    {"title FROM recordings WHERE id = 'r'", setColumn<kTitle>},
    {"folder_id FROM recordings WHERE id = 'r'", setColumn<kFolder>},
    {"deleted_at FROM recordings WHERE id = 'r'", setColumn<kTrash>},
    {"orvoproj_file_id FROM recordings WHERE id = 'r'",
     [](Transaction& transaction, const QString& value) {
       // Notes the state of the recording that the edit starts from, before the project's file
       // changes. It has to come first, as afterwards the row already names the new file.
       noteOpened(transaction,
                  *transaction.first("SELECT * FROM recordings WHERE id = 'r'", {}, RecordingReader()));
       RecordingRepository::updateProjectFileIds(transaction, "r", {.orvoprojFileId = value});
     }},
    {"audio_key FROM orvos",
     [](Transaction& transaction, const QString& value) {
       // Reads the present version in the same transaction, so the audio key that `replaceAudio`
       // compares is the stored one and the edit isn't refused.
       const auto version = OrvoRepository::getForRecording(transaction, kAccount, "r").value(0);
       OrvoRepository::replaceAudio(transaction, version, value);
     }},
    {"value FROM user_settings", [](Transaction& transaction, const QString& value) {
       const auto answer = Assignments().set("value", value);
       transaction.run(answer.sql("user_settings"), answer.values("s"));
     }}};

}  // namespace

// Plays 20 random steps for each seed, lets both computers sync, and compares them with what the
// test has noted itself. The true order of the edits counts, though one clock is two hours ahead
// and the other three hours behind.
TEST(RestoredBackEnd, TheLastEditOfEachThingEndsOnBothComputers) {
  // The environment variable ORDERS sets how many seeds are tried. Unset, zero or not a number
  // gives 100.
  const int orders = qEnvironmentVariableIntValue("ORDERS") ?: 100;
  for (int seed = 0; seed < orders; seed++) {
    // The same seed gives the same steps, so a failure can be repeated from the seed in its
    // message.
    std::mt19937 random(seed);
    TestClock time;
    BackEnd backEnd(time);
    Computer computers[] = {{time, 2h}, {time, -3h}};
    // Lets a restore be the very first step. This backup is older than the rows made below, so
    // going back to it takes even those from the back end.
    backEnd.backUp();
    const QString start = TimeFormatUtils::toStored(time.now());
    const Json made = {{"owner_id", kAccount}, {"title", "Talk"}, {"last_modified", start}};
    for (const char* id : {"r", "deleted"}) backEnd.rows->make(kAccount, {"recordings", id}, made);
    backEnd.rows->make(kAccount, {"orvos", "o"}, {{"recording_id", "r"}, {"last_modified", start}});
    backEnd.rows->make(kAccount, {"user_settings", "s"}, {{"updated_at", start}});
    // Both computers begin with the same rows and an empty queue.
    for (Computer& computer : computers) computer.sync(*backEnd.rows);

    QHash<QString, QString> last;
    QMap<QString, QSet<QString>> projects;  // Each with those that it was made of.
    bool isWhole = true;                    // The back end lost nothing.
    int heard = 0;                          // Of what the back end wrote.
    bool isDeleted = false;
    QStringList steps;
    for (int step = 0; step < 20; step++) {
      // Gives the steps different true times that are far closer than the clocks. If A edits at
      // 12:01 it reads 14:01, and B a minute later reads 09:02: by the bare clocks the older edit
      // would win.
      time.advance(1min);
      const int which = random() % 2;
      const QString name = which ? "B" : "A";
      Computer& computer = computers[which];
      // The five numbers without a case of their own, 11 to 15, are edits. A loss and a deletion
      // take a second draw of one in four, so each comes up once in 64 steps.
      switch (random() % 16) {
        case 0:
          steps << "backup";
          backEnd.backUp();
          break;
        case 1:
          steps << "restore";
          backEnd.restore();
          isWhole = false;
          break;
        case 2:
          steps << "restart";
          backEnd.restart();
          break;
        case 3:
          if (random() % 4) break;
          steps << "loss";
          backEnd.lose();
          isWhole = false;
          break;
        case 4:
          steps << "transcript " + QString::number(step);
          // The back end writes this one itself. The text is the number of the step, so a later
          // transcript is also a greater number.
          backEnd.rows->update(kAccount, {"recordings", "r"},
                               {{"status", "600"}, {"transcript_text", QString::number(step)}});
          break;
        case 5:
          if (random() % 4) break;
          steps << name + " deletes";
          computer.write([](Transaction& transaction) {
            transaction.run("DELETE FROM recordings WHERE id = 'deleted'");
          });
          isDeleted = true;
          break;
        case 6:
          steps << name + " renames what may be deleted";
          // The row may be gone here, so that nothing is changed, or just on the other computer,
          // whose deletion has to win over this edit.
          computer.write([&](Transaction& transaction) {
            const auto row = Assignments().set("title", QString::number(step));
            transaction.run(row.sql("recordings"), row.values("deleted"));
          });
          break;
        case 7:  // The network goes before the back end can tell more.
          steps << name + " uploads";
          computer.upload(*backEnd.rows);
          break;
        case 8:
        case 9:
        case 10:
          steps << name + " syncs";
          computer.sync(*backEnd.rows);
          // Notes the newest transcript that a computer has taken in. One that the back end lost
          // before either heard of it can't come back, so it isn't asked for below.
          heard = std::max(heard, computer.text(kTranscript).toInt());
          break;
        default:
          // Half of the draws take entry 3, the project, directly. With its share of the other
          // half it gets 7 of 12 edits.
          const Thing& thing = kThings[random() % 2 ? 3 : random() % std::size(kThings)];  // Mostly edits.
          const QString value = QString::number(step);
          steps << name + " " + thing.column + " = " + value;
          if (thing.column == kProject) {
            // Has to be read before the edit. The new project replaces the one this computer knows
            // and all that one was made of. If A makes 4 and B syncs and makes 7, then 4 is among
            // the former ones of 7. Without that sync it isn't, and both have to survive.
            const QString before = computer.text("SELECT " + kProject);
            projects[value] = QSet(projects.value(before)) << before;
          }
          computer.write([&](Transaction& transaction) { thing.edit(transaction, value); });
          last[thing.column] = value;
      }
    }
    // In the first round A syncs before B has sent its edits, so A hears of them in the second.
    for (int round = 0; round < 2; round++)
      for (Computer& computer : computers) computer.sync(*backEnd.rows);
    // Of edits that don't know each other none is lost.
    QStringList found = projects.keys();
    // Drops the projects that a later one was made from, so that the ones nobody built on remain.
    for (const QSet<QString>& former : projects)
      found.removeIf([&](const QString& project) { return former.contains(project); });
    const std::string order = "seed " + std::to_string(seed) + ": " + steps.join(", ").toStdString();
    for (Computer& computer : computers) {
      for (const auto& [column, value] : last.asKeyValueRange())
        ASSERT_EQ(computer.text("SELECT " + column), value)
            << (&computer == computers ? "A" : "B") << " " << column.toStdString() << ", " << order;
      // A transcript that a computer once had must not give way to an older one, even if the back
      // end has lost it.
      ASSERT_GE(computer.text(kTranscript).toInt(), heard) << order;
      // Counts by id, because edits that didn't know each other may have left further recordings.
      // A deletion has to hold on both sides, whatever was renamed or restored since.
      ASSERT_EQ(computer.text("SELECT count(*) FROM recordings WHERE id IN ('r', 'deleted')"),
                isDeleted ? "1" : "2")
          << order;
      // Looks at all recordings, not just "r", since a project that lost against another lives on
      // in a different row. Both lists are sorted as text, with "10" before "9". After a restore
      // or a loss this isn't checked.
      if (isWhole)
        ASSERT_EQ(computer.text("SELECT group_concat(orvoproj_file_id) FROM (SELECT orvoproj_file_id FROM "
                                "recordings WHERE orvoproj_file_id IS NOT NULL ORDER BY 1)"),
                  found.join(','))
            << order;
    }
    ASSERT_EQ(computers[0].everything(), computers[1].everything()) << order;
  }
}

// Both were written by the version before edits had times of their own: the account's database with a title
// that was uploaded but not told of any more, and with a mix and a folder in its queue; the back end's store
// with a newer mix, and an edit.
TEST(RestoredBackEnd, WhatAnEarlierVersionWroteIsReadRightly) {
  const TemporaryFolder folder;
  TestClock time;
  BackEnd backEnd(time, ":/earlier_version/rows.sql");
  const QString file = folder.path("account.db");
  restoreDump(":/earlier_version/account.sql", file);
  // Opens the account's database once in the app's own way, which brings the file to the current
  // layout, and closes it before the computer opens it for itself.
  resultOf(resultOf(openAccountDatabase(file))->close());
  Computer computer(time, file);
  // The first round reads the earlier store. In the second the back end has lost everything, so
  // the same values have to come from the computer.
  for (const bool isLost : {false, true}) {
    if (isLost) backEnd.lose();
    computer.sync(*backEnd.rows);
    EXPECT_EQ(computer.text("SELECT audio_key FROM orvos"), "newer mix") << isLost;
    EXPECT_EQ(computer.text(
                  "SELECT title || ' ' || folder_id || ' ' || orvoproj_file_id || ' ' || status || ' ' || "
                  "transcript_text FROM recordings"),
              "Harbour f edit 600 Hello.")
        << isLost;
  }
}
