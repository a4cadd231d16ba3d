// The rules around single calls of the engine.
#include <gtest/gtest.h>

#include "app/services/editor/clip_errors.h"
#include "app/services/editor/composition_namer.h"
#include "app/services/editor/editor_edit_service.h"
#include "app/services/editor/editor_playback_service.h"
#include "app/services/editor/editor_undo_service.h"
#include "bridge/wire/bridge_errors.h"
#include "bridge/wire/engine_failures.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"

namespace {

using namespace editor_operation;

// What the fake engine shares with a test: the calls it received, in order, and the playback state
// it reports.
struct Project {
  QStringList calls;
  PlaybackSnapshot playback;
};

struct EditorCalls : testing::Test {
  FakeEngine engine;
  std::shared_ptr<Project> project = std::make_shared<Project>();
  OrvoEditorHandle handle = engine.handle<OrvoEditorHandle>(project);
  OpenEditor editor = [this] { return handle; };

  // Empties the record, so each check sees only the calls since the one before.
  QStringList takeCalls() { return std::exchange(project->calls, {}); }
};

TEST_F(EditorCalls, AReplacementCoversAllThatLiesBetweenItsWords) {
  engine.on<textOnlyReplace>([](Project& project, quint64 first, quint64 last, const QString& text) {
    project.calls << QString("text %1-%2 %3").arg(first).arg(last).arg(text);
    // The two operations answer with different numbers, 8 and 9, so the result also tells which
    // one was used.
    return std::optional<quint64>(8);
  });
  engine.on<replaceSentences>([](Project& project, quint64 first, quint64 last, const QString& text) {
    project.calls << QString("speech %1-%2 %3").arg(first).arg(last).arg(text);
    return std::optional<quint64>(9);
  });
  // The indices come unsorted: the smallest and the largest, 3 and 7, bound the range, and 4,
  // which nobody named, is covered as well. The last argument chooses between text alone and
  // speech.
  EXPECT_EQ(resultOf(EditorEditService::replaceAtIndices(handle, {7, 3, 5}, "new", false)), 8);
  EXPECT_EQ(resultOf(EditorEditService::replaceAtIndices(handle, {4}, "new", true)), 9);
  // Without indices there is nothing to replace, and the engine is not called.
  EXPECT_EQ(resultOf(EditorEditService::replaceAtIndices(handle, {}, "new", false)), std::nullopt);
  EXPECT_EQ(takeCalls(), (QStringList{"text 3-7 new", "speech 4-4 new"}));
}

TEST_F(EditorCalls, ACommandOfTheAssistantGoesByTheNewestContext) {
  engine.on<textOnlyReplaceGuarded>(
      [](Project& project, quint64, quint64, const QString&, const std::optional<QString>& context) {
        project.calls << context.value_or("none");
        // Here the answer carries the context itself, while the history action below wraps it in
        // "execution_context". Both forms must be taken over.
        return GuardedEdit{1, R"({"revision":"2"})"};
      });
  engine.on<assistantHistoryAction>([](Project& project, bool, const QString& context) {
    project.calls << context;
    return QString(R"({"changed":true,"commit_id":"12","execution_context":{"revision":"3"}})");
  });
  const auto assistant = std::make_shared<AssistantExecutionContext>(Json{{"revision", "1"}});
  resultOf(EditorEditService::replaceAtIndices(handle, {0}, "new", false, assistant));
  EXPECT_EQ(resultOf(EditorUndoService::historyAction(handle, false, assistant)), (HistoryChange{true, 12}));
  // The edit went out with revision 1 and brought back 2, which the history action then sent. Its
  // own answer left revision 3 behind.
  EXPECT_EQ(takeCalls(), (QStringList{R"({"revision":"1"})", R"({"revision":"2"})"}));
  EXPECT_EQ(assistant->text(), R"({"revision":"3"})");

  // Both values have the wrong form: a text in place of a boolean, and a commit id that is no
  // number. They count as no change instead of failing.
  engine.on<assistantHistoryAction>(
      [](Project&, bool, const QString&) { return QString(R"({"changed":"true","commit_id":"twelve"})"); });
  EXPECT_EQ(resultOf(EditorUndoService::historyAction(handle, true, assistant)), HistoryChange());
}

TEST_F(EditorCalls, OnlyAnEmptyHistoryIsNoFailure) {
  // Both handlers throw the same type, so only the message can tell an empty history from a real
  // failure, which has to reach the caller.
  engine.on<undo>([](Project&) -> std::optional<quint64> { throw EngineException("Nothing to undo"); });
  engine.on<redo>([](Project&) -> std::optional<quint64> { throw EngineException("The project is closed"); });
  EXPECT_EQ(resultOf(EditorUndoService::undo(handle)), std::nullopt);
  EXPECT_THROW(resultOf(EditorUndoService::redo(handle)), EngineException);
}

TEST_F(EditorCalls, PlayingAtTheEndBeginsAgain) {
  engine.on<playbackSnapshot>([](Project& project) { return project.playback; });
  engine.on<playAudio>([](Project& project) { project.calls << "play"; });
  engine.on<seekAudio>([](Project& project, double to) { project.calls << QString::number(to); });
  // 0.06 seconds before the end still counts as the middle, and playing goes on at 9.94. At 9.96,
  // with 0.04 seconds left, it starts over at 0. Playing comes before the seek in both cases.
  project->playback = {.positionSeconds = 9.94, .durationSeconds = 10};
  resultOf(EditorPlaybackService::setPlayback(editor, PlaybackAction::Play));
  project->playback.positionSeconds = 9.96;
  resultOf(EditorPlaybackService::setPlayback(editor, PlaybackAction::Play));
  EXPECT_EQ(takeCalls(), (QStringList{"play", "9.94", "play", "0"}));

  // With a duration of zero there is nothing to play: the call throws before the engine hears of a
  // play or a seek.
  project->playback.durationSeconds = 0;
  EXPECT_THROW(resultOf(EditorPlaybackService::setPlayback(editor, PlaybackAction::Play)),
               std::runtime_error);
  EXPECT_EQ(takeCalls(), QStringList());
}

TEST_F(EditorCalls, AJumpMovesTheEnginesPlayheadToo) {
  // Half a second for each unit, so index 3 begins at 1.5 and index 4 at 2.
  engine.on<getUnitCumulativeStartTime>([](Project&, quint64 index) { return double(index) / 2; });
  engine.on<seekAudio>([](Project& project, double to) { project.calls << QString("seek %1").arg(to); });
  engine.on<playAudioFromUnitIndex>(
      [](Project& project, quint64 index) { project.calls << QString("play from %1").arg(index); });
  // Without playing, the jump seeks to the unit's time. With playing, the engine gets the index
  // instead, and no separate seek is made.
  EXPECT_EQ(resultOf(EditorPlaybackService::goToStateIndex(editor, 3, false)), (PlaybackPosition{1.5, 3}));
  EXPECT_EQ(resultOf(EditorPlaybackService::goToStateIndex(editor, 4, true)), (PlaybackPosition{2, 4}));
  EXPECT_EQ(takeCalls(), (QStringList{"seek 1.5", "play from 4"}));
}

TEST(CompositionNamer, FindsTheFirstFreeNumber) {
  EXPECT_EQ(CompositionNamer::deconflict("Take", {}), "Take");
  // The gap at 3 is filled although 4 is taken: the number is the first free one, not one above
  // the highest.
  EXPECT_EQ(CompositionNamer::deconflict("Take", {"Take", "Take (2)", "Take (4)"}), "Take (3)");
}

TEST(ClipErrors, AMissingClipIsRecognised) {
  // Uses the engine's own wording, so a change there that the pattern no longer fits shows up
  // here.
  EXPECT_TRUE(isClipNotFoundError(EngineException(clipNotFound("music_1"))));
  EXPECT_TRUE(isClipNotFoundError(EngineException("Clip `music_1` not found")));
  // Curly quotes and a small letter at the start of "clip" are accepted too.
  EXPECT_TRUE(isClipNotFoundError(EngineException("The clip \u201cmusic_1\u201d not found")));
  // Without quotes around the name the message does not count, and neither does one about
  // something other than a clip.
  EXPECT_FALSE(isClipNotFoundError(EngineException("Clip music_1 not found")));
  EXPECT_FALSE(isClipNotFoundError(EngineException("Project 'x' not found")));
}

}  // namespace
