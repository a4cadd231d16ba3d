#include "backend/voices/speakers.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "backend/speaking/stock_voice.h"

namespace {

const QStringList kSentences = {
    "The bees leave the hive at dawn, and each worker carries pollen back to the comb.",
    "In summer a colony makes more honey than it needs, so the keeper opens the hive with smoke.",
    "The locomotive pulled twelve wagons across the bridge, while steam rose from the boiler.",
    "On the platform a conductor checked the timetable and waved his flag.",
    "Mix the flour with water and a little yeast, and let the dough rest before you knead it again.",
    "If it is too wet, add flour, and let the loaf cool before you slice it.",
    "My guest this week has worked as a doctor in many countries.",
    "I never thought that I would stay so long, but one winter followed the other.",
    "We had no electricity for three weeks, and the only radio belonged to the harbor master.",
    "Most of them were lost in a flood, but I know some by heart."};

/// Two men of the same pitch.
enum Man { One = 0, Other = 2 };

struct Talk {
  QList<SpokenWord> words;
  std::vector<VoicePrint> prints;
  QList<Man> men;  ///< Of each word.

  void say(Man man, qsizetype sentence) {
    static std::map<std::pair<Man, qsizetype>, SpokenTake> spoken;
    SpokenTake& take = spoken[{man, sentence}];
    if (take.words.isEmpty()) take = speak({.text = kSentences[sentence], .takes = {man}}).takes.first();
    SpeechSamples sound(size_t(take.sound.size()) / 2);
    std::memcpy(sound.data(), take.sound.constData(), sound.size() * 2);
    const qint64 start = words.isEmpty() ? 0 : words.last().end + 300;
    for (const VoicePrint& print : printsOfWords(sound, take.words)) prints.push_back(print);
    for (SpokenWord word : take.words) {
      word.start += start;
      word.end += start;
      words.append(word);
      men.append(man);
    }
  }
};

}  // namespace

TEST(Speakers, TwoMenInAShortTalkAreTwoAndOneWhoTalksForLongIsOne) {
  Talk talk;
  for (qsizetype i = 0; i < 3; i++) {
    talk.say(One, i);
    talk.say(Other, i + 5);
  }
  EXPECT_EQ(tellSpeakersApart(talk.words, talk.prints).size(), 2);
  for (qsizetype i = 0; i < talk.words.size(); i++)
    EXPECT_EQ(talk.words[i].speaker, talk.men[i] == Other) << i;

  for (const Man man : {One, Other}) {
    Talk lecture;
    for (qsizetype i = 0; i < 200; i++) lecture.say(man, i % kSentences.size());
    EXPECT_EQ(tellSpeakersApart(lecture.words, lecture.prints).size(), 1) << man;
  }
}

TEST(Speakers, WhoSoundsOtherwiseWithEachWordIsOneWhereSteadyVoicesAreTwo) {
  const auto peopleIn = [](double unsteady, float apart = 1.3f, std::vector<size_t> microphones = {}) {
    constexpr float frames = 30;
    std::mt19937 random;
    std::normal_distribution<float> chance(0, float(unsteady));
    QList<SpokenWord> words;
    std::vector<VoicePrint> prints;
    for (int i = 0; i < 200; i++) {
      words.append({QString::number(i) + (i % 10 == 9 ? "." : ""), i * 400, i * 400 + 300});
      prints.push_back({.frames = frames});
      for (float& figure : prints.back().heard)
        figure = frames * (chance(random) + (i / 10 % 2 == 0 ? apart : 0));
    }
    return tellSpeakersApart(words, prints, {}, microphones).size();
  };
  EXPECT_EQ(peopleIn(1.5), 2);
  EXPECT_EQ(peopleIn(3.5), 1);
  std::vector<size_t> microphones(200);
  microphones.back() = 1;
  EXPECT_EQ(peopleIn(1.5, 0.67f), 2);
  EXPECT_EQ(peopleIn(1.5, 0.67f, microphones), 2) << "each at a microphone of their own";
  EXPECT_EQ(peopleIn(1.5, 1.3f, microphones), 3) << "two at one of them";
}
