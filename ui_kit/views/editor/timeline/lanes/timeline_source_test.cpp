/*
 * Runs EngineTimelineSource against a fake engine whose answers are set up once in the fixture.
 * The project's flag makes several reads fail between two loads, which shows what is kept.
 */
#include "ui_kit/views/editor/timeline/lanes/timeline_source.h"

#include <gtest/gtest.h>

#include "testing/fake_engine.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"

namespace {

// The handlers look at the flag on each call, so a test can break an open project.
struct Project {
  bool isBroken = false;
};

TimeRange range(double start, double end) { return {Seconds(start), Seconds(end)}; }

}  // namespace

struct EngineTimelineSourceTest : testing::Test {
  FakeEngine engine;
  std::shared_ptr<Project> project = std::make_shared<Project>();
  FakeTimelineDelegate delegate;
  EngineTimelineSource source{&delegate};

  EngineTimelineSourceTest() {
    using namespace editor_operation;
    // "none" has no length and must not turn up among the loaded clips. This handler ignores the
    // flag, so music can still be read from a broken project.
    engine.on<getMusicClips>(
        [](Project&) { return WireList<ApiSeparatedMusicClip>{{3, 8, "music"}, {5, 5, "none"}}; });
    engine.on<getBackgroundNoiseClips>([](Project& opened) {
      if (opened.isBroken) throw EngineException("the noise is gone");
      return WireList<ApiBackgroundNoiseClip>{{"bgn_1", 0, 9}};
    });
    engine.on<getBackgroundMusicClips>([](Project& opened) {
      if (opened.isBroken) throw EngineException("the file is gone");
      return WireList<ApiBackgroundClip>{{"tune", "Tune", 1, 4, 10, 13}};
    });
    engine.on<getStemCoveredRanges>([](Project& opened) {
      if (opened.isBroken) throw EngineException("the separated sound is gone");
      return WireList<StemWindow>{{3, 8}};
    });
    // One bucket for each second from the start of the window: the second is marked as pending,
    // the third as failed.
    engine.on<getBackgroundNoiseWaveformForClip>(
        [](Project&, const QString&, quint32 count, std::optional<double> start, std::optional<double>) {
          WireList<ApiWaveformBucket> buckets;
          for (quint32 i = 0; i < count; i++)
            buckets << ApiWaveformBucket{i == 1, i == 2, *start + i, -0.5, 0.5};
          return buckets;
        });
    delegate.handle = engine.handle<OrvoEditorHandle>(project);
  }
};

// The first load fills every list. In the second, noise, background music and coverage all throw,
// and the clips passed in must come back in their place.
TEST_F(EngineTimelineSourceTest, ClipsThatCannotBeReadStayAsTheyWere) {
  const TimelineClips clips{.separated = {{"music", range(3, 8)}, {"bgn_1", range(0, 9), true}},
                            .background = {{"tune", range(1, 4), range(10, 13)}},
                            .stemCoverage = {range(3, 8)}};
  EXPECT_EQ(resultOf(source.loadClips({})), clips);
  project->isBroken = true;
  EXPECT_EQ(resultOf(source.loadClips(clips)), clips);
}

TEST_F(EngineTimelineSourceTest, AClipsWaveformComesWithWhatIsMissing) {
  using enum TimelineWaveformStatus;
  // The window starts at 2, so the three samples lie at 2, 3 and 4 and carry one status each.
  const auto samples = resultOf(source.loadWaveform({TimelineSound::Noise, "bgn_1"}, range(2, 5), 3));
  EXPECT_EQ(samples, (std::vector<TimelineWaveformSample>{
                         {2, -0.5, 0.5, Ready}, {3, -0.5, 0.5, Pending}, {4, -0.5, 0.5, Failed}}));
  delegate.handle.reset();
  EXPECT_FALSE(source.isOpen());
}
