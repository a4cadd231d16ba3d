#include "backend/speech/speech_recognizer.h"

#include <gtest/gtest.h>

#include "backend/testing/real_speech.h"

TEST(SpeechRecognizer, ADictationGrowsAndEndsWithTheTextOfTheWhole) {
  SpeechRecognizer recognizer;
  for (const int sentence : {1, 4}) {
    const RecordedSpeech sound = sentencesOf("librivox").at(sentence);
    QStringList whole;
    for (const SpokenWord& word : recognizer.words(sound)) whole += word.text;
    QString longest;
    constexpr size_t step = kSpeechRate / 10;
    for (size_t at = 0; at < sound.size(); at += step)
      longest = recognizer.hear(SpeechView(sound).subspan(at, std::min(step, sound.size() - at)));
    EXPECT_GT(longest.count(' '), 3);
    EXPECT_EQ(recognizer.finish(), whole.join(' '));
  }
  EXPECT_EQ(recognizer.finish(), "");
}
