/*
 * Takes a test from Home into the editor and lets it act on the words shown there. The text
 * helpers look up the surface on each call and use it unchecked, so edits() must have succeeded
 * first. Edits reach the text with a delay, which is why reads() waits while text() and wordAt()
 * answer at once.
 */
#pragma once

#include "app/start/window_journey.h"
#include "ui_kit/views/editor/model/transcript_utils.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"

namespace in_the_window {

/// At the text of the open editor.
struct EditJourney : Journey {
  void openWindow() {
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    Journey::openWindow();
  }
  /// No notice lies over it, and its page has come to rest.
  bool isFree(const QQuickItem* button) {
    const QQuickItem* list = view->find("toasts");
    const auto isOver = [](const QQuickItem* notice) { return notice->isEnabled() && notice->height() > 0; };
    const QQuickItem* notices = list ? list->property("contentItem").value<QQuickItem*>() : nullptr;
    // A page that is still scaled maps the button to another width: 100 at a scale of 0.95 gives
    // 95.
    return button && button->mapRectToScene(button->boundingRect()).width() == button->width() &&
           (!notices || std::ranges::none_of(notices->childItems(), isOver));
  }
  /// From Home into the editor, until the words are there.
  bool edits() {
    if (!shows("edit") || !view->waitFor([&] { return isFree(view->find("edit")); }, 10'000)) return false;
    view->click("edit");
    return view->waitFor([&] { return surface() && surface()->transcript().wordCount() > 0; }, 20'000);
  }
  void leave() {
    view->root()->findChild<EditorViewArea*>()->leave();
    EXPECT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 20'000));
  }
  TranscriptSurface* surface() { return qobject_cast<TranscriptSurface*>(view->find("transcriptText")); }
  QPoint at(int word) {
    TranscriptSurface* text = surface();
    return text->mapToScene(text->fromColumn(text->flow().wordRect(word)).center()).toPoint();
  }
  QString text() {
    const auto& shown = surface()->transcript();
    return TranscriptUtils::textOf(shown, {0, shown.wordCount()});
  }
  int wordAt(const QString& word) {
    int found = -1;
    const auto& shown = surface()->transcript();
    shown.forEach({0, shown.wordCount()}, [&](const TranscriptWord& each, int index) {
      // The first match wins, and -1 means none. As only the start is compared, "city" also finds
      // "city." at the end of a sentence.
      if (found < 0 && each.text.startsWith(word)) found = index;
    });
    return found;
  }
  bool reads(const QString& words, bool expected = true) {
    return view->waitFor([&] { return text().contains(words) == expected; }, 20'000);
  }
};

}  // namespace in_the_window
