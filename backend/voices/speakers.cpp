#include "backend/voices/speakers.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>
#include <optional>
#include <utility>

#include "core/values/sentence_end.h"

namespace {

constexpr int kSize = VoicePrint::size, kHeard = VoicePrint::heardSize;
constexpr double kTurnFrames = 60, kLongestTurn = 200, kMostFrames = 30000;
constexpr size_t kMostVoices = 10, kMostTurns = 400, kMostSeeds = 24;
constexpr size_t kMostWays = 4, kWordsOfAllWays = 8000;  // More gain little, and cost time.
constexpr double kChance = 350;
// What the network hears of a voice, beside its cepstra: in the path, in a turn, and between two voices.
constexpr double kHeardCost = 9, kHeardInTurn = 1.4, kHeardApart = 0.006, kHeardChance = 60;
constexpr double kLeastWeight = 0.05;

/// When two voices are two people: they differ by more than `chance`, which is for a frame of each, and this.
struct Difference {
  double chance, beyond;
};

/// What is asked of voices, by what is known of them.
struct Measure {
  // Hardly anybody begins in mid-sentence. One who reads a list, say, has two voices there.
  double changeCost, changeCostInPause, changeCostBehindSentence;
  // Whoever plays somebody, shouts or whispers seems to be several: voices are parted easily, and joined
  // again once all are known.
  Difference seemsOther, isOther;
  double fewestFrames, enoughFrames;  ///< Of a voice in a short talk, and in any.
};
constexpr Measure kByCepstra{800, 200, 120, {250, 0.35}, {550, 0.2}, 500, 500},
    kByBoth{600, 150, 80, {150, 0.45}, {350, 0.6}, 400, 800};

const Measure& measureOf(const std::vector<VoicePrint>& voices) {
  return voices.front().weight > 0 ? kByBoth : kByCepstra;
}

constexpr int at(int row, int column) { return row * (row + 1) / 2 + column; }
using Triangle = std::array<double, at(kSize, 0)>;
using Vector = std::array<double, kSize>;
using Heard = std::array<double, kHeard>;

/// Of a print without frames, too.
Vector meanOf(const VoicePrint& print) {
  Vector mean;
  for (int i = 0; i < kSize; i++) mean[i] = print.sums[i] / std::max(print.frames, 1.0);
  return mean;
}

Heard heardOf(const VoicePrint& print) {
  Heard mean;
  for (int i = 0; i < kHeard; i++) mean[i] = print.heard[i] / std::max<double>(print.weight, kLeastWeight);
  return mean;
}

constexpr auto squareBetween = [](const auto& one, const auto& other) {
  return std::transform_reduce(one.begin(), one.end(), other.begin(), 0.0, std::plus(),
                               [](double a, double b) { return (a - b) * (a - b); });
};

/// The normal distribution of a print's frames.
class Gaussian {
 public:
  explicit Gaussian(const VoicePrint& print) : mean_(meanOf(print)), heard_(heardOf(print)) {
    const double frames = std::max(print.frames, 1.0);
    for (int i = 0; i < kSize; i++) {
      for (int j = 0; j <= i; j++)
        spread_[at(i, j)] = print.products[at(i, j)] / frames - mean_[i] * mean_[j];
      spread_[at(i, i)] += 0.002 + 2 / frames;  // Few frames, or a steady tone, have no full rank.
    }
    factor();
  }

  /// Bhattacharyya's.
  double distanceTo(const Gaussian& other) const {
    Gaussian middle = *this;
    for (size_t i = 0; i < spread_.size(); i++) middle.spread_[i] = (spread_[i] + other.spread_[i]) / 2;
    middle.factor();
    double squares = 0;
    for (const double value : middle.whitened(other.mean_)) squares += value * value;
    return squares / 8 + middle.logVolume_ - (logVolume_ + other.logVolume_) / 2;
  }

  /// For each print, the negative logarithm of the likelihood of its frames.
  std::vector<double> costs(const std::vector<VoicePrint>& prints) const {
    std::array<Vector, kSize> columns;
    for (int i = 0; i < kSize; i++) {
      Vector unit = mean_;
      unit[i] += 1;
      columns[i] = whitened(unit);
    }
    Triangle perProduct;
    Vector perSum{};
    double perFrame = logVolume_;
    for (int i = 0; i < kSize; i++)
      for (int j = 0; j < kSize; j++) {
        const double precision =
            std::inner_product(columns[i].begin(), columns[i].end(), columns[j].begin(), 0.0);
        if (j <= i) perProduct[at(i, j)] = j == i ? precision / 2 : precision;
        perSum[i] -= precision * mean_[j];
        perFrame += precision * mean_[i] * mean_[j] / 2;
      }
    const double square = std::inner_product(heard_.begin(), heard_.end(), heard_.begin(), 0.0);
    std::vector<double> result;
    for (const VoicePrint& print : prints)
      result.push_back(
          kHeardCost * (print.weight * square / 2 -
                        std::inner_product(heard_.begin(), heard_.end(), print.heard.begin(), 0.0)) +
          print.frames * perFrame +
          std::transform_reduce(perSum.begin(), perSum.end(), print.sums.begin(), 0.0) +
          std::transform_reduce(perProduct.begin(), perProduct.end(), print.products.begin(), 0.0));
    return result;
  }

  /// Where a point lies when the distribution is made round, with its middle at zero.
  Vector whitened(Vector point) const {
    for (int i = 0; i < kSize; i++) {
      point[i] -= mean_[i];
      for (int j = 0; j < i; j++) point[i] -= root_[at(i, j)] * point[j];
      point[i] /= root_[at(i, i)];
    }
    return point;
  }

 private:
  /// Cholesky's factor of the spread.
  void factor() {
    logVolume_ = 0;
    for (int i = 0; i < kSize; i++) {
      for (int j = 0; j <= i; j++) {
        double rest = spread_[at(i, j)];
        for (int k = 0; k < j; k++) rest -= root_[at(i, k)] * root_[at(j, k)];
        root_[at(i, j)] = j == i ? std::sqrt(std::max(rest, 1e-9)) : rest / root_[at(j, j)];
      }
      logVolume_ += std::log(root_[at(i, i)]);
    }
  }

  Vector mean_;
  Heard heard_;
  Triangle spread_, root_;
  double logVolume_ = 0;
};

qint64 pauseBefore(std::span<const SpokenWord> words, size_t index) {
  return words[index].start - words[index - 1].end;
}

/// What one voice says, cut in its pauses, and where it has none: others may answer at once. Of a long
/// recording, an even sample.
std::vector<VoicePrint> turnsOf(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints,
                                int voice) {
  std::vector<VoicePrint> all, sample;
  for (size_t i = 0; i < words.size(); i++) {
    if (words[i].speaker != voice) continue;
    if (all.empty() || words[i - 1].speaker != voice ||
        (pauseBefore(words, i) >= 150 && all.back().frames >= kTurnFrames) ||
        all.back().frames >= kLongestTurn)
      all.emplace_back();
    all.back() += prints[i];
  }
  const size_t count = std::min(all.size(), kMostTurns);
  for (size_t i = 0; i < count; i++) sample.push_back(all[i * all.size() / count]);
  return sample;
}

using Pair = std::array<VoicePrint, 2>;

/// Shares the turns out between two voices by their means, beginning with each two turns. The ways in which
/// that ends, the best one first.
std::vector<Pair> waysToPart(const std::vector<VoicePrint>& turns, size_t most) {
  VoicePrint within;  // How frames scatter around the middle of their turn.
  for (const VoicePrint& turn : turns) {
    within.frames += turn.frames;
    for (int i = 0; i < kSize; i++)
      for (int j = 0; j <= i; j++)
        within.products[at(i, j)] +=
            float(turn.products[at(i, j)] - turn.sums[i] * turn.sums[j] / std::max(turn.frames, 1.0));
  }
  const Gaussian scatter(within);
  using Middle = std::array<double, kSize + kHeard>;
  std::vector<Middle> middles;
  for (const VoicePrint& turn : turns) {
    const Vector cepstra = scatter.whitened(meanOf(turn));
    const Heard heard = heardOf(turn);
    const auto rest = std::ranges::copy(cepstra, middles.emplace_back().begin()).out;
    std::ranges::transform(heard, rest, [](double value) { return kHeardInTurn * value; });
  }

  // Which turns the second voice has, and how far all lie from their voices.
  std::map<std::vector<bool>, double> ends;
  const auto partFrom = [&](std::array<Middle, 2> voices) {
    std::vector<bool> isSecond(turns.size());
    for (int round = 0; round < 15; round++) {
      const std::vector<bool> before = isSecond;
      double far = 0;
      std::array<Middle, 2> sums{};
      std::array<double, 2> frames{};
      for (size_t i = 0; i < turns.size(); i++) {
        const double first = squareBetween(middles[i], voices[0]),
                     second = squareBetween(middles[i], voices[1]);
        isSecond[i] = second < first;
        far += turns[i].frames * std::min(first, second);
        frames[isSecond[i]] += turns[i].frames;
        for (size_t k = 0; k < middles[i].size(); k++)
          sums[isSecond[i]][k] += turns[i].frames * middles[i][k];
      }
      if (frames[0] == 0 || frames[1] == 0) return;
      if (isSecond == before) {
        if (isSecond[0]) isSecond.flip();
        ends.emplace(isSecond, far);
        return;
      }
      for (int voice = 0; voice < 2; voice++)
        for (size_t k = 0; k < sums[voice].size(); k++) voices[voice][k] = sums[voice][k] / frames[voice];
    }
  };
  const size_t seeds = std::min(turns.size(), kMostSeeds);
  for (size_t a = 0; a < seeds; a++)
    for (size_t b = 0; b < a; b++)
      partFrom({middles[a * turns.size() / seeds], middles[b * turns.size() / seeds]});

  std::vector<std::pair<double, std::vector<bool>>> order;
  for (const auto& [isSecond, far] : ends) order.emplace_back(far, isSecond);
  std::ranges::sort(order);
  order.resize(std::min(order.size(), most));
  std::vector<Pair> ways;
  for (const auto& [far, isSecond] : order) {
    Pair& way = ways.emplace_back();
    for (size_t i = 0; i < turns.size(); i++) way[isSecond[i]] += turns[i];
  }
  return ways;
}

/// Who says what.
struct Hearing {
  std::vector<VoicePrint> voices;  ///< In the order of their first words.
  std::vector<int> speakers;       ///< Of each word.
  double cost = std::numeric_limits<double>::infinity();
};

/// Gives the words to the voices along the cheapest path, where a change of speaker costs, least in a pause.
Hearing assign(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints,
               const std::vector<VoicePrint>& voices) {
  std::vector<std::vector<double>> total;
  for (const VoicePrint& voice : voices) total.push_back(Gaussian(voice).costs(prints));
  const auto cheapest = [&](size_t word) {
    return size_t(std::ranges::min_element(total, {}, [&](auto& row) { return row[word]; }) - total.begin());
  };
  const auto endsHere = [](const SpokenWord& word) { return endsSentence(word.text); };
  const bool hasSentences = std::ranges::any_of(words, endsHere);  // The older recogniser writes no signs.
  const Measure& measure = measureOf(voices);
  const auto changed = [&](size_t word) {
    const double cost = pauseBefore(words, word) < 80                ? measure.changeCost
                        : hasSentences && !endsHere(words[word - 1]) ? measure.changeCostInPause
                                                                     : measure.changeCostBehindSentence;
    return total[cheapest(word - 1)][word - 1] + cost;
  };
  for (size_t i = 1; i < words.size(); i++) {
    const double afterChange = changed(i);
    for (auto& row : total) row[i] += std::min(row[i - 1], afterChange);
  }
  Hearing hearing;
  hearing.speakers.resize(words.size());
  size_t voice = cheapest(words.size() - 1);
  hearing.cost = total[voice].back();
  for (size_t i = words.size() - 1;; i--) {
    hearing.speakers[i] = int(voice);
    if (i == 0) break;
    if (changed(i) < total[voice][i - 1]) voice = cheapest(i - 1);
  }
  std::vector<int> numbers(voices.size(), -1);
  for (size_t i = 0; i < words.size(); i++) {
    int& number = numbers[size_t(hearing.speakers[i])];
    if (number < 0) number = int(hearing.voices.size()), hearing.voices.emplace_back();
    hearing.speakers[i] = number;
    hearing.voices[size_t(number)] += prints[i];
  }
  return hearing;
}

/// Assigns the words to the voices again, as those turn out, while that makes the path cheaper.
Hearing settled(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints,
                std::vector<VoicePrint> voices) {
  Hearing heard;
  for (int round = 0; round < 6; round++) {
    Hearing next = assign(words, prints, voices);
    if (next.cost > heard.cost - 1) break;
    heard = std::move(next);
    voices = heard.voices;
  }
  return heard;
}

/// `chance` is how much two samples of one voice differ that have a frame each.
double distanceBeyondChance(const VoicePrint& one, const VoicePrint& other, double chance) {
  const double perFrame = 1 / std::max(one.frames, 1.0) + 1 / std::max(other.frames, 1.0);
  return Gaussian(one).distanceTo(Gaussian(other)) - chance * perFrame;
}

/// The same by all that is known of them.
double apart(const VoicePrint& one, const VoicePrint& other, double chance) {
  const double cepstra = distanceBeyondChance(one, other, chance);
  if (one.weight == 0 || other.weight == 0) return cepstra;
  const double perWeight =
      1 / std::max<double>(one.weight, kLeastWeight) + 1 / std::max<double>(other.weight, kLeastWeight);
  return cepstra + kHeardApart * (squareBetween(heardOf(one), heardOf(other)) - kHeardChance * perWeight);
}

/// Hours of one voice hold minutes that sound alike and unlike the rest: there the share counts.
double weightOfFrames(const std::vector<VoicePrint>& voices) {
  double frames = 0;
  for (const VoicePrint& voice : voices) frames += voice.frames;
  return kMostFrames / std::max(frames, kMostFrames);
}

/// The two voices that are likest to each other, if they may be one.
std::optional<std::pair<size_t, size_t>> sameOf(const std::vector<VoicePrint>& voices,
                                                const Difference& difference) {
  const double chance = difference.chance / weightOfFrames(voices);
  std::optional<std::pair<size_t, size_t>> same;
  double least = difference.beyond;
  for (size_t a = 0; a < voices.size(); a++)
    for (size_t b = 0; b < a; b++)
      if (const double distance = apart(voices[a], voices[b], chance); distance <= least)
        least = distance, same = {b, a};
  return same;
}

/// Whether each voice is long enough to judge, and seems to be another one.
bool areAllOthers(const std::vector<VoicePrint>& voices) {
  double all = 0;
  for (const VoicePrint& voice : voices) all += voice.frames;
  const Measure& measure = measureOf(voices);
  const double fewest =
      std::clamp(all / 5, measure.fewestFrames, measure.enoughFrames) / weightOfFrames(voices);
  return std::ranges::all_of(voices, [&](const VoicePrint& voice) { return voice.frames >= fewest; }) &&
         !sameOf(voices, measure.seemsOther);
}

/// A voice is parted as long as that makes two which differ from each other, and from the rest.
Hearing parted(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints) {
  const size_t ways = std::clamp<size_t>(kWordsOfAllWays / words.size(), 1, kMostWays);
  VoicePrint all;
  for (const VoicePrint& print : prints) all += print;
  Hearing heard = assign(words, prints, {all});
  for (Hearing best;; heard = std::exchange(best, {})) {
    for (size_t i = 0; i < words.size(); i++) words[i].speaker = heard.speakers[i];
    if (heard.voices.size() == kMostVoices) return heard;
    for (size_t voice = 0; voice < heard.voices.size(); voice++)
      for (const Pair& two : waysToPart(turnsOf(words, prints, int(voice)), ways)) {
        std::vector<VoicePrint> voices = heard.voices;
        voices[voice] = two[0];
        voices.push_back(two[1]);
        Hearing next = settled(words, prints, std::move(voices));
        if (next.cost < best.cost && next.voices.size() > heard.voices.size() && areAllOthers(next.voices))
          best = std::move(next);
      }
    if (best.voices.empty()) return heard;
  }
}

/// For each word, where the same sound was heard first, if it is a jingle or a spot that is played again.
/// Else the word itself.
std::vector<size_t> firstTimes(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints) {
  constexpr size_t run = 5;
  constexpr double kSameSound = 0.5;  // Who says the same again is beyond 2.
  std::vector<size_t> first(words.size());
  std::iota(first.begin(), first.end(), 0);
  std::map<QString, std::vector<size_t>> known;
  const auto meanFrom = [&](size_t start) {
    return meanOf(std::accumulate(prints.begin() + ptrdiff_t(start), prints.begin() + ptrdiff_t(start + run),
                                  VoicePrint(),
                                  [](VoicePrint sum, const VoicePrint& one) { return sum += one; }));
  };
  for (size_t i = 0; i + run <= words.size(); i++) {
    QString text;
    for (const SpokenWord& word : words.subspan(i, run)) text += word.text + u' ';
    std::vector<size_t>& places = known[text];
    const auto same = std::ranges::find_if(
        places, [&](size_t place) { return squareBetween(meanFrom(i), meanFrom(place)) < kSameSound; });
    if (same != places.end())
      for (size_t k = 0; k < run; k++) first[i + k] = first[*same + k];
    else
      places.push_back(i);
  }
  return first;
}

std::vector<VoicePrint> tellApart(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints) {
  Hearing heard = parted(words, prints);
  while (const auto same = sameOf(heard.voices, measureOf(heard.voices).isOther)) {
    std::vector<VoicePrint> voices = std::move(heard.voices);
    voices[same->first] += voices[same->second];
    voices.erase(voices.begin() + ptrdiff_t(same->second));
    heard = settled(words, prints, std::move(voices));
  }
  for (size_t i = 0; i < words.size(); i++) words[i].speaker = heard.speakers[i];
  return heard.voices;
}

}  // namespace

std::vector<VoicePrint> tellSpeakersApart(std::span<SpokenWord> words,
                                          const std::vector<VoicePrint>& prints) {
  if (words.empty()) return {};
  // What is heard again says nothing new of a voice, and would seem to be one of its own.
  const std::vector<size_t> first = firstTimes(words, prints);
  std::vector<SpokenWord> newWords;
  std::vector<VoicePrint> newPrints;
  for (size_t i = 0; i < words.size(); i++)
    if (first[i] == i) newWords.push_back(words[i]), newPrints.push_back(prints[i]);
  std::vector<VoicePrint> voices = tellApart(newWords, newPrints);
  for (size_t i = 0, next = 0; i < words.size(); i++)
    if (first[i] == i)
      words[i].speaker = newWords[next++].speaker;
    else
      words[i].speaker = words[first[i]].speaker, voices[size_t(words[i].speaker)] += prints[i];
  return voices;
}

double voiceDistance(const VoicePrint& one, const VoicePrint& other) {
  return distanceBeyondChance(one, other, kChance);
}
