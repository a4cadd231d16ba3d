#include "backend/assistant/language/classifier.h"

#include <algorithm>
#include <cmath>

namespace {

/// The same on every machine, so that all learn the same: processors differ in the last digit of `std::exp`.
float powerOfE(float exponent) {
  constexpr int kSquares = 10;
  double power = 1 + std::max(exponent, -80.0F) / double(1 << kSquares);
  for (int i = 0; i < kSquares; ++i) power *= power;
  return float(power);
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

std::vector<float> Classifier::operator()(const Hints& hints) const {
  std::vector<size_t> known;
  for (const uint32_t hint : hints)
    if (const auto place = std::ranges::lower_bound(hints_, hint); place != hints_.end() && *place == hint)
      known.push_back(size_t(place - hints_.begin()));
  const auto count = size_t(bias_.size());
  const float share = kStep / std::sqrt(float(std::max<size_t>(1, known.size())));
  std::vector<int> sums(count);
  for (const size_t hint : known)
    for (size_t i = 0; i < count; ++i) sums[i] += int8_t(weights_[hint * count + i]);
  std::vector<float> cells(bias_.begin(), bias_.end());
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

QDataStream& operator<<(QDataStream& stream, const Classifier& known) {
  return stream << known.hints_ << known.weights_ << known.bias_ << known.types_;
}
QDataStream& operator>>(QDataStream& stream, Classifier& known) {
  return stream >> known.hints_ >> known.weights_ >> known.bias_ >> known.types_;
}
