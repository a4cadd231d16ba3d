/*
 * Runs the account against a test session with its own server, credentials and clock, so that
 * refusals, failures and hanging work come exactly when a test wants them. The tests follow
 * loading, logout and deletion, and check above all what is left of the account when one step
 * fails or is late.
 */
#include "app/state/account/account_cubit.h"

#include <gtest/gtest.h>

#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/testing/test_session.h"
#include "testing/wait_for.h"

struct Account : testing::Test {
  TestSession session;
  // Read at each lookup, so a test can change the contact between two loads.
  std::optional<Contact> own;
  SharedResult<> found;  ///< The own contact is looked up until then.
  std::shared_ptr<AccountCubit> account =
      std::make_shared<AccountCubit>(session.cubit, session.auth, session.preferences,
                                     OwnContact{.getByEmail = [this](QString, QString) { return lookUp(); }});

  // Lets lookups finish at once, unless a test puts in a fresh result.
  void SetUp() override { found.set(); }
  void TearDown() override { account->close(); }
  Task<std::optional<Contact>> lookUp() {
    co_await found;
    co_return std::as_const(own);
  }
  bool reaches(AccountStatus status) {
    return waitFor([&] { return account->status() == status; });
  }
};

TEST_F(Account, ShowsTheUserAlsoWhenTheSessionCannotTellWho) {
  session.signIn("ann");
  ASSERT_TRUE(reaches(AccountStatus::Success));
  EXPECT_EQ(account->displayName(), "ann@example.org");
  // From here on the address can come only from the profile stored by the first load, while the
  // name comes from the new contact.
  session.credentials->failure = std::make_exception_ptr(HttpFailure(HttpFailure::Unreachable, "offline"));
  own = Contact();
  own->firstName = "Ann";
  resultOf(account->loadAccountData());
  EXPECT_EQ(account->email(), "ann@example.org");
  EXPECT_EQ(account->displayName(), "Ann");
}

TEST_F(Account, DeletesAtTheBackEndFirstAndOnlyThenHere) {
  session.signIn("ann");
  ASSERT_TRUE(reaches(AccountStatus::Success));
  // Refused once, before anything is wiped: the user stays logged in, and the account is free for
  // the second attempt below.
  session.server.once("POST /api/delete-account/", {.status = 500});
  EXPECT_THROW(resultOf(account->deleteAccount()), std::exception);
  EXPECT_TRUE(session.cubit->isLoggedIn());
  EXPECT_FALSE(account->isBusy());

  session.server.on("POST /api/delete-account/", {.body = "{}"});
  // Not awaited yet, so that the busy flag and the refused logout can be checked while it runs.
  auto deletion = account->deleteAccount();
  EXPECT_TRUE(account->isBusy());
  EXPECT_THROW(resultOf(account->logout({})), std::logic_error);
  resultOf(std::move(deletion));
  EXPECT_FALSE(session.cubit->isLoggedIn());
  EXPECT_EQ(account->state(), AccountState());
  EXPECT_EQ(session.preferences.text("id"), std::nullopt);
}

TEST_F(Account, WhatCannotBeRemovedHereKeepsNobodySignedIn) {
  session.signIn("ann");
  ASSERT_TRUE(reaches(AccountStatus::Success));
  session.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");
  // The folder leaves a row in the upload queue, and the trigger makes deleting that row fail. So
  // the wipe breaks after the back end has already agreed.
  session.run("CREATE TRIGGER locked BEFORE DELETE ON ps_crud BEGIN SELECT raise(ABORT, 'locked'); END");
  session.server.on("POST /api/delete-account/", {.body = "{}"});
  EXPECT_THROW(resultOf(account->deleteAccount()), LocalFilesLeft);
  EXPECT_FALSE(session.cubit->isLoggedIn());
  EXPECT_EQ(session.cubit->status(), PowerSyncStatus::Disconnected);
}

TEST_F(Account, AnEngineThatHangsKeepsNoDeletedAccountHere) {
  session.signIn("ann");
  session.server.on("POST /api/delete-account/", {.body = "{}"});
  bool isAsked = false;
  // Disposing takes an hour of the test's clock, far longer than the minute the deletion is given
  // below.
  EditorHandleInvalidator::install(
      {.disposeAll = [&] { return isAsked = true, session.clock.wait(std::chrono::hours(1)); }});
  auto deletion = account->deleteAccount();
  EXPECT_TRUE(waitFor([&] { return isAsked; }));
  // Removed once it has been called, since it refers to this test's local variables.
  EditorHandleInvalidator::install({});
  session.clock.advance(std::chrono::minutes(1));
  resultOf(std::move(deletion));
  EXPECT_FALSE(session.cubit->isLoggedIn());
  session.clock.advance(std::chrono::hours(1));  // The engine ends too, unheard.
}

TEST_F(Account, AnAccountThatStillLoadsStaysSignedOut) {
  // Replaces the result that SetUp() has set, so the load stays in lookUp() with the status
  // Loading.
  found = {};
  session.signIn("ann");
  ASSERT_TRUE(reaches(AccountStatus::Loading));
  resultOf(account->logout({}));
  // The lookup ends only after the logout; its load is stale by then and must leave the state
  // empty.
  found.set();
  session.clock.settle();
  EXPECT_EQ(account->state(), AccountState());
}
