/*
 * Keeps the number of proposed edits and the place among them for the bar, and carries out its
 * steps, accepting and discarding. State changes and newly seen words lead to follow(), which
 * finds the place; step() sets it directly and then has the editor go there. Both end in show(),
 * which signals a real change.
 */
#include "app/state/editor_page/page_pending_edits.h"

#include "app/state/editing/history/pending_edits.h"
#include "core/waiting/finish.h"

PagePendingEdits::PagePendingEdits(std::shared_ptr<TranscriptEditCubit> editing)
    : editing_(std::move(editing)),
      shownWords_(editing_->pendingEdits().olderWords().listen([this](const auto&) { follow(); })) {
  connect(&editing_->session(), &CubitBase::stateChanged, this, &PagePendingEdits::follow);
  follow();
}

void PagePendingEdits::follow() {
  const TranscriptEditState& state = editing_->state();
  const auto selected = state.history.selectedGroupId;
  const Shown now{state.dataVersion, editing_->pendingEdits().seenWords().version(), selected};
  // The state changes often, and listing the groups is needed only when the data, the seen words
  // or the selection differ from last time.
  if (now == std::exchange(followed_, now)) return;
  const QList<quint64> groups = editing_->pendingEdits().groupIds();
  const int total = int(groups.size());
  const int place = selected ? int(groups.indexOf(*selected)) : -1;
  // Without a selected group in the list the place is kept, but within range: at index 4 with 3
  // groups left it becomes 2. With none left, max() keeps the upper bound at 0, as clamp() needs.
  show(total, place >= 0 ? place : std::clamp(index_, 0, std::max(0, total - 1)));
}

void PagePendingEdits::show(int total, int index) {
  if (total == total_ && index == index_) return;
  isAwaited_ = editing_->state().isAwaited;
  total_ = total;
  index_ = index;
  Q_EMIT changed();
}

void PagePendingEdits::step(int by) {
  if (total_ < 2) return;
  // total_ is added because % keeps the sign in C++: from index 0 of 3, a step of -1 gives (0 - 1
  // + 3) % 3 = 2. This holds for steps back of up to total_.
  show(total_, (index_ + by + total_) % total_);
  launch(editing_->pendingEdits().navigateToGroupAtIndex(editing_->scope(), index_, true),
         "going to a proposed edit");
}
void PagePendingEdits::acceptAll() {
  launch(finish(editing_->pendingEdits().acceptPendingEdits(editing_->scope())), "accepting edits");
}
void PagePendingEdits::discardAll() {
  launch(finish(editing_->pendingEdits().rejectPendingEdits(editing_->scope())), "discarding edits");
}
