// What transfers of large files cost in memory: the same, whatever the file's size.
#include <benchmark/benchmark.h>

#include <QFile>

#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/testing/account_database.h"
#include "backend/testing/uploads_alone.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

constexpr int kLimit = 600'000;

// An entry such as "VmRSS:   123456 kB" loses its name up to the colon and the last three
// characters, " kB"; 123456 >> 10 then gives 120. The result is 0 when the file can't be read or
// has no such entry.
qint64 megabytesOf(const char* entry) {
  QFile file(QStringLiteral("/proc/self/status"));
  if (!file.open(QIODevice::ReadOnly)) return 0;
  for (const QByteArray& line : file.readAll().split('\n'))
    if (line.startsWith(entry))
      return line.mid(line.indexOf(':') + 1).chopped(3).trimmed().toLongLong() >> 10;
  return 0;
}

/// How much the program grew at most, with the back end in it.
class PeakMemory {
 public:
  explicit PeakMemory(benchmark::State& state) : state_(state) {
    QFile reset(QStringLiteral("/proc/self/clear_refs"));
    // Writing 5 to clear_refs sets the kernel's peak, VmHWM, back to the present size. Without it
    // the peak would still hold whatever the setup before took.
    if (reset.open(QIODevice::WriteOnly)) reset.write("5");
    before_ = megabytesOf("VmRSS");
  }
  ~PeakMemory() { state_.counters["peak_MB"] = double(megabytesOf("VmHWM") - before_); }

 private:
  benchmark::State& state_;
  qint64 before_ = 0;
};

// The order of the members matters: the server works in the folder, and the client asks the server
// for its address. The client's function keeps `this`, so a Cloud has to stay where it was made
// and outlive copies of its client.
struct Cloud {
  TemporaryFolder folder;
  BackendServer server{folder.path(), 0, uploadsAlone};
  OrvoApiService client{{.address = [this] { return QUrl(server.context().address); },
                         .token = []() -> Task<QString> { co_return QStringLiteral("ada"); }}};

  QString upload(qint64 megabytes) {
    QFile file(folder.path("talk.wav"));
    // Only the length is set, no content is written: 15 << 20 makes a file of 15,728,640 bytes.
    if (!file.open(QIODevice::WriteOnly) || !file.resize(megabytes << 20))
      throw std::runtime_error("no room");
    return resultOf(
        client.uploadRecording({}, "wav", file.fileName(), {}, [](QString) -> Task<> { co_return; }), kLimit);
  }
};

void upload(benchmark::State& state) {
  Cloud cloud;
  // What a first upload allocates for good belongs to the baseline, so it runs before the
  // measuring starts.
  cloud.upload(1);
  const PeakMemory memory(state);
  for (auto _ : state) cloud.upload(state.range(0));
}

/// Through the queue, into its file.
void download(benchmark::State& state) {
  Cloud cloud;
  AccountDatabase account;
  const QString id = cloud.upload(state.range(0));
  account.run("INSERT INTO recordings(id, owner_id) VALUES (?, 'ada')", {id});
  account.run("INSERT INTO orvos(id, owner_id, recording_id, audio_key) VALUES ('v', 'ada', ?1, ?1)", {id});
  const auto queue =
      PodcastAttachmentQueue::create({.service = std::make_shared<OrvoApiService>(cloud.client),
                                      .repository = {account.database(), "ada"},
                                      .downloads = std::make_shared<DownloadTracker>(),
                                      .storageRoot = account.path("root")});
  resultOf(queue->init());
  // Declared last, it is destroyed first, so the peak is read while the queue and the back end
  // still exist.
  const PeakMemory memory(state);
  for (auto _ : state) {
    resultOf(queue->restore(id));
    resultOf(queue->waitForLocal("attachments/" + id + ".wav"), kLimit);
  }
  resultOf(queue->close());
}

BENCHMARK(upload)->Arg(15)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);
BENCHMARK(download)->Arg(15)->Arg(1000)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(1);

}  // namespace
