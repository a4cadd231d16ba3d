#include "ui_kit/views/editor/transcript/transcript_content.h"

#include "core/waiting/worker.h"
#include "ui_kit/views/editor/model/transcript_diff.h"

using namespace std::chrono_literals;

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
    show(ShownTranscript(snapshot), event, arrives);
  }
}

Task<> TranscriptContent::compare(TranscriptSnapshot snapshot, std::optional<UndoRedoEventType> event,
                                  bool arrives) {
  auto self = alive(this);
  const auto ticket = loads_.next();
  if (!running_) running_.emplace();
  QString error;
  try {
    const ShownTranscript current(snapshot), original(co_await delegate_.getOriginalTranscript());
    auto changes = co_await onWorker([current, original] {
      return std::make_shared<const TranscriptChanges>(TranscriptDiff::build(current, original));
    });
    if (!ticket.isCurrent()) co_return;
    if (!isClosed()) {
      changes_ = changes;
      show(current.withChanges(changes), event, arrives);
      co_return;
    }
  } catch (const std::exception& failure) {
    if (!ticket.isCurrent()) co_return;
    if (!isClosed())
      AppLogger::warning(QStringLiteral("The changes of a transcript can't be shown"), failure);
    error = QString::fromUtf8(failure.what());
  }
  settle(error);  // After the page has closed only for those who wait.
}

void TranscriptContent::setHand(Hand hand) {
  hand_ = hand;
  letIn();
}

void TranscriptContent::letIn() {
  if (!waiting_ || hand_ == Hand::Selecting || (hand_ == Hand::OnItsWay && patience_)) return;
  const Waiting next = *std::exchange(waiting_, std::nullopt);
  isClosed() ? settle({}) : show(next.transcript, next.event, false);
}

void TranscriptContent::show(ShownTranscript transcript, std::optional<UndoRedoEventType> event,
                             bool arrives) {
  if (arrives && hand_ != Hand::Away) {
    if (!waiting_)
      patience_ = clock_.startTimer(3s, [this] {
        patience_.reset();
        letIn();
      });
    waiting_ = {std::move(transcript), event};
    if (!running_) running_.emplace();
    return;
  }
  waiting_.reset();
  patience_.reset();
  loaded_ = shown_ = std::move(transcript);
  isLoading_ = false;
  Q_EMIT changed(event);
  settle({});
}

void TranscriptContent::settle(QString error) {
  isLoading_ = false;
  error_ = std::move(error);
  const auto running = std::exchange(running_, std::nullopt);
  Q_EMIT stateChanged();
  if (running) running->set();
}

Task<> TranscriptContent::settled() {
  auto self = alive(this);
  while (running_ && !isClosed()) co_await SharedResult<>(*running_);
}

Task<std::optional<UnitRange>> TranscriptContent::newestStatesOf(WordRange words) {
  auto self = alive(this);
  const ShownTranscript asked = shown_;
  co_await settled();
  const auto there = shown_.find(words, asked);
  co_return there ? shown_.statesOf(*there) : std::nullopt;
}

std::optional<qint64> TranscriptContent::shownIndexOf(std::optional<qint64> stateIndex) const {
  if (isSettled() || !stateIndex) return stateIndex;
  const TranscriptSnapshot newest = delegate_.transcript();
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
