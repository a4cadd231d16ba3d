// Times, positions and waveforms of the edit.
#include "engine/operations/operations.h"
#include "engine/operations/shared_peaks.h"
#include "engine/operations/waveform_buckets.h"

namespace engine {

namespace {

void fillInTimeline(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getTotalDuration>(Lane::Immediate,
                              [](Project& project) { return secondsOf(snapshotOf(project)->frames()); });
  engine.on<getUnitCumulativeStartTime>(Lane::Immediate, [](Project& project, quint64 index) {
    const EditList list = snapshotOf(project)->list;
    return secondsOf(index == list.size() ? list.frames() : list.frameOf(list.checked(index)));
  });
  engine.on<getUnitIndexAtPosition>(Lane::Immediate, [](Project& project, double seconds) {
    const auto index = snapshotOf(project)->list.indexAt(frameAt(seconds));
    return index ? std::optional<quint64>(*index) : std::nullopt;
  });
}
ENGINE_OPERATIONS(fillInTimeline)

void fillInWaveforms(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getWaveformForTimelineRange>(
      Lane::Pool, [](Project& project, double start, double end, quint32 count) {
        return bucketsOf(
            project.painter()->draw(*snapshotOf(project), start, end, std::min(count, kMostBuckets)));
      });
  engine.on<getSourceWaveformForUnit>(
      Lane::Pool, [](Project& project, quint64 index, double start, double end, quint32 count) {
        const auto snapshot = snapshotOf(project);
        const Source& source = snapshot->material->source(snapshot->list.at(index).source);
        return bucketsOf(project.painter()->drawSource(source, start, end, std::min(count, kMostBuckets)));
      });
  engine.on<getBackgroundMusicWaveformForClip>(
      Lane::Pool, [](Project& project, const QString& clipId, quint32 count, std::optional<double> start,
                     std::optional<double> end) {
        const auto snapshot = snapshotOf(project);
        const MusicClip& clip = snapshot->mix->clip(clipId);
        const double clipEnd = clip.timelineEnd();
        const double offset = clip.sourceIn - clip.timelineStart;
        const double from = start.value_or(clip.timelineStart);
        auto slices =
            project.painter()->drawSource(snapshot->material->source(clip.source), from + offset,
                                          end.value_or(clipEnd) + offset, std::min(count, kMostBuckets));
        for (WaveformSlice& slice : slices) {
          slice.seconds -= offset;
          if (slice.seconds < clip.timelineStart || slice.seconds >= clipEnd) slice.low = slice.high = 0;
        }
        return bucketsOf(slices);
      });
  engine.on<getSeparatedMusicWaveformForClip>(
      Lane::Pool, [](Project& project, const QString& clipId, quint32 count, std::optional<double> start,
                     std::optional<double> end) {
        Snapshot edit = *snapshotOf(project);
        const PartClip clip = clipOf(edit, clipId);
        const double from = start.value_or(secondsOf(clip.start)), to = end.value_or(secondsOf(clip.end));
        // As it was recorded, like added music: its label tells the level.
        Mix mix = *edit.mix;
        mix.levels = {};
        edit.mix = std::make_shared<const Mix>(std::move(mix));
        auto slices = project.painter()->draw(edit, from, to, std::min(count, kMostBuckets));
        for (WaveformSlice& slice : slices) {
          const uint64_t frame = frameAt(slice.seconds);
          if (frame < clip.start || frame >= clip.end) slice.low = slice.high = 0;
        }
        return bucketsOf(slices);
      });
  engine.on<getBackgroundNoiseWaveformForClip>(
      Lane::Pool, [](Project& project, const QString& clipId, quint32 count, std::optional<double> start,
                     std::optional<double> end) {
        const auto snapshot = snapshotOf(project);
        const PartClip clip = clipOf(*snapshot, clipId);
        return bucketsOf(drawNoise(*snapshot, clip, start.value_or(secondsOf(clip.start)),
                                   end.value_or(secondsOf(clip.end)), std::min(count, kMostBuckets)));
      });
  engine.on<setWaveformCache>(Lane::Ordered, [](Project& project, const ::WaveformCache& cache) {
    project.setPeaks(engineObject<SharedPeaks>(cache)->cache);
  });
  engine.on<invalidateWaveformPeakCache>(Lane::Ordered,
                                         [](Project& project) { project.painter()->forget(); });
}
ENGINE_OPERATIONS(fillInWaveforms)

}  // namespace

}  // namespace engine
