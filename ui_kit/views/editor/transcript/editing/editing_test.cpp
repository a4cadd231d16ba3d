// What keys, menus and the clipboard do with words, against an editing state that is only a list.
#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>

#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/wait_for.h"
#include "ui_kit/views/editor/model/in_editor_copy_marker.h"
#include "ui_kit/views/editor/transcript/editing/key_commands.h"
#include "ui_kit/views/editor/transcript/testing/editing_delegate.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

struct Editing : testing::Test {
  EditingDelegate delegate;
  std::shared_ptr<TranscriptContent> content = std::make_shared<TranscriptContent>(delegate);
  std::shared_ptr<TranscriptSpeakers> speakers = std::make_shared<TranscriptSpeakers>(delegate, "Unknown");
  std::shared_ptr<TranscriptClipboard> clipboard =
      std::make_shared<TranscriptClipboard>(delegate, content, speakers, TranscriptNotices());
  std::shared_ptr<TextCorrections> corrections =
      std::make_shared<TextCorrections>(delegate, content, TranscriptNotices());
  std::shared_ptr<DeletionTrims> trims = std::make_shared<DeletionTrims>(delegate, content);
  std::shared_ptr<SelectionActions> actions = std::make_shared<SelectionActions>(
      delegate, content, clipboard, corrections, trims, TranscriptNotices());
  TranscriptSurface surface;
  std::shared_ptr<KeyCommands> keys = std::make_shared<KeyCommands>(surface, actions, clipboard);

  Editing() {
    surface.setActions(actions.get());
    QObject::connect(&delegate, &TranscriptViewerDelegate::dataChanged, content.get(),
                     [this](auto event, bool arrives) { content->load(event, arrives); });
    const auto show = [this] { surface.setTranscript(content->shown()); };
    QObject::connect(content.get(), &TranscriptContent::changed, &surface, show);
    QObject::connect(content.get(), &TranscriptContent::previewed, &surface, show);
    QGuiApplication::clipboard()->clear();
  }
  ~Editing() override { OrvoToast::reset(); }

  void caretAt(int word) { surface.selection().notifyDragStart({word, word + 1}); }
  void select(WordRange words) { surface.selection().select(words); }
  WordRange selected() { return surface.selection().selection(); }
  QString shown() const { return shownText(content->shown()); }
  /// The notices on screen, the newest last.
  static QString notices() {
    QStringList texts;
    for (const ToastNotice& notice : OrvoToast::instance().rows())
      texts << notice.title + u'|' + notice.message;
    OrvoToast::reset();
    return texts.join(u' ');
  }
};

}  // namespace

TEST_F(Editing, AHeldBackspaceDeletesWordAfterWordAndStopsAtTheSpeaker) {
  delegate.show("ann: zero bob: one two three four");
  caretAt(4);
  delegate.log.hold.emplace();
  for (int i = 0; i < 5; i++) EXPECT_TRUE(keys->handleBackspaceShortcut());  // While the first one runs.
  std::exchange(delegate.log.hold, std::nullopt)->set();
  EXPECT_EQ(shown(), "ann: zero bob: one two four");
  EXPECT_TRUE(keys->handleBackspaceShortcut());
  EXPECT_TRUE(keys->handleBackspaceShortcut());
  EXPECT_FALSE(keys->handleBackspaceShortcut());
  EXPECT_EQ(shown(), "ann: zero bob: four");
  EXPECT_EQ(delegate.log.calls.first(), "deleteAtIndices 3-3 3");
}

TEST_F(Editing, ParagraphsAreDividedAndJoinedAtTheCaret) {
  delegate.show("ann: one two 0.5s three");
  int refused = 0;
  QObject::connect(keys.get(), &KeyCommands::refused, [&] { refused++; });
  for (const int word : {0, 2}) {
    caretAt(word);
    EXPECT_FALSE(keys->handleEnterShortcut());
  }
  caretAt(1);
  EXPECT_TRUE(keys->handleEnterShortcut());
  EXPECT_TRUE(content->shown().word(1).paragraphStart);
  EXPECT_FALSE(keys->handleEnterShortcut());
  EXPECT_EQ(refused, 3);
  EXPECT_TRUE(keys->handleBackspaceShortcut());
  EXPECT_FALSE(content->shown().word(1).paragraphStart);
  EXPECT_TRUE(keys->handleForwardDeleteShortcut());
  EXPECT_EQ(shown(), "ann: one 0.5s three");
}

TEST_F(Editing, TheCaretAndTheSelectionMoveByWordsThatStandInTheText) {
  delegate.show("ann: one -two- three bob: four");
  EXPECT_FALSE(keys->handleMoveCaret(1));
  caretAt(0);
  const struct {
    int direction;
    WordRange selection;
  } steps[] = {{1, {0, 1}}, {1, {0, 3}}, {1, {0, 4}}, {1, {0, 4}}, {-1, {0, 3}}};
  for (const auto& [direction, selection] : steps) {
    EXPECT_TRUE(keys->handleExtendSelection(direction));
    EXPECT_EQ(selected(), selection);
  }
  keys->handleMoveCaret(1);
  EXPECT_EQ(surface.selection().anchor(), (WordRange{2, 3}));
  keys->handleMoveCaret(-1);
  EXPECT_EQ(surface.selection().anchor(), (WordRange{0, 1}));
  EXPECT_EQ(delegate.log.calls.last(), "goToStateIndex 0 false");
  EXPECT_TRUE(keys->handleSelectAllShortcut());
  EXPECT_EQ(selected(), (WordRange{0, 4}));
}

TEST_F(Editing, MusicIsEditedWholeOrNotAtAll) {
  delegate.show("ann: one *two* *three* four");
  select({0, 2});
  EXPECT_FALSE(keys->handleDeleteSelectionShortcut());
  EXPECT_TRUE(notices().startsWith("Background music in selection|"));
  select({0, 3});
  EXPECT_TRUE(keys->handleDeleteSelectionShortcut());
  EXPECT_EQ(shown(), "ann: four");
}

TEST_F(Editing, CopiedTextNamesItsSpeakersAndPastesAsSound) {
  delegate.contacts = {{"ann", {"1", "Ann"}}};
  delegate.show("ann: one 0.5s | two bob: three");
  speakers->load(content->shown());
  clipboard->setLabel("Episode 12");
  select({0, 4});
  EXPECT_FALSE(clipboard->holdsOwnCopy());
  EXPECT_TRUE(keys->handleCopyShortcut());
  EXPECT_EQ(stripInEditorCopyMarker(QGuiApplication::clipboard()->text()),
            "[Ann]\none\n\ntwo\n\n[Unknown]\nthree");
  EXPECT_EQ(notices(), "|Copied 3 words: \"one two three\"");
  EXPECT_TRUE(clipboard->holdsOwnCopy());
  EXPECT_TRUE(keys->handlePasteShortcut());
  EXPECT_EQ(delegate.log.calls.last(), "pasteCopiedUnitsReplacing 0-3");

  QGuiApplication::clipboard()->setText("[Ann]\n said elsewhere ");
  keys->clearSelection();
  EXPECT_TRUE(keys->handlePasteShortcut());
  EXPECT_EQ(delegate.log.calls.last(), "pasteInpaintAfter none said elsewhere");

  delegate.show("ann: one -two-7 +other+7 three");
  delegate.selected = GroupId{7};
  EXPECT_TRUE(keys->handlePasteShortcut());
  EXPECT_EQ(delegate.log.calls.last(), "pasteInpaintAfter 2 said elsewhere");
}

TEST_F(Editing, OneNoticeSaysWhatTheClipboardDidLast) {
  delegate.show("ann: one two three");
  for (const int word : {0, 1}) {
    select({word, word + 1});
    keys->handleCopyShortcut();
  }
  EXPECT_EQ(notices(), "|Copied 1 word: \"two\"");
  keys->handleCutShortcut();
  keys->handlePasteShortcut();
  EXPECT_TRUE(notices().startsWith("|Pasted"));
}

TEST_F(Editing, WordsAreCopiedAlsoWhileAnotherEditRuns) {
  delegate.show("ann: one two three");
  QGuiApplication::clipboard()->setText("older");
  select({0, 1});
  delegate.log.hold.emplace();
  keys->handleForwardDeleteShortcut();
  select({2, 3});
  const auto deletion = *std::exchange(delegate.log.hold, std::nullopt);
  EXPECT_TRUE(keys->handleCopyShortcut());
  EXPECT_EQ(stripInEditorCopyMarker(QGuiApplication::clipboard()->text()), "[Unknown]\nthree");
  EXPECT_TRUE(clipboard->holdsOwnCopy());
  deletion.set();
  EXPECT_EQ(shown(), "ann: two three");
}

TEST_F(Editing, TheCopiedWordsAreCutAlsoWhenOthersWentMeanwhile) {
  delegate.show("ann: one two three four");
  select({2, 3});
  const SharedResult<> copying = delegate.log.hold.emplace();
  keys->handleCutShortcut();
  delegate.log.hold.reset();
  resultOf(delegate.deleteAtIndices({0, 1}, {}));
  copying.set();
  EXPECT_EQ(shown(), "ann: two four");
}

TEST_F(Editing, NothingIsCutThatWasNotCopied) {
  delegate.show("ann: one two");
  select({0, 1});
  delegate.log.result = EditResult::Failed;
  keys->handleCutShortcut();
  EXPECT_EQ(shown(), "ann: one two");
  EXPECT_EQ(notices(), "");
  delegate.log.result = EditResult::Applied;
  keys->handleCutShortcut();
  EXPECT_EQ(shown(), "ann: two");
}

TEST_F(Editing, ATextThatIsTooLongToSpeakIsRefusedWithoutAPause) {
  const struct {
    QString text, notice;
  } cases[] = {{" \n", "|Nothing to paste"},
               {"one two three four five six", "Paste too long|You can paste up to 5 words via TTS"},
               {QString("word ").repeated(2'000'000), "Paste too long|You can paste up to 5 words via TTS"}};
  delegate.show("ann: one");
  for (const auto& [text, notice] : cases) {
    QGuiApplication::clipboard()->setText(text);
    keys->handlePasteShortcut();
    EXPECT_EQ(notices(), notice);
  }
  delegate.speech = {.outcome = EditResult::Refused, .maximumWords = 3};
  QGuiApplication::clipboard()->setText("one two three four");
  keys->handlePasteShortcut();
  EXPECT_EQ(notices(), "Paste too long|You can paste up to 3 words here via TTS");
}

TEST_F(Editing, NoSpeechTakesThePlaceOfWordsThatHaveChangedUnseen) {
  delegate.show("ann: one two");
  QGuiApplication::clipboard()->setText("three");
  content->keepsWords = [](const auto&) { return true; };
  delegate.publish(makeTranscript(unitsOf("ann: one two", 50)), {}, true);
  EXPECT_EQ(resultOf(clipboard->pasteSpeech({1, 2})), EditResult::Refused);
  EXPECT_EQ(delegate.log.calls, QStringList());
  EXPECT_TRUE(notices().startsWith("Inpaint paste failed|"));
}

TEST_F(Editing, SpeechThatEndsAfterTheEditorWasLeftAsksNothingOfIt) {
  delegate.show("ann: one two");
  QGuiApplication::clipboard()->setText("three");
  delegate.speech = {.outcome = EditResult::Failed, .failure = "no voice"};
  delegate.log.hold.emplace();
  launch(finish(corrections->correct({0, 1}, "four", true)), "correcting");
  launch(finish(corrections->correctAll("two", "five", true)), "correcting everywhere");
  launch(finish(clipboard->pasteSpeech({0, 1})), "pasting");
  actions->regenerateTakes({7});
  ASSERT_TRUE(waitFor([this] { return delegate.log.calls.size() == 4; }));
  delegate.log.calls.clear();
  for (const std::shared_ptr<CubitBase>& part :
       std::initializer_list<std::shared_ptr<CubitBase>>{actions, corrections, clipboard})
    part->close();
  std::exchange(delegate.log.hold, std::nullopt)->set();
  EXPECT_EQ(delegate.log.calls, QStringList());
  EXPECT_EQ(notices().toStdString(),
            "Correction failed|Could not apply that change Some words were not corrected|1 of 1 could not be "
            "changed")
      << "what was typed is lost";
}
