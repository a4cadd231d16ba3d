#pragma once

#include <QPointer>
#include <QQuickWindow>

#include "ui_kit/views/editor/model/page/editor_compositions.h"
#include "ui_kit/views/editor/model/page/editor_document.h"

/// The order in which an editor comes up, a frame for each step, so that none holds the window for long: an
/// empty page, the view of the text, the text, and all that can wait for it. It comes up once. What is loaded
/// later, as another composition is, only changes what the views show.
class EditorStart : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")
  /// The recording was opened, and has the composition to begin with: its views can be made.
  Q_PROPERTY(bool opened READ isOpened NOTIFY changed)
  /// The view of the text has been on screen, and takes its words.
  Q_PROPERTY(bool written READ isWritten NOTIFY changed)
  /// The text has been on screen.
  Q_PROPERTY(bool settled READ isSettled NOTIFY changed)

 public:
  /// `composition` is chosen as soon as the recording is open; empty for the current one.
  EditorStart(EditorDocument& document, EditorCompositions& compositions, QString composition);

  bool isOpened() const { return opened_; }
  bool isWritten() const { return written_; }
  bool isSettled() const { return settled_; }
  void setWindow(QQuickWindow* window);
  /// The text waits for this, and the window for nothing.
  Task<> prepare(Task<> text);
  /// Whether only frames are still to come before the text. Then it gets this key after them.
  bool keep(const QKeyEvent& key);

 Q_SIGNALS:
  void changed();

 private:
  void drawn();
  void advance();
  void open();
  Task<> choose(QString composition);

  EditorDocument& document_;
  EditorCompositions& compositions_;
  QString composition_;
  QPointer<QQuickWindow> window_;
  std::vector<std::unique_ptr<QKeyEvent>> keys_;
  bool isChoosing_ = false, isPreparing_ = false;
  bool framed_ = false;  ///< What the last step brought has been on screen.
  bool opened_ = false, written_ = false, settled_ = false;
};
