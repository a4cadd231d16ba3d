/*
 * Numbers what was done with the rising count of now(), so that steps of the engine and other
 * changes can be undone in one common order. read() takes over the engine's lists and remembers
 * which steps changed; file() then gives those the number of the edit they came from, so it has to
 * follow before the next read(). Other changes enter by add() or a Request. last() and next()
 * choose what to undo or redo, and change() carries it out for what is no step.
 */
#include "app/state/editing/history/deeds.h"

#include <ranges>

Deeds::Request::Request(Deeds& deeds, EditScope& scope, Milliseconds unknown)
    : deeds_(deeds),
      asked_(deeds.now()),
      outer_(scope.cancellation.onCancel([all = CancellationSource(*this)]() mutable { all.cancel(); })) {
  // `outer_` is already registered with the caller's former token, so replacing that one here
  // still lets it cancel this request.
  scope.cancellation = token();
  scope.asked = asked_;
  const auto callOff = [all = CancellationSource(*this)]() mutable -> Task<> {
    all.cancel();
    co_return;
  };
  deeds.requests_ << this;
  deeds.add({.asked = asked_, .change = callOff, .isOnItsWay = true, .knownFrom = unknown.count()});
}

Deeds::Request::~Request() {
  deeds_.requests_.removeOne(this);
  deeds_.forget(asked_);
  // Wakes those who wait in finished() also when arrive() was never called.
  ended_.set();
}

bool Deeds::isAnyOnItsWay() const {
  return std::ranges::any_of(requests_, [](const Request* each) { return !each->token().isCancelled(); });
}

Task<> Deeds::finished() const {
  // The ends are copied first, because a request may be destroyed during an await. Requests that
  // are added meanwhile aren't waited for.
  std::vector<SharedResult<>> ends;
  for (const Request* each : requests_) ends.push_back(each->ended_);
  for (const SharedResult<>& end : ends) co_await end;
}

void Deeds::callOff() {
  std::vector<CancellationSource> sources;  // Some end at once.
  for (const Request* each : requests_) sources.push_back(*each);
  for (CancellationSource& each : sources) each.cancel();
}

void Deeds::add(Deed deed) {
  deed.composition = composition_;
  // Comes in as a delay and becomes a time: 500 at clock 2000 is known from 2500 on.
  deed.knownFrom += clock_.elapsed();
  // Negative keys keep these apart from steps: what was asked for as 7 lies at -7, step 7 at 7.
  deeds_[-deed.asked] = std::move(deed);
  changed_();
}

/// Unless it was called off: what was taken back before it was asked for stays so.
void Deeds::forget(qint64 asked) {
  if (deeds_.removeIf([=](auto deed) { return deed.key() == -asked && deed->change; }) > 0) changed_();
}

template <class Has>
bool Deeds::any(Has has) const {
  return std::ranges::any_of(deeds_,
                             [&](const Deed& deed) { return deed.composition == composition_ && has(deed); });
}

std::optional<Deeds::Deed> Deeds::last(quint64 seenVersion, qint64 time) const {
  const Deed* last = nullptr;
  for (const Deed& deed : deeds_) {
    // Steps the user asked for have version 0 from file(), so they pass with every `seenVersion`.
    const bool isKnown = deed.step ? deed.version <= seenVersion : deed.change && deed.knownFrom <= time;
    if (isKnown && deed.composition == composition_ && deed.takenBack == 0 &&
        (!last || std::pair(deed.asked, deed.step) > std::pair(last->asked, last->step)))
      last = &deed;
  }
  return last ? std::optional(*last) : std::nullopt;
}

std::optional<Deeds::Deed> Deeds::next() const {
  const Deed* next = nullptr;
  for (const Deed& deed : deeds_)
    if (deed.composition == composition_ && deed.takenBack > (next ? next->takenBack : 0)) next = &deed;
  // If one deed was taken back at 3 and another at 4, the latter is next. A deed asked for at 5
  // that still holds bars the redo.
  const auto isNewer = [&](const Deed& deed) { return deed.takenBack == 0 && deed.asked > next->takenBack; };
  return next && !any(isNewer) ? std::optional(*next) : std::nullopt;
}

Task<> Deeds::change(Deed deed, qint64 asked) {
  const auto kept = deeds_.find(-deed.asked);
  if (kept == deeds_.end() || !kept->change) co_return;
  const auto change = kept->change;
  // What is on its way loses its change but keeps its entry, whose number still bars the redo of
  // what was taken back earlier. Other changes flip between held and taken back.
  if (kept->isOnItsWay)
    kept->change = nullptr;
  else
    kept->takenBack = kept->takenBack == 0 ? asked : 0;
  changed_();
  co_await change();
}

std::optional<qint64> Deeds::continuedBy(qint64 asked) const {
  std::optional<qint64> step;
  for (const Deed& deed : deeds_) {
    if (deed.composition != composition_) continue;
    if (deed.asked == asked && deed.step != 0 && deed.takenBack == 0) return deed.step;
    if (deed.takenBack > asked) step = 0;
  }
  return step;
}

bool Deeds::isLatest(qint64 asked) const {
  return !any([=](const Deed& deed) { return std::max(deed.asked, deed.takenBack) > asked; });
}

void Deeds::read(quint64 composition, const HistoryLists& steps, quint64 version) {
  constexpr quint64 kGone = std::numeric_limits<quint64>::max();
  // Marks all known steps of this composition as gone; keep() takes the mark off those still
  // listed, and the rest are removed at the end.
  for (Deed& deed : deeds_)
    if (deed.step != 0 && deed.composition == composition) deed.composition = kGone;
  composition_ = composition;
  changedSteps_.clear();
  const auto keep = [&](const EditorHistoryEntry& entry) -> Deed& {
    Deed& deed = deeds_[entry.entryId];
    if (deed.step == 0) {
      deed = {.asked = now(), .step = entry.entryId, .version = version};
      changedSteps_ << deed.step;
    }
    deed.composition = composition;
    return deed;
  };
  // Walked from the back, so that the first entry of a list gets the highest number and is chosen
  // first.
  for (const EditorHistoryEntry& step : steps.undoEntries | std::views::reverse) keep(step).takenBack = 0;
  for (const EditorHistoryEntry& step : steps.redoEntries | std::views::reverse)
    if (Deed& deed = keep(step); deed.takenBack == 0) {
      deed.takenBack = now();
      changedSteps_ << deed.step;
    }
  deeds_.removeIf([=](auto deed) { return deed->composition == kGone; });
}

void Deeds::file(const EditScope& scope, qint64 asked) {
  // Emptied as it is read, so that a step is filed once. Steps of one edit get the same number.
  for (const qint64 step : std::exchange(changedSteps_, {})) {
    Deed& deed = deeds_[step];
    (deed.takenBack == 0 ? deed.asked : deed.takenBack) = asked;
    if (!scope.isOfAssistant()) deed.version = 0;
  }
}

void Deeds::moveOn(quint64 from, quint64 to) {
  for (Deed& deed : deeds_)
    if (deed.composition == from) deed.composition = to;
}
