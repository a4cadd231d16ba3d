#pragma once

#include "core/state/event_stream.h"
#include "core/waiting/debounce.h"
#include "ui_kit/views/editor/transcript/topics/topic_labels.h"
#include "ui_kit/views/editor/transcript/transcript_speakers.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// One row of the rail: a topic, or a speaker's passage in it.
struct TopicRailEntry {
  int topic = 0;
  bool isTopic = false;
  int word = 0;  // The first one.
  int segment = 0;

  bool operator==(const TopicRailEntry&) const = default;
};

/// The topics of a recording: where they begin in the text, which one is read, and the rows of the rail.
class Topics : public CubitBase {
  Q_OBJECT

 public:
  /// A topic runs up to the next other title.
  struct Topic {
    QString title;
    int word = 0;
    Milliseconds start{0};

    bool operator==(const Topic&) const = default;
  };

  Topics(std::shared_ptr<TranscriptSpeakers> speakers, Clock& clock);
  void close() override;

  /// Takes up other words. Others are told of the topics a little later, when edits have come to rest.
  void setTranscript(const ShownTranscript& transcript);
  /// The words whose places the topics and the rows name.
  const ShownTranscript& transcript() const { return transcript_; }

  bool isEmpty() const { return topics_.empty(); }
  const std::vector<Topic>& topics() const { return topics_; }
  const std::vector<TopicRailEntry>& entries() const { return entries_; }
  /// What a row says: a title, or the beginning of a passage.
  QString text(const TopicRailEntry& entry) const;

  /// The titles beside a view that begins at this height of the column of text.
  TopicLabels labels(const TranscriptFlow& flow, double top, double viewHeight, double labelHeight) const;
  /// The row of what is read there.
  std::optional<int> currentEntry(const TranscriptFlow& flow, const TopicLabels& labels, double top) const;

 Q_SIGNALS:
  void told(const std::vector<TranscriptTopic>& topics);

 private:
  struct Mark {
    quint32 unit = 0;
    QString title;
  };
  void readMarks(const TranscriptSnapshot& snapshot);
  void tellTopics();

  std::shared_ptr<TranscriptSpeakers> speakers_;
  Debouncer tell_;
  ShownTranscript transcript_;
  std::vector<Mark> marks_;
  std::vector<Topic> topics_;
  std::vector<TopicRailEntry> entries_;
};
