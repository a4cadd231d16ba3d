/*
 * Runs TextCorrections, and DeletionTrims beside it, against a fake delegate that logs its calls
 * and gives prepared answers. A test shows a text written in a short notation, starts edits on it,
 * and compares the logged calls, the shown text or the latest notice. To make the shown text lag
 * behind, a test changes the delegate's transcript without loading it, or has the content hold on
 * to its words. Notices go to one shared toast object, which is why they are reset between cases.
 */
#include "ui_kit/views/editor/transcript/editing/text_corrections.h"

#include <gtest/gtest.h>

#include <QTest>

#include "testing/result_of.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"
#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/editor/transcript/editing/deletion_trims.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

/// Answers each replacement with the next result.
struct Replacing : FakeTranscriptViewerDelegate {
  QList<SpeechResult> results;
  Task<SpeechResult> replaceAtIndices(UnitRange words, QString text, bool regenerate) override {
    // Once the list is used up, the last answer stays in `speech` and is given again.
    if (!results.isEmpty()) speech = results.takeFirst();
    return FakeTranscriptViewerDelegate::replaceAtIndices(words, text, regenerate);
  }
};

struct Correcting : testing::Test {
  Replacing delegate;
  std::shared_ptr<TranscriptContent> content = std::make_shared<TranscriptContent>(delegate);
  std::shared_ptr<TextCorrections> corrections =
      std::make_shared<TextCorrections>(delegate, content, TranscriptNotices());

  // Loads the content right away, so shown and newest text agree until a test changes
  // delegate.shown. Ids count up from firstId.
  void show(const QString& text, quint64 firstId = 1) {
    delegate.shown = makeTranscript(unitsOf(text, firstId));
    content->load();
  }
  // The toasts outlive the fixture, and would otherwise show up in the next test.
  ~Correcting() override { OrvoToast::reset(); }
  // The latest notice as title|message, or an empty string without any. "You're offline|" thus
  // matches the whole title and leaves the message open.
  static QString notice() {
    const auto& notices = OrvoToast::instance().rows();
    return notices.empty() ? QString() : notices.back().title + u'|' + notices.back().message;
  }
};

const SpeechResult failed{.outcome = EditResult::Failed}, cancelled{.outcome = EditResult::Cancelled},
    offline{.outcome = EditResult::Failed, .isOffline = true}, refused{.outcome = EditResult::Refused};

}  // namespace

// The text has "la" three times. A refused or failed place doesn't keep the third from being
// tried, so there are 3 calls. A cancellation at the second place ends it after 2 calls without a
// notice, and being offline ends it after the first.
TEST_F(Correcting, EverywhereTellsWhatBecameOfEachPlace) {
  const struct {
    QList<SpeechResult> results;
    int calls;
    QString notice;
  } cases[] = {{{{}, {}, {}}, 3, ""},
               {{{}, refused, {}}, 3, "Some words were not corrected|1 of 3 could not be changed"},
               {{{}, failed, {}}, 3, "Some words were not corrected|1 of 3 could not be changed"},
               {{{}, cancelled}, 2, ""},
               {{offline}, 1, "You're offline|"}};
  for (const auto& [results, calls, expected] : cases) {
    show("ann: la one la two la");
    delegate.results = results;
    resultOf(corrections->correctAll("la", "lo", false));
    // take() also empties the log, so each case counts its own calls only.
    EXPECT_EQ(delegate.log.take().size(), calls);
    EXPECT_TRUE(expected.isEmpty() ? notice().isEmpty() : notice().startsWith(expected))
        << notice().toStdString();
    OrvoToast::reset();
  }
}

// The last logged call shows whether a report was made: it comes after the replacement, so where
// the replacement is last, nothing was reported. A result that is already told brings no notice
// either.
TEST_F(Correcting, AFailureIsToldOnceAndReportedUnlessOneIsOffline) {
  const struct {
    SpeechResult result;
    QString notice, report;
  } cases[] = {{{.outcome = EditResult::Failed, .failure = "no voice"},
                "Correction failed|",
                "reportEngineError correct no voice"},
               {{.outcome = EditResult::Failed, .isOffline = true, .failure = "TTS_OFFLINE"},
                "You're offline|",
                "replaceAtIndices 0-0 two true"},
               {{.outcome = EditResult::Refused, .isTold = true}, "", "replaceAtIndices 0-0 two true"}};
  for (const auto& [result, expected, last] : cases) {
    show("ann: one");
    delegate.speech = result;
    resultOf(corrections->correct({0, 1}, "two", true));
    EXPECT_TRUE(expected.isEmpty() ? notice().isEmpty() : notice().startsWith(expected))
        << notice().toStdString();
    EXPECT_EQ(delegate.log.take().last(), last);
    OrvoToast::reset();
  }
}

TEST_F(Correcting, EverywhereFindsAPlaceAgainThatMovedAndLeavesOneThatChanged) {
  show("ann: la one la");
  // Not loaded, so the scan still sees the old text. The first "la", id 1, has moved from 0 to 1
  // and is replaced there; the last one, id 3, is gone and gets no call.
  delegate.shown =
      makeTranscript({{.id = 50, .text = "new"}, {.id = 1, .text = "la"}, {.id = 2, .text = "one"}});
  resultOf(corrections->correctAll("la", "lo", false));
  EXPECT_EQ(delegate.log.calls, QStringList{"replaceAtIndices 1-1 lo false"});
}

TEST_F(Correcting, EachSpokenCorrectionMarksItsWordsUntilItEnds) {
  using Places = std::vector<WordRange>;
  show("ann: one two three");
  // A call waits for the result that is in `hold` when it is made. Each correction gets one of its
  // own, so the test can end them one by one.
  SharedResult<> spoken = delegate.log.hold.emplace();
  delegate.speech = failed;
  auto first = corrections->correct({1, 2}, "2", true);
  SharedResult<> next = delegate.log.hold.emplace();
  auto second = corrections->correct({0, 1}, "1", true);
  // Without a held result, the third correction runs through while the other two wait.
  delegate.log.hold.reset();
  resultOf(corrections->correct({0, 1}, "1", false));  // Its sound stays, and it ends before them.
  // Still holds {0, 1}: the third correction had the same words but made no mark, so it must not
  // remove that of the second.
  EXPECT_EQ(corrections->processing(), (Places{{1, 2}, {0, 1}}));
  spoken.set();
  resultOf(std::move(first));
  EXPECT_EQ(corrections->processing(), (Places{{0, 1}}));
  next.set();
  resultOf(std::move(second));
  EXPECT_EQ(corrections->processing(), Places());
  EXPECT_TRUE(notice().startsWith("Correction failed|"));
}

TEST_F(Correcting, FindsItsWordsAmongThoseThatWaitedForTheHand) {
  show("ann: one two");
  // Makes the content keep the old words on screen when the new transcript is loaded.
  content->keepsWords = [](const auto&) { return true; };
  delegate.shown =
      makeTranscript({{.id = 50, .text = "new"}, {.id = 1, .text = "one"}, {.id = 2, .text = "two"}});
  content->load({}, true);
  // Word 1 is still "two" on screen, but unit 2 in the newest transcript, so the call must name
  // 2-2. The new text is let in only after the correction has begun.
  auto correction = corrections->correct({1, 2}, "2", false);
  content->keepsWords = [](const auto&) { return false; };
  content->letIn();
  EXPECT_EQ(resultOf(std::move(correction)), EditResult::Applied);
  EXPECT_EQ(delegate.log.calls, QStringList{"replaceAtIndices 2-2 2 false"});
}

TEST_F(Correcting, ADeletionGrowsUpToTheNextPendingEditAndNeverOntoAPause) {
  const auto trims = std::make_shared<DeletionTrims>(delegate, content);
  // In the notation, -two-7 is a word that edit 7 deletes, +zwei+7 one that it adds, and 1s a
  // pause. In the first case the limits are units 1 to 4: the pauses at 0 and 5 stop them, while
  // the change of speaker doesn't. In the second, the deleted pause at 2 belongs to the same edit
  // and is passed, and the pending word at 4 is the end. An edit that also adds words, or deletes
  // only a pause, has no trim.
  const struct {
    QString text;
    std::optional<UnitRange> words, limits;
  } cases[] = {{"ann: 1s one -two-7 three bob: four 1s", UnitRange::at(2), UnitRange::through(1, 4)},
               {"ann: -one-3 -two-7 -1s-7 three +four+4", UnitRange::at(1), UnitRange::through(1, 3)},
               {"ann: one -two-7 +zwei+7", {}, {}},
               {"ann: one -1s-7", {}, {}}};
  for (const auto& [text, words, limits] : cases) {
    show(text);
    const auto trim = trims->trim({7});
    EXPECT_EQ(trim ? std::optional(trim->words) : std::nullopt, words) << text.toStdString();
    EXPECT_EQ(trim ? std::optional(trim->limits) : std::nullopt, limits) << text.toStdString();
  }
}

TEST_F(Correcting, ARefusedMoveOfADeletionShowsTheTrueStateAgain) {
  const auto trims = std::make_shared<DeletionTrims>(delegate, content);
  show("ann: one -two-7 three");
  // The range is half-open, so units 1 and 2 appear as deleted at once, before the edit is handed
  // in.
  trims->move({7}, {1, 3});
  EXPECT_EQ(shownText(content->shown()), "ann: one -two- -three-");
  delegate.log.result = EditResult::Refused;
  trims->end({7}, {1, 3});
  EXPECT_EQ(shownText(content->shown()), "ann: one -two- three");
}
