/*
 * Says new words in the voice of a recording by joining pieces of it. learnt finds the sounds in
 * the recording, and the constructor cuts each into two halves, the pieces, and gathers what is
 * usual for them. speak then goes through takesOf: mannerAt tells how the words should sound,
 * candidates prices pieces for each half, choiceOf finds the cheapest way through them, spoken
 * joins it, and HeardPlace judges the result. What the constructor filled stays unchanged after
 * it, so several threads can make takes, and pieces are passed around as pointers.
 */
#include "backend/speaking/own_voice.h"

#include <algorithm>
#include <cmath>
#include <future>
#include <limits>
#include <numeric>

#include "backend/speaking/full_sound.h"
#include "backend/speaking/heard_place.h"
#include "backend/speaking/joined_runs.h"
#include "backend/speaking/steady_hiss.h"
#include "backend/speaking/stock_voice.h"
#include "backend/speech/cepstra.h"
#include "backend/speech/moonshine.h"
#include "backend/speech/pronunciation.h"
#include "core/values/search_text.h"
#include "core/values/sentence_end.h"

namespace {

// Prices. That of a joint between two pieces that meet perfectly is 1.
constexpr float kOtherStress = 1;
constexpr float kNearContext = 8;    // For the wrong sound beside this half of a sound,
constexpr float kFarContext = 0.4f;  // and beside the other half.
constexpr float kWordEdge = 0.3f;
constexpr float kNotClear = 4;      // For a consonant that should be said clearly, or shouldn't,
constexpr float kOtherCare = 2.5f;  // and for other ones.
constexpr float kLengthOff = 0.6f;
constexpr float kFit = 1.2f;
constexpr float kPitchOff = 0.08f;      // a semitone
constexpr float kLevelOff = 0.05f;      // a decibel
constexpr float kNoiseOff = 0.06f;      // a decibel
constexpr float kSameNoise = 3;         // Decibels. What is louder than its place by more,
constexpr float kTooNoisy = 0.3f;       // has this price for each.
constexpr float kNotFinal = 0.5f;       // Where a sentence ends, or doesn't.
constexpr float kBetweenSounds = 0.7f;  // A joint there rather than in the middle of one.
constexpr float kSpectrumLeap = 1.2f;
constexpr float kVoicingLeap = 0.75f;
constexpr float kPitchLeap = 0.25f;
constexpr float kLevelLeap = 0.06f;
constexpr float kUsed = 0.7f;         // For a piece of an earlier choice,
constexpr float kMisheard = 0.5f;     // and for how badly it was heard there.
constexpr double kClear = -0.7;       // Half of the chance to be understood, as `HeardPlace` tells.
constexpr double kClearer = 0.7;      // The stock voice must have twice as much of it to say it.
constexpr int kStockTake = 4;         // Always foreign, and always clear.
constexpr size_t kHeardAtOnce = 9;    // Of the choices,
constexpr ptrdiff_t kEnoughGood = 2;  // until so many are good.
constexpr double kGood = 0.8;         // The price of a take: how unclear its text is,
constexpr double kUnclearSounds = 2;  // and its sounds,
constexpr double kRough = 0.03;       // and how badly each of its pieces fits.

// How much of what a piece has is changed to what it should have, and the most of it.
constexpr float kStretch = 0.7f;
constexpr float kLevelling = 0.6f;
constexpr float kShift = 0.9f;
constexpr float kMostStretch = 0.26f, kMostGain = 12, kMostShift = 4;
constexpr float kMostStress = 8;  // Decibels that the old words were louder than those around them.
constexpr float kMostOff = 0.5f;  // Decibels between a new word and those around it.
constexpr float kMostFall = 40;   // Decibels that a phrase's end dies away.

// In semitones: how much a word rises or falls, and that nobody says it twice in the same way.
constexpr float kMostRise = 8, kMelodies[] = {0, 1, -1};

constexpr size_t kFewestChoices = 7, kMostChoices = 12, kSoundsOfChoices = 300;
// The first round of takesOf makes at least this many takes, so mostTakes of them can be given out
// without a repeat.
static_assert(std::min(kFewestChoices, kHeardAtOnce) >= SpeechRequest::mostTakes);
constexpr size_t kThreads = 3;
constexpr size_t kMostCandidates = 300;
constexpr double kLearntAtOnce = 20'000, kSameSpeech = 2000, kBeside = 500;  // ms
constexpr qint64 kEnd = 10;                                                  // ms

/// What is said beyond a pause changes nothing.
bool endsPhrase(const QString& text) { return !text.isEmpty() && text.back().isPunct(); }

/// How loud all else is around a word, beside the voice: what is left in the moments in which a mouth is
/// closed.
float noiseAround(const AnalysedSpeech& speech, const QList<SpokenWord>& words, qsizetype word) {
  constexpr qsizetype kWords = 4;
  std::vector<float> levels(1);
  float loudest = 0;
  // From four words before to three after. Near the beginning the eight are counted from the first
  // word.
  for (const SpokenWord& near : words.mid(std::max<qsizetype>(0, word - kWords), 2 * kWords))
    for (double ms = double(near.start); ms < double(near.end); ms += kMsPerFrame)
      levels.push_back(speech.at(ms).level);
  const auto at = [&](size_t tenths) {
    const auto place = levels.begin() + ptrdiff_t(levels.size() * tenths / 10);
    std::ranges::nth_element(levels, place);
    return *place;
  };
  loudest = at(8);
  // The level that a tenth of the frames lie below, less the one that eight tenths do: 25 and 60
  // dB give -35.
  return at(1) - loudest;
}

/// Runs `work` for each number below `count`, on some threads.
template <class Work>
void forEach(size_t count, const Work& work, size_t threads = kThreads) {
  std::vector<std::future<void>> helpers;
  for (size_t first = 0; first < threads; first++)
    helpers.push_back(std::async(std::launch::async, [&, first] {
      // With 3 threads, the second one takes 1, 4, 7 and so on. Nothing is locked here, so work
      // must write only to what belongs to its own number.
      for (size_t i = first; i < count; i += threads) work(i);
    }));
  for (auto& helper : helpers) helper.get();
}

/// Of the `kEnd` milliseconds from one on, in decibels.
float levelFrom(SpeechView full, qint64 ms) {
  constexpr qint64 kCount = kEnd * kFullSamplesPerMs;
  float power = 1;
  // Beyond the sound's end there is silence: a shorter rest is still divided by the whole count.
  for (qint64 i = ms * kFullSamplesPerMs, end = std::min<qint64>(i + kCount, std::ssize(full)); i < end; i++)
    power += float(full[size_t(i)]) * float(full[size_t(i)]) / kCount;
  return 10 * std::log10(power);
}

SpeechSamples part(SpeechView sound, double from, double to) {
  const auto at = [&](double ms) {
    return sound.begin() + std::clamp<qint64>(qint64(ms * kSpeechSamplesPerMs), 0, std::ssize(sound));
  };
  return {at(from), at(to)};
}

}  // namespace

struct OwnVoice::Take {
  SpokenTake spoken;
  HeardPlace::Clarity clarity;
  double price = 0;
};

OwnVoice OwnVoice::learnt(SpeechSamples full, const QList<SpokenWord>& words,
                          const std::function<bool()>& goesOn) {
  const SpeechSamples sound = asSpeech(full);
  // With goesOn the analysis waits for get below and runs after the learning, so that goesOn isn't
  // called from two threads at once. If it says no by then, an empty sound is analysed instead.
  auto analysed = std::async(goesOn ? std::launch::deferred : std::launch::async,
                             [&] { return AnalysedSpeech(goesOn && !goesOn() ? SpeechSamples() : sound); });
  std::vector<qsizetype> firsts;  // Of each stretch.
  // A word that ends more than 20 s after its stretch's beginning starts the next one, so only a
  // single longer word can exceed that.
  for (qsizetype i = 0; i < words.size(); i++)
    if (firsts.empty() || double(words[i].end - words[firsts.back()].start) > kLearntAtOnce)
      firsts.push_back(i);
  std::vector<std::vector<SpokenSound>> found(firsts.size());
  const auto learn = [&](size_t i) {
    if (goesOn && !goesOn()) return;
    const qsizetype end = i + 1 < firsts.size() ? firsts[i + 1] : words.size();
    QList<SpokenWord> here = words.mid(firsts[i], end - firsts[i]);
    // Begins up to 200 ms early, rounded down to a whole frame, which keeps the stretch's frames
    // in step with those of the entire sound.
    const qint64 start = std::max<qint64>(0, here.first().start - 200) / kMsPerFrame * kMsPerFrame;
    const SpeechSamples stretch = part(sound, double(start), double(here.last().end + 200));
    // While the sounds are placed, times count from the stretch's beginning and words from its
    // first one. Both are turned back below.
    for (SpokenWord& word : here) word.start -= start, word.end -= start;
    found[i] = placedSounds(here, soundFits(stretch, Moonshine::installed()->statesOf(stretch)));
    for (SpokenSound& one : found[i])
      one.start += float(start), one.end += float(start), one.word += int(firsts[i]);
  };
  forEach(firsts.size(), learn, goesOn ? 1 : kThreads);
  std::vector<SpokenSound> sounds;
  for (const auto& some : found) sounds.insert(sounds.end(), some.begin(), some.end());
  return {std::move(full), analysed.get(), std::move(sounds), words};
}

OwnVoice::OwnVoice(SpeechSamples full, AnalysedSpeech speech, std::vector<SpokenSound> sounds,
                   const QList<SpokenWord>& words)
    : full_(std::move(full)),
      speech_(std::move(speech)),
      usual_(kSoundNames + 1),
      contexts_(kSoundNames + 1, std::vector<float>(kSoundNames + 1)) {
  // Dropped before anything else, so that neighbours are sought among the sounds that are left,
  // and the level below is taken from at least one frame.
  std::erase_if(sounds, [](const SpokenSound& sound) { return sound.end - sound.start < kMsPerFrame; });
  std::vector<std::array<float, AnalysedSpeech::kWidth>> means(kSoundNames + 1);
  std::vector<float> noises;
  for (qsizetype i = 0; i < words.size(); i++) noises.push_back(noiseAround(speech_, words, i));
  for (size_t i = 0; i < sounds.size(); i++) {
    const SpokenSound& said = sounds[i];
    constexpr float kLeastPause = 15;
    const auto follows = [&](size_t one, size_t next) {
      // Sounds less than 15 ms apart count as spoken without a pause. Beside a longer one, the
      // neighbour is kNoSound.
      return next < sounds.size() && std::abs(sounds[next].start - sounds[one].end) < kLeastPause;
    };
    const bool isAfter = i > 0 && follows(i - 1, i), isBefore = follows(i, i + 1);
    const float middle = (said.start + said.end) / 2;
    // First halves get even places in pieces_ and second halves odd ones. candidates steps through
    // them by two, and joinPrice tells from neighbouring addresses that two pieces were spoken in
    // a row, so this order must stay.
    Piece piece{.name = said.name,
                .before = isAfter ? sounds[i - 1].name : kNoSound,
                .next = isBefore ? sounds[i + 1].name : kNoSound,
                .isFirst = i == 0 || sounds[i - 1].word != said.word,
                .isLast = i + 1 == sounds.size() || sounds[i + 1].word != said.word,
                .isFinal = endsPhrase(words[said.word].text),
                .isFollowed = true,
                .care = careOf(sounds, i),
                .start = said.start,
                .end = middle,
                .fit = said.fit,
                .length = std::log(said.end - said.start),
                .pitch = speech_.pitchBetween(said.start, said.end),
                .level = -speech_.levelBetween(middle - kSameSpeech, middle + kSameSpeech),
                .noise = noises[size_t(said.word)]};
    float power = 0, frames = 0;
    for (float at = said.start; at < said.end; at += kMsPerFrame, frames++)
      power += std::pow(10.f, speech_.at(at).level / 10);
    // It already holds the level of the surroundings with a minus, so it becomes the difference:
    // 55 dB among 60 gives -5.
    piece.level += 10 * std::log10(power / frames);
    pieces_.push_back(piece);
    // Length, fit, level and pitch are those of the whole sound in both halves. Only the place and
    // isFollowed differ.
    piece.start = middle, piece.end = said.end, piece.isFollowed = isBefore;
    pieces_.push_back(piece);
    Usual& usual = usual_[size_t(said.name)];
    usual.length += piece.length, usual.level += piece.level, usual.count++;
    for (size_t d = 0; d < AnalysedSpeech::kWidth; d++)
      means[size_t(said.name)][d] += speech_.at(middle).cepstrum[d];
  }
  for (size_t i = 0; i < usual_.size(); i++) {
    // A sound that was never said has a count of 0 and stays at 0 instead of becoming 0 / 0.
    const float count = std::max(usual_[i].count, 1.f);
    usual_[i].length /= count, usual_[i].level /= count;
    for (float& mean : means[i]) mean /= count;
  }
  float finals = 0;
  for (const Piece& piece : pieces_)
    if (piece.isFinal) finalLength_ += piece.length - usual_[size_t(piece.name)].length, finals++;
  finalLength_ /= std::max(finals, 1.f);
  std::vector<float> pitches, rises;
  for (qsizetype i = 1; i < words.size(); i++) {
    if (!endsSentence(words[i].text)) continue;
    const auto start = double(words[i].start);
    const float before = speech_.pitchBetween(start - kBeside, start);
    const Melody melody = melodyOf(speech_.pitchesBetween(start, double(words[i].end)));
    // Only sentence ends with voice before them and enough pitches to tell a rise are counted. The
    // medians below keep one odd sentence from deciding.
    if (before > 0 && melody.rise) pitches.push_back(melody.pitch - before), rises.push_back(*melody.rise);
  }
  fall_ = {medianOf(pitches), medianOf(rises)};
  for (size_t i = 0; i < means.size(); i++)
    for (size_t j = 0; j < means.size(); j++) {
      const float squares =
          std::transform_reduce(means[i].begin(), means[i].end(), means[j].begin(), 0.f, std::plus(),
                                [](float one, float other) { return (one - other) * (one - other); });
      const bool isPause = i == kNoSound || j == kNoSound;
      // Names that halve to the same number differ only in stress, so they may stand for each
      // other. Otherwise means that are 2 apart cost 0.2 + 2 / 5 = 0.6, and from 4 on the price is
      // 1.
      contexts_[i][j] = i / 2 == j / 2 ? 0 : isPause ? 1 : std::min(1.f, 0.2f + std::sqrt(squares) / 5);
    }
}

float OwnVoice::joinPrice(const Piece& piece, const Piece& next) const {
  // Two pieces that followed each other in the recording need no joint, which favours long
  // stretches of it.
  if (&next == &piece + 1 && piece.isFollowed) return 0;
  float off = 0;
  for (const double near : {-10.0, 0.0, 10.0}) {
    const auto &one = speech_.at(piece.end + near).cepstrum, &other = speech_.at(next.start + near).cepstrum;
    float squares = 0;
    for (size_t d = 1; d < one.size(); d++) squares += (one[d] - other[d]) * (one[d] - other[d]);
    off += std::sqrt(squares / 12) / 3;
  }
  const auto &one = speech_.at(piece.end), &other = speech_.at(next.start);
  // The two halves of one sound share name and isLast, so a joint in its middle doesn't count as
  // between sounds.
  const bool isVoiced = one.pitch > 0 && other.pitch > 0,
             isBetween = piece.name != next.name || piece.isLast != next.isLast;
  // Pitch is compared only when both are voiced. A voiced end against an unvoiced one costs 0.75
  // instead, and two unvoiced ones nothing.
  return 1 + (isBetween ? kBetweenSounds : 0) + kSpectrumLeap * off +
         kLevelLeap * std::abs(one.level - other.level) +
         (isVoiced                   ? kPitchLeap * std::abs(one.pitch - other.pitch)
          : one.pitch != other.pitch ? kVoicingLeap
                                     : 0);
}

OwnVoice::Melody OwnVoice::melodyOf(std::span<const float> pitches) {
  const auto median = [](std::span<const float> some) { return medianOf({some.begin(), some.end()}); };
  constexpr size_t kFewest = 6;
  // Fewer than six give no rise, and none at all give a pitch of 0, which stands for unknown.
  if (pitches.size() < kFewest) return {median(pitches)};
  // Halves with medians of 80 and 76 give a pitch of 78 and a rise of -4.
  const float first = median(pitches.first(pitches.size() / 2)),
              second = median(pitches.subspan(pitches.size() / 2));
  return {(first + second) / 2, std::clamp(second - first, -kMostRise, kMostRise)};
}

OwnVoice::Manner OwnVoice::mannerAt(const SpeechRequest& request) const {
  const AnalysedSpeech around(samplesOf(request.sound));
  const QList<SpokenWord>& neighbours = request.neighbours;
  const auto place = double(request.place);
  const auto next =
      std::ranges::find_if(neighbours, [&](const SpokenWord& word) { return double(word.start) >= place; });
  Manner manner{.level = around.levelBetween(place - kSameSpeech, place + kSameSpeech),
                .noise = noiseAround(around, neighbours, next - neighbours.begin()),
                .isFinal = endsPhrase(request.text)};
  const float before = around.pitchBetween(place - kBeside, place),
              after = around.pitchBetween(place, place + kBeside);
  // A sentence's end moves from the pitch before it as this voice usually does. Elsewhere the
  // pitch is the mean of both sides, or that of the one side that has voice.
  if (endsSentence(request.text) && before > 0)
    manner.melody = {before + fall_.pitch, fall_.rise};
  else
    manner.melody.pitch = before > 0 && after > 0 ? (before + after) / 2 : std::max(before, after);
  // The new words are stressed as the old ones were.
  if (const auto [from, to] = std::pair<double, double>(request.oldWords); to > 0) {
    const SpeechSamples sound = samplesOf(request.old);
    manner.hiss = hissAround(sound, (from + to) / 2);
    if (manner.isFinal) manner.rest = levelFrom(sound, request.oldWords.second);
    const AnalysedSpeech old(asSpeech(sound));
    // The old words' melody replaces the guess made above. Where nothing in them was voiced, the
    // guess and the level of the surroundings stay.
    if (const Melody melody = melodyOf(old.pitchesBetween(from, to)); melody.pitch > 0) {
      manner.melody = melody;
      const float level = old.levelBetween(from, to), around = manner.level > 0 ? manner.level : level;
      // At most 8 dB from the surroundings: old words at 70 among 58 give 66.
      manner.level = std::clamp(level, around - kMostStress, around + kMostStress);
    }
  }
  QStringList texts;
  // Both begin at 1, so without neighbours the pace is log(1) = 0. Words that took 1150 ms instead
  // of a usual 1000 give 0.14, and 0.26, about 1.3 times as long, is the most.
  float said = 1, usual = 1;
  for (const SpokenWord& word : neighbours) texts += word.text, said += float(word.end - word.start);
  for (const SpokenSound& sound : soundsOf(texts)) usual += std::exp(usual_[size_t(sound.name)].length);
  manner.pace = std::clamp(std::log(said / usual), -kMostStretch, kMostStretch);
  return manner;
}

OwnVoice::Candidates OwnVoice::candidates(const std::vector<SpokenSound>& all, size_t first, size_t count,
                                          const Manner& manner, std::pair<double, double> replaced) const {
  Candidates columns(2 * count);
  for (size_t i = 0; i < columns.size(); i++) {
    const size_t at = first + i / 2;
    const SpokenSound& wanted = all[at];
    const int before = at > 0 ? all[at - 1].name : kNoSound,
              next = at + 1 < all.size() ? all[at + 1].name : kNoSound;
    const bool isFirst = at == 0 || all[at - 1].word != wanted.word,
               isLast = at + 1 == all.size() || all[at + 1].word != wanted.word,
               isFinal = manner.isFinal && wanted.word == all[first + count - 1].word;
    const Care care = careOf(all, at);
    // The expected pitch follows the rise across the columns: with 78 and -4, the first of four
    // has a share of 0.125 and expects 78 + 3 = 81.
    const float share = (float(i) + 0.5f) / float(columns.size()),
                pitch = manner.melody.pitch + manner.melody.rise.value_or(0) * (2 * share - 1);
    auto& column = columns[i];
    for (size_t j = i % 2; j < pieces_.size(); j += 2) {
      const Piece& piece = pieces_[j];
      // Nothing is taken from the replaced time, not even a piece that only reaches into it. The
      // other stress is allowed, at a price.
      if (piece.name / 2 != wanted.name / 2 || (piece.end > replaced.first && piece.start < replaced.second))
        continue;
      // For a first half the sound before it is the near one, for a second half the sound after
      // it.
      const float left = contexts_[size_t(piece.before)][size_t(before)],
                  right = contexts_[size_t(piece.next)][size_t(next)];
      const Usual& usual = usual_[size_t(piece.name)];
      column.push_back(
          {&piece,
           (piece.name != wanted.name ? kOtherStress : 0) + kNearContext * (i % 2 ? right : left) +
               kFarContext * (i % 2 ? left : right) +
               (piece.care == care                                 ? 0
                : piece.care == Care::Clear || care == Care::Clear ? kNotClear
                                                                   : kOtherCare) +
               kWordEdge * float((piece.isFirst != isFirst) + (piece.isLast != isLast)) +
               kLengthOff *
                   std::abs(piece.length - usual.length - manner.pace - (isFinal ? finalLength_ : 0)) +
               kLevelOff * std::abs(piece.level - usual.level) +
               kNoiseOff * std::abs(piece.noise - manner.noise) +
               kTooNoisy * std::max(0.f, piece.noise - manner.noise - kSameNoise) +
               (piece.isFinal != isFinal ? kNotFinal : 0) + kFit * std::min(-piece.fit, 5.f) +
               (piece.pitch > 0 && manner.melody.pitch > 0 ? kPitchOff * std::abs(piece.pitch - pitch) : 0)});
    }
    // A half without a single piece makes the words impossible to say, so all columns are dropped,
    // and the caller sees an empty result.
    if (column.empty()) return {};
    const size_t most = std::min(column.size(), kMostCandidates);
    // Only brings the cheapest 300 to the front: choiceOf sorts by sum later, and may compare 300
    // * 300 pairs for each column.
    std::ranges::nth_element(column, column.begin() + ptrdiff_t(most) - 1, {}, &Candidate::price);
    column.resize(most);
  }
  return columns;
}

// Goes from column to column, keeping for each candidate the cheapest way to it. It writes sum,
// earlier and price into the columns, so two calls mustn't use the same ones at once. None of them
// may be empty.
OwnVoice::Choice OwnVoice::choiceOf(Candidates& columns) const {
  for (size_t i = 0; i < columns.size(); i++) {
    for (Candidate& candidate : columns[i]) {
      float best = i == 0 ? 0 : std::numeric_limits<float>::max();
      for (size_t j = 0; i > 0 && j < columns[i - 1].size(); j++) {
        const Candidate& earlier = columns[i - 1][j];
        // The earlier column is sorted by sum, and a joint never costs less than 0, so nothing
        // further down can be cheaper.
        if (earlier.sum >= best) break;
        if (const float price = earlier.sum + joinPrice(*earlier.piece, *candidate.piece); price < best)
          best = price, candidate.earlier = j;
      }
      candidate.sum = best + candidate.price;
    }
    // Sorted once its sums are complete, and before the next column stores places in it as
    // earlier.
    std::ranges::sort(columns[i], {}, &Candidate::sum);
  }
  Choice choice{std::vector<const Piece*>(columns.size()), columns.back().front().sum};
  for (size_t i = columns.size(), at = 0; i-- > 0; at = columns[i][at].earlier) {
    choice.pieces[i] = columns[i][at].piece;
    // Dearer from now on, so that the next call with these columns tends to find other pieces.
    columns[i][at].price += kUsed;
  }
  return choice;
}

// `wanted` points to the first sound of the new words, and piece i belongs to wanted[i / 2]. The
// pieces become runs, joined makes a sound of them, and its level, hiss and ends are set
// afterwards.
SpokenTake OwnVoice::spoken(const Choice& choice, const SpokenSound* wanted, const Manner& manner,
                            const QStringList& text, int firstWord) const {
  SpokenTake take{{}, {}, kFullSamplesPerMs};
  for (const QString& piece : text) take.words.append({piece, 0, 0});
  std::vector<Run> runs;
  float now = 0;
  std::vector<float> levels;  // How much louder the sounds of each run should be.
  for (size_t i = 0; i < choice.pieces.size(); i++) {
    const Piece& piece = *choice.pieces[i];
    const Usual& usual = usual_[size_t(piece.name)];
    const float length = piece.end - piece.start;
    // A run goes on as long as the pieces followed each other in the recording. Anything else
    // starts a new one.
    if (i == 0 || choice.pieces[i - 1] + 1 != &piece || !choice.pieces[i - 1]->isFollowed) {
      runs.push_back({{{now, piece.start}}});
      levels.push_back(0);
    }
    const bool isFinal = manner.isFinal && wanted[i / 2].word == wanted[choice.pieces.size() / 2 - 1].word;
    const float wantedLength = usual.length + manner.pace + (isFinal ? finalLength_ : 0);
    // Lengths are logarithms, and 0.7 of the difference is made up: if 0.2 is missing, 60 ms
    // become 60 * exp(0.14), about 69. The limit of 0.26 allows about 0.77 to 1.3 times the
    // length.
    now +=
        length * std::exp(std::clamp((wantedLength - piece.length) * kStretch, -kMostStretch, kMostStretch));
    take.words[wanted[i / 2].word - firstWord].end = qint64(now);
    runs.back().times.emplace_back(now, piece.end);
    levels.back() += usual.level - piece.level;
  }
  std::vector<float> pitches;
  for (const Run& run : runs)
    std::ranges::copy(speech_.pitchesBetween(run.times.front().second, run.times.back().second),
                      std::back_inserter(pitches));
  const Melody own = melodyOf(pitches), &wantedMelody = manner.melody;
  const float off = wantedMelody.pitch - own.pitch,
              riseOff = own.rise && wantedMelody.rise ? *wantedMelody.rise - *own.rise : 0;
  for (size_t i = 0; i < runs.size(); i++) {
    const double from = runs[i].times.front().second;
    // If the pitch is 2 too low and the rise 4 too large, the beginning should go up by 0.9 * 6 =
    // 5.4, which is cut to 4, and the end goes down by 1.8.
    const auto shiftAt = [&](double ms) {
      return std::clamp(kShift * (off + riseOff * (2 * float(ms) / now - 1)), -kMostShift, kMostShift);
    };
    if (own.pitch > 0 && wantedMelody.pitch > 0)
      runs[i].shift = {shiftAt(runs[i].times.front().first), shiftAt(runs[i].times.back().first)};
    // Brings the surroundings of the run to the wanted level and adds 0.6 of what its pieces lack
    // on average. A run has one time more than it has pieces, hence the - 1.
    if (manner.level > 0)
      runs[i].gain = std::clamp(manner.level - speech_.levelBetween(from - kSameSpeech, from + kSameSpeech) +
                                    kLevelling * levels[i] / float(runs[i].times.size() - 1),
                                -kMostGain, kMostGain);
  }
  std::vector<float> sound = joined(speech_, full_, runs);
  constexpr float kLoudest = 32000, kFade = 4 * kFullSamplesPerMs, kDying = 50 * kFullSamplesPerMs;
  // The greatest gain with which the loudest sample stays within 32000.
  float most = kLoudest;
  for (const float sample : sound) most = std::min(most, kLoudest / std::max(std::abs(sample), 1.f));
  float gain = std::min(most, 1.f);
  const auto raised = [&] {
    SpeechSamples samples;
    for (const float sample : sound)
      samples.push_back(qint16(std::lround(std::clamp(sample * gain, -kLoudest, kLoudest))));
    return samples;
  };
  // Joined speech can differ from what the runs' gains aimed at, so it is measured again. Half a
  // decibel may stay: if 2 dB are missing, 1.5 are added, unless a peak forbids it.
  const float level = AnalysedSpeech(asSpeech(raised())).levelBetween(0, now);
  if (const float off = manner.level - level; manner.level > 0 && level > 0 && std::abs(off) > kMostOff)
    gain = std::min(most, gain * std::pow(10.f, (off - std::copysign(kMostOff, off)) / 20));
  // The gain is applied after the hiss, so it is taken off the hiss's level beforehand.
  if (manner.hiss) steadyHiss(sound, runs, full_, *manner.hiss - 20 * std::log10(gain));
  SpeechSamples samples = raised();
  float fall = 0;
  if (manner.rest)
    fall = std::clamp(*manner.rest - levelFrom(samples, std::max<qint64>(0, qint64(now) - kEnd)), -kMostFall,
                      0.f);
  for (size_t i = 0; i < samples.size(); i++) {
    const size_t left = samples.size() - 1 - i;
    // The fall is spread over the last 50 ms: 25 ms before the end, half of its decibels are
    // reached. Apart from that, 4 ms at either end fade to zero.
    const float dying = fall * std::max(0.f, 1 - float(left) / kDying),
                fade = std::min(1.f, float(std::min(i, left)) / kFade);
    samples[i] = qint16(std::lround(float(samples[i]) * fade * std::pow(10.f, dying / 20)));
  }
  take.sound = QByteArray(reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size()) * 2);
  // One word begins where the last one ends, and mere signs have no length.
  qint64 last = 0;
  for (SpokenWord& word : take.words) word.start = last, last = word.end = std::max(word.end, last);
  return take;
}

std::vector<OwnVoice::Take> OwnVoice::takesOf(const SpeechRequest& request, const HeardPlace& place,
                                              std::pair<double, double> replaced) const {
  const QStringList before = piecesOf(endsPhrase(request.before) ? QString() : request.before);
  const QStringList text = piecesOf(request.text),
                    after = piecesOf(endsPhrase(request.text) ? QString() : request.after);
  const Manner manner = mannerAt(request);
  struct Way {
    std::vector<SpokenSound> sounds;
    size_t first = 0, count = 0;
    Candidates candidates = {};
  };
  std::vector<Way> ways{{soundsOf(before + text + after)}};
  ways.push_back({shortened(before + text + after, ways[0].sounds)});
  for (Way& way : ways) {
    const auto firstOf = [&](qsizetype word) {
      // The binary search needs the sounds in the order of their words. Words without sounds give
      // a count of 0 and so no candidates.
      return size_t(std::ranges::lower_bound(way.sounds, int(word), {}, &SpokenSound::word) -
                    way.sounds.begin());
    };
    way.first = firstOf(before.size());
    way.count = firstOf(before.size() + text.size()) - way.first;
    if (way.count > 0) way.candidates = candidates(way.sounds, way.first, way.count, manner, replaced);
  }
  const auto said = [](const Way& way) { return std::span(way.sounds).subspan(way.first, way.count); };
  if (std::ranges::equal(said(ways[0]), said(ways[1]), {}, &SpokenSound::name, &SpokenSound::name))
    ways.pop_back();
  std::erase_if(ways, [](const Way& way) { return way.candidates.empty(); });
  if (ways.empty()) return {};
  // 20 sounds allow 12 takes, 30 allow 10 and 60 allow 7. The count can't be 0 here, as ways
  // without candidates are gone.
  const size_t most = std::clamp(kSoundsOfChoices / ways[0].count, kFewestChoices, kMostChoices);
  std::vector<Take> takes;
  const auto isGood = [](const Take& take) { return take.price < kGood; };
  // At most 9 takes at first, then up to 3 more if fewer than two were good.
  while (takes.size() < most && std::ranges::count_if(takes, isGood) < kEnoughGood) {
    const size_t done = takes.size();
    takes.resize(std::min(done + kHeardAtOnce, most));
    std::vector<Choice> choices(takes.size() - done);
    const auto wayOf = [&](size_t i) -> Way& { return ways[i % ways.size()]; };
    // One after the other, since each choice raises prices in columns that a later one reads. Only
    // the making and hearing of the takes is spread over threads.
    for (size_t i = 0; i < choices.size(); i++) choices[i] = choiceOf(wayOf(i).candidates);
    forEach(choices.size(), [&](size_t i) {
      Take& take = takes[done + i];
      Manner other = manner;
      // The melodies take turns: as wanted, a semitone up, a semitone down. An unknown pitch stays
      // 0.
      if (other.melody.pitch > 0) other.melody.pitch += kMelodies[i % std::size(kMelodies)];
      const Way& way = wayOf(i);
      take.spoken = spoken(choices[i], &way.sounds[way.first], other, text, int(before.size()));
      take.clarity = place.clarityOf(take.spoken);
      // A choice with a price of 60 for 20 sounds, and clarities of -0.3 and -0.15, comes to 0.09
      // + 0.3 + 0.3 = 0.69, which is good.
      take.price = kRough * double(choices[i].price) / double(way.count) - take.clarity.text -
                   kUnclearSounds * take.clarity.sounds;
    });
    // What was heard badly becomes dearer for the next round: a fit of -2 adds 1 to both halves of
    // the sound, and -5 or worse adds 2.5. Each chosen piece is still found, as choiceOf reorders
    // the columns but removes nothing.
    for (size_t i = 0; i < choices.size(); i++) {
      const std::vector<float>& heard = takes[done + i].clarity.eachSound;
      auto& [sounds, first, count, candidates] = wayOf(i);
      if (heard.size() != count) continue;
      for (size_t j = 0; j < candidates.size(); j++)
        std::ranges::find(candidates[j], choices[i].pieces[j], &Candidate::piece)->price +=
            float(kMisheard * std::min(-heard[j / 2], 5.f));
    }
  }
  std::ranges::sort(takes, {}, &Take::price);
  return takes;
}

SpeechAnswer OwnVoice::speak(const SpeechRequest& request, std::pair<double, double> replaced) const {
  const HeardPlace place(request);
  const auto stock = [&](int number) {
    SpeechRequest other = request;
    other.takes = {number};
    return ::speak(other).takes.first();
  };
  // It may be needed: then it is there as soon as the own ones are.
  auto foreign = std::async(std::launch::async, [&] {
    // Runs while the own takes are made. If nobody asks for the result, the future's destructor
    // still waits for it. It is declared after `place` and `stock`, so what it uses outlives it.
    SpokenTake take = stock(0);
    const double clarity = place.clarityOf(take).text;
    return std::pair(std::move(take), clarity);
  });
  const std::vector<Take> own = takesOf(request, place, replaced);
  double clearest = std::numeric_limits<double>::lowest();
  for (const Take& take : own) clearest = std::max(clearest, take.clarity.text);
  std::optional<SpokenTake> clearer;
  // If the own takes reach -0.9 at best, the stock voice needs -0.2. Without own takes it is used
  // in any case.
  if (clearest < kClear)
    if (auto [take, clarity] = foreign.get(); own.empty() || clarity >= clearest + kClearer)
      clearer = std::move(take);

  SpeechAnswer answer;
  for (const int number : request.takes) {
    // Number 4 is the stock voice's, so 0, 1, 2, 3 and 5 get the own takes 0 to 4. If a clearer
    // stock take is number 0, then 1 gets own take 0 and 5 gets own take 3. When there are too
    // few, they begin again.
    const size_t place = size_t(number) - (number > kStockTake) - clearer.has_value();
    if (number == kStockTake || own.empty())
      answer.takes.append(stock(number));
    else
      answer.takes.append(number == 0 && clearer ? *clearer : own[place % own.size()].spoken);
  }
  return answer;
}
