#pragma once

#include <QElapsedTimer>
#include <QTimer>

#include "ui_kit/views/waveform/waveform_painting.h"

/// When each slot that was just computed may appear: one after the other, from left to right, within 150 ms.
class RevealSchedule {
 public:
  void take(const WaveformSlots& before, const WaveformSlots& now, qint64 milliseconds);
  void dropDue(qint64 milliseconds) {
    std::erase_if(times_, [=](const auto& entry) { return entry.second <= milliseconds; });
  }
  bool isEmpty() const { return times_.empty(); }
  std::unordered_map<double, double> opacity(qint64 milliseconds) const;

 private:
  std::unordered_map<double, qint64> times_;  // By slot time.
};

/// Animates the slots of one waveform while some are pending or wait to appear, and rests otherwise. Repaint
/// when it says so.
class WaveformReveal : public QObject {
  Q_OBJECT

 public:
  explicit WaveformReveal(QObject* parent = nullptr);

  void setSlots(const WaveformSlots& slots);
  /// Views that nobody sees don't move.
  void setVisible(bool visible);
  WaveformPresentation presentation(double devicePixelRatio) const;
  bool isAnimating() const { return ticker_.isActive(); }

 Q_SIGNALS:
  void changed();

 private:
  bool moves() const;
  void synchronise();
  void tick();

  WaveformSlots slots_;
  bool somePending_ = false;
  bool visible_ = true;
  RevealSchedule schedule_;
  QElapsedTimer clock_;
  QTimer ticker_;
};
