#include "backend/assistant/language/classifier.h"

#include <QDataStream>
#include <QIODevice>
#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <random>

namespace {

constexpr int kHalf = 16;      ///< bits of a hint
constexpr float kLeak = 0.1F;  ///< What a cell passes on of what speaks against it

/// The same on every machine, so that all learn the same: processors differ in the last digit of `std::exp`.
float powerOfE(float exponent) {
  constexpr int kSquares = 10;
  double power = 1 + std::max(exponent, -80.0F) / double(1 << kSquares);
  for (int i = 0; i < kSquares; ++i) power *= power;
  return float(power);
}

/// As shares of 1
void makeShares(std::vector<float>& scores) {
  const float most = std::ranges::max(scores);
  float sum = 0;
  for (float& score : scores) sum += score = powerOfE(score - most);
  for (float& score : scores) score /= sum;
}

template <class Value>
void write(QDataStream& stream, const std::vector<Value>& values) {
  stream << quint32(values.size());
  stream.writeRawData(reinterpret_cast<const char*>(values.data()), int(values.size() * sizeof(Value)));
}
template <class Value>
void read(QDataStream& stream, std::vector<Value>& values) {
  quint32 size = 0;
  stream >> size;
  values.resize(size);
  stream.readRawData(reinterpret_cast<char*>(values.data()), int(values.size() * sizeof(Value)));
}

}  // namespace

uint32_t hintOf(QStringView text, uint32_t before) {
  uint32_t hash = 2166136261 ^ (before * 2654435761U);
  for (const QChar letter : text) hash = (hash ^ letter.unicode()) * 16777619;
  return hash ^ hash >> 15;
}

size_t Classifier::placeOf(uint32_t hint) const {
  const uint32_t half = hint >> kHalf;
  for (size_t place = first_[half]; place < first_[half + 1]; ++place)
    if (hints_[place] == hint) return place;
  return hints_.size();
}

std::vector<float> Classifier::operator()(const Hints& hints) const {
  std::vector<size_t> known;
  known.reserve(hints.size());
  for (const uint32_t hint : hints)
    if (const size_t place = placeOf(hint); place < hints_.size()) known.push_back(place);
  const size_t count = bias_.size();
  const float share = kStep / std::sqrt(float(std::max<size_t>(1, known.size())));
  std::vector<int> sums(count);
  for (const size_t hint : known)
    for (size_t i = 0; i < count; ++i) sums[i] += weights_[hint * count + i];
  std::vector<float> cells = bias_;
  for (size_t i = 0; i < count; ++i) {
    cells[i] += share * float(sums[i]);
    cells[i] = std::max(cells[i], kLeak * cells[i]);
  }
  const size_t types = types_.size() / (count + 1);
  std::vector<float> scores(types_.begin(), types_.begin() + qsizetype(types));
  for (size_t i = 0; i < count; ++i)
    for (size_t type = 0; type < types; ++type) scores[type] += cells[i] * types_[(i + 1) * types + type];
  makeShares(scores);
  return scores;
}

/// Learns in small steps, each from one example, of which a part is hidden: so it relies on no single word.
class Learning {
 public:
  Learning(const std::vector<Classifier::Example>& examples, size_t types, size_t cells)
      : types_(types), cells_(cells) {
    constexpr int kFewest = 3;
    std::map<uint32_t, int> counts;
    for (const Classifier::Example& example : examples)
      for (const uint32_t hint : example.hints) ++counts[hint];
    for (const auto& [hint, count] : counts)
      if (count >= kFewest) learned_.hints_.push_back(hint);
    for (const Classifier::Example& example : examples) {
      std::vector<size_t>& known = known_.emplace_back();
      for (const uint32_t hint : example.hints)
        if (const auto place = std::ranges::lower_bound(learned_.hints_, hint);
            place != learned_.hints_.end() && *place == hint)
          known.push_back(size_t(place - learned_.hints_.begin()));
    }
    weights_.begin(learned_.hints_.size() * cells_, 0.1F, random_);
    bias_.begin(cells_, 0, random_);
    output_.begin(types * (cells_ + 1), 0.15F, random_);
  }

  Classifier from(const std::vector<Classifier::Example>& examples) {
    constexpr int kRounds = 9;
    std::vector<size_t> order(examples.size());
    std::iota(order.begin(), order.end(), 0);
    for (int round = 0; round < kRounds; ++round) {
      for (size_t i = order.size(); i > 1; --i) std::swap(order[i - 1], order[random_() % i]);
      for (const size_t at : order) learn(known_[at], size_t(examples[at].type));
    }
    for (const float weight : weights_.values)
      learned_.weights_.push_back(int8_t(std::clamp(std::lround(weight / Classifier::kStep), -127L, 127L)));
    learned_.bias_ = bias_.values;
    for (size_t cell = 0; cell <= cells_; ++cell)
      for (size_t type = 0; type < types_; ++type)
        learned_.types_.push_back(output_.values[type * (cells_ + 1) + cell]);
    return learned_;
  }

 private:
  /// Numbers that are learned: the more one has changed, the less it still does.
  struct Values {
    std::vector<float> values, changes;
    void begin(size_t size, float spread, std::mt19937& random) {
      changes.assign(size, 0.01F);
      values.resize(size);
      for (float& value : values)
        value = spread * (float(random()) / float(std::mt19937::max()) * 2 - 1) * 1.7F;
    }
    void move(size_t at, float slope) {
      constexpr float kRate = 0.1F;
      changes[at] += slope * slope;
      values[at] -= kRate * slope / std::sqrt(changes[at]);
    }
  };

  bool isHidden(unsigned percent) { return random_() % 100 < percent; }

  void learn(const std::vector<size_t>& known, size_t type) {
    constexpr unsigned kHiddenHints = 30, kHiddenCells = 20;
    constexpr float kShown = 100.0F / (100 - kHiddenCells), kSmall = 1e-4F;
    std::vector<size_t> seen;
    for (const size_t hint : known)
      if (!isHidden(kHiddenHints)) seen.push_back(hint);
    if (seen.empty()) return;
    const float share = 1 / std::sqrt(float(seen.size()));
    std::vector<float> cells = bias_.values, passed(cells_), slopes(cells_), scores(types_);
    for (const size_t hint : seen)
      for (size_t i = 0; i < cells_; ++i) cells[i] += share * weights_.values[hint * cells_ + i];
    for (size_t i = 0; i < cells_; ++i) {
      passed[i] = isHidden(kHiddenCells) ? 0 : cells[i] > 0 ? kShown : kLeak * kShown;
      cells[i] *= passed[i];
    }
    for (size_t one = 0; one < types_; ++one) {
      const float* const weights = &output_.values[one * (cells_ + 1)];
      scores[one] = std::inner_product(cells.begin(), cells.end(), weights + 1, *weights);
    }
    makeShares(scores);
    scores[type] -= 1;
    for (size_t one = 0; one < types_; ++one) {
      if (std::abs(scores[one]) < kSmall) continue;
      const size_t first = one * (cells_ + 1);
      for (size_t i = 0; i < cells_; ++i) {
        slopes[i] += scores[one] * output_.values[first + 1 + i];
        output_.move(first + 1 + i, scores[one] * cells[i]);
      }
      output_.move(first, scores[one]);
    }
    for (size_t i = 0; i < cells_; ++i) bias_.move(i, slopes[i] *= passed[i]);
    for (const size_t hint : seen)
      for (size_t i = 0; i < cells_; ++i) weights_.move(hint * cells_ + i, share * slopes[i]);
  }

  size_t types_, cells_;
  Classifier learned_;
  std::vector<std::vector<size_t>> known_;  ///< the hints of each example, by their places
  Values weights_, bias_, output_;
  std::mt19937 random_{6};  // NOLINT: it shall learn the same each time.
};

Classifier Classifier::learnedFrom(const std::vector<Example>& examples, int types, int cells) {
  return Learning(examples, size_t(types), size_t(cells)).from(examples);
}

QByteArray Classifier::bytes() const {
  QByteArray bytes;
  QDataStream stream(&bytes, QIODevice::WriteOnly);
  write(stream, hints_);
  write(stream, weights_);
  write(stream, bias_);
  write(stream, types_);
  return bytes;
}

Classifier Classifier::readFrom(QByteArray& bytes) {
  QDataStream stream(bytes);
  Classifier known;
  read(stream, known.hints_);
  read(stream, known.weights_);
  read(stream, known.bias_);
  read(stream, known.types_);
  known.first_.resize((1U << kHalf) + 1);
  for (const uint32_t hint : known.hints_) ++known.first_[(hint >> kHalf) + 1];
  std::partial_sum(known.first_.begin(), known.first_.end(), known.first_.begin());
  bytes.remove(0, int(stream.device()->pos()));
  return known;
}
