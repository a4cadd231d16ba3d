#pragma once

#include <functional>
#include <map>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// Where two words of an edit meet, or one and the edit's beginning or end, which has no id.
struct Seam {
  Unit left, right;
  std::vector<Unit> pauses;

  bool operator==(const Seam&) const = default;
};

/// What the edits of one composition took, and how the words stood beside each other that they parted. Each
/// edit records it; who takes words back reads it.
class Seams {
 public:
  struct Taken {
    Unit unit;
    uint32_t behind = 0;  ///< the word before it
  };

  void record(const EditList& before, const EditList& next, const EditList& recording);
  /// Lets `correction.apply(unit)` change all units.
  template <class Correction>
  void correct(const Correction& correction) {
    for (auto& [words, seam] : parted_) {
      correction.apply(seam.left);
      correction.apply(seam.right);
      for (Unit& pause : seam.pauses) correction.apply(pause);
    }
    for (auto& [id, taken] : taken_) correction.apply(taken.unit);
  }

  /// How two words last stood beside each other. Null: never, or as they were recorded.
  const Seam* between(uint32_t left, uint32_t right) const;
  /// As a unit was when it was last taken out.
  const Taken* taken(uint64_t unitId) const;

 private:
  std::map<std::pair<uint32_t, uint32_t>, Seam> parted_;
  std::unordered_map<uint64_t, Taken> taken_;
};

/// Gives units by their ids as they were last, for an edit whose other units are `rest`.
using UnitsFor = std::function<EditList(std::span<const uint64_t> unitIds, const EditList& rest)>;

/// The list with words back that were taken out, in place of the units from `first` up to `end`. Without
/// words only these are gone.
///
/// What stands beside each other again is as it was when it last stood so: the pauses between two words, the
/// side that one lost to a cut there, and the paragraph that begins there. What somebody has set since stays.
EditList healed(const EditList& list, uint32_t first, uint32_t end, std::span<const uint64_t> words,
                const EditList& recording, const Seams& seams, const UnitsFor& unitsFor);

/// The list with the paragraphs that begin behind units which have come to a place.
EditList withParagraphsBack(const EditList& list, uint32_t first, uint32_t end, const EditList& recording,
                            const Seams& seams);

}  // namespace engine
