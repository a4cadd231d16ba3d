/*
 * Reads the clips and waveforms of the timeline from the engine and turns its records into the
 * timeline's own types. Clips are read one list after another, and each list that fails keeps its
 * earlier content, so one failure doesn't empty the other lanes. Waveforms have no such fallback:
 * bucketsOf picks the engine call for the sound, samplesOf converts the answer, and an error goes
 * on to the caller.
 */
#include "ui_kit/views/editor/timeline/lanes/timeline_source.h"

#include <utility>

namespace {

TimeRange rangeOf(double start, double end) { return {Seconds(start), Seconds(end)}; }

// The overloads let readInto check the length of bare ranges and of clips alike.
const TimeRange& spanOf(const TimeRange& range) { return range; }
template <class Clip>
const TimeRange& spanOf(const Clip& clip) {
  return clip.span;
}

/// Puts what was read in the place of `list`, which otherwise stays. Records without a length are no clips.
template <class Record, class Clip>
Task<> readInto(std::vector<Clip>& list, Task<WireList<Record>> reading, Clip (*clipOf)(const Record&),
                const char* what) {
  // The new list is built aside and moved in only when it is complete, so an error halfway leaves
  // the old one whole. A read that succeeds with no records does empty the list.
  try {
    std::vector<Clip> clips;
    for (const Record& record : co_await reading)
      if (Clip clip = clipOf(record); !spanOf(clip).isEmpty()) clips.push_back(std::move(clip));
    list = std::move(clips);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("VideoTimeline: %1 couldn't be read").arg(QLatin1String(what)), error);
  }
}

Task<TimelineClips> loadFrom(OrvoEditorHandle engine, TimelineClips clips) {
  using Separated = VideoTimelineSeparatedClip;
  std::vector<Separated> music, noise;
  // Music and noise share one list but come from two engine calls. Split, a failed read of one
  // keeps just its own earlier clips; afterwards they are joined again, music first.
  for (const Separated& clip : clips.separated) (clip.isNoise ? noise : music).push_back(clip);
  co_await readInto<ApiSeparatedMusicClip, Separated>(
      music, engine.getMusicClips(),
      [](const auto& clip) { return Separated{clip.clipId, rangeOf(clip.start, clip.end)}; },
      "separated music");
  co_await readInto<ApiBackgroundNoiseClip, Separated>(
      noise, engine.getBackgroundNoiseClips(),
      [](const auto& clip) { return Separated{clip.clipId, rangeOf(clip.start, clip.end), true}; },
      "background noise");
  clips.separated = std::move(music);
  clips.separated.insert(clips.separated.end(), noise.begin(), noise.end());
  co_await readInto<ApiBackgroundClip, VideoTimelineBackgroundMusicClip>(
      clips.background, engine.getBackgroundMusicClips(),
      [](const auto& clip) {
        // A clip has two ranges: where it lies on the timeline, and which part of the file is
        // played there. Only the first decides whether it counts as empty.
        return VideoTimelineBackgroundMusicClip{clip.clipId, rangeOf(clip.timelineStart, clip.timelineEnd),
                                                rangeOf(clip.sourceIn, clip.sourceOut)};
      },
      "background music");
  co_await readInto<StemWindow, TimeRange>(
      clips.stemCoverage, engine.getStemCoveredRanges(),
      [](const auto& window) { return rangeOf(window.startSecs, window.endSecs); }, "separated sound");
  co_return clips;
}

// The calls for clips take the count before the range, the one for the recording after it. The
// recording needs no id, so it leaves the switch and is asked for by range alone.
Task<WireList<ApiWaveformBucket>> bucketsOf(OrvoEditorHandle engine, TimelineSound sound, TimeRange window,
                                            quint32 count) {
  const double start = window.start.count(), end = window.end.count();
  switch (sound.kind) {
    case TimelineSound::SeparatedMusic:
      return engine.getSeparatedMusicWaveformForClip(sound.id, count, start, end);
    case TimelineSound::Noise:
      return engine.getBackgroundNoiseWaveformForClip(sound.id, count, start, end);
    case TimelineSound::BackgroundMusic:
      return engine.getBackgroundMusicWaveformForClip(sound.id, count, start, end);
    case TimelineSound::Recording:
      break;
  }
  return engine.getWaveformForTimelineRange(start, end, count);
}

Task<std::vector<TimelineWaveformSample>> samplesOf(Task<WireList<ApiWaveformBucket>> buckets) {
  std::vector<TimelineWaveformSample> samples;
  for (const ApiWaveformBucket& bucket : co_await buckets) samples.push_back(waveformSampleOf(bucket));
  co_return samples;
}

}  // namespace

// Without a delegate or an open project the earlier clips come back unchanged. The QPointer turns
// null when the delegate is destroyed; loadFrom has its own copy of the handle and doesn't need
// the delegate while it waits.
Task<TimelineClips> EngineTimelineSource::loadClips(TimelineClips previous) {
  const auto engine = delegate_ ? delegate_->engine() : std::nullopt;
  if (!engine) co_return previous;
  co_return co_await loadFrom(*engine, std::move(previous));
}

Task<std::vector<TimelineWaveformSample>> EngineTimelineSource::loadWaveform(TimelineSound sound,
                                                                             TimeRange window,
                                                                             int bucketCount) {
  const auto engine = delegate_ ? delegate_->engine() : std::nullopt;
  // Unlike loadClips there is nothing earlier to fall back on. This function is no coroutine, so
  // the error is thrown by the call itself, before there is a task to await.
  if (!engine) throw std::runtime_error("no project is open");
  return samplesOf(bucketsOf(*engine, std::move(sound), window, quint32(bucketCount)));
}

// An empty TimelineSound means the recording. The resolver holds its own copy of the handle, so it
// keeps asking this engine whatever a delegate opens later.
WaveformResolver createWaveformResolver(OrvoEditorHandle engine) {
  return [engine](TimeRange window, int bucketCount) {
    return samplesOf(bucketsOf(engine, {}, window, quint32(bucketCount)));
  };
}
