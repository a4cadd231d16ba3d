// Shows every control in every state, or the editor's views over a sample recording.
// Usage: tambrel_gallery [section|timeline|transcript|editor]
#include <QGuiApplication>
#include <QQmlEngine>
#include <QQuickView>

#include "ui_kit/window/window_services.h"

int main(int argc, char** argv) {
  QGuiApplication application(argc, argv);
  QQuickView view;
  view.engine()->addImportPath(QStringLiteral("qrc:/qt/qml"));
  // Without an argument this stays empty, and the gallery page opens with no section given to it.
  const QString shown = QString::fromLocal8Bit(argc > 1 ? argv[1] : "");
  QString page = QStringLiteral("Gallery/GalleryPage");
  if (shown == QLatin1String("editor"))
    page = QStringLiteral("GalleryShell/WholeEditorPage");
  else if (shown == QLatin1String("timeline"))
    page = QStringLiteral("GalleryEditor/EditorPage");
  else if (shown == QLatin1String("transcript"))
    page = QStringLiteral("GalleryTranscript/TranscriptPage");
  else if (!shown.isEmpty())
    view.setInitialProperties({{"shown", shown}});
  // For "editor" this is qrc:/qt/qml/Orvo/GalleryShell/WholeEditorPage.qml. The initial properties
  // have to be set before this call, because it creates the root object that receives them.
  view.setSource(QUrl(QStringLiteral("qrc:/qt/qml/Orvo/%1.qml").arg(page)));
  // A qrc address loads at once, so the status is final here; a page that failed ends the program
  // with code 1.
  if (view.status() != QQuickView::Ready) return 1;
  view.setResizeMode(QQuickView::SizeRootObjectToView);
  view.setTitle(QStringLiteral("Gallery"));
  WindowServices::of(&view);
  view.show();
  return application.exec();
}
