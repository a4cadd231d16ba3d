#pragma once

#include <optional>
#include <unordered_map>

#include "engine/edit/material.h"

namespace engine {

/// Moves the borders of a word in the recording. The neighbour that its sound runs into gives way, or takes
/// what the word leaves. It is the recording that is corrected, not the edit: the change holds for every unit
/// with this sound, in every list.
class WordTiming {
 public:
  enum class Side { Unchanged, SilenceResized, SilenceEmptied, WordResized, WordEmptied };
  /// In frames of the source.
  struct Bounds {
    std::optional<uint64_t> earliestStart;
    std::optional<uint64_t> latestEnd;
  };

  static Bounds boundsOf(const EditList& list, uint32_t index);

  /// Throws EngineError when the word would be too short, or reach past its bounds.
  WordTiming(const EditList& list, uint32_t index, uint64_t start, uint64_t end);

  Side left() const { return sideOf(before_, start_ - word_.start); }
  Side right() const { return sideOf(after_, int64_t(word_.start) + word_.frames - end_); }

  /// Lists that shared a leaf share its corrected form.
  EditList apply(const EditList& list);
  /// Returns whether the unit is concerned.
  bool apply(Unit& unit) const;

 private:
  static const Unit* neighbour(const EditList& list, uint32_t index, int step);
  static Side sideOf(const std::optional<Unit>& neighbour, int64_t grown);

  Unit word_;
  std::optional<Unit> before_;
  std::optional<Unit> after_;
  int64_t start_;
  int64_t end_;
  std::unordered_map<const EditList::Leaf*, std::shared_ptr<const EditList::Leaf>> leaves_;
};

}  // namespace engine
