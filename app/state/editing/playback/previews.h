#pragma once

#include "app/state/editing/playback/transport.h"
#include "core/waiting/generation.h"

/// Plays a stretch and stops at its end. Whoever plays, stops or seeks meanwhile takes over: then nothing is
/// stopped.
class Previews : public EditController {
 public:
  Previews(EditSession& session, Transport& transport);

  /// Gives how long it plays; nothing when somebody took over before it began. Throws what the engine throws.
  Task<std::optional<Milliseconds>> play(EditScope scope, TimeRange heard);

  // These never fail: then nothing is played.

  /// With 300 ms around it.
  Task<std::optional<Milliseconds>> previewRangeInContext(EditScope scope, TimeRange range);
  /// A word from its neighbour before to the one behind, with a second around them.
  Task<std::optional<Milliseconds>> previewTargetWordInContext(EditScope scope, UnitRange neighbours);
  /// A word as it would sound between these times of its source audio.
  Task<std::optional<Milliseconds>> previewTargetWordRange(EditScope scope, quint64 stateIndex,
                                                           TimeRange sourceTime);
  /// Stops playback, and forgets the word that was tried.
  Task<> endTargetWordPreview(EditScope scope);

 private:
  using Started = std::optional<Milliseconds>;
  Task<Started> play(EditScope scope, TimeRange heard, Generation::Ticket preview);
  Task<Started> tryWord(EditScope scope, quint64 stateIndex, TimeRange sourceTime);
  Task<Started> orNothing(EditScope scope, Task<Started> preview);
  void forget();
  Task<> clearWord(EditScope scope);

  Transport& transport_;
  Generation previews_;
  Clock::Timer end_;
  /// The engine plays a word otherwise than it is in the edit.
  bool triesWord_ = false;
  Subscription taken_, silenced_, closing_;
};
