/*
 * Runs the connector and its API client against a scripted server, a test clock and an account
 * database. A test queues writes by changing rows, uploads them, and looks at the requests, the
 * reports and what is left in ps_crud. Calls expected to pause are started without `upload()`,
 * because the test has to move the clock or the network status before they can end.
 */
#include "app/state/powersync/django_connector.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "core/reports/crash_reporter.h"
#include "core/waiting/wait.h"
#include "testing/http_script.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {
struct KeptReports : CrashReporter {
  QStringList messages;
  bool isEnabled() const override { return true; }
  void send(const CrashEvent& event) override { messages << event.message; }
  void send(const SpanRecord&) override {}
};
const char* kRows = "/api/upload_data/";
}  // namespace

struct Connector : testing::Test {
  HttpScript server;
  TestClock clock;
  AccountDatabase account;
  std::shared_ptr<KeptReports> reports = std::make_shared<KeptReports>();
  QString subject = "me";
  // Becomes `subject` whenever the API client asks for a token. A value other than "me" thus
  // changes the user in the middle of an upload, after the first check and before the second.
  QString subjectAfterRequest = "me";
  std::shared_ptr<ApiClient> api = std::make_shared<ApiClient>(
      server.url(),
      [this]() -> Task<QString> {
        subject = subjectAfterRequest;
        co_return "token";
      },
      clock);
  // Reads `subject` anew at each call, so a test can change the user at any time.
  DjangoConnector connector{api, [this]() -> Task<SyncCredentials> { co_return {"", "token", subject, {}}; },
                            "me", clock};

  void SetUp() override {
    CrashReporter::install(reports);
    // Every kind of write succeeds unless a test scripts another answer.
    for (const char* method : {"PUT ", "PATCH ", "DELETE "}) server.on(QByteArray(method) + kRows, {});
  }
  void TearDown() override { CrashReporter::install({}); }
  void upload() { resultOf(connector.uploadData(*account.database(), {})); }
  QString waiting() { return account.row("SELECT count(*) FROM ps_crud"); }
};

TEST_F(Connector, ARefusedWriteIsReportedAndTheOthersGoThrough) {
  // One local transaction queues all three writes together, so a single upload sends them all.
  resultOf(account.database()->write([](Transaction& transaction) {
    transaction.run("INSERT INTO folders(id, owner_id, title) VALUES ('f', 'me', 'One')");
    transaction.run("UPDATE folders SET title = 'Two' WHERE id = 'f'");
    transaction.run("DELETE FROM folders WHERE id = 'f'");
  }));
  server.on("PATCH /api/upload_data/", {.status = 422});
  // Counts as success for a deletion, which is why only the PATCH is reported below.
  server.on("DELETE /api/upload_data/", {.status = 404});
  upload();
  ASSERT_EQ(server.requests().size(), 3);
  EXPECT_EQ(server.requests()[1].body, R"({"table":"folders","data":{"id":"f","title":"Two"}})");
  EXPECT_EQ(server.requests()[2].body, R"({"table":"folders","data":{"id":"f"}})");
  EXPECT_EQ(server.requests()[0].headers["authorization"], "Bearer token");
  EXPECT_EQ(reports->messages,
            QStringList({"PowerSync dropped permanently-rejected upload op (table=folders, id=f, "
                         "op=PATCH, status=422)"}));
  // The dropped write has left the queue as well, or it would block the ones after it.
  EXPECT_EQ(waiting(), "0");
}

TEST_F(Connector, AnOverloadedBackEndIsLeftAloneForLongerAndLonger) {
  account.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'me')");
  server.on("PUT /api/upload_data/", {.status = 429});
  // The first failure throws without a pause, so the clock needn't move here.
  EXPECT_THROW(upload(), ApiException);
  // The failure above was the first; these are the second and third, with pauses of 2 s and 4 s.
  for (const std::chrono::seconds pause : {2s, 4s}) {
    auto uploading = connector.uploadData(*account.database(), {});
    ASSERT_TRUE(clock.comesToWait(pause));
    EXPECT_FALSE(uploading.isReady());
    clock.advance(pause);
    EXPECT_THROW(resultOf(std::move(uploading)), ApiException);
  }
  EXPECT_EQ(waiting(), "1");
  server.on("PUT /api/upload_data/", {});
  upload();
  EXPECT_EQ(waiting(), "0");
}

TEST_F(Connector, NoWaitOutlastsTheReturnOfTheNetwork) {
  account.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'me')");
  server.on("PUT /api/upload_data/", {.status = 503});
  EXPECT_THROW(upload(), ApiException);
  SyncStatusHolder& status = account.database()->status();
  // The second round shows the reset: had the back-off gone on, its pause would be 4 s instead of
  // 2 s.
  for (int times = 0; times < 2; times++) {
    auto uploading = connector.uploadData(*account.database(), {});
    ASSERT_TRUE(clock.comesToWait(2s));
    // Losing the network doesn't end the pause, only its return does.
    status.update([](SyncStatus& next) { next.connected = false; });
    EXPECT_FALSE(uploading.isReady());
    status.update([](SyncStatus& next) { next.connected = true; });
    // The test clock stands still, so nothing but the reconnection can have ended the pause.
    EXPECT_THROW(resultOf(std::move(uploading), 5'000), ApiException);
    EXPECT_THROW(upload(), ApiException) << "and the next one is the first";
  }
  CancellationSource end;
  auto uploading = connector.uploadData(*account.database(), end.token());
  ASSERT_TRUE(clock.comesToWait(2s));
  end.cancel();
  // The caller's cancellation wins over the 503 that led to the pause.
  EXPECT_THROW(resultOf(std::move(uploading)), Cancelled);
}

TEST_F(Connector, AServerThatFallsSilentEndsTheCall) {
  server.on("POST /api/provision-account/", {.delay = -1});
  SharedResult<> outcome;
  passOn(api->provisionAccount("", "a@b.org"), outcome);
  // The request must be out before the clock jumps, or its silent minute would only begin
  // afterwards.
  ASSERT_TRUE(waitFor([&] { return server.requests().size() == 1; }));
  EXPECT_EQ(server.requests()[0].body, R"({"email":"a@b.org"})");
  // One second more than the client's limit of 60.
  clock.advance(std::chrono::seconds(61));
  EXPECT_TRUE(waitFor([&] { return outcome.isReady(); }));
}

TEST_F(Connector, AnotherUsersSessionNeverSyncsThisDatabase) {
  EXPECT_EQ(resultOf(connector.fetchCredentials()).token, "token");
  subject = "you";
  EXPECT_THROW(resultOf(connector.fetchCredentials()), std::runtime_error);
}

TEST_F(Connector, AWriteOutlivesThatSomebodyElseSignsIn) {
  account.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'me')");
  // A 403 is a refusal for good, so the write would be dropped if the user were not checked again
  // before the transaction is completed.
  server.on("PUT /api/upload_data/", {.status = 403});
  // Copied before anything failed, so its own first failure comes without a pause. `connector`
  // itself would wait 2 s on a clock that nobody moves.
  DjangoConnector afterwards = connector;
  subjectAfterRequest = "you";
  EXPECT_THROW(upload(), std::runtime_error);
  EXPECT_EQ(server.requests().size(), 1);
  EXPECT_THROW(resultOf(afterwards.uploadData(*account.database(), {})), std::runtime_error);
  // Still one request: this time the check before sending already fails.
  EXPECT_EQ(server.requests().size(), 1);
  EXPECT_EQ(waiting(), "1");
}
