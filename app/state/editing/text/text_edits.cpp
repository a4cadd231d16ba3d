#include "app/state/editing/text/text_edits.h"

#include <algorithm>
#include <cmath>

#include "app/services/editor/editor_playback_service.h"
#include "bridge/transcript/found_units.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"
#include "ui_kit/views/editor/model/pause_label.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

EditOutcome nothing(const QString& reason) { return {.result = EditResult::NothingToDo, .reason = reason}; }

/// What the user hears of a direct edit that went wrong.
void tellFailure(const EditScope& scope, const EditOutcome& outcome, const QString& done,
                 const QString& notDone) {
  const auto tell = [&](const QString& message) {
    if (!scope.isOfAssistant())
      OrvoToast::show(message, {.type = OrvoToastType::Error, .autoCloseDuration = 3s});
  };
  if (outcome.result == EditResult::Applied && !outcome.isShown) return tell(done);
  if (outcome.result != EditResult::Failed) return;
  const auto refused = failureAs<EngineException>(outcome.failure);
  tell(notDone + (refused ? QStringLiteral(": ") + refused->message : QStringLiteral(". Try again.")));
}

}  // namespace

std::optional<UnitRange> rangeOf(const QList<quint64>& indices) {
  if (indices.isEmpty()) return std::nullopt;
  const auto [first, last] = std::ranges::minmax(indices);
  return UnitRange::through(first, last);
}

InsertionPoint::InsertionPoint(const TranscriptSnapshot& transcript, quint64 index) {
  if (transcript.isEmpty()) return;
  isBehind_ = index == transcript.size();
  anchor_ = UnitRange::at(index - (isBehind_ ? 1 : 0));
}

Task<EditOutcome> TextEdits::edit(EditScope scope, EditPlan plan, EngineCall call) {
  const auto self = alive();
  co_return co_await session_.edit(scope, std::move(plan), [&](EditTurn turn) -> Task<EditResult> {
    co_await call(session_.engine(turn.scope), turn);
    co_return EditResult::Applied;
  });
}

// Direct edits.

Task<EditOutcome> TextEdits::deleteAtIndices(EditScope scope, QList<quint64> indices,
                                             std::optional<quint64> parkAtIndexAfterEdit) {
  const auto self = alive();
  if (indices.isEmpty()) co_return nothing(QStringLiteral("Nothing to delete"));
  std::optional<quint64> parkAt;
  quint32 first = 0;
  const EditOutcome outcome = co_await edit(
      scope,
      {.name = "deleteAtIndices",
       .units = rangeOf(indices),
       .feature = QStringLiteral("editor.delete_range"),
       .resumesOneUnitBefore = true,
       .publish =
           [&](TranscriptEditState& next) {
             if (parkAtIndexAfterEdit && *parkAtIndexAfterEdit < next.transcript.size())
               parkAt = next.transcript[*parkAtIndexAfterEdit].id();
             gap_.reset();
             if (first < next.transcript.size()) gap_ = next.transcript[first].id();
           }},
      [&](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
        first = turn.units.first;
        co_await engine.deleteRangeAndCommit(turn.units.first, turn.units.last(), turn.compositionId);
      });
  tellFailure(scope, outcome, QStringLiteral("Words deleted, but the editor could not refresh."),
              QStringLiteral("Couldn't delete these words"));
  co_await parkAtUnit(scope, parkAt);
  co_return outcome;
}

bool TextEdits::isBehindGap(quint64 stateIndex) const {
  return gap_ && session_.state().transcript.indexOf(*gap_) == stateIndex;
}

Task<EditOutcome> TextEdits::cutTimeRange(EditScope scope, TimeRange range) {
  const auto self = alive();
  if (!(range.start < range.end)) co_return nothing(QStringLiteral("Nothing to cut"));
  const Seconds duration = session_.state().transcript.duration();
  if (range.start >= duration)
    co_return nothing(QStringLiteral("The range is past the end of the recording"));
  const TimeRange inside{std::max(range.start, Seconds(0)), std::min(range.end, duration)};
  const EditOutcome outcome = co_await session_.edit(
      scope, {.name = "cutTimeRange", .time = inside, .feature = QStringLiteral("editor.cut_time_range")},
      [&](EditTurn turn) -> Task<EditResult> {
        const CommittedChange change =
            co_await session_.engine(turn.scope)
                .cutTimeRangeAndCommit(inside.start.count(), inside.end.count(), turn.compositionId);
        co_return change.changed ? EditResult::Applied : EditResult::NothingToDo;
      });
  tellFailure(scope, outcome, QStringLiteral("Audio cut, but the editor could not refresh."),
              QStringLiteral("Couldn't cut this audio"));
  if (outcome.result == EditResult::NothingToDo) co_return nothing(QStringLiteral("Nothing to cut"));
  co_return outcome;
}

Task<EditOutcome> TextEdits::insertSilence(EditScope scope, quint64 stateIndex, Milliseconds duration) {
  return edit(scope,
              {.name = "insertSilence",
               .units = UnitRange::at(stateIndex),
               .feature = QStringLiteral("editor.insert_silence"),
               .failure = QStringLiteral("Couldn't insert silence")},
              [=](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
                co_await engine.insertSilenceAndCommit(turn.units.last(), duration.count(),
                                                       turn.compositionId);
              });
}

Task<EditOutcome> TextEdits::resizeSilence(EditScope scope, quint64 stateIndex, Milliseconds duration) {
  const auto self = alive();
  Seconds length = duration, others{0};
  const EditOutcome outcome = co_await edit(
      scope,
      {.name = "resizeSilence",
       .units = UnitRange::at(stateIndex),
       .feature = QStringLiteral("editor.resize_silence"),
       .failure = QStringLiteral("Couldn't resize silence"),
       .publish = [&](TranscriptEditState& next) { length = next.transcript.duration() - others; }},
      [&](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
        const TranscriptSnapshot& before = session_.state().transcript;
        others = before.duration() - before[turn.units.last()].time().length();
        co_await engine.resizeSilenceAndCommit(turn.units.last(), duration.count(), turn.compositionId);
      });
  // The engine leaves what is heard there.
  if (outcome.result == EditResult::Applied && length - duration > 50ms && !scope.isOfAssistant())
    OrvoToast::show(QStringLiteral("%1 of it stayed. Select and delete that part if you don't want it.")
                        .arg(pauseLabel(std::chrono::round<Milliseconds>(length))),
                    {.title = QStringLiteral("Something is heard in this pause")});
  co_return outcome;
}

// What was there before.

Task<EditResult> TextEdits::restoreUnits(EditScope scope, QList<quint64> words, quint64 stateIndex,
                                         std::optional<UnitRange> replacing) {
  const auto self = alive();
  if (replacing && replacing->isEmpty()) replacing.reset();
  if (words.isEmpty() && !replacing) co_return EditResult::NothingToDo;
  const InsertionPoint place(session_.state().transcript, stateIndex);
  const auto outcome = co_await edit(scope,
                                     {.name = "restoreUnits",
                                      .units = replacing ? replacing : place.anchor(),
                                      .busy = BusyReason::pasting,
                                      .feature = QStringLiteral("restore_words"),
                                      .failure = QStringLiteral("Couldn't bring these words back")},
                                     [&](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
                                       const auto at = quint32(place.indexIn(turn));
                                       const UnitRange replaced = replacing ? turn.units : UnitRange{at, at};
                                       // Without words only what stands there goes, with the pauses that it
                                       // had brought along.
                                       co_await engine.restoreWordsAndCommit(
                                           words, replaced.first, replaced.end, turn.compositionId);
                                     });
  co_return outcome.result;
}

Task<EditResult> TextEdits::resetUnits(EditScope scope, QList<quint64> unitIds, UnitRange range) {
  const auto outcome = co_await edit(
      scope,
      {.name = "resetUnits",
       .units = range,
       .busy = BusyReason::applyingEdits,
       .feature = QStringLiteral("reset_words"),
       .failure = QStringLiteral("Could not reset selection. Apply or discard pending edits and try again.")},
      [&](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
        co_await engine.resetRangeAndCommit(turn.units.first, turn.units.last(), unitIds, turn.compositionId);
      });
  co_return outcome.result;
}

// Speakers and paragraphs.

Task<EditResult> TextEdits::assignSpeakerAtIndices(EditScope scope, QList<quint64> indices,
                                                   QString speakerId) {
  if (indices.isEmpty() || speakerId.isEmpty()) co_return EditResult::NothingToDo;
  const auto outcome =
      co_await edit(scope,
                    {.name = "assignSpeakerAtIndices",
                     .units = rangeOf(indices),
                     .feature = QStringLiteral("assign_speaker"),
                     .publish = [](TranscriptEditState& next) { ++next.speakerLinksVersion; }},
                    [&](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
                      co_await engine.assignSpeakerAndCommit(turn.units.first, turn.units.last(), speakerId,
                                                             turn.compositionId);
                    });
  co_return outcome.result;
}

Task<EditResult> TextEdits::addParagraphBreak(EditScope scope, quint64 stateIndex) {
  return setParagraphStart(scope, stateIndex, true);
}

Task<EditResult> TextEdits::clearParagraphBreak(EditScope scope, quint64 stateIndex) {
  return setParagraphStart(scope, stateIndex, false);
}

Task<EditResult> TextEdits::setParagraphStart(EditScope scope, quint64 stateIndex, bool isStart) {
  const auto outcome = co_await edit(scope,
                                     {.name = isStart ? "addParagraphBreak" : "clearParagraphBreak",
                                      .units = UnitRange::at(stateIndex),
                                      .feature = QStringLiteral("paragraph_break"),
                                      .failure = QStringLiteral("Couldn't change this paragraph")},
                                     [=](const OrvoEditorHandle& engine, const EditTurn& turn) -> Task<> {
                                       co_await engine.setParagraphStartAndCommit(turn.units.first, isStart,
                                                                                  turn.compositionId);
                                     });
  co_return outcome.result;
}

// The playhead.

Task<> TextEdits::goToStateIndex(EditScope scope, quint64 stateIndex, bool startPlayback) {
  const auto self = alive();
  const auto move = moves_.next();
  session_.playbackTaken().emit();
  if (!session_.isOpen() || stateIndex >= session_.state().transcript.size()) co_return;
  try {
    PlaybackPosition place;
    std::optional now = UnitRange::at(stateIndex);
    // Each edit that comes meanwhile may move the word, or take it.
    for (TranscriptSnapshot asked; now && move.isCurrent() && !asked.isSame(session_.state().transcript);) {
      asked = session_.state().transcript;
      place = co_await EditorPlaybackService::goToStateIndex([=, this] { return session_.engine(scope); },
                                                             now->last(), startPlayback);
      session_.engine(scope);  // Throws when the recording was closed meanwhile.
      now = findAgain(asked, session_.state().transcript, *now);
    }
    // Who has asked for another word meanwhile sees only that one. Its highlight ends when the playhead is
    // there.
    const bool isNewest = move.isCurrent();
    if (isNewest && now)
      session_.playhead().set({Seconds(place.positionSeconds), qint64(now->last()), !startPlayback});
    session_.update([=](TranscriptEditState& next) {
      next.history.selectedGroupId.reset();
      if (isNewest) next.playback.optimisticStateIndex.reset();
      next.playback.isPlaying |= startPlayback;
    });
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("goToStateIndex failed"), error);
  }
}

Task<> TextEdits::parkAtUnit(EditScope scope, std::optional<quint64> unitId) {
  const auto self = alive();
  if (!unitId || !session_.isOpen() || scope.isOver()) co_return;
  bool isPlaying = false;
  try {
    const PlayingState playing = co_await session_.engine(scope).getPlaybackState();
    isPlaying = playing.isPlaying && !playing.isPaused;
  } catch (const std::exception&) {  // Then it stands still.
  }
  const auto index = session_.state().transcript.indexOf(*unitId);
  if (index && !isPlaying) co_await goToStateIndex(scope, *index);
}

void TextEdits::setHighlight(quint64 stateIndex) {
  session_.update([=](TranscriptEditState& next) { next.playback.optimisticStateIndex = stateIndex; });
}
