#include "app/state/editing/session/edit_queue.h"

void EditQueue::requireWanted(const EditScope& scope, bool isSwitched) {
  scope.cancellation.throwIfCancelled();
  if (scope.isOver()) throw Cancelled(QStringLiteral("The recording was closed"));
  if (isSwitched) throw Cancelled(QStringLiteral("Another composition was chosen"));
}

void EditQueue::compositionChanged(const EditScope& scope) {
  ++*changes_;
  if (scope.compositions) ++scope.compositions->seen_;
}

std::shared_ptr<CompositionContext> EditQueue::captureContext() const {
  return std::shared_ptr<CompositionContext>(new CompositionContext(changes_));
}

Task<> EditQueue::finished() {
  return mutex_.run([]() -> Task<> { co_return; });
}
