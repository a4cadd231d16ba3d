#include "backend/processing/voice_sample.h"

#include <QFileInfo>
#include <QUuid>

#include "backend/processing/processing_service.h"
#include "backend/processing/speech_audio.h"
#include "backend/speaking/full_sound.h"
#include "backend/speaking/rich_speech.h"

namespace {

constexpr qint64 kMargin = 100, kPause = 1000;  // ms
constexpr qint64 kChosenFrom = 2;               // Times as much speech. All up to its end has to be decoded.

}  // namespace

VoiceSample voiceSample(const ObjectStore& objects, IncomingRecordings& recordings, const QString& owner,
                        const QString& recordingId, const QString& speakerId, qint64 most,
                        const std::function<bool()>& goesOn) {
  const auto recording = recordings.find(owner, recordingId);
  if (!recording) return {};
  const auto sound = objects.find(recording->key),
             text = objects.find(ProcessingService::transcriptKeyOf(*recording));
  if (!sound || !text) return {};
  const Transcript transcript = Transcript::fromFile(text->content->readAll());
  VoiceSample sample;
  qint64 length = 0;
  for (qsizetype i = 0; i < transcript.words.size(); i++) {
    const SpokenWord& word = transcript.words[i];
    const auto isAlone = [&](qsizetype other) {
      if (other < 0 || other == transcript.words.size()) return true;
      const SpokenWord& beside = transcript.words[other];
      return beside.speaker == word.speaker || beside.end <= word.start || beside.start >= word.end;
    };
    if (transcript.speakers[word.speaker] != speakerId || !isAlone(i - 1) || !isAlone(i + 1)) continue;
    if (length > kChosenFrom * most) break;
    const qint64 pause = sample.recorded.isEmpty() ? kPause : word.start - sample.recorded.last().end;
    length += word.end - word.start + std::min(pause, kPause);
    sample.recorded.append(word);
  }
  sample.recorded = richSpeech(sample.recorded, most);
  if (sample.recorded.isEmpty()) return {};

  const QString path = objects.incomingPath(QUuid::createUuid().toString(QUuid::Id128));
  const qint64 needed = (sample.recorded.last().end + kPause) * kFullSamplesPerMs * 2;
  SpeechAudio audio(
      sound->path, path, [&] { return !goesOn() || QFileInfo(path).size() > needed; }, kFullSamplesPerMs);
  const QList<SpokenWord>& words = sample.recorded;
  for (qsizetype first = 0, end = 0; first < words.size(); first = end) {
    for (end = first + 1; end < words.size() && words[end].start - words[end - 1].end < kPause;) end++;
    const qint64 from = std::max<qint64>(words[first].start - kMargin, 0),
                 moved = std::ssize(sample.sound) / kFullSamplesPerMs - from;
    for (SpokenWord word : words.mid(first, end - first)) {
      word.start += moved, word.end += moved;
      sample.words.append(word);
    }
    const SpeechSamples run = audio.part(from, words[end - 1].end + kMargin);
    sample.sound.insert(sample.sound.end(), run.begin(), run.end());
  }
  return sample;
}
