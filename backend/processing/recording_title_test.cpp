#include "backend/processing/recording_title.h"

#include <gtest/gtest.h>

TEST(RecordingTitle, OnlyADevicesNameMakesWayForWhatIsSpokenOf) {
  const Outline outline{.title = "Bees, hive and honey"};
  for (const char* persons :
       {"Episode 7", "Interview with Anna", "S01E02", "1984", "ep001 final", "Zoom call with Ben",
        "Voice of the sea", "Аудио с мамой", "2026-12-27 Christmas"})
    EXPECT_EQ(recordingTitle(persons, outline, {}), persons);
  for (const char* devices :
       {"ZOOM0012", "audio_2026-12-27", "Voice 001", "New Recording 12", "2026-12-27 10.15.00", "260101_0001",
        "C0012", "GMT20261227-101500_Recording", "Screen Recording 2026-12-27 at 10.15.00 AM",
        "import_3f2504e0-4f89-41d3-9a0c-0305e82c3301", "3F2504E0-4F89-41D3-9A0C-0305E82C3301", "Untitled",
        ""})
    EXPECT_EQ(recordingTitle(devices, outline, {}), outline.title) << devices;
  EXPECT_EQ(recordingTitle("ZOOM0012", {}, {{"Hello,"}, {"Ann."}, {"How"}, {"are"}}), "Hello, Ann");
  EXPECT_EQ(recordingTitle("ZOOM0012", {}, {}), "ZOOM0012") << "nothing was said";
  EXPECT_EQ(recordingTitle("", {}, {}), "New recording");
}
