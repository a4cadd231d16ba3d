#include "backend/speech/speakers.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace {

constexpr int kSize = VoicePrint::size;
constexpr double kPieceFrames = 70, kGroupFrames = 1000, kFewestFrames = 500, kMostFrames = 30000;
constexpr size_t kMostPieces = 400, kFewestGroups = 3, kMostGroups = 10;
constexpr double kChangeCost = 800, kChangeCostInPause = 120;  // Hardly anybody begins in mid-sentence.
// In one room the means tell more than the spreads. Between two they also tell of the rooms.
constexpr double kMeansInOneRoom = 1.7, kChance = 400, kOtherVoice = 0.45;

constexpr int at(int row, int column) { return row * (row + 1) / 2 + column; }
using Triangle = std::array<double, at(kSize, 0)>;

/// The normal distribution of a print's frames.
class Gaussian {
 public:
  explicit Gaussian(const VoicePrint& print) {
    const double frames = std::max(print.frames, 1.0);
    for (int i = 0; i < kSize; i++) {
      mean_[i] = print.sums[i] / frames;
      for (int j = 0; j <= i; j++)
        spread_[at(i, j)] = print.products[at(i, j)] / frames - mean_[i] * mean_[j];
      spread_[at(i, i)] += 0.002 + 2 / frames;  // Few frames, or a steady tone, have no full rank.
    }
    factor();
  }

  double logVolume() const { return logVolume_; }

  /// Bhattacharyya's distance, with the means' part and that of the spreads apart.
  std::pair<double, double> distancesTo(const Gaussian& other) const {
    Gaussian middle = *this;
    for (size_t i = 0; i < spread_.size(); i++) middle.spread_[i] = (spread_[i] + other.spread_[i]) / 2;
    middle.factor();
    double squares = 0;
    for (const double value : middle.whitened(other.mean_)) squares += value * value;
    return {squares / 8, middle.logVolume_ - (logVolume_ + other.logVolume_) / 2};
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
    std::vector<double> result;
    for (const VoicePrint& print : prints)
      result.push_back(
          print.frames * perFrame +
          std::transform_reduce(perSum.begin(), perSum.end(), print.sums.begin(), 0.0) +
          std::transform_reduce(perProduct.begin(), perProduct.end(), print.products.begin(), 0.0));
    return result;
  }

 private:
  using Vector = std::array<double, kSize>;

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

  Vector whitened(Vector point) const {
    for (int i = 0; i < kSize; i++) {
      point[i] -= mean_[i];
      for (int j = 0; j < i; j++) point[i] -= root_[at(i, j)] * point[j];
      point[i] /= root_[at(i, i)];
    }
    return point;
  }

  Vector mean_;
  Triangle spread_, root_;
  double logVolume_ = 0;
};

qint64 pauseBefore(std::span<const SpokenWord> words, size_t index) {
  return words[index].start - words[index - 1].end;
}

/// Short runs of words, most of which have one speaker. Of a long recording, an even sample.
std::vector<VoicePrint> piecesOf(std::span<const SpokenWord> words, const std::vector<VoicePrint>& prints) {
  std::vector<VoicePrint> all(1), sample;
  for (size_t i = 0; i < words.size(); i++) {
    if (i > 0 && all.back().frames >= (pauseBefore(words, i) >= 200 ? kPieceFrames / 3 : kPieceFrames))
      all.emplace_back();
    all.back() += prints[i];
  }
  const size_t count = std::min(all.size(), kMostPieces);
  for (size_t i = 0; i < count; i++) sample.push_back(all[i * all.size() / count]);
  return sample;
}

/// Joins, again and again, the two groups that lose the least likelihood by it.
std::vector<VoicePrint> firstGroups(std::vector<VoicePrint> groups) {
  const auto cost = [](const VoicePrint& print) { return print.frames * Gaussian(print).logVolume(); };
  std::vector<double> costs;
  for (const VoicePrint& group : groups) costs.push_back(cost(group));
  std::vector<std::vector<double>> loss(groups.size(), std::vector<double>(groups.size()));
  const auto weigh = [&](size_t a, size_t b) {
    loss[a][b] = loss[b][a] = cost(VoicePrint(groups[a]) += groups[b]) - costs[a] - costs[b];
  };
  std::vector<size_t> left;
  for (size_t a = 0; a < groups.size(); left.push_back(a++))
    for (const size_t b : left) weigh(a, b);
  const double frames = std::transform_reduce(groups.begin(), groups.end(), 0.0, std::plus(),
                                              [](const VoicePrint& group) { return group.frames; });
  const size_t most = std::clamp(size_t(frames / kGroupFrames), kFewestGroups, kMostGroups);
  while (left.size() > most) {
    size_t kept = left[0], gone = left[1];
    for (const size_t a : left)
      for (const size_t b : left)
        if (a < b && loss[a][b] < loss[kept][gone]) kept = a, gone = b;
    costs[kept] = cost(groups[kept] += groups[gone]);
    std::erase(left, gone);
    for (const size_t other : left)
      if (other != kept) weigh(kept, other);
  }
  std::vector<VoicePrint> result;
  for (const size_t index : left) result.push_back(groups[index]);
  return result;
}

/// Gives the words to the voices along the cheapest path, where a change of speaker costs, least in a pause.
/// Returns the voices as they are then, in the order of their first words.
std::vector<VoicePrint> assign(std::span<SpokenWord> words, const std::vector<VoicePrint>& prints,
                               const std::vector<VoicePrint>& voices) {
  std::vector<std::vector<double>> total;
  for (const VoicePrint& voice : voices) total.push_back(Gaussian(voice).costs(prints));
  const auto cheapest = [&](size_t word) {
    return size_t(std::ranges::min_element(total, {}, [&](auto& row) { return row[word]; }) - total.begin());
  };
  const auto changed = [&](size_t word) {
    return total[cheapest(word - 1)][word - 1] +
           (pauseBefore(words, word) >= 80 ? kChangeCostInPause : kChangeCost);
  };
  for (size_t i = 1; i < words.size(); i++) {
    const double afterChange = changed(i);
    for (auto& row : total) row[i] += std::min(row[i - 1], afterChange);
  }
  for (size_t i = words.size() - 1, voice = cheapest(i);; i--) {
    words[i].speaker = int(voice);
    if (i == 0) break;
    if (changed(i) < total[voice][i - 1]) voice = cheapest(i - 1);
  }
  std::vector<VoicePrint> result;
  std::vector<int> numbers(voices.size(), -1);
  for (size_t i = 0; i < words.size(); i++) {
    int& number = numbers[size_t(words[i].speaker)];
    if (number < 0) number = int(result.size()), result.emplace_back();
    words[i].speaker = number;
    result[size_t(number)] += prints[i];
  }
  return result;
}

/// Two short samples of one voice differ by chance, and by what was said in them. A frame counts `weight`.
double distanceBeyondChance(const VoicePrint& one, const VoicePrint& other, double weight,
                            double weightOfMeans) {
  const double chance = (1 / std::max(one.frames, 1.0) + 1 / std::max(other.frames, 1.0)) / weight;
  const auto [means, spreads] = Gaussian(one).distancesTo(Gaussian(other));
  return weightOfMeans * means + spreads - kChance * chance;
}

/// Takes one voice away: one that is too short to judge, or one that is another's. False when all differ.
bool dropOne(std::vector<VoicePrint>& voices) {
  if (voices.size() < 2) return false;
  // Hours of one voice hold minutes that sound alike and unlike the rest: there the share counts.
  double frames = 0;
  for (const VoicePrint& voice : voices) frames += voice.frames;
  const double weight = kMostFrames / std::max(frames, kMostFrames);
  auto gone = std::ranges::min_element(voices, {}, &VoicePrint::frames), kept = voices.end();
  if (gone->frames * weight >= kFewestFrames) {
    double nearest = std::numeric_limits<double>::infinity();
    for (auto a = voices.begin(); a != voices.end(); ++a)
      for (auto b = voices.begin(); b != a; ++b)
        if (const double distance = distanceBeyondChance(*a, *b, weight, kMeansInOneRoom); distance < nearest)
          nearest = distance, gone = a, kept = b;
    if (nearest > kOtherVoice) return false;
    *kept += *gone;
  }
  voices.erase(gone);
  return true;
}

}  // namespace

std::vector<VoicePrint> tellSpeakersApart(std::span<SpokenWord> words,
                                          const std::vector<VoicePrint>& prints) {
  if (words.empty()) return {};
  std::vector<VoicePrint> voices = firstGroups(piecesOf(words, prints));
  do {
    for (int round = 0; round < 2; round++) voices = assign(words, prints, voices);
  } while (dropOne(voices));
  return voices;
}

double voiceDistance(const VoicePrint& one, const VoicePrint& other) {
  return distanceBeyondChance(one, other, 1, 1);
}
