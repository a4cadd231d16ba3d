#pragma once

#include "app/state/multitrack/multitrack_core.h"

/// Plays the open preparation's mix, or one of its tracks.
class MultitrackPlayback : public QObject {
 public:
  explicit MultitrackPlayback(MultitrackCore& core);

  Task<> pause(bool clearTrack = false);
  void seek(double seconds);

  /// Playback that was asked for, and waits for its tracks.
  struct Request {
    std::optional<QString> trackId;  ///< None: the mix.
  };
  const std::optional<Request>& request() const { return request_; }
  /// Stops what plays. False when nothing is selected that could be played.
  Task<bool> ask(std::optional<QString> trackId);
  /// The tracks are there. Does nothing when the user has paused since `asked`.
  Task<> startRequested(OnChain chain, Generation::Ticket asked);
  Generation::Ticket current() const { return playback_.current(); }
  /// Other sound: nothing that was asked for counts any more.
  void forget();
  /// The playhead isn't followed any more.
  void stopFollowing() { poll_.reset(); }

 private:
  Task<> start(std::optional<QString> trackId, Generation::Ticket playback);
  Task<> follow();
  Task<> seekNow(double target, bool wasPlaying, Generation::Ticket seek);

  MultitrackCore& core_;
  std::optional<Request> request_;
  Generation playback_;
  Generation seeks_;
  bool isSeeking_ = false;  ///< A seek waits for its turn: the engine's playhead is an old one.
  Clock::Timer poll_;
  bool isPolling_ = false;
};
