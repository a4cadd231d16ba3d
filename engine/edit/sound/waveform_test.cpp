/*
 * Checks drawn slices against the sound itself: against samples that are lined up by hand in the
 * order of the edit, or against what EditSound reads. The fixture writes a stereo file of noise
 * and keeps its samples in 16 bits; fill() has to run before a drawing is expected to be ready,
 * because the cache computes peaks in the background. The last two tests deal with the cache and
 * the stored peaks alone.
 */
#include "engine/edit/sound/waveform.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <cstring>
#include <random>

#include "engine/edit/sound/edit_sound.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

class Waveform : public testing::Test {
 protected:
  static constexpr uint32_t kFrames = 480'000;

  /// Ten seconds of noise whose loudness changes all the time.
  void SetUp() override {
    std::mt19937 random(3);
    std::string bytes(kFrames * kWorkingFrameBytes, 0);
    for (uint32_t i = 0; i < kFrames * 2; ++i) {
      // Changes every 4801 samples, one more than a unit of 2400 stereo frames has, so the steps
      // drift against the borders of units. The greatest loudness is 1 + 7999 * 900 = 7199101,
      // which fits into 24 bits with a sign.
      const int32_t loudness = 1 + int32_t((i / 4801) * 7919 % 8000) * 900;
      const int32_t sample = int32_t(random() % uint32_t(2 * loudness)) - loudness;
      // The three low bytes, which are the 24-bit sample on a little-endian machine. The copy kept
      // for comparison drops the lowest 8 bits.
      std::memcpy(&bytes[i * 3], &sample, 3);
      samples_.push_back(int16_t(sample >> 8));
    }
    const WavHeader header = makeWavHeader({}, kFrames);
    replaceFile(path("a.wav"), std::string(header.begin(), header.end()) + bytes);
    source_ = {
        .id = QStringLiteral("a"), .frames = kFrames, .sound = std::make_shared<WavReader>(path("a.wav"))};
  }

  std::filesystem::path path(const char* name) const {
    return folder_.path(QString::fromLatin1(name)).toStdString();
  }

  /// Waits until the peaks are there.
  void fill(PeakCache& cache) const {
    std::mutex mutex;
    std::condition_variable changed;
    bool isReady = false;
    // Set before the peaks are asked for, so that the notice can't come too early to be heard.
    cache.listen([&](uint64_t) {
      std::lock_guard lock(mutex);
      isReady = true;
      changed.notify_all();
    });
    EXPECT_EQ(cache.find(source_.id, source_.sound).status, PeakCache::Status::Pending);
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] { return isReady; });
    lock.unlock();
    // The listener refers to variables of this function and has to go before they do. The lock is
    // released first, so a call that is still under way isn't held up by it.
    cache.listen(nullptr);
  }

  TemporaryFolder folder_;
  Source source_;
  std::vector<int16_t> samples_;
};

TEST_F(Waveform, ShowsWhatIsHeardAfterRandomEditsAtEveryZoom) {
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource(source_);
  std::vector<Unit> units;
  for (uint32_t at = 0; at < kFrames; at += 2400) {
    units.push_back(material->addUnit({.source = source, .start = at, .frames = 2400}));
  }
  Editor editor(material, EditList::of(units));
  const uint64_t composition = editor.createComposition(std::nullopt);
  EXPECT_EQ(
      WaveformPainter(std::make_shared<PeakCache>(path("other"))).draw(editor.snapshot(), 0, 10, 2)[1].status,
      PeakCache::Status::Pending)
      << "nobody has listened to the sound yet";
  auto cache = std::make_shared<PeakCache>(path("cache"));
  fill(*cache);
  WaveformPainter painter(cache);

  std::mt19937 random(5);
  for (int step = 0; step < 300; ++step) {
    const EditList& list = editor.list();
    editor.moveUnit(composition, list[random() % list.size()].id, random() % list.size());
    // Undone at once, so the edit keeps its ten seconds.
    if (step % 4 == 0) editor.erase(composition, {random() % 50, 50 + random() % 2});
    if (step % 4 == 0) editor.undo();
    // The expected sound: the samples of each unit, two for a frame, one unit after the other.
    std::vector<int16_t> heard;
    editor.list().forEach(0, editor.list().size(), [&](const Unit& unit, uint32_t, uint64_t) {
      heard.insert(heard.end(), &samples_[unit.start * 2], &samples_[unit.start * 2] + unit.frames * 2);
    });
    // From 0.5 ms to 5 s, so a slice has between 1.5 and 15000 frames. The start is chosen so that
    // the view ends within the ten seconds.
    const double length = 0.0005 * std::pow(10, random() % 5);
    const double start = double(random() % 1000) / 1000 * std::max(0.0, 10 - length);
    const auto slices = painter.draw(editor.snapshot(), start, start + length, 16);
    for (const WaveformSlice& slice : slices) {
      ASSERT_EQ(slice.status, PeakCache::Status::Ready);
      const auto first = size_t(std::llround(slice.seconds * 48000));
      const auto last = std::max(first + 1, size_t(std::llround((slice.seconds + length / 16) * 48000)));
      const auto [low, high] =
          std::minmax_element(heard.begin() + long(first * 2), heard.begin() + long(last * 2));
      // Never smaller than the sound; larger only by what lies within 5 ms.
      ASSERT_LE(slice.low, *low / 32768.0) << step;
      ASSERT_GE(slice.high, *high / 32768.0) << step;
      // Slices this short have to be exact.
      if (last - first < 500) ASSERT_EQ(slice.high, *high / 32768.0) << step;
    }
  }
  // Many units in one slice show the same as each of them in a slice of its own.
  editor.setGain({20, 22}, 12);
  editor.assignSpeaker(composition, {70, 140}, QStringLiteral("b"));
  editor.changeMix([&](Mix& mix) { mix.speakerDb[material->speakerNumber(QStringLiteral("b"))] = -6; });
  editor.proposeErase({101, 140});
  // 8 s in 160 slices are 2400 frames each, just one unit. A coarse slice of 2 s holds 40 of them,
  // enough to be drawn in bundles where the mix allows it.
  const auto fine = painter.draw(editor.snapshot(), 0, 8, 160);
  const auto coarse = painter.draw(editor.snapshot(), 0, 8, 4);
  for (size_t i = 0; i < coarse.size(); ++i) {
    const auto part = std::span(fine).subspan(i * 40, 40);
    EXPECT_EQ(coarse[i].low, std::ranges::min(part, {}, &WaveformSlice::low).low) << i;
    EXPECT_EQ(coarse[i].high, std::ranges::max(part, {}, &WaveformSlice::high).high) << i;
  }
  // Music without a voice isn't the speaker's.
  const PlaceRange all = {placeIn(source, 0), placeIn(source, kFrames)};
  editor.setMusic(source, {&all, 1}, {&all, 1});
  editor.separateMusic({&all, 1});
  // Slice 90 shows a unit of speaker b, at -6 dB. As music it no longer has that gain and is 6 dB
  // louder.
  const double music = fine[90].high * factorOf(6);
  EXPECT_NEAR(painter.draw(editor.snapshot(), 0, 8, 160)[90].high, music, 1e-6);
  editor.changeMix([&](Mix& mix) { setLevel(mix.levels.music, {&all, 1}, -20); });
  // -20 dB is a tenth of the amplitude.
  EXPECT_NEAR(painter.draw(editor.snapshot(), 0, 8, 160)[90].high, music / 10, 1e-6);
  const auto after = painter.draw(editor.snapshot(), 100, 110, 2);
  EXPECT_EQ(after[1].status, PeakCache::Status::Ready);
  EXPECT_EQ(after[1].high, 0);
}

TEST_F(Waveform, ShowsTheLevelOfMusicComeAndGoAsItIsHeard) {
  constexpr uint32_t kVoice = 384'000;
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource(source_);
  const std::vector units = {
      material->addUnit({.source = source, .frames = kVoice, .text = kVoice, .flags = kSilence}),
      material->addUnit({.source = source, .start = kVoice, .frames = kFrames - kVoice})};
  Editor editor(material, EditList::of(units));
  const PlaceRange music = {placeIn(source, 0), placeIn(source, kVoice)};
  editor.setMusic(source, {&music, 1}, {&music, 1});
  editor.separateMusic({&music, 1});
  editor.changeMix([&](Mix& mix) { setLevel(mix.levels.music, {&music, 1}, -20); });
  const auto cache = std::make_shared<PeakCache>(path("cache"));
  fill(*cache);
  const EditSound sound(editor.snapshot());
  // The music ends at 384000 frames, which is 8 s, in the middle of this view. 2 s in 400 slices
  // are 240 frames each, as many as are read for the comparison.
  for (const WaveformSlice& slice : WaveformPainter(cache).draw(editor.snapshot(), 7, 9, 400)) {
    float heard[240 * 2];
    sound.read(std::llround(slice.seconds * 48000), 240, heard);
    const double highest = *std::ranges::max_element(heard);
    EXPECT_NEAR(slice.high, highest, highest / 10) << slice.seconds;
  }
}

TEST_F(Waveform, APauseThatWasMadeLongerShowsTheRoomThatIsHeard) {
  std::string bytes = std::string(kFrames * kWorkingFrameBytes, 0);
  // Two bytes go to the low end of each 24-bit sample and the highest byte stays 0. No sample is
  // then above 65535 of 8388608, less than 1 percent: a quiet room.
  for (uint32_t i = 0; i < kFrames * 2; ++i) std::memcpy(&bytes[i * 3], &++samples_[i], 2);
  const WavHeader header = makeWavHeader({}, kFrames);
  replaceFile(path("room.wav"), std::string(header.begin(), header.end()) + bytes);
  source_.sound = std::make_shared<WavReader>(path("room.wav"));
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource(source_);
  const Unit pause = material->addUnit({.source = source, .frames = 48000, .text = 48000, .flags = kSilence});
  Editor editor(material, EditList::of({&pause, 1}));
  editor.resizeSilence(Editor::kRaw, 0, 3000);
  const auto cache = std::make_shared<PeakCache>(path("cache"));
  fill(*cache);
  const EditSound sound(editor.snapshot());
  // Slices of 0.1 s, or 4800 frames, which run from the one second that was recorded into what was
  // added to the pause.
  for (const WaveformSlice& slice : WaveformPainter(cache).draw(editor.snapshot(), 0.1, 2.9, 28)) {
    float heard[4800 * 2];
    sound.read(std::llround(slice.seconds * 48000), 4800, heard);
    const double highest = *std::ranges::max_element(heard);
    EXPECT_NEAR(slice.high, highest, highest / 10) << slice.seconds;
  }
}

TEST_F(Waveform, AClosedCacheLeavesItsFolderAlone) {
  PeakCache cache(path("cache"));
  // The same sound under 20 names, so that there is work for each when the cache is closed.
  for (int i = 0; i < 20; ++i) cache.find(QString::number(i), source_.sound);
  cache.close();
  std::filesystem::remove_all(path("cache"));  // as when its account is removed
  // Asking a closed cache must not create the folder again, and closing it twice is allowed.
  cache.find(QStringLiteral("late"), source_.sound);
  cache.close();
  EXPECT_EQ(cache.find(QStringLiteral("late"), source_.sound).status, PeakCache::Status::Failed);
  EXPECT_FALSE(std::filesystem::exists(path("cache")));
}

TEST_F(Waveform, StoredPeaksAreUsedAgainAndADamagedFileIsNot) {
  const Peaks peaks = Peaks::of(*source_.sound, Job());
  peaks.save(path("a.peaks"));
  const auto loaded = Peaks::load(path("a.peaks"));
  ASSERT_TRUE(loaded);
  EXPECT_EQ(loaded->between(*source_.sound, 1000, 400'000), peaks.between(*source_.sound, 1000, 400'000));
  // Cut off in the middle, the file must give no peaks at all instead of some of them.
  std::filesystem::resize_file(path("a.peaks"), 1000);
  EXPECT_FALSE(Peaks::load(path("a.peaks")));
}

}  // namespace
}  // namespace engine
