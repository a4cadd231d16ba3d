/*
 * Takes imported tracks through a whole Home window with the engine in use. One test drops a
 * refused pair and then an accepted one, and listens to a track; the other plays tracks and
 * expects them to stop when a recording is played and when another card is opened. Both skip if
 * the engine already runs in this process, and both set the audio variable before EngineInUse is
 * made.
 */
#include "app/views/home/detail/recording_details.h"
#include "app/views/home/testing/home_window.h"
#include "app/views/multitrack/testing/multitrack_window.h"

TEST(MultitrackImport, SeveralFilesBecomeAPreparationUnlessThatIsRefused) {
  if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  const EngineInUse engine;
  HomeWindow home;
  const QPoint here(900, 400);
  home.drop({"/a.wav", "/b.mp4"}, here);
  EXPECT_EQ(notices(),
            QStringList("Import cancelled: video files must be imported on their own. Multitrack recordings "
                        "accept audio files only."));
  home.drop(speakInTurns(home.session.folder, 2, 8), here);
  EXPECT_TRUE(home.view->waitFor([&] { return home.navigation->section() == NavigationSection::Multitrack; },
                                 30'000));
  EXPECT_TRUE(home.view->waitFor([&] { return home.view->find("track Guest 2.wav"); }));
  shootBoth(*home.view, "multitrack-section");

  // Who has listened to a track mixes from the beginning.
  const MultitrackCubit& multitrack = *home.account->multitrack();
  ASSERT_TRUE(home.view->waitFor([&] { return multitrack.isReady(); }, 30'000));
  home.view->click("preparation-play-" + multitrack.tracks()[1].id);
  // Playback must have left the start first, or the position of 0 expected below would prove
  // nothing.
  ASSERT_TRUE(home.view->waitFor([&] { return multitrack.position() > 0.2; }, 10'000));
  home.view->key(Qt::Key_Return);  // As on a recording.
  EXPECT_TRUE(home.view->waitFor([&] { return !multitrack.isPlaying(); }));
  EXPECT_EQ(multitrack.position(), 0);
}

TEST(MultitrackImport, TracksFallSilentBeforeACompositionIsPlayedAndWhenTheirPageGoes) {
  if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  const EngineInUse engine;
  HomeWindow home;
  home.add("1", "Pilot");
  home.add("2", "Harbour");
  ASSERT_TRUE(home.shows("Pilot") && home.lists("2"));
  MultitrackCubit& multitrack = *home.account->multitrack();
  ASSERT_EQ(resultOf(multitrack.importFiles(speakInTurns(home.session.folder, 2, 30), {})), std::nullopt);
  ASSERT_TRUE(home.view->waitFor([&] { return multitrack.isReady(); }, 30'000));
  resultOf(multitrack.play(multitrack.tracks().first().id));
  // Without this check the wait for silence below would also pass if the tracks had never started.
  ASSERT_TRUE(multitrack.isPlaying());

  RecordingDetails details;
  details.setAccount(home.account.get());
  details.setInitial(*home.account->recordings()->state().find("1"));
  details.togglePlayback("1");
  EXPECT_TRUE(home.view->waitFor([&] { return !multitrack.isPlaying(); }));

  // The first half left the tracks silent, so they are started again before the second way of
  // stopping them is tried.
  resultOf(multitrack.play(multitrack.tracks().first().id));
  ASSERT_TRUE(multitrack.isPlaying());
  home.view->click("card 2");
  EXPECT_TRUE(home.view->waitFor([&] { return !multitrack.isPlaying(); }));
}
