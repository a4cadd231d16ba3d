/*
 * Checks the waveform provider against a resolver that logs each request as "start-end:buckets"
 * and answers with levels chosen by the test. Most expectations compare that log, which shows what
 * the cache had to ask for and in which order. Several tests use density 256, where a tile of 256
 * buckets lasts exactly one second, so seconds can be read as tile numbers.
 */
#include "ui_kit/views/waveform/audio_timeline_waveform_provider.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <cmath>

#include "testing/result_of.h"

namespace {

/// Answers with a level for each bucket, and keeps what it was asked.
struct Source {
  QStringList asked;
  std::function<TimelineWaveformSample(double)> at = [](double) { return TimelineWaveformSample{0, -1, 1}; };
  /// Answers of the resolver that wait for this.
  std::optional<SharedResult<>> gate;

  WaveformResolver resolver() {
    // The lambda is no coroutine itself: answer() gets the pointer as an argument, which its own
    // frame keeps, while a coroutine lambda would read its capture from a function object that may
    // be gone.
    return [this](TimeRange window, int bucketCount) { return answer(this, window, bucketCount); };
  }
  static Task<std::vector<TimelineWaveformSample>> answer(Source* self, TimeRange window, int count) {
    self->asked << QStringLiteral("%1-%2:%3").arg(window.start.count()).arg(window.end.count()).arg(count);
    std::vector<TimelineWaveformSample> samples;
    for (int i = 0; i < count; i++)
      samples.push_back(self->at(window.start.count() + (i + 0.5) * window.length().count() / count));
    // The samples are made before the wait, so a held answer keeps the levels that `at` gave when
    // it was asked.
    if (self->gate) co_await *self->gate;
    co_return samples;
  }
};

TimeRange seconds(double start, double end) { return {Seconds(start), Seconds(end)}; }

}  // namespace

TEST(WaveformProvider, GivesTheBucketsOfTheWindowAndKeepsTheirTile) {
  Source source;
  AudioTimelineWaveformProvider provider(32);
  const auto first = resultOf(provider.getForRange(source.resolver(), seconds(0.105, 0.2), 100));
  ASSERT_EQ(first.slots.size(), 10u);
  EXPECT_DOUBLE_EQ(first.slots.front().timelineSeconds, 0.105);
  EXPECT_TRUE(first.fetched);
  const auto again = resultOf(provider.getForRange(source.resolver(), seconds(1, 2), 100));
  EXPECT_EQ(again.slots.size(), 100u);
  EXPECT_FALSE(again.fetched);
  resultOf(provider.getForRange(source.resolver(), seconds(1, 2), 50));  // Another density begins anew.
  EXPECT_EQ(source.asked, QStringList({"0-2.56:256", "0-5.12:256"}));
}

// Forty missing tiles make the runs 0 to 15, 16 to 31 and 32 to 39. The provider has room for 200
// tiles, so none is dropped along the way.
TEST(WaveformProvider, AsksInRunsOfSixteenTilesTheLastFirst) {
  Source source;
  AudioTimelineWaveformProvider provider(200);
  const auto tiles = [&](int first, int end) {
    return resultOf(provider.getForRange(source.resolver(), seconds(first, end), 256));
  };
  EXPECT_EQ(tiles(0, 40).slots.size(), 40u * 256);
  EXPECT_EQ(source.asked, QStringList({"32-40:2048", "16-32:4096", "0-16:4096"}));

  // Nothing is missing between the two: one run reaches over the gap, and none lies wholly inside it.
  source.asked.clear();
  source.at = [](double time) {
    const bool computed = !(time >= 43 && time < 44) && !(time >= 99 && time < 100);
    return TimelineWaveformSample{0, -1, 1,
                                  computed ? TimelineWaveformStatus::Ready : TimelineWaveformStatus::Pending};
  };
  // This first call fetches all 60 tiles and leaves 43 and 99 pending; the second shows how those
  // two alone are grouped. The runs start at 43 and at 43 + 48 = 91, and the one from 59 to 90
  // that holds nothing missing is left out.
  tiles(40, 100);
  source.asked.clear();
  tiles(40, 100);
  EXPECT_EQ(source.asked, QStringList({"91-100:2304", "43-59:4096"}));
}

TEST(WaveformProvider, AsksAgainOnlyForWhatIsIncomplete) {
  Source source;
  AudioTimelineWaveformProvider provider(32);
  // The first three buckets have their middles at 0.005, 0.015 and 0.025, so they get one case
  // each: pending, an amplitude that is no number, and one of -3 that is cut to -1.
  source.at = [](double time) {
    if (time < 0.01) return TimelineWaveformSample{0, -1, 1, TimelineWaveformStatus::Pending};
    if (time < 0.02) return TimelineWaveformSample{0, std::nan(""), 1};
    return TimelineWaveformSample{0, -3, 0.5};
  };
  const auto first = resultOf(provider.getForRange(source.resolver(), seconds(0, 1), 100)).slots;
  EXPECT_EQ(first[0].status, TimelineWaveformStatus::Pending);
  EXPECT_EQ(first[1].status, TimelineWaveformStatus::Failed);
  EXPECT_EQ(first[2], (TimelineWaveformSlot{0.025, -1, 0.5}));
  // The tile is fetched again as a whole, yet the new level may land just in slots that were not
  // ready.
  source.at = [](double) { return TimelineWaveformSample{0, 0, 0.25}; };
  const auto second = resultOf(provider.getForRange(source.resolver(), seconds(0, 1), 100)).slots;
  EXPECT_EQ(second[0], (TimelineWaveformSlot{0.005, 0, 0.25}));
  EXPECT_EQ(second[2], first[2]);  // What was ready stays.
}

// Both requests go to the same provider: the failed tile of the first is asked for again by the
// second, whose single sample fills slot 0 and leaves the other 255 failed.
TEST(WaveformProvider, AResolverThatFailsOrAnswersTooLittleLeavesFailedSlots) {
  AudioTimelineWaveformProvider provider(32);
  const WaveformResolver failing = [](TimeRange, int) -> Task<std::vector<TimelineWaveformSample>> {
    throw std::runtime_error("no engine");
  };
  const WaveformResolver brief = [](TimeRange, int) -> Task<std::vector<TimelineWaveformSample>> {
    co_return {{0, -1, 1}};
  };
  const auto failed = resultOf(provider.getForRange(failing, seconds(0, 1), 100)).slots;
  ASSERT_EQ(failed.size(), 100u);
  EXPECT_EQ(failed[0].status, TimelineWaveformStatus::Failed);
  const auto some = resultOf(provider.getForRange(brief, seconds(0, 1), 100)).slots;
  EXPECT_EQ(some[0].status, TimelineWaveformStatus::Ready);
  EXPECT_EQ(some[99].status, TimelineWaveformStatus::Failed);
}

// The source from 10 to 10.5 touches two tiles, one cut to 10 to 10.24 with 24 slots and one cut
// to 10.24 to 10.5 with 26. They are asked for in one run of 50 buckets.
TEST(WaveformProvider, CutsTilesToTheSoundThatExists) {
  Source source;
  AudioTimelineWaveformProvider provider(32);
  const auto result =
      resultOf(provider.getForRange(source.resolver(), seconds(0, 20), 100, seconds(10, 10.5)));
  EXPECT_EQ(source.asked, QStringList({"10-10.5:50"}));
  ASSERT_EQ(result.slots.size(), 50u);
  EXPECT_NEAR(result.slots.back().timelineSeconds, 10.495, 1e-9);
}

TEST(WaveformProvider, AnOvertakenRequestSaysSoAndWritesNothing) {
  Source source;
  auto provider = std::make_unique<AudioTimelineWaveformProvider>(32);
  const SharedResult<> gate;
  source.gate = gate;
  auto old = provider->getForRange(source.resolver(), seconds(0, 1), 100);
  auto abandoned = provider->getForRange(source.resolver(), seconds(5, 6), 100);
  provider->clear();
  // Later requests pass without waiting, while the local `gate` can still release the two that are
  // held.
  source.gate.reset();
  source.at = [](double) { return TimelineWaveformSample{0, 0, 0.25}; };
  resultOf(provider->getForRange(source.resolver(), seconds(0, 1), 100));
  gate.set();
  const auto overtaken = resultOf(std::move(old));
  EXPECT_TRUE(overtaken.overtaken);
  EXPECT_TRUE(overtaken.slots.empty());
  // The held answers carry the level 1 and the new one 0.25, so this tells which of them the tile
  // contains.
  EXPECT_EQ(resultOf(provider->getForRange(source.resolver(), seconds(0, 1), 100)).slots[0].maxAmplitude,
            0.25);
  // The second request is read after its provider is gone, and must still report that clear()
  // overtook it.
  provider.reset();
  EXPECT_TRUE(resultOf(std::move(abandoned)).overtaken);
}

TEST(WaveformProvider, ForgetsWhatWasUsedLongestAgo) {
  Source source;
  AudioTimelineWaveformProvider provider(2);
  const auto tile = [&](int index) {
    resultOf(provider.getForRange(source.resolver(), seconds(index, index + 1), 256));
  };
  // With room for two, reading tile 0 again makes tile 1 the oldest, so tile 2 pushes out tile 1.
  // Afterwards 0 and 2 are answered from the cache.
  tile(0), tile(1), tile(0), tile(2);
  source.asked.clear();
  tile(0), tile(2), tile(1);
  EXPECT_EQ(source.asked, QStringList({"1-2:256"}));
}

TEST(WaveformProvider, AsksNothingForAWindowOrADensityThatMakesNoSense) {
  Source source;
  AudioTimelineWaveformProvider provider(32);
  const double none = std::nan(""), endless = std::numeric_limits<double>::infinity();
  // Besides empty, reversed and non-finite input, 1e12 seconds at density 1e6 goes over the limit
  // on buckets, and -5 to -1 ends before the default source begins at 0.
  const std::tuple<double, double, double> cases[] = {
      {1, 1, 100}, {2, 1, 100},  {0, endless, 100}, {none, 1, 100}, {0, 1, 0},
      {0, 1, -5},  {0, 1, none}, {0, 1, endless},   {0, 1e12, 1e6}, {-5, -1, 100}};
  for (const auto& [start, end, density] : cases) {
    const auto result = resultOf(provider.getForRange(source.resolver(), seconds(start, end), density));
    EXPECT_TRUE(result.slots.empty() && !result.fetched) << start << "-" << end << " at " << density;
  }
  EXPECT_TRUE(source.asked.isEmpty());
}
