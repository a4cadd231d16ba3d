/*
 * Checks that the editor's fakes note a call in their log as one line, the method's name followed
 * by its arguments. Each test makes a call, through resultOf() where there is a result to wait
 * for, and then compares what take() hands over.
 */
#include <gtest/gtest.h>

#include "testing/result_of.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"
#include "ui_kit/views/editor/model/testing/fake_fix_word_timing_dialog_actions.h"
#include "ui_kit/views/editor/model/testing/fake_text_actions.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"

TEST(Fakes, NoteWhatTheyAreAskedFor) {
  FakeTranscriptViewerDelegate transcript;
  // The range {3, 6} is logged as 3-5, by the last index inside it and not by its end.
  resultOf(transcript.deleteAtIndices({3, 6}, {}));
  EXPECT_EQ(transcript.log.take(), QStringList{"deleteAtIndices 3-5 none"});
  FakeTimelineDelegate timeline;
  resultOf(timeline.cutTimeRange({Seconds(1), Seconds(2.5)}));
  EXPECT_EQ(timeline.log.take(), QStringList{"cutTimeRange 1-2.5"});
  FakeFixWordTimingDialogActions timing;
  // The flags timingChanged and gainChanged stay false here and don't appear in the log line.
  resultOf(timing.apply({.start = Milliseconds(10), .end = Milliseconds(20), .gain = {-3}}));
  EXPECT_EQ(timing.log.take(), QStringList{"apply 10 20 -3"});
  FakeTextActions text;
  // Both numbers are logged as they were passed, unlike those of {3, 6} above.
  resultOf(text.correct({1, 2}, "new", true));
  EXPECT_EQ(text.log.take(), QStringList{"correct 1-2 new true"});
}

TEST(Fakes, OfTheEditorsPageNoteWhatTheyAreAskedFor) {
  FakeEditorDocument document;
  resultOf(document.undo());
  EXPECT_EQ(document.log.take(), QStringList{"undo"});
  FakeEditorCompositions compositions;
  resultOf(compositions.rename("7", "Teaser"));
  EXPECT_EQ(compositions.log.take(), QStringList{"rename 7 Teaser"});
  // Renaming 7 leaves the active name as it was.
  EXPECT_EQ(compositions.activeName(), "Original");
  FakeEditorNotices notices;
  notices.cancel();
  EXPECT_EQ(notices.log.take(), QStringList{"cancel"});
  FakeEditorHost host;
  host.exportRange({Seconds(1), Seconds(2)});
  EXPECT_EQ(host.log.take(), QStringList{"exportRange 1-2"});
}
