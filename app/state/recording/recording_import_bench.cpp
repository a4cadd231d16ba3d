// Whether the window keeps its frame rate while a file of 4 GB is examined, copied, sent and hashed. The
// benchmarks' CPU time is that of the window's thread.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QProcess>
#include <ctime>

#include "app/services/engine/bundled_models.h"
#include "app/state/recording/queued_recording_files.h"
#include "app/state/recording/recording_import.h"
#include "app/testing/account_database.h"
#include "backend/testing/uploads_alone.h"
#include "bridge/engine_bridge.h"
#include "core/files/files.h"
#include "core/values/new_id.h"
#include "testing/built_file.h"
#include "testing/longest_block.h"

namespace {

constexpr qint64 kFileBytes = 4'000'000'000;
constexpr int kLimit = 900'000;

/// The most that the window's thread computed between two turns of its event loop. Other programs' load
/// doesn't show in it, and neither does waiting for the disk.
class LongestWork {
 public:
  double milliseconds() const { return std::max(longest_, now() - last_); }

 private:
  static double now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
  }
  void turn() {
    const double before = std::exchange(last_, now());
    longest_ = std::max(longest_, last_ - before);
  }

  double last_ = now(), longest_ = 0;
  Clock::Timer timer_ = SystemClock::instance().every(std::chrono::milliseconds(1), [this] { turn(); });
};

void watchTheWindow(benchmark::State& state, const std::function<Task<>()>& work) {
  const LongestBlock block;
  const LongestWork busy;
  for (auto _ : state) resultOf(work(), kLimit);
  state.SetBytesProcessed(state.iterations() * kFileBytes);
  state.counters["longest block (ms)"] = block.milliseconds();
  state.counters["longest work (ms)"] = busy.milliseconds();
}

/// A WAV whose header names no length, as one that was written into a pipe.
QString longRecording(const QString& path) {
  QProcess ffmpeg;
  ffmpeg.setStandardOutputFile(path);
  ffmpeg.start("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=d=1:r=48000", "-f", "wav", "-"});
  if (!ffmpeg.waitForFinished() || !QFile::resize(path, kFileBytes)) throw FileError("no file to import");
  return path;
}

void importOfFourGigabytes(benchmark::State& state) {
  AccountDatabase account;
  BackendServer backend(account.path("backend"), 0, uploadsAlone);
  const OrvoApiService uploads({.address = [&] { return QUrl(backend.context().address); },
                                .token = []() -> Task<QString> { co_return QStringLiteral("ann"); }});
  const auto queue = PodcastAttachmentQueue::create({.service = std::make_shared<OrvoApiService>(uploads),
                                                     .repository = {account.database(), "ann"},
                                                     .downloads = std::make_shared<DownloadTracker>(),
                                                     .storageRoot = account.path("root"),
                                                     .arrivalsSince = QDateTime::currentDateTimeUtc()});
  const auto files = std::make_shared<QueuedRecordingFiles>(queue, nullptr);
  const auto import = std::make_shared<RecordingImport>(
      RecordingImport::Setup{uploads, [files] { return files; }, RecordingRepository(account.database()),
                             std::make_shared<UploadProgressTracker>(), SystemClock::instance()},
      NewRecording{newId()}, [](QString) { return nextTurn(); });
  const QString path = longRecording(account.path("long.wav"));

  watchTheWindow(state, [&] { return import->run(path); });
  if (QFileInfo(files->stagedImportFile(import->recordingId(), "wav")).size() != kFileBytes)
    state.SkipWithError("the file wasn't copied");
  resultOf(queue->close());
}

void hashOfFourGigabytes(benchmark::State& state) {
  const TemporaryFolder folder;
  const PlatformAssets assets(folder.path());
  const QString path = folder.path("zeros.onnx");
  writeFileAtomically(path, {});
  QFile::resize(path, kFileBytes);
  const Json model = {{"asset", "assets/zeros.onnx"},
                      {"version", "1.0.0"},
                      {"sha256", "ddd45e35df0b676747319e4da247e7dc78b53cb99cba1411f1db51ebf4202efb"},
                      {"inference_contract", "none"}};
  writeFileAtomically(assets.packaged("assets/models/models.json"), toJsonText({{"music", model}}));
  watchTheWindow(state, [&] { return verifyBundledModel("music", path, assets); });
}

BENCHMARK(importOfFourGigabytes)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);
BENCHMARK(hashOfFourGigabytes)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so"))));
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
