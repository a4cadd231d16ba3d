#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <algorithm>
#include <optional>

/// The length of a pause as somebody types it, in seconds.
class SilenceCounter : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString text MEMBER text_ NOTIFY changed)
  Q_PROPERTY(bool valid READ isValid NOTIFY changed)
  Q_PROPERTY(bool canDecrease READ canDecrease NOTIFY changed)
  Q_PROPERTY(bool canIncrease READ canIncrease NOTIFY changed)

 public:
  using QObject::QObject;

  Q_INVOKABLE void start(int milliseconds);
  /// Up or down by a tenth of a second.
  Q_INVOKABLE void step(int steps);
  /// What was typed, in milliseconds. -1 when that is no length that a pause can have, and for an unchanged
  /// one, of which only tenths are shown.
  Q_INVOKABLE int milliseconds() const { return isValid() && text_ != initialText_ ? *parsed() : -1; }

  bool isValid() const {
    return text_ == initialText_ || (parsed() && *parsed() >= 0 && *parsed() <= longest());
  }
  bool canDecrease() const { return parsed().value_or(1) > 0; }
  bool canIncrease() const { return parsed().value_or(0) < longest(); }

 Q_SIGNALS:
  void changed();

 private:
  /// A pause that is longer needn't become as short as the others can be made.
  int longest() const { return std::max(5000, initial_); }
  std::optional<int> parsed() const;
  void show(int milliseconds, int decimals = 1);

  QString text_, initialText_;
  int initial_ = 0;
};
