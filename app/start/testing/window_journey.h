#pragma once

#include <QMimeData>

#include "app/state/editor_page/editor_page_parts.h"
#include "app/state/holders/window_holders.h"
#include "app/testing/journey.h"
#include "app/views/home/detail/recording_details.h"
#include "app/views/shell/window/app_navigator.h"
#include "app/views/shell/window/app_platform_menu.h"
#include "core/files/files.h"
#include "packages/file_picker/file_picker.h"
#include "testing/shoot_both.h"
#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"

namespace in_the_window {

/// A journey through the program with its whole window, in which nobody is signed in yet.
struct Journey : ::Journey {
  std::unique_ptr<WindowHolders> holders;
  std::unique_ptr<ViewDriver> view;
  std::unique_ptr<AppPlatformMenu> menu;

  // The window does both.
  void signIn() override {}
  void openAccount() override {}
  void TearDown() override {
    if (view) closeWindow();
    AppConfig::useBackend({});
  }

  void openWindow() {
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    holders = std::make_unique<WindowHolders>(session, auth, preferences);
    view = std::make_unique<ViewDriver>(
        "AppStart", "App", QVariantMap{{"holders", QVariant::fromValue(holders.get())}}, QSize(1300, 768));
    menu = std::make_unique<AppPlatformMenu>(view->window(), *holders);
  }
  void closeWindow() {
    menu.reset();
    if (AppNavigator* pages = AppNavigator::instance()) pages->popToFirst();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    view.reset();
    endProgram();
    holders.reset();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }

  bool createAccount() {
    if (!shows("signUp")) return false;
    view->click("signUp");
    if (!view->waitFor([&] { return !page.isEmpty(); })) return false;
    // A wire to the back end works on this thread, so the browser needs another one.
    links.emit(resultOf(onWorker([page = page] { return signInAt(page); })));
    return shows("importHere");
  }
  void drop(const QString& path, QPoint at) { drop(QStringList(path), at); }
  void drop(const QStringList& paths, QPoint at) {
    QList<QUrl> urls;
    for (const QString& path : paths) urls << QUrl::fromLocalFile(path);
    QMimeData files;
    files.setUrls(urls);
    QDragEnterEvent enter(at, Qt::CopyAction, &files, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view->window(), &enter);
    QDropEvent drop(at, Qt::CopyAction, &files, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view->window(), &drop);
  }
  bool shows(const QString& item) {
    return view->waitFor([&] { return view->find(item) && view->item(item)->isVisible(); }, 60'000);
  }
  bool says(const QString& item, const QString& words) {
    return view->waitFor(
        [&] { return view->find(item) && view->item(item)->property("text").toString().contains(words); },
        60'000);
  }
  /// Writes into a field once it has the focus: what holds it may still be opening.
  void write(const QString& field, const QString& text) {
    ASSERT_TRUE(view->waitFor(
        [&] {
          const QQuickItem* found = view->find(field);
          return found && found->hasActiveFocus();
        },
        60'000))
        << field.toStdString();
    view->type(text);
  }
  /// From the menu that a right click opens.
  void chooseFrom(const QString& item, const QString& action) {
    view->rightClick(item);
    ASSERT_TRUE(shows("action" + action));
    view->click("action" + action);
  }
  /// No notice lies over it, and its page has come to rest.
  bool isFree(const QQuickItem* button) {
    const QQuickItem* list = view->find("toasts");
    const auto isOver = [](const QQuickItem* notice) { return notice->isEnabled() && notice->height() > 0; };
    const QQuickItem* notices = list ? list->property("contentItem").value<QQuickItem*>() : nullptr;
    return button && button->isVisible() && !button->property("loading").toBool() &&
           button->mapRectToScene(button->boundingRect()).width() == button->width() &&
           (!notices || std::ranges::none_of(notices->childItems(), isOver));
  }
  /// From a recording's page into the editor.
  bool opensEditor() {
    if (!shows("edit") || !view->waitFor([&] { return isFree(view->find("edit")); }, 60'000)) return false;
    view->click("edit");
    return shows("viewer");
  }
  /// On its page on Home, which offers to edit it.
  RecordingDetails* shownRecording() {
    for (const QQuickItem* item = view->find("edit"); item; item = item->parentItem())
      if (auto* page = item->findChild<RecordingDetails*>()) return page;
    return nullptr;
  }
  void leaveEditor() {
    view->root()->findChild<EditorViewArea*>()->leave();
    EXPECT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 60'000));
  }
  void shootBoth(const QString& name) {
    QTest::qWait(300);  // Only for the picture: pages and words fade in.
    shootPage(*view, "journey-" + name);
  }
  /// Also in the smallest and the largest window that people work with.
  void shootAtAllSizes(const QString& name) {
    shootBoth(name);
    const QSize size = view->window().size();
    for (const QSize& other : {QSize(1024, 700), QSize(2560, 1440)}) {
      view->resize(other);
      ::shootBoth(*view, QStringLiteral("journey-%1-%2").arg(name).arg(other.width()));
    }
    view->resize(size);
  }

  // In the editor

  EditorViewArea* openEditor() { return view->root()->findChild<EditorViewArea*>(); }
  SoundTools& soundTools() {
    return *openEditor()->property("parts").value<EditorPageParts*>()->soundTools();
  }
  TranscriptEditCubit& editing() { return *soundTools().breaths()->editing(); }
  /// From Home into the editor, until the words and the player are there, and may be edited.
  bool edits() {
    return opensEditor() && view->waitFor(
                                [&] {
                                  return surface() && surface()->transcript().wordCount() > 0 &&
                                         openEditor()->player() &&
                                         !editing().state().project.isAnalyzingAudio;
                                },
                                60'000);
  }
  TranscriptSurface* surface() { return qobject_cast<TranscriptSurface*>(view->find("transcriptText")); }
  QPoint at(int word) {
    TranscriptSurface* text = surface();
    return text->mapToScene(text->fromColumn(text->flow().wordRect(word)).center()).toPoint();
  }
  QString text() {
    if (!surface()) return {};
    const auto& shown = surface()->transcript();
    return TranscriptUtils::textOf(shown, {0, shown.wordCount()});
  }
  int wordAt(const QString& word) {
    int found = -1;
    const auto& shown = surface()->transcript();
    shown.forEach({0, shown.wordCount()}, [&](const TranscriptWord& each, int index) {
      if (found < 0 && each.text.startsWith(word)) found = index;
    });
    return found;
  }
  bool reads(const QString& words, bool expected = true) {
    return view->waitFor([&] { return text().contains(words) == expected; }, 60'000);
  }

  // With the assistant

  /// Ends when the assistant has taken the request.
  void say(const QString& request) {
    const auto composer = [&] { return view->item("composer"); };
    const auto clicks = [&] {  // Until nothing that goes away lies over it.
      view->click("composer");
      return composer()->hasActiveFocus();
    };
    ASSERT_TRUE(view->waitFor(clicks, 60'000));
    view->type(request);
    const auto sends = [&] {  // It takes none while the sound is analysed.
      view->key(Qt::Key_Return);
      return composer()->property("text").toString().isEmpty();
    };
    ASSERT_TRUE(view->waitFor(sends, 60'000)) << composer()->property("text").toString().toStdString();
  }
  QQuickItem* chat() { return view->find("chat"); }
  /// The newest reply that can be seen: the lowest one. Rows above it may be made after it.
  QString reply() {
    QString newest;
    double lowest = 0;
    const std::function<void(QQuickItem*)> look = [&](QQuickItem* at) {
      const double y = at->mapToItem(chat(), QPointF()).y();
      if (at->objectName() == "reply" && at->isVisible() && (newest.isEmpty() || y > lowest)) {
        newest = at->property("markdown").toString();
        lowest = y;
      }
      for (QQuickItem* child : at->childItems()) look(child);
    };
    if (chat()) look(chat());
    return newest;
  }
};

}  // namespace in_the_window
