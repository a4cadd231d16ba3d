#include "engine/listening/background.h"

#include <array>
#include <cmath>
#include <future>
#include <limits>
#include <numbers>

#include "engine/listening/measures.h"
#include "engine/listening/noise.h"
#include "engine/listening/plosives.h"
#include "engine/listening/reverb.h"
#include "engine/listening/spectrogram.h"

namespace engine::listening {

namespace {

using Mono = std::vector<float>;

// In samples of the network.
constexpr int kRatio = kWorkingRate / VoiceModel::kHertz, kHop = VoiceModel::kHop;
constexpr size_t kMargin = 4 * VoiceModel::kHertz;  ///< what it hears before it judges, and behind a window
constexpr size_t kGlide = VoiceModel::kHertz / 20;
constexpr size_t kReach = VoiceModel::kHertz / 4;
static_assert(kWindow % (kRatio * kHop) == 0 && kMargin % kHop == 0);

/// A low pass for what the network hears, from its middle to one side.
constexpr int kSide = 10 * kRatio;
const Mono& lowPass() {
  static const Mono taps = [] {
    Mono taps = {1};
    for (int i = 1; i <= kSide; ++i) {
      const double angle = std::numbers::pi * i / kRatio, place = double(i) / (kSide + 1);
      const double window =
          std::cyl_bessel_i(0, 10 * std::sqrt(1 - place * place)) / std::cyl_bessel_i(0, 10);
      taps.push_back(float(std::sin(angle) / angle * window));
    }
    return taps;
  }();
  return taps;
}

/// One channel as the network hears it. What lies near the ends isn't right.
Mono slower(const Samples& samples, int channel) {
  const Mono& taps = lowPass();
  const size_t frames = samples.size() / 2;
  Mono result(frames / kRatio);
  for (size_t i = kSide; i + kSide < frames; i += kRatio) {
    const float* const middle = &samples[2 * i + size_t(channel)];
    float sum = *middle;
    for (int tap = 1; tap <= kSide; ++tap) sum += taps[tap] * (middle[2 * tap] + middle[-2 * tap]);
    result[i / kRatio] = sum / kRatio;
  }
  return result;
}

/// The way back: what it heard at a frame.
float heardAt(const Mono& heard, size_t frame) {
  const Mono& taps = lowPass();
  const int next = kRatio - int(frame % kRatio);
  const float* const place = &heard[frame / kRatio];
  if (next == kRatio) return *place;
  float sum = 0;
  for (int i = 0; i < kSide / kRatio; ++i)
    sum += place[-i] * taps[kRatio - next + i * kRatio] + place[i + 1] * taps[next + i * kRatio];
  return sum;
}

/// What a number for each hop is at a sample: it glides from one to the next.
float at(const Mono& hops, size_t sample) {
  const float place = std::max(0.0f, float(sample) / kHop - 0.5f);
  const size_t before = std::min(size_t(place), hops.size() - 2);
  return std::lerp(hops[before], hops[before + 1], place - float(before));
}

/// For each hop, the mean of so many around it.
Mono meansOf(const Mono& hops, int count) {
  Mono means(hops.size());
  for (int i = 0; i < int(hops.size()); ++i) means[i] = mean(part(hops, i - count / 2, i + count / 2 + 1));
  return means;
}
/// ... the most that there is within so many on both sides.
Mono mostBeside(const Mono& hops, int reach) {
  Mono most(hops.size());
  for (int i = 0; i < int(hops.size()); ++i) most[i] = std::ranges::max(part(hops, i - reach, i + reach + 1));
  return most;
}
Mono powersOf(std::span<const float> sound, int count) {
  Mono powers(sound.size() / kHop + 2, kSilence);
  for (size_t i = 0; i < sound.size(); ++i) powers[i / kHop] += sound[i] * sound[i] / kHop;
  return meansOf(powers, count);
}

/// What makes a sound as loud as those that the network knows, whether somebody speaks softly or rests. It
/// changes only slowly.
Mono gainsFor(const Mono& sound) {
  constexpr int kAround = VoiceModel::kHertz / 2 / kHop;
  constexpr float kLoudness = 0.05f, kMost = 100;
  const Mono loudest = mostBeside(powersOf(sound, 13), kAround);
  Mono gains(loudest.size());
  for (int i = 0; i < int(gains.size()); ++i) {
    const float power = mean(part(loudest, i - kAround / 2, i + kAround / 2 + 1));
    gains[i] = std::min(kLoudness / std::sqrt(power), kMost);
  }
  return gains;
}

/// A stretch without its voices, from its margin on. The network judges by what it has heard before.
Mono withoutVoices(const Mono& sound, const VoiceModel& model, Mono& guesses) {
  const std::span all(sound);
  const size_t end = sound.size() - kMargin;
  Mono nextGuesses, voices = model.voicesIn(all.first(end + kReach), guesses);
  // The window that follows has heard only its own margin: go over into what it makes of that.
  const Mono next = model.voicesIn(all.subspan(end - kMargin, kMargin + kReach), nextGuesses);
  for (size_t i = kMargin - kGlide; i < next.size(); ++i) {
    float& voice = voices[end - kMargin + i];
    voice = std::lerp(voice, next[i], std::min(1.0f, float(i + kGlide - kMargin) / kGlide));
  }
  voices.resize(sound.size());
  guesses.resize(sound.size() / kHop);
  for (size_t i = 0; i < sound.size(); ++i) voices[i] = sound[i] - voices[i];
  return voices;
}

/// Known things, for each hop: 1 where there is one, and 0 elsewhere.
struct KnownHops {
  KnownHops(const KnownSound& known, Range range) : words(hopsOf(range)), music(hopsOf(range)) {
    for (const Range& spoken : known.text) mark(spoken.widened(framesOf(0.03)), range, words);
    for (const Range& piece : known.music) mark(piece, range, music);
  }

  Mono words, music;

 private:
  static constexpr int64_t kFrames = int64_t(kRatio) * kHop;

  static size_t hopsOf(Range range) { return size_t((range.frames() + kFrames - 1) / kFrames); }
  static void mark(Range found, Range range, Mono& hops) {
    const auto hopOf = [&](int64_t frame) {
      return hops.begin() + std::clamp<int64_t>((frame - range.start) / kFrames, 0, int64_t(hops.size()));
    };
    std::fill(hopOf(found.start), hopOf(found.end), 1.0f);
  }
};

/// For each hop, the chance that somebody speaks. No moment tells that by itself: a word and a pause last,
/// and they change where the text says so. Both guesses have a voice there about as surely as in the words of
/// the text: typing is more like one than a fan is, but less than they are. So is a laugh: over music, where
/// nobody minds typing, a voice is what stands out from all that is heard around it.
Mono chancesOfVoice(const Mono& sound, const Mono& guesses, const Mono& others, const KnownHops& known) {
  struct Weights {
    float guessed, lean, surest, word, noWord, change;  ///< for a hop
  };
  constexpr Weights kUsually = {0.05f, 0.2f, 0.3f, 0.25f, 0, 0.025f};
  constexpr Weights kInMusic = {0.043f, 0.17f, 0.18f, 0.15f, 0.03f, 0.015f};
  constexpr int kSyllable = VoiceModel::kHertz / 10 / kHop, kAround = kMargin / kHop;
  constexpr float kUsual = -8, kStandsOut = 0.125f, kChangeAtWord = 0.34f;
  const auto weightsAt = [&](int hop) -> const Weights& {
    return known.music[hop] > 0 ? kInMusic : kUsually;
  };
  const Mono& spoken = known.words;
  const Mono heard = powersOf(sound, kSyllable);
  const Mono shares = meansOf(guesses, kSyllable), otherShares = meansOf(others, kSyllable);
  const int count = int(shares.size());
  Mono odds(shares.size()), onward(shares.size()), words;
  for (int i = 0; i < count; ++i) {
    odds[i] = decibelsOf(shares[i] * otherShares[i]);
    const bool isHeard = shares[i] * otherShares[i] > 0;  // from both sides
    if (isHeard && spoken[i] > 0) words.push_back(odds[i]);
  }
  const float usual = words.empty() ? kUsual : quantile(words, 0.25f);
  for (int i = 0; i < count; ++i) {
    const Weights& weights = weightsAt(i);
    float voice = weights.guessed * odds[i] + weights.lean;
    if (known.music[i] > 0) {
      const float quiet = quantileOfCopy(part(heard, i - kAround, i + kAround), 0.1f);
      voice += kStandsOut * std::min(decibelsOf(heard[i] / quiet), 20.0f);
    } else {
      voice -= weights.guessed * usual;
    }
    odds[i] = weights.surest * std::tanh(voice / weights.surest);
    if (!words.empty()) odds[i] += spoken[i] > 0 ? weights.word : -weights.noWord;
  }
  // What one side of a moment says of it, after one more hop.
  const auto goOn = [&](float odds, int hop) {
    const float change = hop > 0 && spoken[hop] != spoken[hop - 1] ? kChangeAtWord : weightsAt(hop).change;
    const float chance = std::lerp(change, 1 - change, chanceOf(odds));
    return std::log(chance / (1 - chance));
  };
  for (int i = 0; i < count; ++i) onward[i] = odds[i] + (i > 0 ? goOn(onward[i - 1], i) : 0);
  float back = 0;
  for (int i = count; i-- > 0; back = goOn(back + odds[i], i)) onward[i] = chanceOf(onward[i] + back);
  return meansOf(onward, 5);
}

/// For each hop, the odds that two findings of the same background can't tell it from the voice around it: by
/// how much of what is said they have otherwise. The louder the background is the more they may.
Mono oddsOfDoubt(const Mono& sound, const Mono& background, const Mono& differences, const Mono& chances) {
  constexpr int kAround = kMargin / kHop;
  const Mono found = powersOf(background, 1);
  Mono said = powersOf(sound, 1), unsure = powersOf(differences, 1);
  for (size_t i = 0; i < chances.size(); ++i) {
    said[i] = (said[i] + found[i]) * chances[i];
    unsure[i] *= chances[i];
  }
  said = meansOf(said, kAround);
  unsure = meansOf(unsure, kAround);
  for (size_t i = 0; i < unsure.size(); ++i)
    unsure[i] = std::pow(70 * unsure[i] / (said[i] + kSilence), 3.0f);
  return unsure;
}

/// How unsure two findings of the same background are, from 0 to 1: how far they are apart, and how much of
/// what is said that would be. It counts where they agree best: in a sound that changes one of them needs a
/// while.
float doubtOf(const Mono& background, const Mono& differences, const Mono& unsure) {
  constexpr int kAround = kMargin / kHop;
  const Mono found = powersOf(background, 1), apart = powersOf(differences, 1);
  const int end = int(found.size()) - kAround;  // Within the margins only one of them has heard enough.
  float least = std::numeric_limits<float>::max();
  for (int last = std::min(2 * kAround, end); last <= end; last += kAround / 4) {
    const auto meanOf = [&](const Mono& powers) {
      return mean(part(powers, std::max(last - kAround, kAround), last));
    };
    const float between = meanOf(apart);
    least = std::min(
        least, std::pow(7 * between / (meanOf(found) + between / 4), 3.0f) + unsure[last - kAround / 2]);
  }
  return 1 - 1 / (1 + least);
}

/// What a few samples tell of the one that follows them.
using Foresight = std::array<float, 8>;
using Likeness = std::array<float, 9>;  ///< of a sound to itself, so many samples later
Foresight foresightOf(const Likeness& likeness) {
  Foresight weights = {};
  float unforeseen = likeness[0];
  for (size_t count = 0; count < weights.size(); ++count) {
    float next = likeness[count + 1];
    for (size_t i = 0; i < count; ++i) next -= weights[i] * likeness[count - i];
    next /= unforeseen;
    const Foresight before = weights;
    for (size_t i = 0; i < count; ++i) weights[i] -= next * before[count - 1 - i];
    weights[count] = next;
    unforeseen *= 1 - next * next;
  }
  return weights;
}
/// The power of what it doesn't foresee in a sound.
float unforeseen(const Foresight& weights, const Likeness& likeness) {
  const auto weight = [&](int i) { return i == 0 ? 1 : -weights[i - 1]; };
  float power = 0;
  for (int i = 0; i < int(likeness.size()); ++i)
    for (int k = 0; k < int(likeness.size()); ++k) power += weight(i) * weight(k) * likeness[std::abs(i - k)];
  return power;
}

/// Gives sounds another colour, and takes it back.
struct Colour {
  Foresight own, other;

  Mono given(const Mono& sound) const { return changed(sound, own, other); }
  Mono takenBack(const Mono& sound) const { return changed(sound, other, own); }

 private:
  static Mono changed(const Mono& sound, const Foresight& from, const Foresight& to) {
    Mono result = sound;
    for (size_t i = from.size(); i < sound.size(); ++i)
      for (size_t k = 0; k < from.size(); ++k)
        result[i] += to[k] * result[i - 1 - k] - from[k] * sound[i - 1 - k];
    return result;
  }
};

/// What makes the voices of a sound about as bright as those that the network knows. Many are anyway: the
/// farther they are from that, the more a room or a microphone has done to them.
Colour usualColourFor(const Mono& sound) {
  constexpr Likeness kUsual = {1.001f, 0.9f, 0.75f, 0.64f, 0.52f, 0.41f, 0.32f, 0.24f, 0.16f};
  constexpr float kFar = 0.7f;
  const Mono powers = powersOf(sound, 13);
  const float loud = quantileOfCopy(powers, 0.7f);
  Likeness likeness = {kSilence};
  for (size_t i = likeness.size(); i < sound.size(); ++i) {
    if (powers[i / kHop] <= loud) continue;
    const float weighed = sound[i] / powers[i / kHop];
    for (size_t k = 0; k < likeness.size(); ++k) likeness[k] += weighed * sound[i - k];
  }
  for (size_t k = likeness.size(); k-- > 0;) likeness[k] /= likeness[0];
  likeness[0] = kUsual[0];
  const Foresight own = foresightOf(likeness);
  const float far = std::log(unforeseen(foresightOf(kUsual), likeness) / unforeseen(own, likeness));
  const float share = 1 - 1 / (1 + std::pow(far / kFar, 3.0f));
  Likeness wanted;
  for (size_t k = 0; k < wanted.size(); ++k) wanted[k] = std::lerp(likeness[k], kUsual[k], share);
  return {own, foresightOf(wanted)};
}

/// 1 for each hop under words and in the short gaps between them. In a longer pause it fades away.
Mono besideWords(const Mono& speaks) {
  constexpr int kGap = VoiceModel::kHertz / 2 / kHop, kFade = VoiceModel::kHertz * 3 / 20 / kHop;
  const Mono around = mostBeside(speaks, kGap / 2);
  const int count = int(speaks.size());
  Mono beside(speaks.size());
  for (int i = 0; i < count; ++i)
    beside[i] = std::ranges::min(part(around, i - (kGap - kFade) / 2, i + (kGap - kFade) / 2 + 1));
  return meansOf(beside, kFade);
}

/// As far as the network hears it. `chances`: for each hop, that somebody speaks.
Mono lowBackground(const Mono& recorded, const KnownHops& known, const VoiceModel& model, Mono& chances) {
  const Colour colour = usualColourFor(recorded);
  const Mono heard = colour.given(recorded);
  const Mono gains = gainsFor(heard);
  Mono sound = heard, guesses, guessesBack;
  for (size_t i = 0; i < sound.size(); ++i) sound[i] *= at(gains, i);
  auto fromTheEnd = std::async(std::launch::async, [&] {
    Mono back = withoutVoices(Mono(sound.rbegin(), sound.rend()), model, guessesBack);
    std::ranges::reverse(back);
    std::ranges::reverse(guessesBack);
    return back;
  });
  Mono background = withoutVoices(sound, model, guesses), differences = fromTheEnd.get();

  // It knows a word by those before it, or, listening from the end, by those that follow. The less both agree
  // the less goes where somebody speaks. Where nobody does all goes, whatever they take for a voice. Over
  // music they never agree: there it counts little under a word of the text, but fully under what may be a
  // laugh or a word that the text lacks.
  constexpr float kCountsInMusic = 0.2f;
  for (size_t i = 0; i < sound.size(); ++i) {
    differences[i] -= background[i];
    background[i] += differences[i] / 2;
  }
  chances = chancesOfVoice(heard, guesses, guessesBack, known);
  const Mono unsure = oddsOfDoubt(sound, background, differences, chances);
  const float doubt = doubtOf(background, differences, unsure);
  for (size_t i = 0; i < sound.size(); ++i) {
    const float chance = at(chances, i);
    const float counts = std::lerp(1.0f, kCountsInMusic, at(known.music, i) * at(known.words, i));
    const float voice = heard[i] - background[i] / at(gains, i) * (1 - chance * doubt * counts);
    background[i] = heard[i] - voice * std::min(1.0f, 100 * chance);
  }
  return colour.takenBack(background);
}

/// For what the network doesn't hear: how much is background of the highest that it hears.
Mono highShares(const Mono& sound, const Mono& background) {
  const auto highOf = [](const Mono& sound) {
    Mono high(sound.size());
    for (size_t i = 4; i < sound.size(); ++i)
      high[i] = sound[i] - 4 * sound[i - 1] + 6 * sound[i - 2] - 4 * sound[i - 3] + sound[i - 4];
    return powersOf(high, 3);
  };
  Mono voices(sound.size());
  std::ranges::transform(sound, background, voices.begin(), std::minus());
  Mono shares = highOf(voices);
  const Mono all = highOf(sound);
  for (size_t i = 0; i < shares.size(); ++i) shares[i] = 1 - std::min(1.0f, 1.7f * shares[i] / all[i]);
  return shares;
}

/// What of the background stays for the sake of the words. The network took some of it from them, above all
/// consonants: where somebody speaks it is louder than noise gets in the pauses around, or stands out from
/// how loud music is. What is low there may be a drum. Of all else a little stays, in each band so much that
/// it lies far below the voice: the softer it was the more. `chances` of a voice, and `music`, begin with
/// `start`.
Samples partsOfWords(const Sound& background, const Sound& voices, Range range, const Mono& chances,
                     const Mono& music, int64_t start) {
  constexpr Spectrogram::Shape kShape = {2048, 512};
  constexpr int kAround = 4 * kWorkingRate / kShape.hop, kStride = kAround / 16;
  constexpr float kLowest = 200, kLowestInMusic = 1000, kHighest = 18000, kWidth = 1.25f;
  constexpr int kBeside = VoiceModel::kHertz / 5 / kHop;
  constexpr float kRests = 0.1f, kLoud = 0.9f, kMoreBeside = 6;
  constexpr float kStays = 0.0045f, kMostInGaps = 0.18f;
  constexpr float kMusicStays = 0.0055f, kMostMusicInGaps = 0.08f;
  constexpr size_t kFewest = 20;
  constexpr int kSlower = 4;  // For how loud the voice is.
  const Spectrogram heard(background, range.widened(kShape.size), kShape);
  const Spectrogram voice(voices, range.widened(kShape.size), {kShape.size, kShape.hop * kSlower});
  const std::vector<float> wholeVoice = voice.band(0, kHighest);
  const int steps = heard.steps();
  // A laugh may begin before it is known for a voice. There it must stand out more.
  const Mono chancesBeside = mostBeside(chances, kBeside), nearWords = besideWords(chances);
  Mono speaks(steps), beside(steps), near(steps), plays(steps), resting;
  for (int step = 0; step < steps; ++step) {
    const size_t place = size_t(heard.frameOf(step) - start) / kRatio;
    plays[step] = at(music, place);
    speaks[step] = at(chances, place);
    beside[step] = at(plays[step] > 0 ? chances : chancesBeside, place);
    near[step] = at(nearWords, place);
  }
  Grid shares(steps, heard.bins());
  for (float hertz = 0, next = kLowest; hertz < kHighest; hertz = next, next *= kWidth) {
    const int low = heard.binOf(hertz), high = heard.binOf(next);
    const std::vector<float> powers = heard.band(hertz, next), voicePowers = voice.band(hertz, next);
    const auto mostAround = [&](int step) {
      const int first = std::max(step - kAround, 0), last = std::min(step + kAround, steps);
      if (plays[step] > 0)
        return hertz < kLowestInMusic ? std::numeric_limits<float>::max()
                                      : quantileOfCopy(part(powers, first, last), 0.5f);
      if (hertz < kLowest) return std::numeric_limits<float>::max();
      resting.clear();
      for (int i = first; i < last; ++i)
        if (speaks[i] < kRests) resting.push_back(powers[i]);
      if (resting.size() < kFewest) return std::numeric_limits<float>::max();
      // What comes in bursts, such as keys, is louder still at another time. What is steady isn't.
      const float loud = quantile(resting, kLoud);
      return 0.8f * loud * std::sqrt(loud / (quantile(resting, 0.5f) + kSilence));
    };
    // Against the voice in this band, and in all: where that has little to say, a little noise does no harm.
    const auto loudnessAround = [&](int step) {
      const auto meanOf = [&](const std::vector<float>& powers, int slower) {
        return mean(part(powers, (step - kAround) / slower, (step + kAround) / slower)) + kSilence;
      };
      return meanOf(powers, 1) / std::sqrt(meanOf(voicePowers, kSlower) * meanOf(wholeVoice, kSlower) / 10);
    };
    float most = 0, loudness = 0;
    for (int step = 0; step < steps; ++step) {
      if (step % kStride == 0 || (plays[step] > 0) != (plays[step - 1] > 0)) {
        most = mostAround(step);
        loudness = loudnessAround(step);
      }
      const bool isMusic = plays[step] > 0;
      const float asked = most * (1 + kMoreBeside * (beside[step] - speaks[step]));
      const float standsOut = powers[step] > asked ? 1 - asked / powers[step] : 0;
      const float share = beside[step] * beside[step] * standsOut;
      const float allowed = isMusic ? kMusicStays : kStays;
      const float stays = std::sqrt(allowed / (loudness + allowed));
      const float staysInGaps =
          isMusic ? std::min(stays * stays, kMostMusicInGaps) : std::min(stays, kMostInGaps);
      std::ranges::fill(shares[step].subspan(size_t(low), size_t(high - low)),
                        std::max(isMusic ? share : share / (1 + loudness),
                                 near[step] * std::lerp(staysInGaps, stays, speaks[step])));
    }
  }
  return heard.render(shares, range);
}

/// Before its start and past its end a sound goes on as in a mirror: so the network has heard what plays
/// there when it begins to judge. The range must hold as much of the sound as it reaches out of it.
Samples readMirrored(const Sound& sound, Range range) {
  const int64_t frames = sound.frames(), turn = 2 * frames;
  Samples samples = sound.read(range);
  for (int64_t at = range.start; at < range.end; ++at) {
    if (at >= 0 && at < frames) continue;
    const int64_t way = (at % turn + turn) % turn, place = std::min(way, turn - 1 - way);
    std::copy_n(&samples[size_t(place - range.start) * 2], 2, &samples[size_t(at - range.start) * 2]);
  }
  return samples;
}

/// Left and right without what doesn't sway: it makes a soft sound look loud.
void takeOutOffset(Samples& samples) {
  double sums[2] = {};
  for (size_t i = 0; i < samples.size(); ++i) sums[i % 2] += samples[i];
  for (size_t i = 0; i < samples.size(); ++i) samples[i] -= float(2 * sums[i % 2] / double(samples.size()));
}

/// A room that echoes alike in all bands: music and noise only seem to, in some of them, or don't die away.
/// Of strength 0 where there is hardly an echo.
Room roomOf(const Sound& sound) {
  constexpr float kSeconds = 0.4f, kLongest = 1, kLeast = 0.05f, kMost = 0.6f;
  Job job;
  const Room room = measureRoom(sound, job);
  Mono strengths;
  for (const RoomBand& band : room)
    strengths.push_back(band.seconds > kLongest || band.strength > kMost ? 0 : band.strength);
  const float strength = quantile(strengths, 0.5f);
  return Room(room.size(), {kSeconds, strength < kLeast ? 0 : strength});
}

/// A network that has learnt to hear voices nearby takes their echo for noise, and in the end the voices,
/// too: it hears them without.
Samples withoutEcho(const Sound& sound, const Room& room) {
  const Range all = {0, sound.frames()};
  Samples dry = sound.read(all);
  if (room[0].strength == 0) return dry;
  const Samples echo = reverbLayer(sound, all, room, 4);
  for (size_t i = 0; i < echo.size(); ++i) dry[i] -= echo[i];
  return dry;
}

}  // namespace

Samples backgroundLayer(const Sound& sound, Range window, const KnownSound& known, const VoiceModel& model) {
  constexpr int64_t kAround = kMargin * kRatio, kBeside = kReach * kRatio - 2 * kHop * kRatio;
  const int64_t frames = (window.frames() + kRatio - 1) / kRatio * kRatio;
  Samples samples = readMirrored(sound, Range{window.start, window.start + frames}.widened(kAround));
  takeOutOffset(samples);
  // A thump of air is as loud as a voice, and comes with one. It is background all the same.
  const Samples thumps = plosiveLayer(sound, window);
  for (size_t i = 0; i < thumps.size(); ++i) samples[2 * kAround + i] -= thumps[i];
  const PartOfSound whole({0, int64_t(samples.size() / 2)}, samples);
  const Room room = roomOf(whole);
  const Samples dry = withoutEcho(whole, room);
  const Range heard = window.widened(kBeside);
  Samples voices = KeptMemory::takeUsed(size_t(heard.frames()) * 2);
  const KnownHops hops(known, window.widened(kAround));
  std::array<Mono, 2> chances;  // Left and right.
  const auto render = [&](int channel) {
    const Mono low = slower(dry, channel),
               background = lowBackground(low, hops, model, chances[size_t(channel)]);
    const Mono shares = highShares(low, background);
    for (size_t i = size_t(channel); i < voices.size(); i += 2) {
      const size_t frame = kAround - kBeside + i / 2;
      const float high = dry[2 * frame + size_t(channel)] - heardAt(low, frame);
      voices[i] = samples[2 * frame + size_t(channel)] - heardAt(background, frame) -
                  high * at(shares, frame / kRatio);
    }
  };
  bool isMono = true;
  for (size_t i = 0; i < samples.size(); i += 2) isMono &= samples[i] == samples[i + 1];
  if (isMono) {
    render(0);
    for (size_t i = 0; i < voices.size(); i += 2) voices[i + 1] = voices[i];
    chances[1] = chances[0];
  } else {
    auto right = std::async(std::launch::async, render, 1);
    render(0);
    right.get();
  }

  // It takes hum for a vowel, and leaves what is faint: what never changes is no voice either, nor is what
  // hardly stands out from all that it has found.
  constexpr int kWhile = 2 * kWorkingRate * 3 / 20 / kHop;
  const std::span all(&samples[2 * (kAround - kBeside)], voices.size());
  const Mono powers = powersOf(all, kWhile);
  Samples found = KeptMemory::takeUsed(voices.size());
  std::ranges::transform(all, voices, found.begin(), std::minus());
  KeptMemory::giveBack(std::move(samples));
  const PartOfSound rest(heard, found);
  Samples layer = steadyNoise(PartOfSound(heard, voices), heard, &rest);
  for (size_t i = 0; i < layer.size(); ++i) layer[i] += found[i];
  KeptMemory::giveBack(std::move(found));
  // Somebody may be heard at one side only, or be as soft as what is behind: then the text tells. Beside a
  // word music would be heard.
  constexpr int kEdge = VoiceModel::kHertz / 20 / kHop;
  Mono speaks(chances[0].size());
  for (int i = 0; i < int(speaks.size()); ++i) {
    const int edge = hops.music[i] > 0 ? kEdge : 0;
    speaks[i] =
        std::max({chances[0][i], chances[1][i], std::ranges::min(part(hops.words, i - edge, i + edge + 1))});
  }
  Samples words = partsOfWords(PartOfSound(heard, layer), PartOfSound(heard, voices), window, speaks,
                               hops.music, window.start - kAround);
  KeptMemory::giveBack(std::move(voices));
  for (size_t i = 0; i < words.size(); ++i) layer[2 * kBeside + i] -= words[i];
  KeptMemory::giveBack(std::move(words));

  // What is hardly there under a voice is taken out less: it may be the voice's own, above all its echo.
  const float faint = 0.0008f + room[0].strength / 5;
  Mono kept = powersOf(layer, kWhile);
  for (size_t i = 0; i < kept.size(); ++i) kept[i] /= kept[i] + faint * powers[i];
  Samples result = KeptMemory::takeUsed(size_t(window.frames()) * 2);
  for (size_t i = 0; i < result.size(); ++i)
    result[i] = layer[2 * kBeside + i] * at(kept, 2 * kBeside + i) + thumps[i];
  KeptMemory::giveBack(std::move(layer));
  return result;
}

}  // namespace engine::listening
