/*
 * Lists the speakers of the transcript and hands their names to the engine. The names are kept, so
 * that each load sends them again, and version counters in the state tell views to read anew.
 */
#include "app/state/editing/text/speakers.h"

#include "app/state/editing/attempt.h"

Speakers::Speakers(EditSession& session)
    : EditController(session), loaded_(session.loaded().listen([this](const EditScope& scope) {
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
  // Kept before the check for an open session: names given too early are then sent by the listener
  // when a recording loads.
  names_ = names;
  if (!session_.isOpen()) co_return;
  Json json = Json::object();
  for (const auto& [id, name] : names.asKeyValueRange()) json[id.toStdString()] = name;
  co_await attempt("Failed to sync speaker display names", [&]() -> Task<EditResult> {
    const quint32 changed = co_await session_.engine(scope).updateSpeakerDisplayNames(toJsonText(json));
    session_.engine(scope);
    // Without a change the versions stay, which spares views a needless refresh.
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
