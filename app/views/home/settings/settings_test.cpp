#include <gtest/gtest.h>

#include "app/views/home/testing/home_window.h"
#include "app/views/shell/external_links.h"
#include "core/files/files.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

struct SettingsPages : testing::Test, HomeWindow {
  // The page's key serves twice: in the name of the item to click and as the profile item that
  // navigation reports afterwards.
  void open(const QString& page) {
    view->click("user");
    view->click("settings " + page);
    ASSERT_TRUE(view->waitFor([&] { return navigation->profileItem() == page; }));
  }
  /// Dark and light, and once more in a window that is as small as it gets.
  void look(const QString& name) {
    shootBoth("settings-" + name);
    view->resize({960, 600});
    view->shoot("settings-" + name + "-small");
    // Back to the size that HomeWindow starts with, so that later clicks meet the usual layout.
    view->resize({1300, 768});
  }
  // Reads once, without waiting, so wait for the item or its text where it may come late.
  QString text(const QString& item) { return view->item(item)->property("text").toString(); }
};

}  // namespace

TEST_F(SettingsPages, TheAccountPageShowsTheUsersOwnContact) {
  open("account");
  ASSERT_TRUE(view->waitFor([&] { return view->find("accountMessage"); }));
  EXPECT_EQ(text("accountMessage"), "No account data available");
  look("account-without-contact");
  // Written while the page is open: it has to follow the table without being opened again.
  session.run(
      "INSERT INTO contacts(id, owner_id, email, first_name, last_name, job_title, color) VALUES ('c', "
      "'ann', "
      "'ann@example.org', 'Ann', 'Archer', 'Producer', '#59B982')");
  ASSERT_TRUE(view->waitFor([&] { return view->find("accountName"); }));
  EXPECT_EQ(text("accountName"), "Ann Archer");
  look("account");

  QList<QUrl> opened;
  // Takes the place of the browser: notes the address and reports success.
  const auto browser = ExternalLinks::openWith([&](const QUrl& address) { return opened << address, true; });
  // In a mailto address a "?" begins the header fields. Encoded as %3F it stays part of the
  // recipient, and no bcc is added.
  ExternalLinks::openMail("ann@example.org?bcc=eve@example.org");
  EXPECT_EQ(opened, QList<QUrl>{QUrl("mailto:ann@example.org%3Fbcc%3Deve@example.org")});
}

TEST_F(SettingsPages, ALookIsChosenAndShowsAtOnce) {
  open("appearance");
  ASSERT_TRUE(view->waitFor([&] { return view->find("mode Light"); }));
  // The theme is read right after the click, without a wait, so the change has to be made within
  // it.
  view->click("mode Light");
  EXPECT_FALSE(Theme::instance().dark());
  view->click("mode Dark");
  EXPECT_TRUE(Theme::instance().dark());
  view->click("colour Green");
  EXPECT_EQ(session.preferences.text("theme_colour"), "green");
  EXPECT_EQ(session.preferences.text("theme_mode"), "dark");
  look("appearance");
  // The theme is one instance for the whole process; green would stay for the tests that run after
  // this one.
  view->click("colour Blue");
}

TEST_F(SettingsPages, SoundStaysOnAChosenDeviceAndSaysWhenThatIsGone) {
  open("audio");
  ASSERT_TRUE(view->waitFor([&] { return audio->outputDevice() == "Speakers"; }));
  EXPECT_FALSE(view->item("outputDevice")->property("usable").toBool());
  look("audio");
  view->click("followSystem");
  audio->chooseDevice("Headset");
  ASSERT_TRUE(view->waitFor([&] { return audio->preferredDevice() == "Headset"; }));
  // The headset is unplugged while it is the preferred device. The preference must survive that,
  // and the label says what is missing.
  outputs->now.devices = {{"Speakers", true}};
  outputs->now.activeDevice = "Speakers";
  outputs->now.preferredDeviceAvailable = false;
  ASSERT_TRUE(view->waitFor([&] { return view->item("deviceMissing")->isVisible(); }));
  EXPECT_EQ(view->item("outputDevice")->property("label"), "Headset (not connected)");
  look("audio-missing");
  // No devices whatever is another case than a missing one: it has its own message, and the level
  // can't be set.
  outputs->now = {};
  ASSERT_TRUE(view->waitFor([&] { return view->item("noOutput")->isVisible(); }));
  EXPECT_FALSE(view->item("outputLevel")->isEnabled());
  look("audio-none");
}

TEST_F(SettingsPages, AnalyticsStopWithTheirSwitch) {
  open("privacy");
  ASSERT_TRUE(view->waitFor([&] { return view->find("analytics"); }));
  look("privacy");
  view->click("analytics");
  EXPECT_FALSE(session.analytics.isEnabled());
  // The switch acts on the session at once, but the row is written later, hence the wait. The
  // query names no setting, so it counts on this being the only one stored.
  EXPECT_TRUE(view->waitFor([&] { return session.text("SELECT value FROM user_settings") == "false"; }));
}

TEST_F(SettingsPages, LocalCopiesAreListedAndRemoved) {
  open("local_storage");
  ASSERT_TRUE(view->waitFor([&] { return view->find("nothingStored"); }));
  look("storage-empty");
  // Two files of 40,000 bytes: 80,000 / 1024 is 78 KB, and 39 KB are left when one is removed.
  for (const QString id : {"1", "2"}) {
    cloud.files[id] = QByteArray(40'000, 'a');
    add(id, id == "1" ? "Pilot" : "Interview with Noor");
    session.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext) VALUES (?, 'ann', ?, ?, 'wav')",
        {"v" + id, id, id});
    session.run("DELETE FROM ps_crud WHERE id > 0");  // As if the back end had the rows.
    session.run(
        "INSERT OR REPLACE INTO podcast_sync_intent(id, owner_id, enabled, cleanup_pending) VALUES (?, "
        "'ann', 1, 0)",
        {id});
  }
  // The files arrive while nobody's clock turns: the page reads anew when it is asked.
  ASSERT_TRUE(view->waitFor([&] {
    resultOf(session.cubit->state().storage->refresh());
    return text("storedCount") == "2 Recordings, 78 KB";
  })) << text("storedCount").toStdString();
  EXPECT_EQ(text("freeSpace"), "128.00 GB free");
  look("storage");
  // Answers both confirmations below with the button to press, told apart by the dialog's title.
  const auto agreed = UIHelpers::answerWith([](const QString& title) {
    return title == "Remove local copy?" ? "Remove local copy" : "Remove All";
  });
  view->click(view->middle("storedMenu 1"));
  ASSERT_TRUE(view->waitFor([&] { return view->find("actionRemove local copy"); }));
  view->click("actionRemove local copy");
  EXPECT_TRUE(view->waitFor([&] { return text("storedCount") == "1 Recording, 39 KB"; }));
  view->click("removeAllCopies");
  EXPECT_TRUE(view->waitFor([&] { return view->item("nothingStored")->isVisible(); }));
}
