#pragma once

#include "bridge/records/playback_records.h"
#include "core/state/cubit.h"
#include "core/waiting/async_mutex.h"
#include "core/waiting/clock.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// Plays the recording through its engine and follows it: where playback is, and whether it runs. It only
/// tells so: who shows the editor sets the playhead that the other views see.
class OrvoAudioPlayerState : public CubitBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor")
  /// The engine has been read once.
  Q_PROPERTY(bool ready READ isReady NOTIFY stateChanged)
  Q_PROPERTY(bool active READ isActive NOTIFY stateChanged)
  Q_PROPERTY(double position READ position NOTIFY moved)
  Q_PROPERTY(double duration READ duration NOTIFY stateChanged)
  Q_PROPERTY(QString speedLabel READ speedLabel NOTIFY stateChanged)
  Q_PROPERTY(bool hasTopics READ hasTopics NOTIFY stateChanged)
  Q_PROPERTY(bool hasPreviousTopic READ hasPreviousTopic NOTIFY moved)
  Q_PROPERTY(bool hasNextTopic READ hasNextTopic NOTIFY moved)
  Q_PROPERTY(EditorStrings strings READ strings NOTIFY stringsChanged)

 public:
  struct Position {
    Seconds time{0};
    std::optional<quint64> stateIndex = {};
    bool isSeek = false;
    std::optional<VideoSourcePosition> video = {};
  };

  explicit OrvoAudioPlayerState(TimelineDelegate* editor, Clock& clock = SystemClock::instance());

  // What the editor says

  /// The editor has opened. Before that the engine is left alone.
  void start();
  /// In the order of their starts.
  void setTopics(std::vector<TranscriptTopic> topics);
  /// Where the user last looked in the transcript. A seek forgets it.
  void setBrowsedTime(std::optional<Milliseconds> time);
  void setStrings(const EditorStrings& strings);
  /// Somebody else has taken the engine there.
  void showSeek(Seconds position);
  /// Asked when play is pressed without a selected range: true when it has started playback itself.
  std::function<bool()> playRequested;

  // What the user does. Failures are logged.

  Q_INVOKABLE void playPause() { launch(togglePlayback(), "playing"); }
  /// 15 seconds, inside the selected range.
  Q_INVOKABLE void skipBack();
  Q_INVOKABLE void skipForward();
  Q_INVOKABLE void changeSpeed() { launch(setNextSpeed(), "changing the speed"); }
  Q_INVOKABLE void goToNextTopic();
  Q_INVOKABLE void goToPreviousTopic();
  Task<> togglePlayback();
  /// While it plays, only the newest of several quick seeks reaches the engine. False when it failed or when
  /// a newer one came.
  Task<bool> seekTo(Seconds target) { return seek(target, false); }

  EditorStrings strings() const { return strings_; }
  bool isReady() const { return isReady_; }
  bool isActive() const { return isActive_; }
  double position() const { return position_.count(); }
  double duration() const;
  QString speedLabel() const;
  bool hasTopics() const { return !topics_.empty(); }
  bool hasPreviousTopic() const { return currentTopic() > 0; }
  bool hasNextTopic() const { return currentTopic() + 1 < int(topics_.size()); }

  void close() override;

 Q_SIGNALS:
  /// For the strip itself: what it shows about the place in the recording is another.
  void moved();
  void stringsChanged();
  void positionChanged(const OrvoAudioPlayerState::Position& position);
  /// Whether it is heard. The first read tells it in any case.
  void playingChanged(bool isPlaying);
  /// The user plays or pauses.
  void toggled();
  void topicReached(const TranscriptTopic& topic);

 private:
  static constexpr Seconds nearEnd{0.05}, skip{15};

  Task<> checkState();
  Task<> readState();
  void follow();
  Task<> updatePosition();
  Task<> readPosition();
  Task<> toggle();
  Task<> playFrom(OrvoEditorHandle engine, Seconds target);
  Task<> setNextSpeed();
  Task<bool> seek(Seconds target, bool immediate);
  Task<> placeEngine(OrvoEditorHandle engine, Seconds target);
  Task<> flushSeek();
  Task<> skipTo(Seconds target);
  Task<> navigateTo(TranscriptTopic topic);

  std::optional<OrvoEditorHandle> engine() const;
  std::optional<TimeRange> selectedRange() const;
  void showPlaying(const PlaybackSnapshot& playback);
  void showPosition(Seconds position);
  /// Where playback is, or is about to be.
  Seconds here() const { return openSeek_.value_or(position_); }
  int currentTopic() const;

  QPointer<TimelineDelegate> editor_;
  Clock& clock_;
  EditorStrings strings_;
  std::vector<TranscriptTopic> topics_;
  std::optional<Milliseconds> browsed_;

  bool isReady_ = false;
  bool isActive_ = false;
  Seconds position_{0};
  Seconds engineDuration_{0};
  double speed_ = 1;
  std::optional<bool> toldPlaying_;

  Clock::Timer stateChecks_, following_, seekDelay_;
  bool isChecking_ = false, isUpdating_ = false;
  AsyncMutex toggles_;

  /// Only the newest seek says where playback is, and until the engine has answered it no poll does.
  Generation seeks_;
  std::optional<Seconds> openSeek_;
  std::optional<Seconds> delayedSeek_;

  std::optional<TranscriptTopic> headingFor_, queuedTopic_;
};
