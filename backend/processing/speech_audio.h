#pragma once

#include <QFile>
#include <functional>
#include <stdexcept>

#include "backend/speech/speech_sound.h"
#include "core/wire/microphone_turns.h"

/// A file whose sound can't be read. The text is for the user.
struct UnreadableSound : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// The sound of an audio or video file as speech recognition needs it: one channel, 16 bits, and 16,000
/// samples a second if nothing else is asked for. It lies on the disk, so that memory doesn't grow with its
/// length.
class SpeechAudio {
 public:
  /// Decodes `source` into `path`, which is removed at the end. Stops early when `isCancelled` says so.
  /// Throws UnreadableSound, and FileError when `path` can't be written.
  SpeechAudio(const QString& source, const QString& path, const std::function<bool()>& isCancelled,
              int samplesPerMs = kSpeechSamplesPerMs);
  ~SpeechAudio() { file_.remove(); }
  SpeechAudio(const SpeechAudio&) = delete;

  qint64 milliseconds() const { return file_.size() / 2 / samplesPerMs_; }
  /// What a mix tells of its microphones.
  const std::vector<MicrophoneTurn>& microphones() const { return microphones_; }

  /// The next stretch, cut where it is quietest. Empty at the end. `start` is its first sample.
  SpeechSamples nextStretch(StretchLength length, qint64* start);
  /// What there is of a part, in milliseconds.
  SpeechSamples part(qint64 from, qint64 to) { return read(from * samplesPerMs_, to * samplesPerMs_); }

 private:
  SpeechSamples read(qint64 first, qint64 end);

  const int samplesPerMs_;
  QFile file_;
  const std::vector<MicrophoneTurn> microphones_;
  qint64 next_ = 0;
};
