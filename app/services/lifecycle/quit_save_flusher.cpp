/*
 * Keeps one save function per owner and runs them all when the program ends. A save that throws or
 * takes too long becomes an entry in the result, so one failure doesn't stop the others.
 */
#include "app/services/lifecycle/quit_save_flusher.h"

#include <algorithm>
#include <chrono>

#include "core/reports/logger.h"
#include "core/waiting/wait.h"

using namespace std::chrono_literals;

QuitSaveFlusher& QuitSaveFlusher::instance() {
  static QuitSaveFlusher flusher;
  return flusher;
}

void QuitSaveFlusher::registerFlush(const void* owner, Flush flush, Title title) {
  const auto found = std::ranges::find(entries_, owner, &Entry::owner);
  Entry entry{owner, std::move(flush), std::move(title)};
  if (found == entries_.end())
    entries_.push_back(std::move(entry));
  else
    *found = std::move(entry);
}

void QuitSaveFlusher::unregisterFlush(const void* owner) {
  std::erase_if(entries_, [owner](const Entry& entry) { return entry.owner == owner; });
}

Task<std::vector<FailedSave>> QuitSaveFlusher::flushAll() {
  std::vector<Task<std::optional<FailedSave>>> running;
  // Goes over a copy, since a flush may register or unregister entries. All are started before the
  // first is awaited, so three that hang take about 10 s together, not 30.
  for (const Entry& entry : std::vector(entries_)) running.push_back(save(entry, clock_));
  std::vector<FailedSave> failed;
  for (auto& task : running)
    if (auto failure = co_await task) failed.push_back(std::move(*failure));
  co_return failed;
}

Task<std::optional<FailedSave>> QuitSaveFlusher::save(Entry entry, Clock& clock) {
  // Taken before the flush, so it names the work as it was when saving began.
  const QString title = entry.title ? entry.title() : QString();
  try {
    co_await waitAtMost(entry.flush(), 10s, clock);
    co_return std::nullopt;
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("QuitSaveFlusher: Quit-time save flush failed (allowing close)"), error);
    co_return FailedSave{title, QString::fromUtf8(error.what())};
  }
}
