// Words that are spoken anew in somebody's own voice, beside those that stood there. SPEECH names a folder of
// readers, each with their words in a text of the same name.
#include <benchmark/benchmark.h>

#include <QProcess>
#include <cmath>
#include <cstring>

#include "backend/hearing/speech_recognizer.h"
#include "backend/speaking/full_sound.h"
#include "backend/speaking/own_voice.h"
#include "backend/speaking/stock_voice.h"
#include "backend/speech/cepstra.h"
#include "backend/testing/real_speech.h"
#include "backend/voices/known_voices.h"

namespace {

constexpr qsizetype kWordsOfReader = 17;

struct Reader {
  SpeechSamples full, speech;
  QList<SpokenWord> words;
  std::vector<VoicePrint> prints;
};

SpeechSamples samplesOf(const QByteArray& sound) {
  SpeechSamples samples(size_t(sound.size()) / 2);
  std::memcpy(samples.data(), sound.constData(), samples.size() * 2);
  return samples;
}

std::vector<Reader> readers() {
  std::vector<Reader> all;
  const auto recognizer = SpeechRecognizer::create();
  for (const QFileInfo& file : QDir(qEnvironmentVariable("SPEECH")).entryInfoList({"*.flac"}, QDir::Files)) {
    QProcess program;
    program.start("ffmpeg",
                  {"-v", "error", "-i", file.filePath(), "-ac", "1", "-ar", "48000", "-f", "s16le", "-"});
    program.waitForFinished(-1);
    Reader reader{.full = samplesOf(program.readAllStandardOutput())};
    reader.speech = asSpeech(reader.full);
    for (SpeechView rest = reader.speech; !rest.empty();) {
      const SpeechView stretch = rest.first(endOfStretch(rest, SpeechRecognizer::stretchLength()));
      const qint64 start = (rest.data() - reader.speech.data()) / kSpeechSamplesPerMs;
      const QList<SpokenWord> words = recognizer->words(stretch);
      for (const VoicePrint& print : printsOfWords(stretch, words)) reader.prints.push_back(print);
      for (SpokenWord word : words) {
        word.start += start, word.end += start;
        reader.words.append(word);
      }
      rest = rest.subspan(stretch.size());
    }
    all.push_back(std::move(reader));
  }
  return all;
}

SpeechSamples part(const SpeechSamples& sound, qint64 from, qint64 to) {
  const auto at = [&](qint64 ms) {
    return sound.begin() + std::clamp<qint64>(ms * kSpeechSamplesPerMs, 0, std::ssize(sound));
  };
  return {at(from), at(to)};
}

/// In decibels, along the best way through both.
double distortion(const SpeechSamples& one, const SpeechSamples& other) {
  constexpr size_t kWidth = 13;
  const auto analysed = [](const SpeechSamples& sound) {
    return cepstraOf(sound, kWidth, {"-nfilt", "25", "-lowerf", "130", "-upperf", "6800"});
  };
  const std::vector<float> a = analysed(one), b = analysed(other);
  const size_t rows = a.size() / kWidth, columns = b.size() / kWidth;
  if (rows == 0 || columns == 0) return 0;
  struct Way {
    double sum = 1e9, steps = 0;
  };
  std::vector<Way> ways((rows + 1) * (columns + 1));
  ways[0].sum = 0;
  for (size_t i = 1; i <= rows; i++)
    for (size_t j = 1; j <= columns; j++) {
      double squares = 0;
      for (size_t d = 1; d < kWidth; d++) {
        const double off = a[(i - 1) * kWidth + d] - b[(j - 1) * kWidth + d];
        squares += off * off;
      }
      const Way best = std::min({ways[(i - 1) * (columns + 1) + j - 1], ways[(i - 1) * (columns + 1) + j],
                                 ways[i * (columns + 1) + j - 1]},
                                [](const Way& x, const Way& y) { return x.sum < y.sum; });
      ways[i * (columns + 1) + j] = {best.sum + std::sqrt(2 * squares), best.steps + 1};
    }
  return 10 / std::log(10) * ways.back().sum / ways.back().steps;
}

/// 0: the stock voice. 1: the reader's own. 2: the words that stood there.
void replaceWords(benchmark::State& state) {
  static const std::vector<Reader> all = readers();
  const auto recognizer = SpeechRecognizer::create();
  double known = 0, heard = 0, places = 0, off = 0;
  for (auto _ : state)
    for (const Reader& reader : all) {
      const OwnVoice voice = OwnVoice::learnt(reader.full, reader.words);
      const qsizetype count = reader.words.size();
      for (qsizetype k = 1; k <= kWordsOfReader; k++) {
        qsizetype i = std::clamp<qsizetype>(count * k / (kWordsOfReader + 1), 4, count - 5);
        while (reader.words[i].text.size() < 4 && i < count - 5) i++;
        const SpokenWord& word = reader.words[i];
        const qint64 from = reader.words[i - 4].start, to = reader.words[i + 4].end;
        const SpeechSamples truth = part(reader.speech, word.start, word.end);
        SpeechSamples spoken = truth;
        if (state.range(0) < 2) {
          const SpeechSamples around = part(reader.speech, from, to);
          SpeechRequest request{
              .before = textOf(reader.words.mid(i - 4, 4)),
              .text = word.text,
              .after = textOf(reader.words.mid(i + 1, 4)),
              .sound = QByteArray(reinterpret_cast<const char*>(around.data()), qsizetype(around.size()) * 2),
              .takes = {0}};
          for (qsizetype j = i - 4; j <= i + 4; j++)
            if (j != i)
              request.neighbours.append(
                  {reader.words[j].text, reader.words[j].start - from, reader.words[j].end - from});
          std::optional<SpeechAnswer> answer;
          if (state.range(0) == 1)
            answer = voice.speak(request, double(word.start - from), {double(word.start), double(word.end)});
          if (!answer) answer = speak(request);
          const SpokenTake& take = answer->takes.first();
          spoken = samplesOf(take.sound);
          if (take.samplesPerMs == kFullSamplesPerMs) spoken = asSpeech(spoken);
        }
        SpeechSamples sentence = part(reader.speech, from, word.start);
        const SpeechSamples rest = part(reader.speech, word.end, to);
        sentence.insert(sentence.end(), spoken.begin(), spoken.end());
        sentence.insert(sentence.end(), rest.begin(), rest.end());
        heard += plainWords(textOf(recognizer->words(sentence))).contains(plainWords(word.text).value(0));
        const SpokenWord whole{word.text, 0, std::ssize(spoken) / kSpeechSamplesPerMs};
        const VoicePrint print = printsOfWords(spoken, {whole}).front();
        const Reader* nearest = nullptr;
        double least = 1e9;
        for (const Reader& other : all) {
          VoicePrint voicePrint;
          for (size_t j = 0; j < other.prints.size(); j++)
            if (&other != &reader || qsizetype(j) != i) voicePrint += other.prints[j];
          if (const double distance = voiceDistance(print, voicePrint); distance < least)
            least = distance, nearest = &other;
        }
        known += nearest == &reader;
        off += distortion(truth, spoken);
        places++;
      }
    }
  state.counters["places"] = places;
  state.counters["% known"] = 100 * known / places;
  state.counters["% heard"] = 100 * heard / places;
  state.counters["dB off"] = off / places;
}
BENCHMARK(replaceWords)->DenseRange(0, 2)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
