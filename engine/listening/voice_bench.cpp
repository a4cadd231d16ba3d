// How well a voice is told from all else, on mixtures that are made here. Debian's spoken sounds have a few
// voices (more packages: more voices); a folder with recordings adds its own, behind the other arguments:
//
//   tools/bench engine_listening --benchmark_filter=Voice FOLDER
//
// Goals, in decibels, for noise and for music at 0, 5, 10 and 15 below the voice: 9, 12, 16, 19 and 8, 12,
// 16, 19. A clean voice: 40, the worst 34. Pauses, most of them short, get quieter by 13, with music 14. In
// rooms and wherever noise is 10 below the voice or less, 1 % of the speech is lost: falls by more than 8.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <map>

#include "engine/listening/background.h"
#include "engine/listening/measures.h"
#include "engine/listening/music.h"
#include "engine/listening/testing/held_sound.h"
#include "engine/listening/testing/scenes.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"

namespace engine::listening {
namespace {

constexpr double kSeconds = 30;
constexpr size_t kSamples = size_t(framesOf(kSeconds)) * 2;
std::string folder;

/// Files in a folder, the largest first.
std::vector<std::filesystem::path> filesIn(const std::filesystem::path& folder) {
  std::multimap<uintmax_t, std::filesystem::path, std::greater<>> files;
  for (const auto& entry : std::filesystem::directory_iterator(folder))
    if (entry.is_regular_file()) files.emplace(entry.file_size(), entry.path());
  std::vector<std::filesystem::path> paths;
  for (const auto& [size, path] : files) paths.push_back(path);
  return paths;
}
Samples decode(const std::filesystem::path& path, double from) {
  return decodeRecording(QString::fromStdString(path.string()), from, kSeconds);
}

/// That of the room and the microphone is no voice: what lies below 80 Hz.
void takeOutRumble(Samples& samples) {
  const float way = 2 * float(M_PI) * 80 / kWorkingRate;
  for (int times = 0; times < 3; ++times) {
    float rumble[2] = {};
    for (size_t i = 0; i < samples.size(); ++i)
      samples[i] -= rumble[i % 2] += way * (samples[i] - rumble[i % 2]);
  }
}

std::vector<Samples> findVoices() {
  std::vector<Samples> voices;
  for (const auto& speaker : std::filesystem::directory_iterator("/usr/share/asterisk/sounds")) {
    Samples& voice = voices.emplace_back();
    for (const auto& file : filesIn(speaker)) {
      if (voice.size() >= kSamples) break;
      const Samples more = decode(file, 0);
      voice.insert(voice.end(), more.begin(), more.end());
    }
    if (voice.empty()) voices.pop_back();  // Some folders hold only others.
  }
  if (!folder.empty())
    for (const auto& file : filesIn(folder))
      if (file.extension() != ".txt" && file.extension() != ".md") voices.push_back(decode(file, 1));
  for (Samples& voice : voices) {
    voice.resize(kSamples);
    takeOutRumble(voice);
  }
  return voices;
}
const std::vector<Samples>& voices() {
  static const std::vector<Samples> found = findVoices();
  return found;
}

Samples typingBehind(size_t) { return typing(kSeconds); }
Samples windBehind(size_t) { return rumble(kSeconds, 150, 3); }
Samples noiseBehind(size_t voice) {
  switch (voice % 6) {
    case 0:
      return cafe(voices(), voice);
    case 1:
      return windBehind(voice);
    case 2:
      return rumble(kSeconds, 600, 10);  // traffic
    case 3:
      return rumble(kSeconds, 6000, 1000);  // rain
    case 4:
      return rumble(kSeconds, 1000, 1000);  // a fan
    default:
      return typingBehind(voice);
  }
}
Samples musicBehind(size_t voice) {
  static const auto pieces = filesIn("/usr/share/asterisk/moh");
  return decode(pieces[voice % pieces.size()], 20);
}

/// What a text has of a voice, if it lacks nothing.
std::vector<Range> textOf(const Samples& voice) {
  std::vector<Range> text;
  int64_t start = 0;
  for (const Range pause : pausesOf(voice)) {
    const Range said = {start, pause.start};
    start = pause.end;
    if (said.frames() >= framesOf(0.2)) text.push_back(said);
  }
  return text;
}

/// Some have noise of their own: what goes then isn't the voice.
bool isClean(const Samples& voice) {
  constexpr size_t kStep = size_t(framesOf(0.02)) * 2;
  std::vector<float> levels;
  for (size_t at = 0; at + kStep <= voice.size(); at += kStep)
    levels.push_back(float(decibels(powerOf({&voice[at], kStep}) / powerOf(voice))));
  return quantile(levels, 0.05f) < -32;
}

double median(std::vector<float> values) { return quantile(values, 0.5f); }

/// The voice in each mixture, `db` below the voice, after everything else was taken out.
void measure(benchmark::State& state, Samples (*behind)(size_t voice), bool isInRoom = false) {
  const VoiceModel model(builtFile("data/packaged/assets/audio_enhancement/orvo-denoise.onnx").toStdString());
  std::vector<float> purities, gains, pauses, lost;
  for (auto _ : state) {
    for (size_t i = 0; i < voices().size(); ++i) {
      const Samples voice = isInRoom ? inRoom(voices()[i], i) : voices()[i];
      if (behind == nullptr && !isClean(voice)) continue;
      Samples mixed = voice;
      if (behind != nullptr) mixIn(mixed, behind(i), -double(state.range(0)), 0, powerOf(voice));
      const Range all = {0, framesOf(kSeconds)};
      KnownSound known = {textOf(voice), {}};
      if (behind == musicBehind) known.music.push_back(all);
      const Samples treated = minus(mixed, backgroundLayer(HeldSound(mixed), all, known, model));
      purities.push_back(float(purity(treated, voice)));
      gains.push_back(float(purity(treated, voice) - purity(mixed, voice)));
      lost.push_back(100 * float(lostSpeech(treated, voice)));
      double before = 0, after = 0;
      for (const Range pause : pausesOf(voice)) {
        const auto in = [&](const Samples& samples) {
          return powerOf({&samples[size_t(pause.start) * 2], size_t(pause.frames()) * 2}) * pause.frames();
        };
        before += in(mixed);
        after += in(treated);
      }
      if (before > 0) pauses.push_back(float(decibels(before / after)));
    }
  }
  state.counters["voices"] = double(purities.size());
  state.counters["voice"] = median(purities);
  state.counters["worst"] = quantile(purities, 0);
  state.counters["% lost"] = mean(lost);
  if (behind == nullptr) return;
  state.counters["gain"] = median(gains);
  state.counters["pauses"] = median(pauses);
}

/// Of words over music that the text lacks, how much is taken for music alone. Goal: 5 %.
void withoutText(benchmark::State& state) {
  const MusicModel model(builtFile("data/packaged/assets/music_detect/orvo-music-detect.onnx").toStdString());
  double lacking = 0, lost = 0;
  for (auto _ : state) {
    for (size_t i = 0; i < voices().size(); ++i) {
      const Samples& voice = voices()[i];
      Samples mixed = voice;
      mixIn(mixed, musicBehind(i), -double(state.range(0)), 0, powerOf(voice));
      std::vector<Range> text, missed;
      for (const Range& words : textOf(voice))
        if ((text.size() + missed.size()) % 4 == 2 && words.frames() < framesOf(4))
          missed.push_back(words);
        else
          text.push_back(words);
      Job job;
      const auto alone = findMusic(HeldSound(mixed), {0, framesOf(kSeconds)}, text, model, job).alone;
      for (const Range said : missed) {
        lacking += double(said.frames());
        for (const Finding& music : alone)
          lost += double(std::max<int64_t>(
              0, std::min(music.range.end, said.end) - std::max(music.range.start, said.start)));
      }
    }
  }
  state.counters["seconds"] = lacking / kWorkingRate;
  state.counters["% lost"] = 100 * lost / lacking;
}

/// Between two stretches of talk, how much of the music that plays there alone is found. Goal: 95 %.
void musicAlone(benchmark::State& state) {
  const MusicModel model(builtFile("data/packaged/assets/music_detect/orvo-music-detect.onnx").toStdString());
  double all = 0, found = 0;
  const Range gap = {framesOf(10), framesOf(20)};
  static const auto pieces = filesIn("/usr/share/asterisk/moh");
  for (auto _ : state) {
    for (size_t i = 0; i < 4 * pieces.size(); ++i) {
      Samples mixed = voices()[i % voices().size()];
      const double loudness = powerOf(mixed);
      std::fill(mixed.begin() + gap.start * 2, mixed.begin() + gap.end * 2, 0.0f);
      Samples music = decode(pieces[i % pieces.size()], 5 + 15 * double(i / pieces.size()));
      const auto gain = float(std::pow(10, double(state.range(0)) / 20));
      for (int64_t at = gap.start * 2; at < gap.end * 2; ++at) music[size_t(at)] *= gain;
      mixIn(mixed, music, -10, 0, loudness);
      const Range text[] = {{0, gap.start}, {gap.end, framesOf(kSeconds)}};
      Job job;
      all += secondsOf(uint64_t(gap.frames()));
      for (const Finding& alone :
           findMusic(HeldSound(mixed), {0, framesOf(kSeconds)}, text, model, job).alone)
        found += secondsOf(uint64_t(std::max<int64_t>(
            0, std::min(alone.range.end, gap.end) - std::max(alone.range.start, gap.start))));
    }
  }
  state.counters["% found"] = 100 * found / all;
}

Samples fanBehind(size_t) { return rumble(kSeconds, 1000, 1000); }

void inNoise(benchmark::State& state) { measure(state, noiseBehind); }
void inWind(benchmark::State& state) { measure(state, windBehind); }
void inRooms(benchmark::State& state) { measure(state, fanBehind, true); }
void overMusic(benchmark::State& state) { measure(state, musicBehind); }
void whileTyping(benchmark::State& state) { measure(state, typingBehind); }
void clean(benchmark::State& state) { measure(state, nullptr); }
BENCHMARK(inNoise)->Name("Voice/inNoise")->DenseRange(0, 15, 5)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(inWind)->Name("Voice/inWind")->Arg(0)->Arg(10)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(overMusic)->Name("Voice/overMusic")->DenseRange(0, 15, 5)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(whileTyping)->Name("Voice/whileTyping")->Arg(5)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(inRooms)->Name("Voice/inRooms")->Arg(20)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(withoutText)
    ->Name("Voice/withoutText")
    ->DenseRange(5, 15, 5)
    ->Iterations(1)
    ->Unit(benchmark::kSecond);
BENCHMARK(musicAlone)->Name("Voice/musicAlone")->Arg(0)->Arg(10)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(clean)->Name("Voice/clean")->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace engine::listening

int main(int count, char** arguments) {
  benchmark::Initialize(&count, arguments);
  if (count > 1) engine::listening::folder = arguments[1];
  benchmark::RunSpecifiedBenchmarks();
}
