#include "backend/hearing/speech_recognizer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "backend/hearing/moonshine_recognizer.h"
#include "backend/hearing/sphinx_recognizer.h"
#include "backend/hearing/testing/mixed_takes.h"
#include "backend/speaking/stock_voice.h"
#include "backend/speech/cepstra.h"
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
    if (GetParam() == std::string_view("Sphinx"))
      all_ = {std::make_unique<SphinxRecognizer>(), std::make_unique<SphinxRecognizer>(), 0.4};
    else if (const Moonshine* const moonshine = Moonshine::installed())
      all_ = {std::make_unique<MoonshineRecognizer>(*moonshine),
              std::make_unique<MoonshineDictation>(*moonshine), 0.05};
    else
      GTEST_SKIP() << "Moonshine isn't installed";
  }
  Recognizers all_;
};

class WordBorders : public testing::Test {
 protected:
  void SetUp() override {
    if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  }
};

WrittenSpeech speechOf(const char* text) {
  WrittenSpeech speech;
  for (const QString& word : QString(text).split(' ')) speech.words.append({word});
  return speech;
}

}  // namespace

TEST_P(EachRecognizer, HearsWhatAReaderSaysAtOnceAndWhileItIsDictated) {
  const std::vector<RecordedSpeech> sentences = sentencesOf("librivox");
  double said = 0, wrong = 0, wrongDictated = 0;
  for (size_t i = 0; i < sentences.size(); i++) {
    const RecordedSpeech& sound = sentences[i];
    const QString& text = kReadSentences[qsizetype(i)];
    const QList<SpokenWord> words = all_.recognizer->words(sound);
    qint64 end = 0;
    for (const SpokenWord& word : words) {
      EXPECT_GE(word.start, end);
      end = word.end;
    }
    EXPECT_LE(end, qint64(sound.size()) / kSpeechSamplesPerMs + 20);

    QString growing;
    for (size_t at = 0; at < sound.size(); at += kSpeechRate)
      growing = all_.dictation->hear(
          SpeechView(sound).subspan(at, std::min<size_t>(kSpeechRate, sound.size() - at)));
    EXPECT_GT(growing.count(' '), 2);
    said += double(plainWords(text).size());
    wrong += double(wrongWords(text, textOf(words)));
    wrongDictated += double(wrongWords(text, all_.dictation->finish()));
  }
  EXPECT_LE(wrong, said * all_.wrong);
  EXPECT_LE(wrongDictated, said * all_.wrong);
  EXPECT_EQ(all_.dictation->finish(), "");
}

TEST_F(WordBorders, EachOfSixTakesHasItsWords) {
  const RecordedSpeech take = sentencesOf("cards").at(0);  // "Ten of clubs".
  RecordedSpeech takes;
  for (int i = 0; i < 6; i++) takes.insert(takes.end(), take.begin(), take.end());
  EXPECT_EQ(MoonshineRecognizer(*Moonshine::installed()).words(takes).size(), 18);
}

TEST_F(WordBorders, WhatIsSaidBehindAnotherLanguageIsHeard) {
  const std::vector<RecordedSpeech> sentences = sentencesOf("librivox");
  RecordedSpeech sound = sentences.at(3);
  std::ranges::reverse(sound);
  const qint64 start = std::ssize(sound) / kSpeechSamplesPerMs;
  sound.insert(sound.end(), sentences.at(2).begin(), sentences.at(2).end());
  QList<SpokenWord> words = MoonshineRecognizer(*Moonshine::installed()).words(sound);
  words.removeIf([&](const SpokenWord& word) { return word.end < start; });
  EXPECT_LE(wrongWords(kReadSentences.at(2), textOf(words)), 1) << textOf(words).toStdString();
}

TEST_F(WordBorders, NobodySpeaksOrHesitatesInMusic) {
  for (const auto& [piece, seconds] : {std::pair("macroform-cold_day", 100),
                                       {"macroform-robot_dity", 26},
                                       {"reno_project-system", 40},
                                       {"reno_project-system", 145}}) {
    const RecordedSpeech music = asSpeech(recordedMusic(piece, seconds));
    EXPECT_EQ(
        textOf(MoonshineRecognizer(*Moonshine::installed()).words(SpeechView(music).last(20 * kSpeechRate))),
        "");
  }
}

TEST_P(EachRecognizer, NoWordGoesOnAndOnInMusic) {
  for (const SpokenWord& word : all_.recognizer->words(asSpeech(recordedMusic("reno_project-system", 25))))
    EXPECT_LE(word.end - word.start, 2500) << word.text.toStdString();
}

INSTANTIATE_TEST_SUITE_P(SpeechRecognizer, EachRecognizer, testing::Values("Moonshine", "Sphinx"),
                         [](const auto& info) { return std::string(info.param); });

TEST_F(WordBorders, AHesitationIsAVoiceThatStaysOnOneSound) {
  RecordedSpeech sound = sentencesOf("librivox").at(1);
  MoonshineRecognizer recognizer(*Moonshine::installed());
  const QList<SpokenWord> placed = recognizer.words(sound);
  ASSERT_EQ(plainWords(textOf(placed)), plainWords(kReadSentences.at(1)));

  const auto cut = size_t(placed.at(4).end * kSpeechSamplesPerMs);
  RecordedSpeech hesitating = sound;
  const SpeechSamples um = samplesOf(speak({.text = "Um...", .takes = {0}}).takes.first().sound);
  hesitating.insert(hesitating.begin() + ptrdiff_t(cut), um.begin(), um.end());
  EXPECT_EQ(plainWords(textOf(recognizer.words(hesitating))).join(u' ').toStdString(),
            "he was not an ill disposed uh young man");

  // A vowel on one pitch.
  RecordedSpeech vowel(kSpeechRate / 2);
  for (size_t i = 0; i < vowel.size(); i++) {
    double sample = 0;
    for (int harmonic = 1; harmonic < 30; harmonic++) {
      double loudness = 0;
      for (const double formant : {490.0, 1350.0, 1690.0})
        loudness += 300 / formant / (1 + std::pow((harmonic * 120 - formant) / 90, 2));
      sample += loudness * std::sin(2 * M_PI * 120 * harmonic * double(i) / kSpeechRate);
    }
    vowel[i] = qint16(2000 * sample * std::min(1.0, double(std::min(i, vowel.size() - i)) / 800));
  }
  // Where the voice goes on without a break, the word before is drawn out.
  sound.insert(sound.begin() + placed.at(5).end * kSpeechSamplesPerMs, vowel.begin() + 800, vowel.end());
  const QList<SpokenWord> longer = recognizer.words(sound);
  ASSERT_EQ(plainWords(textOf(longer)), plainWords(kReadSentences.at(1)));
  EXPECT_NEAR(longer.at(5).end, placed.at(5).end + 450, 60);
}

TEST_F(WordBorders, AnUmMayChangeItsSoundWhereItIsClear) {
  const RecordedSpeech prompt = asSpeech(decodeRecording(
      QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/entr-num-rmv-blklist.g722"), 0, 60));
  RecordedSpeech sound = sentencesOf("librivox").at(1);
  MoonshineRecognizer recognizer(*Moonshine::installed());
  constexpr qint64 pause = 150, start = 740, length = 160, slower = 3;  // Of "number".
  RecordedSpeech um(size_t(pause * kSpeechSamplesPerMs));
  for (qint64 i = 0; i < length * slower * kSpeechSamplesPerMs; i++)
    um.push_back(prompt[size_t(start * kSpeechSamplesPerMs + i / slower)]);
  um.resize(um.size() + pause * kSpeechSamplesPerMs);
  sound.insert(sound.begin() + recognizer.words(sound).at(4).end * kSpeechSamplesPerMs, um.begin(), um.end());
  EXPECT_EQ(plainWords(textOf(recognizer.words(sound))).join(u' ').toStdString(),
            "he was not an ill disposed uh young man");
}

TEST_F(WordBorders, WhatRunsIntoTheNextWordIsNoHesitation) {
  MoonshineRecognizer recognizer(*Moonshine::installed());
  for (const auto& [sentence, word] : {std::pair(0, 9), {3, 4}, {4, 7}}) {  // "how", "more", "himself"
    RecordedSpeech sound = sentencesOf("librivox").at(size_t(sentence));
    const auto start = sound.begin() + recognizer.words(sound).at(word).start * kSpeechSamplesPerMs;
    std::minstd_rand random;
    RecordedSpeech begun = quiet(150, random).sound;
    begun.insert(begun.end(), start, start + ptrdiff_t(180) * kSpeechSamplesPerMs);
    sound.insert(start, begun.begin(), begun.end());
    const QString text = textOf(recognizer.words(sound));
    EXPECT_FALSE(plainWords(text).contains(u"uh")) << text.toStdString();
  }
}

TEST_F(WordBorders, ASentenceThatIsBegunAnewHasNoHesitation) {
  const std::vector<RecordedSpeech> sentences = sentencesOf("librivox");
  for (const auto& [sentence, milliseconds] : {std::pair(0, 450), {3, 600}, {4, 450}}) {
    const RecordedSpeech& whole = sentences.at(size_t(sentence));
    RecordedSpeech sound = sentences.at(size_t(sentence + 1) % sentences.size());
    sound.resize(sound.size() + kSpeechRate / 5);
    sound.insert(sound.end(), whole.begin(), whole.begin() + milliseconds * kSpeechSamplesPerMs);
    sound.resize(sound.size() + kSpeechRate * 3 / 20);
    sound.insert(sound.end(), whole.begin(), whole.end());
    const QString text = textOf(MoonshineRecognizer(*Moonshine::installed()).words(sound));
    EXPECT_FALSE(plainWords(text).contains(u"uh")) << text.toStdString();
  }
}

TEST_F(WordBorders, NoVoiceLiesInAPause) {
  for (const char* name : {"agent-incorrect", "demo-moreinfo", "demo-thanks", "dir-intro", "vm-intro"}) {
    const RecordedSpeech sound = asSpeech(decodeRecording(
        QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/%1.g722").arg(QLatin1String(name)), 0,
        60));
    const QList<SpokenWord> words = MoonshineRecognizer(*Moonshine::installed()).words(sound);
    const double voice = decibelsOf(sound);
    qint64 loud = 0;
    for (qint64 at = 0; at < std::ssize(sound) / kSpeechSamplesPerMs - kMsPerFrame; at += kMsPerFrame) {
      const bool isWord = std::ranges::any_of(
          words, [&](const SpokenWord& word) { return word.start <= at && at < word.end; });
      const SpeechView here = SpeechView(sound).subspan(size_t(at * kSpeechSamplesPerMs));
      loud = isWord || decibelsOf(here.first(kMsPerFrame * kSpeechSamplesPerMs)) < voice - 5
                 ? 0
                 : loud + kMsPerFrame;
      EXPECT_LT(loud, 40) << name << " at " << at;
    }
  }
}

TEST_F(WordBorders, AStutterHasAWordForEachTry) {
  RecordedSpeech sound = sentencesOf("librivox").at(2);
  const WrittenSpeech speech =
      speechOf("Unless to be rather cold hearted, and rather selfish, is to be ill disposed.");
  const QList<SpokenWord> placed = placedWords(sound, speech);
  ASSERT_EQ(placed.size(), speech.words.size());
  const auto sampleAt = [&](qint64 ms) { return sound.begin() + ms * kSpeechSamplesPerMs; };
  for (const auto& [word, share] : {std::pair(13, 0.5), {3, 1.0}}) {
    const qint64 start = placed[word].start, length = placed[word].end - start;
    RecordedSpeech tried(sampleAt(start), sampleAt(start + qint64(double(length) * share)));
    tried.resize(tried.size() + kSpeechRate * 3 / 50);
    sound.insert(sampleAt(start), tried.begin(), tried.end());
  }
  EXPECT_EQ(textOf(placedWords(sound, speech)).toStdString(),
            "Unless to be rather rather cold hearted, and rather selfish, is to be ill disposed disposed.");
}

TEST_F(WordBorders, AWordThatIsSaidOtherwiseThanInTheDictionaryIsOne) {
  const SpeechSamples sound =
      samplesOf(speak({.text = "They give me indee gestion", .takes = {0}}).takes.first().sound);
  EXPECT_EQ(textOf(placedWords(sound, speechOf("They give me indigestion."))), "They give me indigestion.");
}

TEST_F(WordBorders, TellsWhatWasMissedAndLeavesOutWhatNobodySaid) {
  WrittenSpeech speech = speechOf("He was not an young man. Indeed.");
  speech.words.last().confidence = 0.3;
  std::vector<UnwrittenVoice> unwritten;
  EXPECT_EQ(textOf(placedWords(sentencesOf("librivox").at(1), speech, &unwritten)),
            "He was not an young man.");
  EXPECT_EQ(unwritten.size(), 1);
}

TEST_F(WordBorders, AWordThatIsHardlySaidStaysWhereTheRecogniserIsSureOfIt) {
  const RecordedSpeech sentence = sentencesOf("librivox").at(3);
  for (const qsizetype place : {7, 9, 10}) {  // "he might have been"
    WrittenSpeech speech = speechOf(kReadSentences.at(3).toUtf8());
    const SpokenWord word = placedWords(sentence, speech).at(place);
    RecordedSpeech sound = sentence;
    sound.erase(sound.begin() + (word.start + 20) * kSpeechSamplesPerMs,
                sound.begin() + word.end * kSpeechSamplesPerMs);
    EXPECT_EQ(placedWords(sound, speech).size(), speech.words.size()) << word.text.toStdString();
    speech.words[place].confidence = 0.5;
    EXPECT_EQ(placedWords(sound, speech).size(), speech.words.size() - 1) << word.text.toStdString();
  }
}

TEST_F(WordBorders, WordsHaveTheirPlacesWhenTheSoundEndsBeforeTheText) {
  const RecordedSpeech sentence = sentencesOf("librivox").at(0);
  const WrittenSpeech said = speechOf(kReadSentences.at(0).section(u' ', 0, 14).toUtf8());
  const QList<SpokenWord> whole = placedWords(sentence, speechOf(kReadSentences.at(0).toUtf8()));
  const qint64 end = (whole[13].start + whole[13].end) / 2;
  const QList<SpokenWord> placed =
      placedWords(SpeechView(sentence).first(size_t(end * kSpeechSamplesPerMs)), said);
  ASSERT_GE(placed.size(), 13);
  for (qsizetype i = 0; i < 11; i++)
    EXPECT_NEAR(placed[i].start, whole[i].start, 100) << placed[i].text.toStdString();
}

TEST_F(WordBorders, WordsBehindNoiseStayWhereTheyWereSaid) {
  RecordedSpeech sound;
  std::vector<qint64> starts;
  for (const char* name : {"conf-nonextended", "tt-monkeys", "confbridge-muted", "conf-nonextended"}) {
    const RecordedSpeech part = asSpeech(decodeRecording(
        QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/%1.g722").arg(QLatin1String(name)), 0,
        60));
    starts.push_back(qint64(sound.size()) / kSpeechSamplesPerMs);
    sound.insert(sound.end(), part.begin(), part.end());
  }
  // Monkeys cry for 16 seconds behind the first sentence.
  const QList<SpokenWord> placed =
      placedWords(sound, speechOf("The conference cannot be extended. You are now muted. The "
                                  "conference cannot be extended."));
  ASSERT_EQ(placed.size(), 14);
  EXPECT_LE(placed[4].end, starts[1]);
  EXPECT_NEAR(placed[5].start, starts[2], 200);
  EXPECT_NEAR(placed[9].start, starts[3], 200);
}

TEST_F(WordBorders, MusicAndNoiseAroundASentenceTakeNoneOfItsWords) {
  const RecordedSpeech sentence = sentencesOf("librivox").at(0);
  const WrittenSpeech said = speechOf(kReadSentences.at(0).toUtf8());
  const QList<SpokenWord> alone = placedWords(sentence, said);
  std::vector<RecordedSpeech> others = {RecordedSpeech(6 * kSpeechRate)};
  std::minstd_rand random;
  for (qint16& sample : others[0]) sample = qint16(int(random() % 4000) - 2000);
  for (const char* piece : {"macroform-cold_day", "macroform-robot_dity", "macroform-the_simplicity"})
    others.push_back(asSpeech(recordedMusic(piece, 6)));
  for (const RecordedSpeech& other : others) {
    RecordedSpeech sound = other;
    for (const RecordedSpeech& next : {sentence, other}) sound.insert(sound.end(), next.begin(), next.end());
    const QList<SpokenWord> placed = placedWords(sound, said);
    ASSERT_EQ(placed.size(), alone.size());
    for (qsizetype i = 0; i < placed.size(); i++) {
      EXPECT_NEAR(placed[i].start, alone[i].start + 6000, 150) << placed[i].text.toStdString();
      EXPECT_NEAR(placed[i].end, alone[i].end + 6000, 150) << placed[i].text.toStdString();
    }
  }
}

TEST_F(WordBorders, AWordThatIsDrawnOutEndsWhereItIsQuiet) {
  const std::vector<float> sound = decodeRecording(
      QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/please-try-again.g722"), 0, 60);
  RecordedSpeech slow;
  for (double at = 0; size_t(at) * 2 < sound.size(); at += 3 / 1.4)
    slow.push_back(qint16(sound[size_t(at) * 2] * 32767));
  const auto last = std::find_if(slow.rbegin(), slow.rend(), [](qint16 sample) { return sample > 1000; });
  const qint64 end = (slow.rend() - last) / kSpeechSamplesPerMs;
  slow.resize(slow.size() + kSpeechRate);
  EXPECT_NEAR(placedWords(slow, speechOf("Please try again.")).last().end, end, 120);
}

TEST_F(WordBorders, TheLastWordBeforeAPauseIsWhole) {
  const RecordedSpeech sound = asSpeech(
      decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/vm-goodbye.g722"), 0, 60));
  const auto last = std::find_if(sound.rbegin(), sound.rend(), [](qint16 sample) { return sample > 500; });
  EXPECT_NEAR(placedWords(sound, speechOf("Goodbye.")).last().end,
              (sound.rend() - last) / kSpeechSamplesPerMs, 60);
}

TEST_F(WordBorders, NumbersAndNamesArePlacedAsTheyAreSaid) {
  const SpokenTake take =
      speak({.text = "In 1984, Mrs. Phronsie-Jones paid $30 for O\u2019Neil's caf\u00e9: 50% more!",
             .takes = {0}})
          .takes.first();
  SpeechSamples sound(size_t(take.sound.size()) / 2);
  std::memcpy(sound.data(), take.sound.constData(), sound.size() * 2);
  const QList<SpokenWord> placed = placedWords(sound, {take.words});
  ASSERT_EQ(placed.size(), take.words.size());
  for (qsizetype i = 0; i < placed.size(); i++)
    EXPECT_NEAR(placed[i].start, take.words[i].start, 60) << placed[i].text.toStdString();
}
