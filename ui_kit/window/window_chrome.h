#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQmlEngine>

/// What the strips along the window's upper edge have to know about it, and what they ask of it. The
/// program's start connects both with the window.
class WindowChrome : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool fullscreen READ fullscreen NOTIFY changed)
  /// The room that such a strip leaves above and below its content, beside its own.
  Q_PROPERTY(int stripContentOffset READ stripContentOffset NOTIFY changed)

 public:
  static WindowChrome& instance() {
    static WindowChrome chrome;
    return chrome;
  }
  static WindowChrome* create(QQmlEngine*, QJSEngine*) {
    QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
    return &instance();
  }

  bool fullscreen() const { return fullscreen_; }
  int stripContentOffset() const { return fullscreen_ ? 4 : 0; }
  void setFullscreen(bool fullscreen) {
    if (fullscreen == std::exchange(fullscreen_, fullscreen)) return;
    Q_EMIT changed();
  }

 Q_SIGNALS:
  void changed();
  /// A WindowDragArea was dragged, or clicked twice.
  void dragStarted();
  void zoomRequested();

 private:
  WindowChrome() = default;

  bool fullscreen_ = false;
};
