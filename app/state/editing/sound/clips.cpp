/*
 * Edits the sound of added music, of music separated from the speech, of units that came from
 * files, and of single words. Most methods hand a plan and an engine call to `change` or
 * `changeLevel`; the imports go through `session_.edit` themselves, since they must decide within
 * their turn what to do. An edit may have to wait for others, so places in the transcript are kept
 * with the snapshot they were asked against and looked up again when the turn comes. The live
 * variants go through `playLive` and carry no plan.
 */
#include "app/state/editing/sound/clips.h"

#include "app/services/editor/clip_errors.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/session/history_step.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/transcript/found_units.h"
#include "core/reports/logger.h"
#include "core/values/level_limits.h"

namespace {

// `read` is taken by value, so the lambda and what it captured live in this coroutine until the
// answer is there. `name` is only a pointer and must outlast it, as a literal does.
Task<std::optional<Decibels>> gainOf(std::function<Task<double>()> read, const char* name) {
  try {
    co_return Decibels{co_await read()};
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    // A clip that is gone is an ordinary answer, as is a cancellation: both give no level without
    // a warning. Other errors are logged and give none either.
    if (!isClipNotFoundError(error)) AppLogger::warning(QString::fromLatin1(name) + " failed", error);
  }
  co_return std::nullopt;
}

// They set the level again that is kept: it is heard again.
Task<> keepBackgroundGain(OrvoEditorHandle engine, QString clipId) {
  // Engine and id come by value, because this coroutine may still be waiting when the caller's
  // references are gone. The inner call is awaited first, then its level is written back.
  co_await engine.setBackgroundClipGainDb(clipId, co_await engine.getBackgroundClipGainDb(clipId));
}
Task<> keepGain(OrvoEditorHandle engine, QString clipId) {
  co_await engine.setClipGainDb(clipId, co_await engine.getClipGainDb(clipId));
}

}  // namespace

// Music that was added.

Task<EditResult> Clips::duplicateBackgroundClip(EditScope scope, QString clipId) {
  // The lambda copies the id, since it may run long after this method has returned.
  return change(scope,
                {.name = "duplicateBackgroundClip",
                 .feature = QStringLiteral("background_clip_duplicate"),
                 .failure = QStringLiteral("Couldn't duplicate the music")},
                [=](const OrvoEditorHandle& engine) { return engine.duplicateBackgroundClip(clipId); });
}
Task<EditResult> Clips::removeBackgroundClip(EditScope scope, QString clipId) {
  return change(scope,
                {.name = "removeBackgroundClip",
                 .feature = QStringLiteral("background_clip_remove"),
                 .failure = QStringLiteral("Couldn't remove the music")},
                [=](const OrvoEditorHandle& engine) { return engine.removeBackgroundClip(clipId); });
}
Task<EditResult> Clips::setBackgroundClipTrim(EditScope scope, QString clipId, TimeRange source,
                                              Seconds timelineStart) {
  return change(scope,
                {.name = "setBackgroundClipTrim",
                 .feature = QStringLiteral("background_clip_trim"),
                 .failure = QStringLiteral("Couldn't trim the music")},
                [=](const OrvoEditorHandle& engine) {
                  // Range and place go in one call. To cut 2 s off the front of music at 10 s and
                  // leave the rest where it is heard, the source starts 2 s later and the timeline
                  // start is 12.
                  return engine.setBackgroundClipTrim(clipId, source.start.count(), source.end.count(),
                                                      timelineStart.count());
                });
}
Task<EditResult> Clips::repositionBackgroundClips(EditScope scope, ClipStarts timelineStarts) {
  return change(scope,
                {.name = "repositionBackgroundClips",
                 .feature = QStringLiteral("background_clip_move"),
                 .failure = QStringLiteral("Couldn't move the music")},
                [=, this](const OrvoEditorHandle& engine) -> Task<> {
                  // Stays alive for the whole loop, so all the moves fall within one step. If a
                  // move throws, the loop ends there and the clips after it aren't moved.
                  const HistoryStep step(session_, scope);
                  for (const auto& [clipId, start] : timelineStarts)
                    co_await engine.repositionBackgroundClip(clipId, start.count());
                });
}
Task<EditResult> Clips::setBackgroundClipGainDb(EditScope scope, QString clipId, Decibels gain) {
  // `changeLevel` gets the range check as a value and two calls: one writes the new level, the
  // other sets the kept one again, in place of what a live change left sounding.
  return changeLevel(
      scope, isLevel(gain.value),
      {.name = "setBackgroundClipGainDb",
       .feature = QStringLiteral("background_clip_gain"),
       .failure = QStringLiteral("Couldn't change the level of the music")},
      [=](const OrvoEditorHandle& engine) { return engine.setBackgroundClipGainDb(clipId, gain.value); },
      [=](const OrvoEditorHandle& engine) { return keepBackgroundGain(engine, clipId); });
}
// Returns at once, with no result to wait for. A level that is to last needs
// `setBackgroundClipGainDb`.
void Clips::setBackgroundClipGainDbLive(const EditScope& scope, const QString& clipId, Decibels gain) {
  playLive(scope, [=](const OrvoEditorHandle& engine) {
    return engine.setBackgroundClipGainDbLive(clipId, gain.value);
  });
}
Task<std::optional<Decibels>> Clips::getBackgroundClipGainDb(EditScope scope, QString clipId) {
  // The engine is asked for inside the lambda, so that an error from that is caught in `gainOf` as
  // well.
  return gainOf([=, this] { return session_.engine(scope).getBackgroundClipGainDb(clipId); },
                "getBackgroundClipGainDb");
}

// Music that was separated from the speech.

Task<EditResult> Clips::removeClip(EditScope scope, QString clipId) {
  // The plan names no failure text, so that field keeps its default.
  return change(scope, {.name = "removeClip", .feature = QStringLiteral("clip_remove")},
                [=](const OrvoEditorHandle& engine) { return engine.removeClip(clipId); });
}
Task<EditResult> Clips::setClipGainDb(EditScope scope, QString clipId, Decibels gain) {
  // Separated clips have engine calls of their own, for setting as well as for keeping; an id of
  // added music doesn't belong here.
  return changeLevel(
      scope, isLevel(gain.value),
      {.name = "setClipGainDb",
       .feature = QStringLiteral("clip_gain"),
       .failure = QStringLiteral("Couldn't change the level of this clip")},
      [=](const OrvoEditorHandle& engine) { return engine.setClipGainDb(clipId, gain.value); },
      [=](const OrvoEditorHandle& engine) { return keepGain(engine, clipId); });
}
void Clips::setClipGainDbLive(const EditScope& scope, const QString& clipId, Decibels gain) {
  playLive(scope,
           [=](const OrvoEditorHandle& engine) { return engine.setClipGainDbLive(clipId, gain.value); });
}
Task<std::optional<Decibels>> Clips::getClipGainDb(EditScope scope, QString clipId) {
  return gainOf([=, this] { return session_.engine(scope).getClipGainDb(clipId); }, "getClipGainDb");
}

// Units that came from files.

/// The unit waits to be placed, but is no part of the edit: an undo has taken it out again.
bool Clips::isStaged(quint64 unitId) const {
  // Looks at the state as it is now. The answer can change across a `co_await`, so ask again after
  // one.
  const auto& staged = session_.state().text.pendingImport;
  return staged && staged->unitId == unitId;
}

Task<EditResult> Clips::moveImport(EditScope scope, quint64 unitId, quint64 stateIndex) {
  // Held until the coroutine ends, because members are used after it has been suspended.
  const auto self = alive();
  const TranscriptSnapshot transcript = session_.state().transcript;
  // The size itself is a valid place, behind the last unit: with 10 units, 10 is accepted and 11
  // refused.
  if (stateIndex > transcript.size()) co_return EditResult::Refused;
  // Ties the place to the transcript the caller saw. The bare index could point elsewhere once
  // earlier edits are through.
  const InsertionPoint place(transcript, stateIndex);
  const auto outcome =
      co_await session_.edit(scope,
                             {.name = "moveImport",
                              .units = place.anchor(),
                              .feature = QStringLiteral("move_audio"),
                              .failure = QStringLiteral("Couldn't move this audio"),
                              .publish = [=](TranscriptEditState& next) { forgetStaged(next, unitId); }},
                             [&](EditTurn turn) -> Task<EditResult> {
                               co_await transport_.pauseForEdit(turn.scope);
                               // Worked out after the pause, which may suspend. From here to the
                               // choice of the engine call nothing waits, so the index and the
                               // look for the unit refer to the same transcript.
                               const quint64 index = place.indexIn(turn);
                               const OrvoEditorHandle& engine = session_.engine(turn.scope);
                               // A unit in the transcript is moved, one that is only staged is
                               // inserted. If it is neither by now, there is nothing to place.
                               if (session_.state().transcript.indexOf(unitId))
                                 co_await engine.moveUnitAndCommit(unitId, index, turn.compositionId);
                               else if (isStaged(unitId))
                                 co_await engine.insertUnitAndCommit(unitId, index, turn.compositionId);
                               else
                                 co_return EditResult::NothingToDo;
                               co_return EditResult::Applied;
                             });
  co_return outcome.result;
}

Task<EditResult> Clips::removeImport(EditScope scope, quint64 unitId) {
  const auto self = alive();
  // Done before the edit and outside it, so the staged unit is forgotten even if the edit then
  // doesn't come about.
  if (isStaged(unitId)) session_.update([=](TranscriptEditState& next) { forgetStaged(next, unitId); });
  const auto outcome = co_await session_.edit(
      scope,
      {.name = "removeImport",
       .feature = QStringLiteral("remove_audio"),
       .failure = QStringLiteral("Couldn't delete this audio")},
      [&](EditTurn turn) -> Task<EditResult> {
        co_await transport_.pauseForEdit(turn.scope);
        // Also the way out for a unit that was only staged: it is forgotten by now, but the result
        // says that there was nothing to do.
        if (!session_.state().transcript.indexOf(unitId)) co_return EditResult::NothingToDo;
        co_await session_.engine(turn.scope).removeUnitAndCommit(unitId, turn.compositionId);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

// Compares the id, so another import that has been staged meanwhile stays. Calling it twice does
// no harm.
void Clips::forgetStaged(TranscriptEditState& next, quint64 unitId) {
  if (next.text.pendingImport && next.text.pendingImport->unitId == unitId) next.text.pendingImport.reset();
}

/// The level of words is an edit of them: in its turn it finds them again.
template <class Call>
Task<EditResult> Clips::changeWords(EditScope scope, bool isPossible, UnitRange units, EditPlan plan,
                                    Call call) {
  // Taken as soon as the method is called, as it is no coroutine itself. The indices in `units`
  // mean something only together with this snapshot.
  const TranscriptSnapshot asked = session_.state().transcript;
  // An empty range isn't possible, nor one that reaches past the end: with 10 words, `units.end`
  // may be 10 but not 11.
  return changeLevel(
      scope, isPossible && !units.isEmpty() && units.end <= asked.size(), std::move(plan),
      [=, this](const OrvoEditorHandle& engine) {
        // Runs in the turn of the edit, when earlier edits may have moved the words. If they can't
        // be found, the exception ends it before the engine hears of a level.
        const auto now = findAgain(asked, session_.state().transcript, units);
        if (!now) throw std::runtime_error("These words have changed meanwhile");
        return call(engine, *now);
      },
      [=](const OrvoEditorHandle& engine) { return engine.clearUnitGainPreview(units.first); });
}

Task<EditResult> Clips::setChannelGainsForStateIndices(EditScope scope, QString channel, UnitRange units,
                                                       int gainDb) {
  // Words have an upper limit of their own, `kHighestWordLevel`, unlike the clips above.
  return changeWords(scope, isLevel(gainDb, kHighestWordLevel), units,
                     {.name = "setChannelGainsForStateIndices", .feature = QStringLiteral("channel_gain")},
                     [=](const OrvoEditorHandle& engine, UnitRange now) {
                       // The engine gets the first and the last word, not the end of the range:
                       // for words 3, 4 and 5 it is 3 and 5.
                       return engine.setUnitChannelGain(now.first, now.last(), channel, gainDb);
                     });
}

Task<std::optional<ChannelConfigInfo>> Clips::getChannelGainsForStateIndex(EditScope scope,
                                                                           quint64 stateIndex) {
  const auto self = alive();
  try {
    co_return co_await session_.engine(scope).getUnitChannelConfig(stateIndex);
  } catch (const std::exception& error) {
    // The caller gets no configuration and can't tell why; the reason stands only in the log.
    AppLogger::warning(QStringLiteral("getChannelGainsForStateIndex failed"), error);
  }
  co_return std::nullopt;
}

// Single words.

Task<EditResult> Clips::setUnitGainDb(EditScope scope, quint64 stateIndex, Decibels gain) {
  // A single word goes as a range of one, so it is checked and found again like several. If the
  // word before it was cut meanwhile, word 7 is set as word 6.
  return changeWords(scope, isLevel(gain.value, kHighestWordLevel), UnitRange::at(stateIndex),
                     {.name = "setUnitGainDb", .feature = QStringLiteral("word_gain")},
                     [=](const OrvoEditorHandle& engine, UnitRange now) {
                       return engine.setUnitGainDb(now.last(), float(gain.value));
                     });
}
void Clips::previewUnitGainLive(const EditScope& scope, quint64 stateIndex, Decibels gain) {
  // The index goes to the engine as it is, without being looked up again, so it must fit the
  // present transcript.
  playLive(scope, [=](const OrvoEditorHandle& engine) {
    return engine.setUnitGainDbLive(stateIndex, float(gain.value));
  });
}
Task<> Clips::endUnitGainPreview(EditScope scope, quint64 stateIndex) {
  const auto self = alive();
  // Once the scope is over, the engine is no longer asked and the preview isn't cleared from here.
  if (!scope.isOver()) co_await session_.engine(scope).clearUnitGainPreview(stateIndex);
}
