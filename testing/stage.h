#pragma once

#include <QCoreApplication>
#include <QQmlComponent>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>
#include <memory>
#include <stdexcept>

/// For benchmarks: a window that draws without a graphics card, and the view that is made in it.
class Stage {
 public:
  explicit Stage(const QByteArray& view, QSize size = {1200, 900}) {
    if (QQuickWindow::sceneGraphBackend() != "software") QQuickWindow::setSceneGraphBackend("software");
    window_ = std::make_unique<QQuickWindow>();
    window_->resize(size);
    window_->show();
    while (!window_->isExposed()) QCoreApplication::processEvents();
    engine_.addImportPath("qrc:/qt/qml");
    component_.setData("import QtQuick\nimport Orvo.Kit\n" + view, QUrl("qrc:/bench.qml"));
    if (!component_.isReady()) throw std::runtime_error(component_.errorString().toStdString());
  }
  /// The rows of a list that is gone must not outlive their engine.
  ~Stage() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

  std::unique_ptr<QQuickItem> make(const QVariantMap& inputs = {}) {
    std::unique_ptr<QQuickItem> view(
        qobject_cast<QQuickItem*>(component_.createWithInitialProperties(inputs)));
    view->setParentItem(window_->contentItem());
    return view;
  }
  /// Moves the pointer to a place in the window, with these buttons held.
  void point(QEvent::Type type, QPointF place, Qt::MouseButtons held = Qt::NoButton) {
    const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
    QMouseEvent event(type, place, window_->mapToGlobal(place), button, held, Qt::NoModifier);
    QCoreApplication::sendEvent(window_.get(), &event);
  }
  /// Draws what has changed.
  void nextFrame() {
    QEvent frame(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(window_.get(), &frame);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }

 private:
  QQmlEngine engine_;
  QQmlComponent component_{&engine_};
  std::unique_ptr<QQuickWindow> window_;
};
