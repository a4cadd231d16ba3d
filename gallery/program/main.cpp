// Shows every control in every state, or the editor's views over a sample recording.
// Usage: tambrel_gallery [section|editor]
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickView>

#include "ui_kit/window/window_services.h"

int main(int argc, char** argv) {
  QGuiApplication application(argc, argv);
  QQuickView view;
  view.engine()->addImportPath(QStringLiteral("qrc:/qt/qml"));
  const QString shown = QString::fromLocal8Bit(argc > 1 ? argv[1] : "");
  const bool isEditor = shown == QLatin1String("editor");
  if (!isEditor && !shown.isEmpty()) view.setInitialProperties({{"shown", shown}});
  view.setSource(QUrl(isEditor ? QStringLiteral("qrc:/qt/qml/Orvo/GalleryEditor/EditorPage.qml")
                               : QStringLiteral("qrc:/qt/qml/Orvo/Gallery/GalleryPage.qml")));
  if (view.status() != QQuickView::Ready) return 1;
  view.setResizeMode(QQuickView::SizeRootObjectToView);
  view.setTitle(QStringLiteral("Gallery"));
  WindowServices::of(&view);
  view.show();
  return application.exec();
}
