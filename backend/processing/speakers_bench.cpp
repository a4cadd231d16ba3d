#include <benchmark/benchmark.h>

#include <QDir>
#include <map>
#include <random>
#include <set>

#include "backend/processing/heard_speech.h"
#include "backend/testing/real_speech.h"
#include "backend/voices/gaussian.h"
#include "testing/temporary_folder.h"

namespace {

/// Of the folder that SPEECH names, each sound that has its words beside it in a text of the same name.
QStringList readers() {
  QStringList sounds;
  const QDir folder(qEnvironmentVariable("SPEECH", "/none"));
  for (const QFileInfo& text : folder.entryInfoList({"*.txt"}, QDir::Files, QDir::Name))
    for (const QString& name : folder.entryList({text.completeBaseName() + ".*"}, QDir::Files))
      if (name != text.fileName()) sounds += folder.filePath(name);
  return sounds;
}

/// What becomes of a voice on its way into the recording.
using Way = std::function<void(SpeechSamples& turn)>;

Way quieter(double decibels) {
  return [gain = std::pow(10, -decibels / 20)](SpeechSamples& turn) {
    for (qint16& sample : turn) sample = qint16(sample * gain);
  };
}

/// From 300 to 3400 Hz.
void overThePhone(SpeechSamples& turn) {
  double low = 0, lower = 0, rumble = 0;
  for (qint16& sample : turn) {
    low += 0.74 * (sample - low);
    lower += 0.74 * (low - lower);
    rumble += 0.11 * (lower - rumble);
    sample = qint16(std::clamp(lower - rumble, -32768.0, 32767.0));
  }
}

/// How well talks are heard that are spliced of real voices.
class Talks {
 public:
  /// Lets some readers take turns, until one of them has nothing more to say. `way` is the first one's, and
  /// then all take longer turns.
  void hear(const QStringList& people, double seconds, const Way& way = {}) {
    std::vector<std::unique_ptr<SpeechAudio>> voices;
    for (const QString& file : people)
      voices.push_back(std::make_unique<SpeechAudio>(file, folder_.path(QString::number(voices.size())),
                                                     [] { return false; }));
    RecordedSpeech sound;
    std::map<qint64, size_t> turns;  // By the millisecond in which each ends.
    std::set<size_t> present;
    for (size_t speaker = 0; double(sound.size()) < seconds * kSpeechRate;) {
      qint64 start = 0;
      const int shortest = 1 + int(random_() % (way ? 18 : 8));
      SpeechSamples turn = voices[speaker]->nextStretch({shortest, shortest + 3}, &start);
      if (turn.empty()) break;
      if (way && speaker == 0) way(turn);
      sound.insert(sound.end(), turn.begin(), turn.end());
      turns[qint64(sound.size()) / kSpeechSamplesPerMs] = speaker;
      present.insert(speaker);
      if (people.size() > 1) speaker = (speaker + 1 + random_() % (voices.size() - 1)) % voices.size();
    }
    writeSpeech(sound, folder_.path("talk.wav"));
    const HeardSpeech heard = heardIn(folder_.path("talk.wav"));
    count(heard, turns);
    talks_++;
    right_ += heard.speakers.size() == present.size();
  }

  HeardSpeech heardIn(const QString& file) const {
    SpeechAudio audio(file, folder_.path("samples"), [] { return false; });
    return hearSpeech(audio, [] { return false; });
  }

  void tell(benchmark::State& state) const {
    state.counters["% under a wrong name"] = 100 * wrong_ / all_;
    state.counters["right number"] = right_;
    state.counters["talks"] = talks_;
    state.counters["minutes"] = all_ / 60'000;
  }

  std::mt19937& random() { return random_; }

 private:
  void count(const HeardSpeech& heard, const std::map<qint64, size_t>& turns) {
    std::map<std::pair<int, size_t>, qint64> together;
    for (const SpokenWord& word : heard.words) {
      const auto turn = turns.lower_bound((word.start + word.end) / 2);
      if (turn != turns.end()) together[{word.speaker, turn->second}] += word.end - word.start;
    }
    for (const auto& [pair, time] : together) all_ += double(time), wrong_ += double(time);
    // Each speaker gets the name of one reader.
    while (!together.empty()) {
      const auto [pair, time] =
          *std::ranges::max_element(together, {}, [](const auto& one) { return one.second; });
      wrong_ -= double(time);
      std::erase_if(together, [&](const auto& other) {
        return other.first.first == pair.first || other.first.second == pair.second;
      });
    }
  }

  TemporaryFolder folder_;
  std::mt19937 random_{1};
  double wrong_ = 0, all_ = 0;  // ms
  int talks_ = 0, right_ = 0;
};

/// Goal: 4 %, and 33 of 36. From half a minute to ten, as far as the readers' recordings last.
void talksOfOneToSix(benchmark::State& state) {
  QStringList people = readers();
  if (people.size() < 6) return state.SkipWithError("SPEECH names no folder with six readers");
  Talks talks;
  for (auto _ : state)
    for (int count = 1; count <= 6; count++)
      for (const double minutes : {0.5, 1., 2., 3., 5., 10.}) {
        std::ranges::shuffle(people, talks.random());
        talks.hear(people.first(count), 60 * minutes);
      }
  talks.tell(state);
}
BENCHMARK(talksOfOneToSix)->Iterations(1)->Unit(benchmark::kSecond);

/// Goal: 5 %, and 33 of 36. Of the readers, the twelve pairs with the likest voices.
void shortTalksOfLikeVoices(benchmark::State& state) {
  const QStringList people = readers();
  if (people.size() < 6) return state.SkipWithError("SPEECH names no folder with six readers");
  Talks talks;
  std::vector<Gaussian> voices;
  for (const QString& file : people) {
    VoicePrint voice;
    for (const VoicePrint& part : talks.heardIn(file).speakers) voice += part;
    voices.emplace_back(voice);
  }
  std::vector<std::pair<double, QStringList>> pairs;
  for (size_t a = 0; a < voices.size(); a++)
    for (size_t b = 0; b < a; b++)
      pairs.push_back({voices[a].distanceTo(voices[b]), {people[qsizetype(a)], people[qsizetype(b)]}});
  std::ranges::sort(pairs);
  pairs.resize(12);
  for (auto _ : state)
    for (const auto& [distance, pair] : pairs)
      for (const double seconds : {30, 40, 50}) talks.hear(pair, seconds);
  talks.tell(state);
}
BENCHMARK(shortTalksOfLikeVoices)->Iterations(1)->Unit(benchmark::kSecond);

/// Of two, one of whom is much quieter, or sits at a phone.
void talksWithAGuestFromElsewhere(benchmark::State& state) {
  const QStringList people = readers();
  if (people.size() < 2) return state.SkipWithError("SPEECH names no folder with two readers");
  Talks talks;
  for (auto _ : state)
    for (qsizetype i = 0; i < people.size(); i++)
      for (const Way& way : {quieter(12), quieter(20), Way(overThePhone)})
        talks.hear({people[i], people[(i + 1) % people.size()]}, 120, way);
  talks.tell(state);
}
BENCHMARK(talksWithAGuestFromElsewhere)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
