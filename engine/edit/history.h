#pragma once

#include <cstdint>
#include <deque>
#include <optional>

#include "engine/edit/seam.h"
#include "engine/edit/sound/mix.h"

namespace engine {

/// What a step of the history did. In the order in which the application numbers them.
enum class StepKind {
  Delete,
  Paste,
  Replace,
  InsertSilence,
  ResizeSilence,
  Inpaint,
  ChangeSpeed,
  AssistantApplyAll,
  DiscardEdits,
  RestoreCommit,
  CreateComposition,
  DuplicateComposition,
  SeparateNoise,
  Other,
};

/// The steps of one composition that can be taken back, and those that can be applied again.
class History {
 public:
  /// What a step brings back.
  struct Edit {
    EditList list;
    std::shared_ptr<const Mix> mix;

    /// This edit without the step that led from `before` to `after`: EditList::without.
    std::optional<Edit> without(const Edit& before, const Edit& after) const;
  };
  struct Step {
    int64_t id = 0;
    StepKind kind = StepKind::Other;
    uint32_t count = 0;   ///< units that the step touched
    uint32_t series = 0;  ///< steps of one series are taken back together; 0: on its own
    Edit other;           ///< on the other side of the step
  };

  static constexpr size_t kSteps = 2000;

  /// The latest step is the last one.
  const std::deque<Step>& undoSteps() const { return undo_; }
  const std::deque<Step>& redoSteps() const { return redo_; }

  /// `isOlder`: it was asked for before what was taken back. That can still be made again, after arrived().
  void record(Step step, bool isOlder = false);
  /// What can be made again gets what older steps have led to since `before`, unless it was about the same.
  void arrived(const Edit& before, const Edit& now);
  /// The series of this step, which has none yet if it was on its own. None when it was taken back.
  std::optional<uint32_t> continueStep(int64_t id, uint32_t newSeries);
  /// Takes back or applies again: gives the edit that holds from now on; none when there is no such step.
  std::optional<Edit> undo(const Edit& current) {
    return undo_.empty() ? std::nullopt : undo(current, undo_.back().id);
  }
  /// Takes back this step, and leaves those that were made after it, unless they build on it. What else is of
  /// its series goes with it, where nothing builds on that.
  std::optional<Edit> undo(const Edit& current, int64_t step);
  std::optional<Edit> redo(const Edit& current) { return travel(redo_, undo_, current); }
  /// Lets `change(mix)` replace the mixes that the steps lead to.
  template <class Change>
  void changeMixes(Change change) {
    for (auto* const steps : {&undo_, &redo_})
      for (Step& step : *steps) change(step.other.mix);
  }
  /// Lets `correction.apply()` change the edits that the steps lead to, and what they took.
  template <class Correction>
  void correct(Correction& correction) {
    for (auto* const steps : {&undo_, &redo_})
      for (Step& step : *steps) step.other.list = correction.apply(step.other.list);
    seams.correct(correction);
  }

  Seams seams;

 private:
  /// Steps of one series that follow each other become one.
  static void push(std::deque<Step>& steps, Step step);
  std::optional<Edit> takeOut(std::deque<Step>::iterator step, const Edit& current);
  static std::optional<Edit> travel(std::deque<Step>& from, std::deque<Step>& to, const Edit& current);

  std::deque<Step> undo_;
  std::deque<Step> redo_;
};

}  // namespace engine
