#include "backend/assistant/language/classifier.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr int kHalf = 16;  ///< bits of a hint

/// The same on every machine, so that all learn the same: processors differ in the last digit of `std::exp`.
float powerOfE(float exponent) {
  constexpr int kSquares = 10;
  double power = 1 + std::max(exponent, -80.0F) / double(1 << kSquares);
  for (int i = 0; i < kSquares; ++i) power *= power;
  return float(power);
}

template <class Value>
void read(QDataStream& stream, std::vector<Value>& values) {
  quint32 size = 0;
  stream >> size;
  values.resize(size);
  stream.readRawData(reinterpret_cast<char*>(values.data()), int(values.size() * sizeof(Value)));
}

}  // namespace

void makeShares(std::vector<float>& scores) {
  const float most = std::ranges::max(scores);
  float sum = 0;
  for (float& score : scores) sum += score = powerOfE(score - most);
  for (float& score : scores) score /= sum;
}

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

Classifier Classifier::readFrom(QDataStream& stream) {
  Classifier known;
  read(stream, known.hints_);
  read(stream, known.weights_);
  read(stream, known.bias_);
  read(stream, known.types_);
  known.first_.resize((1U << kHalf) + 1);
  for (const uint32_t hint : known.hints_) ++known.first_[(hint >> kHalf) + 1];
  std::partial_sum(known.first_.begin(), known.first_.end(), known.first_.begin());
  return known;
}
