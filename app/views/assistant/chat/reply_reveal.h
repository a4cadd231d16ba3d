#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "core/waiting/clock.h"

/// How a new reply comes into sight: first the edits that it made, one after another, then its text, typed
/// out.
class ReplyReveal : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of a chat")
  /// The text and all below it wait.
  Q_PROPERTY(bool showsEditsOnly READ showsEditsOnly NOTIFY changed)
  Q_PROPERTY(int shownEdits READ shownEdits NOTIFY changed)
  /// Characters of the text; -1 is all of it.
  Q_PROPERTY(int shownCharacters READ shownCharacters NOTIFY changed)

 public:
  /// The edits are those that succeeded; none when the reply used no tools.
  ReplyReveal(Clock& clock, std::optional<int> edits, qsizetype textLength);

  bool showsEditsOnly() const { return stage_ != nullptr; }
  int shownEdits() const { return shownEdits_; }
  int shownCharacters() const { return typing_ ? int(characters_) : stage_ ? 0 : -1; }
  /// Shows the whole text at once.
  void stopTyping();

 Q_SIGNALS:
  void changed();
  /// The text has grown so much that a view at its end should follow.
  void grown();
  void editsShown();

 private:
  void type();

  Clock& clock_;
  const qsizetype length_;
  Clock::Timer stage_, edits_, typing_;
  int shownEdits_ = 0;
  qsizetype characters_ = 0;
  int ticks_ = 0;
  bool isTypedOut_ = true;
};
