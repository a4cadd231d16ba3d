/*
 * Leads the program to its end in a fixed order: the question for a closed window, the saves, the
 * engine, then what has to be sent or reported. All requests share one flight and so get the same
 * answer, until the user chooses to stay and the flight is forgotten. Up to the saves the user can
 * still turn back; after them each step has a time limit, and its failure is only logged. Input is
 * blocked from the saves on, except while the user is asked about failed ones.
 */
#include "app/services/lifecycle/quit_sequence.h"

#include <QScopedValueRollback>
#include <algorithm>
#include <chrono>

#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/lifecycle/unfinished_work.h"
#include "app/services/telemetry/performance_service.h"
#include "core/reports/logger.h"

using namespace std::chrono_literals;

namespace {

// A quit that is through sooner shows no overlay.
constexpr auto overlayDelay = 2s;
constexpr auto disposalLimit = 10s;
/// Whoever keeps waiting for what takes its time is asked again after this.
constexpr auto patience = 60s;
// Holds for each of three steps, so they add at most 9 s to the 10 s that the engine may take.
constexpr auto reportLimit = 3s;

Task<> disposeEngine(ReportSpan span, Clock& clock) {
  try {
    co_await waitAtMost(EditorHandleInvalidator::disposeAll(), disposalLimit, clock);
    span.finish();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("[quit] stage dispose_engine failed (continuing)"), error);
    span.fail(error);
  }
}

/// When the question fails, the way goes on: else nothing would be saved.
Task<bool> agrees(std::function<Task<bool>()> mayClose) {
  try {
    co_return co_await mayClose();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("[quit] the question before the end failed (continuing)"), error);
  }
  co_return true;
}

/// What goes out must not keep the program from ending.
Task<> report(Task<> step, Clock& clock, const char* failure) {
  try {
    co_await waitAtMost(std::move(step), reportLimit, clock);
  } catch (const std::exception& error) {
    AppLogger::warning(QString::fromUtf8(failure), error);
  }
}

}  // namespace

AppQuitSequence& AppQuitSequence::instance() {
  static AppQuitSequence sequence(QuitSaveFlusher::instance(), AnalyticsService::instance());
  return sequence;
}

Task<bool> AppQuitSequence::run(QuitRoute route) {
  // An app exit answers the open question with yes, so the run that waits for it goes on. Works on
  // a copy, because that run clears `question_` when it continues.
  if (const auto question = question_; question && route == QuitRoute::AppExit) question->set(true);
  // A request that joins a run has no influence on its route: the first one's counts.
  return flight_.run([this, route] { return runStages(route); });
}

void AppQuitSequence::takeInput() {
  blocksInput_.set(true);
  // Replaces an earlier timer, so the delay starts anew each time input is taken.
  overlayTimer_ = clock_.startTimer(overlayDelay, [this] { showOverlay_.set(true); });
}

void AppQuitSequence::giveInputBack() {
  // Stops the timer first, or the overlay could still appear over the question.
  overlayTimer_.reset();
  showOverlay_.set(false);
  blocksInput_.set(false);
}

Task<bool> AppQuitSequence::runStages(QuitRoute route) {
  if (route == QuitRoute::WindowClose && mayClose_) {
    const SharedResult<bool> answer;
    question_ = answer;
    // Not awaited here: the answer comes from the user or from an app exit in `run`, and the wait
    // below takes either.
    passOn(agrees(mayClose_), answer);
    const bool mayClose = co_await answer;
    question_.reset();
    if (!mayClose) {
      // The flight keeps its result for ever, so without this every later request would get this
      // false.
      flight_.forget();
      co_return false;
    }
  }
  ReportSpan quit = PerformanceService::startQuit(
      route == QuitRoute::WindowClose ? QStringLiteral("windowClose") : QStringLiteral("appExit"));
  takeInput();
  if (!co_await flushSaves(quit.child(QStringLiteral("quit.flush_saves")))) {
    flight_.forget();
    co_return false;
  }
  co_await disposeEngine(quit.child(QStringLiteral("quit.dispose_engine")), clock_);
  if (send_) co_await report(send_(), clock_, "[quit] what was saved last goes with the next start");
  overlayTimer_.reset();
  quit.setTag(QStringLiteral("quit.overlay_shown"),
              showOverlay_.value() ? QStringLiteral("true") : QStringLiteral("false"));
  // Finished before the telemetry is flushed below, so that it can still go out with it.
  quit.finish();
  co_await report(analytics_.sessionEnd(), clock_, "[quit] session_end not recorded");
  co_await report(PerformanceService::flushForQuit(), clock_, "[quit] telemetry flush did not complete");
  co_return true;
}

Task<bool> AppQuitSequence::flushSaves(ReportSpan span) {
  std::vector<FailedSave> failed = co_await flusher_.flushAll();
  // Without anyone to ask, failed saves don't hold up the end.
  while (!failed.empty() && ask_) {
    giveInputBack();
    const UnsavedChoice choice = co_await ask_(failed);
    if (choice == UnsavedChoice::Stay) co_return false;
    takeInput();
    if (choice == UnsavedChoice::Quit) {
      // Set just for this last flush and put back afterwards. `failed` keeps its earlier content,
      // so the span still reports the failure.
      const QScopedValueRollback givesUp(flusher_.givesUpUnfinished, true);
      if (std::ranges::any_of(failed, &UnfinishedWork::isWhy)) co_await flusher_.flushAll();
      break;
    }
    const qint64 asked = clock_.elapsed();
    // Goes round again only for unfinished work; other failures lead back to the question after
    // one pass. If each pass runs into its limit of 10 s, the sixth ends at 60 s and the user is
    // asked again.
    do {
      failed = co_await flusher_.flushAll();
    } while (std::ranges::any_of(failed, &UnfinishedWork::isWhy) &&
             Clock::Milliseconds(clock_.elapsed() - asked) < patience);
  }
  // Saves that failed mark the span, with the first one's reason, but the answer is still that the
  // program may end.
  if (failed.empty())
    span.finish();
  else
    span.fail(std::runtime_error(failed.front().reason.toStdString()));
  co_return true;
}
