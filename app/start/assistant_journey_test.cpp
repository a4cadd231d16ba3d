#include "app/start/edit_journey.h"
#include "app/views/assistant/composer/composer_dictation.h"

namespace in_the_window {

namespace {

/// Hears a file in place of a voice.
struct FileMicrophone : Microphone {
  QByteArray sound;

  Task<std::shared_ptr<void>> record(Events events) override {
    events.heard(sound);
    co_return std::make_shared<int>();
  }
};

}  // namespace

/// In conversation with the assistant of the back end.
struct AssistantJourney : EditJourney {
  QQuickItem* chat() { return view->find("chat"); }
  /// The newest reply that can be seen.
  QString reply() {
    QString newest;
    const std::function<void(QQuickItem*)> look = [&](QQuickItem* at) {
      if (at->objectName() == "reply" && at->isVisible())
        newest = at->property("markdown").toString();
      for (QQuickItem* child : at->childItems()) look(child);
    };
    if (chat()) look(chat());
    return newest;
  }
  bool replies(const QString& words) {
    return view->waitFor([&] { return reply().contains(words, Qt::CaseInsensitive); }, 20'000);
  }
  void say(const QString& text) {
    view->click("composer");
    view->type(text);
    view->key(Qt::Key_Return);
  }
  /// Nothing is asked of it, and it shows what can be.
  bool isReady() {
    return view->waitFor([&] { return view->find("chip0"); }, 20'000);
  }
};

TEST_F(AssistantJourney, Assistant) {
  speakToFile("Welcome to the show. Uh, today we talk about the history of the city, and the history of the river.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "Welcome to the show"));
  ASSERT_TRUE(edits());
  ASSERT_TRUE(isReady());
  shootBoth("assistant-opening");
  qInfo() << text();

  view->click("actions");
  ASSERT_TRUE(view->waitFor([&] { return view->find("Remove filler words"); }));
  view->click("Remove filler words");
  EXPECT_TRUE(replies("review")) << reply().toStdString();
  shootBoth("assistant-staged");
  say("apply them");
  EXPECT_TRUE(replies("appl")) << reply().toStdString();
  shootBoth("assistant-applied");
  leave();
}

}  // namespace in_the_window
