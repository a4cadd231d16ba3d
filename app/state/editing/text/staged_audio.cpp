#include "app/state/editing/text/staged_audio.h"

#include "app/state/editing/attempt.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/text/text_edits.h"
#include "core/reports/logger.h"

/// Shows in the state how far the import is, until `endImport()`.
ImportListener StagedAudio::listener() {
  return {.accepted =
              [this](const QString&) {
                session_.update([](TranscriptEditState& next) { next.text.isImporting = true; });
              },
          .progressed = [this](ImportStage,
                               std::optional<double> fraction) { session_.importProgress().set(fraction); }};
}

Task<> StagedAudio::pickAndStageAudioFile(EditScope scope) {
  const auto self = alive();
  if (session_.refusal(EditNeeds::Alone, scope)) co_return;
  const auto file = co_await EditorImportService::pickAndPrepareAudioFile(editor(scope), listener());
  if (file && !scope.isOver())
    session_.update([&](TranscriptEditState& next) { next.text.pendingImport = file; });
  endImport();
}

Task<EditResult> StagedAudio::pickAndImportBackgroundMusic(EditScope scope) {
  const auto self = alive();
  if (session_.refusal(EditNeeds::Alone, scope)) co_return EditResult::Refused;
  // The edit may go on, by the assistant's hand, until the file is chosen and converted.
  const auto place = [this, playhead = session_.playhead().value().position,
                      asked = session_.state().transcript] {
    return session_.state().transcript.momentNow(playhead, asked);
  };
  const EditResult result = co_await attempt("Adding music failed", [&]() -> Task<EditResult> {
    const auto clip =
        co_await EditorImportService::pickAndImportBackgroundMusic(editor(scope), place, listener());
    if (!clip) co_return EditResult::NothingToDo;
    session_.changed(scope, QStringLiteral("background_music_import"));
    co_await session_.refreshEdited(scope);
    co_return EditResult::Applied;
  });
  endImport();
  co_return result;
}

Task<EditResult> StagedAudio::insertStagedAudioAtPosition(EditScope scope, quint64 stateIndex) {
  const auto self = alive();
  const auto file = session_.state().text.pendingImport;
  if (!file) {
    AppLogger::warning(QStringLiteral("insertStagedAudioAtPosition: nothing waits to be inserted"));
    co_return EditResult::NothingToDo;
  }
  const InsertionPoint place(session_.state().transcript, stateIndex);
  session_.update([](TranscriptEditState& next) { next.text.isImporting = true; });
  const auto outcome = co_await session_.edit(
      scope,
      {.name = "insertStagedAudioAtPosition",
       .units = place.anchor(),
       .feature = QStringLiteral("insert_audio"),
       .failure = QStringLiteral("Couldn't place this audio"),
       .publish = [](TranscriptEditState& next) { next.text.pendingImport.reset(); }},
      [&](EditTurn turn) -> Task<EditResult> {
        co_await transport_.pauseForEdit(turn.scope);
        co_await session_.engine(turn.scope)
            .insertUnitAndCommit(file->unitId, place.indexIn(turn), turn.compositionId);
        co_return EditResult::Applied;
      });
  endImport();
  if (outcome.result == EditResult::Applied) co_await text_.parkAtUnit(scope, file->unitId);
  co_return outcome.result;
}

void StagedAudio::cancelStagedAudio() {
  session_.update([](TranscriptEditState& next) { next.text.pendingImport.reset(); });
}

void StagedAudio::endImport() {
  session_.importProgress().set(std::nullopt);
  session_.update([](TranscriptEditState& next) { next.text.isImporting = false; });
}
