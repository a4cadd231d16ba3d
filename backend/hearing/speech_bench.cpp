#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <unistd.h>

#include <QProcess>
#include <fstream>
#include <random>

#include "backend/hearing/speech_recognizer.h"
#include "backend/hearing/sphinx_recognizer.h"
#include "backend/hearing/testing/mixed_takes.h"
#include "backend/speaking/stock_voice.h"
#include "backend/speech/moonshine.h"
#include "backend/testing/real_speech.h"
#include "backend/text/english.h"
#include "backend/text/outline.h"
#include "backend/text/written_text.h"
#include "backend/voices/speakers.h"
#include "core/files/files.h"
#include "testing/recorded_sound.h"

namespace {

struct Reading {
  RecordedSpeech sound;
  QString text;
};

RecordedSpeech decoded(const QString& path) {
  QProcess program;
  program.start("ffmpeg", {"-v", "error", "-i", path, "-ac", "1", "-ar", QString::number(kSpeechRate), "-f",
                           "s16le", "-"});
  program.waitForFinished(-1);
  const QByteArray bytes = program.readAllStandardOutput();
  RecordedSpeech sound(size_t(bytes.size()) / 2);
  std::memcpy(sound.data(), bytes.constData(), sound.size() * 2);
  return sound;
}

/// Of the folder that SPEECH names, each sound that has its words beside it in a text of the same name. Else
/// a minute of one reader.
std::vector<Reading> readings() {
  std::vector<Reading> all;
  const QDir folder(qEnvironmentVariable("SPEECH"));
  if (qEnvironmentVariableIsSet("SPEECH"))
    for (const QFileInfo& file : folder.entryInfoList(QDir::Files, QDir::Name))
      if (const QString text = folder.filePath(file.completeBaseName() + ".txt");
          file.suffix() != "txt" && QFile::exists(text))
        all.push_back({decoded(file.filePath()), QString::fromUtf8(readFile(text))});
  if (!all.empty()) return all;
  Reading& reading = all.emplace_back();
  reading.text = kReadSentences.join(u' ');
  for (const RecordedSpeech& sentence : sentencesOf("librivox"))
    reading.sound.insert(reading.sound.end(), sentence.begin(), sentence.end());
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

double processorSeconds() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  const auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
  return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

/// Both hear the same: the fallback gives the figures that Moonshine has to beat.
std::unique_ptr<SpeechRecognizer> recognizerOf(benchmark::State& state) {
  const bool isFallback = state.range(0) == 1;
  state.SetLabel(isFallback ? "pocketsphinx" : "Moonshine");
  if (isFallback) return std::make_unique<SphinxRecognizer>();
  if (!Moonshine::installed()) state.SkipWithError("Moonshine isn't installed");
  return SpeechRecognizer::create();
}

/// Hears stretch by stretch, as the back end does.
QList<SpokenWord> wordsOf(SpeechRecognizer& recognizer, SpeechView sound) {
  QList<SpokenWord> words;
  for (size_t at = 0; at < sound.size();) {
    const SpeechView rest = sound.subspan(at);
    const SpeechView stretch = rest.first(endOfStretch(rest, SpeechRecognizer::stretchLength()));
    QList<SpokenWord> heard = recognizer.words(stretch);
    benchmark::DoNotOptimize(printsOfWords(stretch, heard));
    for (SpokenWord& word : heard)
      word.start += qint64(at) / kSpeechSamplesPerMs, word.end += qint64(at) / kSpeechSamplesPerMs;
    words += heard;
    at += stretch.size();
  }
  return words;
}

/// Goal: 5 % of the words wrong, no hesitation that isn't there, and 5.4 s of the processor for a minute.
void hearReaders(benchmark::State& state) {
  const std::vector<Reading> all = readings();
  const auto recognizer = recognizerOf(state);
  double minutes = 0, said = 0, wrong = 0, hesitations = 0;
  const double start = processorSeconds();
  for (auto _ : state)
    for (const Reading& reading : all) {
      QList<SpokenWord> words = wordsOf(*recognizer, reading.sound);
      hesitations += double(words.removeIf([](const SpokenWord& word) { return word.text == "uh"; }));
      said += double(plainWords(reading.text).size());
      wrong += double(wrongWords(reading.text, textOf(words)));
      minutes += double(reading.sound.size()) / kSpeechRate / 60;
    }
  state.counters["% wrong"] = 100 * wrong / said;
  state.counters["uh"] = hesitations;
  state.counters["s of CPU a minute"] = (processorSeconds() - start) / minutes;
  state.counters["MB at most"] = mostMegabytes();
}
BENCHMARK(hearReaders)->DenseRange(0, 1)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Each digit is a word, however it was written.
QString withDigits(const QList<SpokenWord>& words) {
  static const QStringList digits = {"zero", "one", "two",   "three", "four",
                                     "five", "six", "seven", "eight", "nine"};
  QString text;
  for (const QString& word : plainWords(textOf(words))) {
    text += u' ';
    for (const QChar sign : digits.contains(word) ? QString::number(digits.indexOf(word)) : word)
      text += sign.isDigit() ? QStringLiteral(" %1 ").arg(sign) : QString(sign);
  }
  return text;
}

/// Goal: no speech without text, and no word where nobody speaks.
void hearTakes(benchmark::State& state) {
  if (!Moonshine::installed()) return state.SkipWithError("Moonshine isn't installed");
  const auto recognizer = SpeechRecognizer::create();
  static const std::vector<std::vector<Phrase>> readers = [] {
    std::vector<std::vector<Phrase>> readers;
    for (const Reading& reading : readings()) readers.push_back(phrasesOf(reading.sound, reading.text));
    return readers;
  }();
  const char* const names[] = {"several takes", "begun anew",     "a quiet guest",
                               "on the phone",  "a phone number", "single words"};
  state.SetLabel(names[state.range(0)]);
  std::minstd_rand random;
  double seconds = 0, said = 0, wrong = 0, without = 0, invented = 0;
  for (auto _ : state)
    for (size_t i = 0; i < readers.size(); i++) {
      const Phrase take = takeOf(Take(state.range(0)), readers[i], readers[(i + 1) % readers.size()], random);
      QList<SpokenWord> heard = wordsOf(*recognizer, take.sound);
      const auto covered = [](const SpokenWord& one, const QList<SpokenWord>& words) {
        qint64 sum = 0;
        for (const SpokenWord& word : words)
          sum += std::max<qint64>(std::min(one.end, word.end) - std::max(one.start, word.start), 0);
        return std::min(sum, one.end - one.start);
      };
      for (const SpokenWord& word : take.words)
        if (covered(word, heard) * 2 < word.end - word.start) without += double(word.end - word.start) / 1000;
      heard.removeIf([](const SpokenWord& word) { return word.text == "uh"; });
      for (const SpokenWord& word : heard) invented += covered(word, take.words) == 0;
      seconds += double(take.milliseconds()) / 1000;
      said += double(take.words.size());
      wrong += double(wrongWords(withDigits(take.words), withDigits(heard)));
    }
  state.counters["s"] = seconds;
  state.counters["s without text"] = without;
  state.counters["words"] = said;
  state.counters["wrong"] = wrong;
  state.counters["invented"] = invented;
}
BENCHMARK(hearTakes)->DenseRange(0, kTakes - 1)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Goal: none.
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
  double borders = 0, right = 0, far = 0;
  for (auto _ : state)
    for (const QString& sentence : kReadSentences)
      for (const SpokenTake& take : speak({.text = sentence, .takes = {0, 1, 2, 3, 4, 5, 6}}).takes) {
        SpeechSamples sound(size_t(take.sound.size()) / 2);
        std::memcpy(sound.data(), take.sound.constData(), sound.size() * 2);
        for (const SpokenWord& heard : recognizer->words(sound))
          for (const SpokenWord& said : take.words) {
            if (plainWords(heard.text) != plainWords(said.text) || heard.start >= said.end ||
                heard.end <= said.start)
              continue;
            borders += 2;
            for (const qint64 off : {std::abs(heard.start - said.start), std::abs(heard.end - said.end)})
              right += off <= 30, far += off > 200;
          }
      }
  state.counters["% within 30 ms"] = 100 * right / borders;
  state.counters["% over 200 ms"] = 100 * far / borders;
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
  talk.words = writtenText(talk.words);
  for (auto _ : state)
    benchmark::DoNotOptimize(
        outlineOf(talk.words, [&](const QString& word) { return english.frequency(word); }));
}
BENCHMARK(topicsOf30000Words)->Unit(benchmark::kMillisecond);

/// Goal: 1.5 s.
void threeTakesOfTenWords(benchmark::State& state) {
  const RecordedSpeech sound = readings().front().sound;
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

/// Goal: 0.5 s from the end of a phrase of 6 s to its final text.
void finalTextOfADictation(benchmark::State& state) {
  const RecordedSpeech sentence = sentencesOf("librivox").at(3);
  const size_t last = sentence.size() - kSpeechRate / 2;
  const auto dictation = Dictation::create();
  for (auto _ : state) {
    state.PauseTiming();
    dictation->hear(SpeechView(sentence).first(last));
    state.ResumeTiming();
    dictation->hear(SpeechView(sentence).subspan(last));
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
