/*
 * Keeps a list of the living marks, oldest first, and publishes which of them views are told of. A
 * mark enters the list when it is made and leaves it when its last handle goes. Both end in
 * changed(), which picks the mark to show and passes on its progress.
 */
#include "app/state/editing/session/busy_marks.h"

#include <algorithm>

namespace {

bool isCorrection(BusyReason reason) {
  return reason == BusyReason::applyingCorrection || reason == BusyReason::regeneratingAudio;
}

}  // namespace

struct BusyMark::Mark {
  Mark(BusyMarks& owner, BusyReason reason) : owner(owner), marks(owner.marks_), reason(reason) {
    owner.marks_->push_back(this);
  }
  ~Mark() {
    const auto all = marks.lock();
    if (!all) return;  // The editor is gone.
    all->remove(this);
    owner.changed();
  }

  bool isCorrection() const { return ::isCorrection(reason); }

  // To be used only while the list below still exists, as both go with the BusyMarks.
  BusyMarks& owner;
  std::weak_ptr<BusyMarks::Marks> marks;
  BusyReason reason;
  std::optional<double> progress;
  bool isLong = false;
  Clock::Timer untilLong;
};

void BusyMark::setProgress(std::optional<double> progress) const {
  if (!mark_ || mark_->marks.expired()) return;
  // Kept even if another mark is shown; changed() passes it on once this one's turn comes.
  mark_->progress = progress;
  if (mark_->owner.shown() == mark_.get()) mark_->owner.progress_.set(progress);
}

BusyMarks::BusyMarks(Clock& clock, Publish publish) : clock_(clock), publish_(std::move(publish)) {}

BusyMark BusyMarks::mark(BusyReason reason) {
  const auto mark = std::make_shared<BusyMark::Mark>(*this, reason);
  // A plain pointer: a shared one would let the timer keep its own mark alive.
  mark->untilLong = clock_.startTimer(kNoticeDelay, [this, mark = mark.get()] {
    mark->isLong = true;
    if (!mark->marks.expired()) changed();
  });
  changed();
  return BusyMark(mark);
}

// False for an empty list too.
bool BusyMarks::isBusy() const { return !std::ranges::all_of(*marks_, &BusyMark::Mark::isCorrection); }

bool BusyMarks::has(BusyReason reason) const {
  return std::ranges::any_of(*marks_, [=](const auto* mark) { return mark->reason == reason; });
}

const BusyMark::Mark* BusyMarks::shown() const {
  if (marks_->empty()) return nullptr;
  const auto correction = std::ranges::find_if(*marks_, &BusyMark::Mark::isCorrection);
  if (correction == marks_->end()) return marks_->back();
  // The edits that one makes meanwhile don't flicker.
  const auto isLong = [](const auto* mark) { return mark->isLong && !mark->isCorrection(); };
  // With a correction, a paste 400 ms old and a newer one of 100 ms, the older paste is shown.
  const auto newest = std::ranges::find_if(marks_->rbegin(), marks_->rend(), isLong);
  return newest != marks_->rend() ? *newest : *correction;
}

void BusyMarks::changed() {
  const BusyMark::Mark* mark = shown();
  if (mark == nullptr) {
    overlay_.reset();
    isOverlayDue_ = false;
    publish_({});
  } else {
    // Started by the first mark and not by later ones; it starts over only after the list was
    // empty.
    if (!overlay_) {
      overlay_ = clock_.startTimer(kNoticeDelay, [this] {
        isOverlayDue_ = true;
        changed();
      });
    }
    publish_({isBusy(), mark->reason, isOverlayDue_});
  }
  progress_.set(mark == nullptr ? std::nullopt : mark->progress);
}
