// Fits the numbers by which the engine hears music, and a voice in it. tools/fit_music fetches what this
// listens to.
#include <complex>
#include <iostream>
#include <numbers>
#include <random>
#include <sstream>

#include "engine/listening/measures.h"
#include "engine/listening/music.h"
#include "engine/listening/testing/held_sound.h"
#include "engine/media/parallel.h"

using namespace engine;
using namespace engine::listening;

namespace {

// Samples of the two channels alternate, so a step of kMusicStep frames spans twice as many
// floats. listenTo() cuts its tracks by this to line them up with the steps of musicSteps().
constexpr size_t kHidden = 8, kStepSamples = size_t(kMusicStep) * 2;
// Tracks and instruments are made this long, 64 s, which lets mixed() add them sample by sample.
constexpr int64_t kScene = framesOf(64);

// Draws numbers straight from the engine, whose sequence the C++ standard fixes, while that of the
// standard distributions may differ between libraries. Taken by value it is a copy: what the
// callee draws doesn't move the caller's on.
struct Random : std::mt19937 {
  using std::mt19937::mt19937;
  // Both ends can come out: a draw of 0 gives `low`, one of max() gives `high`.
  double between(double low, double high) { return low + (high - low) * double((*this)()) / double(max()); }
  // `count` must not be 0. The remainder favours low numbers a little, which doesn't matter for
  // counts far below 2^32.
  size_t below(size_t count) { return (*this)() % count; }
};

using Sounds = std::vector<RecordedSound>;

// Opens the entries of a folder in the order of their paths. A directory is listed in no
// particular order, and main() picks sounds by index from seeded draws, so without the sort the
// same folder could give other scenes.
Sounds soundsIn(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> paths;
  for (const auto& file : std::filesystem::directory_iterator(folder)) paths.push_back(file.path());
  std::ranges::sort(paths);
  Sounds sounds;
  for (const auto& path : paths) sounds.emplace_back(std::make_shared<WavReader>(path));
  return sounds;
}

// The mean square in decibels. The tiny start keeps the logarithm finite for silence, which comes
// out as a very low number. `samples` must not be empty, as their count divides.
float loudnessOf(std::span<const float> samples) {
  double sum = 1e-12;
  for (const float sample : samples) sum += double(sample) * sample;
  return decibelsOf(float(sum / double(samples.size())));
}

/// A lone instrument that is plucked, struck, bowed or blown: recorded pieces hardly ever have one.
HeldSound instrument(Random& random) {
  // The scale gives the semitones of the seven degrees within an octave.
  constexpr int kPartials = 8, kScale[] = {0, 2, 4, 5, 7, 9, 11};
  // Pitch and level are worked out once per 10 ms, and the loop over `time` below advances by the
  // same 10 ms. The two must change together.
  constexpr int64_t kBlock = framesOf(0.01);
  const bool rings = random.below(3) > 0;
  const double lowest = random.between(80, 500), beat = random.between(0.2, 0.7),
               dull = random.between(0.8, 3);
  const double fade = rings ? random.between(1, 8) : 0, attack = rings ? 0.003 : random.between(0.02, 0.3);
  // Three instruments in four have partials at whole multiples. For the fourth, `stretch` moves
  // them apart: with 0.4 the second lies at 2.4 times the note's pitch, as in a bell.
  const double vibrato = rings ? 0 : random.between(0, 0.006),
               stretch = random.below(4) ? 0 : random.between(0, 0.4);
  const int notes = random.below(2) ? 3 : 1;
  Samples samples(size_t(kScene) * 2);
  // Adds a note as eight decaying waves. Each is a complex number that is multiplied by `turn`
  // once per frame, which rotates it by the pitch and shrinks it by the decay, so no sine is
  // needed per sample.
  const auto play = [&](double hertz, double start, double seconds) {
    for (int k = 1; k <= kPartials; ++k) {
      std::complex<float> wave = std::polar(float(std::pow(k, -dull)), float(random.between(0, 6)));
      size_t i = size_t(framesOf(start)) * 2;
      // A note rings on for up to half a second after its end, but stops once its amplitude is
      // below about 0.0003. One that reaches past the scene is cut by the check of `i` further
      // down.
      for (double time = 0; time < seconds + 0.5 && std::norm(wave) > 1e-7f; time += 0.01) {
        const double partial = hertz * (k + stretch * (k - 1)) * (1 + vibrato * std::sin(33 * time));
        // While the note lasts, higher partials fade faster, by `fade * k` per second. After it
        // they share a rate of 30, which leaves e^-15 after half a second, so it ends without a
        // click.
        const std::complex<float> turn =
            std::polar(float(std::exp(-(time < seconds ? fade * k : 30) / kWorkingRate)),
                       float(2 * std::numbers::pi * partial / kWorkingRate));
        // The level climbs over the attack in steps of 10 ms: with an attack of 0.1 s it is 0.05,
        // 0.15, 0.25 and so on. With the 0.003 s of a plucked note it is 1 from the first block.
        const float level = float(std::min(1.0, (time + 0.005) / attack));
        for (int64_t frame = 0; frame < kBlock && i < samples.size(); ++frame, i += 2) {
          wave *= turn;
          samples[i] += level * wave.real();
          // Assigned, not added: the left sample already holds the sum of the notes so far, and
          // the right one repeats it.
          samples[i + 1] = samples[i];
        }
      }
    }
  };
  int degree = 7;
  for (double at = 0, seconds; at < secondsOf(uint64_t(kScene)); at += seconds) {
    seconds = beat * double(1 + random.below(3));
    // The melody wanders by up to two degrees at a time. The lower bound of 4 matters: a chord
    // reaches down to `degree - 4`, and below 0 the index into the scale would be negative.
    degree = std::clamp(degree + int(random.below(5)) - 2, 4, 14);
    // Stacks thirds downwards. From degree 7 a chord takes 7, 5 and 3, which are 12, 9 and 5
    // semitones above `lowest`; without chords it is 7 alone.
    for (int note = degree; note > degree - 2 * notes; note -= 2)
      play(lowest * std::exp2(note / 7 + kScale[note % 7] / 12.0), at, seconds);
  }
  return HeldSound(std::move(samples));
}

/// Somebody else, who speaks as much faster.
void changeVoice(Samples& speech, double speed) {
  // Reads the speech at another pace, which shifts pitch and tempo together and keeps the length.
  // The copy is needed because places are read that the loop has already overwritten. Past the end
  // it goes on from the start.
  const Samples source = speech;
  for (size_t i = 0; i < speech.size(); ++i) {
    const double frame = double(i / 2) * speed;
    // Stays in the channel of `i`, and the neighbour two samples on does too. For i = 5 and a
    // speed of 1.3 the frame is 2.6, so samples 5 and 7 are mixed with a weight of 0.6 for the
    // latter.
    const size_t at = size_t(frame) * 2 + i % 2;
    speech[i] = std::lerp(source[at % source.size()], source[(at + 2) % source.size()],
                          float(frame - std::floor(frame)));
  }
}

/// Stretches from anywhere in a sound, with silence between them.
Samples track(const Sound& sound, double longestStretch, double longestSilence, Random& random) {
  Samples samples(size_t(kScene) * 2);
  int64_t at = framesOf(random.between(0, longestSilence));
  while (at < kScene) {
    // At least 3 s unless the scene ends sooner, so the loop advances even when `longestSilence`
    // is 0.
    const int64_t frames = std::min(framesOf(random.between(3, longestStretch)), kScene - at);
    // For a sound shorter than the stretch the bound is 0, and the stretch starts at its
    // beginning.
    const int64_t from = int64_t(random.between(0, double(std::max<int64_t>(sound.frames() - frames, 0))));
    std::ranges::copy(sound.read({from, from + frames}), samples.begin() + at * 2);
    at += frames + framesOf(random.between(0, longestSilence));
  }
  return samples;
}

// An example to learn from: what is measured in the mix, and how loud voice and music are there
// before they are mixed.
struct Step {
  std::vector<float> features;
  float voice, music;  ///< each against its loudness
};
// In decibels against the average of the whole track. fit() takes a step above kThere as a yes and
// one below kNotThere as a no, and leaves out those between. kUnclear lies between on purpose, so
// a step marked with it is never learned from.
constexpr float kThere = -20, kUnclear = -30, kNotThere = -45;

/// What a microphone hears of both, in a room with some hiss.
HeldSound mixed(const Samples& speech, const Samples& music, Random& random) {
  const float loudness = loudnessOf(speech);
  // Puts the music between 4 dB above and 18 dB below the speech. The root turns a ratio of powers
  // into a factor for samples.
  const float gain = std::sqrt(powerOf(loudness - loudnessOf(music) - float(random.between(-4, 18))));
  // Evenly spread numbers from -1 to 1 have a mean square of 1/3. The 3 makes up for that, so the
  // hiss lies 25 to 60 dB below the speech.
  const float hiss = std::sqrt(3 * powerOf(loudness - float(random.between(25, 60))));
  Samples scene = speech;
  for (size_t i = 0; i < scene.size(); ++i) scene[i] += gain * music[i] + hiss * float(random.between(-1, 1));
  return HeldSound(std::move(scene));
}

/// Somebody speaks and music plays, each now and then.
std::vector<Step> listenTo(const Sound& speaker, const Sound& piece, Random random) {
  const KeptMemory memory;
  Samples speech = track(speaker, 16, 16, random);
  changeVoice(speech, random.between(0.75, 1.3));
  const bool isInCrowd = random.below(4) == 0;  // which is no music, but who could say whether one speaks?
  if (isInCrowd) {
    // The crowd is six more tracks of the same speaker at other speeds, each 5 to 35 dB softer
    // than the original and nearly without silence.
    const float level = std::sqrt(powerOf(-float(random.between(5, 35))));
    for (int i = 0; i < 6; ++i) {
      Samples other = track(speaker, 50, 1, random);
      changeVoice(other, random.between(0.75, 1.3));
      for (size_t k = 0; k < speech.size(); ++k) speech[k] += level * other[k];
    }
  }
  const Samples music = track(piece, random.between(4, 50), 12, random);
  // Taken from the unmixed tracks, silences included. The levels below are relative to these, so
  // the labels don't depend on how loud a recording is.
  const float loudness = loudnessOf(speech), musicLoudness = loudnessOf(music);
  std::vector<MusicStep> heard = musicSteps(mixed(speech, music, random), {0, kScene});
  std::vector<Step> steps;
  for (size_t i = 0; i < heard.size(); ++i) {
    const auto levelOf = [&](const Samples& samples) {
      return loudnessOf(std::span(samples).subspan(i * kStepSamples, kStepSamples));
    };
    // With a crowd the voice is left unclear, which keeps the step out of the fit for the voice.
    // Its music still counts.
    steps.push_back({std::move(heard[i].features), isInCrowd ? kUnclear : levelOf(speech) - loudness,
                     levelOf(music) - musicLoudness});
  }
  return steps;
}

/// Weights that learn from mistakes, each at its own pace (Adam). Those that forget more keep less of what
/// only these sounds have in common.
class Learner {
 public:
  // The weights start at random because hidden units with equal weights would get equal slopes and
  // never become different.
  Learner(size_t count, float spread, Random& random)
      : weights(count), slopes(count), means_(count), squares_(count) {
    for (float& weight : weights) weight = float(random.between(-1, 1)) * spread;
  }
  // Takes one step against the slopes that were added up, then clears them for the next round.
  // `round` must start at 1, since 0 would make both divisors 0. They undo the start of the
  // averages at 0: in round 1 the mean is 0.1 of the slope and `young` is 0.1, so the step has
  // about the size of `pace` whatever the slope.
  void learn(int round, float pace, float forgetting) {
    const float young = 1 - std::pow(0.9f, float(round)), old = 1 - std::pow(0.999f, float(round));
    for (size_t i = 0; i < weights.size(); ++i) {
      means_[i] += 0.1f * (slopes[i] - means_[i]);
      squares_[i] += 0.001f * (slopes[i] * slopes[i] - squares_[i]);
      weights[i] -=
          pace * (means_[i] / young / (std::sqrt(squares_[i] / old) + 1e-8f) + forgetting * weights[i]);
      slopes[i] = 0;
    }
  }

  std::vector<float> weights, slopes;

 private:
  // Running averages of the slopes and of their squares, over roughly the last 10 and 1,000
  // rounds.
  std::vector<float> means_, squares_;
};

/// The lines of an output in the model's file: rows of weights, each followed by a constant.
std::string fit(const std::string& name, const std::vector<Step>& scenes, float Step::* level,
                float forgetting) {
  // A fixed seed, so the same steps give the same numbers, and the fits for music and voice don't
  // influence each other.
  Random random(1);
  constexpr int kRounds = 6000, kSteps = 2048;
  std::vector<Step> steps;
  // At least one clear step has to remain, as the first one tells the number of features.
  std::ranges::copy_if(scenes, std::back_inserter(steps),
                       [&](const Step& step) { return step.*level > kThere || step.*level < kNotThere; });
  const size_t count = steps[0].features.size();
  std::vector<float> means(count), spreads(count);
  for (const Step& step : steps)
    for (size_t i = 0; i < count; ++i) means[i] += step.features[i] / float(steps.size());
  for (const Step& step : steps)
    for (size_t i = 0; i < count; ++i)
      spreads[i] += std::pow(step.features[i] - means[i], 2.0f) / float(steps.size());
  // The small addition avoids a division by 0 for a feature that is the same in all steps.
  for (float& spread : spreads) spread = std::sqrt(spread) + 1e-3f;

  const size_t row = count + 1;
  Learner hidden(kHidden * row, 0.2f, random), output(kHidden + 1, 0.5f, random);
  // The last entry of both stays 1, since the loops write only those before it. The constants are
  // thereby learned like any other weight.
  std::vector<float> inputs(row, 1), units(kHidden + 1, 1);
  for (int round = 1; round <= kRounds; ++round) {
    for (int i = 0; i < kSteps; ++i) {
      const Step& step = steps[random.below(steps.size())];
      for (size_t k = 0; k < count; ++k) inputs[k] = (step.features[k] - means[k]) / spreads[k];
      float odds = output.weights[kHidden];
      for (size_t h = 0; h < kHidden; ++h) {
        float sum = 0;
        for (size_t k = 0; k < row; ++k) sum += hidden.weights[h * row + k] * inputs[k];
        units[h] = std::tanh(sum);
        odds += output.weights[h] * units[h];
      }
      // How far the chance is from the truth, which is the slope of the logistic loss by the odds.
      // Dividing by kSteps makes the sum over a round an average.
      const float mistake = (chanceOf(odds) - float(step.*level > kThere)) / kSteps;
      for (size_t h = 0; h <= kHidden; ++h) output.slopes[h] += mistake * units[h];
      for (size_t h = 0; h < kHidden; ++h) {
        // Passes the mistake back through the output's weight and tanh, whose slope is 1 - units².
        // The weights must stay as they are until the whole round is added up.
        const float slope = mistake * output.weights[h] * (1 - units[h] * units[h]);
        for (size_t k = 0; k < row; ++k) hidden.slopes[h * row + k] += slope * inputs[k];
      }
    }
    // Full pace up to round 3,150, then evenly down to a twentieth of it in the last round, so
    // that the weights settle.
    const float pace = 0.003f * std::min(1.0f, 2.05f - 2 * float(round) / kRounds);
    hidden.learn(round, pace, forgetting);
    output.learn(round, pace, forgetting);
  }

  std::ostringstream lines;
  lines.precision(3);
  lines << std::fixed;
  for (size_t h = 0; h < kHidden; ++h) {
    lines << name << "_hidden";
    float constant = hidden.weights[h * row + count];
    for (size_t k = 0; k < count; ++k) {
      // The weights were learned for features with mean and spread removed, but the file's are for
      // raw ones. With a weight of 2, a mean of 10 and a spread of 4, the line gets 0.5, and its
      // constant drops by 5.
      const float weight = hidden.weights[h * row + k] / spreads[k];
      lines << ' ' << weight;
      constant -= weight * means[k];
    }
    lines << ' ' << constant << '\n';
  }
  lines << name;
  for (const float weight : output.weights) lines << ' ' << weight;
  lines << '\n';
  return lines.str();
}

/// A part of an episode: a piece of music plays once, with somebody speaking before, over or behind it.
struct Episode {
  // This kUnclear is a mark for a tick and hides the level of the same name inside the struct;
  // hearEpisode() uses both.
  enum Truth : uint8_t { kUnclear, kNoMusic, kUnderVoice, kAlone };

  // What the model made of the sound. Keeping it lets fitJudgement() try many judgements without
  // listening again.
  HeardPart heard;
  std::vector<Range> text;
  std::vector<Truth> truth;  ///< for each tick

  /// How many ticks are taken for something else. Each piece that is found costs a second: no music comes and
  /// goes all the time.
  int mistakes(const MusicModel::Judgement& judgement) const {
    const HeardMusic found = judge(heard, text, judgement);
    std::vector<Truth> answer(truth.size(), kNoMusic);
    // Ticks of music alone are filled in last, so they win where a stretch is in both lists.
    for (const auto& [stretches, state] : {std::pair(&found.music, kUnderVoice), {&found.alone, kAlone}})
      for (const Finding& stretch : *stretches)
        std::fill(answer.begin() + stretch.range.start / kTick, answer.begin() + stretch.range.end / kTick,
                  state);
    int count = 2 * MusicStep::kTicks * int(found.music.size() + found.alone.size());
    // Unclear ticks cost nothing, whatever the answer.
    for (size_t i = 0; i < truth.size(); ++i) count += truth[i] != kUnclear && truth[i] != answer[i];
    return count;
  }
  static constexpr int64_t kTick = kMusicStep / MusicStep::kTicks;
};

// Builds a scene whose truth is known, lets the model hear the mix, and derives truth and text
// from the separate tracks.
Episode hearEpisode(const Sound& speaker, const Sound& piece, const MusicModel& model, Random random) {
  Samples speech = track(speaker, 40, 12, random), music = track(piece, 64, 0, random);
  changeVoice(speech, random.between(0.75, 1.3));
  // Measured before the music is cut, so that the silence around a short piece doesn't lower what
  // its ticks are compared with.
  const float voiceLoudness = loudnessOf(speech), musicLoudness = loudnessOf(music);
  // The piece may begin up to 40 s before the scene and last beyond it. It can also be over before
  // the scene begins, which leaves an episode without music.
  const auto begin = framesOf(random.between(-40, 60)), end = begin + framesOf(random.between(5, 90));
  for (int64_t i = 0; i < kScene; ++i)
    if (i < begin || i >= end) music[size_t(i) * 2] = music[size_t(i) * 2 + 1] = 0;

  Job job;
  Episode episode = {hearPart(mixed(speech, music, random), {0, kScene}, model, job), {}, {}};
  constexpr int64_t kPause = framesOf(0.2), kNear = framesOf(0.7);
  for (int64_t at = 0; at + Episode::kTick <= kScene; at += Episode::kTick) {
    const auto levelOf = [&](const Samples& samples) {
      return loudnessOf(std::span(samples).subspan(size_t(at) * 2, size_t(Episode::kTick) * 2));
    };
    // Loud music counts as alone for now; the words are worked in below. A tick without it is
    // surely none if it is over 0.7 s away from the piece. Otherwise it may be a soft passage or
    // an edge, and stays unclear.
    episode.truth.push_back(levelOf(music) > musicLoudness + kThere  ? Episode::kAlone
                            : at < begin - kNear || at > end + kNear ? Episode::kNoMusic
                                                                     : Episode::kUnclear);
    if (levelOf(speech) < voiceLoudness + kUnclear) continue;
    // Ticks with speech that lie at most 0.2 s apart join into one range of text.
    if (episode.text.empty() || at > episode.text.back().end + kPause) episode.text.push_back({at, at});
    episode.text.back().end = at + Episode::kTick;
  }
  // Between two words it is both.
  for (size_t i = 0; i < episode.text.size(); ++i) {
    const auto [start, last] = episode.text[i];
    // Clamped because 0.7 s beside a word can lie outside the scene. The result may be the end of
    // the list, but not beyond it.
    const auto tick = [&](int64_t frame) {
      return episode.truth.begin() +
             std::clamp<int64_t>(frame / Episode::kTick, 0, int64_t(episode.truth.size()));
    };
    // The three calls change only ticks that still say kAlone. Places without music keep their
    // mark, and what an earlier word made kUnderVoice isn't undone by the margin of a later one.
    std::replace(tick(start - kNear), tick(start), Episode::kAlone, Episode::kUnclear);
    std::replace(tick(start), tick(last), Episode::kAlone, Episode::kUnderVoice);
    std::replace(tick(last), tick(last + kNear), Episode::kAlone, Episode::kUnclear);
  }
  // A text lacks a word now and then, and has one that was none.
  std::erase_if(episode.text, [&](const Range&) { return random.below(30) == 0; });
  // In about one episode of three. The truth is settled by now and stays, so the judgement is
  // fitted to cope with a false word.
  if (random.below(3) == 0) {
    const int64_t at = framesOf(random.between(1, 60));
    const auto place = std::ranges::lower_bound(episode.text, at, {}, &Range::start);
    // The new word must not overlap its neighbours, and goes in where the text stays sorted.
    const bool isFree = (place == episode.text.begin() || std::prev(place)->end <= at) &&
                        (place == episode.text.end() || place->start >= at + framesOf(0.3));
    if (isFree) episode.text.insert(place, {at, at + framesOf(0.3)});
  }
  return episode;
}

std::string linesOf(const MusicModel::Judgement& judgement) {
  std::ostringstream lines;
  lines.precision(3);
  for (const auto& [name, value] : MusicModel::Judgement::names())
    lines << name << ' ' << judgement.*value << '\n';
  return lines.str();
}

/// Turns each number of the old judgement as long as that avoids mistakes. One that hardly matters stays.
MusicModel::Judgement fitJudgement(const std::vector<Episode>& episodes, MusicModel::Judgement judgement) {
  // A change must save more than 1 % of the mistakes: from 1,000, 989 is enough and 990 isn't.
  constexpr double kWorthwhile = 0.99;
  const auto mistakesOf = [&](const MusicModel::Judgement& judgement) {
    // Atomic, as episodes are judged on several threads at once.
    std::atomic<int64_t> count = 0;
    inParallel(int(std::thread::hardware_concurrency()), episodes.size(),
               [&] { return [&](size_t i) { count += episodes[i].mistakes(judgement); }; });
    return double(count);
  };
  double fewest = mistakesOf(judgement);
  const auto tell = [&](const std::string& what) {
    std::cout << 100 * fewest * Episode::kTick / double(kScene) / double(episodes.size()) << " % mistaken "
              << what << std::endl;
  };
  tell("before");
  // Goes through the numbers again and again until a whole pass changes none, because a change to
  // one can make another worthwhile.
  for (bool isBetter = true; isBetter;) {
    isBetter = false;
    for (const auto& [name, value] : MusicModel::Judgement::names()) {
      // Nobody knows how often music plays, or a phone rings.
      if (value == &MusicModel::Judgement::lean || value == &MusicModel::Judgement::others) continue;
      // The factors are inverse to each other, so a number can go back to where it was. Neither
      // changes its sign, and a 0 stays 0.
      for (const float factor : {1.25f, 0.8f}) {
        for (;;) {
          MusicModel::Judgement next = judgement;
          next.*value *= factor;
          const double mistakes = mistakesOf(next);
          if (mistakes >= fewest * kWorthwhile) break;
          judgement = next, fewest = mistakes, isBetter = true;
          tell(name + ' ' + std::to_string(next.*value));
        }
      }
    }
  }
  return judgement;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3)
    return std::cerr << "fit_music FOLDER MODEL: the folder has sounds in speech and music\n", 2;
  const std::filesystem::path folder = arguments[1], path = arguments[2];
  const Sounds speakers = soundsIn(folder / "speech"), pieces = soundsIn(folder / "music");
  const auto inScenes = [&](auto listen) {
    // Made in full beforehand: the threads write to separate elements, and the list must not grow
    // meanwhile. Both folders need at least one sound.
    std::vector<decltype(listen(speakers[0], pieces[0], Random()))> heard(15 * pieces.size());
    inParallel(int(std::thread::hardware_concurrency()), heard.size(), [&] {
      return [&](size_t i) {
        // Seeded by the scene's number, so what is drawn doesn't depend on which thread gets it.
        Random random(uint32_t(i + 1));
        const Sound& speaker = speakers[random.below(speakers.size())];
        heard[i] = i % 3 ? listen(speaker, pieces[i % pieces.size()], random)
                         : listen(speaker, instrument(random), random);
      };
    });
    return heard;
  };
  // The file has to be a valid model already. Its judgement is read before the file is replaced,
  // as it is both kept for now and the start of the later fit.
  const MusicModel::Judgement before = MusicModel(path).judgement;
  std::string content = readFile(path);
  // Keeps the first line, and drops the rest, which is written anew.
  content.resize(content.find('\n') + 1);
  std::vector<Step> steps;
  for (auto& scene : inScenes(listenTo)) std::ranges::move(scene, std::back_inserter(steps));
  content += fit("music", steps, &Step::music, 0.5f) + fit("voice", steps, &Step::voice, 0.1f);
  // Written with the old judgement at first, so that the new weights can be loaded. The judgement
  // is fitted to what these weights hear, and must come after them.
  replaceFile(path, content + linesOf(before));

  const MusicModel model(path);
  const auto episodes = inScenes([&](const Sound& speaker, const Sound& piece, const Random& random) {
    return hearEpisode(speaker, piece, model, random);
  });
  replaceFile(path, content + linesOf(fitJudgement(episodes, before)));
}
