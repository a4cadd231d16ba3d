#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/editing/transcript_edit_cubit.h"

/// The edits that are proposed in an open editor, for the bar that steps through them.
class PagePendingEdits : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the editor's page")
  Q_PROPERTY(int total READ total NOTIFY changed)
  /// Counted from 0.
  Q_PROPERTY(int currentIndex READ currentIndex NOTIFY changed)
  /// The newest is what the user has asked for last, and waits for.
  Q_PROPERTY(bool awaited READ isAwaited NOTIFY changed)

 public:
  explicit PagePendingEdits(std::shared_ptr<TranscriptEditCubit> editing);

  int total() const { return total_; }
  int currentIndex() const { return index_; }
  bool isAwaited() const { return isAwaited_; }
  /// Goes round at the ends. Playback waits a little before the edit.
  Q_INVOKABLE void step(int by);
  Q_INVOKABLE void acceptAll();
  Q_INVOKABLE void discardAll();

 Q_SIGNALS:
  void changed();

 private:
  void follow();
  void show(int total, int index);

  std::shared_ptr<TranscriptEditCubit> editing_;
  int total_ = 0, index_ = 0;
  bool isAwaited_ = false;
  struct Shown {
    int dataVersion = -1;
    quint64 words = 0;  ///< Their version.
    std::optional<quint64> selected = {};
    bool operator==(const Shown&) const = default;
  };
  Shown followed_;
  Subscription shownWords_;
};
