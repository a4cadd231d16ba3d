/*
 * Brings audio files into the recording in two ways. Music is picked and added at the playhead in
 * one go, while other audio is picked, staged in the state, and inserted later at a place that one
 * chooses. Both share the picking, which shows its progress and can be called off. What belongs to
 * a staged file, its scope and its cancel registration, is kept in staged_ until it is inserted or
 * dropped.
 */
#include "app/state/editing/text/staged_audio.h"

#include "app/state/editing/playback/transport.h"
#include "app/state/editing/text/text_edits.h"
#include "core/reports/logger.h"

/// Once a file is chosen the state shows how far it is.
Task<std::optional<ImportedAudioFile>> StagedAudio::pick(Import& import) {
  // A reference, so that what is changed here reaches the caller, who goes on with import.scope.
  EditScope& scope = import.scope;
  const ImportListener listener = {
      .accepted =
          [&](const QString&) {
            session_.update([](TranscriptEditState& next) { next.text.isImporting = true; });
            import.request = std::make_shared<Deeds::Request>(session_.deeds(), scope);
            import.calledOff =
                std::make_shared<Cancellation::Registration>(scope.cancellation.onCancel([this] {
                  endImport();
                  session_.update([](TranscriptEditState& next) { next.text.pendingImport.reset(); });
                }));
          },
      .progressed =
          [&](ImportStage, std::optional<double> fraction) {
            // Progress that is reported after a cancel would bring back the display that
            // endImport() has just cleared.
            if (!scope.cancellation.isCancelled()) session_.importProgress().set(fraction);
          }};
  const OpenEditor wanted = [&] {
    scope.cancellation.throwIfCancelled();
    return session_.engine(scope);
  };
  const auto file = co_await EditorImportService::pickAndPrepareAudioFile(wanted, listener);
  // The cancel callback has already ended the import, so there is nothing left to tidy up.
  if (scope.cancellation.isCancelled()) co_return std::nullopt;
  endImport();
  scope.isLate = true;
  co_return scope.isOver() ? std::nullopt : file;
}

Task<> StagedAudio::pickAndStageAudioFile(EditScope scope) {
  const auto self = alive();
  if (session_.refusal(EditNeeds::Alone, scope)) co_return;
  Import import{scope};
  const auto file = co_await pick(import);
  if (!file) co_return;
  // The copy shares the cancel registration and keeps it alive after this coroutine ends, so a
  // later cancel still clears the staged file.
  staged_ = import;
  session_.update([&](TranscriptEditState& next) { next.text.pendingImport = file; });
  import.request->arrive();
}

Task<EditResult> StagedAudio::pickAndImportBackgroundMusic(EditScope scope) {
  const auto self = alive();
  if (session_.refusal(EditNeeds::Alone, scope)) co_return EditResult::Refused;
  // Playhead and transcript are taken together, before the file is picked: the moment only means
  // something in the transcript it was read from.
  const Seconds playhead = session_.playhead().value().position;
  const TranscriptSnapshot asked = session_.state().transcript;
  Import import{scope};
  const auto file = co_await pick(import);
  if (!file) co_return EditResult::NothingToDo;
  const auto outcome = co_await session_.edit(
      import.scope,
      {.name = "addBackgroundMusic",
       .feature = QStringLiteral("background_music_import"),
       .failure = QStringLiteral("Couldn't add this music")},
      [&](EditTurn turn) -> Task<EditResult> {  // One may have edited on until it was ready.
        const Seconds start = session_.state().transcript.momentNow(playhead, asked);
        co_await session_.engine(turn.scope).addBackgroundMusic(file->unitId, start.count());
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

Task<EditResult> StagedAudio::insertStagedAudioAtPosition(EditScope scope, quint64 stateIndex) {
  const auto self = alive();
  const auto file = session_.state().text.pendingImport;
  if (!file) {
    AppLogger::warning(QStringLiteral("insertStagedAudioAtPosition: nothing waits to be inserted"));
    co_return EditResult::NothingToDo;
  }
  // The scope under which the file was picked goes first. The caller's serves when that one is
  // over.
  if (staged_ && !staged_->scope.isOver()) scope = staged_->scope;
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
  // Anything but success returns before staged_ is dropped, so its scope is still there for
  // another attempt.
  if (outcome.result != EditResult::Applied) co_return outcome.result;
  staged_.reset();
  co_await text_.parkAtUnit(scope, file->unitId);
  co_return EditResult::Applied;
}

void StagedAudio::cancelStagedAudio() {
  staged_.reset();
  session_.update([](TranscriptEditState& next) { next.text.pendingImport.reset(); });
}

// Ends only the display of progress. A staged file stays, as this also runs after an insertion
// that didn't succeed.
void StagedAudio::endImport() {
  session_.importProgress().set(std::nullopt);
  session_.update([](TranscriptEditState& next) { next.text.isImporting = false; });
}
