#pragma once

#include <functional>
#include <optional>

#include "app/models/recording.h"
#include "core/state/shared_list.h"
#include "core/waiting/clock.h"

/// Waits for the newest import's recording to arrive in the list, where it is to be selected. An import that
/// began earlier no longer selects anything, and neither does one after which the user chose for himself.
class ImportSelection {
 public:
  using Token = int;
  static constexpr Token none = -1;  ///< Of an import that selects nothing.
  using FirstVisible = std::function<void(QString recordingId)>;
  struct Reactions {
    /// Whether an import is starting, for the list's notice.
    std::function<void(bool)> startingChanged;
    /// The back end made the recording, and 10 s later it still isn't here.
    std::function<void(QString recordingId)> late;
  };

  ImportSelection(Clock& clock, Reactions reactions) : clock_(clock), reactions_(std::move(reactions)) {}

  Token begin(FirstVisible firstVisible);
  void target(Token token, const QString& recordingId);
  /// Ends the notice; the recording is still selected when it comes.
  void stopNotice(Token token);
  void end(Token token);
  void stopWaitingFor(const QString& recordingId);
  /// Ends whatever is waited for.
  void end();

  /// The awaited recording, if the list has it. Then the wait is over: select it and call `firstVisible`.
  struct Arrival {
    Recording recording;
    FirstVisible firstVisible;
  };
  std::optional<Arrival> lookFor(const SharedList<Recording>& recordings);

 private:
  void isLate(QString recordingId);
  void isVeryLate(QString recordingId);

  Clock& clock_;
  Reactions reactions_;
  Token newest_ = 0;
  Token current_ = 0;  ///< 0: none.
  QString recordingId_;
  FirstVisible firstVisible_;
  Clock::Timer timer_;
};
