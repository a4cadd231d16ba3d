#pragma once

#include <QString>
#include <span>
#include <vector>

#include "engine/edit/material.h"
#include "engine/edit/unit.h"

namespace engine {

/// Proposes other words for the sound of some units: the old ones for deletion, new ones in their place. What
/// is heard stays the same.
class TextReplacement {
 public:
  TextReplacement(Material& material, uint32_t group) : material_(material), group_(group) {}

  /// The text with the punctuation before the first and behind the last word, where it brings none.
  QString withMarksOf(std::span<const Unit> units, const QString& text) const;
  /// `units` begin and end with a word. Returns whether anything differs.
  bool replace(std::span<const Unit> units, const QString& text);
  /// The old and the new units in their order.
  const std::vector<Unit>& units() const { return units_; }

 private:
  void replaceWordByWord(std::span<const Unit> units, const QStringList& words);
  void shareSound(std::span<const Unit> units, const QStringList& words);
  void replaceAll(std::span<const Unit> units, const QStringList& words);
  void propose(std::span<const Unit> before, std::vector<Unit> after);

  Material& material_;
  const uint32_t group_;
  std::vector<Unit> units_;
  bool isChanged_ = false;
};

}  // namespace engine
