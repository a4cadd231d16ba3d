#pragma once

#include <QObject>
#include <QPointF>

#include "core/waiting/clock.h"

/// The hand at the mouse of a window. What nobody has asked for, such as words that arrive, waits until it is
/// free: it may be on its way to what stands there now.
class Hand : public QObject {
  Q_OBJECT

 public:
  /// So long it takes from seeing a change to stopping a hand that was on its way already. Until then it is
  /// on its way after each move and press, and what has come up by itself takes no press.
  static constexpr Clock::Milliseconds kReaction{500};
  /// Who has asked for a change expects it, and aims anew at what that brings.
  static constexpr Clock::Milliseconds kNewAim{250};

  explicit Hand(QObject* window, Clock& clock = SystemClock::instance());

  bool isFree() const { return isFree_; }
  /// Where it was last, in the window.
  QPointF place() const { return place_; }
  /// What it was on its way to is done, or left: by key, or from a menu.
  void rest();

 Q_SIGNALS:
  void changed();

 protected:
  bool eventFilter(QObject* window, QEvent* event) override;

 private:
  void move();
  void setFree(bool isFree);

  Clock& clock_;
  Clock::Timer untilRest_;
  qint64 setOut_ = 0;
  QPointF place_;
  bool isFree_ = true;
};
