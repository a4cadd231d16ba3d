#pragma once

#include "core/wire/speech_messages.h"
#include "testing/http_script.h"
#include "testing/wait_for.h"

/// A back end that speaks what it is asked for, each word for 100 ms. While it holds its breath, the test
/// says when it answers:
///
///   ScriptedVoice voice;
///   resultOf(engine.setTtsConfig(voice.server.url().toString(), "token", {}, true));
///   voice.holds = true;
///   auto correction = ...;
///   ASSERT_TRUE(waitFor([&] { return voice.isAsked(); }));
///   voice.answer();
struct ScriptedVoice {
  ScriptedVoice() {
    server.handle("POST /api/speech/", [this](const ScriptedRequest& request) {
      if (!unspeakable.isEmpty() && request.body.contains(unspeakable)) return ScriptedAnswer{.status = 422};
      ScriptedAnswer spoken{
          .body = toJsonText(speak(SpeechRequest::fromJson(parseJson(request.body))).toJson()),
          .delay = delay};
      if (holds) spoken.hold = [this](std::function<void()> send) { held_.append(std::move(send)); };
      return spoken;
    });
  }

  bool isAsked() const { return !held_.isEmpty(); }
  void answer() { held_.takeFirst()(); }

  HttpScript server;
  bool holds = false;
  int delay = 0;
  QByteArray unspeakable;  ///< A text with this in it is refused.

 private:
  static SpeechAnswer speak(const SpeechRequest& request) {
    constexpr int kWord = 100, kBytes = 32;  // A millisecond has 16 samples.
    SpokenTake take;
    for (const QString& word : request.text.split(' ', Qt::SkipEmptyParts)) {
      const int start = int(take.words.size()) * kWord;
      take.words.append({word, start, start + kWord});
    }
    take.sound = QByteArray(take.words.size() * kWord * kBytes, 1);
    return {QList<SpokenTake>(request.takes.size(), take)};
  }

  QList<std::function<void()>> held_;
};
