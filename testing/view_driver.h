#pragma once

#include <gtest/gtest.h>

#include <QDir>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickView>
#include <QTest>
#include <functional>
#include <stdexcept>

#include "testing/wait_for.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/reading_time.h"
#include "ui_kit/window/window_services.h"

/// Loads one view into a window without a screen and uses it as a person would.
///
///   ViewDriver view("Kit", "OrvoButton", {{"label", "Save"}});
///   view.click("save");
///   EXPECT_TRUE(view.waitFor([&] { return saved; }));
class ViewDriver {
 public:
  /// `type` is a view of the module Orvo.`module`; `inputs` are its properties. Throws when it can't be
  /// loaded.
  ViewDriver(const QString& module, const QString& type, const QVariantMap& inputs = {}, QSize size = {}) {
    load(inputs, size,
         [&] { view_.setSource(QUrl(QStringLiteral("qrc:/qt/qml/Orvo/%1/%2.qml").arg(module, type))); });
  }
  /// A view written in the test itself, for controls that need a small scene around them.
  explicit ViewDriver(const QByteArray& qml, const QVariantMap& inputs = {}, QSize size = {}) {
    load(inputs, size, [&] {
      auto* component = new QQmlComponent(view_.engine(), &view_);
      component->setData(qml, QUrl(QStringLiteral("qrc:/inline.qml")));
      if (!component->isReady()) throw std::runtime_error(component->errorString().toStdString());
      QObject* root = component->createWithInitialProperties(inputs);
      if (root)
        view_.setContent(component->url(), component, root);
      else
        throw std::runtime_error(component->errorString().toStdString());
    });
  }

  /// The next test begins without notices. All views go at once, before what they show.
  ~ViewDriver() {
    OrvoToast::reset();
    view_.setSource({});
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }

  QQuickView& window() { return view_; }
  QQuickItem* root() const { return view_.rootObject(); }

  /// The item with this objectName, also in delegates and overlays. Null when there is none.
  QQuickItem* find(const QString& name) const { return search(view_.contentItem(), name); }
  /// The item with this objectName. A missing one ends the test with its name.
  QQuickItem* item(const QString& name) const {
    if (auto* found = find(name)) return found;
    throw std::runtime_error("no item named " + name.toStdString());
  }
  /// Where to point at an item. As a person would, this waits until it is there.
  QPoint middle(const QString& name) const {
    waitFor([&] { return find(name); });
    const QQuickItem* found = item(name);
    return found->mapToScene(found->boundingRect().center()).toPoint();
  }

  void click(const QString& name, Qt::KeyboardModifiers modifiers = {}) {
    waitFor([&] { return find(name) && ReadingTime::isAllRead(); });  // It may move until then.
    click(middle(name), modifiers);
  }
  /// As a person does, this reads what has come up before it clicks.
  void click(QPoint at, Qt::KeyboardModifiers modifiers = {}) {
    waitFor(&ReadingTime::isAllRead);
    QTest::mouseClick(&view_, Qt::LeftButton, modifiers, at);
  }
  void rightClick(const QString& name) { rightClick(middle(name)); }
  void rightClick(QPoint at) {
    waitFor(&ReadingTime::isAllRead);
    QTest::mouseClick(&view_, Qt::RightButton, {}, at);
  }
  void doubleClick(const QString& name) {
    waitFor([&] { return find(name) && ReadingTime::isAllRead(); });
    doubleClick(middle(name));
  }
  void doubleClick(QPoint at) { QTest::mouseDClick(&view_, Qt::LeftButton, {}, at); }
  void hover(const QString& name) { hover(middle(name)); }
  /// Also moves what press() holds.
  void hover(QPoint at) { QTest::mouseMove(&view_, at); }
  void press(QPoint at, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers modifiers = {}) {
    QTest::mousePress(&view_, button, modifiers, at);
  }
  void release(QPoint at, Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers modifiers = {}) {
    QTest::mouseRelease(&view_, button, modifiers, at);
  }
  void drag(QPoint from, QPoint to, int steps = 5) {
    QTest::mousePress(&view_, Qt::LeftButton, {}, from);
    for (int i = 1; i <= steps; i++) QTest::mouseMove(&view_, from + (to - from) * i / steps);
    QTest::mouseRelease(&view_, Qt::LeftButton, {}, to);
  }
  /// Another window takes the focus for a moment.
  void interrupt() {
    QWindow other;
    for (QWindow* next : {&other, static_cast<QWindow*>(&view_)}) {
      next->show();
      next->requestActivate();
      EXPECT_TRUE(QTest::qWaitForWindowActive(next, 30'000));
    }
  }
  void wheel(const QString& name, QPoint angleDelta, Qt::KeyboardModifiers modifiers = {}) {
    wheel(middle(name), angleDelta, modifiers);
  }
  void wheel(QPoint at, QPoint angleDelta, Qt::KeyboardModifiers modifiers = {}) {
    QWheelEvent event(at, view_.mapToGlobal(at), {}, angleDelta, Qt::NoButton, modifiers, Qt::NoScrollPhase,
                      false);
    QCoreApplication::sendEvent(&view_, &event);
  }
  void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(&view_, key, modifiers); }
  void type(const QString& text) {
    for (const QChar letter : text) QTest::keyClick(&view_, letter.toLatin1());
  }

  /// Runs the event loop until the condition holds. False when it didn't within the limit.
  template <class Condition>
  static bool waitFor(Condition condition, int milliseconds = 30'000) {
    return ::waitFor(condition, milliseconds);
  }
  /// Runs the event loop until the item lies wholly inside the window, as one that slides in does.
  bool waitUntilInSight(const QString& name) const {
    return waitFor([&] {
      const QQuickItem* found = find(name);
      return found &&
             view_.contentItem()->boundingRect().contains(found->mapRectToScene(found->boundingRect()));
    });
  }
  /// The page has taken the new size when this returns.
  void resize(QSize size) {
    view_.resize(size);
    EXPECT_TRUE(waitFor([&] { return root()->size() == size; }));
  }
  /// Saves the window as shots/NAME.png in the build folder. Open the picture and look at it.
  void shoot(const QString& name) {
    QTest::qWait(150);
    QDir().mkpath(QStringLiteral("shots"));
    view_.grabWindow().save(QStringLiteral("shots/%1.png").arg(name));
  }

 private:
  void load(const QVariantMap& inputs, QSize size, const std::function<void()>& fill) {
    view_.engine()->addImportPath(QStringLiteral("qrc:/qt/qml"));
    view_.setInitialProperties(inputs);
    fill();
    if (view_.status() != QQuickView::Ready) throw std::runtime_error("the view didn't load");
    if (!size.isEmpty()) {
      view_.setResizeMode(QQuickView::SizeRootObjectToView);
      view_.resize(size);
    }
    WindowServices::of(&view_);
    view_.show();
    view_.requestActivate();
    if (!QTest::qWaitForWindowActive(&view_, 30'000)) throw std::runtime_error("the window didn't open");
  }
  static QQuickItem* search(QQuickItem* at, const QString& name) {
    if (at->objectName() == name) return at;
    for (QQuickItem* child : at->childItems())
      if (auto* hit = search(child, name)) return hit;
    return nullptr;
  }

  QQuickView view_;
};
