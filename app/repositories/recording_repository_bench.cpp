/*
 * Times the recording list, opening the account, the state of podcast copies and the indexing of a
 * transcript on one large generated database. The first benchmark to ask for the database fills
 * it, before its clock starts, and the others share it, including the changes that earlier ones
 * made. Each benchmark reports its own measured time through a `Stopwatch`, so waiting and
 * cleaning up stay out of the result. Where a result arrives by callback, an event loop waits for
 * it, which is why `main` creates the Qt application first.
 */
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QTimer>
#include <random>

#include "app/repositories/files/podcast_files_repository.h"
#include "app/repositories/recording_list_columns.h"
#include "app/repositories/recording_repository.h"
#include "app/testing/account_database.h"

// 10,000 recordings, 1,000 of them with a transcript of 600 KB.

namespace {

class Library : public AccountDatabase {
 public:
  // A static local is built on the first call only, so the costly filling happens once per
  // process.
  static Library& instance() {
    static Library library;
    return library;
  }

 private:
  Library() {
    // The fixed seed gives the same texts in every run, which keeps results comparable.
    std::mt19937 random(7);
    // Makes words of one to three base 36 characters, each followed by a space. The last word may
    // pass the limit slightly: 200 gives 200 to 203 characters.
    const auto speech = [&](int bytes) {
      QString text;
      while (text.size() < bytes) text += QString::number(random() % 20000, 36) + ' ';
      return text;
    };
    // Each page of 100 recordings is one transaction, so only ten of the long transcripts are in
    // memory at a time.
    for (int page = 0; page < 100; page++) {
      QList<SqlValues> recordings, versions, intents, files;
      for (int i = page * 100; i < page * 100 + 100; i++) {
        // The number is written in hexadecimal: recording 255 gets an id that starts with
        // 000000ff.
        const QString id = QString("%1-0000-4000-8000-000000000000").arg(i, 8, 16, QChar('0'));
        // The values follow the order of the placeholders in the INSERT below, not that of all its
        // columns, as some are constants there. The creation times are a millisecond apart, so
        // 1234 gives second 01.234 and the list has a definite order.
        recordings.append(
            {id, QString("2026-01-01T00:00:%1Z").arg(i / 1000.0, 6, 'f', 3, QChar('0')),
             "Recording " + QString::number(i), i % 3 ? SqlValue("folder") : SqlValue(), "t" + id,
             i % 2 ? SqlValue("p" + id) : SqlValue(),
             QStringLiteral(R"({"language":"en","other_languages":["de"],"filler_words":["%1"]})")
                 .arg(speech(200)),
             speech(200), speech(i % 10 == 5 ? 600 * 1024 : 2000)});
        versions.append({id, id, "a" + id});
        // Every tenth recording gets an intent and a local file, 1,000 in all. The file's id
        // equals the `audio_key` of the version, which ties the two together.
        if (i % 10 == 0) {
          intents.append({id});
          files.append({"a" + id, id});
        }
      }
      // Straight into the tables behind the views: what was synced, not written here.
      resultOf(database()->write([=](Transaction& transaction) {
        transaction.runEach(
            "INSERT INTO ps_data__recordings(id, owner_id, status, duration, last_modified, created_at, "
            "title, folder_id, transcript_file_id, orvoproj_file_id, ai_metadata, summary, transcript_text) "
            "VALUES (?, 'me', '600', 1234.5, '2026-02-01T10:00:00Z', ?, ?, ?, ?, ?, ?, ?, ?)",
            recordings);
        transaction.runEach(
            "INSERT INTO ps_data__orvos(id, owner_id, recording_id, audio_key, audio_ext, created_at) VALUES "
            "(?, 'me', ?, ?, 'wav', '2026-01-01T00:00:00Z')",
            versions);
        transaction.runEach(
            "INSERT INTO podcast_sync_intent(id, owner_id, enabled, cleanup_pending) VALUES (?, 'me', 1, 0)",
            intents);
        transaction.runEach(
            "INSERT INTO local_podcast_files(id, owner_id, recording_id, kind, extension, bytes, "
            "remote_safe) VALUES (?, 'me', ?, 'audio', 'wav', 1, 1)",
            files);
        transaction.run("DELETE FROM ps_late_text");  // Its cost has a benchmark of its own.
      }));
    }
  }
};

/// Times one step of a benchmark, and keeps the best: the others tell how busy the machine is.
class Stopwatch {
 public:
  explicit Stopwatch(benchmark::State& state) : state_(state) {}
  // The counter is set when the benchmark function ends, so the watch has to be a local of that
  // function.
  ~Stopwatch() { state_.counters["best_ms"] = best_; }
  void start() { clock_.start(); }
  // Call it once per iteration, after `start`. The library takes seconds while the counter holds
  // milliseconds: 5,000,000 ns are passed on as 0.005 and compared as 5.
  void stop() {
    const double seconds = double(clock_.nsecsElapsed()) / 1e9;
    state_.SetIterationTime(seconds);
    best_ = std::min(best_, seconds * 1000);
  }

 private:
  benchmark::State& state_;
  QElapsedTimer clock_;
  // Higher than any real time in milliseconds, so the first measurement replaces it.
  double best_ = 1e9;
};

/// From opening the list to its first result.
void listOfAllRecordings(benchmark::State& state) {
  const RecordingRepository recordings(Library::instance().database());
  Stopwatch watch(state);
  for (auto _ : state) {
    QEventLoop loop;
    watch.start();
    // A new watch in each iteration starts with an empty row cache, so this is the cost of a full
    // first read. The callback has to come from the event loop, because a `quit` before `exec`
    // would have no effect.
    const auto list = recordings.watchAll("me", [&](auto) {
      watch.stop();
      loop.quit();
    });
    loop.exec();
  }
}

/// From the write of one changed row to the complete new list.
void changedRowToNewList(benchmark::State& state) {
  const RecordingRepository recordings(Library::instance().database());
  const QString id = "00000004-0000-4000-8000-000000000000";
  Stopwatch watch(state);
  QEventLoop loop;
  RecordingRepository::Recordings shown;
  const auto list = recordings.watchAll("me", [&](auto now) {
    shown = now;
    loop.quit();
  });
  // Waits for the first list, so that the iterations measure only later updates with a filled row
  // cache.
  loop.exec();
  int progress = 0;
  for (auto _ : state) {
    // 300 ms is longer than the list's 250 ms, so no rest of the throttle is counted in the time
    // of the next write.
    QTimer::singleShot(300, &loop, &QEventLoop::quit);  // Until the list's throttle is over.
    loop.exec();
    watch.start();
    // The value differs from the one before, so each write really changes the row. The id is that
    // of recording 4.
    launch(recordings.updateUploadProgress(id, ++progress % 100), "update");
    loop.exec();
    watch.stop();
  }
}

/// The same account, opened once more.
void firstRecordingsAfterOpening(benchmark::State& state) {
  const QString file = Library::instance().path("account.db");
  Stopwatch watch(state);
  for (auto _ : state) {
    watch.start();
    // Opening is part of the measured time. The library keeps its own connection to the same file
    // meanwhile.
    const auto database = resultOf(openAccountDatabase(file));
    benchmark::DoNotOptimize(resultOf(database->read([](Reader& reader) {
      return reader.all("SELECT " + kRecordingListColumns +
                            " FROM recordings WHERE owner_id = 'me' AND deleted_at IS NULL ORDER BY "
                            "created_at DESC LIMIT 100",
                        {}, RecordingReader());
    })));
    watch.stop();
    // Closed after `stop`, so closing isn't measured, and before the next iteration opens the file
    // again.
    resultOf(database->close());
  }
}

void stateOfAllCopies(benchmark::State& state) {
  const PodcastFilesRepository files(Library::instance().database(), "me");
  Stopwatch watch(state);
  for (auto _ : state) {
    watch.start();
    benchmark::DoNotOptimize(resultOf(files.getCopies()));
    watch.stop();
  }
}

/// Holds up other writes: done for one transcript at a time, when nothing else happens.
void lateIndexOfOneTranscript(benchmark::State& state) {
  const auto database = Library::instance().database();
  Stopwatch watch(state);
  for (auto _ : state) {
    watch.start();
    resultOf(database->write([](Transaction& transaction) {
      // Rows were inserted in order from rowid 1, so rowid 6 is recording 5, one of those with a
      // 600 KB transcript. The old entry has to go first, as each iteration inserts the same rowid
      // again.
      transaction.run("DELETE FROM fts_recordings WHERE rowid = 6");
      transaction.run(
          "INSERT INTO fts_recordings(rowid, id, title, summary, transcript_text) SELECT rowid, id, title, "
          "summary, transcript_text FROM ps_data__recordings WHERE rowid = 6");
    }));
    watch.stop();
  }
}

// Manual time makes the library use what `Stopwatch` reports. CPU time is taken for the whole
// process, so work on other threads counts too.
BENCHMARK(listOfAllRecordings)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MeasureProcessCPUTime()
    ->Iterations(50);
BENCHMARK(firstRecordingsAfterOpening)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MeasureProcessCPUTime()
    ->Iterations(20);
// The count is fixed because the library would otherwise choose it by the measured time alone,
// while each iteration also waits 300 ms: 20 of them already take 6 seconds.
BENCHMARK(changedRowToNewList)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MeasureProcessCPUTime()
    ->Iterations(20);
BENCHMARK(stateOfAllCopies)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MeasureProcessCPUTime()
    ->Iterations(20);
BENCHMARK(lateIndexOfOneTranscript)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->MeasureProcessCPUTime()
    ->Iterations(5);

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
