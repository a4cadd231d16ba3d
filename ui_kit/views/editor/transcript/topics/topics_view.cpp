#include "ui_kit/views/editor/transcript/topics/topics_view.h"

#include "core/values/time_format_utils.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

namespace {

constexpr double topInset = 16;  // Where the first line of what was chosen comes to stand.

QString timeText(Seconds time) { return TimeFormatUtils::formatAudioTime(time.count()); }

}  // namespace

TopicsView::TopicsView(std::shared_ptr<Topics> topics, std::shared_ptr<TranscriptSpeakers> speakers,
                       TranscriptFlow& flow, ScrolledView& view, ScrollOwnership& scroll,
                       EditorScrollSync& sync)
    : topics_(std::move(topics)),
      speakers_(std::move(speakers)),
      flow_(flow),
      view_(view),
      scroll_(scroll),
      sync_(sync) {
  connect(topics_.get(), &CubitBase::stateChanged, this, [this] {
    Q_EMIT changed();
    update();
  });
}

void TopicsView::update() {
  // The surface may tell that it has moved before the topics know its new words.
  const ShownTranscript& words = topics_->transcript();
  if (!words.snapshot().isSame(flow_.transcript().snapshot()) ||
      words.wordCount() != flow_.transcript().wordCount())
    return;
  const TopicLabels placed = topics_->labels(flow_, view_.top(), view_.height(), labelHeight_);
  QList<TopicLabelRow> labels;
  for (const auto& [topic, top] : placed.labels) {
    const Topics::Topic& shown = topics_->topics()[topic];
    labels.push_back({shown.title, timeText(shown.start), top});
  }
  const auto current = topics_->currentEntry(flow_, placed, view_.top());
  if (isShown() && scroll_.owner() == ScrollOwner::User)
    browsedTime_.set(placed.current ? Seconds(topics_->topics()[*placed.current].start) : Seconds(0));
  else if (scroll_.owner() != ScrollOwner::None)
    browsedTime_.set(std::nullopt);
  if (labels == labels_ && current == current_) return;
  labels_ = std::move(labels);
  current_ = current;
  Q_EMIT moved();
}

int TopicsView::railTopic() const {
  int row = railCurrent();
  while (row >= 0 && !isTopic(row)) row--;
  return row;
}

bool TopicsView::isTopic(int row) const {
  return row >= 0 && row < railCount() && topics_->entries()[row].isTopic;
}

TopicRailRow TopicsView::railRow(int row) const {
  if (row < 0 || row >= railCount()) return {};
  const TopicRailEntry& entry = topics_->entries()[row];
  const QString& speaker = topics_->transcript().segments()[entry.segment].speakerId;
  const Seconds start = topics_->transcript().word(entry.word).start;
  if (entry.isTopic) return {.isTopic = true, .text = topics_->text(entry), .time = timeText(start)};
  return {.text = topics_->text(entry),
          .time = timeText(start),
          .speaker = speakers_->name(speaker),
          .speakerColor = speakers_->color(speaker)};
}

void TopicsView::select(int row) {
  if (row < 0 || row >= railCount()) return;
  const int word = topics_->entries()[row].word;
  scroll_.endUserScroll();
  sync_.panPeerFromTranscript(flow_.transcript().word(word).start);
  jumpTo(word);
}

void TopicsView::scrollTo(int segment, std::optional<int> charOffset) {
  if (segment < 0 || segment >= int(flow_.transcript().segments().size())) return;
  scroll_.endUserScroll();
  jumpTo(TranscriptUtils::wordAtCharOffset(flow_.transcript(), segment, charOffset.value_or(0)));
}

void TopicsView::jumpTo(int word) {
  scroll_.jump([this, unit = flow_.transcript().word(word).unitId]() -> std::optional<double> {
    const auto now = flow_.transcript().wordOfUnit(unit);
    return now ? std::optional(flow_.lineTop(*now) - topInset) : std::nullopt;
  });
}
