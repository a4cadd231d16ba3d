// What a library of 10,000 recordings costs the window.
#include <benchmark/benchmark.h>

#include "app/state/home/podcast_rows.h"

namespace {

std::vector<Recording> library(int size) {
  std::vector<Recording> all;
  for (int i = 0; i < size; i++)
    all.push_back({.id = QStringLiteral("0b0a2c1e-%1").arg(i, 8, 10, QLatin1Char('0')),
                   .title = QStringLiteral("Interview number %1").arg(i),
                   .ownerId = QStringLiteral("auth0|0123456789"),
                   .folderId = QStringLiteral("folder %1").arg(i % 50),
                   .status = RecordingStatus::Ready,
                   .summary = QStringLiteral("What two people said about a harbour"),
                   .duration = 3600.0,
                   .createdAt = QStringLiteral("2026-03-05T10:00:00.000Z"),
                   .lastModified = QStringLiteral("2026-03-05T10:00:00.000Z")});
  return all;
}

/// One recording changed, and the database gives the whole list anew.
void listWithOneChange(benchmark::State& state) {
  KeyedListModel<Recording> rows;
  rows.assign(library(10'000));
  int round = 0;
  for (auto _ : state) {
    state.PauseTiming();
    auto next = library(10'000);
    next[5000].title = QString::number(round++);
    state.ResumeTiming();
    rows.assign(std::move(next));
  }
}
BENCHMARK(listWithOneChange)->Unit(benchmark::kMillisecond);

}  // namespace
