#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQmlEngine>

/// Whether the desktop asks its programs to move as little as they can. Views then jump to where they would
/// have slid or faded to: `duration: Motion.reduced ? 0 : 120`.
class Motion : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool reduced READ reduced WRITE setReduced NOTIFY changed)

 public:
  static Motion& instance() {
    static Motion motion;
    return motion;
  }
  static Motion* create(QQmlEngine*, QJSEngine*) {
    QJSEngine::setObjectOwnership(&instance(), QJSEngine::CppOwnership);
    return &instance();
  }

  bool reduced() const { return reduced_; }
  void setReduced(bool reduced) {
    if (reduced == reduced_) return;
    reduced_ = reduced;
    Q_EMIT changed();
  }

 Q_SIGNALS:
  void changed();

 private:
  Motion() = default;

  bool reduced_ = false;
};
