/*
 * Checks pasting in two ways. The `CopyPasting` tests copy and paste among ten words in the real
 * engine; `text()` reads the words back from the engine without silences, while `state()` shows
 * what was published. The `SpeechPaste` tests need no engine: they build small transcripts from
 * strings and compare the words and units that would be spoken.
 */
#include "app/state/editing/text/copy_paste.h"

#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/transcript/transcript_builder.h"

namespace {

struct CopyPasting : TenWordRecording {
  // Both words are included, with the silences between them. The copy id is the same "id" each
  // time.
  void copy(const QString& first, const QString& last) {
    editing->copyPaste().copyUnitsForStateRange(UnitRange::through(at(first), at(last)), "id",
                                                first + " " + last);
  }
};

TEST_F(CopyPasting, PutsTheWordsWithoutPendingDeletionsBehindAnotherOne) {
  resultOf(session.engine(me()).deleteRange(at("w2"), at("w2")));
  // The deletion was made directly in the engine, and copying reads the state, so the state has to
  // learn of it first. w2 is merely proposed to go: it still stands in the text but is missing
  // from the paste.
  resultOf(session.refresh(me()));
  copy("w1", "w3");
  EXPECT_EQ(resultOf(editing->copyPaste().pasteCopiedUnitsAfter(me(), at("w8"))), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w1 w3 w9");
}

TEST_F(CopyPasting, TakesThePlaceOfWordsAndMovesThePlayheadToTheLastOne) {
  copy("w1", "w2");
  // Given backwards, and without w6 and w7, which are replaced all the same.
  EXPECT_EQ(resultOf(editing->copyPaste().pasteCopiedUnitsReplacing(me(), {at("w8"), at("w5")})),
            EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w1 w2 w9");
  const auto index = session.playhead().value().stateIndex;
  ASSERT_TRUE(index);
  // Compared by its text, since `at("w2")` would find the first of the two.
  EXPECT_EQ(state().transcript[quint32(*index)].text().toString(), "w2");
}

TEST_F(CopyPasting, WithoutAPlaceHappensWhereThePlayheadIs) {
  copy("w1", "w1");
  resultOf(editing->text().goToStateIndex(me(), at("w6")));
  resultOf(editing->copyPaste().pasteCopiedUnitsAfter(me(), {}));
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w1 w7 w8 w9");

  // Or will be in a moment.
  editing->text().setHighlight(at("w8"));
  // Waited for after the paste, so the playhead need not have arrived when the place is looked up.
  auto way = editing->text().goToStateIndex(me(), at("w8"));
  resultOf(editing->copyPaste().pasteCopiedUnitsAfter(me(), {}));
  resultOf(std::move(way));
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w1 w7 w8 w1 w9");
}

TEST_F(CopyPasting, PutsWordsBackWhereTheyWereJustCutOut) {
  // Shows the silences too, so that a pause that is lost or doubled makes a difference.
  const auto withPauses = [&] {
    QStringList units;
    for (const TranscriptUnit& unit : state().transcript)
      units << (unit.isSilence() ? QStringLiteral("-") : unit.text().toString());
    return units.join(u' ');
  };
  const auto cut = [&](UnitRange words) {
    // The playhead is put at the first word before the cut, so that it stands at the gap
    // afterwards.
    resultOf(editing->text().goToStateIndex(me(), words.first));
    editing->copyPaste().copyUnitsForStateRange(words, "id", "words");
    resultOf(editing->text().deleteAtIndices(me(), {words.first, words.last()}));
  };
  const QString before = withPauses();
  const UnitRange inside = UnitRange::through(at("w3"), at("w5"));
  // One range in the middle, the first unit, and the whole transcript. The last two begin at 0,
  // where no unit is left to paste behind.
  for (const UnitRange words : {inside, UnitRange{0, 1}, UnitRange{0, state().transcript.size()}}) {
    cut(words);
    // Without a real change, the comparison after the paste would prove nothing.
    ASSERT_NE(withPauses(), before);
    EXPECT_EQ(resultOf(editing->copyPaste().pasteCopiedUnitsAfter(me(), {})), EditResult::Applied);
    EXPECT_EQ(withPauses(), before) << words.first << " to " << words.last();
    const auto playhead = session.playhead().value().stateIndex;
    EXPECT_EQ(playhead, words.last()) << "at the last of them";
  }

  // The loop has put everything back, so the indices of `inside` still fit.
  cut(inside);
  resultOf(editing->text().goToStateIndex(me(), at("w6")));  // Now this word is meant.
  resultOf(editing->copyPaste().pasteCopiedUnitsAfter(me(), {}));
  EXPECT_EQ(text(), "w0 w1 w2 w6 w3 w4 w5 w7 w8 w9");
}

TEST_F(CopyPasting, KeepsTheLastCopyUntilItIsForgotten) {
  copy("w1", "w1");
  // Beyond the end there is nothing to copy, which keeps the old copy; the empty range below
  // forgets it.
  editing->copyPaste().copyUnitsForStateRange({9000, 9002}, "other");
  EXPECT_EQ(state().text.lastCopyId, "id");
  editing->copyPaste().copyUnitsForStateRange({2, 2}, "other");
  EXPECT_EQ(state().text.lastCopyId, "");
  EXPECT_EQ(resultOf(editing->copyPaste().pasteCopiedUnitsAfter(me(), 0)), EditResult::NothingToDo);
}

// Where spoken text goes, and which words are spoken with it. "|" ends a unit, "-" is a silence.

TranscriptSnapshot transcriptOf(const QString& text) {
  QList<TranscriptUnitRecord> units;
  // A "-" becomes a unit with an empty text that is marked as a silence.
  for (const QString& unit : text.split('|'))
    units.append({.text = unit == "-" ? QString() : unit, .isSilence = unit == "-"});
  return makeTranscript(units);
}

TEST(SpeechPaste, GoesDirectlyBehindTheWordWhoseSentenceEndMoves) {
  // Two pasted words are spoken with one word of the transcript, three with three, as in "One two
  // a b c three." The full stop moves behind the pasted words unless they bring their own mark, as
  // "is it?" does. Behind a silence the next word is taken, or the one before if the silence is
  // the last unit.
  const struct {
    const char* transcript;
    quint64 index;
    const char* text;
    const char* spoken;
    UnitRange units;
  } cases[] = {
      {"Hello|world.|Next", 1, "and then", "world and then.", {1, 2}},
      {"Hello|world.|Next", 1, "is it?", "world is it?", {1, 2}},
      {"Hello|“world...”|Next", 1, "and then", "“world” and then...", {1, 2}},
      {"One|two|three|four", 0, "a b c", "One a b c two three", {0, 3}},
      {"One|two|three.|Four", 1, "a b c", "One two a b c three.", {0, 3}},
      {"One|-|two|-", 3, "more", "two more", {2, 3}},
      {"One|two.|-", 2, "and more", "two and more.", {1, 2}},
      {"One|-|two|-", 1, " more ", "two more", {2, 3}},
  };
  for (const auto& test : cases) {
    const SpeechPaste paste = SpeechPaste::after(transcriptOf(test.transcript), test.index, test.text);
    EXPECT_EQ(paste.text, test.spoken);
    EXPECT_EQ(paste.units, test.units) << test.spoken;
  }
  // There is no word to speak the text with.
  EXPECT_THROW(SpeechPaste::after(TranscriptSnapshot(), 0, "more"), std::runtime_error);
}

TEST(SpeechPaste, SaysHowManyWordsFit) {
  // Gives the number from the exception, or -1 if the text fits.
  const auto mostWords = [](auto paste) {
    try {
      paste();
    } catch (const InpaintPasteTooLongException& tooLong) {
      return tooLong.maxPasteWords;
    }
    return -1;
  };
  const TranscriptSnapshot transcript = transcriptOf("a|b|c|d|e|f");
  EXPECT_EQ(mostWords([&] { SpeechPaste::after(transcript, 0, "1 2 3 4 5 6"); }), 5);
  EXPECT_EQ(mostWords([&] { SpeechPaste::after(transcript, 0, "1 2 3 4 5"); }), -1);
  // The limit depends on how much is replaced: one unit of these six allows 3 words, all six allow
  // 10.
  EXPECT_EQ(mostWords([&] { SpeechPaste::replacing(transcript, {0, 1}, "1 2 3 4"); }), 3);
  EXPECT_EQ(mostWords([&] { SpeechPaste::replacing(transcript, {0, 6}, "1 2 3 4 5 6 7 8 9 10 11"); }), 10);
}

}  // namespace
