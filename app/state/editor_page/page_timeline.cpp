/*
 * Serves the timeline from the editing state and sends its edits to the parts of the cubit that
 * carry them out. Each change of the session's state runs through follow(), which signals only
 * when something that is drawn differs from what was kept last. Edits pass through one of two
 * tellRefusal overloads, which show a toast when an edit didn't begin and hand the result on to
 * the caller.
 */
#include "app/state/editor_page/page_timeline.h"

#include "app/state/editing/playback/waveforms.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/text/text_edits.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

void tell(const QString& refusal) { OrvoToast::show(refusal, {.type = OrvoToastType::Warning}); }

// Drops the rest of a separation's answer, so that it fits the tellRefusal overload for operations
// without a reason.
Task<EditResult> resultOnly(Task<SeparationResult> separation) { co_return (co_await separation).result; }

// Wraps a result that is known already, for a method that returns a task without being a coroutine
// itself.
Task<EditResult> finished(EditResult result) { co_return result; }

}  // namespace

PageTimeline::PageTimeline(std::shared_ptr<TranscriptEditCubit> editing,
                           std::shared_ptr<PageSpeakers> speakers)
    : editing_(std::move(editing)),
      speakers_(std::move(speakers)),
      levels_(editing_),
      playhead_(editing_->session().playhead().value().position),
      refetch_(editing_->waveforms().refetch().listen([this](int) { Q_EMIT waveformsOutdated(); })) {
  connect(&editing_->session(), &CubitBase::stateChanged, this, &PageTimeline::follow);
  // A session can be without a waveform service; then there is nothing to listen to.
  if (const auto& waveforms = editing_->session().services().waveforms)
    waveforms_ = waveforms->changes().listen([this] { Q_EMIT waveformCacheChanged(); });
}

std::optional<OrvoEditorHandle> PageTimeline::engine() const {
  // The engine is asked for only while the session is open; callers have to cope with none.
  if (!editing_->session().isOpen()) return std::nullopt;
  return editing_->session().engine(me());
}

Task<> PageTimeline::catchUp() { return editing_->files().catchUpBriefly(); }

PageTimeline::Shown PageTimeline::shown() const {
  const TranscriptEditState& state = editing_->state();
  return {.data = state.dataVersion,
          .links = state.speakerLinksVersion,
          .mix = state.sound.mixVersion,
          .composition = state.history.currentCommitId,
          .isOpen = editing_->session().isOpen(),
          // Who separated noise finds its lane, also when there was none.
          .hasNoise =
              state.sound.background.hasBackgroundNoise || state.sound.background.lastSeparationFoundNoNoise};
}

void PageTimeline::follow() {
  // Coverage is compared apart from the fields of Shown, because it makes only the waveforms stale
  // and not the rest of the data.
  const quint64 coverage = editing_->state().sound.stems.stemCoverageEpoch;
  // More of the separated sound can be drawn.
  if (coverage != std::exchange(stemCoverage_, coverage)) Q_EMIT waveformCacheChanged();
  // Stores the new values and compares them with the old ones in one step. A state change that
  // leaves all the fields of Shown alone ends here.
  if (const Shown now = shown(); now == std::exchange(shown_, now)) return;
  Q_EMIT dataChanged();
}

// Answers from what follow() kept last, so it agrees with the latest dataChanged and not with a
// state that is still to be compared.
bool PageTimeline::hasBackgroundNoise() const { return shown_.hasNoise; }

std::vector<NoiseAdjustment> PageTimeline::noiseAdjustments() const {
  std::vector<NoiseAdjustment> adjustments;
  for (const ApiBackgroundNoiseSection& each : editing_->state().sound.background.backgroundNoiseSections)
    adjustments.push_back({each.id, {Seconds(each.start), Seconds(each.end)}, {each.gainDb}});
  return adjustments;
}

// Edits

// What fails is told by the operation itself, in its own words. What was refused never began.

Task<EditResult> PageTimeline::tellRefusal(Task<EditOutcome> edit) {
  // A failure is passed on without a toast, since the operation has shown its own; a second one
  // here would tell it twice.
  const EditOutcome outcome = co_await edit;
  if (outcome.result == EditResult::Refused || outcome.result == EditResult::NothingToDo)
    tell(outcome.reason);
  co_return outcome.result;
}

/// For an operation that gives no reason: it was refused at once, because of how the editor is now.
Task<EditResult> PageTimeline::tellRefusal(Task<EditResult> edit) const {
  // Read before the wait, because the editor may be in another state once the edit comes back. If
  // nothing stood in the way at that time, the refusal is put down to a change of the edit.
  const auto reason = editing_->session().refusal(EditNeeds::Idle, me());
  const EditResult result = co_await edit;
  if (result == EditResult::Refused) tell(reason.value_or(QStringLiteral("The edit has changed meanwhile.")));
  co_return result;
}

Task<EditResult> PageTimeline::cutTimeRange(TimeRange range) {
  return tellRefusal(editing_->text().cutTimeRange(me(), range));
}

Task<EditResult> PageTimeline::separateMusic(TimeRange range) {
  const TranscriptSnapshot all = transcript();
  const auto first = all.indexAt(range.start);
  // No unit at the start of the range means there are no words to separate the music from, so the
  // engine isn't asked.
  if (!first) return finished(EditResult::NothingToDo);
  // The unit that begins where the range ends isn't in it.
  const Seconds end = std::max(range.start, range.end - Seconds(0.001));
  // With words of 0.4 s, the range 0.4 to 1.2 gives first 1 and an end of 1.199, which lies in
  // word 2; 1.2 itself would have found word 3. An end behind the last word falls back to that
  // word, and the max above keeps a range shorter than a millisecond from ending before its start.
  const quint32 last = all.indexAt(end).value_or(all.size() - 1);
  return tellRefusal(
      resultOnly(editing_->separation().separateMusic(me(), UnitRange::through(*first, last))));
}

Task<EditResult> PageTimeline::moveBackgroundClips(ClipStarts starts) {
  return tellRefusal(editing_->clips().repositionBackgroundClips(me(), std::move(starts)));
}
Task<EditResult> PageTimeline::trimBackgroundClip(QString clipId, TimeRange source, Seconds start) {
  return tellRefusal(editing_->clips().setBackgroundClipTrim(me(), clipId, source, start));
}
Task<EditResult> PageTimeline::duplicateBackgroundClip(QString clipId) {
  return tellRefusal(editing_->clips().duplicateBackgroundClip(me(), clipId));
}
Task<EditResult> PageTimeline::deleteBackgroundClip(QString clipId) {
  return tellRefusal(editing_->clips().removeBackgroundClip(me(), clipId));
}

// Levels

void PageTimeline::previewLevel(LevelTarget target, Decibels level) { levels_.preview(target, level); }

Task<EditResult> PageTimeline::commitLevel(LevelTarget target, Decibels level) {
  // The timeline can be destroyed while the level is being set, so the signal depends on this
  // pointer. It goes out for a refused or failed level too, not just for an applied one.
  const QPointer self(this);
  const EditResult result = co_await tellRefusal(levels_.commit(target, level));
  if (self) Q_EMIT levelChanged(target);
  co_return result;
}
