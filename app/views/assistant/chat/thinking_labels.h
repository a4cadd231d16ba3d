#pragma once

#include <QtQml/qqmlregistration.h>

#include <deque>

#include "app/state/assistant/editor_assistant_state.h"
#include "core/waiting/clock.h"

/// The line that tells what the assistant does. Its labels change at a steady pace, so that quick tools stay
/// readable, and it tells when nothing has moved for long.
class ThinkingLabels : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of a chat")
  /// Empty while it is at rest.
  Q_PROPERTY(QString label READ label NOTIFY changed)
  Q_PROPERTY(bool failed READ hasFailed NOTIFY changed)

 public:
  explicit ThinkingLabels(Clock& clock) : clock_(clock) {}

  /// With every change of the chat.
  void show(ThinkingStep step, const QString& toolLabel);

  QString label() const { return label_; }
  bool hasFailed() const { return step_ == ThinkingStep::Error; }

 Q_SIGNALS:
  void changed();

 private:
  void enqueue(const QString& label);
  void showNow(const QString& label);
  void showNext();

  Clock& clock_;
  ThinkingStep step_ = ThinkingStep::Idle;
  QString toolLabel_, label_;
  bool isStalled_ = false;
  std::deque<QString> waiting_;
  Clock::Timer pace_, stall_;
};
