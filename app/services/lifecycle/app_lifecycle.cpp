/*
 * Passes the application's active state on to one shared object; QGuiApplication must exist at the
 * first call, which connects them.
 */
#include "app/services/lifecycle/app_lifecycle.h"

#include <QGuiApplication>

AppLifecycle& AppLifecycle::instance() {
  static AppLifecycle lifecycle = [] {
    QObject::connect(
        qGuiApp, &QGuiApplication::applicationStateChanged, qGuiApp,
        [](Qt::ApplicationState state) { lifecycle.setResumed(state == Qt::ApplicationActive); });
    return AppLifecycle();
  }();
  return lifecycle;
}
