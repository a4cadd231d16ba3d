#include "ui_kit/views/editor/transcript/transcript_content.h"

#include "bridge/transcript/found_units.h"
#include "core/waiting/worker.h"
#include "ui_kit/views/editor/model/transcript_diff.h"

TranscriptContent::TranscriptContent(TranscriptViewerDelegate& delegate) : delegate_(delegate) {
  connect(&reading_, &ReadingTime::changed, this, &TranscriptContent::tellSeen);
}

void TranscriptContent::setShowsChanges(bool showsChanges) {
  if (showsChanges == showsChanges_) return;
  showsChanges_ = showsChanges;
  if (!isLoading_) load();
}

void TranscriptContent::load(std::optional<UndoRedoEventType> event, bool arrives) {
  if (isClosed()) return;
  const TranscriptSnapshot snapshot = delegate_.transcript();
  if (showsChanges_) {
    launch(compare(snapshot, event, arrives), "comparing a transcript with the unedited one");
  } else {
    loads_.invalidate();
    changes_.reset();
    take(ShownTranscript(snapshot), event, arrives);
  }
  tellSeen();
}

Task<> TranscriptContent::compare(TranscriptSnapshot snapshot, std::optional<UndoRedoEventType> event,
                                  bool arrives) {
  auto self = alive(this);
  const auto ticket = loads_.next();
  try {
    const ShownTranscript current(snapshot), original(co_await delegate_.getOriginalTranscript());
    auto changes = co_await onWorker([current, original] {
      return std::make_shared<const TranscriptChanges>(TranscriptDiff::build(current, original));
    });
    if (!ticket.isCurrent() || isClosed()) co_return;
    changes_ = changes;
    take(current.withChanges(changes), event, arrives);
  } catch (const std::exception& failure) {
    if (!ticket.isCurrent() || isClosed()) co_return;
    AppLogger::warning(QStringLiteral("The changes of a transcript can't be shown"), failure);
    finish(QString::fromUtf8(failure.what()));
  }
}

void TranscriptContent::letIn() {
  if (waiting_ && !isClosed() && !keepsWords(waiting_->transcript)) show(*waiting_);
}

void TranscriptContent::take(ShownTranscript transcript, std::optional<UndoRedoEventType> event,
                             bool arrives) {
  Waiting next{std::move(transcript), event};
  if (!arrives || isLoading_) return show(std::move(next));
  waiting_ = std::move(next);
  letIn();
}

void TranscriptContent::show(Waiting next) {
  // Where no word is another one, as after a speaker was named, nobody sees that something has come.
  const bool comesUp = waiting_ && !waiting_->transcript.differenceFrom(loaded_).isEmpty();
  waiting_.reset();
  isAskedFor_ = !comesUp;
  if (comesUp) reading_.begin();
  loaded_ = shown_ = std::move(next.transcript);
  isLoading_ = false;
  tellSeen();
  Q_EMIT changed(next.event);
  finish({});
}

void TranscriptContent::finish(QString error) {
  isLoading_ = false;
  error_ = std::move(error);
  Q_EMIT stateChanged();
}

void TranscriptContent::tellSeen() {
  if (reading_.isOver()) seen_ = loaded_.snapshot();
  const bool isNewest = isLoading_ || seen_.isSame(delegate_.transcript());
  delegate_.setSeenWords(isNewest ? std::nullopt : std::optional(seen_));
}

std::optional<UnitRange> TranscriptContent::newest(WordRange words) const {
  const auto states = shown_.statesOf(words);
  return states ? newest(*states) : std::nullopt;
}

std::optional<UnitRange> TranscriptContent::newest(UnitRange units) const {
  return findAgain(shown_.snapshot(), delegate_.transcript(), units);
}

std::optional<qint64> TranscriptContent::newest(int word) const {
  const auto units = newest(WordRange{word, word + 1});
  return units ? std::optional<qint64>(units->last()) : std::nullopt;
}

qint64 TranscriptContent::newestPlace(qint64 stateIndex) const {
  if (delegate_.transcript().isSame(shown_.snapshot())) return stateIndex;
  while (stateIndex-- > 0)
    if (const auto before = newest(UnitRange::at(stateIndex))) return before->end;
  return 0;
}

std::optional<qint64> TranscriptContent::shownIndexOf(std::optional<qint64> stateIndex) const {
  const TranscriptSnapshot newest = delegate_.transcript();
  if (!stateIndex || newest.isSame(shown_.snapshot())) return stateIndex;
  return *stateIndex < newest.size() ? shown_.snapshot().indexOf(newest[quint32(*stateIndex)].id())
                                     : std::nullopt;
}

std::optional<TranscriptRestoreTarget> TranscriptContent::restoreTarget(ChangeId change) const {
  if (!changes_ || !changes_->targets.contains(change)) return std::nullopt;
  return changes_->targets[change];
}

void TranscriptContent::previewDeletion(GroupId group, UnitRange words) {
  shown_ = loaded_.withDeletion(group, words);
  Q_EMIT previewed();
}

void TranscriptContent::endPreview() {
  shown_ = loaded_;
  Q_EMIT previewed();
}
