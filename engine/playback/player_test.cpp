/*
 * Plays a steady tone of known loudness and pitch, so that silence, clicks and a shifted pitch
 * show up as numbers. The fixture cuts the tone into 600 words, hands snapshots of the edit to a
 * player on a virtual output, and polls the player's state while the device moves it on. A
 * subclass that overrides render keeps what the device was given. The test of speeds needs no
 * device: it pulls blocks straight from a SoundFeed.
 */
#include "engine/playback/player.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/edit/sound/edit_sound.h"
#include "engine/media/engine_error.h"
#include "engine/playback/sound_feed.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

using namespace std::chrono_literals;

constexpr uint32_t kWord = kWorkingRate / 10;
// 21.7 waves fit in a word, so where a word is erased the tone goes on at another phase, and a
// bare cut would leave a jump.
constexpr double kHertz = 217;  ///< not a whole number of waves in a word
constexpr float kLoud = 0.5;

/// A steady tone, cut into words of 100 ms.
Editor toneEditor(const TemporaryFolder& folder, uint32_t words) {
  const std::filesystem::path path = folder.path(QStringLiteral("tone.wav")).toStdString();
  const uint32_t frames = words * kWord;
  const WavHeader header = makeWavHeader({}, frames);
  std::string bytes(header.begin(), header.end());
  for (uint32_t i = 0; i < frames; ++i) {
    const auto sample =
        int32_t(std::lround((1 << 23) * kLoud * std::sin(2 * M_PI * kHertz * i / kWorkingRate)));
    // The first three bytes of a little-endian int32_t are a whole 24-bit sample, as the peak of
    // 4194304 stays within its range.
    for (int channel = 0; channel < 2; ++channel) bytes.append(reinterpret_cast<const char*>(&sample), 3);
  }
  replaceFile(path, bytes);
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = frames, .sound = std::make_shared<WavReader>(path)});
  const uint16_t speaker = material->speakerNumber(QStringLiteral("a"));
  std::vector<Unit> units;
  for (uint32_t i = 0; i < words; ++i) {
    units.push_back(
        material->addUnit({.source = source, .start = i * kWord, .frames = kWord, .speaker = speaker}));
  }
  Editor editor(material, EditList::of(units));
  editor.createComposition(QStringLiteral("Cut"));
  return editor;
}

/// Keeps what the device gets.
class HeardPlayer : public Player {
 public:
  // render stops at this capacity, so push_back doesn't reallocate while the device waits.
  HeardPlayer() { samples.reserve(60 * kWorkingRate); }
  // Closes while samples and this render still exist: both are gone once the base's destructor
  // runs.
  ~HeardPlayer() override { close(); }
  void render(float* target, size_t frames) override {
    Player::render(target, frames);
    for (size_t i = 0; i < frames && samples.size() < samples.capacity(); ++i)
      samples.push_back(target[2 * i]);
  }

  std::vector<float> samples;
};

class Playback : public testing::Test {
 protected:
  void SetUp() override {
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    AudioDevices::instance().prefer(QStringLiteral("Virtual output"));
  }

  void publish() { player.setSound(std::make_shared<const EditSound>(editor.snapshot())); }
  double seconds() const { return player.state().frame / kWorkingRate; }
  template <class Condition>
  bool waitFor(Condition condition) {
    // Gives up after 10 s at the earliest, and then asks once more.
    for (int i = 0; i < 10'000 && !condition(); ++i) std::this_thread::sleep_for(1ms);
    return condition();
  }

  TemporaryFolder folder;
  Editor editor = toneEditor(folder, 600);
  HeardPlayer player;
};

TEST_F(Playback, ThreeHundredEditsLeaveNoSilenceAndNoClick) {
  publish();
  player.playFrom(10 * kWorkingRate);
  ASSERT_TRUE(waitFor([&] { return seconds() > 10.05; }));
  for (int i = 0; i < 300; ++i) {
    const EditList& list = editor.list();
    const uint32_t heard = *list.indexAt(uint64_t(player.state().frame));
    // Before the playhead, under it, right behind it, and louder or softer.
    const uint64_t word = i % 4 == 0 ? heard / 2 : heard + uint32_t(i % 4);
    // A hundred changes of gain and two hundred erasures: 40 of the 60 s remain, so playback
    // doesn't run out of sound.
    if (i % 3 == 0) {
      editor.setGain({word, word}, i % 2 == 0 ? -3 : 2);
    } else {
      editor.erase(1, {word, word});
    }
    publish();
    std::this_thread::sleep_for(10ms);
  }
  player.pause();
  player.close();

  // Zeros from before playback began and after the pause would count as silence.
  size_t first = 0;
  while (player.samples[first] == 0) ++first;
  size_t last = player.samples.size();
  while (player.samples[last - 1] == 0) --last;
  EXPECT_GT(last - first, 3u * kWorkingRate);
  float steepest = 0;
  size_t silentBlocks = 0;
  // The first block and the last one or two are left out, as playback begins and ends there.
  for (size_t i = first + 480; i + 960 < last; i += 480) {
    float peak = 0;
    for (size_t k = i; k < i + 480; ++k) {
      peak = std::max(peak, std::abs(player.samples[k]));
      steepest = std::max(steepest, std::abs(player.samples[k] - player.samples[k - 1]));
    }
    // A block of 480 frames holds 2.17 waves, so the tone's peak falls inside it; less than 0.125
    // means that the tone is missing.
    silentBlocks += peak < kLoud / 4;
  }
  EXPECT_EQ(silentBlocks, 0u);
  EXPECT_LT(steepest, 0.04) << "the tone itself rises by at most 0.016 in a frame";
}

TEST_F(Playback, ThePlayheadFollowsTheDeviceAndEveryCommand) {
  EXPECT_THROW(player.play(), EngineError) << "there is nothing to play";
  publish();
  player.seek(5 * kWorkingRate);
  EXPECT_FALSE(player.state().isPlaying);
  player.play();
  EXPECT_TRUE(player.state().isPlaying);
  EXPECT_GE(seconds(), 5);
  ASSERT_TRUE(waitFor([&] { return seconds() > 5.5; }));
  EXPECT_NEAR(player.meter().left, kLoud, 0.01);
  EXPECT_EQ(player.meter().speaker, 1);

  // Fifty words of 100 ms go, so a playhead at about 5.5 s moves to about 0.5 s.
  editor.erase(1, {0, 49});
  publish();
  EXPECT_LT(seconds(), 5) << "five seconds were cut before it";
  player.pause();
  EXPECT_TRUE(player.state().isPaused);
  EXPECT_FALSE(player.state().isPlaying);
  const double paused = seconds();
  EXPECT_EQ(player.meter().left, 0);
  player.setSpeed(2);
  player.play();
  EXPECT_GE(seconds(), paused);
  player.seek(20 * kWorkingRate);
  EXPECT_TRUE(player.state().isPlaying);
  player.seek(editor.list().frames() - kWorkingRate / 5);
  ASSERT_TRUE(waitFor([&] { return !player.state().isPlaying; })) << "it ends by itself";
  EXPECT_EQ(player.state().frame, editor.list().frames());
  player.play();
  EXPECT_LT(seconds(), 20) << "from the end it begins again";
  player.stop();
  EXPECT_EQ(seconds(), 0);
}

TEST_F(Playback, AnotherSpeedKeepsThePitch) {
  for (const double speed : {0.5, 1.0, 1.5, 2.0}) {
    SoundFeed feed;
    feed.start(std::make_shared<const EditSound>(editor.snapshot()), kWorkingRate, speed);
    PlaybackBlock block;
    int crossings = 0;
    float before = 0;
    // 500 blocks of 10 ms make 5 s, hence the division below, and exceed the 300 that the
    // short-term loudness needs.
    for (int i = 0; i < 500; ++i) {
      feed.next(block);
      for (size_t k = 0; k < block.samples.size(); k += 2) {
        crossings += before < 0 && block.samples[k] >= 0;
        before = block.samples[k];
      }
    }
    EXPECT_NEAR(crossings / 5.0, kHertz, 0.02 * kHertz) << speed;
    // The last of 500 blocks begins 499 steps after the first: at double speed at 48000 + 479040 =
    // 527040.
    EXPECT_NEAR(block.position, kWorkingRate + 499 * 480 * speed, 1) << speed;
    // A tone on both sides is 3 dB louder than its level on one.
    EXPECT_NEAR(block.meter.shortTermLufs, 20 * std::log10(kLoud) - 0.7, 0.7) << speed;
  }
}

}  // namespace
}  // namespace engine
