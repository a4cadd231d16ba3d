#include "backend/voices/gaussian.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kSize = VoicePrint::size;
constexpr int at(int row, int column) { return row * (row + 1) / 2 + column; }

}  // namespace

Gaussian::Gaussian(const VoicePrint& print) {
  const double frames = std::max(print.frames, 1.0);
  for (int i = 0; i < kSize; i++) {
    mean_[i] = print.sums[i] / frames;
    for (int j = 0; j <= i; j++) spread_[at(i, j)] = print.products[at(i, j)] / frames - mean_[i] * mean_[j];
    spread_[at(i, i)] += 0.002 + 2 / frames;  // Few frames, or a steady tone, have no full rank.
  }
  factor();
}

double Gaussian::distanceTo(const Gaussian& other) const {
  Gaussian middle = *this;
  for (size_t i = 0; i < spread_.size(); i++) middle.spread_[i] = (spread_[i] + other.spread_[i]) / 2;
  middle.factor();
  double squares = 0;
  for (const double value : middle.whitened(other.mean_)) squares += value * value;
  return squares / 8 + middle.logVolume_ - (logVolume_ + other.logVolume_) / 2;
}

Gaussian::Vector Gaussian::whitened(Vector point) const {
  for (int i = 0; i < kSize; i++) {
    point[i] -= mean_[i];
    for (int j = 0; j < i; j++) point[i] -= root_[at(i, j)] * point[j];
    point[i] /= root_[at(i, i)];
  }
  return point;
}

/// Cholesky's factor of the spread.
void Gaussian::factor() {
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
