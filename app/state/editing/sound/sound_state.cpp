/*
 * Works out the visible breaths and the counts from the breath list at each call, so nothing has
 * to be kept in step with it.
 */
#include "app/state/editing/sound/sound_state.h"

#include <algorithm>

namespace {

// The test may be a pointer to a member as well as a lambda, since std::ranges::count_if invokes
// either.
template <class Is>
int countOf(const QList<BreathOccurrence>& breaths, Is is) {
  return int(std::ranges::count_if(breaths, is));
}

}  // namespace

QList<BreathOccurrence> BreathState::visibleBreaths() const {
  QList<BreathOccurrence> visible;
  std::ranges::copy_if(breaths, std::back_inserter(visible), &BreathOccurrence::isLikely);
  return visible;
}
int BreathState::likelyBreathCount() const { return countOf(breaths, &BreathOccurrence::isLikely); }
int BreathState::reviewBreathCount() const { return countOf(breaths, &BreathOccurrence::needsReview); }
int BreathState::treatedBreathCount() const {
  return countOf(breaths, [](const BreathOccurrence& breath) {
    return breath.treatment == u"reduce" || breath.treatment == u"remove";
  });
}
