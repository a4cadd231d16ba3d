/*
 * Holds conversations with the back end's assistant through the window and compares the transcript
 * before and after. Speech is made with ffmpeg, requests are typed or dictated, and what comes
 * back is read from the reply, the question's options and the editor's text. AssistantJourney has
 * the helpers for this, and CutAssistantJourney adds a connection that can be cut in the middle of
 * a request. Each test is one continuing conversation, so a step relies on the edits, questions
 * and replies left by those before it.
 */
#include <QGuiApplication>
#include <QStyleHints>

#include "app/start/testing/window_journey.h"
#include "app/views/assistant/composer/composer_dictation.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

namespace in_the_window {

namespace {

/// Hears a file in place of a voice.
struct FileMicrophone : Microphone {
  QByteArray sound;

  Task<std::shared_ptr<void>> record(Events events) override {
    // The whole sound is handed over at once, before the recording counts as started. The int
    // returned has no meaning; the caller just gets a handle that isn't null.
    events.heard(sound);
    co_return std::make_shared<int>();
  }
};

// Builds one ffmpeg filter graph that adds 0.7 seconds of silence to each text and joins them. Two
// texts give "[0]apad=pad_dur=0.7[p0];[1]apad=pad_dur=0.7[p1];[p0][p1]concat=n=2:v=0:a=1". The
// texts stand in single quotes inside a filter, so an apostrophe would end them early.
void speakWithPauses(const QStringList& texts, const QString& path) {
  QStringList arguments = {"-v", "error", "-y"};
  QString parts, all;
  for (int i = 0; i < texts.size(); i++) {
    arguments << "-f" << "lavfi" << "-i" << "flite=text='" + texts[i] + "':voice=rms";
    parts += QString("[%1]apad=pad_dur=0.7[p%1];").arg(i);
    all += QString("[p%1]").arg(i);
  }
  arguments << "-filter_complex" << parts + all + QString("concat=n=%1:v=0:a=1").arg(texts.size()) << "-ar"
            << "44100" << path;
  ASSERT_EQ(QProcess::execute("ffmpeg", arguments), 0);
}

}  // namespace

/// In conversation with the assistant of the back end.
struct AssistantJourney : Journey {
  void openWindow() {
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    Journey::openWindow();
  }
  // Empty when no transcript is on screen as well as when it has no words, so a wait for a word to
  // disappear should also ask for some text.
  QString text() {
    const auto* surface = qobject_cast<TranscriptSurface*>(view->find("transcriptText"));
    return surface ? TranscriptUtils::textOf(surface->transcript(), {0, surface->transcript().wordCount()})
                   : QString();
  }
  bool replies(const QString& words) {
    // Looks for a part of the reply, whatever its case. A reply that is already there and contains
    // the words passes at once.
    return view->waitFor([&] { return reply().contains(words, Qt::CaseInsensitive); }, 20'000);
  }
  bool isVoted() const {
    const QQuickItem* thumb = view->find("thumbUp");
    return thumb && thumb->property("selected").toBool();
  }
  /// With a voice from a file. As with any microphone, silence follows.
  void dictate(const QString& words) {
    speakToFile(words, folder.path("request.wav"));
    FileMicrophone microphone;
    // Turns the speech into what the microphone is to deliver: bare 16-bit little-endian samples,
    // one channel, 16000 a second, with a second of silence at the end.
    ASSERT_EQ(QProcess::execute(
                  "ffmpeg", {"-v", "error", "-y", "-i", folder.path("request.wav"), "-af", "apad=pad_dur=1",
                             "-ac", "1", "-ar", "16000", "-f", "s16le", folder.path("request.raw")}),
              0);
    microphone.sound = readFile(folder.path("request.raw"));
    // The replacement is kept in a variable for the length of this function. The microphone is
    // declared before it and so outlives it.
    const auto listening =
        ComposerDictation::listenWith({.microphone = microphone,
                                       .backend = [] { return AppConfig::djangoUrl(); },
                                       .accessToken = [this] { return auth.accessToken(); }});
    // The same button starts the dictation and, once the words are in the composer, ends it.
    view->click("primary");
    const auto isHeard = [&] { return view->item("composer")->property("text").toString().contains(words); };
    EXPECT_TRUE(view->waitFor(isHeard, 20'000))
        << view->item("composer")->property("text").toString().toStdString();
    view->click("primary");
  }
  /// Nothing is asked of it, and it shows what can be.
  bool isReady() {
    return view->waitFor([&] { return view->find("chip0"); }, 20'000);
  }
};

TEST_F(AssistantJourney, Assistant) {
  speakWithPauses({"Welcome to the program.", "I mean",
                   "Today we talk about the history of the city, and the "
                   "history of the river."},
                  folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(opensEditor());
  ASSERT_TRUE(isReady());
  shootBoth("assistant-opening");

  view->click("actions");
  ASSERT_TRUE(view->waitFor([&] { return view->find("Remove filler words"); }));
  shootBoth("assistant-actions");
  view->click("Remove filler words");
  // The edits are only staged at this point; the text changes after "apply them".
  EXPECT_TRUE(replies("review")) << reply().toStdString() << text().toStdString();
  EXPECT_TRUE(view->waitFor([&] { return view->find("edits"); }));
  shootBoth("assistant-staged");
  say("apply them");
  // "appl" fits "apply" as well as "applied", since the wording of the reply isn't fixed.
  EXPECT_TRUE(replies("appl")) << reply().toStdString();
  // The text must be there and lack the word; an empty one would only mean that the editor shows
  // no transcript at the moment.
  EXPECT_TRUE(view->waitFor([&] { return !text().isEmpty() && !text().contains("mean"); }, 20'000));
  EXPECT_TRUE(view->find("edits")) << "the chat goes along to the new composition";

  say("delete history");
  // A second option shows that there really is a choice to make.
  ASSERT_TRUE(view->waitFor([&] { return view->find("option1"); }, 20'000));
  shootBoth("assistant-question");
  QGuiApplication::styleHints()->setKeyboardInputInterval(1);  // Nobody reads as fast as a test.
  view->key(Qt::Key_A);
  EXPECT_TRUE(replies("history")) << reply().toStdString();

  // The stopped, refused and impossible requests that follow are all measured against this text.
  const QString before = text();
  say("delete \"the\"");
  // The place is taken once and used for press and release, because by the time of the release the
  // question has come up and the button may no longer be there.
  const QPoint button = view->middle("primary");
  view->press(button);  // "Stop"; the question comes before the hand lets go.
  ASSERT_TRUE(view->waitFor([&] { return view->find("option1"); }, 20'000));
  view->release(button);
  EXPECT_TRUE(replies("Stopped")) << reply().toStdString();
  say("yes");  // To nothing that was asked before, nor to the edit that waits.
  ASSERT_TRUE(view->waitFor([&] { return view->find("option1"); }, 20'000)) << reply().toStdString();
  say("no");
  EXPECT_TRUE(replies("changed nothing")) << reply().toStdString();
  EXPECT_EQ(text(), before);

  say("re-voice \"river\" as \"" + QString("7").repeated(300) + "\"");  // Speaking that takes a while.
  // Stopping is tested only once the tool is at work, so the click has to wait for its message.
  ASSERT_TRUE(says("thinking", "Replacing words"));
  view->click("primary");
  EXPECT_TRUE(replies("Stopped")) << reply().toStdString();
  EXPECT_EQ(text(), before);

  say("translate it to Spanish");
  EXPECT_TRUE(replies("can't")) << reply().toStdString();
  EXPECT_EQ(text(), before);

  dictate("remove the last sentence");
  shootBoth("assistant-dictated");
  // The dictated words were never sent. They are cleared so that they don't stay behind as a
  // draft.
  view->window().activeFocusItem()->setProperty("text", "");

  // The position is read before and after a screenshot; equal values mean that the thumb has come
  // to rest and the click will hit it.
  ASSERT_TRUE(view->waitFor([&] {  // The chat glides to its end.
    const QPoint before = view->middle("thumbUp");
    view->shoot("journey-assistant-answered");
    return view->middle("thumbUp") == before;
  }));
  view->click("thumbUp");
  ASSERT_TRUE(view->waitUntilInSight("sendFeedback"));
  shootBoth("assistant-feedback");
  view->click("sendFeedback");
  EXPECT_TRUE(view->waitFor([&] { return isVoted(); }));
  leaveEditor();

  // Saves that are still waiting are written before window and server go, as the text and the chat
  // are to be found again afterwards.
  resultOf(QuitSaveFlusher::instance().flushAll());
  closeWindow();
  // The new server takes over the port, so the address that the program knows stays valid. The old
  // one has to be gone first to free both port and folder.
  const int port = backend->port();
  backend.reset();
  backend = std::make_unique<BackendServer>(
      folder.path("backend"), port, [](BackendContext& context) { return makeBackendServices(context); });
  startProgram();
  openWindow();
  ASSERT_TRUE(opensEditor());
  // The new server has only its folder to go by, so the last reply and the vote must have been
  // stored there or on this computer.
  EXPECT_TRUE(replies("can't")) << reply().toStdString();
  EXPECT_TRUE(view->waitFor([&] { return isVoted(); }));

  view->click("assistantOptions");
  view->click("actionClear conversation");
  view->click("answerClear Conversation");
  EXPECT_TRUE(view->waitFor([&] { return reply().isEmpty() && view->find("chip0"); }, 20'000));
  leaveEditor();
  // Opening the editor again shows that the conversation was cleared for good and not just on the
  // screen.
  ASSERT_TRUE(opensEditor());
  ASSERT_TRUE(isReady());
  EXPECT_EQ(reply(), "");
  leaveEditor();
}

/// The way to the back end can be cut.
struct CutAssistantJourney : AssistantJourney {
  std::unique_ptr<CuttableWire> wire = layWire();

  /// It is done, and something waits for a decision.
  bool hasStaged() const {
    const QQuickItem* bar = view->find("pending-edits-position");
    // The bar can exist while hidden, so finding it isn't enough.
    return bar && bar->isVisible();
  }
};

TEST_F(CutAssistantJourney, GoesOnWithWhatWasDone) {
  speakWithPauses({"Welcome to the program.", "Today we talk about the history of the city."},
                  folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(opensEditor());
  ASSERT_TRUE(isReady());

  const auto isCut = [&] { return wire->isCut(); };
  say("delete history");
  wire->cutAfterReceiving(0);  // The call of the tool doesn't come, or its receipt isn't acknowledged.
  // The connection must really have broken before it is mended, or the request would go through
  // undisturbed.
  ASSERT_TRUE(view->waitFor(isCut, 20'000));
  wire->mend();
  // A harmless question shows that the conversation can go on after an interrupted tool call.
  say("how many words are there");
  EXPECT_TRUE(replies("words")) << reply().toStdString();

  say("delete city");
  ASSERT_TRUE(view->waitFor([&] { return hasStaged(); }, 20'000));
  // Cut only after the edit is staged here, so that the window has it while the back end hasn't
  // heard of it. "Apply them" must still find it.
  wire->cutAfterSending(0);  // Nobody hears of the edit.
  ASSERT_TRUE(view->waitFor(isCut, 20'000));
  wire->mend();
  say("apply them");
  EXPECT_TRUE(view->waitFor([&] { return !text().contains("city"); }, 30'000)) << text().toStdString();
  EXPECT_TRUE(replies("appl")) << reply().toStdString();
  shootBoth("assistant-cut");
  leaveEditor();
}

}  // namespace in_the_window
