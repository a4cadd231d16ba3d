// Whether what somebody says can still be understood once all noise and music are as quiet as they get: how
// many words a recogniser gets wrong before and after. A folder holds recordings that have their words beside
// them, in a text of the same name:
//
//   SPEECH=FOLDER tools/bench cleaned_speech
//
// Goal: no more words are wrong than before, but for a tenth.
#include <benchmark/benchmark.h>

#include <QDir>

#include "backend/processing/heard_speech.h"
#include "backend/testing/real_speech.h"
#include "core/files/files.h"
#include "core/values/level_limits.h"
#include "engine/listening/testing/scenes.h"
#include "testing/heard_project.h"

namespace {

using engine::listening::Samples;

struct Reading {
  QString text;
  Samples sound;
};

const std::vector<Reading>& readings() {
  static const std::vector<Reading> all = [] {
    std::vector<Reading> all;
    const QDir folder(qEnvironmentVariable("SPEECH"));
    for (const QFileInfo& file : folder.entryInfoList(QDir::Files, QDir::Name))
      if (const QString text = folder.filePath(file.completeBaseName() + ".txt");
          file.suffix() != "txt" && QFile::exists(text))
        all.push_back({QString::fromUtf8(readFile(text)), decodeRecording(file.filePath(), 0, 60)});
    return all;
  }();
  return all;
}

/// A recording that is imported, cleaned and exported, as somebody does it who moves all levels to their
/// ends.
struct Cleaning : HeardProject {
  Cleaning() { SetUp(); }
  void TestBody() override {}
  using HeardProject::audio;
  using HeardProject::record;

  QList<SpokenWord> wordsIn(const QString& path) const {
    const auto isCancelled = [] { return false; };
    SpeechAudio sound(path, folder_.path("heard"), isCancelled);
    return hearSpeech(sound, isCancelled).words;
  }
  QString cleaned(const QList<SpokenWord>& words) const {
    Transcript text = Transcript::fromFile(readFile(folder_.path("transcript.json")));
    text.words = words;
    for (SpokenWord& word : text.words) word.speaker = 0;
    write("transcript.json", text.toFile());
    const OrvoEditorHandle project = import(musicModel_);
    resultOf(project.setEnhancementModelPath(voiceModel_));
    resultOf(project.awaitDetectors());
    resultOf(project.authorMusicSeparation(0, UINT64_MAX));
    resultOf(project.authorNoiseSeparation(0, UINT64_MAX));
    resultOf(project.setAllBackgroundMusicGainDb(kLowestLevel));
    resultOf(project.setBackgroundNoiseGlobalDb(kLowestLevel));
    return exportOf(project);
  }
};

/// How much of a sound's power lies where its voice rests.
double shareInPauses(const Samples& sound, const Samples& voice) {
  double power = 0;
  for (const engine::listening::Range pause : engine::listening::pausesOf(voice))
    for (size_t i = size_t(pause.start) * 2; i < std::min(size_t(pause.end) * 2, sound.size()); ++i)
      power += double(sound[i]) * sound[i];
  return power / engine::listening::powerOf(sound) / double(sound.size());
}

void hear(benchmark::State& state, Samples (*scene)(size_t reader)) {
  if (readings().empty())
    return state.SkipWithError("SPEECH names no folder with recordings and their words");
  double said = 0, before = 0, after = 0, pauses = 0, pausesThen = 0;
  for (auto _ : state)
    for (size_t i = 0; i < readings().size(); ++i) {
      const auto& [text, voice] = readings()[i];
      const Cleaning recording;
      const Samples mixed = scene(i);
      recording.record(mixed, {});
      const QList<SpokenWord> words = recording.wordsIn(recording.audio());
      const auto wrong = wrongWords(text, textOf(words));
      const QString cleaned = recording.cleaned(words);
      const auto wrongThen = wrongWords(text, textOf(recording.wordsIn(cleaned)));
      said += double(plainWords(text).size());
      before += double(wrong);
      after += double(wrongThen);
      pauses += shareInPauses(mixed, voice);
      pausesThen += shareInPauses(decodeRecording(cleaned, 0, 60), voice);
    }
  state.counters["% wrong before"] = 100 * before / said;
  state.counters["% wrong after"] = 100 * after / said;
  state.counters["pauses quieter"] = engine::listening::decibels(pauses / pausesThen);
}

/// So many decibels below the voice.
Samples with(Samples voice, const Samples& other, double db) {
  engine::listening::mixIn(voice, other, -db, 0, engine::listening::powerOf(voice));
  return voice;
}
Samples inARoom(size_t reader) {
  const Samples voice = engine::listening::inRoom(readings()[reader].sound, reader);
  return with(voice, engine::listening::rumble(double(voice.size()) / 2 / 48000, 1000, 1000), 20);
}
Samples inACafe(size_t reader) {
  std::vector<Samples> voices;
  for (const Reading& reading : readings()) voices.push_back(reading.sound);
  return with(voices[reader], engine::listening::cafe(voices, reader), 10);
}
/// Somebody types beside a fan.
Samples whileTyping(size_t reader) {
  const Samples& voice = readings()[reader].sound;
  const double seconds = double(voice.size()) / 2 / 48000;
  return with(with(voice, engine::listening::rumble(seconds, 1000, 1000), 15),
              engine::listening::typing(seconds), 8);
}
/// Wind, traffic, rain or a fan.
template <int db>
Samples inNoise(size_t reader) {
  constexpr std::pair<float, double> kNoises[] = {{150, 3}, {600, 10}, {6000, 1000}, {1000, 1000}};
  const auto [hertz, swell] = kNoises[reader % std::size(kNoises)];
  const Samples& voice = readings()[reader].sound;
  return with(voice, engine::listening::rumble(double(voice.size()) / 2 / 48000, hertz, swell), db);
}
/// What a perfect cleaning would leave: the recogniser gets some words wrong in it, too.
Samples alone(size_t reader) { return readings()[reader].sound; }
template <int db>
Samples overMusic(size_t reader) {
  const Samples& voice = readings()[reader].sound;
  return with(
      voice,
      recordedMusic(kRecordedMusic[reader % std::size(kRecordedMusic)], double(voice.size()) / 2 / 48000),
      db);
}

#define SCENE(NAME) BENCHMARK_CAPTURE(hear, NAME, NAME)->Iterations(1)->Unit(benchmark::kSecond)
SCENE(alone);
SCENE(inARoom);
SCENE(inACafe);
SCENE(whileTyping);
SCENE(inNoise<5>);
SCENE(inNoise<10>);
SCENE(overMusic<5>);
SCENE(overMusic<10>);
SCENE(overMusic<20>);

}  // namespace

int main(int count, char** arguments) {
  const QCoreApplication application(count, arguments);
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
