/*
 * Runs the service against a test clock and real account databases, and reads back what it wrote
 * from ps_crud, the table in which PowerSync queues local changes for upload. The fixture's synced
 * flag stands for a completed sync, and its lifecycle for the window's state. Writes that nobody
 * awaits are polled with waitFor(), the others are awaited with resultOf(). The cases cover
 * waiting for consent, order, separation of accounts, a later refusal and engaged time, and last
 * the two text helpers.
 */
#include "app/services/analytics/analytics_service.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

struct Analytics : testing::Test {
  TestClock clock;
  Preferences preferences;
  AppLifecycle lifecycle;
  AnalyticsService service{preferences, clock};
  AccountDatabase account;
  std::shared_ptr<Observable<bool>> synced = std::make_shared<Observable<bool>>();

  // Ordered by id, the order in which the changes were queued. A change to another table counts as
  // a row too.
  QStringList written(AccountDatabase& from) {
    return from.rows("SELECT json_extract(data, '$.data.name') FROM ps_crud ORDER BY id");
  }
  void setConsent(AccountDatabase& in, const QString& value) {
    resultOf(UserSettingsRepository(in.database()).setValue(value));
  }
  QStringList names() {
    QStringList result;
    for (const auto& event : service.recentEvents()) result << event.name;
    return result;
  }
};

}  // namespace

TEST_F(Analytics, EventsWaitForConsentAndAreThenWrittenInOrder) {
  // Comes before start(), so there is no install id yet and the event is dropped.
  service.record("too early");
  service.start(&lifecycle);
  EXPECT_EQ(names(), QStringList({"first_launch", "app_launch"}));
  service.editMade("cut");
  service.editMade("cut");
  resultOf(service.attach(account.database(), synced));
  service.editMade("paste");
  account.run("INSERT INTO folders(id) VALUES ('f')");  // After any event that was on its way.
  // Only the folder's row: with no setting and no sync, the events still wait.
  EXPECT_EQ(written(account).size(), 1);
  account.run("DELETE FROM ps_crud");
  synced->set(true);  // Still no answer: that means yes.
  // first_launch, app_launch, first_edit_action, and feature_used for "cut" and for "paste".
  EXPECT_TRUE(waitFor([&] { return written(account).size() == 5; }));
  service.exportCompleted(true, ".wav", 2.5);
  EXPECT_TRUE(waitFor([&] { return written(account).size() == 6; }));
  EXPECT_EQ(written(account).first(), "first_launch");
  EXPECT_EQ(service.recentEvents().back().params,
            Json({{"format", "wav"}, {"scope", "selection"}, {"duration_s", 3}}));

  // Shares the preferences, finds the stored install id there, and so records app_launch alone.
  AnalyticsService nextRun(preferences, clock);
  nextRun.start(&lifecycle);
  EXPECT_EQ(nextRun.recentEvents().size(), 1);
}

TEST_F(Analytics, AnEventThatComesWhileTheWaitingOnesAreWrittenStandsBehindThem) {
  service.start(&lifecycle);
  // Enough rows that the session's end is raised while they are being written.
  for (int i = 0; i < 100; i++) service.record("early");
  synced->set(true);
  auto attaching = service.attach(account.database(), synced);
  ASSERT_TRUE(waitFor([&] { return !written(account).isEmpty(); }));
  resultOf(service.sessionEnd());
  resultOf(std::move(attaching));
  // Two launch events and 100 early ones take the places 0 to 101.
  EXPECT_EQ(written(account).indexOf("session_end"), 102);
}

TEST_F(Analytics, WhatWaitsForOneAccountNeverReachesAnother) {
  AccountDatabase other;
  setConsent(other, "true");
  service.start(&lifecycle);
  resultOf(service.attach(account.database(), synced));
  // No answer and no sync yet, so this waits in memory, and the next attach() must clear it.
  service.record("mine");
  resultOf(service.attach(other.database(), synced));
  service.record("theirs");
  EXPECT_TRUE(waitFor([&] { return written(other).contains("theirs"); }));
  EXPECT_FALSE(written(other).contains("mine"));
}

TEST_F(Analytics, ARefusalOnAnotherComputerHoldsHereToo) {
  service.start(&lifecycle);
  setConsent(account, "true");
  resultOf(service.attach(account.database(), synced));
  EXPECT_TRUE(service.isEnabled());
  // Changes the database behind the service's back, as a sync would. The watch must notice it and
  // read the setting again.
  setConsent(account, "false");
  EXPECT_TRUE(waitFor([&] { return !service.isEnabled(); }));
  EXPECT_TRUE(service.recentEvents().empty());
}

TEST_F(Analytics, OnlyTheForegroundCountsAsEngaged) {
  service.start(&lifecycle);
  setConsent(account, "true");
  resultOf(service.attach(account.database(), synced));
  // 5 s in front and 2 s after the return make 7000 ms. The 60 s between them must not count.
  clock.advance(5s);
  lifecycle.setResumed(false);
  clock.advance(60s);
  lifecycle.setResumed(true);
  clock.advance(2s);
  resultOf(service.sessionEnd());
  EXPECT_EQ(
      account.row("SELECT json_extract(data, '$.data.engagement_ms') FROM ps_crud ORDER BY id DESC LIMIT 1"),
      "7000");
}

TEST(AnalyticsTexts, TellTheSignInMethodAndTheSystemVersion) {
  EXPECT_EQ(signInMethod("auth0|1"), "email");
  EXPECT_EQ(signInMethod("google-oauth2|1"), "google");
  EXPECT_EQ(signInMethod("saml|1"), "other");
  EXPECT_EQ(operatingSystemVersion("Microsoft Windows [Version 10.0.22631.1]"), "10.0.22631.1");
  EXPECT_EQ(operatingSystemVersion("\"Windows 11 Pro\" 10.0 (Build 22631)"), "10.0.22631");
  // Fits neither pattern, so only the cut to 32 characters applies.
  EXPECT_EQ(operatingSystemVersion(QString(40, 'x')), QString(32, 'x'));
}
