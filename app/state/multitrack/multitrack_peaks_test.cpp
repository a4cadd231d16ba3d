/*
 * Drives the waveform loading with a fake engine and a clock that the tests advance by hand. The
 * engine notes what it is told in `told`, which the tests compare before they look at the
 * published peaks. Track a lasts 10 seconds from 0, track b 300 seconds from 60.
 */
#include "app/state/multitrack/multitrack_peaks.h"

#include <gtest/gtest.h>

#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

struct TrackPeaksTest : testing::Test {
  TrackPeaksTest() {
    using namespace multitrack_operation;
    engine.on<setWaveformTracks>([this](int&, const WireList<QString>& ids) { told << ids.join(' '); });
    engine.on<stopWaveforms>([this](int&) { told << "stop"; });
    engine.on<waveform>([this](int&, const QString& id, double start, double end, quint32 count) {
      // Requests for 256 buckets or more aren't noted, so track b shows only its activity request.
      if (count < 256) told << QStringLiteral("%1 %2-%3 in %4").arg(id).arg(start).arg(end).arg(count);
      const ApiWaveformBucket bucket{.pending = isPending, .minAmplitude = -0.5, .maxAmplitude = 0.25};
      return WireList<ApiWaveformBucket>(QList<ApiWaveformBucket>(count, bucket));
    });
  }
  /// Ends when everything that was asked for is there.
  QStringList loaded() {
    clock.advance(0ms);
    // The count is set back afterwards, so that the next call waits for a new signal.
    EXPECT_TRUE(waitFor([&] { return changes > 0; }));
    changes = 0;
    return std::exchange(told, {});
  }

  FakeEngine engine;
  TestClock clock;
  QStringList told;
  bool isPending = false;
  bool isOpen = true;
  int changes = 0;
  const MultitrackSession session = engine.handle<MultitrackSession>(std::make_shared<int>());
  const std::shared_ptr<MultitrackPeaks> peaks = std::make_shared<MultitrackPeaks>(
      [this] {
        return isOpen
                   ? std::optional(MultitrackPeaks::Source{
                         session, {{.id = "a", .duration = 10}, {.id = "b", .duration = 300, .offset = 60}}})
                   : std::nullopt;
      },
      [](std::exception_ptr) { ADD_FAILURE(); }, clock);
  const QMetaObject::Connection heard =
      QObject::connect(peaks.get(), &MultitrackPeaks::peaksChanged, [this] { changes++; });
};

}  // namespace

TEST_F(TrackPeaksTest, OnlyWhatIsInViewIsLoaded) {
  peaks->loadPeaks(0, 50);
  // 10 seconds give 240 slots at 24 a second, and 20 activity peaks at 2 a second. Track b begins
  // after 50.
  EXPECT_EQ(loaded(), QStringList({"a b", "a 0-10 in 240", "a 0-10 in 20"}));
  const TrackPeaks first = peaks->peaksOf("a");
  EXPECT_EQ(first.end, 10);
  EXPECT_EQ(first.activityPeaks, QList<double>(20, 0.5));
  EXPECT_TRUE(peaks->peaksOf("b").waveform.isEmpty());

  peaks->setVisibleTracks({"b"});
  peaks->loadPeaks(100.2, 110);
  // 100.2 - 60 - 1 is 39.2, rounded down to 39; the 11 seconds up to 50 make 22 peaks.
  EXPECT_EQ(loaded(), QStringList({"b", "b 39-50 in 22"}));
  EXPECT_TRUE(peaks->peaksOf("a").waveform.isEmpty());
  EXPECT_EQ(peaks->peaksOf("b").start, 39);
}

TEST_F(TrackPeaksTest, WhatIsAskedForDuringALoadFollowsOnceAndPendingSoundByItself) {
  peaks->setVisibleTracks({"a"});
  isPending = true;
  // The first call starts a load; the others only replace the wanted range, so the follow-up goes
  // to 6.
  for (const double end : {4, 5, 6}) peaks->loadPeaks(0, end);
  EXPECT_EQ(loaded().last(), "a 0-4 in 8");
  clock.advance(100ms);
  EXPECT_EQ(loaded().last(), "a 0-6 in 12");
  EXPECT_EQ(peaks->peaksOf("a").activityPeaks, QList<double>(12, 0));

  isPending = false;
  // The last load had pending slots, so this starts the timer.
  peaks->waveformsChanged();
  clock.advance(100ms);
  loaded();
  EXPECT_EQ(peaks->peaksOf("a").activityPeaks, QList<double>(12, 0.5));

  isOpen = false;
  peaks->stop();
  // `stop` has emptied the published peaks, which counted as a change.
  changes = 0;
  peaks->loadPeaks(0, 5);
  clock.advance(1s);
  EXPECT_EQ(changes, 0);
  EXPECT_TRUE(told.isEmpty());
}
