/*
 * Tests syncing from end to end: real databases in a temporary folder talk over HTTP to a real
 * back end in the same process. Clients differ by their file's name and share one account, so what
 * one writes must show up in another. The back end's rows stay in the folder when it is stopped,
 * and a new one on the same port carries on with them. As everything happens in the background,
 * the tests poll for a result instead of expecting it at once.
 */
#include <gtest/gtest.h>

#include <QTest>

#include "backend/rows/rows_service.h"
#include "backend/testing/any_user.h"
#include "core/http/http_client.h"
#include "sync/database.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

const Schema kSchema = {{"folders", TableKind::Synced, {{"owner_id"}, {"title"}, {"updated_at"}}, {}},
                        {"analytics_events", TableKind::InsertOnly, {{"name"}}, {}}};

/// Writes to the back end as the application does, row by row.
struct Connector : SyncConnector {
  // `http` is declared before `address` and so is made first, while the parameter still holds its
  // text. With the two members swapped, it would be made from a string that was moved away.
  explicit Connector(QString address) : http(QUrl(address)), address(std::move(address)) {}
  Task<SyncCredentials> fetchCredentials() override {
    co_return {address, tokens.first(), "ada", std::nullopt};
  }
  // The next fetch then gives the token after it. The list must keep at least one, since first()
  // needs an element.
  void tokenRefused(const QString& token) override { tokens.removeOne(token); }
  Task<> uploadData(Database& database, Cancellation cancellation) override {
    const auto transaction = co_await database.nextTransaction();
    for (const QueuedWrite& write : transaction->writes) {
      Json data = {{"id", write.id}};
      data.update(write.values);
      const HttpResponse answer =
          co_await http.send({.method = write.kind == WriteKind::Put ? "PUT" : "PATCH",
                              .address = "/api/upload_data/",
                              .headers = {{"Authorization", "Bearer ada"}},
                              .body = toJsonText({{"table", write.table}, {"data", data}}),
                              .cancellation = cancellation});
      // A row that is gone is no reason to try again.
      if (!answer.isSuccess() && answer.status != 404) throw HttpFailure(HttpFailure::Status, "refused");
    }
    // Reached only when each write was accepted or its row was gone. An exception before this
    // leaves the transaction queued, and all of its writes are sent again.
    co_await database.complete(*transaction);
  }
  HttpClient http;
  QString address;
  QStringList tokens = {"ada"};
};

class SyncTest : public testing::Test {
 protected:
  // Port 0 has the system choose a free one. A restart passes the earlier port instead, because
  // the connectors keep the address they were made with.
  std::unique_ptr<BackendServer> serve(int port = 0) {
    return std::make_unique<BackendServer>(folder_.path("server"), port, [](BackendContext& context) {
      context.tokens = std::make_shared<AnyUser>();
      std::vector<std::unique_ptr<BackendService>> services;
      services.push_back(std::make_unique<RowsService>(
          context, std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"))));
      return services;
    });
  }
  std::shared_ptr<Database> client(const QString& name) {
    const auto database = resultOf(Database::open(folder_.path(name), kSchema));
    database->connect(std::make_shared<Connector>(server_->context().address));
    return database;
  }
  static void run(const std::shared_ptr<Database>& database, const QString& sql) {
    resultOf(database->execute(sql));
  }
  // Compares all titles in the order of the ids, joined by commas: rows a and b give "One,New". On
  // failure it reports what was there last.
  static testing::AssertionResult shows(const std::shared_ptr<Database>& database, const QString& title) {
    QString now;
    const bool isThere = waitFor(
        [&] {
          now = resultOf(database->read([](Reader& reader) {
            return reader.text("SELECT group_concat(title) FROM (SELECT title FROM folders ORDER BY id)");
          }));
          return now == title;
        },
        8000);
    return isThere ? testing::AssertionSuccess() : testing::AssertionFailure() << now.toStdString();
  }

  // Declared before the server, which keeps its files in it. Members are destroyed in reverse
  // order, so the server goes first.
  TemporaryFolder folder_;
  std::unique_ptr<BackendServer> server_ = serve();
};

}  // namespace

TEST_F(SyncTest, WhatOneClientWritesTheOtherSeesAlsoAfterTheBackEndWasAway) {
  const auto here = client("here.db"), there = client("there.db");
  // Once this client has had its first sync, the row below can only reach it as news.
  ASSERT_TRUE(waitFor([&] { return there->status().state().hasSynced; }));
  run(here, "INSERT INTO folders(id, owner_id, title) VALUES ('f', 'ada', 'One')");
  EXPECT_TRUE(shows(there, "One"));
  run(there, "UPDATE folders SET title = 'Two', updated_at = later_than(updated_at)");
  EXPECT_TRUE(shows(here, "Two"));
  // A write whose answer is lost with the back end would be sent again, after the next one.
  ASSERT_TRUE(waitFor([&] { return !resultOf(there->nextTransaction()); }));

  const int port = server_->port();
  server_.reset();
  // Makes sure that the loss was noticed, so that what follows tests a reconnection.
  ASSERT_TRUE(waitFor([&] { return !there->status().state().connected; }));
  // Nobody answers now: the write stays in the queue until send() gets it through to the new
  // server.
  run(here, "UPDATE folders SET title = 'Three', updated_at = later_than(updated_at)");
  server_ = serve(port);
  EXPECT_TRUE(shows(there, "Three"));
  EXPECT_TRUE(there->status().state().connected);

  resultOf(there->disconnect());
  EXPECT_FALSE(there->status().state().connected);
  run(here, "UPDATE folders SET title = 'Four', updated_at = later_than(updated_at)");
  // Gives a wrong delivery time to arrive. Without it the next check would pass at its first look.
  QTest::qWait(50);
  EXPECT_TRUE(shows(there, "Three"));
  resultOf(here->close());
}

TEST_F(SyncTest, ABackEndThatLostWhatItHeldGetsItBack) {
  const QString rows = folder_.path("server/rows.db"), backup = folder_.path("backup.db");
  const auto here = client("here.db");
  const auto write = [&](const QString& sql) {
    run(here, sql);
    // Waits until nothing is queued and nothing uploaded is still unsettled. Only then is it
    // certain that the back end had the write before it is set back.
    ASSERT_TRUE(waitFor([&] {
      return resultOf(here->read([](Reader& reader) {
        return !reader.number("SELECT (SELECT count(*) FROM ps_crud) + (SELECT count(*) FROM ps_sent)");
      }));
    }));
  };
  // The change is made while no server runs, as it copies or replaces the file of its database.
  const auto restart = [&](const std::function<void()>& change) {
    const int port = server_->port();
    server_.reset();
    change();
    server_ = serve(port);
  };
  write("INSERT INTO folders(id, owner_id, title, updated_at) VALUES ('a', 'ada', 'One', '2020-01-01')");
  write("INSERT INTO folders(id, owner_id, title, updated_at) VALUES ('b', 'ada', 'Old', '2020-01-01')");
  // The backup holds a as 'One' and b as 'Old'. The two writes after it are what the back end will
  // lose.
  restart([&] { ASSERT_TRUE(QFile::copy(rows, backup)); });
  write("UPDATE folders SET title = 'New', updated_at = '2020-01-02' WHERE id = 'b'");
  write("INSERT INTO folders(id, owner_id, title) VALUES ('c', 'ada', 'Three')");

  // Back to the backup: 'New' and 'Three' now exist only in here.db. A client that starts empty
  // can see them only if that one has handed them back.
  restart([&] { ASSERT_TRUE(QFile::remove(rows) && QFile::copy(backup, rows)); });
  EXPECT_TRUE(shows(client("second.db"), "One,New,Three"));
  // This time nothing is left at the back end, so even 'One' has to come from a client. The edit
  // of c is made at the same time and must win over the 'Three' that others still hold.
  restart([&] { ASSERT_TRUE(QFile::remove(rows)); });
  run(here, "UPDATE folders SET title = 'Four', updated_at = later_than(updated_at) WHERE id = 'c'");
  EXPECT_TRUE(shows(client("third.db"), "One,New,Four"));
  EXPECT_TRUE(shows(here, "One,New,Four"));
}

TEST_F(SyncTest, ARefusedTokenIsAskedForAnewAndAConnectionReplacesTheOneBefore) {
  const auto database = client("here.db");
  const auto connector = std::make_shared<Connector>(server_->context().address);
  connector->tokens = {"old", "ada"};
  database->connect(connector);
  // The list shrinks to one only through tokenRefused(), so this shows that "old" was turned down
  // and "ada" then worked.
  EXPECT_TRUE(waitFor([&] { return database->status().state().connected && connector->tokens.size() == 1; }));
  database->connect(std::make_shared<Connector>(server_->context().address));
  resultOf(database->close());
  EXPECT_FALSE(database->status().state().connected);
}

TEST_F(SyncTest, AQueueThatCantBeReadHoldsTheUploadUpOnlyForAMoment) {
  const auto there = client("there.db");
  const auto here = resultOf(Database::open(folder_.path("here.db"), kSchema));
  // Done before connecting, so that the session's first look at the queue fails. send() then
  // pauses for a second and looks again, by which time the table is back.
  run(here, "ALTER TABLE ps_crud RENAME TO away");
  here->connect(std::make_shared<Connector>(server_->context().address));
  QTest::qWait(100);
  run(here, "ALTER TABLE away RENAME TO ps_crud");
  run(here, "INSERT INTO folders(id, owner_id, title) VALUES ('f', 'ada', 'One')");
  EXPECT_TRUE(shows(there, "One"));
  resultOf(here->disconnect());
}

TEST_F(SyncTest, ManyUsageEventsLeaveTheBackEndFreeToAnswer) {
  const auto database = client("here.db");
  ASSERT_TRUE(waitFor([&] { return database->status().state().hasSynced; }));
  const auto isUploaded = [&] { return !resultOf(database->nextTransaction()); };
  for (int i = 0; i < 80; i++) {  // more than it has threads
    // Each event is a transaction and an upload of its own. If every one broke off a question that
    // the back end may hold for 25 seconds, the abandoned ones would pile up and an upload would
    // miss its 8 seconds.
    run(database, QString("INSERT INTO analytics_events(id, name) VALUES ('e%1', 'opened')").arg(i));
    ASSERT_TRUE(waitFor(isUploaded, 8000)) << i;
  }
  resultOf(database->close());
}

TEST_F(SyncTest, CredentialsThatNeverComeHoldNoDisconnectUp) {
  struct Locked : Connector {
    using Connector::Connector;
    // Stays suspended until `unlocked` is set, which happens only after the database was closed.
    Task<SyncCredentials> fetchCredentials() override { co_return co_await unlocked; }
    SharedResult<SyncCredentials> unlocked;
  };
  const auto database = resultOf(Database::open(folder_.path("here.db"), kSchema));
  const auto connector = std::make_shared<Locked>(server_->context().address);
  database->connect(connector);
  resultOf(database->close());
  // Lets the suspended fetch finish after its session has gone. It still holds the connector, so
  // `unlocked` is there for it.
  connector->unlocked.set();
  EXPECT_FALSE(database->status().state().connected);
}
