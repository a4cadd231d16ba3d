#pragma once

#include <QDataStream>
#include <QList>
#include <QString>
#include <cstdint>
#include <vector>

/// What speaks for one type or another: words, and what stands beside them
using Hints = std::vector<uint32_t>;
uint32_t hintOf(QStringView text, uint32_t before = 0);

void makeShares(std::vector<float>& scores);

/// Tells which of some types the hints speak for: a small network, learned from examples
class Classifier {
 public:
  /// How likely each type is: all together are 1.
  std::vector<float> operator()(const Hints& hints) const;

 private:
  friend class Learning;
  friend QDataStream& operator<<(QDataStream& stream, const Classifier& known);
  friend QDataStream& operator>>(QDataStream& stream, Classifier& known);
  static constexpr float kStep = 1.0F / 32;  ///< of a hint's weights, which are kept as whole numbers
  static constexpr float kLeak = 0.1F;       ///< What a cell passes on of what speaks against it

  QList<uint32_t> hints_;  ///< those that are known, in order
  QByteArray weights_;     ///< of each hint for each cell
  QList<float> bias_;      ///< of the cells
  QList<float> types_;     ///< The biases of the types, and for each cell its weights for them
};
