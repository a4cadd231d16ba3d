#include "engine/speech/speech_backend.h"

#include <gtest/gtest.h>

#include <thread>

#include "testing/http_script.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

namespace engine {
namespace {

/// The back end as a script, asked from a thread that waits.
struct Speaking : testing::Test {
  HttpScript server;
  SpeechBackend backend;
  const SpeechRequest request{.text = "hello", .takes = {0}};
  const QByteArray good = toJsonText(SpeechAnswer{{{QByteArray(3200, 1), {{"hello", 0, 90}}}}}.toJson());

  QString outcome(Job& job) {
    QString result;
    std::atomic<bool> isDone = false;
    std::jthread waiting([&] {
      try {
        result = QString::number(backend.speak(request, job).takes.size()) + " take";
      } catch (const EngineError& error) {
        result = error.message;
      }
      isDone = true;
    });
    EXPECT_TRUE(waitFor([&] { return isDone.load(); }));
    return result;
  }
  QString outcome() {
    Job job;
    return outcome(job);
  }
};

TEST_F(Speaking, ARefusedTokenIsRenewedOnce) {
  server.handle("POST /api/speech/", [this](const ScriptedRequest& asked) {
    return asked.headers["authorization"] == "Bearer new" ? ScriptedAnswer{.body = good}
                                                          : ScriptedAnswer{.status = 401};
  });
  int renewed = 0;
  QString next = "new";
  backend.set(server.url().toString(), "old", TokenProvider([&](TokenProvider::Answer answer) {
                renewed++;
                answer(next, {});
              }));
  EXPECT_EQ(outcome(), "1 take");
  EXPECT_EQ(outcome(), "1 take");
  EXPECT_EQ(renewed, 1);
  next = "worse";
  backend.set(server.url().toString(), "old",
              TokenProvider([&](TokenProvider::Answer answer) { answer(next, {}); }));
  EXPECT_EQ(outcome(), "The back end can't speak this: it answered 401");
}

TEST_F(Speaking, SaysWhyThereIsNoSpeech) {
  backend.set(server.url().toString(), "token", {});
  const QByteArray bad[] = {"{}", "no JSON", R"({"takes":[]})",
                            R"({"takes":[{"sound":"AAAA","words":[["hello",0,5]]}]})",
                            R"({"takes":[{"sound":"AAAAAAAA","words":[["hello",0,500]]}]})"};
  for (const QByteArray& body : bad) {
    server.on("POST /api/speech/", {.body = body});
    EXPECT_EQ(outcome(), "The back end's speech can't be read") << body.toStdString();
  }
  // Nobody else gets the token.
  server.on("POST /api/speech/", {.status = 307, .headers = {{"location", "/elsewhere"}}});
  EXPECT_EQ(outcome(), "The back end can't speak this: it answered 307");
  server.on("POST /api/speech/", {.delay = -1});
  Job job;
  QTimer::singleShot(50, [&] { job.cancel(); });
  EXPECT_EQ(outcome(job), "TTS_CANCELLED");
  server.stop();
  EXPECT_TRUE(outcome().startsWith("TTS_OFFLINE"));
}

}  // namespace
}  // namespace engine
