#pragma once

#include <QKeyEvent>
#include <QTimer>

/// Times out when a run of steps has ended: those that follow each other within 150 ms are one gesture, and
/// so are all of a key that is held.
class StepBurst : public QTimer {
 public:
  StepBurst() { setSingleShot(true); }

  void step() { start(std::chrono::milliseconds(150)); }
  /// Call it after the key's step. It takes a while until a key repeats.
  void keyPressed() { start(std::chrono::seconds(1)); }
  void keyReleased(const QKeyEvent& event) {
    if (isActive() && !event.isAutoRepeat()) step();
  }
};
