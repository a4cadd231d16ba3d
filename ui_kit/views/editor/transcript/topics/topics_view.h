#pragma once

#include <QtQml/qqmlregistration.h>

#include "core/state/observable.h"
#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"
#include "ui_kit/views/editor/transcript/topics/topics.h"

/// A topic's title beside the text.
struct TopicLabelRow {
  Q_GADGET
  QML_VALUE_TYPE(topicLabelRow)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QString time MEMBER time)
  Q_PROPERTY(double top MEMBER top)

 public:
  QString title, time;
  double top = 0;

  bool operator==(const TopicLabelRow&) const = default;
};

/// What the rail tells of one row.
struct TopicRailRow {
  Q_GADGET
  QML_VALUE_TYPE(topicRailRow)
  Q_PROPERTY(bool isTopic MEMBER isTopic)
  Q_PROPERTY(QString text MEMBER text)
  Q_PROPERTY(QString time MEMBER time)
  Q_PROPERTY(QString speaker MEMBER speaker)
  Q_PROPERTY(QColor speakerColor MEMBER speakerColor)

 public:
  bool isTopic = false;
  QString text, time, speaker;
  QColor speakerColor;

  bool operator==(const TopicRailRow&) const = default;
};

/// The topics as the views beside the text show them, and the ways to them.
class TopicsView : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  Q_PROPERTY(bool shown READ isShown NOTIFY changed)
  Q_PROPERTY(QList<TopicLabelRow> labels READ labels NOTIFY moved)
  /// How high the uppermost label is, which the next one pushes away.
  Q_PROPERTY(double labelHeight MEMBER labelHeight_ NOTIFY changed)
  Q_PROPERTY(int railCount READ railCount NOTIFY changed)
  /// The row of what is read, and that of its topic. -1 for none.
  Q_PROPERTY(int railCurrent READ railCurrent NOTIFY moved)
  Q_PROPERTY(int railTopic READ railTopic NOTIFY moved)

 public:
  TopicsView(std::shared_ptr<Topics> topics, std::shared_ptr<TranscriptSpeakers> speakers,
             TranscriptFlow& flow, ScrolledView& view, ScrollOwnership& scroll, EditorScrollSync& sync);

  bool isShown() const { return !topics_->isEmpty(); }
  const QList<TopicLabelRow>& labels() const { return labels_; }
  int railCount() const { return int(topics_->entries().size()); }
  int railCurrent() const { return current_.value_or(-1); }
  int railTopic() const;
  Q_INVOKABLE bool isTopic(int row) const;
  Q_INVOKABLE TopicRailRow railRow(int row) const;
  /// Goes to a row; the timeline goes there too.
  Q_INVOKABLE void select(int row);

  /// Goes to a place that the editing state names.
  void scrollTo(int segment, std::optional<int> charOffset);
  /// To be called when the view shows something else.
  void update();
  /// While the user scrolls: where the topic begins that they read.
  Observable<std::optional<Seconds>>& browsedTime() { return browsedTime_; }

 Q_SIGNALS:
  void changed();
  void moved();

 private:
  void jumpTo(int word);

  std::shared_ptr<Topics> topics_;
  std::shared_ptr<TranscriptSpeakers> speakers_;
  TranscriptFlow& flow_;
  ScrolledView& view_;
  ScrollOwnership& scroll_;
  EditorScrollSync& sync_;
  double labelHeight_ = 40;
  QList<TopicLabelRow> labels_;
  std::optional<int> current_;
  Observable<std::optional<Seconds>> browsedTime_;
};
