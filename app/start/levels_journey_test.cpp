/*
 * Checks that the level shown for a clip or for selected words is the one that the editing state
 * holds. An episode of music followed by a voice in hiss is made, imported and separated, which
 * gives the noise clips to work on. The test then sets one level for all noise and another for a
 * few words, by slider and by direct call, and compares both sides after each step. A stretch with
 * its own level is a section in the background state and splits the noise clip on the timeline.
 */
#include <random>

#include "app/start/testing/window_journey.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/separation.h"
#include "app/testing/notices.h"
#include "testing/recorded_sound.h"

namespace in_the_window {

namespace {

/// Eight seconds of music, then a voice in hiss.
void recordEpisode(const QString& path) {
  std::vector<float> samples = recordedMusic("macroform-cold_day", 8);
  const std::vector<float> speech = recordedSpeech();
  // Twenty seconds are 20 * 48000 * 2 = 1,920,000 floats, as the two channels alternate. The
  // recorded speech has to be at least that long.
  samples.insert(samples.end(), speech.begin(), speech.begin() + 20 * 48000 * 2);
  // The fixed seed gives the same hiss on each run with the same standard library.
  std::mt19937 random(7);
  std::normal_distribution<float> hiss(0, 0.008f);
  // Halving leaves room for the hiss to be added. It begins at sample 8 * 48000 * 2 = 768,000,
  // where the eight seconds of music end, so noise lies under the voice alone.
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = 0.5f * samples[i] + (i < 8 * 48000 * 2 ? 0 : hiss(random));
  writeFileAtomically(path + ".raw", {reinterpret_cast<const char*>(samples.data()),
                                      qsizetype(samples.size() * sizeof(float))});
  // Raw samples have no header, so format, rate and channels are given before the input and must
  // match how the samples were laid out above.
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-y", "-f", "f32le", "-ar", "48000", "-ac", "2", "-i",
                                         path + ".raw", path}),
            0);
}

}  // namespace

TEST_F(Journey, EveryLevelSaysWhatIsHeard) {
  recordEpisode(folder.path("talk.wav"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.wav"), QPoint(900, 400));
  // Import and separation take far longer than an edit, hence two minutes here and 20 seconds in
  // soon below.
  const auto becomes = [&](const std::function<bool()>& condition) {
    return view->waitFor(condition, 120'000);
  };
  ASSERT_TRUE(becomes([&] { return isFree(view->find("edit")); }));
  ASSERT_TRUE(edits());
  const auto isIdle = [&] {
    return editing().session().isOpen() && !editing().state().busy.isBusy &&
           !editing().state().project.isAnalyzingAudio;
  };
  const auto background = [&]() -> const BackgroundState& { return editing().state().sound.background; };
  const auto allNoise = [&] { return background().backgroundNoiseGlobalDb; };
  ASSERT_TRUE(becomes(isIdle));
  // The clips that the rest of the test clicks on exist only after the separation.
  resultOf(editing().separation().applySeparation(editing().scope(), true, true), 120'000);
  ASSERT_TRUE(background().hasBackgroundNoise && background().hasSeparatedMusicClips);

  const VideoTimelineArea* lanes = openEditor()->lanes();
  // Gives the middle of each clip whose name begins like this, in scene coordinates, so that it
  // can be clicked. The places hold only until the next edit changes the clips.
  const auto boxes = [&](const QString& name) {
    std::vector<QPoint> places;
    for (const auto& box : lanes->boxes())
      if (box.name.startsWith(name)) places.push_back(lanes->mapToScene(box.place.center()).toPoint());
    return places;
  };
  const auto opensLevel = [&](QPoint clip) {
    view->click(clip);
    return shows("channelGain");
  };
  const auto shownLevel = [&] { return view->item("channelGain")->property("value").toDouble(); };
  // Waits until the slider is gone, as the next opensLevel would otherwise be content with the old
  // one.
  const auto closeLevel = [&] {
    view->key(Qt::Key_Escape);
    EXPECT_TRUE(becomes([&] { return !view->find("channelGain"); }));
  };
  ASSERT_TRUE(becomes([&] { return boxes("Background noise").size() == 1; }));

  // A clip without a level of its own says that of all noise, and sets it.
  resultOf(editing().levels().setBackgroundNoiseGlobalDb(editing().scope(), {-20}));
  ASSERT_TRUE(opensLevel(boxes("Background noise")[0]));
  EXPECT_TRUE(becomes([&] { return shownLevel() == -20; }));
  shootBoth("noise-level");
  const QPoint handle = view->middle("handle");
  view->drag(handle, handle + QPoint(60, 0));
  EXPECT_TRUE(becomes([&] { return isIdle() && allNoise() > -15 && allNoise() == shownLevel(); }));
  // Without a section, the drag has changed the level of all noise and not that of one stretch.
  EXPECT_TRUE(background().backgroundNoiseSections.isEmpty());
  closeLevel();

  const auto soon = [&](const std::function<bool()>& condition) { return view->waitFor(condition, 20'000); };

  // The panel for words offers what can be set there: noise, but no music where none plays.
  int spoken = surface()->transcript().wordCount() / 2;
  while (surface()->transcript().word(spoken).isSilence) spoken++;
  // The double click selects one word and the four key presses widen the selection, so the level
  // is set for a stretch of words.
  view->doubleClick(at(spoken));
  for (int i = 0; i < 4; i++) view->key(Qt::Key_Right, Qt::ShiftModifier);
  view->rightClick(at(spoken));
  ASSERT_TRUE(shows("menu Volume"));
  view->click("menu Volume");
  ASSERT_TRUE(soon([&] { return isFree(view->find("segmentNoise")); }));
  EXPECT_FALSE(view->find("segmentMusic"));
  const auto* words = view->item("selectionVolume");
  const auto shownOfWords = [&] { return words->property("value").toDouble(); };
  const auto setWords = [&](double part) {
    // Clicks the slider at a part of its width, close to its lower edge.
    view->click(words->mapToScene({words->width() * part, words->height() - 6}).toPoint());
  };
  shootBoth("words-level");  // The first frame gives it its place.
  view->click("segmentNoise");
  // These words have no level of their own yet, so the slider shows that of all noise.
  EXPECT_TRUE(soon([&] { return shownOfWords() == allNoise(); }));
  setWords(0.3);
  ASSERT_TRUE(soon([&] { return isIdle() && background().backgroundNoiseSections.size() == 1; }));
  const double own = background().backgroundNoiseSections[0].gainDb;
  EXPECT_LT(own, -10);
  EXPECT_EQ(shownOfWords(), own);

  // What is refused is told, and the slider goes back.
  {
    // The mark lasts until the end of this block and makes the editor refuse the change. The
    // toasts are cleared after it, so the notice that is found comes from this attempt.
    const BusyMark busy = editing().session().busy().mark(BusyReason::pasting);
    OrvoToast::reset();
    setWords(0.8);
    EXPECT_TRUE(soon([&] { return notices().contains("The editor is busy."); }));
    EXPECT_TRUE(soon([&] { return shownOfWords() == own; }));
  }
  OrvoToast::reset();
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(soon([&] { return !view->find("selectionVolume"); }));

  // It is an edit of these words, and is taken back like one.
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(soon([&] { return isIdle() && background().backgroundNoiseSections.isEmpty(); }));
  view->key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_TRUE(soon([&] { return isIdle() && background().backgroundNoiseSections.size() == 1; }));

  // The level of all noise reaches all but these words, until they are given the same one again.
  resultOf(editing().levels().setBackgroundNoiseGlobalDb(editing().scope(), {-40}));
  // The words with their own level split the noise in three: before them, the words themselves and
  // after them. So clip 0 should say -40 and clip 1 the level in own.
  ASSERT_TRUE(soon([&] { return boxes("Background noise").size() == 3; }));
  const auto says = [&](QPoint clip, double level) {
    EXPECT_TRUE(opensLevel(clip));
    EXPECT_TRUE(soon([&] { return shownLevel() == level; })) << shownLevel();
    closeLevel();
  };
  says(boxes("Background noise")[0], -40);
  says(boxes("Background noise")[1], own);
  // A copy, because the commit below removes the section from the state.
  const ApiBackgroundNoiseSection section = background().backgroundNoiseSections[0];
  // At -40 the stretch is no different from the rest, so its section goes and the three clips
  // become one again.
  resultOf(openEditor()->levels()->levels().commitLevel({LevelTarget::LayerRange,
                                                         section.id,
                                                         VolumeLayer::Noise,
                                                         {Seconds(section.start), Seconds(section.end)}},
                                                        {-40}));
  EXPECT_TRUE(soon([&] { return boxes("Background noise").size() == 1; }));
  leaveEditor();
}

}  // namespace in_the_window
