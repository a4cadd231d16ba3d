/*
 * Follows one imported sound through its life in the editor: import, seeking, level, dragging,
 * deleting with undo, and pasting. The input goes through the window, while the results are read
 * from the surface, which holds the words as shown, and from the editing state behind it. These
 * two count words differently, and stateIndex leads from the first to the second. Edits finish
 * later than the input that starts them, so the steps wait for idle before they compare.
 */
#include "app/start/testing/window_journey.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/editor_page/editor_page_parts.h"
#include "app/views/editor/imported_audio.h"

namespace in_the_window {

/// A sound from a file is put among the words, listened to, made quieter, moved and taken out again.
TEST_F(Journey, ImportedAudio) {
  // Seconds, used for making the file and again in playsFrom to turn a part of the chip into a
  // time.
  constexpr double length = 4;
  const QString jingle = folder.path("A jingle.wav");
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i",
                                         QStringLiteral("sine=330:duration=%1").arg(length), jingle}),
            0);
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(edits());
  // The text without the sound. Each deletion further down has to lead back to exactly this.
  const QString spoken = text();

  const auto editing = openEditor()->property("parts").value<EditorPageParts*>()->editing();
  // The import has its own flag because the text can be used while it runs, as the double click
  // below shows.
  const auto idle = [&] { return !editing->state().busy.isBusy && !editing->state().text.isImporting; };
  // Searches the current transcript on each call, so the position is that of now and not of an
  // earlier edit. It is empty while there is no sound, and callers wait for one before they look
  // inside.
  const auto imported = [&]() -> std::optional<TranscriptSegment> {
    for (const TranscriptSegment& segment : surface()->transcript().segments())
      if (segment.isImported) return segment;
    return std::nullopt;
  };
  const auto person = FilePicker::answerWith([&](const FileQuestion&) { return QStringList(jingle); });
  ASSERT_TRUE(view->waitFor([&] { return openEditor()->property("host").value<EditorHost*>()->canImport(); },
                            20'000));
  view->key(Qt::Key_O, Qt::ControlModifier);
  // One goes on with the text until it is there.
  ASSERT_TRUE(view->waitFor([&] { return editing->state().text.isImporting; }));
  view->doubleClick(at(wordAt("history")));
  const int history = wordAt("history");
  // The end of a range is exclusive, so this is the one word.
  EXPECT_EQ(surface()->selection().selection(), (WordRange{history, history + 1}));
  view->key(Qt::Key_Escape);
  ASSERT_TRUE(view->waitFor([&] { return imported() && idle(); }, 20'000));
  EXPECT_EQ(imported()->importFilename, "A jingle");
  ASSERT_TRUE(view->waitFor([&] { return isFree(view->find("importedAudio")); }, 20'000));

  // A click and a pull go to the place in the sound that they point at.
  const auto inChip = [&](double part) {
    // Looked up on each call, because moving the sound or undoing its deletion changes where the
    // chip stands.
    const QQuickItem* chip = view->item("importedAudio");
    return chip->mapToScene({chip->width() * part, chip->height() / 2}).toPoint();
  };
  const auto playsFrom = [&](double part) {
    // If the sound starts at 2 s, a click at 0.75 should play from 2 + 0.75 * 4 = 5 s. The
    // tolerance of 0.1 s is needed because the click is rounded to whole pixels.
    const double wanted = Seconds(imported()->start).count() + part * length;
    return view->waitFor([&] { return std::abs(openEditor()->player()->position() - wanted) < 0.1; });
  };
  view->click(inChip(0.75));
  EXPECT_TRUE(playsFrom(0.75)) << openEditor()->player()->position();
  // What counts is where the pull ends, at 0.4, and not where it began.
  view->drag(inChip(0.7), inChip(0.4));
  EXPECT_TRUE(playsFrom(0.4)) << openEditor()->player()->position();
  const auto isChosen = [&] {
    return view->waitFor([&] { return view->item("importedAudio")->property("selected").toBool(); });
  };
  EXPECT_TRUE(isChosen()) << "keys mean it";
  view->hover(inChip(0.5));
  ASSERT_TRUE(shows("importOptions"));
  shootBoth("imported-audio");

  const auto chooseOption = [&](const QString& option) {
    // The button shows while the pointer is over the chip, and its middle shifts until it has its
    // full width, so a click before that could miss. An ASSERT that fails in here leaves only this
    // lambda, not the test.
    view->hover(inChip(0.5));
    ASSERT_TRUE(view->waitFor([&] {
      const QQuickItem* options = view->find("importOptions");  // It grows.
      return isFree(options) && options->width() == options->implicitWidth();
    }));
    view->click("importOptions");
    ASSERT_TRUE(shows("action" + option));
    shootBoth("imported-audio-menu");
    view->click("action" + option);
  };
  // Reads the level from the editing state and not from the slider. words.start counts shown
  // words, so it is turned into a stateIndex first, and the first word speaks for the whole sound.
  const auto gain = [&] {
    return editing->state()
        .transcript[quint32(surface()->transcript().word(imported()->words.start).stateIndex)]
        .gainDb();
  };
  chooseOption("Adjust");
  ASSERT_TRUE(shows("channelGain"));
  view->item("channelGain")->forceActiveFocus();
  view->key(Qt::Key_Left);
  EXPECT_TRUE(view->waitFor([&] { return gain() < 0 && idle(); }, 20'000));
  shootBoth("imported-audio-level");
  view->key(Qt::Key_Escape);
  ASSERT_TRUE(view->waitFor([&] { return !view->find("channelGain"); }));

  // Its grip lifts it, whichever way and however fast it is pulled, and the playhead stays.
  ImportDrag* const drag = openEditor()->viewer()->imports();
  const auto heard = [&] { return editing->session().playhead().value().position; };
  const auto before = heard();
  // Eight moves each: (3, 0) is a slow pull over 24 pixels, (40, 0) a fast one over 320, and the
  // others go slanting and straight down. Escape ends the drag while the button is still held, so
  // the release after it must change nothing.
  for (const QPoint step : {QPoint(3, 0), QPoint(40, 0), QPoint(40, 3), QPoint(0, 3)}) {
    SCOPED_TRACE(testing::Message() << step.x() << " " << step.y());
    const QPoint grip = view->middle("moveImport");
    view->press(grip);
    for (int i = 1; i <= 8; i++) view->hover(grip + i * step);
    EXPECT_TRUE(drag->isActive());
    view->key(Qt::Key_Escape);
    EXPECT_FALSE(drag->isActive());
    view->release(grip + 8 * step);
    EXPECT_EQ(heard(), before);
  }

  // It stays when it is let go beside the text, and when something else takes the pointer.
  const int to = wordAt("program");
  // Halfway between "program" and the word before it. This is a gap in the text only as long as
  // both stand on the same line.
  const QPoint gap = (at(to) + at(to - 1)) / 2;
  const int stays = imported()->words.start;
  for (const bool isTaken : {false, true}) {
    // In the second round the root item grabs the mouse as soon as the drop mark changes, so the
    // drag loses the pointer over a good place and its mark has to be gone already. The connection
    // is cut before the next move, so that later changes of the mark don't grab again.
    const auto taking = QObject::connect(drag, &ImportDrag::markChanged, view->root(), [&] {
      if (isTaken) view->root()->grabMouse();
    });
    view->press(view->middle("moveImport"));
    view->hover((view->middle("moveImport") + gap) / 2);
    view->hover(gap);
    EXPECT_EQ(drag->mark().isEmpty(), isTaken);
    QObject::disconnect(taking);
    const QPoint beside(view->window().width() - 20, gap.y());
    view->hover(beside);
    EXPECT_TRUE(drag->mark().isEmpty());
    view->release(beside);
    // A move made by mistake would show only after the edit is through, so the place is compared
    // once the editor is idle.
    EXPECT_TRUE(view->waitFor(idle, 20'000));
    EXPECT_EQ(imported()->words.start, stays);
  }

  // Nor does it move when somebody thinks better of it, or another window takes the focus.
  for (const bool byKey : {true, false}) {
    view->press(view->middle("moveImport"));
    view->hover((view->middle("moveImport") + gap) / 2);
    view->hover(gap);
    ASSERT_TRUE(shows("dropMark"));
    byKey ? view->key(Qt::Key_Escape) : view->interrupt();
    EXPECT_TRUE(drag->mark().isEmpty());
    // The button comes up over a valid place, so only the cancelling before it keeps the sound
    // where it was.
    view->release(gap);
    EXPECT_TRUE(view->waitFor(idle, 20'000));
    EXPECT_EQ(imported()->words.start, stays);
  }

  // It goes where its grip is let go, and only it, though a correction before that place waits to be shown.
  view->press(view->middle("moveImport"));
  view->hover((view->middle("moveImport") + gap) / 2);
  view->hover(gap);
  ASSERT_TRUE(shows("dropMark"));
  shootBoth("imported-audio-moved");
  // The correction comes in the middle of the drag. It is marked late so that the surface doesn't
  // show it yet, which the ASSERT_FALSE below makes sure of.
  EditScope late = editing->scope();
  late.isLate = true;
  const int welcome = wordAt("Welcome");
  const quint64 state = quint64(surface()->transcript().word(welcome).stateIndex);
  // One word gives way to three ahead of the gap, so a place remembered as a plain number would no
  // longer mean the same word in the state.
  const auto correction =
      resultOf(editing->corrections().replaceAtIndices(late, {state}, "Hello and welcome", false)).groupId;
  ASSERT_TRUE(correction);
  ASSERT_FALSE(surface()->transcript().word(welcome).isPendingDelete);
  view->release(gap);
  const auto isBeforeProgram = [&] {
    // The end is exclusive and so is the index of the first word behind the sound. It equals
    // wordCount when the sound is last, hence the check before the word is read.
    const int behind = imported()->words.end;
    return behind < surface()->transcript().wordCount() &&
           surface()->transcript().word(behind).text.startsWith("program");
  };
  ASSERT_TRUE(view->waitFor([&] { return isBeforeProgram() && idle(); }, 20'000));
  // With the correction taken back, the sound has to start at the index that "program" had before
  // the move. That works out because the sound stood behind this word until then.
  EXPECT_EQ(resultOf(editing->pendingEdits().discardGroup(editing->scope(), *correction)),
            EditResult::Applied);
  ASSERT_TRUE(view->waitFor([&] { return imported()->words.start == to && idle(); }, 20'000));
  // The level that was set before the move has come along with the sound.
  EXPECT_LT(gain(), 0);

  // There it goes with the words around it, and looks like that.
  view->key(Qt::Key_A, Qt::ControlModifier);
  EXPECT_TRUE(isChosen());
  shootBoth("imported-audio-selected");
  view->click("importedAudio");
  EXPECT_FALSE(surface()->selection().hasSelection()) << "no key means words after that";

  // Its menu deletes it, and so do the keys once it is clicked.
  const auto answers = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  const auto press = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    // Only makes the action, which the loop below runs later. By then the parameters are gone, so
    // key and modifiers are captured by value.
    return [&, key, modifiers] {
      view->click(inChip(0.5));
      EXPECT_TRUE(isChosen());
      view->key(key, modifiers);
    };
  };
  // The lambdas differ in type, so the list names std::function. Each round undoes its deletion,
  // which gives the next one a sound to delete.
  for (const std::function<void()>& remove : std::initializer_list<std::function<void()>>{
           [&] { chooseOption("Delete"); }, press(Qt::Key_Delete), press(Qt::Key_Backspace),
           press(Qt::Key_X, Qt::ControlModifier)}) {
    remove();
    ASSERT_TRUE(view->waitFor([&] { return !imported() && idle(); }, 20'000));
    EXPECT_EQ(text(), spoken);
    view->click("undo");
    ASSERT_TRUE(
        view->waitFor([&] { return imported() && isFree(view->find("importedAudio")) && idle(); }, 20'000));
  }
  view->click(at(wordAt("history")));
  const auto* sound = view->item("importedAudio")->findChild<ImportedAudio*>();
  // Makes sure that the click was behind the sound. Otherwise a progress of 0 would prove nothing.
  ASSERT_GT(wordAt("history"), imported()->words.start);
  EXPECT_TRUE(view->waitFor([&] { return sound->progress() == 0; })) << "it was heard, and isn't selected";
  // The clipboard still has the sound from the cut in the last round, and undo has put the
  // original back, so pasting makes two.
  view->key(Qt::Key_V, Qt::ControlModifier);
  const auto sounds = [&] {
    return std::ranges::count(surface()->transcript().segments(), true, &TranscriptSegment::isImported);
  };
  EXPECT_TRUE(view->waitFor([&] { return sounds() == 2 && idle(); }, 20'000));
  leaveEditor();
}

}  // namespace in_the_window
