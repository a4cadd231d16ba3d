/*
 * Leads the user through two tours of coach marks and remembers the progress in the preferences.
 * After load() has made the state Ready, the views report which anchors are on screen, and the
 * first unseen step among them becomes active. advance() marks it as seen, ends its tour when
 * nothing is outstanding, and chooses the next from the same anchors. Seen steps and dismissed
 * tours are stored; the active step is not.
 */
#include "app/state/onboarding/onboarding_cubit.h"

#include <algorithm>

#include "core/reports/logger.h"

namespace {

const QString seenKey = QStringLiteral("onboarding_seen_steps");
const QString podcastKey = QStringLiteral("onboarding_dismissed");
const QString multitrackKey = QStringLiteral("onboarding_multitrack_dismissed");

// An optional step that is off screen doesn't hold up the end of its tour. With nothing seen, the
// multitrack tour counts 5 while "multitrack.stretch" is hidden and 6 while it is visible.
int countPending(OnboardingTour tour, const QSet<QString>& seen, const QSet<QString>& visible) {
  return int(std::ranges::count_if(OnboardingCubit::steps(), [&](const OnboardingStepDef& step) {
    return step.tour == tour && !seen.contains(step.id) && (!step.optional || visible.contains(step.id));
  }));
}

}  // namespace

const std::vector<OnboardingStepDef>& OnboardingCubit::steps() {
  using enum CoachMarkDirection;
  constexpr auto podcast = OnboardingTour::Podcast, multitrack = OnboardingTour::Multitrack;
  // The position here, not the number, decides which of several visible steps shows first. The ids
  // are what the preferences store as seen, so a renamed step would show again.
  static const std::vector<OnboardingStepDef> all = {
      {"home.upload", 10, "plus", Right, podcast},
      {"home.search", 30, "search", Below, podcast},
      {"home.podcasts", 40, "audio_wave", Right, podcast},
      {"home.people", 50, "users_group", Right, podcast},
      {"home.folders", 60, "folder", Right, podcast},
      {"home.editPodcast", 70, "edit", Below, podcast},
      {"podcast.compositions", 72, "media_playlist", Below, podcast},
      {"podcast.hostGuest", 75, "microphone", Above, podcast},
      {"editor.transcript", 80, "text_edit", Right, podcast},
      {"editor.topicRail", 90, "bookmark", Right, podcast},
      {"editor.topics", 95, "chevron_double_right", Above, podcast},
      {"editor.composition", 100, "copy", Below, podcast},
      {"editor.tab.export", 110, "share", Below, podcast},
      {"editor.help", 120, "help", Below, podcast},
      {"multitrack.track", 200, "equalizer", Right, multitrack},
      {"multitrack.volume", 210, "audio_wave", Below, multitrack},
      {"multitrack.stretch", 215, "volume_leveling", Below, multitrack, true},
      {"multitrack.tab.align", 220, "chart_bar", Left, multitrack},
      {"multitrack.tab.project", 230, "settings_tools", Left, multitrack},
      {"multitrack.publish", 240, "audio_wave", Below, multitrack},
  };
  return all;
}

const OnboardingStepDef* OnboardingCubit::stepFor(const QString& id) {
  // The pointer leads into the static list, so it stays valid after the call.
  const auto found = std::ranges::find(steps(), id, &OnboardingStepDef::id);
  return found == steps().end() ? nullptr : &*found;
}

void OnboardingCubit::load() {
  // Only the first call reads the preferences; a later one would overwrite progress made since.
  if (state().status != OnboardingStatus::Initial) return;
  update([](OnboardingState& state) { state.status = OnboardingStatus::Loading; });
  OnboardingState loaded = state();
  loaded.status = OnboardingStatus::Ready;
  try {
    const QStringList seen = preferences_.texts(seenKey).value_or(QStringList());
    QSet<OnboardingTour> dismissed;
    if (preferences_.truth(podcastKey).value_or(false)) dismissed.insert(OnboardingTour::Podcast);
    if (preferences_.truth(multitrackKey).value_or(false)) dismissed.insert(OnboardingTour::Multitrack);
    // Assigned only after all three reads, so if one throws, no half of the progress is taken
    // over.
    loaded.seenStepIds = {seen.begin(), seen.end()};
    loaded.dismissedTours = dismissed;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to load onboarding progress"), error);
  }
  // Published after a failure too: the state becomes Ready with nothing seen, instead of staying
  // in Loading, where no tour is active.
  publish(std::move(loaded));
}

bool OnboardingCubit::hasPendingStep(const Ids& ids) const {
  return std::ranges::any_of(ids, [this](const QString& id) {
    const OnboardingStepDef* step = stepFor(id);
    return step && !state().isDismissed(step->tour) && !state().seenStepIds.contains(id);
  });
}

void OnboardingCubit::reportVisibleSteps(const Ids& visible) {
  std::optional<QString> active;
  if (state().isTourActive()) {
    // A step that is still on screen stays, even if an earlier unseen one has appeared, so the
    // mark doesn't jump.
    if (state().activeStepId && visible.contains(*state().activeStepId)) return;
    const auto next = std::ranges::find_if(steps(), [&](const OnboardingStepDef& step) {
      return !state().isDismissed(step.tour) && !state().seenStepIds.contains(step.id) &&
             visible.contains(step.id);
    });
    if (next != steps().end()) active = next->id;
  }
  update([&active](OnboardingState& state) { state.activeStepId = active; });
}

int OnboardingCubit::remainingIn(OnboardingTour tour, const Ids& visible) const {
  return countPending(tour, state().seenStepIds, visible);
}

OnboardingTour OnboardingCubit::activeTour() const {
  // While no step is active, the tour is taken to be Podcast.
  const OnboardingStepDef* step = stepFor(activeStepId());
  return step ? step->tour : OnboardingTour::Podcast;
}

void OnboardingCubit::advance(const Ids& visible) {
  if (!state().activeStepId) return;
  // Must be read before the update, which clears the active step it is derived from.
  const OnboardingTour tour = activeTour();
  update([&](OnboardingState& state) {
    state.seenStepIds.insert(*state.activeStepId);
    // The step just inserted already counts as seen. If it was the last one outstanding, the count
    // is 0 and the tour ends, even with a hidden optional step unseen.
    if (countPending(tour, state.seenStepIds, visible) == 0) state.dismissedTours.insert(tour);
    state.activeStepId.reset();
  });
  // Works only after the reset above: with the old step still active and visible, it would return
  // at once.
  reportVisibleSteps(visible);
  persist();
}

void OnboardingCubit::skipTour() {
  const OnboardingTour tour = activeTour();
  if (state().isDismissed(tour)) return;
  update([tour](OnboardingState& state) {
    state.dismissedTours.insert(tour);
    state.activeStepId.reset();
  });
  persist();
}

void OnboardingCubit::restart() {
  // Ready at once, since Initial would keep the tours inactive until another load(). No step shows
  // until anchors are reported again.
  publish({.status = OnboardingStatus::Ready});
  persist();
}

void OnboardingCubit::persist() {
  preferences_.setTexts(seenKey, QStringList(state().seenStepIds.begin(), state().seenStepIds.end()));
  preferences_.setTruth(podcastKey, state().isDismissed(OnboardingTour::Podcast));
  preferences_.setTruth(multitrackKey, state().isDismissed(OnboardingTour::Multitrack));
}
