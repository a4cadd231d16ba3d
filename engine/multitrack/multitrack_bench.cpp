// What long preparations cost, for 8 tracks of 15 minutes. Rates are times real time.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <QProcess>
#include <ctime>
#include <random>
#include <thread>

#include "engine/multitrack/auto_mix.h"
#include "engine/multitrack/mix_down.h"
#include "engine/multitrack/multitrack.h"
#include "engine/multitrack/track_editor.h"
#include "engine/multitrack/track_texts.h"
#include "testing/built_file.h"
#include "testing/temporary_folder.h"

namespace engine {

namespace {

constexpr size_t kTracks = 8;
constexpr uint64_t kFrames = 15 * 60 * kWorkingRate;

// Both statics live until the program ends, so files that one benchmark makes are still there for
// the next.
const std::filesystem::path& folder() {
  static const TemporaryFolder folder;
  static const std::filesystem::path path = folder.path().toStdString();
  return path;
}

// The files are made at the first call, and later calls give the same readers. They are named by
// their index, \"0\" to \"7\", and some benchmarks call this only to have the files on the disk
// before they open them by name.
const std::vector<std::shared_ptr<const WavReader>>& sounds() {
  static const auto made = [] {
    std::vector<std::shared_ptr<const WavReader>> made;
    std::mt19937 random(1);
    std::vector<uint8_t> second(kWorkingRate * kWorkingFrameBytes);
    for (size_t i = 0; i < kTracks; ++i) {
      const auto path = folder() / std::to_string(i);
      File file = File::create(path);
      const WavHeader header = makeWavHeader({}, kFrames);
      file.write(header.data(), header.size(), 0);
      for (uint64_t at = 0; at < kFrames; at += kWorkingRate) {
        // The tracks take turns of 5 seconds, as in a conversation. Second 42 is in turn 42 / 5 =
        // 8, and 8 % 8 = 0, so track 0 speaks again; the others have only quiet noise then.
        const bool speaks = at / kWorkingRate / 5 % kTracks == i;
        for (size_t k = 0; k < second.size(); k += 3) {
          // The remainder is cast to a signed number before half the range is taken off, so the
          // noise lies around zero: from -524288 to 524287 while the track speaks, a sixteenth of
          // the 24-bit range, and from -2048 to 2047 otherwise.
          const int32_t sample =
              int32_t(random() % (speaks ? 1 << 20 : 1 << 12)) - (speaks ? 1 << 19 : 1 << 11);
          // Copies the three low bytes, which come first on a little-endian processor. The values
          // fit into 24 bits, so the dropped byte only repeats the sign.
          std::memcpy(&second[k], &sample, 3);
        }
        file.write(second.data(), second.size(), header.size() + at * kWorkingFrameBytes);
      }
      made.push_back(std::make_shared<const WavReader>(path));
    }
    return made;
  }();
  return made;
}

// The counter is multiplied by the iterations and divided by the time they took: 900 seconds of
// sound done in 3 seconds give 300.
void rate(benchmark::State& state) {
  state.counters["times_real_time"] =
      benchmark::Counter(secondsOf(kFrames), benchmark::Counter::kIsIterationInvariantRate);
}

void mixDownOfEightTracks(benchmark::State& state) {
  std::vector<MixSound::Part> parts;
  for (const auto& sound : sounds()) parts.push_back({{.id = "a", .frames = kFrames}, sound});
  const MixSound mix(std::move(parts), kFrames);
  // Loaded before the loop, so that setting up the compressor isn't timed.
  EffectRack effects;
  effects.loadCompressor(builtFile("VST3/Marlisk.vst3").toStdString());
  for (auto step : state) {
    Job job(3);
    mixDown(mix, effects.modules(), folder() / "mix.wav", job);
  }
  rate(state);
}
BENCHMARK(mixDownOfEightTracks)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

/// The same by ffmpeg, without a compressor, to hold the other against. `seconds` is its processor time.
void amixOfEightTracks(benchmark::State& state) {
  QStringList arguments = {"-v", "error", "-y"};
  sounds();
  for (size_t i = 0; i < kTracks; ++i)
    arguments << "-i" << QString::fromStdString((folder() / std::to_string(i)).string());
  // The number of inputs is written out here and has to go with kTracks.
  arguments << "-filter_complex" << "amix=inputs=8" << "-c:a" << "pcm_s24le"
            << QString::fromStdString((folder() / "amix.wav").string());
  // User and system time of child processes that have ended and been waited for.
  // QProcess::execute() waits, so the difference between two calls is what the run in between
  // took.
  const auto spent = [] {
    rusage usage;
    getrusage(RUSAGE_CHILDREN, &usage);
    return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
           double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
  };
  for (auto step : state) {
    const double before = spent();
    if (QProcess::execute("ffmpeg", arguments) != 0) return state.SkipWithError("ffmpeg failed");
    state.counters["seconds"] = spent() - before;
  }
  rate(state);
}
BENCHMARK(amixOfEightTracks)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

void autoMixOfTracks(benchmark::State& state) {
  std::vector<Microphone> microphones;
  // With 128 microphones the 8 files are used again and again: microphone 8 reads the file of
  // track 0, microphone 127 that of track 7.
  for (int64_t i = 0; i < state.range(0); ++i)
    microphones.push_back({QString::number(i), 0, sounds()[size_t(i) % kTracks]});
  for (auto step : state) {
    Job job(3);
    benchmark::DoNotOptimize(autoMix(microphones, {}, job));
  }
  rate(state);
}
BENCHMARK(autoMixOfTracks)
    ->Arg(8)
    ->Arg(128)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

void editWithTenThousandPoints(benchmark::State& state) {
  QString points = QStringLiteral("[");
  for (int i = 0; i < 10'000; ++i)
    points +=
        QStringLiteral(R"(%1{"time":%2,"gain":0.8125,"curve":"linear"})").arg(i ? "," : "").arg(i * 1.0625);
  points += u']';
  TrackEditor editor;
  editor.add({.id = "a", .frames = kFrames});
  double offset = 0;
  // The growing offset makes each edit differ from the one before. Parsing the points is part of
  // what is timed.
  for (auto step : state) editor.edit("a", {++offset, false, volumePointsFrom(points), {}});
}
BENCHMARK(editWithTenThousandPoints)->Unit(benchmark::kMillisecond);

/// Waits until the track's waveform can be drawn.
void awaitWaveform(const Multitrack& session, const QString& id) {
  // Each status but Pending ends the wait, also one that tells of a failure. There is no time
  // limit.
  while (session.waveform(id, 0, 1, 1).front().status == PeakCache::Status::Pending)
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

/// 256 slices of a track, from peaks that are there.
void drawTile(benchmark::State& state) {
  sounds();
  Multitrack session;
  session.setPeaks(std::make_shared<PeakCache>(folder() / "peaks"));
  Job job;
  // Source and working copy are one file, which is whole already, so nothing has to be converted.
  session.attach("0", {}, folder() / "0", folder() / "0", job);
  session.setWaveformTracks({"0"});
  awaitWaveform(session, "0");
  double start = 0;
  for (auto step : state) {
    benchmark::DoNotOptimize(session.waveform("0", start, start + 10.7, 256));
    // Keeps the slices within the 900 seconds of the track: 877.4 is followed by 888.1 - 880 =
    // 8.1, and the latest end stays below 890.7.
    start = std::fmod(start + 10.7, 880);
  }
}
BENCHMARK(drawTile)->Unit(benchmark::kMicrosecond);

/// 128 tracks of 3 hours at the pace of a device, with all threads, after somebody has looked through their
/// waveforms. `core` is the share of one that they take. `megabytes` counts for the whole program: only where
/// this runs alone is it theirs.
void playTracks(benchmark::State& state) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  AudioDevices::instance().prefer(QStringLiteral("Virtual output"));
  // Only the first minute takes room on the disk.
  const std::filesystem::path path = folder() / "long";
  constexpr uint64_t kLongFrames = 3 * 3600 * kWorkingRate,
                     kHeardBytes = 60 * kWorkingRate * kWorkingFrameBytes;
  {
    File file = File::create(path);
    const WavHeader header = makeWavHeader({}, kLongFrames);
    file.write(header.data(), header.size(), 0);
    std::mt19937 random(1);
    std::vector<uint8_t> noise(kHeardBytes);
    // Sets only the lowest byte of each sample, which gives very faint noise instead of silence.
    for (size_t i = 0; i < noise.size(); i += 3) noise[i] = uint8_t(random());
    file.write(noise.data(), noise.size(), header.size());
    file.resize(header.size() + kLongFrames * kWorkingFrameBytes);
  }
  Multitrack session;
  session.loadCompressor(builtFile("VST3/Marlisk.vst3").toStdString());
  session.setPeaks(std::make_shared<PeakCache>(folder() / "peaks"));
  Job job;
  for (int i = 0; i < 128; ++i) session.attach(QString::number(i), {}, path, path, job);
  constexpr int kLanesInView = 12;
  // Looks through three views, tracks 0 to 11, 12 to 23 and 24 to 35. Each call of
  // setWaveformTracks() lets go of the peaks of the view before.
  for (int first = 0; first < 3 * kLanesInView; first += kLanesInView) {
    QList<QString> inView;
    for (int i = first; i < first + kLanesInView; ++i) inView.append(QString::number(i));
    session.setWaveformTracks(inView);
    for (const QString& id : std::as_const(inView)) awaitWaveform(session, id);
  }
  for (auto step : state) {
    // The 5 seconds from here on lie within the first minute, the part of the file that has noise.
    session.play(10, {});
    const std::clock_t before = std::clock();
    std::this_thread::sleep_for(std::chrono::seconds(5));
    // std::clock() adds up the processor time of all threads: 2.5 seconds of it in 5 seconds of
    // playing give 0.5.
    state.counters["core"] = double(std::clock() - before) / CLOCKS_PER_SEC / 5;
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    // On Linux ru_maxrss is in kilobytes, and it is the highest use so far, not the present one.
    state.counters["megabytes"] = double(usage.ru_maxrss) / 1024;
  }
}
BENCHMARK(playTracks)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

}  // namespace engine
