#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <unistd.h>

#include <fstream>
#include <random>

#include "backend/speech/english.h"
#include "backend/speech/outline.h"
#include "backend/speech/speakers.h"
#include "backend/speech/speech_recognizer.h"
#include "backend/speech/sphinx_recognizer.h"
#include "backend/speech/stock_voice.h"
#include "backend/speech/vosk.h"
#include "backend/testing/real_speech.h"
#include "testing/recorded_sound.h"

namespace {

RecordedSpeech reader() {
  RecordedSpeech all;
  for (const RecordedSpeech& sentence : sentencesOf("librivox"))
    all.insert(all.end(), sentence.begin(), sentence.end());
  return all;
}

/// Minutes in which nothing is said twice: who hears the same again is faster.
RecordedSpeech announcements() {
  RecordedSpeech all;
  const QDir folder(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison"));
  for (const QString& name :
       folder.entryList({QStringLiteral("*.g722")}, QDir::Files, QDir::Size).first(16)) {
    const RecordedSpeech one = asSpeech(decodeRecording(folder.filePath(name), 0, 60));
    all.insert(all.end(), one.begin(), one.end());
  }
  return all;
}

/// Three hours of talk: the words and prints of a few real sentences, again and again.
struct LongTalk {
  QList<SpokenWord> words;
  std::vector<VoicePrint> prints;

  explicit LongTalk(qsizetype count = 30'000) {
    const auto recognizer = SpeechRecognizer::create();
    QList<SpokenWord> known;
    std::vector<VoicePrint> voices;
    for (const char* voice : {"librivox", "cards"}) {
      for (const RecordedSpeech& sentence : sentencesOf(voice)) {
        const QList<SpokenWord> heard = recognizer->words(sentence);
        known += heard;
        for (const VoicePrint& print : printsOfWords(sentence, heard)) voices.push_back(print);
      }
    }
    std::mt19937 random(1);
    for (qsizetype i = 0; i < count; i++) {
      const auto word = qsizetype((size_t(i) + random() % 3) % size_t(known.size()));
      words.append({known[word].text, i * 360, i * 360 + 300});
      prints.push_back(voices[size_t(word)]);
    }
  }
};

double mostMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return double(usage.ru_maxrss) / 1024;
}

double megabytes() {
  long pages = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> pages >> resident;
  return double(resident) * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

QStringList textsOf(const QList<SpokenWord>& words) {
  QStringList texts;
  for (const SpokenWord& word : words) texts += word.text;
  return texts;
}

/// Both recognisers hear the same: the older one gives the figures that Vosk has to beat.
std::unique_ptr<SpeechRecognizer> recognizerOf(benchmark::State& state) {
  const bool isOlder = state.range(0) == 1;
  state.SetLabel(isOlder ? "pocketsphinx" : "Vosk");
  if (isOlder) return std::make_unique<SphinxRecognizer>();
  if (!Vosk::isInstalled()) state.SkipWithError("Vosk isn't installed");
  return SpeechRecognizer::create();
}

/// Hears stretch by stretch, as the back end does.
QList<SpokenWord> wordsOf(SpeechRecognizer& recognizer, SpeechView sound) {
  constexpr size_t longest = 25 * kSpeechRate;
  QList<SpokenWord> words;
  for (size_t at = 0; at < sound.size(); at += longest) {
    const SpeechView stretch = sound.subspan(at, std::min(sound.size() - at, longest));
    const QList<SpokenWord> heard = recognizer.words(stretch);
    benchmark::DoNotOptimize(printsOfWords(stretch, heard));
    words += heard;
  }
  return words;
}

/// Goal: 12 times real time, 25 % of a reader's words wrong, and 200 MB a thread.
void hearARecording(benchmark::State& state) {
  const RecordedSpeech sound = announcements();
  const QStringList said = kReadSentences.join(u' ').split(u' ');
  Dictation::create();  // What all share.
  static const double before = mostMegabytes();
  const auto recognizer = recognizerOf(state);
  for (auto _ : state) wordsOf(*recognizer, sound);
  state.counters["% wrong"] =
      100 * double(wrongWords(said, textsOf(wordsOf(*recognizer, reader())))) / double(said.size());
  state.counters["times real time"] =
      benchmark::Counter(double(sound.size()) / kSpeechRate, benchmark::Counter::kIsIterationInvariantRate);
  state.counters["MB"] = mostMegabytes() - before;
}
BENCHMARK(hearARecording)->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Goal: 20 words in five minutes.
void hearMusic(benchmark::State& state) {
  const auto recognizer = recognizerOf(state);
  double words = 0, hesitations = 0;
  for (auto _ : state)
    for (const char* piece : kRecordedMusic)
      for (const SpokenWord& word : wordsOf(*recognizer, asSpeech(recordedMusic(piece, 75))))
        (word.text == u"uh" ? hesitations : words)++;
  state.counters["words"] = words;
  state.counters["uh"] = hesitations;
}
BENCHMARK(hearMusic)->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kMillisecond);

/// How many of the right words' borders lie within 30 ms. A voice that is made tells where they are.
void placeWords(benchmark::State& state) {
  const auto recognizer = recognizerOf(state);
  double borders = 0, right = 0;
  for (auto _ : state)
    for (const QString& sentence : kReadSentences)
      for (const SpokenTake& take : speak({.text = sentence, .takes = {0, 1, 2, 3, 4, 5, 6}}).takes) {
        SpeechSamples sound(size_t(take.sound.size()) / 2);
        std::memcpy(sound.data(), take.sound.constData(), sound.size() * 2);
        for (const SpokenWord& heard : recognizer->words(sound))
          for (const SpokenWord& said : take.words) {
            if (heard.text != said.text || heard.start >= said.end || heard.end <= said.start) continue;
            borders += 2;
            right += (std::abs(heard.start - said.start) <= 30) + (std::abs(heard.end - said.end) <= 30);
          }
      }
  state.counters["% within 30 ms"] = 100 * right / borders;
  state.counters["words"] = borders / 2;
}
BENCHMARK(placeWords)->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Goal: 2 s.
void speakersOf30000Words(benchmark::State& state) {
  const LongTalk talk;
  for (auto _ : state) {
    QList<SpokenWord> words = talk.words;
    benchmark::DoNotOptimize(tellSpeakersApart(words, talk.prints));
  }
}
BENCHMARK(speakersOf30000Words)->Unit(benchmark::kMillisecond);

/// Goal: 2 s.
void topicsOf30000Words(benchmark::State& state) {
  LongTalk talk;
  const English english;
  punctuate(talk.words);
  for (auto _ : state)
    benchmark::DoNotOptimize(
        outlineOf(talk.words, [&](const QString& word) { return english.frequency(word); }));
}
BENCHMARK(topicsOf30000Words)->Unit(benchmark::kMillisecond);

/// Goal: 1.5 s.
void threeTakesOfTenWords(benchmark::State& state) {
  const RecordedSpeech sound = reader();
  const SpeechView around = SpeechView(sound).first(12 * kSpeechRate);
  SpeechRequest request{
      .before = "And then they",
      .text = "walked along the river until they came to the bridge",
      .sound = QByteArray(reinterpret_cast<const char*>(around.data()), qsizetype(around.size()) * 2),
      .neighbours = SpeechRecognizer::create()->words(around).first(24),
      .takes = {0, 1, 2}};
  for (auto _ : state) benchmark::DoNotOptimize(speak(request));
}
BENCHMARK(threeTakesOfTenWords)->Unit(benchmark::kMillisecond);

/// Goal: 0.1 s from the end of a phrase of 5 s to its final text.
void finalTextOfADictation(benchmark::State& state) {
  const RecordedSpeech sentence = sentencesOf("librivox").at(2);
  const auto dictation = Dictation::create();
  for (auto _ : state) {
    state.PauseTiming();
    constexpr size_t step = kSpeechRate / 10;
    for (size_t at = 0; at < sentence.size(); at += step)
      dictation->hear(SpeechView(sentence).subspan(at, std::min(step, sentence.size() - at)));
    state.ResumeTiming();
    benchmark::DoNotOptimize(dictation->finish());
  }
}
BENCHMARK(finalTextOfADictation)->Unit(benchmark::kMillisecond);

/// Goal: 20 MB each.
void openDictations(benchmark::State& state) {
  const RecordedSpeech sentence = sentencesOf("librivox").at(2);
  Dictation::create();  // What all share.
  const double before = megabytes();
  std::vector<std::unique_ptr<Dictation>> dictations;
  for (auto _ : state) dictations.emplace_back(Dictation::create())->hear(sentence);
  state.counters["MB each"] = (megabytes() - before) / double(dictations.size());
}
BENCHMARK(openDictations)->Iterations(24)->Unit(benchmark::kMillisecond);

}  // namespace
