#pragma once

#include <QPointer>
#include <QQuickWindow>

#include "ui_kit/views/editor/model/page/editor_compositions.h"
#include "ui_kit/views/editor/model/page/editor_document.h"

/// The order in which an editor comes up: first an empty page, with the next frame its text, and with the one
/// behind it all that can wait. So none of them holds the window for long. It comes up once. What is loaded
/// later, as another composition is, only changes what the views show.
class EditorStart : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")
  /// The recording was opened, and has the composition to begin with: its views can be made.
  Q_PROPERTY(bool opened READ isOpened NOTIFY changed)
  /// The text has been on screen.
  Q_PROPERTY(bool settled READ isSettled NOTIFY changed)

 public:
  /// `composition` is chosen as soon as the recording is open; empty for the current one.
  EditorStart(EditorDocument& document, EditorCompositions& compositions, QString composition);

  bool isOpened() const { return opened_; }
  bool isSettled() const { return settled_; }
  void setWindow(QQuickWindow* window);

 Q_SIGNALS:
  void changed();

 private:
  void drawn();
  void open();
  Task<> choose(QString composition);

  EditorDocument& document_;
  EditorCompositions& compositions_;
  QString composition_;
  QPointer<QQuickWindow> window_;
  bool framed_ = false, isChoosing_ = false, opened_ = false, settled_ = false;
};
