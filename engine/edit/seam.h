#pragma once

#include <span>
#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// The place at which words come back that were taken out.
struct Seam {
  EditList list;
  uint32_t at = 0;
  std::vector<uint64_t> unitIds;
};

/// Says what comes back with words of the recording: the pauses between and beside them that went along. What
/// a cut left of the words goes. `edits`: what the edit was before, the latest first, and at last the
/// recording.
Seam healed(Seam words, std::span<const EditList> edits);

/// The list once they are back: what stands beside each other again gets back the side that it lost to a cut
/// there. "a' b c" are "a b c".
EditList withSidesBack(const Seam& seam, std::span<const EditList> edits, EditList list);

}  // namespace engine
