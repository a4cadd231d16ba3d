#pragma once

#include <QStringList>

#include "ui_kit/window/speech.h"

/// What the program says of itself to a screen reader while this lives.
struct SpokenTexts {
  SpokenTexts() {
    QObject::connect(&Speech::instance(), &Speech::said, &listener_,
                     [this](const QString& text) { texts_ << text; });
    QAccessible::setActive(true);
  }
  ~SpokenTexts() { QAccessible::setActive(false); }

  /// Since the last call.
  QStringList take() { return std::exchange(texts_, {}); }
  bool contains(const QString& text) const { return texts_.contains(text); }

 private:
  QObject listener_;
  QStringList texts_;
};
