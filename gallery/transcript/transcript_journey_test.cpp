/*
 * Drives the transcript page with mouse and keys and checks the result on the surface, in the
 * recording and in the engine. The fixture builds a new view for each test, so no edits carry
 * over, but the theme is shared and has to be put back. Edits finish some time after the key or
 * click that asks for them, so the tests wait for a condition before they take the next step. Word
 * numbers are places in the transcript as it is at that moment, and shift with insertions and
 * deletions.
 */
#include <gtest/gtest.h>

#include "gallery/transcript/gallery_transcript.h"
#include "testing/result_of.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

// A person at the transcript of a recording in the real engine, with a sound device that plays to nobody. The
// pictures are for people to look at.
struct Journey : testing::Test {
  Journey() {
    // Set before the view is made, since the view brings the recording and its engine with it.
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    view = std::make_unique<ViewDriver>("GalleryTranscript", "TranscriptPage");
    EXPECT_TRUE(view->waitFor([&] { return view->find("viewer"); }, 60'000));
    viewer = qobject_cast<EditorTranscriptViewerArea*>(view->item("viewer"));
    surface = qobject_cast<TranscriptSurface*>(view->item("transcriptText"));
    recording = view->root()->findChild<GalleryTranscript*>();
  }
  // shoot() ends in the light theme, and the theme outlives the view, so the next test would start
  // in it.
  ~Journey() override { Theme::instance().setDark(true); }

  // The middle of a word in scene coordinates, worked out from the present layout. Ask again after
  // an edit or a scroll: an old point may lie on another word.
  QPoint at(int word) const {
    return surface->mapToScene(surface->fromColumn(surface->flow().wordRect(word)).center()).toPoint();
  }
  QString text(int start, int end) const {
    return TranscriptUtils::textOf(surface->transcript(), {start, end});
  }
  QString text(int word) const { return text(word, word + 1); }
  int count() const { return surface->transcript().wordCount(); }
  // One word as a line to compare: "Hi" in unit 7, pending deletion and starting a paragraph,
  // gives "Hi 7-|".
  static QString describe(const QString& text, quint64 unit, bool isDeleted, bool startsParagraph) {
    return QStringLiteral("%1 %2%3%4")
        .arg(text)
        .arg(unit)
        .arg(isDeleted ? "-" : "", startsParagraph ? "|" : "");
  }
  /// Whether what is on the screen is what the engine has.
  bool isTrue() const {
    QStringList shown, kept;
    surface->transcript().forEach({0, count()}, [&](const TranscriptWord& word, int) {
      shown << describe(word.text, word.unitId.value, word.isPendingDelete, word.paragraphStart);
    });
    // The groups are run together, so order and number of words must agree too. A silence is
    // compared without the engine's text for it.
    for (const ApiSpeakerGroup& group : resultOf(recording->engine().getSpeakerGroups()))
      for (const ApiWordEntry& word : group.words)
        kept << describe(word.isSilence ? QString() : word.text, word.unitId, word.isPendingDelete,
                         word.paragraphStart);
    return shown == kept;
  }
  void shoot(const char* name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view->shoot(QStringLiteral("transcript-%1-%2").arg(name, dark ? "dark" : "light"));
    }
  }

  std::unique_ptr<ViewDriver> view;
  EditorTranscriptViewerArea* viewer = nullptr;
  TranscriptSurface* surface = nullptr;
  GalleryTranscript* recording = nullptr;
};

TEST_F(Journey, Transcript) {
  shoot("text");
  const int words = count();

  // A click goes there.
  view->click(at(5));
  EXPECT_TRUE(waitFor([&] { return recording->effectiveStateIndex() == 5; }));

  // Over two speakers, away and back.
  const int second = surface->transcript().segments()[1].words.start;
  const QString crossing = text(second - 2, second + 2);
  // From two words before the second speaker to the second word of theirs, both ends included:
  // four words, hence words - 4 below.
  view->drag(at(second - 2), at(second + 1));
  shoot("selection");
  view->rightClick(at(second));
  shoot("menu-segments");
  view->key(Qt::Key_Escape);
  // Selected anew, so that the deletion doesn't depend on what the menu and Escape left selected.
  view->drag(at(second - 2), at(second + 1));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(waitFor([&] { return count() == words - 4; }));
  EXPECT_TRUE(isTrue());
  view->click("undo");
  EXPECT_TRUE(waitFor([&] { return text(second - 2, second + 2) == crossing; }));

  // Backspace is held: each of its repeats finds the next word.
  view->click(at(6));
  const QString kept = text(6), before = text(0, 3);
  EXPECT_TRUE(waitFor([&] {
    // The key is pressed inside the condition, which is tried again and again. It waits until
    // screen and engine agree, so a press doesn't meet a half-shown edit, and it stops once three
    // words are gone.
    if (isTrue() && count() > words - 3) view->key(Qt::Key_Backspace);
    return count() <= words - 3 && isTrue();
  }));
  // Words 3, 4 and 5 went, so the word clicked at 6 now follows word 2.
  EXPECT_EQ(text(0, 4), before + u' ' + kept);

  // A paragraph is divided.
  view->click(at(3));
  view->key(Qt::Key_Return);
  EXPECT_TRUE(waitFor([&] { return surface->transcript().word(3).paragraphStart; }));
  EXPECT_TRUE(isTrue());

  // A word is typed over, and the correction applied.
  view->doubleClick(at(1));
  view->type("Mrs");
  ASSERT_TRUE(waitFor([&] { return view->find("correctionInput"); }));
  shoot("correction");
  view->key(Qt::Key_Return);
  // Until the correction is applied, the old word keeps place 1 and the new one stands after it at
  // 2. Applying removes the old one, and "Mrs" moves to 1.
  ASSERT_TRUE(waitFor([&] { return text(2) == "Mrs"; }));
  view->rightClick(at(2));
  ASSERT_TRUE(waitFor([&] { return view->find("applyEdit"); }));
  shoot("edit");
  view->click("applyEdit");
  EXPECT_TRUE(waitFor([&] { return text(1) == "Mrs" && isTrue(); }));

  // A pause is made, and dragged longer.
  view->click(at(5));
  view->key(Qt::Key_I, Qt::ControlModifier | Qt::ShiftModifier);
  // Looked up at each call, because an edit replaces the transcript. The pause stands at 6, right
  // after the word clicked at 5.
  const auto pause = [&] { return surface->transcript().word(6); };
  ASSERT_TRUE(waitFor([&] { return pause().isSilence; }));
  EXPECT_EQ(pause().silence, Milliseconds(500));
  view->hover(at(6));
  EXPECT_TRUE(waitFor([&] { return view->find("tooltip") && view->item("tooltip")->isVisible(); }));
  // Pressed and released without moving, which must leave the length alone: the drag below counts
  // from 500 ms.
  view->press(at(6));
  EXPECT_FALSE(view->item("tooltip")->isVisible()) << "it names the old length";
  view->release(at(6));
  view->drag(at(6), at(6) + QPoint(40, 0));
  // 40 pixels to the right add 800 ms to the 500, so a pixel is worth 20 ms here.
  EXPECT_TRUE(waitFor([&] { return pause().silence == Milliseconds(1300) && isTrue(); }));
  view->rightClick(at(6));
  view->click("menu Adjust");
  ASSERT_TRUE(waitFor([&] { return view->find("silenceLength"); }));
  shoot("pause");
  view->key(Qt::Key_Escape);
}

TEST_F(Journey, TranscriptChanges) {
  // The last phrase goes to the beginning: that alone is a change, and it can be taken back.
  const int words = count();
  const QString phrase = text(words - 3, words);
  view->wheel("transcriptText", {0, -12000});
  // The last words must have come into view before the mouse can reach them; one pixel is allowed
  // for rounding.
  ASSERT_TRUE(
      waitFor([&] { return surface->contentY() + surface->height() >= surface->contentHeight() - 1; }));
  view->drag(at(words - 3), at(words - 1));
  view->key(Qt::Key_X, Qt::ControlModifier);
  ASSERT_TRUE(waitFor([&] { return count() == words - 3; }));
  view->wheel("transcriptText", {0, 12000});
  ASSERT_TRUE(waitFor([&] { return surface->contentY() == 0; }));
  view->click(at(2));
  // The paste goes after the current word, so the click must have arrived first. After word 2 the
  // phrase takes places 3 to 5.
  ASSERT_TRUE(waitFor([&] { return recording->effectiveStateIndex() == 2; }));
  view->key(Qt::Key_V, Qt::ControlModifier);
  ASSERT_TRUE(waitFor([&] { return count() == words && isTrue(); }));
  EXPECT_EQ(text(3, 6), phrase);

  view->click("changes");
  const auto changes = [&] { return TranscriptUtils::editsIn(surface->transcript(), {0, count()}); };
  // With changes shown, the cut words count again. Of 100 words, 97 are left after the cut and 100
  // after the paste; the cut ones then stand behind those, at 100 to 102, which is the range {100,
  // 103}.
  ASSERT_TRUE(waitFor([&] { return changes().size() == 2; }));
  EXPECT_EQ(changes()[0].words, (WordRange{3, 6}));
  EXPECT_EQ(changes()[1].words, (WordRange{words, words + 3}));
  shoot("changes");
  view->rightClick(at(4));
  view->click("restoreEdit");
  // Taking back the insertion leaves the deletion as a change of its own.
  EXPECT_TRUE(waitFor([&] { return changes().size() == 1; }));
}

TEST_F(Journey, TranscriptHandles) {
  // The end of a deletion is dragged over two more words.
  view->click("propose");
  ASSERT_TRUE(waitFor([&] { return surface->transcript().word(10).isPendingDelete; }));
  view->hover(at(9));
  const auto handle = [&] { return surface->property("trimEnd").toRectF(); };
  // The handle has no height until the mouse is over the deletion, so its middle means nothing
  // before that.
  ASSERT_TRUE(waitFor([&] { return handle().height() > 0; }));
  const QPoint end = surface->mapToScene(handle().center()).toPoint();
  // Press, move and release are separate so that the picture shows the drag under way.
  view->press(end);
  view->hover(at(12));
  shoot("trim");
  view->release(at(12));
  ASSERT_TRUE(waitFor([&] { return surface->transcript().word(12).isPendingDelete && isTrue(); }));
  // The word under the mouse at release is the last one taken; the next stays.
  EXPECT_FALSE(surface->transcript().word(13).isPendingDelete);

  // A sound is dropped between two words.
  const QString before = text(3), after = text(4);
  view->press(view->middle("import"));
  // Halfway between the middles of the two words, which is the gap only while both stand on one
  // line.
  const QPoint gap = (at(3) + at(4)) / 2;
  view->hover(gap);
  EXPECT_TRUE(view->item("dropMark")->isVisible());
  shoot("drop");
  view->release(gap);
  // The sound becomes a segment of its own and splits the first speaker's, so it is the second
  // segment. It is one word long, with the old words 3 and 4 on either side.
  ASSERT_TRUE(waitFor([&] { return surface->transcript().segments()[1].isImported; }));
  const int clip = surface->transcript().segments()[1].words.start;
  EXPECT_EQ(text(clip - 1), before);
  EXPECT_EQ(text(clip + 1), after);

  // The end of a word is moved.
  view->doubleClick(at(1));
  view->key(Qt::Key_T, Qt::ControlModifier);
  ASSERT_TRUE(waitFor([&] { return view->find("endHandle") && view->item("endHandle")->isVisible(); }));
  shoot("word-timing");
  // Kept by unit, not by place, since a new timing can change the word's index.
  const quint64 word = surface->transcript().word(1).unitId.value;
  // Gives the word's end in seconds, despite the name; its start isn't looked at.
  const auto lengthOf = [&] { return resultOf(recording->engine().getUnitInfo(word)).end; };
  const double was = lengthOf();
  view->drag(view->middle("endHandle"), view->middle("endHandle") - QPoint(12, 0));
  view->click("save");
  view->click("answerSave");
  // The handle went 12 pixels to the left; more than 20 ms earlier is asked for, so that rounding
  // alone can't pass.
  EXPECT_TRUE(waitFor([&] { return lengthOf() < was - 0.02; }));
}

TEST_F(Journey, TranscriptPlayback) {
  view->click(at(20));
  view->click("play");
  // An empty index compares as less than a number, so this also waits while there is no current
  // word.
  ASSERT_TRUE(waitFor([&] { return recording->effectiveStateIndex() > 20; }));
  view->wheel("transcriptText", {0, -3600});
  ASSERT_TRUE(waitFor([&] { return view->item("backToPlayhead")->opacity() == 1; }));
  const double away = surface->contentY();
  const auto heard = *recording->effectiveStateIndex();
  // Playback must move on by more than two words before the scroll position is compared; otherwise
  // a view that still follows could pass for one that stays.
  ASSERT_TRUE(waitFor([&] { return recording->effectiveStateIndex() > heard + 2; }));
  EXPECT_EQ(surface->contentY(), away);
  shoot("pill");
  view->click("returnToPlayhead");
  EXPECT_TRUE(waitFor([&] {
    // The word is looked up at each try, because playback goes on while the view scrolls back.
    const double y = at(int(*recording->effectiveStateIndex())).y();
    return y > 56 && y < view->root()->height() && !view->item("backToPlayhead")->isVisible();
  }));
  view->click("play");
}

TEST_F(Journey, TranscriptPictures) {
  view->rightClick(at(4));
  view->click("more");
  shoot("menu");
  view->key(Qt::Key_Escape);
  view->key(Qt::Key_Escape);

  view->click("search");
  view->type("might");
  // The hits are waited for, so that the picture has them marked.
  EXPECT_TRUE(waitFor([&] { return surface->colors().hits.size() > 10; }));
  shoot("search");

  view->doubleClick("annotation24");
  EXPECT_TRUE(waitFor([&] { return view->find("breathReview"); }));
  shoot("annotation");
  view->rightClick(at(61));
  EXPECT_TRUE(waitFor([&] { return view->find("separateMusic"); }));
  shoot("music");
  view->click("separateMusic");
  // The mark is checked on the surface and not with isTrue(), which doesn't compare music.
  EXPECT_TRUE(waitFor([&] { return !surface->transcript().word(61).hasMusic; }));

  view->doubleClick(at(1));
  view->type("Mr");
  ASSERT_TRUE(waitFor([&] { return view->find("correctionInput"); }));
  // Chosen before Return sends the correction, so that the new word comes with spoken takes to
  // pick from.
  view->click("regenerateAudio");
  view->key(Qt::Key_Return);
  ASSERT_TRUE(waitFor([&] { return text(2) == "Mr"; }));
  view->rightClick(at(2));
  ASSERT_TRUE(waitFor([&] { return view->find("takePicker"); }));
  view->window().grabWindow();  // The popover stands in its place with the next frame.
  view->click("takePicker");
  ASSERT_TRUE(waitFor([&] { return view->find("take2"); }));
  shoot("takes");
  view->hover("topicRow9");
  shoot("rail");
}
