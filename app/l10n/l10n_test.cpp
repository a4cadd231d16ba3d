/*
 * Pins down the exact wording and rounding of the texts, sizes and remaining times that users
 * read. Times are passed in as values, so no test waits or depends on the clock.
 */
#include <gtest/gtest.h>

#include "app/l10n/app_localizations.h"
#include "app/l10n/byte_format.h"
#include "app/l10n/import_formats.h"
#include "app/l10n/time_left_estimator.h"

using namespace std::chrono_literals;

TEST(AppLocalizations, CountsInEnglish) {
  EXPECT_EQ(AppLocalizations::podcastBulkDeleteTitle(0), "Delete 0 Recordings");
  EXPECT_EQ(AppLocalizations::contactBulkDeleteTitle(1), "Delete 1 Person");
  EXPECT_EQ(
      AppLocalizations::contactBulkDeleteDescription(2),
      "Are you sure you want to delete these 2 profiles? They will be moved to Recently Deleted and can "
      "be restored later.");
  EXPECT_EQ(AppLocalizations::languageName("pt"), "Portuguese");
  // Only the bare code is known here. A tag with a region isn't shortened first.
  EXPECT_EQ(AppLocalizations::languageName("pt-BR"), "another language");
  // A title may look like a placeholder.
  EXPECT_EQ(AppLocalizations::storageRemoveCopyDescription("1 GB", "computer", "%1"),
            "This frees up 1 GB on your computer. The transcript, summary and edits of “%1” stay, so you can "
            "download the audio again later.");
}

TEST(AppLocalizations, ANameThatIsReadFromTheRightLeavesItsSentenceInOrder) {
  // isRightToLeft goes by the first letter with a direction, so a sentence that simply began with
  // this name would fail.
  for (const auto sentenceOf :
       {AppLocalizations::editorDeleteCompositionDescription,
        AppLocalizations::importedAudioDeleteDescription, AppLocalizations::audioPinnedDeviceMissing,
        AppLocalizations::audioDeviceDisconnectedLabel})
    EXPECT_FALSE(sentenceOf("שרה").isRightToLeft()) << sentenceOf("שרה").toStdString();
}

// The cases cover both forms of a stored time, with a space and with "T" and "Z", and each wording
// from today to soon. The first lies 30 seconds after `now` and must still count as today.
TEST(AppLocalizations, TellsWhenADeletedItemGoes) {
  const QDateTime now = QDateTime::fromString("2024-03-31T10:00:00Z", Qt::ISODate);
  const struct {
    const char *deletedAt, *end;
  } cases[] = {
      {"2024-03-31 10:00:30", " was deleted today and will be permanently removed in 30 days."},
      {"2024-03-30 09:00:00", " was deleted yesterday and will be permanently removed in 29 days."},
      {"2024-03-02T10:00:00Z", " was deleted 29 days ago and will be permanently removed in 1 day."},
      {"2024-03-01 10:00:00", " was deleted 30 days ago and will be permanently removed soon."},
      {"", " has been deleted."},
  };
  for (const auto& [deletedAt, end] : cases)
    EXPECT_EQ(AppLocalizations::deletedBannerMessage(deletedAt, "contact", now),
              QString("This contact") + end);
}

TEST(TimeLeftEstimator, WaitsUntilEnoughIsKnownAndSmooths) {
  // One estimator serves all the updates, since each result builds on those before.
  TimeLeftEstimator estimator;
  // Enough time, but 4 percent is below the least part of 5 percent.
  EXPECT_EQ(estimator.update(60s, 0.04), std::nullopt);
  // Half is done, but 9 seconds are below the least time of 10. Neither refused call leaves a
  // trace in the average.
  EXPECT_EQ(estimator.update(9s, 0.5), std::nullopt);
  // The first estimate is taken whole: 10 / 0.1 makes 100 seconds in total, less the 10 gone.
  EXPECT_EQ(estimator.update(10s, 0.1), 90s);
  EXPECT_EQ(estimator.update(20s, 0.4), 70s);  // 0.8 * 100 + 0.2 * 50 - 20
  EXPECT_EQ(TimeLeftEstimator::against(4s, 10s), 6s);
  // Exactly one and a half times the expected time still gives an answer, and one millisecond more
  // gives none.
  EXPECT_EQ(TimeLeftEstimator::against(15s, 10s), 0s);
  EXPECT_EQ(TimeLeftEstimator::against(15001ms, 10s), std::nullopt);
}

TEST(ByteFormat, WritesSizesInBinaryUnits) {
  // Values on both sides of each step. 1048575 is one byte short of a megabyte, so it stays in KB
  // and rounds up to 1024.
  const std::pair<qint64, const char*> sizes[] = {
      {1023, "1023 B"},    {1024, "1 KB"},          {1536, "2 KB"},         {1048575, "1024 KB"},
      {1572864, "1.5 MB"}, {1073741824, "1.00 GB"}, {2684354560, "2.50 GB"}};
  for (const auto& [bytes, text] : sizes) EXPECT_EQ(ByteFormat::formatBytes(bytes), text);
  EXPECT_EQ(ByteFormat::formatBytePair(524288, 2097152), "0.5 of 2.0 MB");
  // More done than the total is shown as the total.
  EXPECT_EQ(ByteFormat::formatBytePair(2000, 999), "999 of 999 B");
  // 1000 bytes would need four digits, so the pair moves on to KB, where 0.98 rounds to 1.
  EXPECT_EQ(ByteFormat::formatBytePair(0, 1000, "≥"), "0 of ≥1 KB");
}

TEST(ImportFormats, KnowsFilesByTheirEnding) {
  EXPECT_TRUE(ImportFormats::isSupported("Talk.One.MP3"));
  EXPECT_FALSE(ImportFormats::isSupported("mp3"));
  EXPECT_EQ(ImportFormats::importUnsupportedFileTypeToast().message,
            "Please upload MP3, WAV, M4A, AAC, FLAC, OGG or MP4, MOV, M4V.");
}
