#include "app/state/editor_page/page_pending_edits.h"

#include <QPointer>

#include "app/state/editing/history/pending_edits.h"
#include "core/waiting/finish.h"

PagePendingEdits::PagePendingEdits(std::shared_ptr<TranscriptEditCubit> editing)
    : editing_(std::move(editing)) {
  connect(&editing_->session(), &CubitBase::stateChanged, this, &PagePendingEdits::follow);
  follow();
}

void PagePendingEdits::follow() {
  const TranscriptEditState& state = editing_->state();
  const bool differs =
      state.dataVersion != std::exchange(dataVersion_, state.dataVersion) ||
      state.history.selectedGroupId != std::exchange(selected_, state.history.selectedGroupId);
  if (differs) launch(read(), "reading the proposed edits");
}

Task<> PagePendingEdits::read() {
  const QPointer self(this);
  const auto newest = reads_.next();
  if (!editing_->state().history.hasPendingEdits) {
    show(0, 0);
    co_return;
  }
  const QList<GroupInfo> groups = co_await editing_->pendingEdits().getPendingGroups(editing_->scope());
  if (!self || !newest.isCurrent()) co_return;
  const int total = int(groups.size());
  int index = std::clamp(index_, 0, std::max(0, total - 1));
  for (int i = 0; i < total; ++i)
    if (groups[i].groupId == selected_) index = i;
  show(total, index);
}

void PagePendingEdits::show(int total, int index) {
  if (total == total_ && index == index_) return;
  total_ = total;
  index_ = index;
  Q_EMIT changed();
}

void PagePendingEdits::step(int by) {
  if (total_ < 2) return;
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
