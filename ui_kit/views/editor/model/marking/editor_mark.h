#pragma once

#include "bridge/transcript/transcript_snapshot.h"
#include "core/state/event_stream.h"

/// What is marked in an open editor: words, a range of the timeline, or a caret in the text. It is one thing
/// at a time: marking something ends what was marked before, wherever that was. Keys, playback and the
/// assistant act on it, and on nothing else.
class EditorMark {
 public:
  enum class Kind { Nothing, Caret, Words, Range };

  Kind kind() const { return kind_; }
  /// When it is heard. Nothing for a caret.
  const std::optional<TimeRange>& time() const { return time_; }
  /// Of the timeline, if that is what is marked.
  std::optional<TimeRange> range() const { return kind_ == Kind::Range ? time_ : std::nullopt; }
  [[nodiscard]] Subscription listen(std::function<void()> listener) { return changes_.listen(listener); }

  /// `time` counts on the transcript as it is now, and stays on its sound from then on.
  void set(Kind kind, std::optional<TimeRange> time, const TranscriptSnapshot& transcript);
  void clear() { set(Kind::Nothing, {}, transcript_); }
  /// The transcript is another one. What is marked ends when all of its sound is gone.
  void follow(const TranscriptSnapshot& transcript);

 private:
  Kind kind_ = Kind::Nothing;
  std::optional<TimeRange> time_;
  TranscriptSnapshot transcript_;
  EventStream<> changes_;
};
