#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <optional>

#include "core/state/edit_result.h"
#include "core/values/units.h"
#include "core/waiting/task.h"

/// The recording that the editor shows. Its text, its engine and its length come with
/// TranscriptViewerDelegate and TimelineDelegate.
class EditorDocument : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the application")
  Q_PROPERTY(QString title READ title NOTIFY titleChanged)
  /// Its project is being opened. Afterwards the timeline has an engine, unless opening failed.
  Q_PROPERTY(bool loading READ isLoading NOTIFY loadingChanged)
  /// What it waits for before that. Empty: nothing.
  Q_PROPERTY(QString loadingHint READ loadingHint NOTIFY loadingChanged)
  Q_PROPERTY(bool canUndo READ canUndo NOTIFY historyChanged)
  Q_PROPERTY(bool canRedo READ canRedo NOTIFY historyChanged)

 public:
  using QObject::QObject;

  virtual QString title() const = 0;
  virtual bool isLoading() const = 0;
  virtual QString loadingHint() const { return {}; }
  virtual bool canUndo() const = 0;
  virtual bool canRedo() const = 0;

  virtual Task<EditResult> undo() = 0;
  virtual Task<EditResult> redo() = 0;
  /// Before the editor is left. Ends when nothing is unsaved, or when that failed.
  virtual Task<> save() = 0;

  // Playback. The player plays through the engine itself and tells here where it is.

  virtual void reportPosition(Seconds position, std::optional<qint64> stateIndex, bool isSeek) = 0;
  virtual void reportPlaying(bool playing) = 0;
  /// The user plays or pauses: that holds, whatever was to become of playback.
  virtual void takePlayback() = 0;
  /// Plays a range between its neighbours, to hear a level. Gives how long that lasts; nothing when it
  /// doesn't play.
  virtual Task<std::optional<Milliseconds>> playInContext(TimeRange range) = 0;
  virtual Task<> endPlayInContext() = 0;

 Q_SIGNALS:
  void titleChanged();
  void loadingChanged();
  void historyChanged();
};
