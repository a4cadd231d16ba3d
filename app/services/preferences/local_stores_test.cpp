/*
 * Checks the stores that live in the preferences: recently opened recordings, language notices and
 * picker folders. Each store is given a Preferences made inside its own test, so no test sees the
 * values of another or of the real program.
 */
#include <gtest/gtest.h>

#include "app/services/preferences/language_notice_store.h"
#include "app/services/preferences/picker_directory_store.h"
#include "app/services/preferences/recently_opened_store.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

TEST(RecentlyOpened, KeepsTheLatestFirstAndShowsFiveThatExist) {
  Preferences preferences;
  RecentlyOpenedStore store(preferences);
  // The third push moves "a" to the front instead of adding it twice: [a], [b, a], [a, b].
  for (const char* id : {"a", "b", "a"}) store.push(id);
  EXPECT_EQ(store.ids().value(), QStringList({"a", "b"}));
  EXPECT_EQ(preferences.texts("recently_opened_podcast_ids"), QStringList({"a", "b"}));

  std::vector<Recording> library(7);
  for (int i = 0; i < 7; i++) library[i].id = QString::number(i);
  // Two of the eight ids below drop out: "1" is deleted, and "gone" isn't in the library. They use
  // up no places, so "4" still fits as the fifth, and "5" is cut off.
  library[1].deletedAt = "2026-01-01";
  QStringList shown;
  for (const Recording& recording :
       recentlyOpenedPodcasts({"6", "1", "gone", "0", "2", "3", "4", "5"}, library))
    shown << recording.id;
  EXPECT_EQ(shown, QStringList({"6", "0", "2", "3", "4"}));
}

TEST(RecentlyOpened, NothingIsWrittenOverAListThatCouldNotBeRead) {
  Preferences preferences;
  // A text where a list is expected makes the read fail, so the stores never count as loaded.
  preferences.setText("recently_opened_podcast_ids", "a newer form");
  preferences.setText("dismissed_language_notice_recording_ids", "a newer form");
  RecentlyOpenedStore store(preferences);
  store.push("a");
  EXPECT_EQ(store.ids().value(), QStringList("a"));
  // Clearing must not write either: the list in memory is not empty here, so only the load state
  // holds the write back.
  store.clear();
  LanguageNoticeStore notices(preferences);
  notices.dismiss("a");
  // The dismissal still works in memory, although it isn't stored.
  EXPECT_TRUE(notices.dismissed().value().contains("a"));
  EXPECT_EQ(preferences.text("recently_opened_podcast_ids"), "a newer form");
  EXPECT_EQ(preferences.text("dismissed_language_notice_recording_ids"), "a newer form");
}

TEST(LanguageNotice, NamesTheFirstLanguageThatIsNotEnglish) {
  EXPECT_EQ(LanguageNotice::of({}), std::nullopt);
  EXPECT_EQ(LanguageNotice::of({"de", {"en"}}), (LanguageNotice{"de", false}));
  // English among the other languages is skipped, not taken as the end of the search.
  EXPECT_EQ(LanguageNotice::of({"en", {"en", "fr"}}), (LanguageNotice{"fr", true}));
  EXPECT_EQ(LanguageNotice::of({"en", {"en"}}), std::nullopt);
}

TEST(PickerDirectory, OpensWhereItWasUsedLast) {
  TemporaryFolder folder;
  Preferences preferences;
  PickerDirectoryStore store(preferences);
  store.rememberFile(PickerScope::MediaImport, folder.path("talk.wav"));
  // Has no absolute path and is ignored, so the folder of the first file stays.
  store.rememberFile(PickerScope::MediaImport, "relative/talk.wav");
  EXPECT_EQ(resultOf(store.resolve(PickerScope::MediaImport)), folder.path());
  EXPECT_EQ(resultOf(store.resolve(PickerScope::Avatar)), std::nullopt);
  // This folder was never created: it is stored, but `resolve()` finds that it can't be reached.
  store.rememberDirectory(PickerScope::Avatar, folder.path("gone"));
  EXPECT_EQ(resultOf(store.resolve(PickerScope::Avatar)), std::nullopt);
}
