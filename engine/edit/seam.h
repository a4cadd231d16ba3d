#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// The place at which words come back that were taken out.
struct Seam {
  EditList list;
  uint32_t at = 0;
  std::vector<uint64_t> unitIds;
  bool isMoved = false;  ///< they stood elsewhere since they were recorded
};

/// Says what comes back with words of the recording: the pauses between and beside them that went along. What
/// a cut left of the words goes. `edits`: what the edit was before, the latest first, and at last the
/// recording.
Seam healed(Seam words, std::span<const EditList> edits);

/// The list once they are back: what stands beside each other again gets back the side that it lost to a cut
/// there. "a' b c" are "a b c".
EditList withSidesBack(const Seam& seam, std::span<const EditList> edits, EditList list);

/// Those between two words.
struct Pauses {
  EditList list;
  uint32_t first = 0, end = 0;
};

/// The pauses at a place, and those that were there when the words around it last stood beside each other. A
/// passage that was moved may have taken some along, or left its own. None when they never stood so, or when
/// somebody has added one there.
std::optional<std::pair<Pauses, Pauses>> pausesAt(uint32_t at, const EditList& list,
                                                  std::span<const EditList> edits);

}  // namespace engine
