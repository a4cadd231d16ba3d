// Shows every control in every state. Usage: tambrel_gallery [section]
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickView>

#include "ui_kit/window/window_services.h"

int main(int argc, char** argv) {
  QGuiApplication application(argc, argv);
  QQuickView view;
  view.engine()->addImportPath(QStringLiteral("qrc:/qt/qml"));
  if (argc > 1) view.setInitialProperties({{"shown", QString::fromLocal8Bit(argv[1])}});
  view.setSource(QUrl(QStringLiteral("qrc:/qt/qml/Orvo/Gallery/GalleryPage.qml")));
  if (view.status() != QQuickView::Ready) return 1;
  view.setResizeMode(QQuickView::SizeRootObjectToView);
  view.setTitle(QStringLiteral("Gallery"));
  WindowServices::of(&view);
  view.show();
  return application.exec();
}
