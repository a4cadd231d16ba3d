/*
 * Keeps the stack of pages laid over the detail pane, comparing and closing them by the id of the
 * record they show.
 */
#include "app/state/navigation/detail_pane_cubit.h"

#include <algorithm>

namespace {

const QString& idOf(const DetailOverride& page) {
  return std::visit([](const auto& record) -> const QString& { return record.id; }, page);
}

}  // namespace

bool DetailPaneStack::operator==(const DetailPaneStack& other) const {
  // Order, kind and id count; a record whose other fields changed is still the same page.
  return std::ranges::equal(overrides, other.overrides, [](const auto& a, const auto& b) {
    return a.index() == b.index() && idOf(a) == idOf(b);
  });
}

void DetailPaneCubit::pop() {
  // pop_back on an empty container is undefined.
  if (!isNotEmpty()) return;
  update([](DetailPaneStack& stack) { stack.overrides.pop_back(); });
}

void DetailPaneCubit::closePagesOf(const QStringList& ids) {
  update([&ids](DetailPaneStack& stack) {
    std::erase_if(stack.overrides, [&ids](const DetailOverride& page) { return ids.contains(idOf(page)); });
  });
}
