#include "backend/processing/speech_recognizer.h"

#include <gtest/gtest.h>

#include "backend/testing/real_speech.h"
#include "testing/temporary_folder.h"

namespace {

QList<SpokenWord> wordsIn(const RecordedSpeech& speech) {
  TemporaryFolder folder;
  writeSpeech(speech, folder.path("speech.wav"));
  SpeechAudio audio(folder.path("speech.wav"), folder.path("samples"), [] { return false; });
  return recognizeSpeech(audio, [] { return false; });
}

void append(RecordedSpeech& speech, const RecordedSpeech& more) {
  speech.insert(speech.end(), more.begin(), more.end());
}

}  // namespace

TEST(SpeechRecognizer, APauseMovesTheWordsBehindItByItsLength) {
  constexpr int pause = 1500, samplesPerMs = 16;
  const std::vector<RecordedSpeech> sentences = sentencesOf("librivox");
  ASSERT_FALSE(sentences.empty());
  // The room is heard before the reader begins.
  RecordedSpeech room(sentences[0].begin(), sentences[0].begin() + 100 * samplesPerMs), together, apart;
  while (room.size() < pause * samplesPerMs) append(room, RecordedSpeech(room.rbegin(), room.rend()));
  room.resize(pause * samplesPerMs);
  std::vector<qint64> ends;
  for (const RecordedSpeech& sentence : sentences) {
    append(together, sentence);
    ends.push_back(qint64(together.size()) / samplesPerMs);
    append(apart, room);
    append(apart, sentence);
  }

  const QList<SpokenWord> before = wordsIn(together), after = wordsIn(apart);
  const auto isThere = [&](qint64 SpokenWord::* border, qint64 time) {
    return std::ranges::any_of(
        after, [&](const SpokenWord& word) { return std::abs(word.*border - time) <= 30; });
  };
  int found = 0;
  for (const SpokenWord& word : before) {
    const auto pauses = std::ranges::lower_bound(ends, (word.start + word.end) / 2) - ends.begin() + 1;
    found += isThere(&SpokenWord::start, word.start + pauses * pause);
    found += isThere(&SpokenWord::end, word.end + pauses * pause);
  }
  EXPECT_GT(before.size(), 50);
  EXPECT_GE(found, before.size() * 2 * 9 / 10);
}

TEST(SpeechRecognizer, NothingIsHeardInDigitalSilence) {
  RecordedSpeech speech = sentencesOf("librivox").at(1);
  const qint64 end = qint64(speech.size()) / 16;
  speech.resize(speech.size() + 16000 * 5);
  const QList<SpokenWord> words = wordsIn(speech);
  ASSERT_FALSE(words.isEmpty());
  EXPECT_LE(words.last().start, end);
  EXPECT_TRUE(wordsIn(RecordedSpeech(16000 * 5)).isEmpty());
}
