/*
 * Takes two overlapping microphone tracks through the window until they are one published
 * recording, then repeats the mix from a second set of data folders. The tracks are made with
 * ffmpeg, dropped, aligned, mixed and edited; a restart and a trip through the trash must leave
 * those edits unchanged. The decoded mix from the first computer is kept and compared byte for
 * byte with that of the second. Uploads have to be finished before the folders change, since the
 * second start has only the account to draw on.
 */
#include "app/start/testing/window_journey.h"
#include "core/wire/transcript.h"

namespace in_the_window {

namespace {

/// When the second voice begins, and when both have said all, in seconds.
constexpr int kTurn = 8, kEnd = 18;

/// Two people at one table, each with a microphone that hears the other, too. The second one was started a
/// second later.
QStringList recordTalk(const TemporaryFolder& folder) {
  // The speech comes from the test data of pocketsphinx, which has to be installed at this path,
  // and so does ffmpeg on the search path.
  const QString data = "/usr/share/pocketsphinx/test/data/";
  QStringList arguments{"-v", "error", "-y", "-i",
                        data + "librivox/sense_and_sensibility_01_austen_64kb-0870.wav"};
  // Input 0 is the reading, inputs 1 to 5 are the short card phrases that are joined into the
  // second voice.
  for (int i = 1; i <= 5; i++) arguments << "-i" << data + QStringLiteral("cards/00%1.wav").arg(i);
  const QStringList tracks{folder.path("Ann.wav"), folder.path("Ben.flac")};
  for (int i = 0; i < 2; i++) {
    // For Ann the reading has volume 1 and the cards 0.25, from 0 to 18 s. For Ben the volumes are
    // swapped and the cut starts at 1, so his file lasts 17 s. The cards begin after 8000 ms,
    // which has to match kTurn. arg() fills the lowest free number first: the two volumes go in
    // together, then the end, then the start. normalize=0 keeps amix from changing the volumes.
    const QString filter =
        QStringLiteral(
            "[0:a]aresample=48000,volume=%1,apad=whole_dur=%3[a];"
            "[1:a][2:a][3:a][4:a][5:a]concat=n=5:v=0:a=1,aresample=48000,volume=%2,adelay=8000:all=1,"
            "apad=whole_dur=%3[b];"
            "[a][b]amix=inputs=2:normalize=0,atrim=start=%4:end=%3,asetpts=N/SR/TB")
            .arg(i == 0 ? "1" : "0.25", i == 0 ? "0.25" : "1")
            .arg(kEnd)
            .arg(i);
    EXPECT_EQ(QProcess::execute("ffmpeg", arguments + QStringList{"-filter_complex", filter, tracks[i]}), 0);
  }
  return tracks;
}

/// What another program reads out of a sound file, as frames of 48 kHz.
QByteArray decoded(const QString& path) {
  QProcess program;
  // Without a rate of its own the command keeps that of the file, so the length of the result also
  // tells whether it was 48 kHz. Each frame is two samples of three bytes.
  program.start("ffmpeg", {"-v", "error", "-i", path, "-f", "s24le", "-ac", "2", "-"});
  EXPECT_TRUE(program.waitForFinished(60'000) && program.exitCode() == 0);
  return program.readAllStandardOutput();
}

}  // namespace

/// Two microphones become a recording, and another computer makes the same of them.
TEST_F(Journey, Multitrack) {
  // Fetched at each use, because every restart makes a new account. It may be called only once
  // there is one.
  const auto multitrack = [&]() -> MultitrackCubit& { return *holders->account()->multitrack(); };
  const auto isReady = [&] { return view->waitFor([&] { return multitrack().isReady(); }, 60'000); };
  const auto mix = [&] {
    const auto file = resultOf(multitrack().render());
    EXPECT_TRUE(file) << multitrack().error().toStdString();
    // An empty path after a failed rendering lets the test go on to fail where the file is
    // decoded.
    return file.value_or(QString());
  };
  // From Home to the tracks' own page.
  const auto opensPage = [&](const QString& button = "setUpTracks") {
    // The button may be there before the tracks are ready, so both are awaited before the click.
    const auto isOffered = [&] { return isFree(view->find(button)) && multitrack().isReady(); };
    if (!shows(button) || !view->waitFor(isOffered, 60'000)) return false;
    view->click(button);
    return shows("publish") && isReady() && view->waitFor([&] { return isFree(view->find("publish")); });
  };
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(recordTalk(folder), QPoint(900, 400));
  ASSERT_TRUE(shows("track Ann.wav") && shows("track Ben.flac")) << multitrack().error().toStdString();
  shootBoth("multitrack-dropped");
  ASSERT_TRUE(opensPage()) << multitrack().error().toStdString();
  ASSERT_EQ(multitrack().tracks().size(), 2);
  shootAtAllSizes("multitrack-page");

  // Aligned, and each voice in its own microphone alone.
  resultOf(multitrack().edit(multitrack().tracks()[1].id, {.offset = 1}));
  EXPECT_EQ(multitrack().duration(), kEnd);
  view->click("auto-mix");
  ASSERT_TRUE(view->waitFor(
      [&] { return view->find("auto-mix-applied") && view->item("auto-mix-applied")->isVisible(); }, 60'000));
  const QList<PreparationTrack> mixed = multitrack().tracks();
  for (const PreparationTrack& track : mixed)
    EXPECT_FALSE(track.points.isEmpty()) << track.name.toStdString();
  // Undo must take the automatic mix away, and redo must bring back exactly the same points, not
  // merely some.
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(view->waitFor([&] { return multitrack().tracks()[0].points.isEmpty(); }));
  view->key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_TRUE(view->waitFor([&] { return multitrack().tracks() == mixed; }));
  multitrack().setDereverb(mixed[0].id, 2);
  // The value is set before the work behind it is done; the pending list has to be empty as well.
  EXPECT_TRUE(view->waitFor(
      [&] {
        return multitrack().tracks()[0].dereverb == 2 && multitrack().state().dereverbPending.isEmpty();
      },
      60'000));
  multitrack().renamePreparation("Harbour talk");
  // Written out before the window closes, so that the next start finds the title and the edits.
  resultOf(multitrack().flushPendingChanges());
  shootBoth("multitrack-mixed");
  const QList<PreparationTrack> edited = multitrack().tracks();

  // The next start of the program, and the recording.
  closeWindow();
  startProgram();
  openWindow();
  ASSERT_TRUE(
      view->waitFor([&] { return holders->account() && !multitrack().preparations().isEmpty(); }, 60'000));
  // A copy, because it is used long after this list and even this window have gone.
  const MultitrackPreparation preparation = multitrack().preparations().first();
  const QString card = "card " + preparation.id, deleted = "deleted " + preparation.title;
  ASSERT_TRUE(shows(card));
  // Answers the question that deleting asks; it is held until the end of the test.
  const auto person = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  chooseFrom(card, "Delete");
  view->click("trash");
  ASSERT_TRUE(shows(deleted));
  shootBoth("multitrack-trash");
  chooseFrom(deleted, "Restore");
  ASSERT_TRUE(view->waitFor([&] { return !multitrack().preparations().isEmpty(); }, 20'000));
  view->click("podcasts");
  ASSERT_TRUE(shows(card));
  view->click(card);
  ASSERT_TRUE(opensPage()) << multitrack().error().toStdString();
  // Neither the restart nor the way into the trash and back may have changed a track.
  EXPECT_EQ(multitrack().tracks(), edited);
  const QByteArray sound = decoded(mix());
  // 18 s x 48,000 frames x 2 channels x 3 bytes = 5,184,000 bytes.
  EXPECT_EQ(sound.size(), kEnd * 48'000 * 2 * 3);

  view->click("publish");
  // The page closes itself when publishing has succeeded, so the vanished button is the sign.
  ASSERT_TRUE(view->waitFor([&] { return !view->find("publish"); }, 60'000))
      << multitrack().error().toStdString();
  RecordingCubit& library = *holders->account()->recordings();
  const auto id = multitrack().preparations().first().recordingId;
  ASSERT_TRUE(id);
  EXPECT_EQ(library.selectedPodcast().id, *id);
  // Worked out at each call, as the recording may get a transcript file id later. Until then the
  // file is sought under the recording's own id.
  const auto transcript = [&] {
    const auto recording = resultOf(library.getFullRecording(*id));
    const QString file = recording ? recording->transcriptFileId.value_or(*id) : *id;
    return AppPaths::storageRoot() + "/transcripts/" + file + ".json";
  };
  ASSERT_TRUE(view->waitFor([&] { return QFile::exists(transcript()); }, 60'000));
  ASSERT_TRUE(shows("edit") && shows("linkedMultitrack"));
  EXPECT_TRUE(says("title", "Harbour talk"));
  shootBoth("multitrack-recording");
  // What is pressed at the end of a line ends where the others do.
  const auto endOf = [&](const QQuickItem* item) { return item->mapToScene({item->width(), 0}).x(); };
  const QString track = "preparation-play-" + multitrack().tracks()[0].id;
  ASSERT_TRUE(shows("playComposition") && shows(track));
  const double end = endOf(view->item("playComposition"));
  EXPECT_EQ(endOf(view->item(track)), end);
  EXPECT_EQ(endOf(view->item("openAudioView")), end);
  EXPECT_EQ(endOf(view->item("burger")->parentItem()), end);
  // Start times are in milliseconds: a word at 7900 is early, one at 8000 is late. Words on both
  // sides of the turn show that both voices are in the mix.
  int early = 0, late = 0;
  for (const auto& word : Transcript::fromFile(readFile(transcript())).words)
    (word.start < kTurn * 1000 ? early : late)++;
  EXPECT_GT(early, 3);
  EXPECT_GT(late, 1);

  // Another computer of the same person.
  ASSERT_TRUE(view->waitFor(
      [&] {
        // The recording's files, the queue as a whole and this preparation are asked separately;
        // all three must have nothing left to send.
        return isAllUploaded() &&
               !resultOf(session->state().multitrackQueue->repository().hasPendingUploads()) &&
               !resultOf(session->state().multitrackQueue->repository().preparationHasPendingUploads(
                   preparation.id));
      },
      60'000));
  closeWindow();
  // Changed between closing and starting, so that the new program opens on new folders and has
  // nothing local to fall back on.
  AppPaths::setRoots({folder.path("second data"), folder.path("second cache"), {}});
  startProgram();
  openWindow();
  ASSERT_TRUE(
      view->waitFor([&] { return holders->account() && !multitrack().preparations().isEmpty(); }, 60'000));
  ASSERT_TRUE(shows("card " + *id));
  view->click("card " + *id);
  // The recording and its tracks are fetched one after the other, each with the same button, so
  // the second notice is awaited before the second click.
  for (const char* files : {"cloudOnly", "multitrackDownload"}) {
    ASSERT_TRUE(view->waitFor([&] { return isFree(view->find(files)); }, 60'000)) << files;
    view->click("download");
  }
  ASSERT_TRUE(opensPage("openAudioView")) << multitrack().error().toStdString();
  // The mix has to come out identical from the downloaded tracks and the synchronised edits.
  EXPECT_EQ(decoded(mix()), sound);
}

}  // namespace in_the_window
