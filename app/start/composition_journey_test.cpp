#include "app/start/testing/window_journey.h"

namespace in_the_window {

TEST_F(Journey, AnotherCompositionLeavesTheToolsAsTheyAre) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(edits());
  EditorViewArea* editor = openEditor();
  const auto* compositions = editor->property("compositions").value<EditorCompositions*>();
  const auto becomes = [&](const std::function<bool()>& condition) {
    return view->waitFor(condition, 20'000);
  };

  // Two compositions, which differ at both ends.
  view->doubleClick(at(wordAt("Welcome")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("Welcome", false));
  const QString first = compositions->activeId();
  view->click("composition");
  view->rightClick("composition" + first);
  view->click("actionDuplicate");
  ASSERT_TRUE(becomes([&] { return compositions->activeId() != first; }));
  const QString second = compositions->activeId();
  view->doubleClick(at(wordAt("city")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("city", false));
  const auto choosesTheOther = [&] {
    const QString other = compositions->activeId() == first ? second : first;
    view->click("composition");
    view->click("composition" + other);
    return becomes([&] { return compositions->activeId() == other && reads("city", other == first); });
  };

  ASSERT_TRUE(shows("composer"));
  view->click("composer");
  view->type("remove the");
  const auto request = [&] { return view->item("composer")->property("text").toString(); };
  const auto* rail = editor->property("rail").value<QQuickItem*>();
  const auto openTool = [&] { return rail->property("visibleTabId").toString(); };
  const auto selected = [&] {
    return TranscriptUtils::textOf(surface()->transcript(), surface()->selection().selection());
  };
  view->doubleClick(at(wordAt("history")));
  ASSERT_EQ(selected(), "history");
  for (const QString tool : {"assistant", "mixer", "velmor", "effects", "spatial"}) {
    if (openTool() != tool) view->click("editor_rail_tile_" + tool);
    ASSERT_TRUE(choosesTheOther());
    EXPECT_EQ(openTool(), tool);
    EXPECT_EQ(selected(), "history");
  }
  view->click("editor_rail_tile_spatial");
  ASSERT_EQ(openTool(), "");
  ASSERT_TRUE(choosesTheOther());
  EXPECT_EQ(openTool(), "") << "the panel was closed";
  EXPECT_EQ(editor->property("rail").value<QQuickItem*>(), rail);
  view->click("editor_rail_tile_assistant");
  EXPECT_EQ(request(), "remove the");

  // Playback begins where the selection lies now, and keys delete what is selected.
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("history", false));
}

}  // namespace in_the_window
