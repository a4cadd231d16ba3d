/*
 * Speech is written to a file, dropped into the window and edited, then exported once before and
 * once after its end is turned down in the multitrack view and published. The two exports are
 * judged by how much louder their end is than their beginning, and the edited text must come
 * through publishing unchanged. Last, the recording is deleted under the open view and published
 * again. The steps build on one another, so they wait for the state that the next click needs.
 */
#include "app/start/testing/window_journey.h"
#include "app/testing/exported_file.h"

namespace in_the_window {

namespace {

/// How much louder the end of a sound is than its beginning, in decibels.
double riseOf(const std::vector<float>& sound) {
  // The sum is divided by the share, not by the number of samples; that factor is the same in both
  // ranges and cancels in the ratio. The tiny addend keeps the logarithm finite for silence.
  const auto power = [&](double from, double to) {
    double sum = 0;
    for (auto i = size_t(from * double(sound.size())); i < size_t(to * double(sound.size())); i++)
      sum += double(sound[i]) * sound[i];
    return sum / (to - from) + 1e-12;
  };
  // The end is taken between the points later set at 0.62 and 0.98, the beginning well before the
  // one at 0.6.
  return 10 * std::log10(power(0.75, 0.95) / power(0.1, 0.4));
}

}  // namespace

TEST_F(Journey, AudioView) {
  const QString talk = folder.path("talk.mp3"), exports = folder.path("exports/");
  speakToFile("Welcome to the program. Today we talk about the history of the city. It is a long story.",
              talk);
  QDir().mkpath(exports);
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(talk, QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));  // Too short for a title of its own.
  ASSERT_TRUE(edits());
  view->doubleClick(at(wordAt("history")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("history", false));
  const QString edited = text();

  // Needs a new name for each export, as an existing file would end the wait at once.
  const auto heard = [&](const QString& name) {
    const QString path = exports + name;
    const auto person = FilePicker::answerWith([&](const FileQuestion&) { return QStringList(path); });
    EXPECT_TRUE(view->waitFor([&] { return isFree(view->find("export")); }, 10'000));
    view->click("export");
    EXPECT_TRUE(shows("exportType"));
    view->click("choose Preset");
    view->click("optionSoundCloud");
    view->click("startExport");
    EXPECT_TRUE(view->waitFor([&] { return QFile::exists(path); }, 60'000));
    return ExportedFile(path).samples();
  };
  const std::vector<float> before = heard("before.wav");

  // The recording's own audio is one track, whose end is turned down.
  view->click("multitrack_view_toggle_multitrack");
  MultitrackCubit& multitrack = *holders->account()->multitrack();
  ASSERT_TRUE(view->waitFor([&] { return multitrack.isReady(); }, 30'000))
      << multitrack.error().toStdString();
  const PreparationTrack track = multitrack.tracks().first();
  ASSERT_TRUE(shows("waveform-" + track.id));
  shootBoth("audio-view");
  const QQuickItem* lane = view->item("waveform-" + track.id);
  // Full gain lies at the lane's middle, and a tenth less is 4 pixels lower: gain 0.1 is 36 below
  // it.
  const auto place = [&](double share, double gain) {
    return lane->mapToScene({lane->width() * share, lane->height() / 2 + (1 - gain) * 40}).toPoint();
  };
  // The point at 0.6 stays at full gain, so the fall happens between 0.6 and 0.62 and the
  // beginning keeps its level.
  for (const double share : {0.6, 0.62, 0.98}) {
    view->click(place(share, 1));
    ASSERT_TRUE(view->waitFor([&] { return !multitrack.tracks().first().points.isEmpty(); }));
  }
  // The first point alone satisfies the wait in the loop, but the drags below index the second and
  // third.
  ASSERT_TRUE(view->waitFor([&] { return multitrack.tracks().first().points.size() == 3; }));
  for (const int point : {1, 2}) {
    const double share = point == 1 ? 0.62 : 0.98;
    view->drag(place(share, 1), place(share, 0.1));
    ASSERT_TRUE(view->waitFor([&] { return multitrack.tracks().first().points[point].gain < 0.3; }));
  }
  shootBoth("audio-view-lowered");

  ASSERT_TRUE(view->waitFor([&] { return isFree(view->find("publish")); }, 20'000));
  view->click("publish");
  ASSERT_TRUE(view->waitFor([&] { return !view->find("publish"); }, 60'000))
      << multitrack.error().toStdString();
  ASSERT_TRUE(reads("Welcome"));
  EXPECT_EQ(text(), edited);
  shootBoth("audio-view-updated");
  const std::vector<float> after = heard("after.wav");
  EXPECT_NEAR(double(after.size()), double(before.size()), 8);
  // An overall change of level by the export cancels here, because riseOf compares two parts of
  // the same sound.
  EXPECT_LT(riseOf(after), riseOf(before) - 8);

  // Another device may delete the recording meanwhile. No list shows it then, and nothing waits for one.
  view->click("multitrack_view_toggle_multitrack");
  ASSERT_TRUE(view->waitFor([&] { return multitrack.isReady() && isFree(view->find("publish")); }, 30'000));
  RecordingCubit& library = *holders->account()->recordings();
  ASSERT_TRUE(resultOf(library.deleteRecording(library.selectedPodcast().id)));
  ASSERT_TRUE(view->waitFor([&] { return library.state().watchedPodcasts.isEmpty(); }));
  view->click("publish");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("publish"); }, 60'000));
}

}  // namespace in_the_window
