#pragma once

#include <QObject>

#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"
#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// Keeps the playhead's word in sight, goes where the timeline is scrolled to, and knows the way back once
/// the user has scrolled away.
class PlayheadFollower : public QObject {
  Q_OBJECT

 public:
  /// Where the playhead's word is out of sight.
  enum class Direction { None, Up, Down };
  Q_ENUM(Direction)

  PlayheadFollower(TranscriptViewerDelegate& delegate, TranscriptFlow& flow, ScrolledView& view,
                   ScrollOwnership& scroll, EditorScrollSync& sync);

  /// What lies over the view's lower part hides the words there.
  void setBottomPadding(double padding);
  double bottomPadding() const { return bottomPadding_; }

  /// Goes wherever the playhead was put, also when the user had scrolled away.
  void followSeek(Seconds position, std::optional<qint64> stateIndex);
  /// It was put on a word that is in sight, by a click on it: the text stays under the pointer.
  void stayAtSeek();
  /// Another word is heard.
  void followPlayback(std::optional<qint64> stateIndex);
  /// There may be words in sight now: they are shown where the playhead was put before.
  void transcriptShown();
  /// The view shows something else. `byUser`: the timeline goes there too.
  void scrolled(bool byUser);

  /// While the user has scrolled away from the playhead.
  Direction direction() const { return direction_; }
  void returnToPlayhead();
  /// Where playback begins while the user has scrolled away: at the first word in sight.
  std::optional<qint64> browsedPlayStartStateIndex() const;

 Q_SIGNALS:
  void directionChanged();

 private:
  struct Seek {
    Seconds position;
    std::optional<qint64> stateIndex;
  };

  const ShownTranscript& transcript() const { return flow_.transcript(); }
  std::optional<int> playheadWord() const;
  Direction playheadDirection() const;
  void updateDirection();
  /// Brings it into sight. False: it is there, or nobody may scroll now.
  bool chase(int word);
  void followTimeline();
  /// Where a word's line begins, or the imported sound that it belongs to.
  double placeOf(int word) const;
  /// Where the view must begin to show a line well; nothing while it may stay.
  std::optional<double> topFor(double line) const;

  TranscriptViewerDelegate& delegate_;
  TranscriptFlow& flow_;
  ScrolledView& view_;
  ScrollOwnership& scroll_;
  EditorScrollSync& sync_;
  double bottomPadding_ = 0;
  Direction direction_ = Direction::None;
  std::optional<Seek> waitingSeek_;
};
