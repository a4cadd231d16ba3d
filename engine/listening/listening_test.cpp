/*
 * Tests the listening tools on recorded speech to which music, noise, echoes, thumps or breaths
 * are added at known levels, so that the right answer is known. Tools that render a layer are run
 * window by window; the layer is subtracted from the mix, and the rest is compared with the clean
 * voice or measured in its pauses. Tools that find something are checked by the ranges they
 * return. A few tests write the steps that judge() gets by hand, and so need no sound. The speech
 * and its pauses are made once and shared, so tests change copies.
 */
#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "engine/listening/background.h"
#include "engine/listening/breaths.h"
#include "engine/listening/measures.h"
#include "engine/listening/music.h"
#include "engine/listening/noise.h"
#include "engine/listening/plosives.h"
#include "engine/listening/reverb.h"
#include "engine/listening/testing/held_sound.h"
#include "engine/listening/testing/scenes.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"
#include "testing/temporary_folder.h"

namespace engine::listening {
namespace {

std::filesystem::path model(const char* asset) {
  return builtFile("data/packaged/assets/").toStdString() + asset;
}
const std::filesystem::path kVoiceModel = model("audio_enhancement/orvo-denoise.onnx");
const std::filesystem::path kMusicModel = model("music_detect/orvo-music-detect.onnx");
const std::filesystem::path kBreathModel = model("models/breath/orvo-breath-detect.onnx");

const Samples& speech() {
  static const Samples samples = recordedSpeech();
  return samples;
}

/// Adds `other` from a second on, so many decibels above `loudness`.
void add(Samples& samples, const Samples& other, double db, double atSecond = 0,
         double loudness = powerOf(speech())) {
  mixIn(samples, other, db, framesOf(atSecond), loudness);
}

const std::vector<Range>& pauses() {
  static const std::vector<Range> found = pausesOf(speech());
  return found;
}

// Sums power times length, so long pauses weigh more. The sum isn't divided by the length, which
// makes it useful for the ratio of two sounds over the same pauses. Pauses that cross `from` or
// `to` are left out, and `samples` must reach to the end of those that count.
double powerInPauses(const Samples& samples, double from = 0, double to = 40) {
  double sum = 0;
  for (const Range pause : pauses())
    if (pause.start >= framesOf(from) && pause.end <= framesOf(to))
      sum +=
          powerOf({&samples[size_t(pause.start) * 2], size_t(pause.frames()) * 2}) * double(pause.frames());
  return sum;
}

// Renders a whole sound in windows of kWindow frames and joins them, the last one shorter. An
// empty sound gives an empty layer.
template <class Render>
Samples layerOf(const Samples& samples, Render render) {
  const HeldSound sound(samples);
  Samples layer;
  for (int64_t at = 0; at < sound.frames(); at += kWindow) {
    const Samples window = render(sound, Range{at, std::min(at + kWindow, sound.frames())});
    layer.insert(layer.end(), window.begin(), window.end());
  }
  return layer;
}

/// The words of speech(), as a text has them that begins so much later.
std::vector<Range> textOfSpeech(double later = 0) {
  // The words are what lies between the pauses. A pause right at the start adds no empty word.
  // `later` may be negative, for a sound whose beginning was cut off.
  std::vector<Range> text;
  int64_t start = 0;
  for (const Range pause : pauses()) {
    if (start < pause.start) text.push_back({start + framesOf(later), pause.start + framesOf(later)});
    start = pause.end;
  }
  return text;
}

Samples backgroundOf(const Samples& samples, const KnownSound& known = {textOfSpeech(), {}}) {
  // Loaded on the first call and kept, since nearly every test of the background needs it.
  static const VoiceModel model(kVoiceModel);
  return layerOf(samples, [&](const Sound& sound, Range window) {
    return backgroundLayer(sound, window, known, model);
  });
}

TEST(Listening, TellsAVoiceFromAllElse) {
  struct Case {
    const char* what;
    Samples background;
    double gain, quieter;  ///< what is won for the voice, and in the pauses, at 5 dB below it
  };
  const double second = 10;
  Samples mixed = speech();
  std::vector<Case> cases = {{"noise", whiteNoise(second), 8, 18},
                             {"music", recordedMusic("macroform-cold_day", second), 6, 14},
                             {"typing", typing(second), 8, 13}};
  // The three backgrounds follow each other, at 0, 10 and 20 s, in one mix. The tool must
  // therefore adapt to a new one within the same sound.
  for (size_t i = 0; i < cases.size(); ++i) add(mixed, cases[i].background, -5, second * double(i));
  const Samples treated = minus(mixed, backgroundOf(mixed));
  const auto within = [&](const Samples& samples, double from, double to) {
    return Samples(samples.begin() + framesOf(from) * 2, samples.begin() + framesOf(to) * 2);
  };
  for (size_t i = 0; i < cases.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    const double from = second * double(i), to = from + second;
    const Samples voice = within(speech(), from, to), before = within(mixed, from, to);
    const Samples after = within(treated, from, to);
    // Purity is compared before and after, as each background spoils the voice by a different
    // amount to begin with.
    EXPECT_GE(purity(after, voice) - purity(before, voice), cases[i].gain);
    // Power in the pauses before over after: a tenth of it left counts as 10 dB.
    EXPECT_GE(decibels(powerInPauses(mixed, from, to) / powerInPauses(treated, from, to)), cases[i].quieter);
  }
  // With nothing to take out, the layer has to be nearly silent.
  EXPECT_GE(purity(minus(speech(), backgroundOf(speech())), speech()), 45) << "a clean voice stays";
}

TEST(Listening, AVoiceThatEchoesStays) {
  for (const size_t room : {0, 1, 3}) {
    SCOPED_TRACE(room);
    const Samples voice = engine::listening::inRoom(speech(), room);
    Samples mixed = voice;
    // The level is set against the echoing voice, as its power differs from that of speech().
    add(mixed, rumble(40, 1000, 1000), -20, 0, powerOf(voice));
    EXPECT_LE(lostSpeech(minus(mixed, backgroundOf(mixed)), voice), 0.02);
  }
}

TEST(Listening, AVoiceStaysWholeInACafe) {
  Samples mixed = speech();
  // The crowd is made from the same recording, so it can't be told from the voice by its timbre.
  add(mixed, engine::listening::cafe({speech()}, 0), -10);
  EXPECT_LE(lostSpeech(minus(mixed, backgroundOf(mixed)), speech()), 0.01);
}

TEST(Listening, TheEndsOfWordsStayOverLoudMusic) {
  Samples mixed = speech();
  add(mixed, recordedMusic("macroform-cold_day", 40), -5);
  EXPECT_LE(lostSpeech(minus(mixed, backgroundOf(mixed)), speech()), 0.03);
}

TEST(Listening, AVoiceGetsClearOfMusicHoweverLoudThatIs) {
  struct Case {
    double db, gain, quieter;  ///< what is won for the voice, and in the pauses
  };
  // The softer the music, the purer the mix already is, so at -18 dB a win of 2 dB is enough. The
  // second list of what is known covers the whole 40 s here, unlike in the test before.
  for (const auto& [db, gain, quieter] : {Case{0, 7, 12}, {-5, 8, 18}, {-18, 2, 10}}) {
    SCOPED_TRACE(db);
    Samples mixed = speech();
    add(mixed, recordedMusic("macroform-cold_day", 40), db);
    const Samples treated = minus(mixed, backgroundOf(mixed, {textOfSpeech(), {{0, framesOf(40)}}}));
    EXPECT_GE(purity(treated, speech()) - purity(mixed, speech()), gain);
    EXPECT_GE(decibels(powerInPauses(mixed) / powerInPauses(treated)), quieter);
  }
}

TEST(Listening, OnThePhoneConsonantsStayOverMusic) {
  constexpr int kSide = 200;
  std::vector<float> phone;
  // A low pass at 3,800 Hz, made of a sine over its argument that a squared cosine fades out. `i`
  // runs from -199.5 to 199.5 in whole steps, so it is never 0, where the division would fail.
  for (double i = 0.5 - kSide; i < kSide; ++i)
    phone.push_back(float(std::sin(2 * M_PI * 3800 / kWorkingRate * i) / (M_PI * i) *
                          std::pow(std::cos(M_PI * i / 2 / kSide), 2)));
  const Samples voice = heardIn(phone, speech());
  // Brings out high tones by a second difference. What hardly changes over 12 samples cancels:
  // three equal values give 1 - 2 + 1 = 0. Without this the loud vowels would hide a lost
  // consonant.
  const auto hissOf = [](const Samples& samples) {
    // Counted in samples, so it must be even to stay within a channel: 12 are 6 frames.
    constexpr size_t kLater = 12;
    Samples hiss(samples.size());
    for (size_t i = 2 * kLater; i < hiss.size(); ++i)
      hiss[i] = samples[i] - 2 * samples[i - kLater] + samples[i - 2 * kLater];
    return hiss;
  };
  for (const auto& [piece, db] : {std::pair("macroform-robot_dity", -20), {"macroform-cold_day", -10}}) {
    SCOPED_TRACE(piece);
    Samples mixed = voice;
    add(mixed, recordedMusic(piece, 40), db, 0, powerOf(voice));
    const Samples treated = minus(mixed, backgroundOf(mixed, {textOfSpeech(), {{0, framesOf(40)}}}));
    EXPECT_LE(lostSpeech(hissOf(treated), hissOf(voice)), 0.01);
  }
}

TEST(Listening, AVoiceIsHeardAlikeAtBothSides) {
  Samples left(speech().begin(), speech().begin() + kWindow * 2);
  // The voice is left on one side only, while the music is added to both.
  for (size_t i = 1; i < left.size(); i += 2) left[i] = 0;
  add(left, recordedMusic("macroform-robot_dity", secondsOf(kWindow)), -10);
  Samples right = left;
  for (size_t i = 0; i < right.size(); i += 2) std::swap(right[i], right[i + 1]);
  const KnownSound known = {textOfSpeech(), {{0, kWindow}}};
  // The mirrored sound is treated, and its layer mirrored back. It should equal the layer of the
  // unmirrored one, but for rounding, hence 60 dB instead of equality.
  Samples found = backgroundOf(right, known);
  for (size_t i = 0; i < found.size(); i += 2) std::swap(found[i], found[i + 1]);
  EXPECT_GE(purity(found, backgroundOf(left, known)), 60);
}

TEST(Listening, SomeNoiseStaysInAGapAndFadesInAPause) {
  constexpr int64_t kMoment = framesOf(0.02);
  // Every third gap between words becomes a pause.
  Samples voice;
  // Speech is copied from the middle of one chosen pause to the middle of the next, with a second
  // of silence after each part. The cuts thus fall where nobody speaks.
  int64_t from = 0;
  for (size_t i = 2; i < pauses().size(); i += 3) {
    const int64_t to = (pauses()[i].start + pauses()[i].end) / 2;
    voice.insert(voice.end(), speech().begin() + from * 2, speech().begin() + to * 2);
    voice.resize(voice.size() + size_t(framesOf(1)) * 2);
    from = to;
  }
  // Searched anew, since the added silence has moved everything behind it.
  const std::vector<Range> rests = pausesOf(voice);
  KnownSound known;
  for (size_t i = 1; i < rests.size(); ++i) known.text.push_back({rests[i - 1].end, rests[i].start});
  for (const auto& [what, hertz] : {std::pair{"rain", 6000.0f}, {"a fan", 1000.0f}}) {
    SCOPED_TRACE(what);
    Samples mixed = voice;
    add(mixed, rumble(secondsOf(voice.size() / 2), hertz, 1000), -8);
    const Samples treated = minus(mixed, backgroundOf(mixed, known));
    // By how many decibels the treatment lowers a range.
    const auto quieterIn = [&](Range range) {
      const size_t first = size_t(range.start) * 2, count = size_t(range.frames()) * 2;
      return float(decibels(powerOf({&mixed[first], count}) / powerOf({&treated[first], count})));
    };
    std::vector<float> gaps;
    for (const Range rest : rests) {
      // Rests below half a second are the untouched gaps between words, which are judged together
      // further down. Longer ones got the extra second.
      if (rest.frames() < framesOf(0.5)) {
        gaps.push_back(quieterIn(rest));
        continue;
      }
      // A negative widening cuts 0.2 s off both ends, where the noise is still fading. In between
      // it must be down by 30 dB.
      EXPECT_GE(quieterIn(rest.widened(-framesOf(0.2))), 30);
      // Compares each 20 ms with the 20 ms before, hence the start one moment into the rest. The
      // way down to 30 dB may not be taken in a single leap.
      for (int64_t at = rest.start + kMoment; at + kMoment < rest.end; at += kMoment)
        EXPECT_LE(std::abs(quieterIn({at, at + kMoment}) - quieterIn({at - kMoment, at})), 15) << "a jump";
    }
    // The median, so that one odd gap doesn't decide. The upper limit matters as much as the
    // lower: some noise should remain between words.
    const float inGaps = quantile(gaps, 0.5f);
    EXPECT_GE(inGaps, 13);
    EXPECT_LE(inGaps, 18);
  }
}

TEST(Listening, LoudNoiseIsAsSoftUnderAVoiceAsFaintNoise) {
  const Samples noise = rumble(40, 6000, 1000);
  for (const double db : {0, -8, -16}) {
    SCOPED_TRACE(db);
    Samples mixed = speech();
    add(mixed, noise, db);
    const Samples background = backgroundOf(mixed);
    // How much of the noise isn't found there, whatever of the voice is.
    double both = 0, alone = 0;
    // Projects the layer onto the noise. The voice hardly resembles the noise, so what of it is in
    // the layer nearly cancels in `both`, and both / alone is the factor with which the noise was
    // found.
    for (const Range word : textOfSpeech())
      for (int64_t i = word.start * 2; i < word.end * 2; ++i) {
        both += double(background[size_t(i)]) * noise[size_t(i)];
        alone += double(noise[size_t(i)]) * noise[size_t(i)];
      }
    // The factor with which add() mixed the noise in. Dividing by it gives the share of the noise
    // that was found.
    const double gain = std::sqrt(powerOf(speech()) / powerOf(noise)) * std::pow(10, db / 20);
    // The share that is left is an amplitude, hence twice the decibels: a tenth gives -20. The
    // noise should end at about -23 dB whatever its level was: at 0 dB it must drop by 23 dB, at
    // -16 dB only by 7.
    EXPECT_NEAR(db + 2 * decibels(1 - both / alone / gain), -23, 2);
  }
}

TEST(Listening, TheBreathWithWhichALaughBeginsStaysBesideAFan) {
  constexpr double kFirstWord = 4, kBreath = 0.1;
  // Shifts the speech so that the end of its first pause, where the first word starts, falls on 4
  // s.
  const double later = kFirstWord - secondsOf(uint64_t(pauses()[0].end));
  Samples mixed(size_t(framesOf(later)) * 2);
  add(mixed, speech(), 0, later);
  // A burst of noise as loud as the speech, from 3.8 to 3.9 s. The text doesn't mention it.
  add(mixed, whiteNoise(kBreath), 0, kFirstWord - 0.2);
  // Added last, as its length is taken from the mix, which has its full size by then.
  add(mixed, rumble(secondsOf(mixed.size() / 2), 1000, 1000), -12);
  const Samples treated = minus(mixed, backgroundOf(mixed, {textOfSpeech(later), {}}));
  const size_t at = size_t(framesOf(kFirstWord - 0.2)) * 2, count = size_t(framesOf(kBreath)) * 2;
  EXPECT_LE(decibels(powerOf({&mixed[at], count}) / powerOf({&treated[at], count})), 3);
}

TEST(Listening, MusicGoesInAPauseAndAWordThatTheTextLacksStays) {
  Samples mixed = speech();
  add(mixed, recordedMusic("macroform-robot_dity", 40), -10);
  std::vector<Range> text = textOfSpeech();
  // Removes every fifth word, going backwards so that the places still to come don't shift. Of 12
  // words those at index 9 and then 4 go.
  for (size_t i = text.size() / 5 * 5; i > 0; i -= 5) text.erase(text.begin() + ptrdiff_t(i) - 1);
  const Samples treated = minus(mixed, backgroundOf(mixed, {text, {{0, framesOf(40)}}}));
  EXPECT_GE(decibels(powerInPauses(mixed) / powerInPauses(treated)), 8);
  EXPECT_LE(lostSpeech(treated, speech()), 0.01);
}

TEST(Listening, ACryOverMusicStays) {
  constexpr double kCry = 2, kFirstWord = 4;
  // A word three times as high as the voice that speaks.
  const Samples said =
      decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/hello.g722"), 0, 2);
  Samples cry, voice;
  // Takes one frame of three, with both its samples, which triples the pitch and shortens the word
  // to a third.
  for (size_t i = 0; i + 1 < said.size(); i += 6) cry.insert(cry.end(), {said[i], said[i + 1]});
  add(voice, cry, 0, kCry);
  // Taken before the speech is added, so it marks the end of the cry.
  const auto end = ptrdiff_t(voice.size());
  add(voice, speech(), 0, kFirstWord);
  const auto within = [&](const Samples& samples) {
    return Samples(samples.begin() + framesOf(kCry) * 2, samples.begin() + end);
  };
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    Samples mixed = voice;
    add(mixed, recordedMusic(piece, 40), -5);
    // The text has the speech from second 4 on, but not the cry before it.
    const KnownSound known = {textOfSpeech(kFirstWord), {{0, framesOf(40)}}};
    // Compares the cry alone. Over the whole sound the words would outweigh it.
    EXPECT_LE(lostSpeech(within(minus(mixed, backgroundOf(mixed, known))), within(voice)), 0.2);
  }
}

TEST(Listening, ASoftVoiceStaysBesideAnOffset) {
  Samples voice = speech(), offset(voice.size(), 0.1f);
  // A hundredth of the amplitude is 40 dB less, so the constant 0.1 is far stronger than the
  // voice.
  for (float& sample : voice) sample *= 0.01f;
  Samples recorded = voice;
  for (float& sample : recorded) sample += 0.1f;
  // The offset is subtracted by hand after the layer, so that voice is compared with voice.
  EXPECT_GE(purity(minus(minus(recorded, backgroundOf(recorded)), offset), voice), 30);
}

/// Somebody types on a desk that knocks.
Samples typingOnADesk(double seconds) {
  // A tone of 250 Hz that decays within 0.1 s to about 0.4 %. heardIn() uses it as the answer of
  // the desk to each keystroke.
  std::vector<float> knock(size_t(framesOf(0.1)));
  for (size_t i = 0; i < knock.size(); ++i) {
    const double time = secondsOf(i);
    knock[i] = float(std::exp(-time / 0.018) * std::sin(2 * M_PI * 250 * time));
  }
  return heardIn(knock, typing(seconds));
}

TEST(Listening, WhatPlaysBeforeTheFirstWordGoes) {
  constexpr double kFirstWord = 2;
  // Two seconds of silence and ten of speech, as long as the backgrounds. The text goes on for
  // longer than this sound.
  Samples voice(size_t(framesOf(kFirstWord)) * 2);
  voice.insert(voice.end(), speech().begin(), speech().begin() + framesOf(10) * 2);
  for (const auto& [what, background] : {std::pair{"noise", whiteNoise(12)},
                                         {"music", recordedMusic("reno_project-system", 12)},
                                         {"typing", typing(12)},
                                         {"a desk", typingOnADesk(12)}}) {
    SCOPED_TRACE(what);
    Samples mixed = voice;
    add(mixed, background, -10);
    const Samples treated = minus(mixed, backgroundOf(mixed, {textOfSpeech(kFirstWord), {}}));
    // Looks at half seconds from 0 to 1.5 s, and leaves out the last half second before the speech
    // begins.
    for (const double second : {0.0, 0.5, 1.0}) {
      const size_t at = size_t(framesOf(second)) * 2, count = size_t(framesOf(0.5)) * 2;
      EXPECT_GE(decibels(powerOf({&mixed[at], count}) / powerOf({&treated[at], count})), 14) << second;
    }
  }
}

// Noise is measured in two ways: directly from the sound, and from the sound together with the
// background found in it. Both must come to the same answer.
TEST(Listening, ThereIsNoiseOrNoneHoweverItIsFound) {
  const struct {
    const char* name;
    Samples noise;
    double db;
    bool isHeard;
  } cases[] = {{"hiss that nobody hears", whiteNoise(15), -55, false},
               {"faint hiss", whiteNoise(15), -40, true},
               {"somebody types", typing(15), -25, true}};
  for (const auto& [name, noise, db, isHeard] : cases) {
    // Speech is cut to the length of the noise, so that no part of it is without.
    Samples mixed(speech().begin(), speech().begin() + ptrdiff_t(noise.size()));
    add(mixed, noise, db);
    Job job;
    EXPECT_EQ(measureNoise(HeldSound(mixed), job).isHeard(), isHeard) << name;
    NoiseMeter meter;
    meter.add(mixed, backgroundOf(mixed));
    EXPECT_EQ(meter.levels().isHeard(), isHeard) << name;
  }
}

TEST(Listening, NoSeamIsHeardBetweenTwoWindows) {
  constexpr int64_t kEarlier = framesOf(16);
  Samples mixed = speech();
  add(mixed, recordedMusic("macroform-cold_day", 40), -10);
  // The same sound without its start has its seam elsewhere.
  const Samples layer = backgroundOf(mixed),
                other = backgroundOf(Samples(mixed.begin() + kEarlier * 2, mixed.end()),
                                     {textOfSpeech(-secondsOf(kEarlier)), {}});
  // How the two layers differ at the same moment, in the left channel. At kWindow one has a seam
  // and the other is in the middle of a window, so a jump there comes from the seam.
  const auto at = [&](int64_t frame) {
    return layer[size_t(frame) * 2] - other[size_t(frame - kEarlier) * 2];
  };
  float before = 0, beside = 0;
  for (int64_t frame = kWindow - framesOf(0.5); frame < kWindow + framesOf(0.5); ++frame) {
    // The five frames around the seam are kept apart from the second around them. Their steepest
    // step may not exceed the steepest elsewhere, which is the measure for how much the difference
    // moves anyway.
    float& steepest = std::abs(frame - kWindow) < 3 ? beside : before;
    steepest = std::max(steepest, std::abs(at(frame) - at(frame - 1)));
  }
  EXPECT_LE(beside, before) << "it doesn't jump";
  const std::span<const float> around =
      std::span(layer).subspan(size_t(kWindow - framesOf(1)) * 2, 96000 * 2);
  // The mean square over two seconds. Besides having no jump, the layers must agree: their
  // difference lies over 10 dB below the layer itself.
  double difference = 0;
  for (int64_t frame = kWindow - framesOf(1); frame < kWindow + framesOf(1); ++frame)
    difference += std::pow(at(frame), 2) / double(framesOf(2));
  EXPECT_LT(decibels(difference / powerOf(around)), -10);
}

/// A room of noise that dies away by 60 dB in 0.6 s, as strong as the voice; only the first 50 ms of it when
/// `isEarly`.
Samples inRoom(bool isEarly) {
  // A fixed seed makes both variants start with the same echoes, so the early one is exactly the
  // beginning of the full one. ShortensARoomWithoutDelay relies on that.
  std::mt19937 random(3);
  Samples echo(speech().size());
  // Echoes begin after 2 ms and follow each other by 1 to 96 frames. The direct voice isn't part
  // of the result.
  for (int64_t tap = framesOf(0.002); tap < framesOf(isEarly ? 0.05 : 0.6);
       tap += 1 + int64_t(random() % 96)) {
    // An amplitude of 10^-3 is -60 dB, reached at 0.6 s; at 0.2 s it is 0.1. The random sign keeps
    // the echoes from adding up in step.
    const auto gain = float(std::pow(10, -3 * secondsOf(uint64_t(tap)) / 0.6)) * (random() % 2 ? 1 : -1);
    for (size_t i = size_t(tap) * 2; i < echo.size(); ++i) echo[i] += gain * speech()[i - size_t(tap) * 2];
  }
  return echo;
}

// The pieces found without any text to go by.
std::vector<Finding> musicIn(const Samples& samples) {
  const HeldSound sound(samples);
  Job job;
  return findMusic(sound, {0, sound.frames()}, {}, MusicModel(kMusicModel), job).music;
}

TEST(Listening, FindsMusicAloneAndUnderAVoice) {
  const MusicModel model(kMusicModel);
  Job job;
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    // The episode has music alone up to 8 s, then speech up to 48 s, with softer music under it
    // from 24 to 40 s.
    Samples episode(size_t(framesOf(8)) * 2);
    add(episode, speech(), 0, 8);
    add(episode, recordedMusic(piece, 8), 0);
    add(episode, recordedMusic(piece, 16), -10, 24);
    const HeldSound sound(episode);
    // Words start at 8.83 s, because the recording begins with a short silence.
    const Range text[] = {{framesOf(8.83), framesOf(48)}};
    const auto [music, alone] = findMusic(sound, {0, sound.frames()}, text, model, job);
    ASSERT_EQ(music.size(), 2u);
    const Range expected[] = {{0, framesOf(8)}, {framesOf(24), framesOf(40)}};
    for (int i = 0; i < 2; ++i) {
      EXPECT_NEAR(double(music[size_t(i)].range.start), double(expected[i].start), framesOf(1));
      EXPECT_NEAR(double(music[size_t(i)].range.end), double(expected[i].end), framesOf(1));
    }
    ASSERT_EQ(alone.size(), 1u);
    EXPECT_EQ(alone[0].range.start, 0);
    // The end may lie from 7.95 to 8.85 s: between the end of the music and the first word either
    // is right.
    EXPECT_NEAR(double(alone[0].range.end), framesOf(8.4), framesOf(0.45));
  }

  Samples noisy = speech(), roomy = speech();
  add(noisy, whiteNoise(40), -15);
  add(roomy, inRoom(false), 0);
  // Neither a clean voice nor one with noise or echo may pass for music.
  for (const Samples& samples : {speech(), noisy, roomy}) EXPECT_TRUE(musicIn(samples).empty());

  // Comes last, since the job can't be used for the checks above once it is cancelled.
  job.cancel();
  EXPECT_THROW(findMusic(HeldSound(speech()), {0, framesOf(40)}, {}, model, job), CancelledError);
}

TEST(Listening, SoftMusicThatPlaysOnIsOnePiece) {
  const MusicModel model(kMusicModel);
  const Range text[] = {{framesOf(0.83), framesOf(40)}};
  // With drums alone for a while, and an instrument that is hardly heard.
  for (const auto& [piece, from] : {std::pair{"macroform-cold_day", 42}, {"macroform-the_simplicity", 10}}) {
    SCOPED_TRACE(piece);
    Samples episode = speech();
    add(episode,
        decodeRecording(QStringLiteral("/usr/share/asterisk/moh/%1.g722").arg(QLatin1String(piece)), from,
                        40),
        -12);
    Job job;
    const auto music = findMusic(HeldSound(episode), {0, framesOf(40)}, text, model, job).music;
    // One piece from the first second to the last. If its soft passages were taken for breaks
    // there would be several.
    ASSERT_EQ(music.size(), 1u);
    EXPECT_LT(music[0].range.start, framesOf(1));
    EXPECT_GT(music[0].range.end, framesOf(39));
  }
}

/// Somebody speaks all the time, and every other ten seconds sound more like music than the others.
TEST(Listening, ScrapsOfMusicAreAPieceOnlyIfTheySpeakForOneTogether) {
  const MusicModel model(kMusicModel);
  // Half the steps have these odds and half have -1. With 3 that averages 1, which is too little
  // for a piece; with 6 it averages 2.5, and the parts between are bridged.
  for (const auto& [odds, pieces] : {std::pair{3.0f, 0u}, {6.0f, 1u}}) {
    HeardPart heard = {{0, framesOf(100)}, true, true, {}};
    for (int step = 0; step < 200; ++step) {
      // Twenty steps are ten seconds, so this changes sides every ten seconds and starts with the
      // half that is more like music.
      heard.steps.push_back({step / 20 % 2 == 0 ? odds : -1, 5, {}});
      heard.steps.back().levels.fill(-20);
    }
    EXPECT_EQ(judge(heard, {&heard.part, 1}, model.judgement).music.size(), pieces) << odds;
  }
}

/// Where a hall rings on in a pause it sounds like music.
TEST(Listening, ATalkInAHallIsNoMusic) {
  const MusicModel model(kMusicModel);
  const Range text[] = {{0, framesOf(20)}, {framesOf(23), framesOf(40)}};
  HeardPart heard = {{0, framesOf(40)}, true, true, {}};
  // In the pause from 20 to 23 s the steps look like music without a voice, and are 8 dB softer.
  // During the talk they lean to music too, but weakly.
  for (int64_t at = 0; at < heard.part.end; at += kMusicStep) {
    const bool isPause = at >= text[0].end && at < text[1].start;
    heard.steps.push_back({isPause ? 3.0f : 0.7f, isPause ? -1.0f : 2.0f, {}});
    heard.steps.back().levels.fill(isPause ? -28 : -20);
  }
  // A short piece may be found in the pause, but it must not spread into the talk.
  for (const Finding& music : judge(heard, text, model.judgement).music)
    EXPECT_LT(music.range.frames(), framesOf(3));
}

TEST(Listening, WhatOnlyRepeatsItsSoundIsNoMusic) {
  using std::numbers::pi;
  // Odd partials that weaken with their number, roughly a square wave: a rich sound, as music has,
  // but without change.
  const auto tone = [](double hertz, double time) {
    double sum = 0;
    for (const int partial : {1, 3, 5, 7}) sum += std::sin(2 * pi * partial * hertz * time) / partial;
    return sum;
  };
  const std::pair<const char*, std::function<double(double)>> sounds[] = {
      {"a phone",
       [&](double time) {
         // Rings for two seconds of three and swaps between two pitches every 50 ms.
         return std::fmod(time, 3) > 2 ? 0 : tone(std::fmod(time, 0.1) < 0.05 ? 853 : 960, time);
       }},
      {"a fridge", [&](double time) { return tone(50, time) + tone(100, time); }}};
  for (const auto& [what, sound] : sounds) {
    SCOPED_TRACE(what);
    Samples heard(size_t(framesOf(8)) * 2);
    // The halved index gives both channels the same value.
    for (size_t i = 0; i < heard.size(); ++i) heard[i] = float(sound(double(i / 2) / kWorkingRate));
    Samples episode = speech();
    // The sound follows the speech and has more speech after it, so it stands where a piece
    // between two parts would.
    add(episode, heard, 0, 40);
    add(episode, speech(), 0, 48);
    EXPECT_TRUE(musicIn(episode).empty());
  }
}

TEST(Listening, HearsAShortWordOverSoftMusic) {
  const MusicModel model(kMusicModel);
  // A word of 1.15 s is taken from the speech and put at 8 s, into a range of the same length.
  const Range said = {framesOf(24.28), framesOf(25.43)}, place = {framesOf(8), framesOf(9.15)};
  const Samples word(speech().begin() + said.start * 2, speech().begin() + said.end * 2);
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    Samples episode = recordedMusic(piece, 16);
    // Measured before the music is lowered, so that the word becomes as loud as the music is
    // around it.
    const double loudness = powerOf(episode);
    // A quarter of the amplitude is 12 dB less, as when music is turned down for a speaker.
    for (int64_t i = place.start * 2; i < place.end * 2; ++i) episode[size_t(i)] /= 4;
    add(episode, word, 0, 8, loudness);
    const Range text[] = {place};
    Job job;
    const auto alone = findMusic(HeldSound(episode), {0, framesOf(16)}, text, model, job).alone;
    // The word must split the music in two. A missed one would leave a single stretch.
    ASSERT_EQ(alone.size(), 2u);
    EXPECT_NEAR(double(alone[0].range.end), double(place.start), framesOf(0.2));
    EXPECT_NEAR(double(alone[1].range.start), double(place.end), framesOf(0.5));
  }
}

TEST(Listening, WordsThatTheTextLacksAreNoMusic) {
  const MusicModel model(kMusicModel);
  for (const char* piece : {"macroform-cold_day", "macroform-the_simplicity", "reno_project-system"}) {
    for (const double db : {-10, -5}) {
      SCOPED_TRACE(piece + std::to_string(db));
      Samples episode = speech();
      add(episode, recordedMusic(piece, 40), db);
      // The words between two neighbouring pauses. `number` must be at least 1 and below the
      // number of pauses.
      const auto phrase = [](size_t number) {
        return Range{pauses()[number - 1].end, pauses()[number].start};
      };
      for (size_t missed = 3; missed + 3 < pauses().size(); missed += 4) {
        const Range said = phrase(missed);
        // Two ranges that leave out one phrase with the pauses at both its sides. To the tool this
        // looks like a long gap in the talk, with music playing.
        const Range text[] = {{phrase(1).start, pauses()[missed - 1].start},
                              {pauses()[missed].end, framesOf(40)}};
        Job job;
        // Music alone may be found in the pauses, but may reach into the phrase by at most 0.1 s.
        for (const Finding& alone : findMusic(HeldSound(episode), {0, framesOf(40)}, text, model, job).alone)
          EXPECT_FALSE(alone.range.start < said.end - framesOf(0.1) &&
                       alone.range.end > said.start + framesOf(0.1))
              << secondsOf(uint64_t(said.start)) << " to " << secondsOf(uint64_t(said.end));
      }
    }
  }
}

TEST(Listening, ALaughOverMusicIsKeptAndADrumIsNot) {
  const MusicModel model(kMusicModel);
  // Second 30 is loud in both cases, with the same numbers. The cases differ in whether the same
  // happens again every three seconds.
  const Range talk = {0, framesOf(20)}, laugh = {framesOf(30), framesOf(31)};
  for (const bool isDrum : {false, true}) {
    HeardPart heard = {{0, framesOf(50)}, true, true, {}};
    for (int64_t at = 0; at < heard.part.end; at += kMusicStep) {
      const bool isTalk = at < talk.end;
      const bool isLoud =
          isTalk || (isDrum ? at / framesOf(1) % 3 == 0 : at >= laugh.start && at < laugh.end);
      // The steps sound like music throughout. After the talk a loud one is less surely without a
      // voice, at -2 instead of -6, but still rather without.
      heard.steps.push_back({6, isTalk ? 5.0f : isLoud ? -2.0f : -6.0f, {}});
      heard.steps.back().levels.fill(isLoud ? -20 : -30);
    }
    const auto alone = judge(heard, {&talk, 1}, model.judgement).alone;
    // Kept means that no stretch of music alone touches the laugh, so nothing would treat it as
    // mere music.
    const bool isKept = std::ranges::none_of(alone, [&](const Finding& music) {
      return music.range.start < laugh.end && music.range.end > laugh.start;
    });
    EXPECT_EQ(isKept, !isDrum);
    // Without this, an answer with no music alone at all would pass as having kept the laugh.
    EXPECT_FALSE(alone.empty());
  }
}

TEST(Listening, FindsBreathsInTheGapsOfSpeech) {
  const BreathModel model(kBreathModel);
  const auto gaps = pauses();
  ASSERT_GE(gaps.size(), 5u);
  // The pauses of the clean recording have no breaths, so what is found later is the one added.
  for (const Range gap : gaps)
    EXPECT_TRUE(findBreaths(breathCandidates(HeldSound(speech()), gap), model).empty());

  // Noise between 1 and 3.5 kHz, made of many tones.
  Samples breath(size_t(framesOf(0.3)) * 2);
  std::mt19937 random(5);
  // 400 tones at random pitches and phases sound like noise, but with sharp limits to the band.
  for (int tone = 0; tone < 400; ++tone) {
    const double step = 2 * std::numbers::pi * (1000 + double(random() % 2500)) / kWorkingRate;
    const double phase = double(random() % 1000);
    for (size_t i = 0; i < breath.size(); ++i) breath[i] += float(std::sin(phase + step * double(i / 2)));
  }
  const Range pause = gaps[gaps.size() / 2];
  const int64_t start = (pause.start + pause.end) / 2;
  // The pause as it is after the breath has been inserted, 0.3 s longer.
  const Range gap = {pause.start, pause.end + framesOf(0.3)};
  for (const double db : {-20, -30, -40}) {
    SCOPED_TRACE(db);
    Samples breathing = speech();
    // Makes room with silence in the middle of the pause. The words before and after stay whole,
    // and the breath touches neither.
    breathing.insert(breathing.begin() + start * 2, breath.size(), 0);
    add(breathing, breath, db, secondsOf(uint64_t(start)));
    const auto found = findBreaths(breathCandidates(HeldSound(breathing), gap), model);
    // A single finding: the breath may be neither missed nor split, down to 40 dB below the
    // speech.
    ASSERT_EQ(found.size(), 1u);
    EXPECT_GE(found[0].confidence, 0.5f);
    EXPECT_NEAR(double(found[0].range.start), double(start), framesOf(0.05));
    EXPECT_NEAR(double(found[0].range.end), double(start) + framesOf(0.3), framesOf(0.05));
  }
}

TEST(Listening, WhatMurmursInEveryPauseIsNoBreath) {
  const BreathModel model(kBreathModel);
  for (const auto& [what, db, behind] : {std::tuple{"people", -12, engine::listening::cafe({speech()}, 0)},
                                         {"wind", -10, rumble(40, 150, 3)}}) {
    SCOPED_TRACE(what);
    Samples mixed = speech();
    add(mixed, behind, db);
    // Gathered from all pauses before they are judged, since whether something murmurs in the
    // background shows only over several of them. Gap by gap this would be lost.
    std::vector<BreathCandidate> candidates;
    for (const Range gap : pauses())
      std::ranges::copy(breathCandidates(HeldSound(mixed), gap), back_inserter(candidates));
    // Findings are allowed as long as the model itself doubts them.
    for (const Finding& breath : findBreaths(candidates, model)) EXPECT_LT(breath.confidence, 0.5f);
  }
}

TEST(Listening, ShortensARoomWithoutDelay) {
  const TemporaryFolder folder;
  const std::filesystem::path path = folder.path("out.wav").toStdString();
  // Writes the treated sound to the file and reads it back. The length must stay the same,
  // otherwise a comparison sample by sample with the original would mean nothing.
  const auto reduced = [&](const Samples& samples, int level) {
    Job job;
    reduceReverb(HeldSound(samples), level, path, job);
    const RecordedSound result(std::make_shared<WavReader>(path));
    EXPECT_EQ(result.frames() * 2, int64_t(samples.size()));
    return result.read({0, result.frames()});
  };
  Samples roomy = speech(), wanted = speech();
  const Samples room = inRoom(false);
  add(roomy, room, 0);
  // add() scales what it gets to the given loudness. Lowering that by the ratio of the two powers
  // gives the early echoes the strength they have within `roomy`, so `wanted` is the same room
  // without its tail.
  add(wanted, inRoom(true), 0, 0, powerOf(speech()) * powerOf(inRoom(true)) / powerOf(room));

  double before = powerInPauses(roomy);
  // Each level has to leave less in the pauses than the one before, and the first less than the
  // untreated sound.
  for (int level = 1; level <= 4; ++level) {
    const Samples treated = reduced(roomy, level);
    if (level == 2) EXPECT_GE(purity(treated, wanted) - purity(roomy, wanted), 1.2);
    EXPECT_LT(powerInPauses(treated), before) << level;
    before = powerInPauses(treated);
  }
  // Even the strongest level must hardly touch a voice without a room.
  EXPECT_GE(purity(reduced(speech(), 4), speech()), 33);

  Job cancelled;
  cancelled.cancel();
  // The runs above left their result here. It has to go first, so that the empty folder at the end
  // proves that a cancelled run leaves nothing, not even a half-written file.
  std::filesystem::remove(path);
  EXPECT_THROW(reduceReverb(HeldSound(roomy), 2, path, cancelled), CancelledError);
  EXPECT_TRUE(std::filesystem::is_empty(path.parent_path()));
}

TEST(Listening, TakesThumpsOutAndNothingElse) {
  // Exactly 0, not just little: where there is no thump the sound must stay bit for bit.
  for (const float sample : layerOf(speech(), plosiveLayer)) ASSERT_EQ(sample, 0);

  Samples thumps(speech().size());
  // The peak of a sine whose power is 15 dB above that of the speech: 10^1.5 is 15 dB, and a
  // sine's peak is the root of twice its power.
  const double loudest = std::sqrt(2 * powerOf(speech()) * std::pow(10, 1.5));
  for (const double start : {3.0, 11.0, 19.0, 27.0, 35.0}) addThump(thumps, start, loudest);
  Samples thumping = speech();
  for (size_t i = 0; i < thumping.size(); ++i) thumping[i] += thumps[i];
  // Holds what remains of the thumps and also what was wrongly taken from the voice, so both kinds
  // of mistake count.
  const Samples left = minus(minus(thumping, layerOf(thumping, plosiveLayer)), speech());
  EXPECT_GE(decibels(powerOf(thumps) / powerOf(left)), 12);
}

TEST(Listening, SilenceAndScrapsGiveNoFindings) {
  Job job;
  // No sample at all, one frame, three frames, silence, and a constant. These are shorter than a
  // window or have no power, where a division by 0 could creep in.
  for (const Samples& samples : {Samples(), Samples(2, 1.0f), Samples(6, 0.5f),
                                 Samples(size_t(framesOf(3)) * 2), Samples(size_t(framesOf(1)) * 2, 1.0f)}) {
    const HeldSound sound(samples);
    EXPECT_TRUE(musicIn(samples).empty());
    EXPECT_TRUE(findBreaths(breathCandidates(sound, {0, sound.frames()}), BreathModel(kBreathModel)).empty());
    // The values don't matter here, but one that isn't finite would spoil what it is subtracted
    // from.
    for (const float sample : layerOf(samples, plosiveLayer)) ASSERT_TRUE(std::isfinite(sample));
    for (const float sample : backgroundOf(samples)) ASSERT_TRUE(std::isfinite(sample));
  }
  EXPECT_FALSE(measureNoise(HeldSound(Samples(size_t(framesOf(3)) * 2)), job).isHeard());
}

TEST(Listening, AModelThatDoesNotFitIsRefused) {
  const TemporaryFolder folder;
  const std::filesystem::path path = folder.path("model").toStdString();
  EXPECT_THROW(VoiceModel{path}, EngineError) << "missing";
  const std::string model = readFile(kVoiceModel);
  // Empty, with another start, cut off by two bytes, and with bytes left over. A size that is
  // wrong in either direction must be noticed.
  for (const std::string& content :
       {std::string(), "orvo-breath" + model, model.substr(0, model.size() - 2), model + "more"}) {
    replaceFile(path, content);
    EXPECT_THROW(VoiceModel{path}, EngineError) << content.size();
  }

  // Others are text.
  const std::string breaths = readFile(kBreathModel);
  // The start of the second line, and the first number in it, behind the name.
  const size_t name = breaths.find('\n') + 1, number = breaths.find(' ', name) + 1;
  // Changes a copy, so the cases don't build on each other.
  const auto with = [&](size_t at, size_t count, const char* text) {
    return std::string(breaths).replace(at, count, text);
  };
  replaceFile(path, breaths);
  // The unchanged copy must load, or the refusals below would prove nothing.
  EXPECT_NO_THROW(BreathModel{path});
  // In turn: another first line, an unknown name, something that isn't a finite number, one number
  // too many, and a letter in place of a digit.
  for (const std::string& content : {std::string(), with(0, 4, "evil"), with(name, 1, "_"),
                                     with(number, 1, "nan "), with(number, 0, "1 "), with(number, 1, "x")}) {
    replaceFile(path, content);
    EXPECT_THROW(BreathModel{path}, EngineError) << content.substr(0, 200);
  }
}

}  // namespace
}  // namespace engine::listening
