// Two computers of one person, whose clocks are hours off, and the back end between them.
#include <gtest/gtest.h>

#include <QTest>
#include <random>

#include "app/migrations/account_migrations.h"
#include "app/repositories/opened_recording.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/recording_repository.h"
#include "app/state/powersync/django_connector.h"
#include "backend/rows/rows_service.h"
#include "backend/testing/any_user.h"
#include "testing/cuttable_wire.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

/// The time of day as the test sets it. All else goes on as it does.
struct SetClock : SystemClock {
  QDateTime now() const override { return QDateTime::fromMSecsSinceEpoch(time, Qt::UTC); }
  void advance(Milliseconds by) { time += by.count(); }

  std::atomic<qint64> time = QDateTime::currentMSecsSinceEpoch();
};

// Shifts the shared time by `ahead`, so advancing that time moves both computers and the back end
// together while each computer keeps its own error.
struct WrongClock : SystemClock {
  explicit WrongClock(const Clock& right) : right(right) {}
  QDateTime now() const override { return right.now().addMSecs(ahead); }

  const Clock& right;
  // In milliseconds, negative when the clock is slow: setClock(-3h) stores -10'800'000.
  std::atomic<qint64> ahead = 0;
};

/// It reaches the back end over a wire of its own.
struct Computer {
  // `wire` is declared before `backend`, so its port exists when the server's address is put
  // together. The server's own port is known only afterwards, which is why the wire is led there
  // in the body.
  Computer(const QString& folder, std::shared_ptr<AccountRows> rows, const Clock& time)
      : file(folder + ".db"), clock(time), backend(folder, 0, [&](BackendContext& context) {
          context.address = QStringLiteral("http://127.0.0.1:%1").arg(wire.port());
          context.tokens = std::make_shared<AnyUser>();
          std::vector<std::unique_ptr<BackendService>> services;
          services.push_back(std::make_unique<RowsService>(context, rows));
          return services;
        }) {
    wire.leadTo(backend.port());
    start();
  }

  // Runs while `clock` still exists. The database was opened with a reference to it, and somebody
  // else may still share the database.
  ~Computer() { resultOf(database->close()); }

  void start() { database = resultOf(openAccountDatabase(file, clock)); }
  /// What it was sending breaks off. A database that is only let go of would stay open for as long as that
  /// takes, also after the test, and ask a clock that is gone.
  void kill() {
    wire.cut();
    resultOf(database->close());
    // Opens the same file again, so edits that were not sent yet are still waiting. Nothing
    // connects before goOnline().
    start();
  }
  void goOnline() {
    // endAlike() calls this also for a computer that is still online, so the old connection is
    // ended before a new one starts.
    resultOf(database->disconnect());
    wire.cut();  // What it was to break soon is forgotten, too.
    wire.mend();
    // This address is the wire's, not the server's, so a cut hits both the API calls and the sync.
    // The callbacks copy it because they outlive this function.
    const QString address = backend.context().address;
    database->connect(std::make_shared<DjangoConnector>(
        std::make_shared<ApiClient>(QUrl(address), []() -> Task<QString> { co_return "ada"; }),
        [address]() -> Task<SyncCredentials> { co_return {address, "ada", "ada", {}}; }, "ada"));
  }
  void setClock(std::chrono::hours ahead) { clock.ahead = Clock::Milliseconds(ahead).count(); }

  QString text(const QString& sql) {
    return resultOf(database->read([sql](Reader& reader) { return reader.text(sql); }));
  }
  bool isSettled() {
    // A computer that is offline is not settled, even with both tables empty.
    return text("SELECT (SELECT count(*) FROM ps_crud) + (SELECT count(*) FROM ps_sent)") == "0" &&
           database->status().state().connected;
  }

  QString file;
  WrongClock clock;
  CuttableWire wire{0};
  BackendServer backend;
  std::shared_ptr<Database> database;
};

/// What can be edited of a recording on its own.
struct Thing {
  const char* name;
  // The rest of a query after `SELECT `. It is also the key in `last`, so no two things may share
  // it.
  const char* column;
  /// As the application does it. Returns what stands there then.
  QString (*edit)(Computer& at, const QString& value);
};
const Thing kThings[] = {
    {"name", "title FROM recordings WHERE id = 'r'",
     [](Computer& at, const QString& value) {
       resultOf(RecordingRepository(at.database).update("r", {.title = value}));
       return value;
     }},
    {"description", "summary FROM recordings WHERE id = 'r'",
     [](Computer& at, const QString& value) {
       resultOf(RecordingRepository(at.database).update("r", {.summary = value}));
       return value;
     }},
    {"folder", "folder_id FROM recordings WHERE id = 'r'",
     [](Computer& at, const QString& value) {
       resultOf(RecordingRepository(at.database).updateFolder("r", value));
       return value;
     }},
    {"project", "orvoproj_file_id FROM recordings WHERE id = 'r'",
     [](Computer& at, const QString& value) {
       resultOf(at.database->write([value](Transaction& transaction) {
         // The row is read and noted before the project file is replaced, so the note is made from
         // the state ahead of the edit.
         noteOpened(transaction,
                    *transaction.first("SELECT * FROM recordings WHERE id = 'r'", {}, RecordingReader()));
         RecordingRepository::updateProjectFileIds(transaction, "r", {.orvoprojFileId = value});
       }));
       return value;
     }},
    {"mix", "audio_key FROM orvos WHERE id = 'o'",
     [](Computer& at, const QString& value) {
       resultOf(at.database->write([value](Transaction& transaction) {
         // SetUp() inserts a single version for this recording, so the first one is the row `o`
         // that `column` reads.
         const auto version = OrvoRepository::getForRecording(transaction, "ada", "r").value(0);
         OrvoRepository::replaceAudio(transaction, version, value);
       }));
       return value;
     }},
    {"trash", "deleted_at IS NOT NULL FROM recordings WHERE id = 'r'",
     [](Computer& at, const QString&) {
       const RecordingRepository recordings(at.database);
       // A toggle: it ignores the value it is given and turns round what this computer shows at
       // the moment. The expected result therefore comes from the return value.
       const bool isDeleted = at.text("SELECT deleted_at IS NOT NULL FROM recordings WHERE id = 'r'") == "1";
       resultOf(isDeleted ? recordings.restore("r") : recordings.softDelete("r"));
       return QString(isDeleted ? "0" : "1");
     }},
};

struct WrongClocks : testing::Test {
  TemporaryFolder folder;
  SetClock time;
  std::shared_ptr<AccountRows> rows = std::make_shared<AccountRows>(folder.path("rows.db"), time);
  // Declared last because they use the folder, the rows and the time, and so are destroyed before
  // them. Each computer has a server of its own, but both servers share `rows`, which is how edits
  // get from one to the other.
  Computer here{folder.path("here"), rows, time}, there{folder.path("there"), rows, time};

  void SetUp() override {
    resultOf(here.database->write([](Transaction& transaction) {
      transaction.run("INSERT INTO recordings(id, owner_id, title) VALUES ('r', 'ada', 'Talk')");
      transaction.run(
          "INSERT INTO orvos(id, recording_id, owner_id, audio_key) VALUES ('o', 'r', 'ada', 'sound')");
    }));
    // With `last` empty, endAlike() would be content as soon as both are settled. This entry makes
    // it wait until the row written on `here` has reached `there`.
    last["audio_key FROM orvos WHERE id = 'o'"] = "sound";
    ASSERT_TRUE(endAlike());
  }
  /// Each edit has a value of its own. `last` is what should stand.
  void edit(const Thing& thing, Computer& at) {
    // The minute puts edits in a clear order by the right time. Numbers count on over all things:
    // the first editAll() writes `name1` and `description2`, the second begins with `name7`.
    time.advance(1min);
    last[thing.column] = thing.edit(at, thing.name + QString::number(++edits));
  }
  void editAll(Computer& at) {
    for (const Thing& thing : kThings) edit(thing, at);
  }
  /// Both go online, tell all that they have, and show the last edit of each thing.
  testing::AssertionResult endAlike() {
    here.goOnline();
    there.goOnline();
    if (!waitFor([&] { return here.isSettled() && there.isSettled(); }))
      return testing::AssertionFailure() << "they don't come to rest";
    for (const auto& [column, value] : last.asKeyValueRange())
      for (Computer* each : {&here, &there}) {
        QString now;
        // Being settled says only that a computer has sent its own edits. Those of the other may
        // still be on their way, so the value is waited for as well.
        if (!waitFor([&] { return (now = each->text("SELECT " + column)) == value; }))
          return testing::AssertionFailure()
                 << (each == &here ? "here " : "there ") << now.toStdString() << " stands, not "
                 << value.toStdString() << " as " << column.toStdString();
      }
    return testing::AssertionSuccess();
  }

  QHash<QString, QString> last;
  int edits = 0;
};

}  // namespace

TEST_F(WrongClocks, WhatWasMadeKnowingAnotherVersionStands) {
  // Hours by which the clock is off for the first edits and for those that follow. With 2h and 0h,
  // an edit at 12:00 is made at 14:00 by its clock and the next, at 12:06, at 12:06. The second
  // must stand although its clock shows less, as it was made knowing the first.
  for (const auto& [before, after] : {std::pair(2h, 0h), {0h, -3h}, {5h, -5h}}) {
    here.setClock(before);
    editAll(here);
    ASSERT_TRUE(endAlike());
    // The follow-up comes first from the other computer, then from the one that made the first
    // edits.
    for (Computer* next : {&there, &here}) {
      next->kill();  // Its clock is set while it has no network.
      next->setClock(after);
      editAll(*next);
      ASSERT_TRUE(endAlike()) << after.count() << " h";
      EXPECT_EQ(next->text("SELECT count(*) FROM recordings"), "1") << "nothing has to be kept beside it";
    }
  }
}

TEST_F(WrongClocks, OfTwoThatDidntKnowEachOtherTheLaterStandsWhicheverArrivesFirst) {
  // `here` edits first and `there` some minutes later, so the edits of `there` should stand in
  // each case. With 2h and -3h its clock shows almost five hours less than that of `here` did.
  for (const auto& [one, other] : {std::pair(2h, -3h), {3h, 2h}, {-2h, -3h}, {-3h, 2h}})
    for (const bool isLaterFirst : {true, false}) {
      here.setClock(one);
      there.setClock(other);
      editAll(here);
      // Gives both the same starting point before they part.
      ASSERT_TRUE(endAlike());
      // Both are cut off before either edits, so neither learns of the other's edits.
      here.kill();
      there.kill();
      time.advance(5min);
      editAll(here);
      time.advance(5min);
      editAll(there);
      Computer& first = isLaterFirst ? there : here;
      // Only this one is online until it has sent everything, which settles whose edits reach the
      // shared rows first.
      first.goOnline();
      ASSERT_TRUE(waitFor([&] { return first.isSettled(); }));
      ASSERT_TRUE(endAlike()) << one.count() << " h, " << other.count() << " h, " << isLaterFirst;
    }
}

TEST_F(WrongClocks, TheLastEditEndsOnBothThroughCutWiresAndKills) {
  here.setClock(2h);
  there.setClock(-3h);
  ASSERT_TRUE(endAlike());
  // The fixed seed repeats the same choices in each run, though what gets over the wire in time
  // can differ.
  std::mt19937 random(1);
  for (int round = 0; round < 30; round++) {
    for (int step = 0; step < 12; step++) {
      Computer& computer = random() % 2 ? here : there;
      time.advance(std::chrono::minutes(1 + random() % 60));
      // Five of the eight numbers disturb or reconnect a computer, one each; the other three make
      // an edit.
      switch (random() % 8) {
        case 0:
          computer.wire.cut();
          break;
        case 1:
          // The break comes after a random amount, so it can fall in the middle of an exchange.
          // The next case does the same for the other direction.
          computer.wire.cutAfterSending(random() % 3000);
          break;
        case 2:
          computer.wire.cutAfterReceiving(random() % 3000);
          break;
        case 3:
          computer.kill();
          break;
        case 4:
          computer.goOnline();
          break;
        default:
          edit(kThings[random() % std::size(kThings)], computer);
      }
      QTest::qWait(int(random() % 10));  // Something of it goes over the wire.
    }
    // Reconnecting both also clears cuts that were still to come, so each round starts from a
    // common state with whole wires.
    ASSERT_TRUE(endAlike()) << "round " << round;
  }
}
