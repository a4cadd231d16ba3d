#include "backend/processing/heard_speech.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <random>

#include "backend/hearing/speech_recognizer.h"
#include "backend/speech/moonshine.h"
#include "backend/testing/real_speech.h"
#include "backend/voices/known_voices.h"
#include "testing/recorded_sound.h"
#include "testing/spoken_file.h"
#include "testing/temporary_folder.h"

namespace {

HeardSpeech heardIn(const QString& file) {
  TemporaryFolder folder;
  SpeechAudio audio(file, folder.path("samples"), [] { return false; });
  return hearSpeech(audio, [] { return false; });
}

HeardSpeech heardIn(const RecordedSpeech& speech) {
  TemporaryFolder folder;
  writeSpeech(speech, folder.path("speech.wav"));
  return heardIn(folder.path("speech.wav"));
}

QList<SpokenWord> wordsIn(const RecordedSpeech& speech) { return heardIn(speech).words; }

void append(RecordedSpeech& speech, const RecordedSpeech& more) {
  speech.insert(speech.end(), more.begin(), more.end());
}

/// Two people who take turns.
struct TalkOfTwo {
  RecordedSpeech sound;
  std::vector<qint64> turns;  ///< Where each ends, in milliseconds.

  void say(const RecordedSpeech& speech) {
    append(sound, speech);
    turns.push_back(qint64(sound.size()) / 16);
  }
  void expectTwoSpeakers() const {
    const HeardSpeech heard = heardIn(sound);
    EXPECT_EQ(heard.speakers.size(), 2);
    const auto right = std::ranges::count_if(heard.words, [&](const SpokenWord& word) {
      const auto turn = std::ranges::lower_bound(turns, (word.start + word.end) / 2) - turns.begin();
      return turn % 2 == word.speaker;
    });
    EXPECT_GE(right, heard.words.size() * 95 / 100);
  }
};

}  // namespace

TEST(HeardSpeech, APauseMovesTheWordsBehindItByItsLength) {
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
    return std::ranges::any_of(after,
                               [&](const SpokenWord& word) { return std::abs(word.*border - time) <= 30; });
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

TEST(HeardSpeech, NothingIsHeardWhereNobodySpeaks) {
  RecordedSpeech speech = sentencesOf("librivox").at(1);
  const qint64 end = qint64(speech.size()) / 16;
  speech.resize(speech.size() + 16000 * 5);
  const QList<SpokenWord> words = wordsIn(speech);
  ASSERT_FALSE(words.isEmpty());
  EXPECT_LE(words.last().start, end);

  RecordedSpeech silence(16000 * 5), noise(16000 * 5), tone(16000 * 5);
  quint32 state = 1;
  for (qint16& sample : noise) sample = qint16((state = state * 1664525 + 1013904223) >> 20) - 2048;
  for (size_t i = 0; i < tone.size(); i++) tone[i] = qint16(8000 * std::sin(double(i) * 0.17));
  for (const RecordedSpeech& sound : {silence, noise, tone}) {
    const HeardSpeech heard = heardIn(sound);
    EXPECT_TRUE(heard.words.isEmpty());
    EXPECT_TRUE(heard.speakers.empty());
  }
}

TEST(HeardSpeech, TellsOtherLanguagesFromEnglishHoweverItIsSpoken) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  RecordedSpeech noisy;
  for (const RecordedSpeech& sentence : sentencesOf("librivox")) append(noisy, sentence);
  std::minstd_rand random;
  for (qint16& sample : noisy) sample = qint16(sample / 2 + int(random() % 600) - 300);
  EXPECT_EQ(SpeechRecognizer::languageOf(wordsIn(noisy)), "en");

  const struct {
    const char *voice, *text, *language;
  } cases[] = {{"en-gb-scotland",
                "Today we talk about the history of the city and about the people who live here. A long time "
                "ago there was only "
                "a bridge and a small market beside the river.",
                "en"},
               {"de+f2",
                "Heute sprechen wir über die Geschichte der Stadt und über die Menschen, die hier leben. Vor "
                "langer Zeit gab es "
                "nur eine Brücke und einen kleinen Markt am Fluss. Unser Gast hat viele Jahre als Arzt in "
                "verschiedenen Ländern "
                "gearbeitet.",
                "und"},
               {"es+m3",
                "Hoy hablamos de la historia de la ciudad y de la gente que vive aquí. Hace mucho tiempo "
                "solo había un puente y "
                "un pequeño mercado junto al río. Nuestra invitada ha trabajado muchos años como médica en "
                "varios países.",
                "und"},
               {"fr+f4",
                "Aujourd'hui nous parlons de l'histoire de la ville et des gens qui y vivent. Il y a "
                "longtemps, il n'y avait "
                "qu'un pont et un petit marché au bord de la rivière. Notre invitée a travaillé comme "
                "médecin dans plusieurs "
                "pays.",
                "und"}};
  TemporaryFolder folder;
  for (const auto& [voice, text, language] : cases) {
    const QString file = folder.path("speech.wav");
    ASSERT_EQ(QProcess::execute("espeak-ng", {"-v", voice, "-s", "160", "-w", file, QString::fromUtf8(text)}),
              0);
    EXPECT_EQ(SpeechRecognizer::languageOf(heardIn(file).words), language) << voice;
  }
}

TEST(HeardSpeech, TwoPeopleWhoTakeTurnsAreTwoSpeakers) {
  const std::vector<RecordedSpeech> reader = sentencesOf("librivox"), player = sentencesOf("cards");
  TalkOfTwo talk;
  RecordedSpeech alone;
  for (size_t i = 0; i < reader.size(); i++) {
    talk.say(reader[i]);
    talk.say(player[i]);
    append(alone, reader[i]);
  }
  talk.expectTwoSpeakers();
  EXPECT_EQ(heardIn(alone).speakers.size(), 1);
}

TEST(HeardSpeech, TwoLikeVoicesAreTwoSpeakersWithinHalfAMinute) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  constexpr double kHigher = 1.1;
  TalkOfTwo talk;
  for (const RecordedSpeech& sentence : sentencesOf("librivox")) {
    RecordedSpeech higher(size_t(double(sentence.size() - 1) / kHigher));
    for (size_t i = 0; i < higher.size(); i++) {
      const double at = double(i) * kHigher;
      higher[i] = qint16(std::lerp(sentence[size_t(at)], sentence[size_t(at) + 1], at - std::floor(at)));
    }
    talk.say(talk.turns.size() % 2 == 0 ? higher : sentence);
  }
  talk.expectTwoSpeakers();
}

TEST(HeardSpeech, AQuietGuestIsTheSamePersonBesideALoudOneAndAlone) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const std::vector<RecordedSpeech> host = sentencesOf("cards"), guest = sentencesOf("librivox");
  for (const double level : {0.25, 0.1}) {
    SCOPED_TRACE(level);
    TalkOfTwo talk;
    const auto say = [&](const std::vector<RecordedSpeech>& sentences, const std::vector<size_t>& numbers) {
      RecordedSpeech turn;
      for (const size_t number : numbers) append(turn, sentences.at(number));
      if (&sentences == &guest)
        for (qint16& sample : turn) sample = qint16(sample * level);
      talk.say(turn);
    };
    say(host, {0});
    say(guest, {1});
    say(host, {1, 2});
    say(guest, {4});
    say(host, {3, 4});
    say(guest, {0, 2, 3});
    talk.expectTwoSpeakers();
  }
}

TEST(HeardSpeech, SeveralTakesOfTwoSentencesAreOnePerson) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const std::vector<RecordedSpeech> reader = sentencesOf("librivox");
  RecordedSpeech takes;
  for (const size_t sentence : {0, 3})
    for (int take = 0; take < 4; take++) append(takes, reader.at(sentence));
  EXPECT_EQ(heardIn(takes).speakers.size(), 1);
}

TEST(HeardSpeech, WhoSaysOneSentenceIsASpeakerToo) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const RecordedSpeech presenter = asSpeech(recordedSpeech());
  const auto middle = presenter.begin() + ptrdiff_t(presenter.size() / 2);
  TalkOfTwo talk;
  talk.say({presenter.begin(), middle});
  talk.say(sentencesOf("librivox").at(2));
  talk.say({middle, presenter.end()});
  talk.expectTwoSpeakers();
}

TEST(HeardSpeech, WhoHasAMicrophoneOfTheirOwnIsASpeakerHoweverLittleTheySay) {
  const std::vector<RecordedSpeech> reader = sentencesOf("librivox"), player = sentencesOf("cards");
  RecordedSpeech sound;
  std::vector<MicrophoneTurn> turns;
  const auto say = [&](const RecordedSpeech& speech, quint32 microphone) {
    append(sound, speech);
    turns.push_back({quint32(sound.size() / 16), microphone});
  };
  say(reader[0], 1);
  say(player[0], 2);  // A second.
  say(reader[2], 1);
  say(reader[1], 0);  // The same voice at another microphone is somebody else.
  TemporaryFolder folder;
  writeSpeech(sound, folder.path("mix.wav"));
  QFile mix(folder.path("mix.wav"));
  ASSERT_TRUE(mix.open(QIODevice::Append));
  mix.write(chunkOf(turns));
  mix.close();
  const HeardSpeech heard = heardIn(mix.fileName());
  EXPECT_EQ(heard.speakers.size(), 3);
  for (const SpokenWord& word : heard.words) {
    const auto turn = std::ranges::lower_bound(turns, (word.start + word.end) / 2, {}, &MicrophoneTurn::end);
    EXPECT_EQ(word.speaker, (std::array{2, 0, 1})[turn->microphone]) << word.text.toStdString();
  }
}

TEST(HeardSpeech, AVoiceIsKnownAgainInTheSameAccountOnly) {
  TemporaryFolder folder;
  const auto speakersOf = [&](const QString& text) {
    speakToFile(text.repeated(2), folder.path("talk.wav"));
    return heardIn(folder.path("talk.wav")).speakers;
  };
  const auto monday = speakersOf(
      "Welcome to the program. Today we talk about the history of the city and the people who live there. A "
      "long "
      "time ago there was only a bridge and a small market beside the river. ");
  const auto friday = speakersOf(
      "My guest this week has worked as a doctor in many countries. She will tell us what she learned from "
      "her "
      "patients, and why she came home after twenty years. ");
  RecordedSpeech other;
  for (const RecordedSpeech& sentence : sentencesOf("librivox")) append(other, sentence);
  const auto reader = heardIn(other).speakers;
  ASSERT_EQ(monday.size() + friday.size() + reader.size(), 3);

  KnownVoices voices(folder.path("voices.db"));
  const auto idOf = [&](const char* owner, int recording, const std::vector<VoicePrint>& speakers) {
    return voices.idsOf(owner, QString("00000000-0000-4000-8000-00000000000%1").arg(recording), speakers)
        .at(0);
  };
  const QString known = idOf("ada", 1, monday);
  EXPECT_EQ(idOf("ada", 2, friday), known);
  const QString another = idOf("ada", 3, reader);
  EXPECT_NE(another, known);
  EXPECT_NE(idOf("ben", 4, friday), known);
  EXPECT_EQ(idOf("ada", 3, reader), another) << "heard again";
  const QStringList twins =
      voices.idsOf("ada", "00000000-0000-4000-8000-000000000005", {friday[0], monday[0]});
  EXPECT_NE(twins[0], known) << "whose voice is nearest has it";
  EXPECT_EQ(twins[1], known);
  voices.forget("ada", another);
  EXPECT_NE(idOf("ada", 6, reader), another);
  EXPECT_EQ(idOf("ada", 7, friday), known);
  voices.forget("ada");
  EXPECT_NE(idOf("ada", 8, friday), known);
}
