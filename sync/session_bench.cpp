/*
 * Measures how long a new computer takes from opening an empty database to its first complete
 * sync. A back end in the same process is seeded once, and each iteration then connects a fresh
 * database file to it. An event loop runs until the status says `hasSynced`.
 */
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QEventLoop>

#include "backend/rows/rows_service.h"
#include "backend/testing/any_user.h"
#include "sync/database.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

// An account of 10,000 recordings on its first computer. 100 of them have a transcript of 600 KB.

namespace {

const Schema kSchema = {
    {"recordings", TableKind::Synced, {{"owner_id"}, {"title"}, {"transcript_text"}}, {}}};

struct Connector : SyncConnector {
  explicit Connector(QString address) : address(std::move(address)) {}
  Task<SyncCredentials> fetchCredentials() override {
    co_return SyncCredentials{std::as_const(address), "ada", "ada", std::nullopt};
  }
  // Nothing is written locally here, so there is nothing to upload.
  Task<> uploadData(Database&, Cancellation) override { co_return; }
  QString address;
};

void firstSync(benchmark::State& state) {
  TemporaryFolder folder;
  std::shared_ptr<AccountRows> rows;
  // The callback also fills `rows`, through which the account is seeded below.
  BackendServer server(folder.path("server"), 0, [&](BackendContext& context) {
    context.tokens = std::make_shared<AnyUser>();
    rows = std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"));
    std::vector<std::unique_ptr<BackendService>> services;
    services.push_back(std::make_unique<RowsService>(context, rows));
    return services;
  });
  Json seeds = Json::array();
  // `i % 100` is 0 for 0, 100, up to 9,900: 100 texts of 600,000 letters, and 9,900 of 2,000,
  // about 80 MB together.
  for (int i = 0; i < 10'000; i++)
    seeds.push_back(
        {"recordings",
         "recording-" + std::to_string(i),
         {{"title", "Recording"}, {"transcript_text", std::string(i % 100 ? 2'000 : 600'000, 'w')}}});
  rows->seed("ada", seeds);

  int run = 0;
  for (auto _ : state) {
    // Another file name each time, or later runs would find the rows already there.
    const auto database = resultOf(Database::open(folder.path(QString::number(run++)), kSchema));
    QEventLoop loop;
    // Attached before connecting, so that the change can't be missed.
    QObject::connect(&database->status(), &CubitBase::stateChanged, &loop, [&] {
      if (database->status().state().hasSynced) loop.quit();
    });
    database->connect(std::make_shared<Connector>(server.context().address));
    loop.exec();
    // Closing is not part of a first sync.
    state.PauseTiming();
    resultOf(database->close());
    state.ResumeTiming();
  }
}
BENCHMARK(firstSync)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
