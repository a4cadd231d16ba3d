#include "app/start/window_journey.h"
#include "app/testing/exported_file.h"

namespace in_the_window {

namespace {

/// How loud a stretch of sound is, in decibels.
double levelOf(const std::vector<float>& sound, double from, double to) {
  double sum = 0;
  const auto begin = size_t(from * ExportedFile::kRate), end = size_t(to * ExportedFile::kRate);
  for (size_t i = begin; i < end; i++) sum += double(sound.at(i)) * sound[i];
  return 10 * std::log10(sum / double(end - begin) + 1e-12);
}

}  // namespace

TEST_F(Journey, AudioView) {
  const QString talk = folder.path("talk.mp3"), exports = folder.path("exports/");
  speakToFile("Welcome to the show. Today we talk about the history of the city. It is a long story.", talk);
  QDir().mkpath(exports);
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(talk, QPoint(900, 400));
  ASSERT_TRUE(says("title", "Welcome to the show"));
  ASSERT_TRUE(edits());
  view->doubleClick(at(wordAt("history")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("history", false));
  const QString edited = text();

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
  ASSERT_TRUE(view->waitFor([&] { return multitrack.isReady(); }, 30'000)) << multitrack.error().toStdString();
  const PreparationTrack track = multitrack.tracks().first();
  ASSERT_TRUE(shows("waveform-" + track.id));
  shootBoth("audio-view");
  const QQuickItem* lane = view->item("waveform-" + track.id);
  const auto place = [&](double share, double gain) {
    return lane->mapToScene({lane->width() * share, lane->height() / 2 + (1 - gain) * 40}).toPoint();
  };
  for (const double share : {0.6, 0.62, 0.98}) {
    view->click(place(share, 1));
    ASSERT_TRUE(view->waitFor([&] { return !multitrack.tracks().first().points.isEmpty(); }));
  }
  ASSERT_TRUE(view->waitFor([&] { return multitrack.tracks().first().points.size() == 3; }));
  view->press(place(0.8, 1), Qt::LeftButton, Qt::AltModifier);
  for (const double gain : {0.8, 0.5, 0.2, 0.1}) view->hover(place(0.8, gain));
  view->release(place(0.8, 0.1));
  ASSERT_TRUE(view->waitFor([&] { return multitrack.tracks().first().points.last().gain < 0.3; }));
  shootBoth("audio-view-lowered");

  view->click("publish");
  ASSERT_TRUE(view->waitFor([&] { return !view->find("publish"); }, 60'000)) << multitrack.error().toStdString();
  ASSERT_TRUE(reads("Welcome"));
  EXPECT_EQ(text(), edited);
  shootBoth("audio-view-updated");
  const std::vector<float> after = heard("after.wav");
  ASSERT_NEAR(double(after.size()), double(before.size()), 8);
}

}  // namespace in_the_window
