#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "core/values/units.h"
#include "core/waiting/clock.h"

/// Couples the scrolling of transcript and timeline. The one that the user scrolls writes the time it shows,
/// the other one listens and goes there. While playback runs both follow the playhead, unless the user has
/// just taken over.
class EditorScrollSync : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")

 public:
  enum class Origin { None, Timeline, Transcript };

  explicit EditorScrollSync(Clock& clock = SystemClock::instance()) : clock_(clock) {}

  Origin origin() const { return origin_; }
  Seconds time() const { return time_; }

  /// Makes a view the one that is followed.
  void takeOver(Origin origin) { origin_ = origin; }
  /// Says where the view that is followed stands. Anybody else is ignored, and so are steps below 5 ms.
  void report(Origin origin, Seconds time);
  /// Takes the timeline to a time, wherever it stands.
  void panPeerFromTranscript(Seconds time);

  void pausePlaybackFollow() { followPaused_ = true; }
  /// Also ends what suppressFor() began.
  void resumePlaybackFollow();
  void suppressFor(Milliseconds duration) { suppressedUntil_ = clock_.elapsed() + duration.count(); }
  bool isPlaybackFollowPaused() const { return followPaused_; }
  /// Whether a view may move to the playhead now.
  bool followsPlayback() const { return !followPaused_ && clock_.elapsed() >= suppressedUntil_; }

 Q_SIGNALS:
  /// A view ignores it when it is the origin itself.
  void moved();

 private:
  Clock& clock_;
  Origin origin_ = Origin::None;
  Seconds time_{0};
  qint64 suppressedUntil_ = 0;
  bool followPaused_ = false;
};
