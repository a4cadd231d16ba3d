#pragma once

#include <QDataStream>
#include <QList>
#include <QString>
#include <array>
#include <vector>

/// What speaks for a passage, or against it
inline constexpr size_t kPassageSigns = 176;
using PassageSigns = std::array<float, kPassageSigns>;

/// What was learned about passages: `things.txt`, and some small networks that weigh their signs together
struct PassageJudge {
  static constexpr size_t kCells = 24;
  static constexpr float kLeak = 0.1F;
  /// Each cell's weights for the signs, and then what the cells and the signs count
  using View = std::vector<float>;
  static constexpr size_t kWeights = kCells * kPassageSigns + kCells + kPassageSigns;

  QString things;
  View border;  ///< tells where something else begins
  std::vector<View> views;

  static float scoreBy(const View& view, const PassageSigns& signs, float* cells = nullptr) {
    const float* const out = &view[kCells * kPassageSigns];
    float score = 0;
    for (size_t i = 0; i < kPassageSigns; ++i) score += out[kCells + i] * signs[i];
    for (size_t cell = 0; cell < kCells; ++cell) {
      float sum = 0;
      for (size_t i = 0; i < kPassageSigns; ++i) sum += view[cell * kPassageSigns + i] * signs[i];
      if (cells) cells[cell] = sum;
      score += out[cell] * (sum > 0 ? sum : kLeak * sum);
    }
    return score;
  }
  /// How much speaks for a passage, as a logarithm
  float operator()(const PassageSigns& signs) const {
    float score = 0;
    for (const View& view : views) score += scoreBy(view, signs) / float(views.size());
    return score;
  }

  static PassageJudge readFrom(const QByteArray& learned) {
    QDataStream stream(learned);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    PassageJudge judge;
    QList<QList<float>> views;
    stream >> judge.things >> views;
    const QList<float> border = views.takeFirst();
    judge.border = {border.begin(), border.end()};
    for (const QList<float>& view : views) judge.views.emplace_back(view.begin(), view.end());
    return judge;
  }
};
const PassageJudge& passageJudge();
