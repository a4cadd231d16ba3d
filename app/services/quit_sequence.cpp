/*
 * Runs the stages of quitting in order: saving, disposing of the editors, recording the end of the
 * session, and flushing telemetry. Only saving can call the quit off, when the user chooses to
 * stay. The later stages go through `attempt()`, which limits the wait and logs failures.
 * `showLater()` blocks input and arms the overlay, and whoever gives control back to the user must
 * undo both.
 */
#include "app/services/quit_sequence.h"

#include <chrono>

#include "app/services/editor_handle_invalidator.h"
#include "app/services/performance_service.h"
#include "core/logger.h"

using namespace std::chrono_literals;

namespace {

constexpr auto overlayDelay = 2s;
constexpr auto disposalLimit = 10s;
constexpr auto reportLimit = 3s;

/// Waits for a step that must not keep the program from ending.
Task<> attempt(Task<> step, std::chrono::milliseconds limit, Clock& clock, ReportSpan span, QString failure) {
  // An exception ends here, in the log and in the span, so that the next stage still runs.
  try {
    co_await waitAtMost(std::move(step), limit, clock);
    span.finish();
  } catch (const std::exception& error) {
    AppLogger::error(failure, error);
    span.fail(error);
  }
}

}  // namespace

AppQuitSequence& AppQuitSequence::instance() {
  static AppQuitSequence sequence(QuitSaveFlusher::instance(), AnalyticsService::instance());
  return sequence;
}

Task<bool> AppQuitSequence::run(QuitRoute route) {
  return flight_.run([this, route] { return runStages(route); });
}

void AppQuitSequence::showLater() {
  // Input is blocked at once, but the overlay waits 2 s, so a quick quit shows none.
  blocksInput_.set(true);
  overlayTimer_ = clock_.startTimer(overlayDelay, [this] { showOverlay_.set(true); });
}

Task<bool> AppQuitSequence::runStages(QuitRoute route) {
  ReportSpan quit = PerformanceService::startQuit(
      route == QuitRoute::WindowClose ? QStringLiteral("windowClose") : QStringLiteral("appExit"));
  showLater();
  ReportSpan saving = quit.child(QStringLiteral("quit.flush_saves"));
  const bool goesOn = co_await saveAll();
  saving.finish();
  // The program goes on, so everything that `showLater()` set up is undone. Otherwise input would
  // stay blocked.
  if (!goesOn) {
    overlayTimer_.reset();
    showOverlay_.set(false);
    blocksInput_.set(false);
    co_return false;
  }
  co_await attempt(EditorHandleInvalidator::disposeAll(), disposalLimit, clock_,
                   quit.child(QStringLiteral("quit.dispose_engine")),
                   QStringLiteral("[quit] stage dispose_engine failed (continuing)"));
  // Stopped before the tag is read, so that the overlay can't appear after the span has recorded
  // that it didn't.
  overlayTimer_.reset();
  quit.setTag(QStringLiteral("quit.overlay_shown"),
              showOverlay_.value() ? QStringLiteral("true") : QStringLiteral("false"));
  // Finished ahead of the telemetry flush, and without counting the time of the two reporting
  // stages.
  quit.finish();
  // The service is a parameter because parameters live in the coroutine's frame. A capture would
  // live in the temporary lambda, which is gone after this statement.
  co_await attempt([](AnalyticsService& analytics) -> Task<> { co_await analytics.sessionEnd(); }(analytics_),
                   reportLimit, clock_, {}, QStringLiteral("[quit] session_end not recorded"));
  co_await attempt(PerformanceService::flushForQuit(), reportLimit, clock_, {},
                   QStringLiteral("[quit] telemetry flush did not complete"));
  co_return true;
}

Task<bool> AppQuitSequence::saveAll() {
  while (true) {
    const std::vector<FailedSave> failed = co_await flusher_.flushAll();
    // Without anyone to ask, failed saves don't stop the quit.
    if (failed.empty() || !ask_) co_return true;
    // The question needs the user, so input is freed and the overlay removed before it is asked.
    overlayTimer_.reset();
    showOverlay_.set(false);
    blocksInput_.set(false);
    const UnsavedChoice choice = co_await ask_(failed);
    if (choice == UnsavedChoice::Stay) co_return false;
    // Both remaining choices go on with the quit, so input is blocked again and the 2 s start
    // anew. `Quit` leaves the loop; any other choice flushes once more.
    showLater();
    if (choice == UnsavedChoice::Quit) co_return true;
  }
}
