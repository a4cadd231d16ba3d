// Words that somebody never said, spoken anew in their voice. SPEECH names a folder of recordings with one
// speaker each. The voice learns from the first three quarters of each, fifteen minutes at most. The rest
// tells how the replaced words were really said, and by what the speaker is known.
//
// Recognisers that had no part in choosing the takes tell whether a word is understood in its sentence: of
// those that they understand when it was really said. One is pocketsphinx, the other, if SMALL_MOONSHINE
// names its folder, the smaller of the two models in the package that tools/install_recognizer fetches.
#include <benchmark/benchmark.h>

#include <QProcess>
#include <QSet>
#include <atomic>
#include <cmath>
#include <future>
#include <limits>

#include "backend/hearing/speech_recognizer.h"
#include "backend/hearing/sphinx_recognizer.h"
#include "backend/speaking/full_sound.h"
#include "backend/speaking/own_voice.h"
#include "backend/speaking/stock_voice.h"
#include "backend/speech/cepstra.h"
#include "backend/speech/moonshine.h"
#include "backend/testing/real_speech.h"
#include "backend/voices/known_voices.h"

namespace {

constexpr qint64 kMostLearnt = 15 * 60'000, kMuchSpeech = 2 * 60'000;  // ms
constexpr qsizetype kAround = 4;  // Words on either side that are heard, too.
constexpr size_t kPlaces = 8, kPlacesOfMuch = 120;
constexpr int kAtOnce = 3;

// One recording. Word times are in ms from its start, and prints[i] has to belong to words[i],
// since speakerOf reads both by one index.
struct Reader {
  SpeechSamples full, speech;
  QList<SpokenWord> words;
  std::vector<VoicePrint> prints;
  qsizetype learnt = 0;           ///< So many of the words.
  std::vector<qsizetype> places;  ///< Of words that the voice doesn't know.

  // The whole recording counts, not just what is learnt. This also decides which readers are set
  // against each other.
  bool hasMuch() const { return std::ssize(speech) / kSpeechSamplesPerMs > kMuchSpeech; }
};

Reader readerOf(const QFileInfo& file) {
  QProcess program;
  program.start("ffmpeg",
                {"-v", "error", "-i", file.filePath(), "-ac", "1", "-ar", "48000", "-f", "s16le", "-"});
  program.waitForFinished(-1);
  Reader reader{.full = samplesOf(program.readAllStandardOutput())};
  reader.speech = asSpeech(reader.full);
  const auto recognizer = SpeechRecognizer::create();
  for (SpeechView rest = reader.speech; !rest.empty();) {
    const SpeechView stretch = rest.first(endOfStretch(rest, SpeechRecognizer::stretchLength()));
    const qint64 start = (rest.data() - reader.speech.data()) / kSpeechSamplesPerMs;
    const QList<SpokenWord> words = recognizer->words(stretch);
    // Prints go by times within the stretch, while reader.words holds those of the whole
    // recording: 200 ms in a stretch that starts at 30,000 ms becomes 30,200 ms.
    for (const VoicePrint& print : printsOfWords(stretch, words)) reader.prints.push_back(print);
    for (SpokenWord word : words) {
      word.start += start, word.end += start;
      reader.words.append(word);
    }
    rest = rest.subspan(stretch.size());
  }
  // 10 minutes give 7.5 to learn from. Beyond 20 minutes the cap holds: 30 give 15, not 22.5.
  const qint64 learnt =
      std::min<qint64>(kMostLearnt, std::ssize(reader.speech) / kSpeechSamplesPerMs * 3 / 4);
  QSet<QString> known;
  for (; reader.words[reader.learnt].end < learnt; reader.learnt++)
    for (const QString& word : plainWords(reader.words[reader.learnt].text)) known += word;
  // Starting kAround words late keeps the neighbours of a place out of what was learnt, and
  // stopping kAround early lets spokenAt reach four words to either side.
  for (qsizetype i = reader.learnt + kAround; i < reader.words.size() - kAround; i++) {
    const QStringList said = plainWords(reader.words[i].text);
    if (said.size() != 1 || said[0].size() < 4 || said[0][0].isDigit() || known.contains(said[0])) continue;
    // Counts as known from here on, so a word that comes again isn't tested twice.
    known += said[0];
    reader.places.push_back(i);
  }
  const size_t most = reader.hasMuch() ? kPlacesOfMuch : kPlaces, all = reader.places.size();
  // Spreads the places evenly: 8 out of 20 are numbers 0, 2, 5, 7, 10, 12, 15 and 17. The source
  // is never before the target, so nothing is overwritten before it is read. Without places the
  // loop doesn't run, nor does its division by zero.
  for (size_t i = 0; i < std::min(most, all); i++)
    reader.places[i] = reader.places[i * all / std::min(most, all)];
  reader.places.resize(std::min(most, all));
  return reader;
}

const std::vector<Reader>& readers() {
  // Filled on the first call and then left alone, so the pointers that speakerOf hands out stay
  // valid and can be compared.
  static const std::vector<Reader> all = [] {
    std::vector<Reader> all;
    for (const QFileInfo& file :
         QDir(qEnvironmentVariable("SPEECH")).entryInfoList({"*.flac", "*.wav"}, QDir::Files))
      all.push_back(readerOf(file));
    return all;
  }();
  return all;
}

SpeechSamples part(const SpeechSamples& sound, qint64 from, qint64 to) {
  return {sound.begin() + from * kSpeechSamplesPerMs, sound.begin() + to * kSpeechSamplesPerMs};
}

void append(SpeechSamples& sound, const SpeechSamples& more) {
  sound.insert(sound.end(), more.begin(), more.end());
}

/// How far the spectra lie apart, in decibels, along the best way through both. Loudness doesn't count.
double distortion(const SpeechSamples& one, const SpeechSamples& other) {
  constexpr size_t kWidth = 13;
  constexpr double kBands = 25;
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
  // The rest of the border keeps 1e9, so a way has to start here, with the first frames of both
  // sounds.
  ways[0].sum = 0;
  for (size_t i = 1; i <= rows; i++)
    for (size_t j = 1; j <= columns; j++) {
      double squares = 0;
      // Coefficient 0 carries the loudness, so the sum starts at 1.
      for (size_t d = 1; d < kWidth; d++) {
        const double off = a[(i - 1) * kWidth + d] - b[(j - 1) * kWidth + d];
        squares += off * off;
      }
      // Either both sounds move on by a frame, or one waits for the other. On a tie std::min keeps
      // the first, the diagonal.
      const Way best = std::min({ways[(i - 1) * (columns + 1) + j - 1], ways[(i - 1) * (columns + 1) + j],
                                 ways[i * (columns + 1) + j - 1]},
                                [](const Way& x, const Way& y) { return x.sum < y.sum; });
      ways[i * (columns + 1) + j] = {best.sum + std::sqrt(squares / kBands), best.steps + 1};
    }
  // A mean per step, so that long words don't look worse than short ones. 10 / ln 10, about 4.34,
  // turns natural logarithms of power into decibels: a mean of 0.5 is 2.17 dB.
  return 10 / std::log(10) * ways.back().sum / ways.back().steps;
}

// The benchmark's first argument is cast to this. True takes the recording itself, as a yardstick
// for the other two.
enum Voice { Stock, Own, True };

/// The word, asked for as the engine does.
SpeechSamples spokenAt(const Reader& reader, qsizetype i, const OwnVoice& voice, Voice kind) {
  SpeechRequest request{.before = textOf(reader.words.mid(i - kAround, kAround)),
                        .text = reader.words[i].text,
                        .after = textOf(reader.words.mid(i + 1, kAround)),
                        .takes = {0, 1, 2}};
  // Lays the neighbours end to end, without the pauses between them, and leaves out the word
  // itself. If the four before it last 300, 200, 250 and 250 ms, place is 1000, and the next
  // neighbour starts at 1000, too.
  for (qsizetype j = i - kAround; j <= i + kAround; j++) {
    const qint64 start = request.sound.size() / 2 / kSpeechSamplesPerMs;
    if (j == i) {
      request.place = start;
      continue;
    }
    const SpeechSamples beside = part(reader.speech, reader.words[j].start, reader.words[j].end);
    request.sound.append(reinterpret_cast<const char*>(beside.data()), qsizetype(beside.size()) * 2);
    request.neighbours.append({reader.words[j].text, start, request.sound.size() / 2 / kSpeechSamplesPerMs});
  }
  constexpr qint64 kBeside = 500;
  const SpokenWord& old = reader.words[i];
  // Up to 500 ms on either side, cut off at the ends of the recording. A word at 2000 to 2400 ms
  // gives 1500 to 2900, and oldWords says 500 to 900.
  const qint64 from = std::max<qint64>(0, old.start - kBeside),
               to = std::min<qint64>(old.end + kBeside, std::ssize(reader.full) / kFullSamplesPerMs);
  request.old = QByteArray(reinterpret_cast<const char*>(&reader.full[size_t(from * kFullSamplesPerMs)]),
                           (to - from) * kFullSamplesPerMs * 2);
  request.oldWords = {old.start - from, old.end - from};
  const SpokenTake take = (kind == Own ? voice.speak(request) : speak(request)).takes.first();
  const SpeechSamples spoken = samplesOf(take.sound);
  // The truth is at the speech rate, so a take at the full rate is converted before the two are
  // compared.
  return take.samplesPerMs == kFullSamplesPerMs ? asSpeech(spoken) : spoken;
}

/// Whose voice a word is in, by what no voice has learnt. A few seconds tell too little of a voice to set it
/// against one that has minutes.
const Reader* speakerOf(const SpeechSamples& word, const Reader& said, qsizetype place) {
  const VoicePrint print = printsOfWords(word, {{{}, 0, std::ssize(word) / kSpeechSamplesPerMs}}).front();
  return &*std::ranges::min_element(readers(), {}, [&](const Reader& reader) {
    // The true speaker is in the same group as `said`, so the largest distance keeps the other
    // group from winning.
    if (reader.hasMuch() != said.hasMuch()) return std::numeric_limits<double>::max();
    VoicePrint known;
    // Learnt words stay out, and so does the word at `place`: its true recording would otherwise
    // be compared with itself.
    for (qsizetype i = reader.learnt; i < reader.words.size(); i++)
      if (&reader != &said || i != place) known += reader.prints[size_t(i)];
    return voiceDistance(print, known);
  });
}

OwnVoice voiceOf(const Reader& reader) {
  // The sound stops where the last learnt word ends, ahead of the tested ones. At least one word
  // must have been learnt.
  const auto end = reader.full.begin() + reader.words[reader.learnt - 1].end * kFullSamplesPerMs;
  return OwnVoice::learnt({reader.full.begin(), end}, reader.words.first(reader.learnt));
}

/// `much`: 0 for the readers with less than two minutes of speech, for whom the back end wouldn't try it.
void replaceWords(benchmark::State& state) {
  const auto kind = Voice(state.range(0));
  const QString folder = qEnvironmentVariable("SMALL_MOONSHINE");
  const auto small = folder.isEmpty() ? nullptr : std::make_unique<Moonshine>(folder, Moonshine::kSmall);
  struct Count {
    std::atomic<int> heard = 0, heardTruth = 0;
    // A word counts as heard only if its true recording was, too. If 80 of 100 are understood as
    // really said, and 60 of these in the new voice, percent() is 75.
    void add(bool hears, bool hearsTruth) { heardTruth += hearsTruth, heard += hears && hearsTruth; }
    double percent() const { return 100. * heard / std::max(heardTruth.load(), 1); }
  } bySphinx, bySmall;
  std::atomic<int> places = 0, known = 0;
  std::atomic<double> off = 0;
  const auto replace = [&](const Reader& reader, const OwnVoice& voice, std::atomic<size_t>& next) {
    SphinxRecognizer sphinx;
    // The helpers share this atomic counter, so each place goes to one of them, and a slow word
    // doesn't hold up the rest.
    for (size_t place = next++; place < reader.places.size(); place = next++) {
      const qsizetype i = reader.places[place];
      const SpokenWord& word = reader.words[i];
      const SpeechSamples truth = part(reader.speech, word.start, word.end),
                          spoken = kind == True ? truth : spokenAt(reader, i, voice, kind);
      const auto isHeard = [&](const SpeechSamples& said, const auto& hear) {
        // Real neighbours and the recorded pauses surround the word, so the two sentences that are
        // compared differ in nothing else.
        SpeechSamples sentence = part(reader.speech, reader.words[i - kAround].start, word.start);
        append(sentence, said);
        append(sentence, part(reader.speech, word.end, reader.words[i + kAround].end));
        // Joined without spaces, so a word still counts if the recogniser splits it: "some" and
        // "where" hold "somewhere".
        return plainWords(textOf(hear(sentence))).join(QString()).contains(plainWords(word.text)[0]);
      };
      const auto ask = [&](Count& count, const auto& hear) {
        count.add(isHeard(spoken, hear), isHeard(truth, hear));
      };
      ask(bySphinx, [&](const SpeechSamples& sound) { return sphinx.words(sound); });
      if (small) ask(bySmall, [&](const SpeechSamples& sound) { return small->hear(sound).words; });
      known += speakerOf(spoken, reader, i) == &reader;
      off += distortion(truth, spoken);
      places++;
    }
  };
  for (auto _ : state)
    for (const Reader& reader : readers()) {
      if (reader.hasMuch() != bool(state.range(1))) continue;
      const OwnVoice voice = voiceOf(reader);
      // Starts at 0 for each reader. The helpers hold it and `voice` by reference, so get() has to
      // wait for them before this scope ends.
      std::atomic<size_t> next = 0;
      std::vector<std::future<void>> helpers;
      for (int i = 0; i < kAtOnce; i++)
        helpers.push_back(std::async(std::launch::async, [&] { replace(reader, voice, next); }));
      for (auto& helper : helpers) helper.get();
    }
  const double all = std::max(places.load(), 1);
  state.counters["places"] = all;
  state.counters["% known"] = 100 * known / all;
  state.counters["% heard by pocketsphinx"] = bySphinx.percent();
  if (small) state.counters["% by the small Moonshine"] = bySmall.percent();
  state.counters["dB off"] = off / all;
}
// Three voices and two groups make six runs. The counters are sums over all iterations, so a
// second one would just add the same places again.
BENCHMARK(replaceWords)
    ->ArgNames({"voice", "much"})
    ->ArgsProduct({{Stock, Own, True}, {0, 1}})
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

const Reader& whoSaysMost() {
  return *std::ranges::max_element(readers(), {}, [](const Reader& one) { return one.speech.size(); });
}

void learnVoice(benchmark::State& state) {
  const Reader& reader = whoSaysMost();
  for (auto _ : state) benchmark::DoNotOptimize(voiceOf(reader));
}
BENCHMARK(learnVoice)->MeasureProcessCPUTime()->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);

/// Three takes of a word, once the voice is known.
void speakNext(benchmark::State& state) {
  const Reader& reader = whoSaysMost();
  const OwnVoice voice = voiceOf(reader);
  // Moves on to another word each time, and starts over if there are fewer places than iterations.
  size_t place = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(spokenAt(reader, reader.places[place++ % reader.places.size()], voice, Own));
}
BENCHMARK(speakNext)->MeasureProcessCPUTime()->UseRealTime()->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
