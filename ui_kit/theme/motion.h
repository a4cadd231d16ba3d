#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQmlEngine>
#include <QTimer>
#include <chrono>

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
  /// Comes while anybody listens. What only shows that something runs moves with it: one picture of the
  /// window is enough for all of it then, and where no graphics card draws, that work has the processor for
  /// itself.
  void beat();

 protected:
  void connectNotify(const QMetaMethod& signal) override {
    if (signal == QMetaMethod::fromSignal(&Motion::beat) && !beats_.isActive()) beats_.start();
  }

 private:
  Motion() {
    beats_.setInterval(std::chrono::milliseconds(40));
    connect(&beats_, &QTimer::timeout, this,
            [this] { isSignalConnected(QMetaMethod::fromSignal(&Motion::beat)) ? beat() : beats_.stop(); });
  }

  bool reduced_ = false;
  QTimer beats_;
};
