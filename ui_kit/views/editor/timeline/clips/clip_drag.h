#pragma once

#include <QPointer>

#include "ui_kit/views/editor/model/timeline_delegate.h"
#include "ui_kit/views/editor/timeline/lanes/timeline_lanes.h"

/// A clip of background music in the user's hand: moved as a whole, pushing its neighbours, or trimmed at one
/// edge. Nothing is asked of the application before the hand lets go.
class ClipDrag {
 public:
  enum class Grip { Whole, Start, End };
  using Clips = std::vector<VideoTimelineBackgroundMusicClip>;
  using Spans = QHash<QString, TimeRange>;

  explicit ClipDrag(TimelineDelegate* delegate) : delegate_(delegate) {}

  void begin(const QString& clipId, Grip grip, Clips clips, Seconds timelineEnd);
  /// The hand has moved by this much since the last call.
  void moveBy(Seconds distance);
  /// The lane has changed meanwhile. The clip stays where the hand holds it; one that is gone ends the drag.
  void setClips(const Clips& clips, Seconds timelineEnd);
  /// Where clips show now; those that aren't listed lie where they are.
  const Spans& preview() const { return preview_; }
  /// The clips as the hand leaves them. Until the engine's are there, the next drag begins with these.
  Clips outcome() const;
  bool isInHand() const { return clip_ && !isCommitting_; }

  /// Makes it so. The preview stays until clear(): show the engine's clips first.
  Task<EditResult> commit();
  void clear();

 private:
  /// What is played of the clip that is trimmed.
  TimeRange trimmedSource() const;
  /// What lies elsewhere than before, in the order in which it lies.
  ClipStarts moves() const;

  QPointer<TimelineDelegate> delegate_;
  std::optional<VideoTimelineBackgroundMusicClip> clip_;
  Grip grip_ = Grip::Whole;
  Clips clips_;
  Seconds timelineEnd_{0};
  Spans preview_;
  bool isCommitting_ = false;
};
