#include "app/state/editing/text/speakers.h"

#include "app/state/editing/attempt.h"

Speakers::Speakers(EditSession& session)
    : EditController(session), loaded_(session.loaded().listen([this](const EditScope& scope) {
        namings_.clear();
        takenBack_.clear();
        if (names_) launch(syncSpeakerDisplayNames(scope, *names_), "Speakers");
      })) {}

QStringList Speakers::transcriptSpeakerIds() const {
  QStringList ids;
  for (const auto& run : session_.state().transcript.speakerRuns())
    if (!run.speakerId.isEmpty() && !ids.contains(run.speakerId)) ids << run.speakerId;
  return ids;
}

Task<> Speakers::syncSpeakerDisplayNames(EditScope scope, Names names) {
  const auto self = alive();
  names_ = names;
  if (!session_.isOpen()) co_return;
  Json json = Json::object();
  for (const auto& [id, name] : names.asKeyValueRange()) json[id.toStdString()] = name;
  co_await attempt("Failed to sync speaker display names", [&]() -> Task<EditResult> {
    const quint32 changed = co_await session_.engine(scope).updateSpeakerDisplayNames(toJsonText(json));
    session_.engine(scope);
    if (changed == 0) co_return EditResult::NothingToDo;
    session_.update([](TranscriptEditState& next) {
      ++next.dataVersion;
      ++next.speakerLinksVersion;
    });
    co_return EditResult::Applied;
  });
}

void Speakers::notifySpeakerLinksChanged() {
  session_.update([](TranscriptEditState& next) { ++next.speakerLinksVersion; });
}

void Speakers::named(std::function<Task<>()> swap) {
  namings_.push_back({session_.state().history.newestStep(), std::move(swap)});
  takenBack_.clear();
  session_.endRedo();
  Q_EMIT session_.historyChanged();
}

Task<bool> Speakers::takeNameBack(qint64 newestStep) {
  if (namings_.empty() || namings_.back().after < newestStep) co_return false;
  namings_.back().redoSteps = session_.state().history.redoList.size();
  co_await move(namings_, takenBack_);
  co_return true;
}

bool Speakers::canNameAgain() const {
  const HistoryState& history = session_.state().history;
  return !takenBack_.empty() && takenBack_.back().after == history.newestStep() &&
         takenBack_.back().redoSteps == history.redoList.size();
}

Task<bool> Speakers::nameAgain() {
  if (!canNameAgain()) co_return false;
  co_await move(takenBack_, namings_);
  co_return true;
}

Task<> Speakers::move(std::vector<Naming>& from, std::vector<Naming>& to) {
  const auto self = alive();
  to.push_back(std::move(from.back()));
  from.pop_back();
  Q_EMIT session_.historyChanged();
  const auto swap = to.back().swap;
  co_await swap();
}
