#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQmlComponent>
#include <QQmlEngine>

/// What the kit's views need to know of the window around them. The program fills it in when it starts.
class WindowChrome : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool fullscreen READ fullscreen WRITE setFullscreen NOTIFY fullscreenChanged)
  /// More room above and below the content of strips along the top edge.
  Q_PROPERTY(double stripContentOffset READ stripContentOffset NOTIFY fullscreenChanged)
  /// What WindowDragWrap lays behind its content to let the window be dragged there. Without it, nothing.
  Q_PROPERTY(QQmlComponent* dragArea MEMBER dragArea_ NOTIFY dragAreaChanged)

 public:
  static WindowChrome& instance();
  static WindowChrome* create(QQmlEngine*, QJSEngine*);

  bool fullscreen() const { return fullscreen_; }
  void setFullscreen(bool fullscreen);
  double stripContentOffset() const { return fullscreen_ ? 4 : 0; }

 Q_SIGNALS:
  void fullscreenChanged();
  void dragAreaChanged();

 private:
  WindowChrome() = default;
  bool fullscreen_ = false;
  QQmlComponent* dragArea_ = nullptr;
};
