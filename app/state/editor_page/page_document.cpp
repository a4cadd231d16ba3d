/*
 * Joins the page of a recording to its editing. Undo, redo, saving, playback reports and previews
 * go straight to the parts that do them, with the current scope where they take one. Loading is
 * watched instead: followLoading() runs on project and history changes and signals when its answer
 * differs from the last.
 */
#include "app/state/editor_page/page_document.h"

#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/playback/previews.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/project/project_saver.h"

PageDocument::PageDocument(std::shared_ptr<TranscriptEditCubit> editing) : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::projectChanged, this, &PageDocument::followLoading);
  connect(&editing_->session(), &EditSession::historyChanged, this, &PageDocument::followLoading);
  // canUndo() and canRedo() keep no copy here but ask undoRedo() each time. Whoever shows them
  // therefore has to be told of whatever may alter the answer, which includes work that begins or
  // ends.
  for (const auto changes :
       {&EditSession::historyChanged, &EditSession::busyChanged, &EditSession::soundChanged})
    connect(&editing_->session(), changes, this, &PageDocument::historyChanged);
}

void PageDocument::setTitle(const QString& title) {
  // exchange() stores the new title and gives back the old one, so an unchanged title reaches
  // neither the saver nor the views.
  if (title == std::exchange(title_, title)) return;
  editing_->saver().setTitle(title);
  Q_EMIT titleChanged();
}

bool PageDocument::loads() const {
  const TranscriptEditState& state = editing_->state();
  // Without a current commit the recording still counts as loading, even when isLoading is off. An
  // init error ends that wait, or the page would go on loading for as long as no commit comes.
  return state.project.isLoading || (!state.history.currentCommitId && !state.project.projectInitError);
}

void PageDocument::followLoading() {
  const QString hint = editing_->state().project.loadingHint();
  // Compared before the two members are overwritten. A new hint alone is also a change, so the
  // text can move on while loading lasts.
  const bool isSame = loads() == isLoading_ && hint == loadingHint_;
  isLoading_ = loads();
  loadingHint_ = hint;
  if (!isSame) Q_EMIT loadingChanged();
}

bool PageDocument::canUndo() const { return editing_->undoRedo().canUndo(); }
bool PageDocument::canRedo() const { return editing_->undoRedo().canRedo(); }
Task<EditResult> PageDocument::undo() { return editing_->undoRedo().undoLastEdit(editing_->scope()); }
Task<EditResult> PageDocument::redo() { return editing_->undoRedo().redoLastEdit(editing_->scope()); }
Task<> PageDocument::save() { return editing_->saver().save(); }

void PageDocument::reportPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek) {
  editing_->transport().updatePosition(position, isSeek,
                                       stateIndex ? std::optional(quint64(*stateIndex)) : std::nullopt);
}
void PageDocument::reportPlaying(bool playing) { editing_->transport().updatePlayingState(playing); }

Task<std::optional<Milliseconds>> PageDocument::playInContext(TimeRange range) {
  return editing_->previews().previewRangeInContext(editing_->scope(), range);
}
Task<> PageDocument::endPlayInContext() {
  return editing_->previews().endTargetWordPreview(editing_->scope());
}
