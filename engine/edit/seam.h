#pragma once

#include <span>
#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// The place at which units come back that were taken out.
struct Seam {
  EditList list;
  uint32_t at = 0;
  std::vector<uint64_t> unitIds;
};

/// Undoes what a cut did there beside taking them out. It went through words and pauses: what it left of
/// words that come back goes, and their neighbours get back the side that they lost, as do pauses between
/// them. `edits`: what the edit was before, the latest first.
Seam healed(Seam seam, std::span<const EditList> edits);

}  // namespace engine
