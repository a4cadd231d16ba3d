/*
 * Tests the parts of the editor page against a recording of ten words, w0 to w9, that is open in
 * the real engine. They edit through the parts, or past them through the cubit and the engine, and
 * then check signals, state, playback and exported sound. ThePage provides the parts over one
 * cubit; TheViewOfChanges adds the original transcript and seeded random edits that must all be
 * taken back. Unit indices shift with each edit, so tests look a word up again with at() unless an
 * outdated index is the point.
 */
#include <QRandomGenerator>

#include "app/services/editor/exports/audio_export_service.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_page/page_compositions.h"
#include "app/state/editor_page/page_document.h"
#include "app/state/editor_page/page_timeline.h"
#include "app/state/editor_page/page_transcript.h"
#include "app/state/editor_page/page_word_timing.h"
#include "app/testing/account_database.h"
#include "testing/wait_for.h"
#include "ui_kit/views/editor/model/transcript_diff.h"

namespace {

/// The parts of an editor over a recording that is open in the real engine.
struct ThePage : TenWordRecording {
  // First, because the telemetry and the speakers below are built on its database.
  AccountDatabase account;
  TelemetryService telemetry{account.database(), [] { return QStringLiteral("ann"); }};
  std::shared_ptr<PageSpeakers> speakers = std::make_shared<PageSpeakers>(
      editing,
      AudioService(
          ContactRepository(account.database()), [] { return QStringLiteral("ann"); }, "talk"),
      nullptr);
  PageDocument document{editing};
  PageCompositions compositions{editing};
  PageTranscript transcript{editing, speakers, telemetry};
  PageTimeline timeline{editing, speakers};
};

}  // namespace

TEST_F(ThePage, TellsTheTextAndTheTimelineOfAnEditOnceEach) {
  int texts = 0, lanes = 0;
  std::optional<UndoRedoEventType> event;
  // The context of the connections. It is declared after the counters and so destroyed before
  // them, which cuts the connections while the lambdas' references are still valid.
  const QObject here;
  QObject::connect(&transcript, &TranscriptViewerDelegate::dataChanged, &here, [&](auto what) {
    ++texts;
    event = what;
  });
  QObject::connect(&timeline, &TimelineDelegate::dataChanged, &here, [&] { ++lanes; });
  EXPECT_EQ(resultOf(transcript.deleteAtIndices(UnitRange::through(at("w1"), at("w2")), {})),
            EditResult::Applied);
  EXPECT_EQ(text(), "w0 w3 w4 w5 w6 w7 w8 w9");
  // Both words go in one edit, so one signal is expected for each view and not one per word.
  EXPECT_EQ(texts, 1);
  EXPECT_EQ(lanes, 1);
  EXPECT_TRUE(document.canUndo());
  EXPECT_EQ(resultOf(document.undo()), EditResult::Applied);
  EXPECT_EQ(event, UndoRedoEventType::Undo);
  // One for the deletion and one for its undo.
  EXPECT_EQ(texts, 2);
}

TEST_F(ThePage, OffersToUndoAFirstEditWhileItIsMade) {
  QList<bool> offers;
  const QObject here;
  QObject::connect(&document, &EditorDocument::historyChanged, &here, [&] {
    // The signal may come without a change of the answer, so a value is noted only when it differs
    // from the last.
    if (offers.isEmpty() || offers.last() != document.canUndo()) offers << document.canUndo();
  });
  EditScope scope = me();
  // Asking for a correction makes the first offer, though no edit is in the history yet, and
  // dropping what was asked for withdraws it. The noise separation below is marked and ended at
  // once and gives the second pair of true and false.
  auto spoken = editing->corrections().ask(BusyReason::applyingCorrection, scope);
  spoken.reset();
  session.busy().mark(BusyReason::separatingNoise).end();
  EXPECT_EQ(offers, (QList{true, false, true, false}));

  // Deliberately not awaited: the undo has to meet the repair while it is under way. Undo then
  // counts as applied, and the repair itself ends as cancelled.
  auto repair = editing->treatments().setPlosiveRepairEnabled(me(), true);
  EXPECT_TRUE(offers.last());
  EXPECT_EQ(resultOf(document.undo()), EditResult::Applied);
  EXPECT_FALSE(offers.last());
  EXPECT_EQ(resultOf(std::move(repair)), EditResult::Cancelled);
}

TEST_F(ThePage, TellsTheTextWhichEditsNobodyHasJustMade) {
  QList<bool> arrivals;
  QObject::connect(&transcript, &TranscriptViewerDelegate::dataChanged,
                   [&](auto, bool arrives) { arrivals << arrives; });
  EditScope assistant = me();
  // The captured context is all that sets this scope apart from the user's own, and it makes the
  // edit count as one that arrives.
  assistant.compositions = session.queue().captureContext();
  resultOf(editing->text().deleteAtIndices(assistant, {at("w1")}));
  resultOf(transcript.deleteAtIndices(UnitRange::at(at("w3")), {}));
  // The first deletion came through the assistant's scope, the second through the page.
  EXPECT_EQ(arrivals, (QList{true, false}));
}

TEST_F(ThePage, ShowsTheLaneOfNoiseToWhoeverLookedForSome) {
  int lanes = 0;
  const QObject here;
  QObject::connect(&timeline, &TimelineDelegate::dataChanged, &here, [&] { ++lanes; });
  EXPECT_FALSE(timeline.hasBackgroundNoise());
  // The state is changed directly, with no separation run. The lane has to show although no noise
  // was found, since somebody looked for it.
  session.update([](TranscriptEditState& next) { next.sound.background.lastSeparationFoundNoNoise = true; });
  EXPECT_TRUE(timeline.hasBackgroundNoise());
  EXPECT_EQ(lanes, 1);
}

TEST_F(ThePage, TellsOfTheNextImportWhenTheLastOneCouldNotBePlaced) {
  QStringList told;
  QObject::connect(&transcript, &TranscriptViewerDelegate::pendingImportReady,
                   [&] { told << session.state().text.pendingImport->name; });
  // The first import is never taken out of the state; the second replaces it. A signal that came
  // only when an import appears where none was would miss "applause".
  for (const QString name : {"jingle", "applause"})
    session.update([&](TranscriptEditState& next) { next.text.pendingImport = {.name = name}; });
  EXPECT_EQ(told, QStringList({"jingle", "applause"}));
}

TEST_F(ThePage, ShowsTheUneditedCompositionAsOriginal) {
  EXPECT_EQ(compositions.activeName(), "Original");
  // The copy becomes the active composition, which is why the active name changes without a
  // select().
  EXPECT_EQ(resultOf(compositions.duplicate(compositions.activeId())), EditResult::Applied);
  EXPECT_EQ(compositions.activeName(), "Original (Copy)");
  // Markup in a name is kept as plain characters, neither stripped nor escaped.
  EXPECT_EQ(resultOf(compositions.rename(compositions.activeId(), "<b>Teaser</b>")), EditResult::Applied);
  EXPECT_EQ(compositions.activeName(), "<b>Teaser</b>");
  // "0" is the id of the unedited composition.
  EXPECT_EQ(resultOf(compositions.select("0")), EditResult::Applied);
  EXPECT_EQ(compositions.activeName(), "Original");
}

TEST_F(ThePage, GivesWordsToSomebodyWhoIsHeardAlreadyUnderTheSameVoice) {
  const ContactRepository people(account.database());
  const Contact bob = Contact::create({.firstName = "Bob", .ownerId = "ann"}),
                cleo = Contact::create({.firstName = "Cleo", .ownerId = "ann"});
  resultOf(people.create(bob));
  resultOf(people.create(cleo));
  // Links the voice "bbbb" in the recording "talk" to Bob, so words given to him should get that
  // voice and not a new one.
  resultOf(people.nameVoice("bbbb", "talk", bob.id, "ann"));
  // Looks the word up in the present state at each call, so it stays right after edits that shift
  // the indices.
  const auto speakerOf = [&](const QString& word) {
    return state().transcript[quint32(at(word))].speakerId();
  };
  const auto words = [&](const QString& first, const QString& last) {
    return UnitRange::through(at(first), at(last));
  };
  EXPECT_EQ(resultOf(speakers->giveWords(state().transcript, words("w1", "w2"), bob)), EditResult::Applied);
  EXPECT_EQ(speakerOf("w2"), "bbbb");
  EXPECT_EQ(speakerOf("w3"), "aaaa");
  // The words are his by now, so giving them again must not add an empty step to the history.
  EXPECT_EQ(resultOf(speakers->giveWords(state().transcript, words("w1", "w2"), bob)),
            EditResult::NothingToDo);
  // The text may have changed since the words were chosen.
  const TranscriptSnapshot shown = state().transcript;
  // An index into the text as shown. Removing w0 moves the later words forward, so the same number
  // means another word in the present text. giveWords gets the old snapshot along with the range
  // to find w4 again.
  const UnitRange chosen = words("w4", "w4");
  resultOf(editing->text().deleteAtIndices(me(), {at("w0")}));
  EXPECT_EQ(resultOf(speakers->giveWords(shown, chosen, bob)), EditResult::Applied);
  EXPECT_EQ(speakerOf("w4"), "bbbb");
  EXPECT_EQ(speakerOf("w3"), "aaaa");
  // Somebody who isn't heard yet gets a voice of their own.
  EXPECT_EQ(resultOf(speakers->giveWords(state().transcript, words("w3", "w3"), cleo)), EditResult::Applied);
  // Cleo's name is found through the new voice that w3 carries now.
  EXPECT_EQ(resultOf(speakers->load({speakerOf("w3")})).value(speakerOf("w3")).displayName, "Cleo");

  // Somebody may have several voices: their own words stay as they are.
  resultOf(people.nameVoice(speakerOf("w3"), "talk", bob.id, "ann"));
  // The voice made for Cleo is now Bob's too. The two ranges have different voices but the same
  // person, and neither may be rewritten to the other voice.
  for (const UnitRange theirs : {words("w1", "w2"), words("w3", "w3")})
    EXPECT_EQ(resultOf(speakers->giveWords(state().transcript, theirs, bob)), EditResult::NothingToDo);
}

TEST_F(ThePage, AWordIsHeardWithItsNeighboursButNotWithWhatCameBetweenThem) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  // Makes a new dialog for each call, so the word is loaded as it stands now. The preview is
  // stopped at once because only its length counts; a preview without a length counts as 0.
  const auto heard = [&] {
    const auto dialog = std::make_shared<PageWordTiming>(editing, telemetry);
    EXPECT_TRUE(resultOf(dialog->load(at("w3"))));
    const auto length = resultOf(dialog->previewInContext());
    resultOf(dialog->stopPreview());
    return length.value_or(Milliseconds(0));
  };
  const Milliseconds withNeighbours = heard();
  EXPECT_GT(withNeighbours, Milliseconds(2500));
  // Twenty seconds of silence behind it.
  EXPECT_EQ(resultOf(editing->text().insertSilence(me(), at("w3"), Milliseconds(20'000))).result,
            EditResult::Applied);
  // The pause must not be played along: the preview gets shorter instead of twenty seconds longer.
  EXPECT_LT(heard(), withNeighbours);
  // The lower bound also catches a preview that failed, whose 0 would pass the comparison before
  // it.
  EXPECT_GT(heard(), Milliseconds(2000));
}

TEST_F(ThePage, AddedMusicIsShownHeardAndExportedToItsEnd) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  const OrvoEditorHandle engine = session.engine(me());
  const double talk = resultOf(engine.getTotalDuration());
  // Three seconds of music that begin one second before the talk ends reach two seconds beyond it,
  // hence the talk + 2 below.
  resultOf(engine.importBackgroundMusicClip(writeSound("music.wav", 3), talk - 1, "music"));
  // The clip went straight to the engine, so the editing state has to be read again before the
  // timeline knows of it.
  resultOf(session.refresh(me()));
  EXPECT_NEAR(timeline.duration().count(), talk + 2, 0.001);

  resultOf(engine.playAudio());
  // Half a second behind the talk nothing but the music can move the meter. The position is
  // checked as well, to see that playback really runs on there.
  resultOf(engine.seekAudio(talk + 0.5));
  EXPECT_TRUE(waitFor([&] {
    return resultOf(engine.getPlaybackPosition()) > talk + 0.6 &&
           resultOf(engine.getOutputMeter()).left > 0.1;
  }));
  resultOf(engine.pauseAudio());

  // What is cut out of the talk takes music and playhead along.
  const double playhead = resultOf(engine.getPlaybackPosition());
  // Half a second is cut before the playhead: it moves back by 0.5, and the end goes from talk + 2
  // to talk + 1.5.
  EXPECT_EQ(resultOf(timeline.cutTimeRange({Seconds(1), Seconds(1.5)})), EditResult::Applied);
  EXPECT_NEAR(resultOf(engine.getPlaybackPosition()), playhead - 0.5, 0.001);
  EXPECT_NEAR(timeline.duration().count(), talk + 1.5, 0.001);

  const QString path = folder.path("out.wav");
  const auto exported = resultOf(exportNormalized(engine, {.format = ".wav", .bitDepth = 16}, path));
  EXPECT_NEAR(exported.durationSeconds, talk + 1.5, 0.001);
  const QByteArray end = readFile(path).last(48000);  // a quarter of a second
  // 48000 bytes make 24000 samples of 16 bits. They are copied into a vector because the byte
  // array promises no alignment for qint16.
  std::vector<qint16> samples(size_t(end.size()) / sizeof(qint16));
  std::memcpy(samples.data(), end.data(), size_t(end.size()));
  // A file of the right length could still end in silence, so its last samples have to be loud.
  EXPECT_GT(std::ranges::max(samples), 5000);
}

/// What the view of changes offers to take back.
struct TheViewOfChanges : ThePage {
  void SetUp() override {
    ThePage::SetUp();
    // A skip in the base class ends only that function. Without this check the lines below would
    // run without a recording.
    if (IsSkipped()) return;
    original = ShownTranscript(resultOf(transcript.getOriginalTranscript()));
  }

  // Exports the whole edit and returns the file's bytes, so two results are equal only if the
  // sound is the same to the last sample. The same path is written each time.
  QByteArray heard() {
    const QString path = folder.path("out.wav");
    resultOf(exportNormalized(session.engine(me()), {.format = ".wav", .bitDepth = 16}, path));
    return readFile(path);
  }
  bool shows(const TranscriptSnapshot& edit) { return state().transcript.changeSince(edit).isEmpty(); }

  /// Any of them. False when there is none.
  bool takeOneBack() {
    // Builds the differences anew for each call, because a restore shifts the indices that the
    // other targets were made for. Callers repeat it until it returns false, which means that
    // nothing differs from the original any more.
    auto changes = TranscriptDiff::build(ShownTranscript(state().transcript), original).targets.values();
    if (changes.isEmpty()) return false;
    std::ranges::sort(changes, {}, [](const TranscriptRestoreTarget& change) {
      // Sorting gives the random pick the same list for the same seed, so a failing run can be
      // repeated.
      return std::pair(change.insertAtStateIndex, change.unitIds);  // A hash has another order each time.
    });
    EXPECT_EQ(resultOf(transcript.restoreUnits(changes[random.bounded(changes.size())])),
              EditResult::Applied);
    return true;
  }

  ShownTranscript original;
  // Another one with --gtest_shuffle.
  QRandomGenerator random{quint32(5 + testing::UnitTest::GetInstance()->random_seed())};
};

TEST_F(TheViewOfChanges, BringsBackWhatCutsTookAsItWas) {
  // These four changes are no cuts and must survive them: a shortened pause, a paragraph break,
  // another speaker and a gain. Words that are restored have to come back with them and not as
  // first recorded.
  resultOf(editing->text().resizeSilence(me(), 3, Milliseconds(50)));
  resultOf(editing->text().addParagraphBreak(me(), at("w7")));
  resultOf(editing->text().assignSpeakerAtIndices(me(), {at("w8")}, "aaaa"));
  resultOf(editing->clips().setUnitGainDb(me(), at("w2"), {-6}));
  // One entry for each state in the history, the first being the one that each round must return
  // to. The undo and redo loops at the end rely on entries and undo steps matching one to one.
  std::vector<TranscriptSnapshot> edits = {state().transcript};
  const QByteArray sound = heard();

  const auto cut = [&] {
    const QString before = text();
    if (random.bounded(2) == 0) {
      // Two or three units, as the upper bound is exclusive. With 10 units first is at most 7, so
      // the end is at most 10 and stays inside the text.
      const quint32 first = random.bounded(state().transcript.size() - 2);
      resultOf(transcript.deleteAtIndices({first, first + random.bounded(2u, 4u)}, {}));
    } else {
      // Half a second to just under one, from any moment, so a cut may begin or end inside a word.
      const Seconds start(random.bounded(state().transcript.duration().count()));
      resultOf(editing->text().cutTimeRange(me(), {start, start + Seconds(0.5 + random.bounded(0.5))}));
    }
    // A cut that changes the text is noted. One that doesn't is undone, or the view of changes
    // would have nothing to offer for it and the sound would stay different.
    if (text() != before) return edits.push_back(state().transcript);
    resultOf(document.undo());  // Nothing shows that only a pause or a part of a word is gone.
  };
  for (int round = 0; round < 30; ++round) {
    // One to three cuts in a round, and none once four units or fewer are left, which keeps the
    // random ranges above valid.
    for (int cuts = random.bounded(1, 4); cuts > 0 && state().transcript.size() > 4; --cuts) cut();
    while (takeOneBack()) edits.push_back(state().transcript);
    // Checked with ASSERT, since the later rounds build on this state.
    ASSERT_TRUE(shows(edits.front()) && heard() == sound) << round;
  }
  // i is lowered in the condition, so the body sees size - 2 down to 0. With three entries, one
  // undo leads to edits[1] and the next to edits[0].
  for (size_t i = edits.size() - 1; i-- > 0;) {
    resultOf(document.undo());
    ASSERT_TRUE(shows(edits[i])) << i;
  }
  EXPECT_TRUE(heard() == sound);
  // The same way forward: redo number i must lead to edits[i].
  for (size_t i = 1; i < edits.size(); ++i) {
    resultOf(document.redo());
    ASSERT_TRUE(shows(edits[i])) << i;
  }
  EXPECT_TRUE(heard() == sound);
}

TEST_F(TheViewOfChanges, PutsPassagesThatWereMovedBackWithTheirPauses) {
  // What was moved and is back may be a copy of what was recorded.
  const auto units = [&] {
    // Spells out speakers, words and the lengths of pauses, so that a copy with the same content
    // compares as equal, which a comparison of units might not allow.
    QString shown;
    const ShownTranscript now(state().transcript);
    for (const TranscriptSegment& segment : now.segments()) {
      shown += QStringLiteral("\n%1:").arg(segment.speakerId);
      now.forEach(segment.words, [&](const TranscriptWord& word, int) {
        shown += u' ' + (word.isSilence ? QString::number((word.end - word.start).count()) : word.text);
      });
    }
    return shown;
  };
  const QString recorded = units();
  const QByteArray sound = heard();
  const auto move = [&] {
    const QString before = text();
    // From behind a pause to behind another one.
    const auto border = [&] {
      // Draws a place from 1 to size - 1 and walks on until the unit before it is a pause. A pause
      // must therefore stand at or behind the place drawn.
      quint32 at = random.bounded(1u, state().transcript.size());
      while (!state().transcript[at - 1].isSilence()) ++at;
      return at;
    };
    // The list form of minmax returns values; with two plain arguments it would return references
    // to temporaries that are gone. Equal borders leave nothing to move.
    const auto [first, end] = std::minmax({border(), border()});
    if (first == end) return;
    // Copied before it is deleted, while the indices still fit. The place to paste is drawn from
    // the shortened text, and border() - 1 is the pause that the passage goes behind.
    resultOf(transcript.copyUnitsForStateRange({first, end}, "passage", {}));
    resultOf(transcript.deleteAtIndices({first, end}, {}));
    resultOf(transcript.pasteCopiedUnitsAfter(border() - 1));
    if (text() != before) return;
    // Two steps, the deletion and the paste; copying changes nothing and leaves none.
    for (int i = 0; i < 2; ++i) resultOf(document.undo());  // Nothing shows that only a pause was moved.
  };
  for (int round = 0; round < 30; ++round) {
    QString steps;
    // One or two moves. The text after each step is collected so that a failure shows the way that
    // led to it.
    for (int moves = random.bounded(1, 3); moves > 0; --moves) {
      move();
      steps += units();
    }
    while (takeOneBack()) steps += units();
    ASSERT_EQ(units(), recorded) << round << steps.toStdString();
    ASSERT_TRUE(heard() == sound) << round << steps.toStdString();
  }
}

TEST_F(ThePage, ThePlayheadStaysOnAWordThatNowBeginsLater) {
  resultOf(editing->text().goToStateIndex(me(), at("w3")));
  const auto dialog = std::make_shared<PageWordTiming>(editing, telemetry);
  ASSERT_TRUE(resultOf(dialog->load(at("w3"))));
  const FixTimingWord word = dialog->word();
  // The word starts 80 ms later, so a playhead left at the old start would now lie before it.
  EXPECT_EQ(resultOf(dialog->apply(
                {.start = word.start + Milliseconds(80), .end = word.end, .timingChanged = true})),
            EditResult::Applied);
  const Seconds playhead(resultOf(session.engine(me()).getPlaybackPosition()));
  // The position is turned back into a unit, which proves that the playhead went along with the
  // word.
  EXPECT_EQ(state().transcript.indexAt(playhead), at("w3"));
}

TEST_F(ThePage, TellsAndRecordsOnlyWhatBecameOfAWordsTiming) {
  // The count comes back as text, hence the comparison with "0".
  const auto records = [&] { return account.row("SELECT count(*) FROM telemetry"); };
  const auto dialog = std::make_shared<PageWordTiming>(editing, telemetry);
  ASSERT_TRUE(resultOf(dialog->load(at("w3"))));
  const FixTimingWord word = dialog->word();
  EXPECT_EQ(word.text, "w3");
  EXPECT_TRUE(dialog->hasPrevious() && dialog->hasNext());
  // Its end can't come before its start.
  const FixWordTimingResult wrong{.start = word.end, .end = word.start, .timingChanged = true};
  // A refused timing must leave a notice for the user and no record in the telemetry.
  EXPECT_EQ(resultOf(dialog->apply(wrong)), EditResult::Failed);
  EXPECT_EQ(notices(), QStringList{"Couldn't save word timing"});
  EXPECT_EQ(records(), "0");
  const FixWordTimingResult right{
      .start = word.start, .end = word.end - Milliseconds(50), .timingChanged = true};
  EXPECT_EQ(resultOf(dialog->apply(right)), EditResult::Applied);
  // The dialog takes over the new end, so a second change starts from the timing that was saved.
  EXPECT_EQ(dialog->word().end, right.end);

  // The assistant may have edited what stands before it.
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  // Deleting w1 moved w3 to a lower index after the dialog was loaded. The gain must still reach
  // w3, and no timing is sent along, as timingChanged stays false.
  EXPECT_EQ(resultOf(dialog->apply({.gain = {3}, .gainChanged = true})), EditResult::Applied);
  EXPECT_EQ(state().transcript[quint32(at("w3"))].gainDb(), 3);
}
