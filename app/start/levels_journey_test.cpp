#include <random>

#include "app/start/testing/window_journey.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/separation.h"
#include "testing/recorded_sound.h"

namespace in_the_window {

namespace {

/// Eight seconds of music, then a voice in hiss.
void recordEpisode(const QString& path) {
  std::vector<float> samples = recordedMusic("macroform-cold_day", 8);
  const std::vector<float> speech = recordedSpeech();
  samples.insert(samples.end(), speech.begin(), speech.begin() + 20 * 48000 * 2);
  std::mt19937 random(7);
  std::normal_distribution<float> hiss(0, 0.008f);
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = 0.5f * samples[i] + (i < 8 * 48000 * 2 ? 0 : hiss(random));
  writeFileAtomically(path + ".raw", {reinterpret_cast<const char*>(samples.data()),
                                      qsizetype(samples.size() * sizeof(float))});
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
  resultOf(editing().separation().applySeparation(editing().scope(), true, true), 120'000);
  ASSERT_TRUE(background().hasBackgroundNoise && background().hasSeparatedMusicClips);

  const VideoTimelineArea* lanes = openEditor()->lanes();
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
  EXPECT_TRUE(background().backgroundNoiseSections.isEmpty());
  closeLevel();
  leaveEditor();
}

}  // namespace in_the_window
