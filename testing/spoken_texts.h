#pragma once

#include <QStringList>

#include "ui_kit/window/speech.h"

/// What the program says of itself to a screen reader while this lives.
struct SpokenTexts {
  SpokenTexts() {
    QObject::connect(&Speech::instance(), &Speech::said, &listener_,
                     [this](const QString& text) { texts_ << text; });
    QObject::connect(&Speech::instance(), &Speech::focusTold, &listener_,
                     [this](QQuickItem* row) { rows_ << row->objectName(); });
    QAccessible::setActive(true);
  }
  ~SpokenTexts() { QAccessible::setActive(false); }

  /// Since the last call.
  QStringList take() { return std::exchange(texts_, {}); }
  bool contains(const QString& text) const { return texts_.contains(text); }
  /// The names of the rows on which it said that the keys stand, since the last call.
  QStringList takeRows() { return std::exchange(rows_, {}); }

 private:
  QObject listener_;
  QStringList texts_, rows_;
};
