#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <algorithm>

/// How the transcript's width is divided: the titles of its topics, and its text in the middle.
struct TranscriptColumns {
  Q_GADGET
  QML_VALUE_TYPE(transcriptColumns)
  /// Where the titles begin.
  Q_PROPERTY(double topics MEMBER topics)
  /// The room on both sides of the text.
  Q_PROPERTY(double left MEMBER left)
  Q_PROPERTY(double right MEMBER right)

 public:
  static constexpr double railWidth = 24, topicWidth = 140, topicGap = 48;

  double topics = 0, left = 0, right = 0;

  /// `maximum`: the width that titles and text share at most.
  static TranscriptColumns of(double width, bool hasTopics, double maximum, double horizontalPadding) {
    constexpr double scrollbar = 16;
    const double available = std::max(0., width - railWidth - scrollbar);
    const double margin = hasTopics ? 20 : 0;
    const double content = std::clamp(available - std::max(horizontalPadding, margin), 0., maximum);
    const double titles = hasTopics ? topicWidth + topicGap : 0;
    const double start = std::max(margin, (available - std::max(content, titles)) / 2);
    const double end = std::max(0., available - std::max(content, titles) - start);
    return {railWidth + start, railWidth + start + titles, end + scrollbar};
  }

  bool operator==(const TranscriptColumns&) const = default;
};
