// Searching, correcting and copying the transcript's text.
#include <gtest/gtest.h>

#include "testing/test_clock.h"
#include "ui_kit/views/editor/model/correct_all_matcher.h"
#include "ui_kit/views/editor/model/correct_validation.h"
#include "ui_kit/views/editor/model/editor_scroll_sync.h"
#include "ui_kit/views/editor/model/in_editor_copy_marker.h"
#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/editor/model/transcript_search.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

TEST(TranscriptSearch, FindsTextWhateverItsCaseAndAccentsAndPassesOverPauses) {
  // The words count from 0 with the pause as word 2, so "is big" goes from word 1 to word 3. A hit
  // names its first word and the offset in it, then its last word and the offset behind the match.
  const ShownTranscript transcript = transcriptOf("a: İstanbul is 0.5s big. | IS aaaa b: istanbul, (Çelik)");
  const struct {
    const char* query;
    std::vector<SearchHit> hits;
  } cases[] = {
      {"BIG", {{3, 0, 3, 3}}},
      {"is big", {{1, 0, 3, 3}}},  // across the pause
      {"big. is", {}},             // not into another paragraph
      {"aa", {{5, 0, 5, 2}, {5, 1, 5, 3}, {5, 2, 5, 4}}},
      {"istanbul", {{0, 0, 0, 8}, {6, 0, 6, 8}}},
      {"celik", {{7, 1, 7, 6}}},
      {"istanbul celik", {{6, 0, 7, 6}}},  // whatever marks stand between them
      {"istanbul, (celik)", {{6, 0, 7, 7}}},
      {"  ", {}},
  };
  const TranscriptSearch search(transcript);
  for (const auto& [query, hits] : cases) EXPECT_EQ(search.find(query), hits) << query;
}

TEST(CorrectAllMatcher, FindsTheSameWordsWithOtherMarksAroundThem) {
  // The result lists the last match first, so replacing one by more or fewer words leaves the
  // places of those still to come as they are. Marks around a match are kept, but "Dr." brings its
  // own and goes in without them. In "one -um- two" the pending deletion interrupts the match, and
  // *one* *two* is passed over for its music.
  const struct {
    const char *target, *transcript, *replacement, *result;
    int interrupted, music;
  } cases[] = {
      {"cat", "cat Cat, (cat) cats 'cat' ‘cat’ cat’s", "dog",
       "5-5 ‘dog’ 4-4 'dog' 2-2 (dog) 1-1 dog, 0-0 dog", 0, 0},
      {"cat", "Cat, (cat)", "Dr.", "1-1 Dr. 0-0 Dr.", 0, 0},
      {"cat", "Cat! Cat or Cat", "dog", "3-3 dog 1-1 Dog 0-0 Dog!", 0, 0},  // A capital begins a sentence.
      {"New York", "new, york New York. new 0.5s york", "Rome", "2-3 Rome.", 1, 0},
      {"one two", "one -um- two *one* *two*", "x", "", 1, 1},
      {"...", "a ...", "x", "", 0, 0},
  };
  for (const auto& [target, text, replacement, result, interrupted, music] : cases) {
    SCOPED_TRACE(text);
    const auto scan = CorrectAllMatcher::scan(CorrectAllMatcher::targetCores(target), transcriptOf(text));
    QStringList found;
    for (const auto& [match, to] : CorrectAllMatcher::replacements(scan, replacement))
      found << QStringLiteral("%1-%2 %3").arg(match.words.first).arg(match.words.last()).arg(to);
    EXPECT_EQ(found.join(u' '), result);
    EXPECT_EQ(scan.skippedInterrupted, interrupted);
    // The two counts are added up, so a case doesn't say for which of the two reasons a match was
    // passed over.
    EXPECT_EQ(scan.skippedMusic + scan.skippedLocked, music);
  }
}

TEST(CorrectedWords, AreThoseThatDifferFromWhatTheyReplace) {
  // In the first case a x c becomes A b c,. One word is equal at either end, so only b, word 4, is
  // corrected. In the fourth, drive and straight differ from go, and the request narrows them to
  // straight, word 5.
  const struct {
    const char* transcript;
    std::optional<QString> requested;
    WordRange corrected;
  } cases[] = {
      {"-a- -x- -c- +A+ +b+ +c,+", {}, {4, 5}},
      {"-a- -b- +A+ +b.+", {}, {}},  // only marks and case
      {"-a- +x+ +y+", {}, {}},       // nothing in common
      {"-we- -go- -home- +we+ +drive+ +straight+ +home+", "straight", {5, 6}},
      {"-a- +x+ +y+ +x+", "x", {}},  // stands there twice
      {"+x+ +y+", {}, {}},
  };
  for (const auto& [text, requested, corrected] : cases) {
    const ShownTranscript transcript = transcriptOf(text);
    // The notation must give its edited words the group 1, or there is no edit to take here. Where
    // an edit has both, editFor answers with what it inserts.
    const auto edit = TranscriptUtils::editFor(transcript, GroupId{1});
    const EditorPreviewState takes = {.groupId = {1}, .count = 1, .correctionText = requested};
    EXPECT_EQ(TranscriptUtils::correctedWords(transcript, *edit, takes), corrected) << text;
  }
}

TEST(CorrectionText, LeavesOutPendingEditsAndPauses) {
  // The pending um and then are left out, and so is the pause, which has no text.
  EXPECT_EQ(TranscriptUtils::correctionText(transcriptOf("so -um- 0.5s we +then+ go"), {0, 6}), "so we go");
}

TEST(Music, IsCutByASelectionThatEndsInsideIt) {
  // The pending deletion d is passed over, so c (2) and e (4) count as neighbours in one piece of
  // music. {0, 3} ends between them and names c; {4, 6} begins there and names e. {0, 5} ends
  // behind e, where f has no music.
  const ShownTranscript transcript = transcriptOf("a *b* *c* -d- *e* f");
  EXPECT_EQ(TranscriptUtils::musicCutBy(transcript, {0, 5}), std::nullopt);
  EXPECT_EQ(TranscriptUtils::musicCutBy(transcript, {5, 6}), std::nullopt);
  EXPECT_EQ(TranscriptUtils::musicCutBy(transcript, {0, 3}), 2);
  EXPECT_EQ(TranscriptUtils::musicCutBy(transcript, {4, 6}), 4);
}

TEST(CharOffsets, LeadToTheWordAndBack) {
  const ShownTranscript transcript = transcriptOf("a: one b: two 0.5s | three four");
  // In b's segment two takes 0 to 2, a blank follows, and the pause stands at 4. Behind it come
  // the two characters of the break, so three begins at 7 and four at 13. The first entry only
  // fills the place of word 0, which the loop leaves out.
  const int offsets[] = {0, 0, 4, 7, 13};  // A pause is one character, a paragraph's break two.
  for (int word = 1; word < 5; ++word) {
    EXPECT_EQ(TranscriptUtils::charOffsetOf(transcript, word), offsets[word]) << word;
    EXPECT_EQ(TranscriptUtils::wordAtCharOffset(transcript, 1, offsets[word]), word);
  }
  // A place behind the end leads to the segment's last word.
  EXPECT_EQ(TranscriptUtils::wordAtCharOffset(transcript, 1, 9999), 4);
}

TEST(CopyMarker, IsKnownAgainAndCutOff) {
  const QString id = generateCopyId();
  for (const char* label : {"", "  ", "Episode 12", "a • b"}) {
    const QString copied = embedCopyMarker("some words", id, label);
    EXPECT_EQ(extractCopyId(copied), id) << label;
    EXPECT_EQ(stripInEditorCopyMarker(copied), "some words") << label;
  }
  const QString good = embedCopyMarker("x", "0a1b2c3d", "");
  // A marker counts only at the very end, in lower case and behind some text. Anything else comes
  // back unchanged.
  for (const QString& other :
       {good + "\n", good.toUpper(), QString(" • 0a1b2c3d"), QString("0a1b2c3d"), QString()})
    EXPECT_EQ(stripInEditorCopyMarker(other), other);
}

TEST(CorrectionLimits, SayWhatIsTooMuch) {
  EXPECT_EQ(countSelectionWords("  two   words "), 2);
  EXPECT_EQ(countSelectionWords(" \n"), 0);
  EXPECT_TRUE(isWithinInpaintPasteLimit("1 2 3 4 5"));
  EXPECT_FALSE(isWithinInpaintPasteLimit(QString("word ").repeated(2'000'000)));
  // These caps are twice the selected words, but no less than 3 and no more than 10.
  for (const auto& [words, cap] : {std::pair(0, 3), {1, 3}, {2, 4}, {3, 6}, {5, 10}, {7, 10}})
    EXPECT_EQ(inpaintWordCapFor(words), cap);
  // An empty message means that the text is accepted.
  EXPECT_EQ(validateReplacementText("fine", 1), "");
  EXPECT_EQ(validateReplacementText("a b c d", 1), "Max 3 words for this selection (you have 4).");
  EXPECT_EQ(validateReplacementText(QString(46, 'x'), 1), "One word is 46 chars (max 45).");
}

TEST(EditorScrollSync, OnlyTheViewThatIsScrolledLeadsTheOther) {
  using Origin = EditorScrollSync::Origin;
  TestClock clock;
  EditorScrollSync sync(clock);
  int moves = 0;
  QObject::connect(&sync, &EditorScrollSync::moved, [&] { ++moves; });
  // No view has taken the lead yet, so this report moves nothing.
  sync.report(Origin::Timeline, Seconds(5));
  EXPECT_EQ(moves, 0);
  sync.takeOver(Origin::Timeline);
  sync.report(Origin::Timeline, Seconds(5));
  // A step of 0.004 seconds is too small to count: there is no second move, and the time stays at
  // 5.
  sync.report(Origin::Timeline, Seconds(5.004));
  EXPECT_EQ(moves, 1);
  EXPECT_EQ(sync.time(), Seconds(5));
  // This moves the other view although the time is the same as before.
  sync.panPeerFromTranscript(Seconds(5));
  EXPECT_EQ(moves, 2);

  sync.suppressFor(Milliseconds(420));
  EXPECT_FALSE(sync.followsPlayback());
  // The pause ends at exactly 420 milliseconds, not one later.
  clock.advance(Milliseconds(420));
  EXPECT_TRUE(sync.followsPlayback());
  sync.pausePlaybackFollow();
  sync.suppressFor(Milliseconds(420));
  // Resuming also lifts the suppression that was just set: the clock hasn't moved since.
  sync.resumePlaybackFollow();
  EXPECT_TRUE(sync.followsPlayback());
}
