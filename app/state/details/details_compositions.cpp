/*
 * Mirrors the compositions of the current editing state for the recording's page and carries out
 * what the user does with them. `setEditing()` connects to a session, and each change of it runs
 * `follow()`, which rebuilds the list, compares it with what was shown and emits only the signals
 * that are due. When a new editing state is still empty, the old list stays visible and is marked
 * outdated. Actions go through `with()`, which then holds them back until `follow()` sees the
 * loading end.
 */
#include "app/state/details/details_compositions.h"

#include "app/l10n/app_localizations.h"
#include "app/services/editor/composition_namer.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/project/file_sync.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/finish.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

// `editing` must not be null. The old session is disconnected first, or its changes would go on
// calling `follow()`. The last call fills the list without waiting for a change.
void DetailsCompositions::setEditing(std::shared_ptr<TranscriptEditCubit> editing) {
  if (editing_) editing_->session().disconnect(this);
  editing_ = std::move(editing);
  connect(&editing_->session(), &CubitBase::stateChanged, this, &DetailsCompositions::follow);
  playhead_ = editing_->session().playhead().listen([this](const Playhead& playhead) {
    const int seconds = int(playhead.position.count());
    // The playhead may move many times a second; going from 3.2 to 3.9 emits nothing, reaching 4.0
    // does.
    if (seconds != std::exchange(playedSeconds_, seconds)) Q_EMIT playedSecondsChanged();
  });
  follow();
}

void DetailsCompositions::follow() {
  const TranscriptEditState& state = editing_->state();
  QList<DetailsComposition> list;
  // Prepending reverses the history's order.
  for (const CompositionInfo& each : state.history.compositions)
    list.prepend({.id = QString::number(each.commitId),
                  .name = each.displayName(),
                  .durationSeconds = each.durationSeconds,
                  .isOriginal = each.isRaw,
                  .createdAt = each.createdAt.value_or(QDateTime())});
  // Without a current commit there is nothing to act on yet, so that counts as loading too.
  const bool loads = state.project.isLoading || !state.history.currentCommitId;
  isOutdated_ = loads && list.isEmpty() && !list_.isEmpty();
  if (isOutdated_) list = list_;  // They stay in sight while an edit of another computer arrives.
  const QString playing = state.playback.isPlaying && state.history.currentCommitId
                              ? QString::number(*state.history.currentCommitId)
                              : QString();
  if (list != std::exchange(list_, list)) Q_EMIT listChanged();
  if (loads != std::exchange(isLoading_, loads)) Q_EMIT loadingChanged();
  const QString hint = state.project.loadingHint();
  if (hint != std::exchange(loadingHint_, hint)) Q_EMIT loadingHintChanged();
  if (playing != std::exchange(playingId_, playing)) Q_EMIT playingChanged();
  if (state.project.syncStatus == RecordingSyncStatus::Error) next_ = nullptr;  // The page says why.
  // Must come after `list_` is replaced, since the waiting action looks up its id there. `next_`
  // is emptied before the call, so that a change caused by the action can't run it twice.
  if (!loads && next_) std::exchange(next_, nullptr)();
}

void DetailsCompositions::with(const QString& id, std::function<void()> act) {
  if (!isOutdated_) return act();
  // Captures copies, as the arguments are gone by the time this runs. There is one place for a
  // waiting action, so a later one replaces it. If the composition didn't come along, nothing
  // happens.
  next_ = [=, this] {
    if (id.isEmpty() || find(id)) act();
  };
}

// The pointer is into `list_` and holds only until the list changes.
const DetailsComposition* DetailsCompositions::find(const QString& id) const {
  const auto found = std::ranges::find(list_, id, &DetailsComposition::id);
  return found == list_.end() ? nullptr : &*found;
}

void DetailsCompositions::togglePlayback(const QString& id) {
  if (id == playingId_)
    launch(editing_->transport().stopPlayback(editing_->scope()), "stopping a composition");
  else
    with(id, [=, this] { launch(play(editing_, id.toULongLong()), "playing a composition"); });
}

// Takes its own share of the editing state, which thus outlives the waits even if `setEditing()`
// replaces it.
Task<> DetailsCompositions::play(std::shared_ptr<TranscriptEditCubit> editing, quint64 id) {
  co_await editing->files().catchUpBriefly();
  co_await editing->compositions().playComposition(editing->scope(), id);
}

void DetailsCompositions::rename(const QString& id, const QString& name) {
  with(id, [=, this] {
    launch(finish(editing_->compositions().renameCommit(editing_->scope(), id.toULongLong(), name)),
           "renaming a composition");
  });
}

void DetailsCompositions::duplicate(const QString& id) {
  with(id, [=, this] {
    if (const DetailsComposition* original = find(id))
      launch(finish(editing_->compositions().duplicateCommit(editing_->scope(), id.toULongLong(),
                                                             CompositionNamer::forDuplicate(original->name))),
             "duplicating a composition");
  });
}

void DetailsCompositions::remove(const QString& id) {
  with(id, [=, this] {
    if (const DetailsComposition* composition = find(id))
      launch(askAndRemove(editing_, id, composition->name), "deleting a composition");
  });
}

// The state and name are those from when the question was asked, so a confirmed deletion goes to
// that editing state even if another has taken its place.
Task<> DetailsCompositions::askAndRemove(std::shared_ptr<TranscriptEditCubit> editing, QString id,
                                         QString name) {
  const bool confirmed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Delete composition?"),
       .description = AppLocalizations::editorDeleteCompositionDescription(name),
       .actionText = QStringLiteral("Delete"),
       .isDestructive = true});
  if (confirmed) co_await editing->compositions().deleteCommit(editing->scope(), id.toULongLong());
}
