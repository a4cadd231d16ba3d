/*
 * Times the database with a large library: reading the whole list, reading its first hundred rows,
 * getting a new list after an update, and indexing one long transcript. The benchmarks share one
 * file in a temporary folder, filled when Library::instance() is first called, so the filling
 * stays outside the timed loops. Reads and writes are waited for with resultOf. The update is
 * timed through a watch, whose listener ends an event loop, so the application object must exist
 * before a benchmark runs.
 */
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEventLoop>
#include <QTemporaryDir>
#include <cmath>
#include <random>

#include "sync/database.h"
#include "sync/full_text.h"
#include "sync/migrations.h"
#include "sync/row_cache.h"
#include "testing/result_of.h"

// 10,000 recordings, 1,000 of them with a transcript of 600 KB.

namespace {

// The first two columns are compared for equality in kList and the third gives its order, so an
// index in this order yields the rows without sorting. The others let it answer kList alone,
// without reading rows that carry a long transcript. A column added to kList has to be added here
// too.
const QStringList kListColumns = {"owner_id",
                                  "deleted_at",
                                  "created_at",
                                  "id",
                                  "title",
                                  "folder_id",
                                  "upload_progress",
                                  "last_modified",
                                  "status",
                                  "duration",
                                  "processing_error",
                                  "transcript_file_id",
                                  "orvoproj_file_id",
                                  "working_state_file_id",
                                  "named_states_file_id",
                                  "ai_metadata",
                                  "summary"};
const Schema kSchema = {{"recordings",
                         TableKind::Synced,
                         {{"owner_id"},
                          {"deleted_at"},
                          {"created_at"},
                          {"title"},
                          {"folder_id"},
                          {"upload_progress", ColumnType::Integer},
                          {"last_modified"},
                          {"status"},
                          {"duration", ColumnType::Real},
                          {"processing_error"},
                          {"transcript_file_id"},
                          {"orvoproj_file_id"},
                          {"working_state_file_id"},
                          {"named_states_file_id"},
                          {"ai_metadata"},
                          {"summary"},
                          {"transcript_text"}},
                         {{"list", kListColumns}}}};
// The positions of these columns are what read() goes by. json_extract fails on malformed JSON, so
// the CASE turns such metadata into NULL instead of failing the whole list.
const QString kList =
    "SELECT id, title, folder_id, created_at, upload_progress, last_modified, status, duration, "
    "processing_error, "
    "transcript_file_id, orvoproj_file_id, working_state_file_id, named_states_file_id, "
    "CASE WHEN json_valid(ai_metadata) THEN json_extract(ai_metadata, '$.language') END, summary "
    "FROM recordings WHERE owner_id = 'me' AND deleted_at IS NULL ORDER BY created_at DESC";

// The text fields come first and the numbers last. read() fills them by position, so a field that
// moves here has to move there.
struct Recording {
  QString id, title, folder, created, modified, status, error, transcript, project, working, named, language,
      summary;
  qint64 progress;
  double duration;
};
// Follows the order of the fields, not of the columns: upload_progress is column 4 and duration
// column 7, yet both come last.
Recording read(const Row& row) {
  return {row.text(0),  row.text(1),  row.text(2),  row.text(3),    row.text(5),
          row.text(6),  row.text(8),  row.text(9),  row.text(10),   row.text(11),
          row.text(12), row.text(13), row.text(14), row.integer(4), row.real(7)};
}
using List = QList<std::shared_ptr<const Recording>>;

class Library {
 public:
  static Library& instance() {
    static Library library;
    return library;
  }

  std::shared_ptr<Database> database;

 private:
  // The file is opened in the body because folder_ is declared after database and exists only by
  // then.
  Library() {
    database = resultOf(Database::open(folder_.filePath("account.db"), kSchema));
    // The index is made before there are rows, so its triggers see each insert. With these options
    // an update of upload_progress alone leaves the index untouched.
    resultOf(runMigrations(database, {{1, [](Transaction& transaction) {
                                         for (const QString& sql : createFullTextSql(
                                                  {.table = kSchema[0],
                                                   .columns = {"title", "summary", "transcript_text"},
                                                   .onlyWhenChanged = true,
                                                   .longTextLater = true}))
                                           transaction.run(sql);
                                       }}}));
    // The fixed seed gives each run the same texts.
    std::mt19937 random(7);
    // Words are numbers below 20,000 in base 36, so at most three characters and a space. The text
    // is ASCII, so characters equal bytes, and it exceeds the wanted size by three at most.
    const auto speech = [&](int bytes) {
      QString text;
      while (text.size() < bytes) text += QString::number(random() % 20000, 36) + ' ';
      return text;
    };
    // One transaction for each 100 rows keeps only ten long transcripts, about 6 MB, in memory at
    // a time.
    for (int page = 0; page < 100; page++) {
      QList<SqlValues> rows;
      // Row 5 gets the id 00000005-0000-4000-8000-000000000000 and a time ending in .00005Z. The
      // padding makes the times sort as text in the order of i. Every third row has no folder, and
      // those with i % 10 == 5 get the long transcript.
      for (int i = page * 100; i < page * 100 + 100; i++)
        rows.append({QString("%1-0000-4000-8000-000000000000").arg(i, 8, 16, QChar('0')), "me",
                     QString("2026-01-01T00:00:00.%1Z").arg(i, 5, 10, QChar('0')),
                     "Recording " + QString::number(i), i % 3 ? SqlValue("folder") : SqlValue(), "600",
                     1234.5, "2026-02-01T10:00:00Z", "ffffffff-0000-4000-8000-000000000001",
                     "ffffffff-0000-4000-8000-000000000002", R"({"language":"en"})", speech(200),
                     speech(i % 10 == 5 ? 600 * 1024 : 2000)});
      resultOf(database->write([=](Transaction& transaction) {
        // Writes to the storage go past the triggers of the view, while the full-text triggers,
        // which sit on the storage, still fire.
        transaction.runEach(
            "INSERT INTO ps_data__recordings(id, owner_id, created_at, title, folder_id, status, duration, "
            "last_modified, transcript_file_id, orvoproj_file_id, ai_metadata, summary, transcript_text) "
            "VALUES (?, ?, "
            "?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
            rows);
        // The ten notes of this page are removed before the commit, so the idle indexing doesn't
        // find them and run into the measurements.
        transaction.run("DELETE FROM ps_late_text");  // its own cost is measured below
      }));
    }
  }
  QTemporaryDir folder_;
};

void listOfAllRecordings(benchmark::State& state) {
  Database& database = *Library::instance().database;
  for (auto _ : state)
    benchmark::DoNotOptimize(
        resultOf(database.read([](Reader& reader) { return reader.all(kList, {}, read); })));
}

// The difference to the full list shows what stopping after 100 rows saves.
void firstHundredRecordings(benchmark::State& state) {
  Database& database = *Library::instance().database;
  for (auto _ : state)
    benchmark::DoNotOptimize(
        resultOf(database.read([](Reader& reader) { return reader.all(kList + " LIMIT 100", {}, read); })));
}

/// From the write of a changed row to the complete new list. Argument: 0 a short row, 1 one of 600 KB.
void changedRowToNewList(benchmark::State& state) {
  Database& database = *Library::instance().database;
  // Row 5 is one of the long ones, row 4 has a transcript of 2,000 characters.
  const QString id = QString("%1-0000-4000-8000-000000000000").arg(state.range(0) ? 5 : 4, 8, 16, QChar('0'));
  QEventLoop loop;
  List shown;
  // The cache lives in the query and so from one run to the next, which lets unchanged rows be
  // taken over. Without the throttle of 0, waiting would be measured as well.
  const auto watch = database.watch(
      [rows = RowCache<Recording>()](Reader& reader) { return reader.all(kList, {}, rows.reader(read)); },
      [&](List list) {
        shown = std::move(list);
        loop.quit();
      },
      {.throttle = 0});
  // Takes the first list, which is no answer to a change, before the timing starts.
  loop.exec();
  int progress = 0;
  for (auto _ : state) {
    // The rising number makes each update a real change. The write isn't waited for by itself: an
    // iteration ends when the list arrives.
    launch(database.execute("UPDATE recordings SET upload_progress = ? WHERE id = ?", {++progress, id}),
           "update");
    loop.exec();
  }
}

void lateIndexOfOneTranscript(benchmark::State& state) {
  Database& database = *Library::instance().database;
  for (auto _ : state)
    resultOf(database.write([](Transaction& transaction) {
      // Rows went into an empty table in order, so rowid 6 is row 5, a long one. From the second
      // iteration on, the insert would clash with the index row of the one before.
      transaction.run("DELETE FROM fts_recordings WHERE rowid = 6");
      transaction.run(
          "INSERT INTO fts_recordings(rowid, id, title, summary, transcript_text) SELECT rowid, id, title, "
          "summary, transcript_text FROM ps_data__recordings WHERE rowid = 6");
    }));
}

// Real time counts because the work is done on threads of the database, which the CPU time of this
// thread leaves out.
BENCHMARK(listOfAllRecordings)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(firstHundredRecordings)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(changedRowToNewList)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(lateIndexOfOneTranscript)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
