#pragma once

#include "app/services/analytics/analytics_service.h"
#include "app/services/lifecycle/quit_save_flusher.h"
#include "core/reports/crash_reporter.h"
#include "core/waiting/single_flight.h"

/// How the end of the program was asked for.
enum class QuitRoute { WindowClose, AppExit };
/// What to do about edits that couldn't be saved.
enum class UnsavedChoice { Retry, Stay, Quit };

/// The way to the program's end: saves what is unsaved, closes the engine, reports the session. Every request
/// joins the one that runs, or that has run.
class AppQuitSequence {
 public:
  /// Tells the user what wasn't saved and asks what to do.
  using Ask = std::function<Task<UnsavedChoice>(std::vector<FailedSave>)>;

  AppQuitSequence(QuitSaveFlusher& flusher, AnalyticsService& analytics,
                  Clock& clock = SystemClock::instance())
      : flusher_(flusher), analytics_(analytics), clock_(clock) {}
  static AppQuitSequence& instance();

  /// Asked before a closed window ends anything: false when the user stays.
  void askFirst(std::function<Task<bool>()> mayClose) { mayClose_ = std::move(mayClose); }
  /// Without it, edits that can't be saved are lost with a line in the log.
  void askWith(Ask ask) { ask_ = std::move(ask); }

  /// Ends when what was saved has reached the back end. The program waits for that a moment only: what
  /// doesn't get there goes with the next start.
  void sendWith(std::function<Task<>()> send) { send_ = std::move(send); }

  /// True when the program may end now. False when the user chose to stay: a later request starts anew.
  Task<bool> run(QuitRoute route);

  /// From the first step to the last. Keys are refused meanwhile, except while the user is asked.
  Observable<bool>& blocksInput() { return blocksInput_; }
  /// The sequence takes so long that the user should hear why.
  Observable<bool>& showOverlay() { return showOverlay_; }

 private:
  Task<bool> runStages(QuitRoute route);
  /// False when the user stays.
  Task<bool> flushSaves(ReportSpan span);
  void takeInput();
  void giveInputBack();

  QuitSaveFlusher& flusher_;
  AnalyticsService& analytics_;
  Clock& clock_;
  std::function<Task<bool>()> mayClose_;
  /// The system doesn't wait for the user's answer to it.
  std::optional<SharedResult<bool>> question_;
  Ask ask_;
  std::function<Task<>()> send_;
  SingleFlight<bool> flight_{Afterwards::KeepForEver};
  Observable<bool> blocksInput_;
  Observable<bool> showOverlay_;
  Clock::Timer overlayTimer_;
};
