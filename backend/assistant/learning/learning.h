#pragma once

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <ranges>

#include "backend/assistant/language/classifier.h"

/// For which type some hints speak
struct Lesson {
  Hints hints;
  int type;
};

/// Learns in small steps, each from one example, of which a part is hidden: so it relies on no single word.
/// What is drawn for an example or a hint hangs on that alone: one example more changes little else.
class Learning {
 public:
  /// The more types there are, the more cells are needed between them and the hints. Another `seed` makes
  /// other mistakes of them.
  Learning(const std::vector<Lesson>& lessons, int types, int cells, uint64_t seed = 0)
      : lessons_(lessons), types_(size_t(types)), cells_(size_t(cells)), seed_(mixed(seed)) {
    constexpr int kFewest = 3;
    std::map<uint32_t, int> counts;
    for (const Lesson& example : lessons)
      for (const uint32_t hint : example.hints) ++counts[hint];
    for (const auto& [hint, count] : counts)
      if (count >= kFewest) learned_.hints_.push_back(hint);
    weights_.begin(learned_.hints_, cells_, 0.1F, seed_);
    bias_.begin(std::views::single(0U), cells_, 0, seed_);
    output_.begin(std::views::iota(size_t(1), types_ + 1), cells_ + 1, 0.15F, seed_);
  }

  Classifier learned() {
    constexpr int kRounds = 9;
    std::vector<std::pair<uint64_t, size_t>> order;  ///< what is drawn for each lesson, and its place
    for (const Lesson& one : lessons_) {
      uint64_t key = seed_ + uint64_t(one.type) + 1;
      for (const uint32_t hint : one.hints) key = mixed(key + hint);
      order.emplace_back(key, order.size());
    }
    for (int round = 0; round < kRounds; ++round) {
      for (auto& [key, at] : order) key = mixed(key + 1);
      std::ranges::sort(order);
      for (const auto& [key, at] : order) {
        random_ = key;
        learn(lessons_[at]);
      }
    }
    for (const float weight : weights_.values)
      learned_.weights_.push_back(char(std::clamp(std::lround(weight / Classifier::kStep), -127L, 127L)));
    learned_.bias_ = QList<float>(bias_.values.begin(), bias_.values.end());
    for (size_t cell = 0; cell <= cells_; ++cell)
      for (size_t type = 0; type < types_; ++type)
        learned_.types_.push_back(output_.values[type * (cells_ + 1) + cell]);
    return learned_;
  }

 private:
  /// Numbers that are learned: the more one has changed, the less it still does.
  struct Values {
    std::vector<float> values, changes;
    void begin(const auto& keys, size_t each, float spread, uint64_t seed) {
      changes.assign(keys.size() * each, 0.01F);
      for (const uint64_t key : keys)
        for (size_t i = 0; i < each; ++i)
          values.push_back(spread * (float(mixed(seed + (key << 32 | (i + 1))) >> 40) / float(1 << 23) - 1) *
                           1.7F);
    }
    void move(size_t at, float slope) {
      constexpr float kRate = 0.1F;
      changes[at] += slope * slope;
      values[at] -= kRate * slope / std::sqrt(changes[at]);
    }
  };

  bool isHidden(unsigned percent) { return (random_ = mixed(random_ + 1)) % 100 < percent; }

  void learn(const Lesson& lesson) {
    constexpr unsigned kHiddenHints = 30, kHiddenCells = 20;
    constexpr float kShown = 100.0F / (100 - kHiddenCells), kSmall = 1e-4F;
    std::vector<size_t> seen;
    for (const uint32_t hint : lesson.hints)
      if (const auto place = std::ranges::lower_bound(std::as_const(learned_.hints_), hint);
          place != learned_.hints_.cend() && *place == hint && !isHidden(kHiddenHints))
        seen.push_back(size_t(place - learned_.hints_.cbegin()));
    if (seen.empty()) return;
    const float share = 1 / std::sqrt(float(seen.size()));
    std::vector<float> cells = bias_.values, passed(cells_), slopes(cells_), scores(types_);
    for (const size_t hint : seen)
      for (size_t i = 0; i < cells_; ++i) cells[i] += share * weights_.values[hint * cells_ + i];
    for (size_t i = 0; i < cells_; ++i) {
      passed[i] = isHidden(kHiddenCells) ? 0 : cells[i] > 0 ? kShown : Classifier::kLeak * kShown;
      cells[i] *= passed[i];
    }
    for (size_t one = 0; one < types_; ++one) {
      const float* const weights = &output_.values[one * (cells_ + 1)];
      scores[one] = std::inner_product(cells.begin(), cells.end(), weights + 1, *weights);
    }
    makeShares(scores);
    scores[size_t(lesson.type)] -= 1;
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

  static uint64_t mixed(uint64_t key) {
    key = (key ^ key >> 30) * 0xbf58476d1ce4e5b9;
    key = (key ^ key >> 27) * 0x94d049bb133111eb;
    return key ^ key >> 31;
  }

  const std::vector<Lesson>& lessons_;
  size_t types_, cells_;
  Classifier learned_;
  Values weights_, bias_, output_;
  uint64_t seed_, random_ = 0;
};
