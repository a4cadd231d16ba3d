/*
 * Two compositions of one recording are made to differ, then chosen in turn while a tool is open,
 * a word is selected and a request is half written. What the user had must stay: the open tool,
 * the selected word, the written text. The second half takes the selection to the player and the
 * timeline, where playback ends at the mark and a marked range follows its sound through an undo.
 * The checks rely on the compositions' texts, so the edits at the start decide what the later ones
 * find.
 */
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
  // The copy becomes the active one, so its id can be read only after the change.
  ASSERT_TRUE(becomes([&] { return compositions->activeId() != first; }));
  const QString second = compositions->activeId();
  // These go from the copy alone. Without "program", "history" is its eighth word but the ninth in
  // the first composition, so a selection kept by its index would land on another word. "city"
  // tells the two texts apart below.
  for (const QString word : {"city", "program"}) {
    view->doubleClick(at(wordAt(word)));
    view->key(Qt::Key_Delete);
    ASSERT_TRUE(reads(word, false));
  }
  const auto choosesTheOther = [&] {
    const QString other = compositions->activeId() == first ? second : first;
    view->click("composition");
    view->click("composition" + other);
    // The id and the text must both have changed; the first composition is the one that still has
    // "city".
    return becomes([&] { return compositions->activeId() == other && reads("city", other == first); });
  };

  ASSERT_TRUE(shows("composer"));
  view->click("composer");
  write("composer", "remove the");
  const auto request = [&] { return view->item("composer")->property("text").toString(); };
  const auto* rail = editor->property("rail").value<QQuickItem*>();
  const auto openTool = [&] { return rail->property("visibleTabId").toString(); };
  const auto selected = [&] {
    return TranscriptUtils::textOf(surface()->transcript(), surface()->selection().selection());
  };
  view->doubleClick(at(wordAt("history")));
  ASSERT_EQ(selected(), "history");
  for (const QString tool : {"assistant", "mixer", "velmor", "effects", "spatial"}) {
    // A click on the tile of the open tool would close it, as the step after this loop does on
    // purpose.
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
  // The request was written before six changes of composition, which end at the copy again.
  EXPECT_EQ(request(), "remove the");

  // Playback keeps to where the selection lies now, and keys delete what is selected.
  const EditorMark& mark = editor->property("timeline").value<TimelineDelegate*>()->mark();
  OrvoAudioPlayerState& player = *editor->player();
  // The player must have stopped there; passing the place while playing doesn't count.
  const auto playsTo = [&](double end) {
    return becomes([&] { return !player.isActive() && std::abs(player.position() - end) < 0.2; });
  };
  // A copy, since the mark itself is emptied by Escape further down while the old end is still
  // compared. Without a marked time the empty range fails the checks below.
  const TimeRange heard = mark.time().value_or(TimeRange());
  const TranscriptWord word = surface()->transcript().word(wordAt("history"));
  EXPECT_EQ(std::chrono::round<Milliseconds>(heard.start), word.start);
  view->key(Qt::Key_Space);
  EXPECT_TRUE(becomes([&] { return player.isActive(); }));
  EXPECT_TRUE(playsTo(heard.end.count()));
  // Playback already rests at the mark's end, so skipping must not go past it. Once Escape has
  // cleared the mark, the same skip reaches the end of everything.
  player.skipForward();
  EXPECT_TRUE(playsTo(heard.end.count()));
  view->key(Qt::Key_Escape);
  EXPECT_EQ(mark.kind(), EditorMark::Kind::Nothing);
  player.skipForward();
  EXPECT_TRUE(playsTo(player.duration()));

  // A range of the timeline stays on its sound, whatever changes before it.
  view->doubleClick(at(wordAt("talk")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("talk", false));
  const VideoTimelineArea& lanes = *editor->lanes();
  const auto atTime = [&](Milliseconds time) {
    return lanes.mapToScene({lanes.geometry().xOf(time), lanes.mediaStrip().center().y()}).toPoint();
  };
  // Read after "talk" is gone, as the deletion moves the words behind it to earlier times.
  const TranscriptWord history = surface()->transcript().word(wordAt("history"));
  view->drag(atTime(history.start - Milliseconds(20)), atTime(history.end + Milliseconds(20)));
  ASSERT_EQ(mark.kind(), EditorMark::Kind::Range);
  // Bringing "talk" back moves "history" later. The range must move along, or Delete would cut
  // what now lies at the old times.
  view->key(Qt::Key_Z, Qt::ControlModifier);
  ASSERT_TRUE(reads("talk"));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("history", false));
  EXPECT_TRUE(text().contains("we talk about the of the")) << text().toStdString();
}

}  // namespace in_the_window
