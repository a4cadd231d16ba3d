#pragma once

#include <QObject>
#include <optional>

#include "ui_kit/views/editor/model/text_actions.h"

/// Changes the length of a pause by dragging it sideways. It shows the new length until the edit has come,
/// and the true one after an edit that was refused.
class PauseDrag : public QObject {
  Q_OBJECT

 public:
  using QObject::QObject;

  void setActions(TextActions* actions) { actions_ = actions; }

  /// One that a pending edit deletes or adds belongs to that edit.
  static bool canResize(const TranscriptWord& word) {
    return word.isSilence && !word.edit && !word.isProcessing;
  }

  void begin(int word, const TranscriptWord& pause);
  /// Others have come around it. False when its length can't be changed any more.
  bool follow(int word, const TranscriptWord& pause);
  void move(double distance);
  void end();
  void cancel();
  bool isDragging() const { return isDragging_; }

  /// The pause whose length is shown differently.
  std::optional<UnitId> pause() const { return pending_ ? std::optional(unit_) : std::nullopt; }
  Milliseconds length() const { return pending_.value_or(length_); }
  /// Asks for a length that was typed.
  void resize(int word, const TranscriptWord& pause, Milliseconds length);

 Q_SIGNALS:
  void changed();

 private:
  Task<> send(int word, Milliseconds length);

  TextActions* actions_ = nullptr;
  int word_ = 0;
  UnitId unit_;
  Milliseconds length_{0};
  std::optional<Milliseconds> pending_;
  bool isDragging_ = false;
};
