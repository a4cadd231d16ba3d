#pragma once

#include "bridge/transcript/transcript_builder.h"
#include "ui_kit/tokens/speaker_palette.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"
#include "ui_kit/views/editor/timeline/lanes/timeline_source.h"

/// A recording without an engine, for tests and benchmarks of the timeline: it has the speech and the clips
/// that it is given, and a waveform that is always the same.
class FakeTimeline : public FakeTimelineDelegate, public TimelineSource {
 public:
  TimelineClips clips;
  int waveformsAsked = 0, clipsAsked = 0;
  std::function<TimelineWaveformStatus(Seconds)> statusAt = [](Seconds) {
    return TimelineWaveformStatus::Ready;
  };

  /// These speakers one after the other, each for so long.
  void speak(const std::vector<std::pair<QString, Seconds>>& turns) {
    QList<TranscriptUnitRecord> words;
    for (const auto& [speaker, time] : turns) {
      words.push_back(
          {.text = QStringLiteral("word"), .durationMs = qint64(time.count() * 1000), .speakerId = speaker});
      contacts[speaker] = {speaker, speaker};
    }
    shown = makeTranscript(words);
    length = shown.duration();
  }

  QColor getSpeakerColor(const QString& speakerId, const std::optional<SpeakerContact>&) const override {
    const int hue = speakerId.isEmpty() ? 0 : speakerId.back().unicode() % int(SpeakerPalette::hues.size());
    return QColor::fromRgba(SpeakerPalette::hues[size_t(hue)].identity);
  }
  bool isOpen() const override { return true; }
  Task<TimelineClips> loadClips(TimelineClips) override {
    clipsAsked++;
    co_return TimelineClips(clips);
  }
  Task<std::vector<TimelineWaveformSample>> loadWaveform(TimelineSound, TimeRange window,
                                                         int count) override {
    waveformsAsked++;
    std::vector<TimelineWaveformSample> samples;
    for (int i = 0; i < count; i++) {
      const double time = window.start.count() + (i + 0.5) * window.length().count() / count;
      const double reach = 0.15 + 0.6 * std::abs(std::sin(time * 1.7) * std::cos(time * 0.31));
      samples.push_back({time, -reach, reach, statusAt(Seconds(time))});
    }
    co_return samples;
  }
};
