#pragma once

#include <random>

#include "backend/hearing/speech_recognizer.h"
#include "backend/testing/real_speech.h"
#include "testing/long_recording.h"

/// A long talk of two real voices, a reader and a player of cards: their sentences again and again, each time
/// at another pace, pitch and loudness, with pauses between them and many an "um". For recordings of hours,
/// which the local recognition would hear for as long as half an hour.
class LongTalk {
 public:
  LongTalk() {
    int speaker = 0;
    for (const char* voice : {"librivox", "cards"}) {
      for (const RecordedSpeech& sentence : sentencesOf(voice)) {
        const QList<SpokenWord> words = SpeechRecognizer::create()->words(sentence);
        for (const double pace : {0.92, 0.97, 1.0, 1.06, 1.12})
          takes_.push_back(take(sentence, words, pace, speaker));
      }
      ++speaker;
    }
  }

  /// Writes it as a WAV file: 48 kHz, stereo, 16 bits.
  Transcript write(const QString& path, quint32 seconds) {
    Transcript transcript{QStringLiteral("en"), qint64(seconds) * 1000, {}, {}};
    for (const char voice : {'a', 'b'}) transcript.speakers << QString(24, QLatin1Char(voice));
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly)) throw FileError("no room for a talk");
    const qint64 total = qint64(seconds) * kRate;
    file.write(wavHeader(kRate, 2, 16, quint32(total)));
    qint64 written = 0;
    const auto write = [&](const std::vector<qint16>& samples) {
      const qint64 count = std::min(qint64(samples.size() / 2), total - written);
      if (file.write(reinterpret_cast<const char*>(samples.data()), count * 4) != count * 4)
        throw FileError("no room for a talk");
      written += count;
    };
    while (written < total) {
      const Take& take = takes_[random_() % takes_.size()];
      const qint64 start = written * 1000 / kRate;
      for (SpokenWord word : take.words) {
        word.start += start;
        word.end += start;
        if (word.end >= transcript.duration) break;
        if (random_() % 25 == 0) word.text = QStringLiteral("um,");
        transcript.words << word;
      }
      const double loudness = 0.5 + double(random_() % 50) / 100;
      std::vector<qint16> samples;
      samples.reserve(take.samples.size() * 2);
      for (const qint16 sample : take.samples) {
        const auto heard = qint16(sample * loudness);
        samples.insert(samples.end(), {heard, heard});
      }
      write(samples);
      write(pause());
    }
    return transcript;
  }

 private:
  static constexpr quint32 kRate = 48000;

  struct Take {
    std::vector<qint16> samples;
    QList<SpokenWord> words;
  };

  static Take take(const RecordedSpeech& sentence, QList<SpokenWord> words, double pace, int speaker) {
    Take take{std::vector<qint16>(size_t(double(sentence.size() - 1) * kRate / kSpeechRate / pace)), words};
    for (size_t i = 0; i < take.samples.size(); ++i) {
      const double at = double(i) * pace * kSpeechRate / kRate, part = at - std::floor(at);
      const double from = sentence[size_t(at)], to = sentence[std::min(size_t(at) + 1, sentence.size() - 1)];
      take.samples[i] = qint16(from + (to - from) * part);
    }
    for (SpokenWord& word : take.words) {
      word.start = qint64(double(word.start) / pace);
      word.end = qint64(double(word.end) / pace);
      word.speaker = speaker;
    }
    return take;
  }

  /// The noise of a room. One in eight is long.
  std::vector<qint16> pause() {
    const size_t milliseconds = random_() % 8 == 0 ? 1500 + random_() % 2500 : 100 + random_() % 500;
    std::vector<qint16> samples(milliseconds * kRate / 1000 * 2);
    for (qint16& sample : samples) sample = qint16(random_() % 16) - 8;
    return samples;
  }

  std::vector<Take> takes_;
  std::mt19937 random_{1};
};
