#include "backend/speech/speech_recognizer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "backend/speech/sphinx_recognizer.h"
#include "backend/speech/vosk_recognizer.h"
#include "backend/testing/real_speech.h"
#include "testing/recorded_sound.h"

namespace {

struct Recognizers {
  std::unique_ptr<SpeechRecognizer> recognizer;
  std::unique_ptr<Dictation> dictation;
  double wrong;  ///< The share of the words that it may get wrong here.
};

class EachRecognizer : public testing::TestWithParam<const char*> {
 protected:
  void SetUp() override {
    if (GetParam() == std::string_view("Sphinx")) {
      all_ = {std::make_unique<SphinxRecognizer>(), std::make_unique<SphinxRecognizer>(), 0.4};
    } else if (Vosk::isInstalled()) {
      all_ = {std::make_unique<VoskRecognizer>(), std::make_unique<VoskDictation>(), 0.3};
    } else {
      GTEST_SKIP() << "Vosk isn't installed";
    }
  }
  Recognizers all_;
};

}  // namespace

TEST_P(EachRecognizer, HearsWhatAReaderSaysAtOnceAndWhileItIsDictated) {
  const std::vector<RecordedSpeech> sentences = sentencesOf("librivox");
  double said = 0, wrong = 0, wrongDictated = 0;
  for (size_t i = 0; i < sentences.size(); i++) {
    const RecordedSpeech& sound = sentences[i];
    const QStringList text = kReadSentences[qsizetype(i)].split(' ');
    QStringList words;
    qint64 end = 0;
    for (const SpokenWord& word : all_.recognizer->words(sound)) {
      words += word.text;
      EXPECT_GE(word.start, end);
      end = word.end;
    }
    EXPECT_LE(end, qint64(sound.size()) / kSpeechSamplesPerMs + 20);

    constexpr size_t step = kSpeechRate / 10;
    QString growing;
    for (size_t at = 0; at < sound.size(); at += step)
      growing = all_.dictation->hear(SpeechView(sound).subspan(at, std::min(step, sound.size() - at)));
    EXPECT_GT(growing.count(' '), 2);
    said += double(text.size());
    wrong += double(wrongWords(text, words));
    wrongDictated += double(wrongWords(text, all_.dictation->finish().split(' ')));
  }
  EXPECT_LE(wrong, said * all_.wrong);
  EXPECT_LE(wrongDictated, said * all_.wrong);
  EXPECT_EQ(all_.dictation->finish(), "");
}

TEST_P(EachRecognizer, NoWordGoesOnAndOnInMusic) {
  for (const SpokenWord& word : all_.recognizer->words(asSpeech(recordedMusic("reno_project-system", 25))))
    EXPECT_LE(word.end - word.start, 2500) << word.text.toStdString();
}

INSTANTIATE_TEST_SUITE_P(SpeechRecognizer, EachRecognizer, testing::Values("Vosk", "Sphinx"),
                         [](const auto& info) { return std::string(info.param); });

TEST(SpeechRecognizer, TheFewerWordsTheSurerItMustBeOfAnotherLanguage) {
  if (!Vosk::isInstalled()) GTEST_SKIP() << "Vosk isn't installed";
  const auto language = [](int words, int sure) {
    QList<SpokenWord> heard(words, {"word", 0, 0, 0, 0.6});
    for (int i = 0; i < sure; i++) heard[i].confidence = 1;
    return SpeechRecognizer::languageOf(heard);
  };
  EXPECT_EQ(language(45, 9), "und") << "20 seconds of German";
  EXPECT_EQ(language(600, 220), "und") << "minutes of Spanish";
  EXPECT_EQ(language(60, 23), "en") << "a telephone";
  EXPECT_EQ(language(20, 1), "en") << "a sentence or two";
}

TEST(WordBorders, OnlyASteadyVoiceBetweenTheWordsIsAHesitation) {
  RecordedSpeech sound = sentencesOf("librivox").at(1);
  QList<SpokenWord> words;
  for (const QString& word : kReadSentences[1].split(' ')) words.append({word, 0, 100'000});
  WordBorders borders;
  const auto placed = borders.placed(sound, words);
  ASSERT_EQ(placed.size(), words.size());

  // Some were missed.
  for (qsizetype first = 1; first < 5; first++)
    for (qsizetype count = 1; count < 4; count++) {
      QList<SpokenWord> known = placed;
      known.remove(first, count);
      for (const SpokenWord& word : borders.placed(sound, known))
        EXPECT_NE(word.text, "uh") << first << ' ' << count;
    }

  // A vowel on one pitch, between two words.
  const auto cut = size_t(placed[1].end * kSpeechSamplesPerMs);
  RecordedSpeech vowel(kSpeechRate / 2);
  for (size_t i = 0; i < vowel.size(); i++) {
    double sample = 0;
    for (int harmonic = 1; harmonic < 30; harmonic++) {
      double loudness = 0;
      for (const double formant : {600.0, 1200.0, 2500.0})
        loudness += 300 / formant / (1 + std::pow((harmonic * 120 - formant) / 90, 2));
      sample += loudness * std::sin(2 * M_PI * 120 * harmonic * double(i) / kSpeechRate);
    }
    vowel[i] = qint16(4000 * sample * std::min(1.0, double(std::min(i, vowel.size() - i)) / 800));
  }
  sound.insert(sound.begin() + ptrdiff_t(cut), vowel.begin(), vowel.end());
  QStringList texts;
  for (const SpokenWord& word : borders.placed(sound, placed)) texts += word.text;
  EXPECT_EQ(texts.join(' ').toStdString(), "he was uh not an ill disposed young man");
}

TEST(WordBorders, WordsBehindNoiseStayWhereTheyWereHeard) {
  RecordedSpeech sound;
  for (const char* name : {"conf-nonextended", "tt-monkeys", "confbridge-muted", "conf-nonextended"}) {
    const RecordedSpeech part = asSpeech(decodeRecording(
        QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/%1.g722").arg(QLatin1String(name)), 0,
        60));
    sound.insert(sound.end(), part.begin(), part.end());
  }
  const QList<SpokenWord> heard = {
      {"the", 0, 180},          {"conference", 180, 750}, {"cannot", 750, 1140},
      {"be", 1140, 1290},       {"extended", 1290, 2100},  // Then monkeys cry for 16 seconds.
      {"you", 18450, 18690},    {"are", 18690, 18810},    {"now", 18810, 19110},
      {"muted", 19110, 19680},  {"the", 19740, 19920},    {"conference", 19920, 20460},
      {"cannot", 20460, 20850}, {"be", 20850, 21000},     {"extended", 21000, 21810}};
  const QList<SpokenWord> placed = WordBorders().placed(sound, heard);
  ASSERT_EQ(placed.size(), heard.size());
  for (qsizetype i = 0; i < heard.size(); i++)
    EXPECT_NEAR(placed[i].start, heard[i].start, 100) << heard[i].text.toStdString();
}

TEST(WordBorders, AWordThatIsDrawnOutEndsWhereItIsQuiet) {
  const std::vector<float> sound = decodeRecording(
      QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/please-try-again.g722"), 0, 60);
  RecordedSpeech slow;
  for (double at = 0; size_t(at) * 2 < sound.size(); at += 3 / 1.4)
    slow.push_back(qint16(sound[size_t(at) * 2] * 32767));
  const auto last = std::find_if(slow.rbegin(), slow.rend(), [](qint16 sample) { return sample > 1000; });
  const qint64 end = (slow.rend() - last) / kSpeechSamplesPerMs;
  slow.resize(slow.size() + kSpeechRate);
  const auto placed =
      WordBorders().placed(slow, {{"please", 0, 600}, {"try", 600, 1000}, {"again", 1000, 1700}});
  EXPECT_NEAR(placed.last().end, end, 60);
}
