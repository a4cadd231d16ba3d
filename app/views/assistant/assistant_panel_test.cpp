/*
 * Drives the assistant's panel as a user would, by clicks, keys and the wheel, and checks what it
 * shows, says and passes on. The cubit is a real one, but its state is written directly through
 * update(), so no service has to answer. show() builds the panel around that cubit; state may be
 * changed before it or while the panel is open. Since the view follows a change in its own time,
 * many checks wait for an item by its name before they use it.
 */
#include <QClipboard>
#include <QGuiApplication>
#include <QPauseAnimation>
#include <QScopeGuard>
#include <QStyleHints>

#include "app/services/dictation/microphone.h"
#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/state/editor_actions/testing/recording_assistant.h"
#include "app/views/assistant/composer/composer_dictation.h"
#include "app/views/shell/external_links.h"
#include "packages/desktop_sign_in/sign_in_errors.h"
#include "testing/print_text.h"
#include "testing/spoken_texts.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/theme/theme.h"

namespace {

/// The panel of an assistant that is connected to nobody: the test sets what it shows.
struct AssistantPanel : testing::Test {
  // Goes up with each request for an access token, which is how a test sees an attempt to connect.
  // It stands before the assistant so that it is initialised first.
  int triedToConnect = 0;
  std::shared_ptr<EditorAssistantCubit> assistant = newAssistant();
  std::unique_ptr<ViewDriver> view;
  QList<QUrl> opened;
  // The callback writes into `opened`, which is declared earlier and therefore destroyed later
  // than this handle.
  std::shared_ptr<void> browser = ExternalLinks::openWith([this](const QUrl& url) {
    opened << url;
    return true;
  });

  std::shared_ptr<EditorAssistantCubit> newAssistant() {
    const auto quiet = std::make_shared<QuietOutput>();
    return EditorAssistantCubit::create(TranscriptEditCubit::create("r"),
                                        std::make_shared<AudioSettingsCubit>(quiet, quiet),
                                        {.accessToken = [this] { return noToken(); }});
  }
  // The co_return is never reached, but it makes this a coroutine: the exception then ends up in
  // the task, where whoever awaits it meets it, and not in the call.
  Task<QString> noToken() {
    ++triedToConnect;
    throw NoCredentials();
    co_return QString();
  }
  void SetUp() override {
    // Motion and Theme are shared by the whole process, so TearDown sets both back for the tests
    // that follow.
    Motion::instance().setReduced(true);
    update([](EditorAssistantState& state) {
      state.status = AssistantConnectionStatus::Connected;
      state.isConnected = state.sessionHydrated = true;
    });
  }
  // The view goes first, because it holds the assistant only as a plain pointer.
  void TearDown() override {
    view.reset();
    assistant->close();
    Theme::instance().setDark(true);
    Motion::instance().setReduced(false);
  }
  template <class Change>
  void update(Change change) {
    assistant->core().update(change);
  }
  // May be called again within a test. The new view is built before the old one is destroyed, so
  // for a moment two of them watch the same assistant.
  void show() {
    view = std::make_unique<ViewDriver>("AssistantViews", "EditorAssistantPanel",
                                        QVariantMap{{"assistant", QVariant::fromValue(assistant.get())}},
                                        QSize(360, 720));
    view->window().setColor(Theme::instance().roles().panelBg);
  }
  // Takes one picture for each theme: "error" gives assistant-error-dark and
  // assistant-error-light. The theme is dark again afterwards.
  void shootBoth(const QString& name) {
    for (const bool isDark : {true, false}) {
      Theme::instance().setDark(isDark);
      view->window().setColor(Theme::instance().roles().panelBg);
      view->shoot("assistant-" + name + (isDark ? "-dark" : "-light"));
    }
    Theme::instance().setDark(true);
  }
};

// An edit that is already finished. Its name is also its id, so two edits in one message need
// different names.
ToolExecution edit(const char* name, const char* description) {
  return {.id = name,
          .name = name,
          .result = Json{{"group_id", "1"}, {"description", description}},
          .startedAt = QDateTime::currentDateTime(),
          .completedAt = QDateTime::currentDateTime()};
}

// Two exchanges, with the replies at 1 and 3. The first reply mixes a table, a list, a link, raw
// HTML and an image, so that the pictures show how each is treated.
void conversation(EditorAssistantState& state) {
  state.messages = {
      EditorChatMessage::user("Remove filler words and cut the pauses"),
      EditorChatMessage::assistant(
          "I removed **12 filler words** and shortened 4 pauses.\n\n| word | count |\n|---|---|\n"
          "| um | 9 |\n| uh | 3 |\n\n- They wait for [your review](https://example.org/review).\n"
          "- `Undo` takes them back <b>at once</b>. ![x](http://127.0.0.1/x.png)"),
      EditorChatMessage::user("Thanks"), EditorChatMessage::assistant("You're welcome.")};
  state.messages[1].toolExecutions = {edit("delete_fillers", "Removed 12 filler words"),
                                      edit("trim_edge_silence", "Trimmed the start and the end")};
  state.messages[3].supportArticle = SupportArticle{"Reviewing edits", "https://www.example.org/help/review",
                                                    "How to apply or discard them."};
  // "Thanks" repeats what the user has already sent above. The panel leaves such a suggestion out,
  // so two chips remain of three.
  state.inlineAsk = AskUserRequest::suggestions({"Remove false starts", "Thanks", "Even out the levels"});
}

}  // namespace

TEST_F(AssistantPanel, ShowsAConversation) {
  update(conversation);
  show();
  ASSERT_TRUE(view->waitFor([&] { return view->find("chip0"); }));
  // Chips are numbered from 0 without gaps: the two that are left are chip0 and chip1.
  EXPECT_FALSE(view->find("chip2")) << "asked for already";
  view->click("edits");
  ASSERT_TRUE(view->waitUntilInSight("allEdits"));
  shootBoth("conversation");
  view->click("allEdits");
  ASSERT_TRUE(view->waitFor([&] { return view->find("editsList"); }));
  shootBoth("edits");
}

/// What can be done next comes first where something was done.
TEST_F(AssistantPanel, ShowsHelpBehindSuggestionsWhereItEdited) {
  for (const bool hasEdited : {false, true}) {
    update([&](EditorAssistantState& state) {
      conversation(state);
      // Keeps the first question and puts a single reply behind it, so the edits and the article
      // below belong to message 1.
      state.messages = {state.messages[0], EditorChatMessage::assistant("Done.\n\nNext steps:\n1. Export")};
      state.messages[1].supportArticle = SupportArticle{"Reviewing edits", "https://www.example.org", "How."};
      if (hasEdited) state.messages[1].toolExecutions = {edit("delete_fillers", "Removed a filler word")};
    });
    show();
    ASSERT_TRUE(view->waitFor([&] { return view->find("article") && view->find("suggestions"); }));
    const auto top = [&](const char* name) { return view->item(name)->mapToScene({}).y(); };
    // The comparison of places comes before ==. With an edit the article must lie below the
    // suggestions, without one it must not.
    EXPECT_TRUE(view->waitFor([&] { return top("article") > top("suggestions") == hasEdited; })) << hasEdited;
    shootBoth(hasEdited ? "edited" : "helped");
  }
}

// Thirty messages make the list longer than the window, so it has an end to follow and a place to
// leave it for.
TEST_F(AssistantPanel, StaysWhereTheWheelBroughtIt) {
  const auto exchange = [this] {
    update([](EditorAssistantState& state) {
      state.messages += EditorChatMessage::user("Cut the next sentence");
      state.messages += EditorChatMessage::assistant("It's cut.");
    });
  };
  for (int i = 0; i < 15; i++) exchange();
  show();
  QQuickItem* chat = view->item("chat");
  const auto height = [chat] { return chat->property("contentHeight").toDouble(); };
  const auto place = [chat] { return chat->property("contentY").toDouble(); };
  // The lower edge of what is in sight has reached the end of the content, give or take a pixel.
  // originY counts because a list's content need not begin at 0.
  const auto isAtEnd = [&] {
    return place() + chat->height() > chat->property("originY").toDouble() + height() - 1;
  };
  ASSERT_TRUE(view->waitFor([&] { return height() > 1000 && isAtEnd(); }));
  view->wheel("chat", {0, 360});
  const double read = place();
  for (const char* reply : {"The next one, too.", "And the last."}) {
    const double before = height();
    update([&](EditorAssistantState& state) { state.messages += EditorChatMessage::assistant(reply); });
    // The pause of one millisecond stops only once the animations have ticked. Without it the last
    // check could pass before the list had a chance to move.
    QPauseAnimation tick(1);  // The list follows its end with the next tick of all animations.
    tick.start();
    ASSERT_TRUE(view->waitFor([&] { return height() > before && tick.state() == QPauseAnimation::Stopped; }));
  }
  EXPECT_DOUBLE_EQ(place(), read);
}

// An empty state takes back the connection that SetUp pretends, so the opened panel tries to
// connect by itself and fails for want of credentials.
TEST_F(AssistantPanel, SaysWhyItCannotConnectAndTriesAgain) {
  update([](EditorAssistantState& state) { state = {}; });
  show();
  ASSERT_TRUE(view->waitUntilInSight("retry"));
  EXPECT_TRUE(assistant->state().errorMessage->contains("Sign in again"));
  shootBoth("error");
  view->click("retry");
  // One attempt came from opening the panel, the second from the click.
  EXPECT_TRUE(view->waitFor([&] { return triedToConnect == 2; }));
}

TEST_F(AssistantPanel, SaysSoWhileTheServiceIsAway) {
  show();
  EXPECT_FALSE(view->item("away")->isVisible());
  update([](EditorAssistantState& state) {
    state.status = AssistantConnectionStatus::Disconnected;
    state.isConnected = false;
  });
  EXPECT_TRUE(view->waitFor([&] { return view->item("away")->isVisible(); }));
  shootBoth("away");
  // Still disconnected, but now on purpose: that alone must take the message away.
  update([](EditorAssistantState& state) { state.hasHungUp = true; });  // As on the way to the audio view.
  EXPECT_TRUE(view->waitFor([&] { return !view->item("away")->isVisible(); }));
}

// The chips come from inlineAsk and the menu from catalogAsk. "Undo" is only in the catalogue, so
// finding it means that the menu is open.
TEST_F(AssistantPanel, BeginsWithSuggestions) {
  update([](EditorAssistantState& state) {
    state.inlineAsk = AskUserRequest::suggestions({"Remove filler words", "Shorten long pauses"});
    state.catalogAsk =
        AskUserRequest::actionCatalog({"Remove filler words", "Smooth out speech mistakes", "Undo"});
  });
  show();
  ASSERT_TRUE(view->waitFor([&] { return view->find("chip1"); }));
  shootBoth("opening");
  view->click("actions");
  ASSERT_TRUE(view->waitFor([&] { return view->find("Undo"); }));
  shootBoth("actions");
  view->click("actions");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("Undo"); }));
}

TEST_F(AssistantPanel, AQuestionIsAnsweredByItsLetters) {
  AskUserQuestion question{.id = "q", .prompt = "Which **Bob** do you mean?", .multiSelect = true};
  // Six options, one more than the panel shows at first. "Q&A_1 *" has characters that mean
  // something in Markdown or mark a shortcut in Qt, for the picture to show.
  for (const char* name : {"Bob Ash, 0:12", "Bob Lee, 1:40", "Q&A_1 *", "d", "e", "f"})
    question.options += AskUserOption{.id = name, .label = name};
  question.allowFreeText = true;
  question.minSelections = 2;
  update([&](EditorAssistantState& state) {
    state.messages = {EditorChatMessage::user("Cut Bob")};
    state.inlineAsk = AskUserRequest{"call", {question}};
    state.queuedMessages = {"And then apply everything"};
  });
  show();
  ASSERT_TRUE(view->waitFor([&] { return view->find("option4"); }));
  EXPECT_FALSE(view->find("option5"));
  // B stands for the second option. One choice is fewer than minSelections, so the answer can't be
  // confirmed yet.
  view->key(Qt::Key_B);
  EXPECT_TRUE(view->waitFor([&] { return !assistant->state().pendingSelections.isEmpty(); }));
  EXPECT_EQ(assistant->state().pendingSelections["q"], QStringList{"Bob Lee, 1:40"});
  EXPECT_FALSE(view->item("confirm")->property("usable").toBool());
  shootBoth("question");
  view->click("more");
  EXPECT_TRUE(view->waitFor([&] { return view->find("option5"); }));
  view->click("other");
  ASSERT_TRUE(view->waitUntilInSight("sendFreeText"));
  view->type("one");
  // With Shift, Return breaks the line and doesn't send.
  view->key(Qt::Key_Return, Qt::ShiftModifier);
  view->type("two");
  EXPECT_EQ(view->item("freeText")->property("text").toString(), "one\ntwo");
  shootBoth("free-text");
  // Tab leads out of the field and must not be written into it.
  view->key(Qt::Key_Tab);
  EXPECT_FALSE(view->item("freeText")->hasActiveFocus());
  EXPECT_EQ(view->item("freeText")->property("text").toString(), "one\ntwo");
}

// A reply is announced, without its Markdown. A question is heard in one of two ways: it takes the
// focus and is read as the focused item, or, while somebody writes, it is announced and the focus
// stays.
TEST_F(AssistantPanel, SaysWhatItAnswersAndAsks) {
  SpokenTexts spoken;
  show();
  // The reply arrives in the same update that ends the thinking, as one finished turn. take() also
  // empties the list, so the second answer is checked without the first.
  const auto answer = [&](const char* text) {
    update([](EditorAssistantState& state) { state.thinkingStep = ThinkingStep::Thinking; });
    update([&](EditorAssistantState& state) {
      state.messages += EditorChatMessage::assistant(text);
      state.thinkingStep = ThinkingStep::Idle;
    });
    return spoken.take();
  };
  EXPECT_EQ(answer("I removed **12** words."), QStringList{"Jorvie: I removed 12 words."});
  EXPECT_EQ(answer("And one more."), QStringList{"Jorvie: And one more."});
  const auto ask = [&](const char* id) {
    update([&](EditorAssistantState& state) {
      AskUserQuestion question = AskUserQuestion::choice("q", {"Bob Ash", "Bob Lee"}, AskUserSurface::Inline);
      question.prompt = "Which Bob?";
      state.inlineAsk = AskUserRequest{id, {question}};
    });
  };
  const QString said = "Which Bob? A: Bob Ash. B: Bob Lee.";
  ask("1");
  EXPECT_TRUE(view->waitFor([&] {
    // Reads the name that a screen reader would say. There may be no focused item for a while,
    // hence the check for null.
    const auto* focused = QAccessible::queryAccessibleInterface(view->window().activeFocusItem());
    return focused && focused->text(QAccessible::Name) == said;
  }));
  update([](EditorAssistantState& state) { state.inlineAsk.reset(); });
  // Text in the composer is what makes the second question keep its hands off the focus.
  view->click("composer");
  view->type("x");
  ask("2");
  EXPECT_TRUE(view->waitFor([&] { return spoken.contains(said); }));
  // Exactly one: the first question, which took the focus, wasn't announced as well.
  EXPECT_EQ(spoken.take().size(), 1);
}

// Both rounds use the same ids, so only the number of answers and their labels tell the view that
// something changed.
TEST_F(AssistantPanel, TheNextSuggestionsMayBeFewer) {
  show();
  for (const QStringList& answers : {QStringList{"One", "Two", "Three"}, QStringList{"Four"}}) {
    update([&](EditorAssistantState& state) {
      state.messages = {EditorChatMessage::user("Cut Bob")};
      state.inlineAsk =
          AskUserRequest{"call", {AskUserQuestion::choice("q", answers, AskUserSurface::Inline)}};
    });
    EXPECT_TRUE(view->waitFor([&] {
      // find() comes first, so the label is read only from an option that exists. After "Four",
      // option1 must be gone.
      return view->find("option0") && view->item("option0")->property("label") == answers[0] &&
             bool(view->find("option1")) == (answers.size() > 1);
    }));
  }
}

TEST_F(AssistantPanel, AQuestionDoesNotInterruptWhoWrites) {
  show();
  view->click("composer");
  view->type("a");
  update([](EditorAssistantState& state) {
    state.messages = {EditorChatMessage::user("Cut Bob")};
    state.inlineAsk = AskUserRequest{
        "call", {AskUserQuestion::choice("q", {"Bob Ash", "Bob Lee"}, AskUserSurface::Inline)}};
  });
  ASSERT_TRUE(view->waitFor([&] { return view->find("option1"); }));
  // B is also the letter of "Bob Lee". It must go on the text that was begun and choose nothing.
  view->type("b");
  EXPECT_EQ(view->item("composer")->property("text"), "ab");
}

TEST_F(AssistantPanel, WhatIsTypedAtAQuestionGoesOnInTheComposer) {
  constexpr int kForEver = 1'000'000;  // No pause makes an answer of the first letter.
  QStyleHints& hints = *QGuiApplication::styleHints();
  // Made before the interval is changed, so it holds the usual value, and it restores that even
  // when an ASSERT leaves the test early.
  const auto restored =
      qScopeGuard([&, usual = hints.keyboardInputInterval()] { hints.setKeyboardInputInterval(usual); });
  hints.setKeyboardInputInterval(kForEver);
  // "both of them" begins with the letter of "Bob Lee". "the bad" begins with none, and its later
  // b must not choose an answer either.
  for (const char* typed : {"both of them", "the bad"}) {  // The letter of an answer, and of none.
    SCOPED_TRACE(typed);
    update([](EditorAssistantState& state) { state.inlineAsk.reset(); });
    show();
    // The composer is in use but still empty when the question comes, unlike in the test above
    // where a letter was there already.
    view->click("composer");
    update([](EditorAssistantState& state) {
      state.messages = {EditorChatMessage::user("Cut Bob")};
      state.inlineAsk = AskUserRequest{
          "call", {AskUserQuestion::choice("q", {"Bob Ash", "Bob Lee"}, AskUserSurface::Inline)}};
    });
    ASSERT_TRUE(view->waitFor([&] { return view->find("option1"); }));
    view->type(typed);
    // The whole text counts: the first letter, which the question may have received, must not be
    // lost.
    EXPECT_EQ(view->item("composer")->property("text").toString(), typed);
  }
}

TEST_F(AssistantPanel, AClickBesideItsTextWritesInTheComposer) {
  show();
  // Twenty pixels below the middle, still within the composer's surroundings but off its line of
  // text.
  view->click(view->middle("composer") + QPoint(0, 20));
  view->type("a");
  EXPECT_EQ(view->item("composer")->property("text"), "a");
}

TEST_F(AssistantPanel, WhoUsesTheMenuOfTheTextWritesOn) {
  show();
  view->click("composer");
  view->type("a");
  view->rightClick("composer");
  view->click("actionSelect all");
  // Replaces the "a" only if the menu has left both the selection and the focus in the field.
  view->type("b");
  EXPECT_EQ(view->item("composer")->property("text"), "b");
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->rightClick("composer");
  view->click("actionCut");
  EXPECT_EQ(view->item("composer")->property("text"), "");
  EXPECT_EQ(QGuiApplication::clipboard()->text(), "b");
}

// The tooltip tells what a press would do. Empty and idle it dictates, with text it sends and has
// no tooltip, during a reply it queues the text, and without text it stops the reply.
TEST_F(AssistantPanel, ThePrimaryButtonFollowsTheSituation) {
  show();
  QQuickItem* button = view->item("primary");
  const auto offers = [&](const char* tooltip) { return button->property("tooltip") == tooltip; };
  EXPECT_TRUE(offers("Start dictation"));
  view->click("composer");
  view->type("cut");
  EXPECT_TRUE(offers(""));
  update([](EditorAssistantState& state) { state.thinkingStep = ThinkingStep::Thinking; });
  EXPECT_TRUE(offers("Send after this reply"));
  shootBoth("busy");
  // Queueing empties the composer, which is why the button offers to stop right after.
  view->key(Qt::Key_Return);
  EXPECT_EQ(assistant->state().queuedMessages, QStringList{"cut"});
  EXPECT_TRUE(offers("Stop"));
  view->window().grabWindow();  // It moves up with the next picture.
  view->click("unqueue0");
  EXPECT_TRUE(assistant->state().queuedMessages.isEmpty());
}

// The press falls on "Stop", and the turn ends before the release, when the same button already
// offers dictation. The click must count for what was pressed.
TEST_F(AssistantPanel, AStopStartsNoDictationWhenTheTurnEndsUnderTheHand) {
  // Notes that it was asked and gives an empty handle, so no sound is recorded. It is declared
  // before `listening`, which refers to it, and so outlives it.
  struct : Microphone {
    bool isUsed = false;
    Task<std::shared_ptr<void>> record(Events) override {
      isUsed = true;
      co_return std::shared_ptr<void>();
    }
  } microphone;
  const auto listening =
      ComposerDictation::listenWith({.microphone = microphone, .backend = {}, .accessToken = {}});
  show();
  const QPoint button = view->middle("primary");
  update([](EditorAssistantState& state) { state.thinkingStep = ThinkingStep::Thinking; });
  view->press(button);
  update([](EditorAssistantState& state) { state.thinkingStep = ThinkingStep::Idle; });
  view->release(button);
  EXPECT_FALSE(microphone.isUsed);
  // A press and release while idle does start dictation, which shows that the microphone was
  // within reach the first time.
  view->click("primary");
  EXPECT_TRUE(microphone.isUsed);
}

TEST_F(AssistantPanel, AsksWhatLiesBehindAVote) {
  update(conversation);
  show();
  ASSERT_TRUE(view->waitFor([&] { return view->find("thumbDown"); }));
  view->click("thumbDown");
  ASSERT_TRUE(view->waitUntilInSight("Too slow"));
  shootBoth("feedback");
  view->click("Too slow");
  // Changing the vote while its reasons are open swaps them for those of a good one, and
  // cancelling closes them.
  view->click("good");
  EXPECT_TRUE(view->waitFor([&] { return view->find("Accurate edits"); }));
  view->click("cancelFeedback");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("cancelFeedback"); }));
}
