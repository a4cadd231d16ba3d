/*
 * Checks the two pure functions of the details body with hand-made snapshots, so no engine,
 * network or database is needed. The first test runs a table of project states through
 * `detailsBodyOf()`, the second follows files from download to preparation through
 * `LocalAudioProgress::of()`. Fields that a case doesn't name keep their defaults, so each case
 * shows just what matters for its result.
 */
#include "app/state/details/details_body.h"

#include <gtest/gtest.h>

TEST(DetailsBody, SaysWhyARecordingCantBeEdited) {
  using enum RecordingSyncStatus;
  const auto failed = [](ProjectInitErrorKind kind) { return ProjectInitError{kind}; };
  // Several rows set two causes at once to pin down which one wins: a cancelled preparation over a
  // stalled one, a corrupt recording over a failed download, and arriving files over missing ones.
  // A change in the order of the checks shows up here.
  const struct {
    ProjectState project;
    DetailsBody body;
  } cases[] = {
      {{.syncStatus = Idle}, DetailsBody::Loading},
      {{.syncStatus = Synced}, DetailsBody::Editable},
      {{.syncStatus = NotDownloaded}, DetailsBody::CloudOnly},
      {{.syncStatus = Downloading}, DetailsBody::Loading},
      {{.syncStatus = Downloading, .files = {.totalFileCount = 2}}, DetailsBody::LocalAudio},
      {{.syncStatus = Error, .files = {.downloadFailed = true}}, DetailsBody::DownloadFailed},
      {{.syncStatus = Error}, DetailsBody::ProjectFailed},
      {{.syncStatus = Error, .files = {.normalizationFailed = true}}, DetailsBody::PreparationFailed},
      {{.syncStatus = Error, .files = {.normalizationFailed = true, .normalizationStalled = true}},
       DetailsBody::PreparationStalled},
      {{.syncStatus = Error, .files = {.normalizationFailed = true, .normalizationLacksRoom = true}},
       DetailsBody::PreparationLacksRoom},
      {{.syncStatus = Error,
        .files = {.normalizationFailed = true, .normalizationStalled = true},
        .normalizationCancelled = true},
       DetailsBody::PreparationCancelled},
      {{.syncStatus = Error, .files = {.downloadFailed = true}, .isCorruptRecording = true},
       DetailsBody::Corrupt},
      // Only one that is older, or lost, has to be reset. Others may open the next time.
      {{.projectInitError = failed(ProjectInitErrorKind::SchemaMismatch), .syncStatus = Synced},
       DetailsBody::OlderProject},
      {{.projectInitError = failed(ProjectInitErrorKind::Lost), .syncStatus = Synced},
       DetailsBody::DamagedProject},
      {{.projectInitError = failed(ProjectInitErrorKind::Damaged), .syncStatus = Synced},
       DetailsBody::OpeningFailed},
      {{.projectInitError = failed(ProjectInitErrorKind::Unknown), .syncStatus = Synced},
       DetailsBody::OpeningFailed},
      {{.projectInitError = failed(ProjectInitErrorKind::Cancelled), .syncStatus = Synced},
       DetailsBody::Editable},
      {{.projectInitError = failed(ProjectInitErrorKind::FilesMissing), .syncStatus = Synced},
       DetailsBody::FilesMissing},
      {{.projectInitError = failed(ProjectInitErrorKind::FilesMissing),
        .syncStatus = Downloading,
        .files = {.totalFileCount = 2}},
       DetailsBody::LocalAudio},
  };
  for (const auto& [project, body] : cases) EXPECT_EQ(detailsBodyOf(project), body);
}

TEST(LocalAudio, FirstArrivesAndThenIsMadeReady) {
  // Two had come before; of the others half is here.
  const auto arriving =
      LocalAudioProgress::of({.downloadedFileCount = 2, .totalFileCount = 4}, {.expectedFiles = 2,
                                                                               .bytesDownloaded = 5 << 20,
                                                                               .bytesTotal = 10 << 20,
                                                                               .totalsKnown = true,
                                                                               .bytesPerSecond = 1 << 20});
  // Two files are done, so the third is the current one.
  EXPECT_EQ(arriving.title, "Downloading file 3 of 4");
  // Two files from before and half of the other two: (2 + 0.5 * 2) / 4. The shares in this test
  // are exact in binary, so they can be compared without a tolerance.
  EXPECT_EQ(arriving.fraction, 0.75);
  // Only the two files being fetched count here, 5 of 10 MB.
  EXPECT_EQ(arriving.running, 0.5);
  EXPECT_EQ(arriving.bytes, "5.0 of 10.0 MB");
  EXPECT_EQ(arriving.speed, "1.0 MB/s");
  const RecordingAttachmentSyncSnapshot one{.totalFileCount = 1};
  // `totalsKnown` isn't set, so the 10 MB are shown as a lower bound.
  EXPECT_EQ(LocalAudioProgress::of(one, {.bytesDownloaded = 4 << 20, .bytesTotal = 10 << 20}).bytes,
            QString::fromUtf8("4.0 of ≥10.0 MB"));
  // The only file is here and nothing says that preparation has begun. That already counts as
  // preparing, with a share of zero and not an empty one.
  const auto arrived = LocalAudioProgress::of({.downloadedFileCount = 1, .totalFileCount = 1}, {});
  EXPECT_TRUE(arrived.isPreparing);
  EXPECT_EQ(arrived.fraction, 0);
  // `isNormalizing` is enough without a count of files to prepare. With fewer than two of them the
  // title has no numbers.
  const auto prepared = LocalAudioProgress::of(
      {.downloadedFileCount = 1, .totalFileCount = 1, .isNormalizing = true, .normalizationFraction = 0.25},
      {});
  EXPECT_EQ(prepared.title, "Preparing audio");
  EXPECT_EQ(prepared.fraction, 0.25);
}
