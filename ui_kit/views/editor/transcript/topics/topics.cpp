#include "ui_kit/views/editor/transcript/topics/topics.h"

#include <algorithm>

#include "ui_kit/views/editor/model/transcript_utils.h"

using namespace std::chrono_literals;

namespace {

constexpr double readingLine = 18;  // What begins this far below the view's top is being read.

/// The beginning of a text, as long as one line of a tooltip may need.
QString beginningOf(const ShownTranscript& transcript, WordRange words) {
  constexpr int enough = 24;
  return TranscriptUtils::textOf(transcript, {words.start, std::min(words.end, words.start + enough)})
      .simplified();
}

}  // namespace

Topics::Topics(std::shared_ptr<TranscriptSpeakers> speakers, Clock& clock)
    : speakers_(std::move(speakers)), tell_(clock, 300ms, [this] { tellTopics(); }) {
  connect(speakers_.get(), &CubitBase::stateChanged, this, [this] {
    if (!isEmpty()) tell_.call();
    Q_EMIT stateChanged();
  });
}

void Topics::close() {
  tell_.cancel();
  CubitBase::close();
}

// Reading the words

void Topics::readMarks(const TranscriptSnapshot& snapshot) {
  const auto change = snapshot.changeSince(transcript_.snapshot());
  const auto first = std::ranges::lower_bound(marks_, change.removed.first, {}, &Mark::unit);
  auto last = std::ranges::lower_bound(marks_, change.removed.end, {}, &Mark::unit);
  for (auto mark = last; mark != marks_.end(); ++mark)
    mark->unit = mark->unit + change.added.end - change.removed.end;
  std::vector<Mark> added;
  for (const TranscriptUnit& unit : snapshot.units(change.added))
    if (const QString title = unit.topic(); !title.isEmpty()) added.push_back({unit.index(), title});
  marks_.insert(marks_.erase(first, last), added.begin(), added.end());
}

void Topics::setTranscript(const ShownTranscript& transcript) {
  readMarks(transcript.snapshot());
  transcript_ = transcript;
  std::vector<Topic> topics;
  for (const Mark& mark : marks_) {
    const auto word = transcript.wordOfState(mark.unit);
    if (!word || (!topics.empty() && topics.back().title == mark.title)) continue;
    topics.push_back({mark.title, *word, transcript.word(*word).start});
  }

  std::vector<TopicRailEntry> entries;
  for (int i = 0; i < int(topics.size()); i++) {
    const int end = i + 1 < int(topics.size()) ? topics[i + 1].word : transcript.wordCount();
    const int segment = transcript.segmentOf(topics[i].word);
    entries.push_back({i, true, topics[i].word, segment});
    for (int at = segment; at < int(transcript.segments().size()); at++) {
      const TranscriptSegment& passage = transcript.segments()[at];
      if (passage.words.start >= end) break;
      int word = std::max(passage.words.start, topics[i].word);
      const int last = std::min(passage.words.end, end);
      while (word < last && transcript.word(word).isSilence) word++;
      if (!passage.isImported && word < last) entries.push_back({i, false, word, at});
    }
  }
  if (topics == topics_ && entries == entries_) return;
  topics_ = std::move(topics);
  entries_ = std::move(entries);
  tell_.call();
  Q_EMIT stateChanged();
}

void Topics::tellTopics() {
  std::vector<TranscriptTopic> told;
  for (const TopicRailEntry& entry : entries_) {
    if (entry.isTopic) {
      const Topic& topic = topics_[entry.topic];
      const auto next = entry.topic + 1 < int(topics_.size()) ? std::optional(topics_[entry.topic + 1].start)
                                                              : std::nullopt;
      told.push_back(
          {.title = topic.title,
           .start = topic.start,
           .end = next.value_or(std::chrono::duration_cast<Milliseconds>(transcript_.snapshot().duration())),
           .segment = entry.segment,
           .charOffset = TranscriptUtils::charOffsetOf(transcript_, entry.word)});
    } else {
      const QString& speaker = transcript_.segments()[entry.segment].speakerId;
      told.back().previews.push_back({speakers_->name(speaker), text(entry)});
    }
  }
  Q_EMIT this->told(told);
}

QString Topics::text(const TopicRailEntry& entry) const {
  if (entry.isTopic) return topics_[entry.topic].title;
  int end = transcript_.segments()[entry.segment].words.end;
  if (entry.topic + 1 < int(topics_.size())) end = std::min(end, topics_[entry.topic + 1].word);
  return beginningOf(transcript_, {entry.word, end});
}

// What is read

TopicLabels Topics::labels(const TranscriptFlow& flow, double top, double viewHeight,
                           double labelHeight) const {
  std::vector<double> anchors;
  for (const Topic& topic : topics_) anchors.push_back(flow.lineTop(topic.word));
  return TopicLabels::place(anchors, top, viewHeight, labelHeight);
}

std::optional<int> Topics::currentEntry(const TranscriptFlow& flow, const TopicLabels& labels,
                                        double top) const {
  // Above the first topic that one counts.
  const bool isAboveFirst = !labels.labels.empty() && labels.labels.front().topic == 0;
  const auto topic = labels.current ? labels.current : isAboveFirst ? std::optional(0) : std::nullopt;
  if (!topic) return std::nullopt;
  const auto row = std::ranges::lower_bound(entries_, *topic, {}, &TopicRailEntry::topic);
  auto current = row;
  for (auto passage = row + 1; passage != entries_.end() && !passage->isTopic; ++passage) {
    if (flow.segment(passage->segment).top > top + readingLine) break;
    current = passage;
  }
  return int(current - entries_.begin());
}
