/*
 * Runs the whole editor page as a user would, with clicks, drags and keys, and reads the outcome
 * from the editor, its player and the recording behind the page. The engine works in the
 * background, so checks that depend on it poll with waitFor instead of reading a value once. One
 * test follows playback, search and deletion, the other walks through panels, popovers and window
 * sizes for pictures.
 */
#include "gallery/shell/gallery_recording.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"

// A person in the whole editor of a recording in the real engine, with a sound device that plays to nobody.
// The pictures are for people to look at.
struct WholeEditor : testing::Test {
  WholeEditor() {
    // Has to come before the view, because loading the page creates the recording, which starts to
    // open the engine.
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    view = std::make_unique<ViewDriver>("GalleryShell", "WholeEditorPage", QVariantMap(), QSize(1440, 900));
    editor = qobject_cast<EditorViewArea*>(view->item("wholeEditor"));
    recording = view->root()->findChild<GalleryRecording*>();
    // Opening may take up to a minute. This is an EXPECT because an ASSERT returns from its
    // function and can't be used in a constructor.
    EXPECT_TRUE(view->waitFor(
        [&] { return editor->viewer() && editor->lanes() && editor->player()->isReady(); }, 60'000));
  }
  // shoot() ends in light, and the theme outlives the test.
  ~WholeEditor() override { Theme::instance().setDark(true); }

  // The middle of a word as a point in the window. The word's rectangle is in the text column's
  // coordinates, so it goes through the surface to the scene. It is worked out anew for each call,
  // since scrolling and edits move words.
  QPoint at(int word) const {
    auto& surface = *editor->viewer()->property("surface").value<TranscriptSurface*>();
    return surface.mapToScene(surface.fromColumn(surface.flow().wordRect(word)).center()).toPoint();
  }
  double playhead() const { return recording->timeline()->playhead().value().count(); }
  quint32 wordCount() const { return recording->transcript()->transcript().size(); }
  void shoot(const char* name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view->shoot(QStringLiteral("%1-%2").arg(name, dark ? "dark" : "light"));
    }
  }

  std::unique_ptr<ViewDriver> view;
  EditorViewArea* editor = nullptr;
  GalleryRecording* recording = nullptr;
};

TEST_F(WholeEditor, IsUsedWithKeysAndMouse) {
  // A clicked word is where playback begins, and the marked word moves.
  view->click(at(20));
  // Words count in milliseconds and the player in seconds: a start of 12340 becomes 12.34.
  const double clicked = editor->viewer()->transcript().word(20).start.count() / 1000.0;
  EXPECT_TRUE(waitFor([&] { return std::abs(playhead() - clicked) < 0.06; }));
  EXPECT_TRUE(waitFor([&] { return std::abs(editor->player()->position() - clicked) < 0.06; }));
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Space);
  EXPECT_TRUE(waitFor([&] { return playhead() > clicked + 1; }));
  // No word counts as 0, which keeps waiting. From word 20 the mark has to get to 22 or further.
  EXPECT_TRUE(waitFor([&] { return recording->transcript()->effectiveStateIndex().value_or(0) > 21; }));
  view->key(Qt::Key_Space);
  EXPECT_TRUE(waitFor([&] { return !editor->player()->isActive(); }));

  // The search goes from one place to the next, and takes the playhead along.
  view->click("openSearch");
  // Keys sent before the search field has the focus would go to the editor instead.
  ASSERT_TRUE(waitFor([&] { return isTyping(&view->window()); }));
  view->type("had");
  // The second hit is read below, so there must be at least two.
  ASSERT_GT(editor->search()->count(), 1);
  view->key(Qt::Key_Return);
  const int found = editor->viewer()->searchHits()[1].word;
  const double start = editor->viewer()->transcript().word(found).start.count() / 1000.0;
  EXPECT_TRUE(waitFor([&] { return std::abs(playhead() - start) < 0.03; }));
  shoot("whole-editor-search");
  view->key(Qt::Key_Escape);

  // Words are deleted, and come back.
  const quint32 whole = wordCount();
  view->drag(at(24), at(26));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(waitFor([&] { return wordCount() < whole; }));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(waitFor([&] { return wordCount() == whole; }));
}

TEST_F(WholeEditor, Pictures) {
  ASSERT_TRUE(waitFor([&] { return !editor->lanes()->waveformMissing(); }));
  view->root()->setProperty("proposesEdits", true);
  shoot("whole-editor");
  view->click("editor_rail_tile_mixer");
  shoot("whole-editor-mixer");
  view->click("composition");
  shoot("whole-editor-compositions");
  // Closes what is open, so that the next click reaches its button.
  OverlayManager::instance().dismissAll();
  view->click("help");
  shoot("whole-editor-help");
  OverlayManager::instance().dismissAll();
  view->drag(at(24), at(26));
  view->rightClick(at(25));
  shoot("whole-editor-selection");
  view->click("menu Volume");
  shoot("whole-editor-volume");
  OverlayManager::instance().dismissAll();
  view->click("editor_rail_tile_mixer");
  shoot("whole-editor-rail-collapsed");
  view->window().resize(1300, 768);
  ASSERT_TRUE(view->waitUntilInSight("editor_rail_tile_assistant"));
  view->click("editor_rail_tile_assistant");
  shoot("whole-editor-smallest");
  // On a small screen too nothing lies over the player's buttons.
  view->window().resize(1024, 640);
  const auto left = [&](const char* name) { return view->item(name)->mapToScene({}).x(); };
  // The right edge of one item, its left edge plus its width, must lie before the left edge of the
  // next. The layout needs time after the resize, hence the wait; the check after it can then read
  // at once.
  EXPECT_TRUE(
      waitFor([&] { return left("playedTime") + view->item("playedTime")->width() < left("zoomOut"); }));
  EXPECT_LT(left("monitorVolume") + view->item("monitorVolume")->width(), left("skipBack"));
  shoot("whole-editor-small-screen");
}
