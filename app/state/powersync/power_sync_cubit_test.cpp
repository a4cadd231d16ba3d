/*
 * Runs a whole PowerSyncCubit through sign-ins, restarts, pauses and sign-outs, with a test
 * server, clock, preferences and credentials that the cases steer. The transfers are replaced by
 * NotedTransfers, which note their calls in the shared log and fail or wait through static fields.
 * resultOf takes a task to its end, while waitFor watches for work that the cubit launches by
 * itself. Delays pass only when a case advances the clock, so the retry times can be checked to
 * the millisecond.
 */
#include "app/state/powersync/power_sync_cubit.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/testing/noted_transfers.h"
#include "app/testing/test_session.h"
#include "core/files/files.h"
#include "testing/print_text.h"

#ifdef Q_OS_LINUX
#include "testing/full_disk.h"
#include "testing/wait_for.h"
#endif

namespace {
// Makes a task of a result that the case settles later, as beforeWipe must return one. The
// by-value parameter lives in the coroutine's frame.
Task<> outcomeOf(SharedResult<> result) { co_await result; }
}  // namespace

struct Session : testing::Test {
  // Declared before test, whose factory refers to it, so it is destroyed after the transfers that
  // write to it.
  QStringList log;
  TestSession test{[this](auto, auto, auto, auto) { return std::make_shared<NotedTransfers>(log); }};

  void SetUp() override {
    // These fields are static and would carry a failure over into the next case.
    NotedTransfers::startFailure = NotedTransfers::wipeRefusal = {};
    NotedTransfers::wipeHold.reset();
  }
  // Counts in whichever database is open at the time, so the same call answers for ann or bob.
  QString folders() { return test.text("SELECT count(*) FROM folders"); }
};

TEST_F(Session, ASignInOpensTheAccountAndARestartIsStillSignedIn) {
  resultOf(test.cubit->init());
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Ready);
  EXPECT_FALSE(test.cubit->isLoggedIn());
  test.signIn("ann");
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  EXPECT_TRUE(test.cubit->isLoggedIn());
  test.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");

  test.restart();
  resultOf(test.cubit->init());
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  EXPECT_EQ(folders(), "1");
  // The restart in between must not provision again; the note that it was done is kept in the
  // preferences.
  EXPECT_EQ(test.server.requests("POST /api/provision-account/").size(), 1) << "an account is set up once";

  test.restart();
  // A changed fingerprint makes the stored session invalid, so the next start forgets the user
  // instead of opening the account.
  test.preferences.setText("auth_config_fingerprint", "another tenant");
  resultOf(test.cubit->init());
  EXPECT_FALSE(test.cubit->isLoggedIn());
  EXPECT_FALSE(test.preferences.contains("id"));
}

TEST_F(Session, AnotherUserGetsAnotherDatabaseAndEditsAreSavedIntoTheirOwn) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  const auto database = test.cubit->db();
  // The row exists only if signing out with keepLocalData flushes the waiting edits first.
  test.saves.registerFlush(
      this, [&]() { return database->execute("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')"); });
  resultOf(test.cubit->signOut({.keepLocalData = true}));
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Disconnected);
  EXPECT_EQ(folders(), "1");
  // Switching accounts flushes as well, so the callback would otherwise insert 'f' a second time.
  test.saves.unregisterFlush(this);
  test.signIn("bob");
  EXPECT_EQ(folders(), "0");
  // The sign-out had left ann's database open; it was bob's sign-in that closed it.
  EXPECT_TRUE(database->isClosed());
  test.signIn("ann");
  EXPECT_EQ(folders(), "1");

  // Another person signs in before this one has signed out.
  test.saves.registerFlush(this, [&] {
    // Asks for the database at the moment of the flush. The row lands with ann only if
    // closeAccount flushes before the switch; otherwise bob would count 1.
    return test.cubit->db()->execute("INSERT INTO folders(id, owner_id) VALUES ('g', 'ann')");
  });
  test.signIn("bob");
  test.saves.unregisterFlush(this);
  EXPECT_EQ(folders(), "0");
  test.signIn("ann");
  // 'f' from the sign-out and 'g' from the direct switch.
  EXPECT_EQ(folders(), "2");
}

TEST_F(Session, SigningOutRefusesToLoseWorkAndOtherwiseLeavesNothing) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  test.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");
  const QString recording = AppPaths::attachments(true) + "/a.wav";
  writeFileAtomically(recording, "sound");
  NotedTransfers::wipeRefusal = std::make_exception_ptr(std::runtime_error("unsynced"));
  EXPECT_THROW(resultOf(test.cubit->signOut({})), std::runtime_error);
  // Now the other check is put to the test: with keepLocalData the transfers aren't asked, but an
  // edit that can't be saved refuses.
  test.saves.registerFlush(this, []() -> Task<> { throw std::runtime_error("disk full"); });
  EXPECT_THROW(resultOf(test.cubit->signOut({.keepLocalData = true})), std::runtime_error);
  test.saves.unregisterFlush(this);
  // Both refusals must leave the connection, the rows and the stored user untouched.
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  EXPECT_EQ(folders(), "1");
  EXPECT_TRUE(test.preferences.contains("id"));

  bool deleted = false;
  const auto deleteAccount = [&]() -> Task<> {
    deleted = true;
    co_return;
  };
  // wipeRefusal is still set, so this passes only because discardUnsynced skips the question.
  resultOf(test.cubit->signOut({.beforeWipe = deleteAccount, .discardUnsynced = true}));
  EXPECT_TRUE(deleted);
  EXPECT_FALSE(QFile::exists(recording));
  EXPECT_FALSE(test.cubit->isLoggedIn());
  EXPECT_FALSE(test.preferences.contains("id") || test.preferences.contains("account_provisioned_ann"));
  test.signIn("ann");
  EXPECT_EQ(folders(), "0");
}

TEST_F(Session, ASignOutThatIsCutOffIsFinishedByTheNextStart) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  const SharedResult<> end;
  // Holds the transfers' pre-wipe step, which stands for a program that ends in the middle of the
  // wipe. The clock isn't advanced, so the 15-second limit doesn't cut the hold short.
  NotedTransfers::wipeHold = end;
  auto signingOut = test.cubit->signOut({});
  ASSERT_TRUE(waitFor([&] { return log.last() == "before wipe"; }));
  // The mark must be on the disk before anything is deleted, or the next start wouldn't know what
  // to finish.
  EXPECT_TRUE(QFile::exists(AppPaths::storageRoot() + "/.remove-on-close"));
  end.set();
  resultOf(std::move(signingOut));
}

TEST_F(Session, ADamagedDatabaseKeepsNobodyFromTheirAccount) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  test.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");
  test.restart();
  // A file of zeros lacks the header that SQLite expects, so it can't be opened as a database.
  writeFileAtomically(AppPaths::databaseFile(), QByteArray(50'000, 0));
  resultOf(test.cubit->init());
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  // The replacement is empty and has no finished sync, so the rows have to come from the server
  // again.
  EXPECT_FALSE(test.cubit->hasInitialSync());
  EXPECT_EQ(folders(), "0");
}

#ifdef Q_OS_LINUX
TEST_F(Session, AFullDiskIsNamedWhereItKeepsTheDatabaseFromOpening) {
  const auto expectNamed = [&](const char* when) {
    EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Error) << when;
    EXPECT_EQ(test.cubit->errorMessage(), "Your device ran out of space. Free up space and try again.")
        << when;
  };
  // Comes before the disk fills up, so the failure falls on opening the account and not on a start
  // without one.
  resultOf(test.cubit->init());
  const FullDisk disk;
  test.signIn("ann");
  expectNamed("at the first sign-in");
  // The two messages take different ways: the sign-in fails in connectOnce, and the start fails in
  // init, which opens the account of the user stored by that sign-in.
  test.restart();
  resultOf(test.cubit->init());
  expectNamed("at the start");
}
#endif

TEST_F(Session, ABackEndOutOfReachIsAskedAgainLaterAndLater) {
  test.preferences.setText("id", "ann");
  test.server.on("POST /api/provision-account/", {.status = 503});
  resultOf(test.cubit->init());
  const auto attempts = [&] { return test.server.requests("POST /api/provision-account/").size(); };
  // The wait doubles from 5 to 40 seconds; 80 would be next, but it is capped at 60 and stays
  // there.
  for (const int seconds : {5, 10, 20, 40, 60, 60}) {
    // Offline is published in the same step that sets the timer, so the clock isn't moved before
    // there is one.
    EXPECT_TRUE(waitFor([&] { return test.cubit->status() == PowerSyncStatus::Offline; }));
    const auto before = attempts();
    // One millisecond short of the delay nothing may be asked; the next one brings the attempt.
    test.clock.advance(std::chrono::milliseconds(seconds * 1000 - 1));
    EXPECT_EQ(attempts(), before) << seconds;
    test.clock.advance(std::chrono::milliseconds(1));
    EXPECT_TRUE(waitFor([&] { return attempts() > before; })) << seconds;
  }
  EXPECT_EQ(test.cubit->errorMessage(), "Could not reach the server to set up your account");
  EXPECT_TRUE(test.cubit->isLoggedIn());
}

TEST_F(Session, ADeploymentWithoutATemplateIsReportedOnceAndConnects) {
  // Unlike the 503 above, this answer doesn't hold the connection back.
  test.server.on("POST /api/provision-account/", {.status = 500, .body = "Template account not configured"});
  resultOf(test.cubit->init());
  test.signIn("ann");
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  test.signIn("bob");
  // ann and bob both meet the error, but it is reported a single time.
  EXPECT_EQ(test.reports.events.size(), 1);
}

TEST_F(Session, ARefusedSessionPausesTheSyncUntilItIsRenewed) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  test.credentials->failure =
      std::make_exception_ptr(AuthorizationError("invalid_grant", "Unknown refresh token"));
  // The refused refresh marks the session as expired, and the cubit hears of it through its
  // subscription.
  EXPECT_THROW(resultOf(test.auth.credentials()), SessionExpired);
  EXPECT_TRUE(waitFor([&] { return test.cubit->status() == PowerSyncStatus::Offline; }));
  EXPECT_EQ(log.last(), "stop");
  EXPECT_TRUE(test.cubit->isLoggedIn());
  // Even an explicit call may not connect while the session is expired.
  resultOf(test.cubit->connect());
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Offline);
  test.credentials->failure = {};
  resultOf(test.auth.clearCredentials());  // As any renewal does, it begins a new session.
  EXPECT_TRUE(waitFor([&] { return test.cubit->status() == PowerSyncStatus::Connected; }));
}

TEST_F(Session, AnUploadWhoseFileIsLostIsGivenUpOnlyWhenTheUserAgrees) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  writeFileAtomically(AppPaths::attachments(true) + "/here.wav", "sound");
  test.run(
      "INSERT INTO podcast_attachments(id, filename, state) VALUES ('here', 'attachments/here.wav', 1), "
      "('gone', "
      "'attachments/gone.wav', 1)");
  test.restart();
  // Set after the restart, so it is the stored user's start that meets the lost file.
  NotedTransfers::startFailure = std::make_exception_ptr(LocalUploadMissing());
  resultOf(test.cubit->init());
  EXPECT_EQ(test.cubit->localDataIssue(), LocalDataIssue::MissingUpload);
  EXPECT_FALSE(test.cubit->isLoggedIn());
  // discardMissingUploads starts the session again, and the transfers must now be able to start.
  NotedTransfers::startFailure = {};
  resultOf(test.cubit->discardMissingUploads());
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  EXPECT_EQ(test.cubit->localDataIssue(), LocalDataIssue::None);
  EXPECT_EQ(resultOf(test.cubit->db()->read([](Reader& reader) {
              return reader.text("SELECT group_concat(id) FROM podcast_attachments");
            })),
            "here");
}

TEST_F(Session, AConnectionMadeWhileASignOutIsCheckedSyncsOnceThatIsRefused) {
  test.preferences.setText("id", test.credentials->subject = "ann");
  // The slow answer keeps the attempt in Connecting long enough for a sign-out to begin.
  test.server.on("POST /api/provision-account/", {.delay = 100});
  auto starting = test.cubit->init();
  ASSERT_TRUE(waitFor([&] { return test.cubit->status() == PowerSyncStatus::Connecting; }));
  const SharedResult<> answer;
  auto signingOut = test.cubit->signOut({.beforeWipe = [answer] { return outcomeOf(answer); }});
  // The attempt ends while beforeWipe is still waiting, so it has to start the sync although
  // mayConnect() is false by now.
  resultOf(std::move(starting));
  answer.fail(std::make_exception_ptr(std::runtime_error("refused")));
  EXPECT_THROW(resultOf(std::move(signingOut)), std::runtime_error);
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Connected);
  EXPECT_TRUE(waitFor([&] { return !test.server.requests("POST /sync").isEmpty(); }));
}

TEST_F(Session, QueuesThatFailedToStartStillRefuseASignOutThatLosesWork) {
  NotedTransfers::startFailure = std::make_exception_ptr(std::runtime_error("can't be read"));
  NotedTransfers::wipeRefusal = std::make_exception_ptr(std::runtime_error("unsynced"));
  resultOf(test.cubit->init());
  test.signIn("ann");
  EXPECT_EQ(test.cubit->errorMessage(), "Failed to connect: can't be read");
  // A second failed attempt must build the transfers anew and still leave something that the
  // sign-out can ask.
  resultOf(test.cubit->connect());
  ASSERT_TRUE(test.cubit->isLoggedIn());
  EXPECT_THROW(resultOf(test.cubit->signOut({})), std::runtime_error);

  NotedTransfers::startFailure = {};
  // Each attempt resets the delays before its transfers fail, so the second one sets a 5-second
  // timer. The refused sign-out replaces it with the next step, 10 seconds.
  test.clock.advance(std::chrono::seconds(10));
  EXPECT_TRUE(waitFor([&] { return test.cubit->status() == PowerSyncStatus::Connected; }));
}

TEST_F(Session, TheSyncIsStartedAnewForARowThatIsLate) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  const auto hasAsked = [&](int times) {
    return waitFor([&] { return test.server.requests("POST /sync").size() == times; });
  };
  ASSERT_TRUE(hasAsked(1));
  resultOf(test.cubit->refreshSyncStream("a row is late"));
  EXPECT_TRUE(hasAsked(2));
}

TEST_F(Session, TheSyncIsStartedAnewWhenTheNetworkIsBack) {
  bool isOnline = true;
  // Reads the variable at each question, so the loop below can take the network away and bring it
  // back.
  const auto answers = [&]() -> Task<bool> { co_return bool(isOnline); };
  ConnectivityService network(answers, test.clock);
  resultOf(test.cubit->shutDown());
  // Replaces the fixture's cubit to hand in its own network. makeTransfers is left out, so this
  // account has no transfers.
  test.cubit = std::make_shared<PowerSyncCubit>(PowerSyncCubit::Services{
      test.preferences, test.auth, test.maintenance, network, test.analytics, test.saves, test.clock});
  resultOf(test.cubit->init());
  test.signIn("ann");
  const auto hasAsked = [&](int times) {
    return waitFor([&] { return test.server.requests("POST /sync").size() == times; });
  };
  ASSERT_TRUE(hasAsked(1)) << "and the connection falls silent";
  // Ten seconds let the service notice each change. Losing the network does nothing; its return
  // finds the status still Connected and restarts the stream, which makes the second request.
  for (const bool is : {false, true}) {
    isOnline = is;
    test.clock.advance(std::chrono::seconds(10));
  }
  EXPECT_TRUE(hasAsked(2));
  // The cubit refers to the local network service and must be gone before that is destroyed.
  test.restart();
}

TEST(SyncStreamRefresher, StartsTheSyncAnewAtMostTwiceAMinute) {
  TestClock clock;
  int starts = 0;
  SyncStreamRefresher refresher(
      [&]() -> Task<> {
        ++starts;
        co_return;
      },
      clock);
  // The first refresh at 0 s starts the sync; the one at 29 s is held back and the count stays 1;
  // at 30 s the pause is over and it becomes 2.
  refresher.enable();
  resultOf(refresher.refresh(true));
  clock.advance(std::chrono::seconds(29));
  resultOf(refresher.refresh(true));
  EXPECT_EQ(starts, 1);
  clock.advance(std::chrono::seconds(1));
  resultOf(refresher.refresh(true));
  EXPECT_EQ(starts, 2);
}

TEST_F(Session, HasEndedForEverybodyWhoEndsIt) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  test.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");
  // The reference stays usable after the end, because shutting down disconnects the database
  // without closing it.
  const SyncStatusHolder& sync = test.cubit->db()->status();
  ASSERT_TRUE(waitFor([&] { return sync.state().uploading; }));
  // close() launches the end without waiting; shutDown() must join it and return only once the
  // upload has stopped.
  test.cubit->close();
  resultOf(test.cubit->shutDown());
  EXPECT_FALSE(sync.state().uploading);
}

TEST_F(Session, MaintenanceEndsTheSyncAndKeepsTheAccountOpen) {
  resultOf(test.cubit->init());
  test.signIn("ann");
  test.maintenance.enter();
  EXPECT_TRUE(waitFor([&] { return test.cubit->status() == PowerSyncStatus::Offline; }));
  resultOf(test.cubit->connect());
  EXPECT_EQ(test.cubit->status(), PowerSyncStatus::Offline);
  EXPECT_EQ(log.last(), "stop");
  // The query answers at all only because the pause leaves the database open; no row was ever
  // inserted.
  EXPECT_EQ(folders(), "0");
}
