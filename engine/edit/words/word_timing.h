#pragma once

#include <optional>
#include <unordered_map>

#include "engine/edit/material.h"

namespace engine {

/// Moves the borders of a word in the recording. The neighbour that its sound runs into gives way, or takes
/// what the word leaves. It is the recording that is corrected, not the edit: the change holds for every unit
/// that begins or ends at these borders, in every list.
class WordTiming {
 public:
  enum class Side { Unchanged, SilenceResized, SilenceEmptied, WordResized, WordEmptied };
  /// In frames of the source.
  struct Bounds {
    std::optional<uint64_t> earliestStart;
    std::optional<uint64_t> latestEnd;
  };

  /// How far the borders of a word of `list` may move. `recording` are the units before any edit. Throws
  /// EngineError for what isn't one recorded word.
  static Bounds boundsOf(const EditList& list, const EditList& recording, uint32_t index);

  /// Throws EngineError when the word would be too short, or reach past its bounds.
  WordTiming(const EditList& list, const EditList& recording, uint32_t index, uint64_t start, uint64_t end);

  Side left() const { return sideOf(before_, start_.to - start_.from); }
  Side right() const { return sideOf(after_, end_.from - end_.to); }

  /// Lists that shared a leaf share its corrected form.
  EditList apply(const EditList& list);
  /// Returns whether the unit is concerned.
  bool apply(Unit& unit) const;

 private:
  struct Border {
    int64_t from = 0;
    int64_t to = 0;
  };

  static std::optional<Unit> neighbour(const EditList& list, const EditList& recording, uint32_t index,
                                       bool isAfter);
  static Side sideOf(const std::optional<Unit>& neighbour, int64_t grown);

  uint32_t sound_;
  Border start_;
  Border end_;
  std::optional<Unit> before_;
  std::optional<Unit> after_;
  std::unordered_map<const EditList::Leaf*, std::shared_ptr<const EditList::Leaf>> leaves_;
};

}  // namespace engine
