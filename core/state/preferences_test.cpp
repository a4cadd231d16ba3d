/*
 * Tests the preferences against real files in a temporary folder. A second object on the same file
 * shows what really reached the disk, once the first was destroyed or flushed.
 */
#include "core/state/preferences.h"

#include <gtest/gtest.h>

#include <QFile>

#include "testing/temporary_folder.h"

TEST(Preferences, ComeBackFromTheirFileWithTheirKinds) {
  TemporaryFolder folder;
  const QString file = folder.path("settings/preferences.json");
  {
    // The end of this block destroys the object, which waits for the writing; the next one then
    // reads a finished file.
    Preferences preferences(file);
    preferences.setText("id", "auth0|1");
    preferences.setNumber("audio_output_level_Speakers", 0.25);
    preferences.setNumber("audio_output_level_Headset", 1);
    preferences.setTruth("onboarding_dismissed", true);
    preferences.setTexts("recent", {"a", "b"});
    preferences.setText("gone", "x");
    preferences.remove("gone");
  }
  Preferences preferences(file);
  EXPECT_EQ(preferences.text("id"), "auth0|1");
  EXPECT_EQ(preferences.number("audio_output_level_Headset"), 1.0);
  EXPECT_EQ(preferences.truth("onboarding_dismissed"), true);
  EXPECT_EQ(preferences.texts("recent"), QStringList({"a", "b"}));
  EXPECT_EQ(preferences.text("gone"), std::nullopt);
  // In the order of setting: sorted by name, Headset would come first.
  EXPECT_EQ(preferences.keys("audio_output_level_"),
            QStringList({"audio_output_level_Speakers", "audio_output_level_Headset"}));
  EXPECT_THROW(preferences.texts("id"), PreferenceError);
}

TEST(Preferences, ADamagedFileIsSetAside) {
  TemporaryFolder folder;
  QFile file(folder.path("preferences.json"));
  ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  // Cut off in the middle, so it is no JSON text.
  file.write("{\"id\": ");
  file.close();
  Preferences preferences(file.fileName());
  EXPECT_TRUE(preferences.keys().isEmpty());
  preferences.setText("id", "new");
  // Without this the file might not be written yet when the last line reads it.
  preferences.flush();
  EXPECT_TRUE(QFile::exists(folder.path("preferences.json.damaged")));
  EXPECT_EQ(Preferences(file.fileName()).text("id"), "new");
}

TEST(Preferences, SayThatTheyCouldNotBeWritten) {
  TemporaryFolder folder;
  // A plain file stands where the folder would have to be, so every write below it fails.
  QFile inTheWay(folder.path("settings"));
  ASSERT_TRUE(inTheWay.open(QIODevice::WriteOnly));
  Preferences preferences(folder.path("settings/preferences.json"));
  preferences.setText("id", "x");
  // The value counts in memory although it can't be written.
  EXPECT_EQ(preferences.text("id"), "x");
  EXPECT_THROW(preferences.flush(), PreferenceError);
}
