#include <benchmark/benchmark.h>

#include <QCoreApplication>

#include "app/attachments/disk_use/podcast_storage_service.h"
#include "app/attachments/normalization/recording_attachment_sync_service.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/testing/account_database.h"
#include "app/testing/no_audio_normalizer.h"
#include "core/files/files.h"
#include "testing/longest_block.h"

// 10,000 recordings with their audio on this computer, 1,000 of them with a transcript of 600 KB.

using namespace std::chrono_literals;

namespace {

constexpr int kRecordings = 10'000;

class Library : public AccountDatabase {
 public:
  static Library& instance() {
    static Library library;
    return library;
  }
  PodcastFilesRepository files() const { return {database(), "me"}; }
  QString root() const { return path("root"); }

 private:
  Library() {
    const QString transcript = QStringLiteral("word ").repeated(120 * 1024);
    for (int page = 0; page < kRecordings; page += 100) {
      QList<SqlValues> recordings, versions, attachments;
      for (int i = page; i < page + 100; i++) {
        const QString id = "recording-" + QString::number(i);
        recordings.append({id, i % 10 ? QString() : transcript});
        versions.append({id});
        const PodcastAsset audio{id, "me", id, PodcastAssetKind::Audio, "wav"};
        attachments.append({id, audio.filename(), audio.metadata()});
        writeFileAtomically(root() + '/' + audio.filename(), "sound");
      }
      resultOf(database()->write([=](Transaction& transaction) {
        transaction.runEach(
            "INSERT INTO ps_data__recordings(id, owner_id, created_at, status, transcript_text) "
            "VALUES (?, 'me', '2026-01-01T00:00:00Z', '600', ?)",
            recordings);
        transaction.runEach(
            "INSERT INTO ps_data__orvos(id, owner_id, recording_id, audio_key, audio_ext) "
            "VALUES ('v-' || ?1, 'me', ?1, ?1, 'wav')",
            versions);
        transaction.runEach(
            "INSERT INTO podcast_sync_intent(id, owner_id, enabled, cleanup_pending) VALUES (?, 'me', 1, 0)",
            versions);
        transaction.runEach(
            "INSERT INTO podcast_attachments(id, filename, local_uri, state, has_synced, timestamp, "
            "meta_data) VALUES (?1, ?2, ?2, 3, 1, 1, ?3)",
            attachments);
        transaction.runEach(
            "INSERT INTO local_podcast_files(id, owner_id, recording_id, kind, extension, bytes, "
            "remote_safe) VALUES (?1, 'me', ?1, 'audio', 'wav', 5, 1)",
            versions);
        transaction.run("DELETE FROM ps_late_text");
      }),
               600'000);
    }
    run("INSERT INTO local_sync_migration(id, owner_id, complete) VALUES ('me', 'me', 1)");
  }
};

std::shared_ptr<PodcastAttachmentQueue> makeQueue() {
  return PodcastAttachmentQueue::create({.service = std::make_shared<OrvoApiService>(),
                                         .repository = Library::instance().files(),
                                         .downloads = std::make_shared<DownloadTracker>(),
                                         .storageRoot = Library::instance().root(),
                                         .arrivalsSince = QDateTime::currentDateTimeUtc()});
}

void copyStates(benchmark::State& state) {
  const PodcastFilesRepository files = Library::instance().files();
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(files.getCopies()));
}

void requiredFiles(benchmark::State& state) {
  const PodcastFilesRepository files = Library::instance().files();
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(files.getRequired()));
}

void stateOfOneRecording(benchmark::State& state) {
  Library& library = Library::instance();
  const auto service = std::make_shared<RecordingAttachmentSyncService>(RecordingAttachmentSyncService::Setup{
      library.files(), std::make_shared<AtomicLocalStorage>(library.root(), "attachments"),
      std::make_shared<NoAudioNormalizer>()});
  service->forgetAllLocalState();  // Only the look is measured.
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(service->getSnapshot("recording-5")));
}

/// Until the queue knows what to transfer. The window has to answer meanwhile.
void startOfTheQueue(benchmark::State& state) {
  Library::instance();
  const LongestBlock block;
  for (auto _ : state) {
    const auto queue = makeQueue();
    resultOf(queue->init());
    resultOf(queue->close());
  }
  state.counters["longest block (ms)"] = block.milliseconds();
}

void removalOfOneCopy(benchmark::State& state) {
  const auto queue = makeQueue();
  resultOf(queue->init());
  int next = 100;
  const LongestBlock block;
  for (auto _ : state) resultOf(queue->remove("recording-" + QString::number(next++)));
  state.counters["longest block (ms)"] = block.milliseconds();
  resultOf(queue->close());
}

void checkBeforeSigningOut(benchmark::State& state) {
  const auto queue = makeQueue();
  const LongestBlock block;
  for (auto _ : state) resultOf(queue->ensureSafeToWipe());
  state.counters["longest block (ms)"] = block.milliseconds();
  resultOf(queue->close());
}

/// None of them may make anyone read the copy states again.
void usageEvents(benchmark::State& state) {
  Library& library = Library::instance();
  int changes = 0;
  const WatchQuery watch = library.files().watchCopies([&] { changes++; });
  resultOf(SystemClock::instance().wait(500ms));
  changes = 0;
  for (auto _ : state)
    library.run("INSERT INTO analytics_events(id, name) VALUES (hex(randomblob(16)), 'opened')");
  resultOf(SystemClock::instance().wait(500ms));
  state.counters["copy states read"] = changes;
}

/// What the storage page and Home's cards show.
void storageSnapshot(benchmark::State& state) {
  Library& library = Library::instance();
  const PodcastStorageService storage({.files = library.files(),
                                       .multitrack = MultitrackRepository(library.database(), "me"),
                                       .storageRoot = library.root(),
                                       .volumeUsage = [](QString) -> Task<VolumeUsage> { co_return {}; }});
  const LongestBlock block;
  for (auto _ : state) benchmark::DoNotOptimize(resultOf(storage.read()));
  state.counters["longest block (ms)"] = block.milliseconds();
}

BENCHMARK(copyStates)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(requiredFiles)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(storageSnapshot)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(stateOfOneRecording)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(startOfTheQueue)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(removalOfOneCopy)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);
BENCHMARK(checkBeforeSigningOut)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(usageEvents)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(100);

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
