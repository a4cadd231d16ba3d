#pragma once

#include <functional>
#include <list>
#include <memory>

#include "app/state/editing/session/busy_state.h"
#include "core/state/observable.h"
#include "core/waiting/clock.h"

/// The editor is busy for as long as one of these lives: keep it beside the work that it stands for.
///
///   const BusyMark busy = session_.busy().mark(BusyReason::pasting);
class BusyMark {
 public:
  BusyMark() = default;
  /// From 0 to 1. None: not known.
  void setProgress(std::optional<double> progress) const;
  void end() { mark_.reset(); }

 private:
  friend class BusyMarks;
  struct Mark;
  explicit BusyMark(std::shared_ptr<Mark> mark) : mark_(std::move(mark)) {}
  std::shared_ptr<Mark> mark_;
};

/// Counts what the editor is busy with. Speech that is made for a correction holds nothing up. Views are told
/// of it before all others, as it can be cancelled, but not before what keeps the editor busy for long.
class BusyMarks {
 public:
  using Publish = std::function<void(const BusyState&)>;
  /// So long must it last to be worth a notice.
  static constexpr std::chrono::milliseconds kNoticeDelay{300};
  BusyMarks(Clock& clock, Publish publish);

  [[nodiscard]] BusyMark mark(BusyReason reason);
  bool isBusy() const;
  bool has(BusyReason reason) const;
  /// Of the mark that views are told of.
  Observable<std::optional<double>>& progress() { return progress_; }

 private:
  friend class BusyMark;
  using Marks = std::list<BusyMark::Mark*>;
  const BusyMark::Mark* shown() const;
  void changed();

  Clock& clock_;
  Publish publish_;
  std::shared_ptr<Marks> marks_ = std::make_shared<Marks>();
  Observable<std::optional<double>> progress_;
  Clock::Timer overlay_;
  bool isOverlayDue_ = false;
};
