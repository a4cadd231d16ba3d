#pragma once

#include <QPointer>
#include <QQuickWindow>

#include "ui_kit/views/editor/model/page/editor_compositions.h"
#include "ui_kit/views/editor/model/page/editor_document.h"

/// The order in which an editor comes up: first the text, with the next frame all that can wait for it.
class EditorStart : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")
  /// The recording is open: its text can be shown.
  Q_PROPERTY(bool ready READ isReady NOTIFY changed)
  /// The text has been on screen.
  Q_PROPERTY(bool settled READ isSettled NOTIFY changed)

 public:
  /// `composition` is chosen as soon as the recording is open; empty for the current one.
  EditorStart(EditorDocument& document, EditorCompositions& compositions, QString composition);

  bool isReady() const { return !document_.isLoading(); }
  bool isSettled() const { return settled_; }
  void setWindow(QQuickWindow* window);

 Q_SIGNALS:
  void changed();

 private:
  void follow();
  void settle();

  EditorDocument& document_;
  EditorCompositions& compositions_;
  QString composition_;
  QPointer<QQuickWindow> window_;
  bool settled_ = false;
};
