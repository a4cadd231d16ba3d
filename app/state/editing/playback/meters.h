#pragma once

#include <QHash>

#include "app/state/editing/edit_controller.h"

/// The levels of what is heard. Nothing is read while nobody looks.
class Meters : public EditController {
 public:
  explicit Meters(EditSession& session);

  using Amplitudes = QHash<QString, float>;
  /// By speaker id, 0 to 1. Empty unless somebody watches.
  Observable<Amplitudes>& speakerAmplitudes() { return amplitudes_; }
  /// They are read as long as any of these lives.
  [[nodiscard]] Subscription watchSpeakerAmplitudes();

  /// Of what leaves the program. Nothing while no recording is open.
  Task<std::optional<ApiOutputMeter>> readOutputMeter(EditScope scope);
  /// Forgets that it was too loud.
  Task<> resetOutputClip(EditScope scope);

 private:
  void stop();
  /// Often while something is heard. Else just so that its beginning isn't missed.
  void lookOften(bool often);
  Task<> look();

  Observable<Amplitudes> amplitudes_;
  std::weak_ptr<void> watch_;
  Clock::Timer timer_;
  bool isLooking_ = false;
  bool looksOften_ = false;
  Subscription closing_;
};
