/*
 * Takes prepared tracks through the running program. The first test imports two files, uploads
 * them, starts the program again on other folders as a second computer, and downloads them there.
 * The second mixes two files, links the mix to a recording whose upload failed, and imports in its
 * place, which has to open the same sources again.
 */
#include "app/attachments/multitrack/multitrack_attachment_queue.h"
#include "app/models/record_stamps.h"
#include "app/testing/journey.h"
#include "core/files/files.h"
#include "packages/file_picker/file_picker.h"
#include "testing/wait_for.h"

namespace {

// Writes into the caller's preparation, which must outlive the task. Files are imported one after
// the other, so sources[i] belongs to tracks[i], as the comparison on the second computer needs.
Task<> import(std::shared_ptr<MultitrackAttachmentQueue> queue, MultitrackPreparation& preparation,
              QStringList tracks) {
  for (const QString& track : tracks)
    preparation.sources << co_await queue->importSource(preparation.id, track);
}

}  // namespace

TEST_F(Journey, TracksReachASecondComputer) {
  const QStringList tracks{folder.path("ann.wav"), folder.path("bob.wav")};
  writeFileAtomically(tracks[0], QByteArray(9 << 20, 'a'));  // More than is sent in one part.
  writeFileAtomically(tracks[1], "b");
  const auto here = session->state().multitrackQueue;
  MultitrackPreparation preparation{.id = newId(), .title = "Talk"};
  resultOf(here->whileImporting([&] { return import(here, preparation, tracks); }));
  // What save() returns is kept, since the copy that arrives must equal it.
  preparation = resultOf(here->save("state", storedNow(), preparation));
  // The upload is still waiting, and signing out now is refused.
  EXPECT_THROW(resultOf(session->signOut({})), MultitrackSignOutBlocked);
  ASSERT_TRUE(waitFor([&] { return resultOf(here->repository().getWaitingForUpload()).isEmpty(); }));

  endProgram();
  // Between the end and the start, so that the second program finds none of the first one's files.
  AppPaths::setRoots({folder.path("second computer"), folder.path("second cache"), {}});
  startProgram();
  const auto there = session->state().multitrackQueue;
  ASSERT_TRUE(there);
  ASSERT_TRUE(waitFor([&] { return !resultOf(there->repository().getAll()).isEmpty(); }));
  const MultitrackPreparation arrived = resultOf(there->repository().getAll())[0];
  EXPECT_EQ(arrived, preparation);
  // The preparation arrives before its sound, which has to be requested.
  EXPECT_FALSE(resultOf(there->available(arrived)));
  resultOf(there->requestDownload(arrived));
  ASSERT_TRUE(waitFor([&] { return resultOf(there->available(arrived)); }));
  for (int i = 0; i < 2; i++)
    EXPECT_EQ(readFile(resultOf(there->sourceFile(arrived.sources[i]))), readFile(tracks[i]));
  resultOf(there->deletePreparation(arrived));
  EXPECT_EQ(QDir(AppPaths::storageRoot() + "/multitrack").entryList(QDir::Files), QStringList());
}

TEST_F(Journey, TheTracksOfAMixThatFailedAreMixedAgain) {
  const QStringList tracks{folder.path("ann.wav"), folder.path("bob.wav")};
  for (const QString& track : tracks) speakToFile("hello", track);
  MultitrackCubit& multitrack = *account->multitrack();
  ASSERT_EQ(resultOf(multitrack.importFiles(tracks, {})), std::nullopt);
  const MultitrackPreparation mixed = multitrack.selected();
  resultOf(session->db()->execute(
      "INSERT INTO recordings(id, owner_id, title, status, created_at) VALUES ('r', ?, 'Talk', ?, ?)",
      {session->getUserId().value(), int(RecordingStatus::UploadFailed), storedNow()}));
  resultOf(multitrack.linkRecording(mixed, "r"));
  ASSERT_TRUE(becomes("r", RecordingStatus::UploadFailed));
  // The link must have reached the cubit's list before the import looks for it.
  ASSERT_TRUE(waitFor([&] { return multitrack.preparations()[0].recordingId == "r"; }));

  // The sources are known already, so a question for a file is a failure.
  const auto nobody = FilePicker::answerWith([](const FileQuestion&) -> QStringList {
    ADD_FAILURE() << "the user has no file of a mix";
    return {};
  });
  resultOf(account->imports()->importInPlaceOf(*library().state().find("r"), true));
  EXPECT_EQ(multitrack.selected().sources, mixed.sources);
  // The reopened preparation no longer belongs to the failed recording, which vanishes below.
  EXPECT_FALSE(multitrack.selected().recordingId);
  EXPECT_EQ(navigation->section(), NavigationSection::Multitrack);
  EXPECT_TRUE(waitFor([&] { return !library().state().find("r"); }));
}
