/*
 * Checks a voice that is learnt out of somebody's speech, first the steps it is built on and then
 * the voice itself. The tests before the `OwnVoice` ones need no recogniser: they work on recorded
 * sentences, on made-up noise and hums, or on text alone. The later ones are skipped where
 * Moonshine isn't installed. Most of those start with `readerSample`, which turns a few recognised
 * sentences into minutes of speech; then either a `Speaker` hands it to a back end over HTTP or
 * `OwnVoice::learnt` takes it directly, and the takes that come back are measured. A take tells
 * its own `samplesPerMs`, as the stock voice has fewer than `kFullSamplesPerMs`.
 */
#include "backend/speaking/own_voice.h"

#include <gtest/gtest.h>

#include <numbers>
#include <numeric>
#include <random>

#include "backend/hearing/speech_recognizer.h"
#include "backend/speaking/full_sound.h"
#include "backend/speaking/heard_place.h"
#include "backend/speaking/joined_runs.h"
#include "backend/speaking/rich_speech.h"
#include "backend/speaking/speech_service.h"
#include "backend/speaking/steady_hiss.h"
#include "backend/speech/cepstra.h"
#include "backend/speech/moonshine.h"
#include "backend/speech/pronunciation.h"
#include "backend/testing/any_user.h"
#include "backend/testing/real_speech.h"
#include "backend/voices/known_voices.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

/// As full as a recording.
SpeechSamples fullOf(const RecordedSpeech& speech) {
  // Draws a straight line from each sample to the next, in `kFuller` steps. The last sample has
  // nothing to lead to and is left out, so n samples become (n - 1) * `kFuller`, and none or one
  // become nothing. `i + 1 < size` rather than `i < size - 1`, which would wrap around for an
  // empty sound.
  SpeechSamples full;
  for (size_t i = 0; i + 1 < speech.size(); i++)
    for (int j = 0; j < kFuller; j++)
      full.push_back(qint16(speech[i] + (speech[i + 1] - speech[i]) * j / kFuller));
  return full;
}

/// The reader's sentences from one on, `times` times. All of them six times are two minutes.
VoiceSample readerSample(size_t first = 0, int times = 6) {
  // Each sentence is recognised once and then repeated right behind itself, so the same words come
  // again after one sentence's length. Tests count on that: they take a word and look for its next
  // repetition further on.
  VoiceSample sample;
  const auto recognizer = SpeechRecognizer::create();
  const std::vector<RecordedSpeech> sentences = sentencesOf("librivox");
  for (const RecordedSpeech& sentence : std::span(sentences).subspan(first)) {
    const QList<SpokenWord> words = recognizer->words(sentence);
    const SpeechSamples full = fullOf(sentence);
    for (int i = 0; i < times; i++) {
      // Where this repetition begins, in whole ms. It has to be read before the sound is appended,
      // or the words would be a whole sentence late.
      const qint64 start = std::ssize(sample.sound) / kFullSamplesPerMs;
      // A copy of each word is shifted, as `words` must keep the times within the sentence for the
      // next repetition.
      for (SpokenWord word : words) {
        word.start += start, word.end += start;
        sample.words.append(word);
      }
      sample.sound.insert(sample.sound.end(), full.begin(), full.end());
    }
  }
  sample.recorded = sample.words;
  return sample;
}

/// Asks for something in place of a word, which was said so in a sound.
SpeechRequest inPlaceOf(const SpokenWord& word, const SpeechSamples& full, SpeechRequest request) {
  // Cuts out the word with up to half a second on either side, and tells its times within that
  // cut. A word from 2000 to 2400 ms gives a cut from 1500 to 2900 and `oldWords` of 500 to 900.
  // One from 300 to 700 has less before it: the cut starts at 0, and the times stay as they are.
  constexpr qint64 kBeside = 500;
  const qint64 from = std::max<qint64>(0, word.start - kBeside),
               to = std::min<qint64>(word.end + kBeside, std::ssize(full) / kFullSamplesPerMs);
  // Copies the samples, at two bytes each, so the request doesn't depend on `full` afterwards.
  // `request` was taken by value too: a caller can use the same one for several words.
  request.old = QByteArray(reinterpret_cast<const char*>(&full[size_t(from * kFullSamplesPerMs)]),
                           (to - from) * kFullSamplesPerMs * 2);
  request.oldWords = {word.start - from, word.end - from};
  return request;
}

/// A back end that only speaks, to Ada.
struct Speaker {
  // `samples` stands in for what the back end knows of people's voices. `AnyUser` lets the token
  // "ada" through, and the same name reaches `samples` as the owner.
  explicit Speaker(VoiceSamples samples)
      : server(folder.path(), 0, [samples = std::move(samples)](BackendContext& context) {
          context.tokens = std::make_shared<AnyUser>();
          std::vector<std::unique_ptr<BackendService>> services;
          services.push_back(std::make_unique<SpeechService>(context, samples));
          return services;
        }) {}

  // Takes the way of a real client, so the request and the answer both pass through JSON.
  SpeechAnswer answer(const SpeechRequest& request) {
    httplib::Client client("127.0.0.1", server.port());
    client.set_read_timeout(std::chrono::minutes(5));  // The voice is learnt first.
    const auto answer = client.Post("/api/speech/", {{"Authorization", "Bearer ada"}},
                                    toJsonText(request.toJson()).toStdString(), "application/json");
    return SpeechAnswer::fromJson(parseJson(QByteArray::fromStdString(answer->body)));
  }

  // Has to stay before `server`, which is given its path when it is made and must be gone before
  // the folder is.
  TemporaryFolder folder;
  BackendServer server;
};

}  // namespace

// Pitches are in semitones, so 12 above the usual one is an octave. Noise taken for a voice tends
// to get such pitches. Frames of all sentences are counted together, and fewer than 3 in 100 of
// the voiced ones may lie that high.
TEST(AnalysedSpeech, WhatHissesHasNoPitch) {
  double voiced = 0, high = 0;
  for (const RecordedSpeech& sentence : sentencesOf("librivox")) {
    const AnalysedSpeech speech(sentence);
    const float usual = speech.pitchBetween(0, speech.length());
    for (double ms = 0; ms < speech.length(); ms += kMsPerFrame) {
      voiced += speech.at(ms).pitch > 0;
      high += speech.at(ms).pitch > usual + 12;
    }
  }
  EXPECT_LT(high, 0.03 * voiced);
}

// 1000 ms of noise are stretched to 1200. Noise that was simply taken twice to fill the gap would
// sound like a buzz, and would show here as a likeness to itself at the distance of the two
// copies.
TEST(JoinedRuns, AStretchedHissIsLikeNothingBefore) {
  SpeechSamples full(1000 * kFullSamplesPerMs);
  std::minstd_rand random;
  for (qint16& sample : full) sample = qint16(random() % 4000) - 2000;
  const std::vector<float> longer =
      joined(AnalysedSpeech(asSpeech(full)), full, {{.times = {{0, 0}, {1200, 1000}}}});
  // How much the sound is like itself `lag` samples later: 1 for the same sound, about 0 for noise
  // that has nothing to do with it.
  const auto likeness = [&](size_t lag) {
    const std::span<const float> one = std::span(longer).first(longer.size() - lag);
    return std::inner_product(one.begin(), one.end(), longer.begin() + ptrdiff_t(lag), 0.) /
           std::inner_product(one.begin(), one.end(), one.begin(), 0.);
  };
  double most = 0;
  for (size_t lag = kFullSamplesPerMs / 4; lag < 5 * kFullSamplesPerMs; lag++)
    most = std::max(most, likeness(lag));
  EXPECT_LT(most, 0.1);
}

TEST(SteadyHiss, ARaisedVoiceDoesNotRaiseItsRoom) {
  // Somebody hums in a hissing room, and says an "s".
  constexpr double kSStart = 600, kSEnd = 700;
  SpeechSamples full(3000 * kFullSamplesPerMs);
  std::minstd_rand random;
  // The hum has a period of 8 ms, which is 125 Hz. The room's hiss is at most 60 beside its 3000,
  // but the "s" is as strong as the hum.
  for (size_t i = 0; i < full.size(); i++) {
    const double ms = double(i) / kFullSamplesPerMs, hiss = double(random() % 2000) / 1000 - 1;
    full[i] = qint16(3000 * std::sin(ms * 2 * std::numbers::pi / 8) +
                     (ms > kSStart && ms < kSEnd ? 3000 : 60) * hiss);
  }
  // 300 ms of sound come from 500 to 800 in the recording, so anything in the result was 500 ms
  // later there: the "s" from 600 to 700 is now at 100 to 200.
  const std::vector<::Run> runs = {{.times = {{0, 500}, {300, 800}}, .gain = 8}};
  const std::vector<float> raised = joined(AnalysedSpeech(asSpeech(full)), full, runs);
  std::vector<float> steady = raised;
  // What the room is like far from the "s" and from what is raised. `steadyHiss` works in place,
  // thus on a copy, so that both can be compared.
  const float hiss = hissAround(full, 1500);
  steadyHiss(steady, runs, full, hiss);
  const auto samplesOf = [](const std::vector<float>& sound) {
    return SpeechSamples(sound.begin(), sound.end());
  };
  // 150 ms lies amid the "s". Both checks therefore also need `hissAround` to tell the hiss of the
  // room there and not the much louder "s".
  EXPECT_GT(hissAround(samplesOf(raised), 150), hiss + 5);
  EXPECT_NEAR(hissAround(samplesOf(steady), 150), hiss, 1.5);
  // It isn't raised either where an "s" has most of its sound.
  const auto between5And7kHz = [](SpeechView sound, double ms) {
    static const LowPass below7(7000. / 48000), below5(5000. / 48000);
    double power = 0;
    for (auto i = ptrdiff_t(ms * kFullSamplesPerMs); i < ptrdiff_t((ms + 70) * kFullSamplesPerMs); i++)
      power += std::pow(below7.at(sound, i) - below5.at(sound, i), 2);
    return 10 * std::log10(power);
  };
  // 215 ms in the result is 715 in the recording, just behind the "s". There the room alone is
  // heard in this band, and it has to be as quiet as it was.
  EXPECT_NEAR(between5And7kHz(samplesOf(steady), 215), between5And7kHz(full, 715), 3);
  const auto power = [](const std::vector<float>& sound) {
    const auto s = std::span(sound).subspan(120 * kFullSamplesPerMs, 60 * kFullSamplesPerMs);
    return std::inner_product(s.begin(), s.end(), s.begin(), 0.);
  };
  // From 120 to 180 ms there is nothing but the "s" and the hum. Taking the raised hiss away may
  // cost them a tenth of their power at most.
  EXPECT_GT(power(steady), 0.9 * power(raised));
}

// "and" can be said with either vowel. The fits are made up for one of them at a time, and the
// sounds that are placed must have that one, not whichever a dictionary names first.
TEST(SpokenSounds, WordsAreFoundAsTheyWereSaid) {
  const QList<SpokenWord> words = {{"and", 0, 300}};
  for (const char* vowel : {"AE", "AH"}) {
    std::vector<SoundFits> fits(size_t(300 / kMsPerFrame));
    for (size_t i = 0; i < fits.size(); i++) {
      fits[i].fill(-10);
      // Shares the frames out among nine parts, three for each of the three sounds. Part 4, for
      // example, is the middle (4 % 3 = 1) of the "N" (4 / 3 = 1). What is said there fits with 0,
      // all else with -10.
      const size_t part = i * 9 / fits.size();
      fits[i][placeOfSound(std::array{vowel, "N", "D"}[part / 3]) + part % 3] = 0;
    }
    const std::vector<SpokenSound> sounds = placedSounds(words, fits);
    ASSERT_EQ(sounds.size(), 3);
    // The lowest bit of a name doesn't tell which sound it is, so `name / 2` is compared. A sound
    // has `kPartsOfSound` places in the fits, and `placeOfSound` tells the first of them.
    EXPECT_EQ(sounds[0].name / 2 * kPartsOfSound, placeOfSound(vowel));
  }
}

// Some words have several pronunciations, or lose a vowel in everyday speech: "family" has two
// syllables here. A wrong choice would have the voice look for sounds that the speaker never made.
// The comma and the apostrophes mustn't matter.
TEST(SpokenSounds, AreThoseThatMostPeopleSay) {
  for (const auto& [word, said] : {std::pair("Margaret", "M AA R G R AH T"),
                                   {"family", "F AE M L IY"},
                                   {"haven't,", "HH AE V AH N T"},
                                   {"isn't", "IH Z AH N T"},
                                   {"John's", "JH AA N Z"},
                                   {"read", "R EH D"},
                                   {"US", "Y UW EH S"},
                                   {"because", "B IH K AO Z"}}) {
    std::vector<size_t> places;
    for (const SpokenSound& sound : shortened({word}, soundsOf({word})))
      places.push_back(size_t(sound.name / 2) * kPartsOfSound);
    std::vector<size_t> expected;
    for (const QByteArray& sound : QByteArray(said).split(' ')) expected.push_back(placeOfSound(sound));
    EXPECT_EQ(places, expected) << word;
  }
}

TEST(SpokenSounds, ConsonantsAreClearWhereAWordOrAStressedSyllableBegins) {
  // The care for each "T" of the word, in their order. In "title" the first begins the word and is
  // clear, while the second is before an unstressed syllable. In "street" it is clear even behind
  // the "S", as they begin the syllable together.
  const auto caresOfT = [](const char* word) {
    const std::vector<SpokenSound> sounds = soundsOf({word});
    std::vector<Care> cares;
    for (size_t i = 0; i < sounds.size(); i++)
      if (size_t(sounds[i].name / 2) * kPartsOfSound == placeOfSound("T")) cares.push_back(careOf(sounds, i));
    return cares;
  };
  using enum Care;
  for (const auto& [word, cares] : {std::pair("title", std::vector{Clear, Careless}),
                                    {"attack", {Clear}},
                                    {"later", {Careless}},
                                    {"tent", {Clear, Closing}},
                                    {"street", {Clear, Closing}}})
    EXPECT_EQ(caresOfT(word), cares) << word;
}

// Each text must sound like one in which the letters or the word are written out. The neighbours
// decide: "AM" is two letters behind "eight" but a word behind "I", and a capital "A" that begins
// a sentence is still the article.
TEST(SpokenSounds, CapitalsAreSaidByTheirLettersUnlessTheyAreAWord) {
  const auto soundsIn = [](const char* text) {
    std::vector<int> sounds;
    for (const SpokenSound& sound : soundsOf(piecesOf(text))) sounds.push_back(sound.name / 2);
    return sounds;
  };
  for (const auto& [written, said] : {std::pair("our CEO", "our C E O"),
                                      {"in the US,", "in the U S"},
                                      {"more AI", "more A I"},
                                      {"their IPO", "their I P O"},
                                      {"do NOT", "do not"},
                                      {"I AM. AM I?", "I am. am I?"},
                                      {"at eight AM", "at eight A M"},
                                      {"ask JOE", "ask Joe"},
                                      {"A plan", "a plan"},
                                      {"it was. A plan", "it was. a plan"}})
    EXPECT_EQ(soundsIn(written), soundsIn(said)) << written;
  // Within a sentence a capital "A" is the letter, so here the two must differ.
  EXPECT_NE(soundsIn("plan A is"), soundsIn("plan a is"));
}

// The ending is an "s" behind a voiceless sound, as in "bits", and a "z" behind a voiced one, as
// in "bees".
TEST(SpokenSounds, TheSEndsItsWordAsItIsSaid) {
  const auto lastOf = [](const char* text) { return soundsOf({text}).back().name; };
  EXPECT_EQ(lastOf("it's"), lastOf("bits"));
  EXPECT_EQ(lastOf("he's"), lastOf("bees"));
}

TEST(RichSpeech, HasWhatIsSaidNowhereElse) {
  QList<SpokenWord> words;
  // Gives every word 300 ms, with no pause between them. The first sentence thus takes 1500 ms and
  // the second 1200.
  const auto say = [&](const char* sentence) {
    for (const QString& word : piecesOf(sentence)) {
      const qint64 start = words.isEmpty() ? 0 : words.last().end;
      words.append({word, start, start + 300});
    }
  };
  for (int i = 0; i < 10; i++) say("Here are the same words.");
  say("Joyful choirs enjoy oysters.");
  constexpr qint64 kTwoSentences = 2000;
  // Nine of the ten repetitions add no new sounds and are left out. The two sentences that stay
  // take 2700 ms, more than the 2000 asked for: sentences are kept whole, and the last one may
  // pass the limit.
  EXPECT_EQ(textOf(richSpeech(words, kTwoSentences)),
            "Here are the same words. Joyful choirs enjoy oysters.");
  // All words together take 16,200 ms, so there is room for everything, repetitions included.
  EXPECT_EQ(richSpeech(words, 60'000), words);
  EXPECT_TRUE(richSpeech({}, kTwoSentences).isEmpty());
}

TEST(OwnVoice, SpeaksForWhomTheBackEndKnowsWell) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const VoiceSample reader = readerSample();
  // Only this one combination of owner, recording and speaker has a voice. For any other the
  // sample is empty, and the back end has to fall back on the stock voice.
  Speaker speaker([&](const QString& owner, const QString& recordingId, const QString& speakerId, qint64,
                      const std::function<bool()>&) {
    return owner == "ada" && recordingId == "book" && speakerId == "reader" ? reader : VoiceSample();
  });
  const RecordedSpeech sentence = sentencesOf("librivox").at(1);
  SpeechRequest request{
      .before = "He was not",
      .text = "a more respectable",
      .after = "young man.",
      .sound = QByteArray(reinterpret_cast<const char*>(sentence.data()), qsizetype(sentence.size()) * 2),
      .neighbours = SpeechRecognizer::create()->words(sentence),
      .takes = {0, 1, 2},
      .speaker = "reader",
      .place = 1000};
  const auto answerIn = [&](const QString& recordingId) {
    request.recording = recordingId;
    return speaker.answer(request);
  };
  // Adds up the prints of all the reader's words. The same is done below for the new words, so
  // that the distance is between two whole voices and not between single words.
  VoicePrint known;
  for (const VoicePrint& print : printsOfWords(asSpeech(reader.sound), reader.words)) known += print;
  const auto distanceIn = [&](const QString& recordingId) {
    VoicePrint spoken;
    for (const SpokenTake& take : answerIn(recordingId).takes) {
      EXPECT_EQ(textOf(take.words), request.text);
      const SpeechView sound(reinterpret_cast<const qint16*>(take.sound.constData()),
                             size_t(take.sound.size()) / 2);
      const bool isFull = take.samplesPerMs == kFullSamplesPerMs;
      EXPECT_EQ(isFull, recordingId == "book");
      // Prints are made of sound as recognisers hear it. A full take has to be brought down to
      // that first, while the stock voice already has it.
      for (const VoicePrint& print :
           printsOfWords(isFull ? asSpeech(sound) : SpeechSamples(sound.begin(), sound.end()), take.words))
        spoken += print;
    }
    return voiceDistance(spoken, known);
  };
  // It isn't enough to be a little closer to the reader: the stock voice must be more than twice
  // as far away.
  EXPECT_LT(2 * distanceIn("book"), distanceIn("unknown"));

  // There is no "oy" in these sentences: the whole text comes in another voice.
  request.text = "an enjoyable choice,";
  for (const SpokenTake& take : answerIn("book").takes) {
    EXPECT_EQ(textOf(take.words), request.text);
    EXPECT_NE(take.samplesPerMs, kFullSamplesPerMs);
  }
}

TEST(OwnVoice, IsLearntBeforeItHasToSpeak) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  int learnt = 0;
  Speaker speaker([&](const QString&, const QString&, const QString&, qint64, const std::function<bool()>&) {
    learnt++;
    return VoiceSample();
  });
  // Without a text or takes there is nothing to say, so the answer is empty, but the voice is
  // asked for all the same. The second request must find it there, even though the sample was
  // empty: that result is kept as well.
  SpeechRequest request{.recording = "book", .speaker = "reader"};
  EXPECT_TRUE(speaker.answer(request).takes.isEmpty());
  EXPECT_EQ(learnt, 1);
  request.text = "measure", request.takes = {1};
  EXPECT_EQ(speaker.answer(request).takes.size(), 1);
  EXPECT_EQ(learnt, 1);
}

TEST(OwnVoice, SaysMoreOnceMoreOfItIsKnown) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  // `few` lacks the first sentence, and with it a sound that "measure" needs. These samples and
  // the flags are used by the back end's threads, so they are declared before `speaker` and
  // outlive it.
  const VoiceSample few = readerSample(1, 8), all = readerSample();
  std::atomic<bool> asksForMore = false, mayHaveMore = false;
  Speaker speaker(
      [&](const QString&, const QString&, const QString&, qint64 most, const std::function<bool()>&) {
        // The back end first asks for a little speech and later for more. Below ten minutes it
        // gets `few` at once; the larger request is held up until the test allows it, so that the
        // state in between can be looked at.
        if (most < 10 * 60'000) return few;
        asksForMore = true;
        mayHaveMore.wait(false);
        return all;
      });
  // The sound within "measure" is said in "leisure" only, in the first sentence.
  SpeechRequest request{.text = "measure", .recording = "book", .speaker = "reader"};
  speaker.answer(request);  // While somebody still types, it learns all that it can.
  EXPECT_TRUE(waitFor([&] { return asksForMore.load(); }));
  request.takes = {1};
  const auto isOwn = [&] { return speaker.answer(request).takes.first().samplesPerMs == kFullSamplesPerMs; };
  // While the larger sample is still held up, the back end must answer with what it has, which
  // here means in the stock voice.
  EXPECT_FALSE(isOwn());
  // The flag is set before the notification. The other way round, the waiting thread could wake
  // up, still see `false` and go back to sleep for good.
  mayHaveMore = true, mayHaveMore.notify_all();
  EXPECT_TRUE(waitFor(isOwn, 300'000));
}

TEST(OwnVoice, NewWordsAreAboutAsLoudAsThoseAround) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const VoiceSample reader = readerSample();
  const OwnVoice voice = OwnVoice::learnt(reader.sound, reader.words);
  const RecordedSpeech sentence = sentencesOf("librivox").at(1);
  SpeechRequest request{
      .before = "He was not",
      .after = "young man.",
      .sound = QByteArray(reinterpret_cast<const char*>(sentence.data()), qsizetype(sentence.size()) * 2),
      .neighbours = SpeechRecognizer::create()->words(sentence),
      .takes = {0, 1, 2},
      .place = 1000};
  // Takes the mean over a whole sound. There is no old word in this request, so only the speech
  // around the place can tell how loud the new words should be.
  const auto levelOf = [](const AnalysedSpeech& speech) { return speech.levelBetween(0, speech.length()); };
  const float around = levelOf(AnalysedSpeech(sentence));
  for (const char* text : {"missed it.", "seen", "his", "all"}) {
    request.text = text;
    for (const SpokenTake& take : voice.speak(request).takes) {
      const SpeechSamples spoken = samplesOf(take.sound);
      // Both levels must come from the same kind of sound, so a full take is brought down to what
      // recognisers hear, like `sentence`.
      const float level =
          levelOf(AnalysedSpeech(take.samplesPerMs == kFullSamplesPerMs ? asSpeech(spoken) : spoken));
      EXPECT_NEAR(level, around, 4) << text;
    }
  }
}

TEST(OwnVoice, NewWordsAreStressedAsTheOldOnesWere) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  VoiceSample reader = readerSample();
  // Everything is said six times, this once louder.
  const SpokenWord stressed = reader.words[5];
  // The same word as it was said the next time. It is left alone, so the two places differ in
  // their loudness only.
  const auto again = std::find_if(reader.words.begin() + 6, reader.words.end(),
                                  [&](const SpokenWord& word) { return word.text == stressed.text; });
  // One and a half times the amplitude is about 3.5 dB more. The product is an `int`, and is
  // clamped since a loud sample would otherwise wrap around to the other sign.
  for (qint64 i = stressed.start * kFullSamplesPerMs; i < stressed.end * kFullSamplesPerMs; i++)
    reader.sound[size_t(i)] = qint16(std::clamp(reader.sound[size_t(i)] * 3 / 2, -32767, 32767));
  const OwnVoice voice = OwnVoice::learnt(reader.sound, reader.words);
  const RecordedSpeech sentence = sentencesOf("librivox").at(1);
  const SpeechRequest request{
      .text = "missed",
      .sound = QByteArray(reinterpret_cast<const char*>(sentence.data()), qsizetype(sentence.size()) * 2),
      .neighbours = SpeechRecognizer::create()->words(sentence),
      .takes = {0},
      .place = 1000};
  const auto levelFor = [&](const SpokenWord& old) {
    const SpokenTake take = voice.speak(inPlaceOf(old, reader.sound, request)).takes.first();
    const AnalysedSpeech speech(asSpeech(samplesOf(take.sound)));
    return speech.levelBetween(0, speech.length());
  };
  // Of the 3.5 dB that the old word was raised by, more than 2 must arrive in the new one.
  EXPECT_GT(levelFor(stressed), levelFor(*again) + 2);
}

TEST(OwnVoice, NewWordsRiseAndFallAsTheOldOnesDid) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  VoiceSample reader = readerSample();
  // Everything is said six times. Of one word two are hummed: the first rises, the other falls.
  const SpokenWord rising = reader.words[5];
  const SpokenWord falling = *std::find_if(reader.words.begin() + 6, reader.words.end(),
                                           [&](const SpokenWord& word) { return word.text == rising.text; });
  const auto hum = [&](const SpokenWord& word, double from, double to) {
    const qint64 start = word.start * kFullSamplesPerMs, count = word.end * kFullSamplesPerMs - start;
    // The angle is summed up step by step, as the pitch changes all the time. With `sin(2 * pi * f
    // * t)` and an `f` that goes from 100 to 150 Hz, the sound would really end at 200.
    double angle = 0;
    for (qint64 i = 0; i < count; i++) {
      angle += 2 * std::numbers::pi * std::lerp(from, to, double(i) / double(count)) / 48000;
      reader.sound[size_t(start + i)] = qint16(4000 * std::sin(angle) + 2000 * std::sin(2 * angle));
    }
  };
  // From 100 to 150 Hz is about 7 semitones. The voice is learnt only after this, so the recording
  // it knows and the old words in the requests are the same.
  hum(rising, 100, 150), hum(falling, 150, 100);
  const OwnVoice voice = OwnVoice::learnt(reader.sound, reader.words);
  const auto riseFor = [&](const SpokenWord& old) {
    float rise = 0;
    for (const char* text : {"seen", "alone", "disposed"}) {
      // The first one may be in the stock voice.
      const SpeechAnswer answer = voice.speak(inPlaceOf(old, reader.sound, {.text = text, .takes = {1, 2}}));
      for (const SpokenTake& take : answer.takes) {
        const AnalysedSpeech speech(asSpeech(samplesOf(take.sound)));
        const double middle = speech.length() / 2;
        // Compares the second half with the first, in semitones. A sound that only is higher as a
        // whole adds nothing.
        rise += speech.pitchBetween(middle, speech.length()) - speech.pitchBetween(0, middle);
      }
    }
    // The mean over three texts with two takes each.
    return rise / 6;
  };
  EXPECT_GT(riseFor(rising), riseFor(falling) + 3);
}

TEST(OwnVoice, SlowsDownAtTheEndOfAPhraseAsTheSpeakerDoes) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  VoiceSample reader = readerSample();
  // Decides anew where phrases end, by the speed alone: a word gets a comma if it took more than
  // 80 ms for each letter. One of four letters does with 400 ms, but not with 300. The voice then
  // has a clear slowing down to learn, whatever marks the recogniser had set.
  for (SpokenWord& word : reader.words) {
    constexpr qint64 slow = 80;  // ms for a letter
    word.text = plainWords(word.text).join(u'-');
    if (word.end - word.start > slow * word.text.size()) word.text += u',';
  }
  const OwnVoice voice = OwnVoice::learnt(reader.sound, reader.words);
  const auto lengthOf = [&](const QString& text) {
    double length = 0;
    // Each text is one word, so the end of the first word is its length.
    for (const SpokenTake& take : voice.speak({.text = text, .takes = {0, 1, 2}}).takes)
      length += double(take.words.first().end);
    return length;
  };
  double inside = 0, atEnd = 0;
  // The same words are said with and without a comma, so the sounds are equal and just their place
  // in the phrase differs. Single takes vary; the sums over eighteen of them are compared.
  for (const char* const word : {"seen", "mild", "wished", "harder", "shelf", "marred"})
    inside += lengthOf(word), atEnd += lengthOf(word + QStringLiteral(","));
  EXPECT_GT(atEnd, 1.05 * inside);
}

TEST(OwnVoice, APhraseDiesAwayToWhatIsBehindIt) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const VoiceSample reader = readerSample();
  const OwnVoice voice = OwnVoice::learnt(reader.sound, reader.words);
  const SpokenWord old = reader.words[5];
  SpeechSamples beforePause = reader.sound;
  // Silence behind the old word, in this copy only. The voice is learnt from the whole recording,
  // so just the place for the new word differs.
  std::fill(beforePause.begin() + old.end * kFullSamplesPerMs, beforePause.end(), 0);
  const auto endIn = [&](const SpeechSamples& full, const char* text) {
    // Starts with 1 as the end of a take may be all zeros, which have no logarithm.
    double power = 1;
    for (const SpokenTake& take : voice.speak(inPlaceOf(old, full, {.text = text, .takes = {1, 2}})).takes) {
      const SpeechSamples spoken = samplesOf(take.sound);
      // The last 20 ms, which are a different number of samples in the stock voice.
      for (const qint16 sample : std::span(spoken).last(20 * size_t(take.samplesPerMs)))
        power += double(sample) * sample;
    }
    return 10 * std::log10(power);
  };
  for (const char* text : {"alone", "harder"}) {
    const std::string last = std::string(text) + '.';
    // With a full stop the phrase ends here, and its end must be at least 10 dB quieter if silence
    // follows. Without one the speech goes on, and what is behind the old word must hardly matter.
    EXPECT_LT(endIn(beforePause, last.c_str()), endIn(reader.sound, last.c_str()) - 10) << text;
    EXPECT_NEAR(endIn(beforePause, text), endIn(reader.sound, text), 3) << text;
  }
}

TEST(HeardPlace, TellsWhetherAWordIsSaidWhole) {
  if (!Moonshine::installed()) GTEST_SKIP() << "Moonshine isn't installed";
  const RecordedSpeech sentence = sentencesOf("librivox").at(1);
  SpeechRequest request;
  SpokenTake right, wrong;
  // Builds a sentence with a gap where "man," was. The other words are put one right behind the
  // other, without their pauses, so their times are counted anew from the length of the sound so
  // far.
  for (const SpokenWord& word : SpeechRecognizer::create()->words(sentence)) {
    const QByteArray sound(reinterpret_cast<const char*>(&sentence[size_t(word.start * kSpeechSamplesPerMs)]),
                           (word.end - word.start) * kSpeechSamplesPerMs * 2);
    const auto now = [&] { return request.sound.size() / 2 / kSpeechSamplesPerMs; };
    if (word.text == "man,") {
      // The word itself isn't added to the sound: the place is where the sound ends just now, and
      // what comes later follows directly.
      request.text = word.text, request.place = now();
      right = {sound, {{word.text, 0, word.end - word.start}}};
      continue;
    }
    // Has the sound of one word but claims to be another. "not" is still added to the sentence
    // below, where it belongs.
    if (word.text == "not") wrong = {sound, {{"man,", 0, word.end - word.start}}};
    const qint64 start = now();
    request.sound += sound;
    request.neighbours.append({word.text, start, now()});
  }
  const HeardPlace place(request);
  // The clarity of the text is the logarithm of a likelihood: the right word must be understood
  // with more than 0.8, the wrong one with less than 0.05.
  EXPECT_GT(place.clarityOf(right).text, std::log(0.8));
  EXPECT_GT(place.clarityOf(right).sounds, -0.5);
  EXPECT_LT(place.clarityOf(wrong).text, std::log(0.05));

  // After "an ill-disposed young", half a word is understood.
  SpokenTake half = right;
  // The end is halved first, as the sound is then cut to it. `right` keeps its own words and
  // sound.
  half.words[0].end /= 2;
  half.sound.truncate(half.words[0].end * kSpeechSamplesPerMs * 2);
  // The words before it make the recogniser guess the whole word from its first half, so the text
  // alone can't tell that something is missing. The sounds can, and that is why both are looked
  // at.
  EXPECT_GT(place.clarityOf(half).text, std::log(0.8));
  EXPECT_LT(place.clarityOf(half).sounds, -2);
}
